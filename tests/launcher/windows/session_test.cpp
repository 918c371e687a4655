// What Windows does in its own way: processes, their end, and sockets.
#include "tests/launcher/session.h"

namespace {

TEST_F(Session, AHiddenGameTalksAndEndsWithTheLauncher) {
    gamelink_start_online_session({"--room"});
    until([] { return room_status.valid && gamelink_battle_data().complete(); });
    gamelink_send("chat Hello");
    until([] { return !gamelink_chat_log().empty(); });
    gamelink_shutdown();
    EXPECT_TRUE(heard().ends_with("leave\n")) << heard();
    gamelink_watch_game();
    EXPECT_FALSE(game_running);
}

TEST_F(Session, TheExitCodeIsTold) {
    fail_with("exit 3");
    gamelink_start_game({}, true);
    until([] { return !game_running; });
    EXPECT_EQ(toast.text, "The game quit with an error (code 3). vorngommels.log has the details.");
}

}  // namespace
