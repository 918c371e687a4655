#include "online/session.h"

Session::Session(SessionPlan plan) : plan_(std::move(plan)) {}
Session::~Session() = default;
void Session::step() {}
void Session::end(const SessionEnd&) { stage_ = over; }
void Session::leave(std::string_view) { stage_ = over; }
bool Session::is_catching_up() const { return false; }
double Session::referee_pace_hz() const { return 0; }
u32 Session::frame() const { return 0; }
bool Session::has_gone(int) const { return false; }
PlayerSet Session::gone() const { return 0; }
NetPings Session::pings() const { return {}; }
void Session::say(std::string) {}
void Session::emote(int) {}
std::vector<ChatLine> Session::take_heard() { return {}; }
void Session::log_statistics() {}
