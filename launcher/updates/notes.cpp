/*
 * Turns Markdown, from a changelog or a release's answer, into short plain notes, and reads such
 * notes back as typed lines. NotesWriter takes one Markdown line at a time and writes a small
 * format: "## " for a version, "### " for a heading, "- " for a bullet, two spaces for more of
 * that bullet. update_parse_notes() knows the same marks, so a change to them concerns both sides.
 * Code fences, empty lines and the last kind of line carry over from one line to the next, so
 * lines must come in order.
 */
#include "launcher/updates/notes.h"

#include "host/text.h"
#include "launcher/updates/json_strings.h"
#include "launcher/updates/versions.h"

#include <algorithm>

namespace {

bool is_digit(char sign) { return sign >= '0' && sign <= '9'; }

// The version of a section's heading; empty for every other line.
std::string_view heading_version(std::string_view line) {
    // "## 0.13.0 - title" gives "0.13.0"; "## [0.13.0]" gives nothing, as a digit must follow the
    // space. At most 40 bytes are taken.
    if (!line.starts_with("## ") || line.size() < 4 || !is_digit(line[3])) return {};
    line.remove_prefix(3);
    return line.substr(0, std::min<std::size_t>(line.find_first_of(" \t\r\n\v\f"), 40));
}

// A template because the changelog is searched as bytes and the Markdown as UTF-32.
template <class Text>
bool starts_fence(Text line) {
    return line.size() >= 3 && (line[0] == '`' || line[0] == '~') && line[1] == line[0] && line[2] == line[0];
}

// --- Lines of Markdown --------------------------------------------------------------------------------

bool is_invisible(char32_t code) {  // also what turns the direction of writing
    constexpr char32_t kRanges[][2] = {
        {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},    {0x115F, 0x1160},
        {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x200B, 0x200F}, {0x2028, 0x202E}, {0x2060, 0x206F},  {0x3164, 0x3164},
        {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}, {0xE0000, 0xE0FFF}};
    return std::any_of(std::begin(kRanges), std::end(kRanges),
                       [code](const char32_t(&range)[2]) { return code >= range[0] && code <= range[1]; });
}

std::u32string clean_line(std::u32string_view line) {
    constexpr std::size_t kMostCharacters = 1024;
    std::u32string out;
    for (const char32_t code : line) {
        if (out.size() == kMostCharacters) break;
        // The tab lies in the first invisible range, so it has to be turned into a space before
        // that test.
        if (code == '\t') out += U' ';
        else if (!is_invisible(code)) out += code;
    }
    return out;
}

std::u32string_view trim_spaces(std::u32string_view line) {
    const std::size_t first = line.find_first_not_of(U' ');
    return first == line.npos ? std::u32string_view() : line.substr(first, line.find_last_not_of(U' ') - first + 1);
}

bool is_rule(std::u32string_view line) {
    return line.size() >= 3 && std::u32string_view(U"*-_").find(line[0]) != line.npos &&
           line.find_first_not_of(line[0]) == line.npos;
}

bool is_punctuation(char32_t code) {
    // Setting bit 32 turns A-Z into a-z, so one range covers both.
    return code > ' ' && code < 0x7F && !((code >= '0' && code <= '9') || ((code | 32) >= 'a' && (code | 32) <= 'z'));
}

bool is_tag(std::u32string_view text) {  // "<br>", "</b>", "<!-- -->"
    const char32_t next = text.size() > 1 ? text[1] : 0;
    return next == '/' || next == '!' || ((next | 32) >= 'a' && (next | 32) <= 'z' && next < 0x7F);
}

// The words of a line: without its marks, and of a link the text that stands for it.
std::u32string inline_text(std::u32string_view line) {
    std::u32string out;
    while (!line.empty()) {
        const char32_t sign = line[0];
        std::size_t used = 1;
        // One sign is dropped and nothing written. Of "![" only the "!" goes, so the next turn
        // sees a link and keeps the picture's text.
        if (sign == '*' || sign == '`' || line.starts_with(U"![")) {
        } else if (line.starts_with(U"~~")) {
            used = 2;
        } else if (const std::size_t middle = line.find(U"]("), end = line.find(U')', std::min(middle, line.size()));
                   sign == '[' && end != line.npos) {
            // The text of a link may hold marks itself, hence the recursion: "[**Notes**](x)"
            // becomes "Notes".
            out += inline_text(line.substr(1, middle - 1));
            used = end + 1;
        } else if (const std::size_t close = line.find(U'>'); sign == '<' && is_tag(line) && close != line.npos) {
            const std::u32string_view inside = line.substr(1, close - 1);
            // An address in angle brackets is kept as text; any other tag vanishes with its
            // brackets.
            if (inside.starts_with(U"http://") || inside.starts_with(U"https://")) out += inside;
            used = close + 1;
        } else if (sign == '\\' && line.size() > 1 && is_punctuation(line[1])) {
            out += line[1];
            used = 2;
        } else {
            out += sign;
        }
        line.remove_prefix(used);
    }
    return out;
}

// --- The notes text, line by line ------------------------------------------------------------------------

constexpr std::string_view kVersion = "## ", kHeading = "### ", kBullet = "- ", kMoreOfBullet = "  ", kPlain = "";

struct NotesWriter {
    std::size_t most_bytes;
    bool version_headings;
    std::string out;
    bool after_text = false;  // the last line was not empty
    std::string_view last = kPlain;
    // full is set once a line no longer fits, and ends the loop in update_markdown_to_notes().
    bool in_code = false, full = false;

    void add_line(std::u32string_view markdown);

private:
    void add_empty_line();
    void write(std::string_view prefix, std::u32string_view text);
};

void NotesWriter::add_line(std::u32string_view markdown) {
    const std::u32string clean = clean_line(markdown);
    // Measured before the spaces are trimmed, as it decides below whether a line belongs to the
    // bullet above.
    const std::size_t indent = std::min(clean.find_first_not_of(U' '), clean.size());
    std::u32string_view line = trim_spaces(clean);
    if (line.empty()) return add_empty_line();
    if (starts_fence(line)) {
        in_code = !in_code;
        return;
    }
    // Within a fence marks are kept as they are, so a "# " there is no heading. The indent is lost
    // all the same.
    if (in_code) return write(kPlain, line);

    std::string_view prefix = kPlain;
    const std::size_t marks = std::min(line.find_first_not_of(U'#'), line.size());
    // One to six "#" need a space behind them: "#5 fixed" remains text.
    if (marks >= 1 && marks <= 6 && line.substr(marks).starts_with(U' ')) {
        line.remove_prefix(marks + 1);
        // Only a "##" heading can be a version, and only for a changelog. Any other level becomes
        // "### ", so "# News" turns into "### News".
        prefix = version_headings && marks == 2 ? kVersion : kHeading;
    }
    while (line.starts_with(U'>')) line = trim_spaces(line.substr(1));
    if (is_rule(line)) return;
    if (line.starts_with(U"- ") || line.starts_with(U"* ") || line.starts_with(U"+ ")) {
        line.remove_prefix(2);
        prefix = kBullet;
    } else if (prefix == kPlain && after_text && last == kBullet && indent >= 2) {
        // An indented line directly below a bullet carries it on; after an empty line it is a line
        // of its own.
        prefix = kMoreOfBullet;
    }
    const std::u32string text = inline_text(line);
    // A line of nothing but marks or tags writes nothing, and doesn't count as an empty line
    // either.
    if (const std::u32string_view rest = trim_spaces(text); !rest.empty()) write(prefix, rest);
}

void NotesWriter::add_empty_line() {
    // Several empty lines in a row become one, and none is written before the first text.
    if (after_text && out.size() < most_bytes) out += '\n';
    after_text = false;
}

void NotesWriter::write(std::string_view prefix, std::u32string_view text) {
    std::string line;
    if (after_text && (prefix == kVersion || prefix == kHeading)) line += '\n';
    line += prefix;
    for (const char32_t code : text) text_append_utf8(line, code);
    line += '\n';
    // A line is written whole or not at all. The "…" in its place comes on top of the limit, by up
    // to four bytes with its line end.
    if (out.size() + line.size() > most_bytes) {
        out += after_text ? "\n…" : "…";
        full = true;
        return;
    }
    out += line;
    after_text = true;
    // More of a bullet is remembered as a bullet, so that a third and fourth line can carry it on
    // too.
    last = prefix == kMoreOfBullet ? kBullet : prefix;
}

std::string without_emphasis(std::string_view text) {
    std::string out;
    for (std::size_t at = 0; at < text.size(); ++at) {
        // Single stars stay: "**SDL3** `x*y`" becomes "SDL3 x*y".
        if (text.substr(at).starts_with("**")) ++at;
        else if (text[at] != '`') out += text[at];
    }
    return out;
}

}  // namespace

std::string update_markdown_to_notes(std::u32string_view markdown, std::size_t most_bytes, bool version_headings) {
    NotesWriter notes{most_bytes, version_headings, {}};
    while (!markdown.empty() && !notes.full) {
        const std::size_t end = std::min(markdown.find(U'\n'), markdown.size());
        notes.add_line(markdown.substr(0, end));
        markdown.remove_prefix(std::min(end + 1, markdown.size()));
    }
    // For notes without any text the search gives npos, and npos + 1 is 0, which empties them.
    notes.out.resize(notes.out.find_last_not_of('\n') + 1);
    return notes.out;
}

std::string update_notes_from_changelog(std::string_view changelog, std::string_view running, std::string_view latest,
                                        std::size_t most_bytes) {
    constexpr std::size_t kMostCharacters = 65536;
    // If the running version can't be parsed, only the section of the latest is taken.
    const bool running_known = !update_version_parse(running).empty();
    std::u32string sections;
    bool include = false, latest_seen = false, in_fence = false;
    for (const std::string_view line : split(changelog, "\n")) {
        if (sections.size() >= kMostCharacters) break;
        const bool fence = starts_fence(line.substr(std::min(line.find_first_not_of(" \t"), line.size())));
        // Within a fence no line is taken for a heading, so an example in the changelog neither
        // starts nor ends a section.
        if (const std::string_view version = heading_version(line); in_fence) {
        } else if (!version.empty()) {
            // Equal means that neither is newer, so the order of versions decides and not their
            // spelling.
            const bool is_latest = !update_version_newer(version, latest) && !update_version_newer(latest, version);
            const bool is_news = running_known && update_version_newer(version, running);
            latest_seen |= is_latest;
            // With 0.11.0 running and 0.13.0 the latest, the sections of 0.12.0 and 0.13.0 are
            // taken, those of 0.11.0 and 0.14.0 are not.
            include = is_latest || (is_news && !update_version_newer(version, latest));
        } else if (line.starts_with("## ") || line.starts_with("# ")) {
            include = false;
        }
        // Fences are followed through skipped sections too; otherwise the state would be wrong at
        // the next heading.
        if (fence) in_fence = !in_fence;
        if (!include) continue;
        for (std::size_t at = 0; at < line.size() && sections.size() < kMostCharacters;)
            sections += update_utf8_next(line, at);
        sections += U'\n';
    }
    // Without a section for the latest version the result is empty, even if sections in between
    // were found.
    return latest_seen ? update_markdown_to_notes(sections, most_bytes, true) : "";
}

std::string update_notes_from_release(std::string_view answer, std::size_t most_bytes) {
    // An answer without a "body" gives empty notes.
    return update_markdown_to_notes(update_json_string(answer, "body").value_or(U""), most_bytes, false);
}

std::vector<NoteLine> update_parse_notes(std::string_view notes) {
    std::vector<NoteLine> lines;
    bool in_paragraph = false;
    for (std::string_view line : split(notes, "\n")) {
        line = line.substr(0, line.find_last_not_of(" \r") + 1);
        if (line.empty() || line.starts_with("# ")) {
            in_paragraph = false;
            continue;
        }
        // Any line starting with "#" begins anew, even "#5 fixed", which then becomes a paragraph.
        const bool marked = line.starts_with('#') || line.starts_with(kBullet);
        const bool goes_on = line.starts_with(kMoreOfBullet) && !lines.empty() && lines.back().kind == NoteLine::bullet;
        if (!marked && (in_paragraph || goes_on)) {
            // Wrapped lines are joined with one space. There is a line to join to, as in_paragraph
            // is set only after one was added and goes_on asks for a bullet at the end.
            lines.back().text += ' ' + without_emphasis(trimmed(line));
            continue;
        }
        in_paragraph = false;
        if (line.starts_with(kVersion)) {
            lines.push_back({NoteLine::version, std::string(line.substr(3))});
        } else if (line.starts_with(kHeading)) {
            lines.push_back({NoteLine::heading, std::string(line.substr(4))});
        } else if (line.starts_with(kBullet)) {
            lines.push_back({NoteLine::bullet, without_emphasis(line.substr(2))});
        } else {
            lines.push_back({NoteLine::paragraph, without_emphasis(line)});
            in_paragraph = true;
        }
    }
    return lines;
}

std::string update_changelog_newest_version(std::string_view changelog) {
    // The first version heading from the top counts, not the highest number, so the changelog must
    // have its newest section first.
    for (const std::string_view line : split(changelog, "\n"))
        if (const std::string_view version = heading_version(line); !version.empty()) return std::string(version);
    return {};
}
