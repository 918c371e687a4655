/*
 * Checks how words of the command line and requests of the menu become OnlineOptions. The fixture
 * puts a known server and port into the global settings before each test and puts the old ones
 * back afterwards, because the code under test reads them there. The menu's answer is either
 * options or a reason, and ask() turns it into a pair that can be compared in one line. Joining
 * also writes to the settings, so the order of the expectations counts in the last test.
 */
#include "online/options.h"

#include "host/settings.h"

#include <gtest/gtest.h>

#include <vector>

using Arguments = std::vector<std::string>;

struct Options : testing::Test {
    // Initialized before the constructor's body runs, so it holds the settings as they were before
    // the changes below.
    const Settings before = settings;
    Options() {
        settings.match_server = "match.example";
        settings.online_port = 7000;
    }
    ~Options() override { settings = before; }

    // "" and the options, or why not.
    static std::pair<std::string, OnlineOptions> ask(MenuRequest request, const char* text = "") {
        // One half of the pair has a meaning: a reason comes with default options, and real
        // options come with an empty reason.
        const auto answer = menu_options(request, text);
        if (const auto* reason = std::get_if<std::string>(&answer)) return {*reason, {}};
        return {"", std::get<OnlineOptions>(answer)};
    }
};

TEST_F(Options, OfTheCommandLine) {
    // A port out of range falls back to 7845, but a delay is brought to the nearest end of 0 to
    // 15: 99 gives 15 and -4 gives 0. The port of the settings, 7000, plays no part here. --join
    // takes the next word whatever it is, even "--host", and without one it changes nothing. A
    // later mode replaces an earlier one but leaves the target.
    const struct {
        Arguments arguments;
        OnlineOptions::Mode mode;
        int port, delay;
        const char* target;
    } cases[] = {
        {{}, OnlineOptions::none, 7845, 0, ""},
        {{"--host", "7000"}, OnlineOptions::host, 7000, 0, ""},
        {{"game.cue", "--host", "--delay", "3"}, OnlineOptions::host, 7845, 3, ""},
        {{"--host", "70000", "--delay", "99"}, OnlineOptions::host, 7845, 15, ""},
        {{"--quick", "7001", "--delay", "-4"}, OnlineOptions::quick_match, 7001, 0, ""},
        {{"--code", "ab3de"}, OnlineOptions::room_code, 7845, 0, "AB3DE"},
        {{"--join"}, OnlineOptions::none, 7845, 0, ""},
        {{"--join", "--host"}, OnlineOptions::join, 7845, 0, "--host"},
        {{"--join", "10.0.0.5:7845", "--room", "1"}, OnlineOptions::room, 1, 0, "10.0.0.5:7845"},
    };
    for (const auto& c : cases) {
        const OnlineOptions options = online_options(c.arguments);
        const std::string name = testing::PrintToString(c.arguments);
        EXPECT_EQ(options.mode, c.mode) << name;
        EXPECT_EQ(options.port, c.port) << name;
        EXPECT_EQ(options.delay, c.delay) << name;
        EXPECT_EQ(options.target, c.target) << name;
        EXPECT_EQ(options.server, "match.example") << name;
        EXPECT_FALSE(options.listed || options.exit_after_session) << name;
    }
    // --room comes after --listed and must not take the listing back.
    const OnlineOptions listed =
        online_options(Arguments{"--listed", "7000", "--room", "--server", "other:1", "--exit-after-session"});
    EXPECT_TRUE(listed.listed && listed.exit_after_session);
    EXPECT_EQ(listed.server, "other:1");
}

TEST_F(Options, OfTheMenu) {
    EXPECT_EQ(ask(MenuRequest::quick_match).second.mode, OnlineOptions::quick_match);
    EXPECT_EQ(ask(MenuRequest::create_room).second.mode, OnlineOptions::room);
    EXPECT_EQ(ask(MenuRequest::create_room).second.port, 7000);
    EXPECT_TRUE(ask(MenuRequest::create_listed_room).second.listed);

    // Without a server a plain room can still be hosted directly, while the other two requests
    // have nothing to fall back on and give a reason.
    settings.match_server = "";
    EXPECT_EQ(ask(MenuRequest::create_room).second.mode, OnlineOptions::host);
    EXPECT_EQ(ask(MenuRequest::quick_match).first,
              "Quick Match needs a matchmaking server: set match_server in vorngommels.ini.");
    EXPECT_EQ(ask(MenuRequest::create_listed_room).first,
              "A listed room needs a matchmaking server: set match_server in vorngommels.ini.");
}

TEST_F(Options, OfSomebodyWhoJoins) {
    const auto join = [](const char* text) { return ask(MenuRequest::join, text); };
    EXPECT_EQ(join("  abcde ").second.target, "ABCDE");
    EXPECT_EQ(join("abcde").second.mode, OnlineOptions::room_code);
    // A word that cannot be a code is taken for a host name: it keeps its small letters and gets
    // the port of the settings.
    EXPECT_EQ(join("abcd1").second.target, "abcd1:7000") << "no code has a 1";
    EXPECT_EQ(join(" ").first, "Enter the room code or the host's address.");
    EXPECT_EQ(join("10.0.0.5").second.target, "10.0.0.5:7000");
    // The address is kept as it was typed, without the port that was added for the target.
    EXPECT_EQ(settings.online_address, "10.0.0.5");
    EXPECT_EQ(join("my-pc.local:99").second.target, "my-pc.local:99");
    for (const char* text : {"a b", "a/b", "h\xC3\xA4user"})
        EXPECT_EQ(join(text).first, "The address contains invalid characters.") << text;
    for (const char* text : {"[::1]:9000", "::1"}) EXPECT_EQ(join(text).first, "Only IPv4 addresses and names work.");
    EXPECT_EQ(settings.online_address, "my-pc.local:99") << "what was refused is not kept";

    // Without a server there are no codes, so the same five letters now name a host.
    settings.match_server = "";
    EXPECT_EQ(join("abcde").second.target, "abcde:7000");
    EXPECT_EQ(join("").first, "Enter the host's address.");
}
