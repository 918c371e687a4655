/*
 * Reads URLs, HTTP answers and single XML elements out of text that has already arrived, without
 * any network access. http_read_answer() splits head from body, asks http_header() whether the
 * body came in chunks and lets join_chunks() put it together. Malformed input gives an empty
 * result or the part read so far.
 */
#include "online/ports/http.h"

#include "host/text.h"

#include <algorithm>
#include <charconv>

constexpr std::string_view kLineEnd = "\r\n", kHeadEnd = "\r\n\r\n";

bool http_is_plain(std::string_view text) {
    return std::ranges::all_of(text, [](char sign) {
        // The lower bound also drops spaces, control signs and, where char is signed, bytes above
        // 0x7F.
        return sign > ' ' && sign <= '~' && std::string_view("\"'<>&").find(sign) == std::string_view::npos;
    });
}

std::optional<HttpUrl> http_read_url(std::string_view text) {
    constexpr std::string_view kScheme = "HTTP://";
    if (upper_case(std::string(text.substr(0, kScheme.size()))) != kScheme || !http_is_plain(text)) return {};
    text.remove_prefix(kScheme.size());
    // min() turns "not found" into the length, so that the cuts below need no case of their own.
    const std::size_t path = std::min(text.find('/'), text.size());
    const std::string_view authority = text.substr(0, path);
    const std::size_t colon = std::min(authority.rfind(':'), authority.size());
    const s32 port = colon < authority.size() ? text_number(authority.substr(colon + 1)) : 80;
    if (!colon || port < 1 || port > 0xFFFF) return {};
    return HttpUrl{std::string(authority.substr(0, colon)), u16(port),
                   path < text.size() ? std::string(text.substr(path)) : "/"};
}

static std::string join_chunks(std::string_view text) {
    std::string body;
    for (;;) {
        const std::size_t line_end = text.find(kLineEnd);
        std::size_t size = 0;
        if (line_end == text.npos) return body;
        // The size is hexadecimal, and reading stops at the first other sign. Without a digit
        // `size` stays 0, which ends the body like the last chunk does.
        std::from_chars(text.data(), text.data() + line_end, size, 16);
        text.remove_prefix(line_end + kLineEnd.size());
        // A chunk longer than what is left was cut off: it is dropped, and the chunks before it
        // are kept.
        if (!size || size > text.size()) return body;
        body += text.substr(0, size);
        // Skips the line end behind the data too, which may be missing at the very end of the
        // text.
        text.remove_prefix(std::min(size + kLineEnd.size(), text.size()));
    }
}

HttpAnswer http_read_answer(std::string_view text) {
    const std::size_t blank = text.find(' '), head_end = text.find(kHeadEnd);
    if (!text.starts_with("HTTP/") || blank == text.npos || head_end == text.npos) return {};
    const std::string_view head = text.substr(0, head_end), body = text.substr(head_end + kHeadEnd.size());
    const bool in_chunks =
        upper_case(std::string(http_header(head, "Transfer-Encoding"))).find("CHUNKED") != std::string::npos;
    return {text_number(text.substr(blank + 1, 8)), in_chunks ? join_chunks(body) : std::string(body)};
}

std::string_view http_header(std::string_view text, std::string_view name) {
    // The colon belongs to the comparison, so that "ST" does not match a longer name such as
    // "STATUS:".
    const std::string wanted = upper_case(std::string(name)) + ":";
    for (const std::string_view line : split(text, "\n"))
        if (upper_case(std::string(line.substr(0, wanted.size()))) == wanted)
            return trimmed(line.substr(wanted.size()));
    return {};
}

std::string_view xml_text(std::string_view text, std::string_view element) {
    const std::string name = std::string(element) + ">";
    const std::size_t begin = text.find("<" + name);
    if (begin == text.npos) return {};
    text.remove_prefix(begin + 1 + name.size());
    const std::size_t end = text.find("</" + name);
    return end == text.npos ? std::string_view() : trimmed(text.substr(0, end));
}
