// Short messages over the game: up to three, one of which may be the status. That one stays for as long as it is
// renewed.
#pragma once
#include "host/types.h"

#include <string>
#include <string_view>
#include <vector>

struct NoticeLine {
    std::string text;
    bool is_first;  // of the text's lines, as it was posted, before it was wrapped
    bool operator==(const NoticeLine&) const = default;
};
std::vector<NoticeLine> notice_wrap(std::string_view text);

struct NoticeBox {
    std::vector<NoticeLine> lines;
    u32 strength;  // 16: it is neither coming nor going
    bool operator==(const NoticeBox&) const = default;
};

// Their time is that of the pictures they are in: nobody misses one because the window was still hidden.
class Notices {
    struct Notice {
        std::string text;
        s64 from, until;
        bool is_status;
        std::vector<NoticeLine> lines = notice_wrap(text);
    };
    std::vector<Notice> notices_;
    s64 now_ = 0;

    bool is_going(const Notice&) const;
    void add(Notice);

public:
    void post(const std::string& text, u32 seconds);
    void withdraw(const std::string& text);
    void set_status(const std::string& text);        // empty: none
    std::vector<NoticeBox> after(s64 milliseconds);  // of the picture before
};
