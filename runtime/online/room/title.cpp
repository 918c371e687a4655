#include "online/room/waiting_room.h"

static std::string place_of_host(const RoomStatus& room, std::string_view router) {
    if (room.quick) return "Quick Match";
    if (!room.code.empty()) return "Room code " + room.code + " (or join " + room.address + ")";
    const std::string note = room.notice.empty() ? "" : " - no room code: " + room.notice;
    return "Hosting on " + room.address + " (router: " + std::string(router.empty() ? "checking" : router) + ")" + note;
}

static std::string title_of_host(const RoomStatus& room, std::string_view router) {
    const std::string players = std::to_string(room.count), of = "/" + std::to_string(room.slots);
    if (room.stage == RoomStage::starting) return "Starting with " + players + " players...";
    const std::string place = place_of_host(room, router);
    if (room.count < 2) return place + ". Waiting for players (1" + of + ")...";
    return place + ". Players: " + players + of + (room.can_start ? ". Start when everyone is in." : ", joining...");
}

static std::string title_of_guest(const RoomStatus& room) {
    if (room.me < 0) {
        const std::string host = room.quick ? "the Quick Match host" : "room " + room.code;
        return "Connecting to " + (room.address.empty() ? host : room.address) + "...";
    }
    const std::string me = "You are player " + std::to_string(room.me + 1) + ". ";
    if (room.stage == RoomStage::getting_cards)
        return me + "Receiving memory cards (" + std::to_string(room.percent) + "%)...";
    return me + "Waiting for the host to start (" + std::to_string(room.count) + "/" + std::to_string(room.slots) +
           " players)...";
}

std::string room_title(const RoomStatus& room, std::string_view router) {
    const std::string name = "Vorn Gommels";
    if (room.stage == RoomStage::none || room.stage == RoomStage::gone) return name;
    if (room.stage == RoomStage::searching) {
        const std::string what = room.quick ? "Quick Match" : room.host ? "New room" : room.code;
        return name + " - " + what + ": asking the matchmaking server...";
    }
    return name + " - " + (room.host ? title_of_host(room, router) : title_of_guest(room));
}
