// Release notes: from the changelog's Markdown to the lines that the launcher shows. A changelog has a section a
// release, newest first, whose heading is "## ", the version, " - " and the date.
//
// In between lies the notes text, plain lines of four kinds: "## " a version, "### " another heading, "- " a bullet and
// "  " what goes on with it, everything else a paragraph.
#pragma once
#include "launcher/widgets/controls.h"

#include <string>
#include <string_view>
#include <vector>

std::vector<NoteLine> update_parse_notes(std::string_view notes);

// What is new since the running version, up to the latest. Empty: the changelog does not know the latest one.
std::string update_notes_from_changelog(std::string_view changelog, std::string_view running, std::string_view latest,
                                        std::size_t most_bytes);
std::string update_notes_from_release(std::string_view answer, std::size_t most_bytes);  // the release service's, JSON

// Notes that are too long end with a line "…".
std::string update_markdown_to_notes(std::u32string_view markdown, std::size_t most_bytes, bool version_headings);

std::string update_changelog_newest_version(std::string_view changelog);  // empty: it names none
