#include "online/room/waiting_room.h"

struct WaitingRoom::Job {};

WaitingRoom::WaitingRoom(const OnlineOptions&, GameIds, const std::array<std::vector<u8>, 2>&) {}
WaitingRoom::~WaitingRoom() = default;
RoomStatus WaitingRoom::status() const {
    RoomStatus status;
    status.stage = RoomStage::gone;
    status.error = "Online play is not there yet.";
    return status;
}
u16 WaitingRoom::port() const { return 0; }
std::vector<ChatLine> WaitingRoom::take_heard() { return {}; }
void WaitingRoom::leave() {}
void WaitingRoom::start() {}
void WaitingRoom::say(std::string) {}
void WaitingRoom::emote(int) {}
void WaitingRoom::offer(const BattleChoice&, const MatchRules&, u8) {}
bool WaitingRoom::is_over() const { return true; }
std::optional<SessionPlan> WaitingRoom::take_plan() { return {}; }
