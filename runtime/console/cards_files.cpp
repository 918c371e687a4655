/*
 * Builds a card image from a folder of save files, and writes a changed card back as such files.
 * card_load_folder first finishes interrupted writes, then reads the files, places them on the
 * card and notes in known_saves which names got there. card_write_job later compares the card with
 * the disk and with known_saves: differing saves are written, and known names that are gone from
 * the card move to the backup folder. A card with an image file is written whole instead, and
 * card_split_image turns such an image into save files.
 */
#include "console/cards_files.h"

#include "host/files.h"
#include "host/log.h"

#include <algorithm>
#include <array>
#include <optional>

// The names that are on the disk, as far as we know: what is missing on the card then, the game has deleted.
// Never destroyed, because the writer may outlive main().
static auto& known_saves = *new std::array<std::set<std::string>, 2>;

// --- Names -------------------------------------------------------------------------------------------------

std::string card_escape_name(const std::string& name) {
    // '%' is in the list because it starts an escape: left bare, a save called "%41" would come
    // back as "A".
    static constexpr std::string_view kForbidden = "<>:/\\|?*%\"";
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const u8 c = u8(name[i]);
        // Windows drops a dot or space at the end of a name. This matters for the folders in
        // card_split_image, which get no suffix: "A." becomes "A%2E".
        const bool lost_at_the_end = i + 1 == name.size() && (c == '.' || c == ' ');
        if (c >= 0x20 && c <= 0x7E && kForbidden.find(char(c)) == kForbidden.npos && !lost_at_the_end) text += char(c);
        else text += {'%', kDigits[c >> 4], kDigits[c & 15]};
    }
    return text;
}

static int hex_digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    // Folds upper case into lower: 'F' is 0x46 and becomes 0x66, 'f'.
    c |= 0x20;
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

// "%2F" gives '/', while a '%' without two hex digits behind it stays as it is. So several texts
// can give one name: "ab" and "a%62" both give "ab".
std::string card_unescape_name(const std::string& text) {
    std::string name;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const int high = text[i] == '%' && i + 2 < text.size() ? hex_digit(text[i + 1]) : -1;
        const int low = high >= 0 ? hex_digit(text[i + 2]) : -1;
        name += low >= 0 ? char(high << 4 | low) : text[i];
        if (low >= 0) i += 2;
    }
    return name;
}

static std::string file_name(const std::string& save) { return card_escape_name(save) + ".bin"; }
// Takes off four characters unseen, so `file` must end in ".bin".
static std::string save_name(const std::string& file) {
    return card_unescape_name(file.substr(0, file.size() - 4)).c_str();  // on the card, a NUL ends it
}

// --- Files -------------------------------------------------------------------------------------------------

static bool is_save_size(u64 size) { return size != 0 && size % kCardBlockSize == 0 && size < kCardSize; }
// The size comes first: it rules out empty input before the first two bytes are looked at.
static bool is_save(std::span<const u8> bytes) {
    return is_save_size(bytes.size()) && bytes[0] == 'S' && bytes[1] == 'C';
}

struct SaveFile {
    u64 size;
    std::vector<u8> bytes;  // none when the size is not a save's: a damaged file may have any
};
// Asks for the size before reading, so that a huge file is not loaded. Nothing comes back when the
// size cannot be had or the read fails. A file of the wrong size does come back, without bytes, so
// that load_save can try the backup and log the size.
static std::optional<SaveFile> read_save(const std::string& path) {
    std::error_code error;
    SaveFile file{std::filesystem::file_size(path_from_utf8(path), error), {}};
    if (error) return {};
    if (is_save_size(file.size)) {
        if (files_read(path, file.bytes) != FileRead::ok) return {};
        // The file may have changed since its size was asked for; what was read counts.
        file.size = file.bytes.size();
    }
    return file;
}

bool card_read_image(const std::string& path, std::vector<u8>& image) {
    std::error_code error;
    // On an error file_size returns the largest value there is, which is no card's size, so
    // `error` needs no check of its own.
    return std::filesystem::file_size(path_from_utf8(path), error) == kCardSize &&
           files_read(path, image) == FileRead::ok && image.size() == kCardSize;
}

static std::string backup_path(const std::string& folder, const std::string& file) {
    return folder + "/backup/" + file;
}

// True when there was a file and it was moved. write_save relies on this to know whether there is
// a version to bring back.
static bool card_move_to_backup(const std::string& folder, const std::string& file) {
    if (!files_exists(folder + "/" + file)) return false;
    files_create_directories(folder + "/backup");
    return files_move_replace(folder + "/" + file, backup_path(folder, file), kMoveAcrossVolumes);
}

// --- From the disk to the card -----------------------------------------------------------------------------

static void finish_interrupted_saves(u32 slot, const std::string& folder) {
    for (const std::string& fresh : files_list(folder, ".new")) {
        // ".bin.new" has 8 characters, so a file with nothing before it is skipped. Below, taking
        // off 4 turns "X.bin.new" into "X.bin".
        if (fresh.size() <= 8 || !fresh.ends_with(".bin.new")) continue;
        const std::string file = fresh.substr(0, fresh.size() - 4);
        card_move_to_backup(folder, file);
        if (files_move_replace(folder + "/" + fresh, folder + "/" + file, kMoveToDisk))
            log_printf("card %u: finished saving %s\n", slot + 1, file.c_str());
    }
}

static std::optional<CardSave> load_save(u32 slot, const std::string& folder, const std::string& file) {
    const std::string name = save_name(file);
    // A longer name would not fit the directory entry and would be cut, and the save would go back
    // to the disk under another name.
    if (name.empty() || name.size() > sizeof(CardDirectoryFrame::name)) return {};
    std::optional<SaveFile> save = read_save(folder + "/" + file);
    if (!save) return {};
    // Bytes are empty when the size was wrong, so this covers both a bad size and a bad start.
    if (!is_save(save->bytes))
        if (std::optional<SaveFile> backup = read_save(backup_path(folder, file)); backup && is_save(backup->bytes)) {
            log_printf("card %u: %s is damaged, its previous version (backup) is used\n", slot + 1, file.c_str());
            save = std::move(backup);
        }
    // Asks for the size alone: a file of whole blocks that does not start with "SC", and has no
    // good backup, still goes on the card as it is.
    if (!is_save_size(save->size)) {
        log_printf("card %u: %s is not a save (size %llu), ignored\n", slot + 1, file.c_str(),
                   (unsigned long long)save->size);
        return {};
    }
    return CardSave{name, std::move(save->bytes)};
}

void card_load_folder(u32 slot) {
    CardState& card = card_state(slot);
    // Must come before the files are listed, so that a version finished here is the one that gets
    // loaded.
    finish_interrupted_saves(slot, card.save_folder);

    // Two files can stand for one save. The one that will be written again is the save.
    std::vector<std::string> files = files_list(card.save_folder, ".bin");
    // Of "a%62.bin" and "ab.bin", both the save "ab", file_name makes the second, so that one
    // moves to the front and wins below.
    std::stable_partition(files.begin(), files.end(),
                          [](const std::string& file) { return file == file_name(save_name(file)); });

    std::set<std::string> names;
    std::vector<CardSave> saves;
    for (const std::string& file : files) {
        std::optional<CardSave> save = load_save(slot, card.save_folder, file);
        if (!save) continue;
        // A name is taken once its file has loaded. When the first file of a save is unusable, the
        // second can still stand in for it.
        if (names.insert(save->name).second) saves.push_back(std::move(*save));
        else log_printf("card %u: %s is a second file of one save and stays on disk only\n", slot + 1, file.c_str());
    }
    // Which saves get room depends on their order, so it should not hang on how the folder was
    // listed.
    std::ranges::sort(saves, {}, &CardSave::name);

    if (const u32 left = u32(saves.size()) - card_place_saves(card.image, saves))
        log_printf("card %u: %u saves did not fit on the 15-block card and stay on disk only\n", slot + 1, left);

    // The names are read back from the image, not taken from `saves`: one that found no room must
    // not be known, or the next write would take it for deleted and move its file to the backup.
    std::vector<CardSave> placed;
    known_saves[slot].clear();
    card_extract_saves(card.image, placed, known_saves[slot]);
    for (const CardSave& save : placed) known_saves[slot].insert(save.name);
}

bool card_split_image(u32 slot, const std::string& save_root, const std::string& image_path) {
    std::vector<u8> image;
    std::vector<CardSave> saves;
    std::set<std::string> broken;
    if (!card_read_image(image_path, image) || !card_extract_saves(image, saves, broken)) return false;

    for (const CardSave& save : saves) {
        // "BASLUS-09931..." belongs to SLUS-09931.
        const std::string game = save.name.size() >= 12 ? card_escape_name(save.name.substr(2, 10)) : "unknown";
        // The second card has a folder of its own, because both cards may hold a save of the same
        // name: SLUS-09931 for slot 0, SLUS-09931/card2 for slot 1.
        const std::string folder = save_root + "/" + game + (slot == 1 ? "/card2" : "");
        const std::string path = folder + "/" + file_name(save.name);
        files_create_directories(folder);
        // A file that is already there is kept, not overwritten with the image's copy.
        if (!files_exists(path) && !files_write_whole(path, save.bytes)) return false;
    }

    // Images set aside earlier keep their names: the next ones become ".migrated2", ".migrated3"
    // and so on.
    std::string aside = image_path + ".migrated";
    for (int i = 2; files_exists(aside); ++i) aside = image_path + ".migrated" + std::to_string(i);
    files_move_replace(image_path, aside, 0);
    log_printf("card %u: %s split into %zu save files under %s\n", slot + 1, image_path.c_str(), saves.size(),
               save_root.c_str());
    return true;
}

// --- From the card to the disk -----------------------------------------------------------------------------

namespace {

// One job at work: what it says names its card.
struct CardWriter {
    const CardJob& job;
    CardMessages& messages;
    // Initialized from `job`, so it must be declared after it. Both are references, and the job
    // has to outlive the writer.
    const std::string& folder = job.card.save_folder;

    void say(const std::string& text, bool once = false) {
        messages.list.push_back({"card " + std::to_string(job.slot + 1) + ": " + text + "\n", once});
    }
    // Besides the message, sets the flag that says the player must know.
    void fail(const std::string& what, const std::string& path) {
        say(what + " " + path);
        messages.error = true;
    }

    void write_image() {
        if (!files_write_whole(job.card.image_file, job.card.image)) fail("cannot write", job.card.image_file);
    }

    void write_save(const CardSave& save) {
        const std::string file = file_name(save.name), path = folder + "/" + file, fresh = path + ".new";
        // Each job brings the whole card, but a save that is the same on the disk is not written
        // again, and its backup stays the version before.
        if (const auto old = read_save(path); old && old->bytes == save.bytes) {
            files_remove(fresh);  // of a version that could not take its place: the next start would give it one
            return;
        }
        // Written beside the old file, which stays in place until the new one is complete.
        if (!files_write_whole(fresh, save.bytes)) return fail("cannot write", path);
        const bool moved = card_move_to_backup(folder, file);
        if (!files_move_replace(fresh, path, kMoveToDisk)) {
            // Brings the old version back under its name. The .new file stays, and the next
            // card_load_folder tries again to put it in place.
            if (moved) files_move_replace(backup_path(folder, file), path, kMoveToDisk | kMoveAcrossVolumes);
            return fail("cannot replace", path);
        }
        say("saved " + save.name + " (" + std::to_string(save.bytes.size() / kCardBlockSize) + " blocks)");
    }

    void remove_save(const std::string& name) {
        // Left behind, it would bring the deleted save back at the next start.
        files_remove(folder + "/" + file_name(name) + ".new");
        card_move_to_backup(folder, file_name(name));
        say(name + " deleted by the game (moved to backup)");
    }

    void write_saves() {
        std::vector<CardSave> saves;
        std::set<std::string> on_card;  // those of unusable chains too: the game did not delete them
        // Returns before known_saves is touched: an unreadable directory must not look like a card
        // from which everything was deleted.
        if (!card_extract_saves(job.card.image, saves, on_card))
            return say("directory unreadable, saves not written", true);
        files_create_directories(folder);
        // Insertion fails for a name that has a broken chain or came up before. The file of a
        // broken save is thus left alone, and of two saves with one name the first is written.
        for (const CardSave& save : saves)
            if (on_card.insert(save.name).second) write_save(save);
        // With A and B known and B and C on the card, A is removed, and B and C are known from
        // then on. Files that were never known, such as those that found no room, are not touched.
        for (const std::string& name : known_saves[job.slot])
            if (!on_card.contains(name)) remove_save(name);
        known_saves[job.slot] = std::move(on_card);
    }
};

}  // namespace

// known_saves has no lock, so calls must not overlap with each other or with card_load_folder.
void card_write_job(const CardJob& job, CardMessages& messages) {
    CardWriter writer{job, messages};
    if (job.card.image_file.empty()) writer.write_saves();
    else writer.write_image();
}
