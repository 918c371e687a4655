#include "console/cards/cards_files.h"

#include "console/hooks.h"
#include "host/log.h"

#include <algorithm>
#include <array>
#include <map>

// What the disk holds, as far as we know: a save that is missing on the card then, the game has deleted, and one that
// is another on the disk, somebody else has written. Never destroyed, because the writer may outlive main().
static auto& known_saves = *new std::array<std::map<std::string, std::vector<u8>>, 2>;

// Those that could not be read when the card was loaded. What the game makes anew under their names is no new version.
static auto& held_saves = *new std::array<std::set<std::string>, 2>;

// --- Names -------------------------------------------------------------------------------------------------

std::string card_escape_name(const std::string& name) {
    static constexpr std::string_view kForbidden = "<>:/\\|?*%\"";
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const u8 c = u8(name[i]);
        const bool lost_at_the_end = i + 1 == name.size() && (c == '.' || c == ' ');
        if (c >= 0x20 && c <= 0x7E && kForbidden.find(char(c)) == kForbidden.npos && !lost_at_the_end) text += char(c);
        else text += {'%', kDigits[c >> 4], kDigits[c & 15]};
    }
    return text;
}

static int hex_digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    c |= 0x20;
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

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
static std::string save_name(const std::string& file) {
    return card_unescape_name(file.substr(0, file.size() - 4)).c_str();  // on the card, a NUL ends it
}

// --- Files -------------------------------------------------------------------------------------------------

static bool is_save_size(u64 size) { return size != 0 && size % kCardBlockSize == 0 && size < kCardSize; }
static bool is_save(std::span<const u8> bytes) {
    return is_save_size(bytes.size()) && bytes[0] == 'S' && bytes[1] == 'C';
}

struct SaveFile {
    FileRead read = FileRead::missing;
    u64 size = 0;
    std::vector<u8> bytes = {};  // none of what is larger than a card: a damaged file may have any size
};
static SaveFile read_save(const std::string& path) {
    SaveFile file;
    std::error_code error;
    file.size = std::filesystem::file_size(path_from_utf8(path), error);
    if (error || file.size <= kCardSize) {
        file.read = files_read_patiently(path, file.bytes);
        file.size = file.bytes.size();
    } else file.read = FileRead::ok;
    return file;
}

FileRead card_read_image(const std::string& path, std::vector<u8>& image) {
    SaveFile file = read_save(path);
    image = std::move(file.bytes);
    return file.read == FileRead::ok && image.size() != kCardSize ? FileRead::missing : file.read;
}

static bool write_patiently(const std::string& path, std::span<const u8> bytes) {
    return files_patiently([&] { return files_write_whole(path, bytes); });
}

static std::string backup_path(const std::string& folder, const std::string& file) {
    return folder + "/backup/" + file;
}

// FILE.new, which is whole, becomes FILE, and the version before it the backup. When another program holds one of them,
// all three stay as they were.
static bool put_in_place(const std::string& folder, const std::string& file) {
    const std::string path = folder + "/" + file, backup = backup_path(folder, file);
    const SaveFile before = read_save(path), older = read_save(backup);
    if (before.read == FileRead::unreadable || older.read == FileRead::unreadable) return false;
    const bool is_version = !before.bytes.empty() && (is_save(before.bytes) || !is_save(older.bytes));
    if (is_version) {
        files_create_directories(folder + "/backup");
        const bool has_room = write_patiently(backup, before.bytes);
        if (!has_room && !files_move_replace(path, backup, kMoveToDisk)) return false;
    }
    if (files_patiently([&] { return files_move_replace(path + ".new", path, kMoveToDisk); })) return true;
    if (is_version && !files_exists(path) && !files_move_replace(backup, path, kMoveToDisk)) return false;
    if (is_version && older.read == FileRead::ok) files_write_whole(backup, older.bytes);
    else if (is_version) files_remove(backup);
    return false;
}

// --- From the disk to the card -----------------------------------------------------------------------------

static void leave_alone(u32 slot, const std::string& name, const std::string& file) {
    held_saves[slot].insert(name);
    log_printf("card %u: %s is held by another program: not on the card, and not written in this session\n", slot + 1,
               file.c_str());
    notice_post("Another program holds the save " + name + ".\nClose it and start the game again.", 8);
}

static void finish_interrupted_saves(u32 slot, const std::string& folder) {
    for (const std::string& fresh : files_list(folder, ".new")) {
        if (fresh.size() <= 8 || !fresh.ends_with(".bin.new")) continue;
        const std::string file = fresh.substr(0, fresh.size() - 4);
        if (put_in_place(folder, file)) log_printf("card %u: finished saving %s\n", slot + 1, file.c_str());
        else leave_alone(slot, save_name(file), file);
    }
}

// Adds the save that the file holds, or the version before it, to `saves`.
static void load_save(u32 slot, const std::string& folder, const std::string& file, std::vector<CardSave>& saves) {
    const std::string name = save_name(file);
    if (name.empty() || name.size() > sizeof(CardDirectoryFrame::name) || held_saves[slot].contains(name)) return;
    if (std::ranges::find(saves, name, &CardSave::name) != saves.end())
        return log_printf("card %u: %s is a second file of one save and stays on disk only\n", slot + 1, file.c_str());
    SaveFile save = read_save(folder + "/" + file);
    if (save.read == FileRead::ok && !is_save(save.bytes)) {
        SaveFile backup = read_save(backup_path(folder, file));
        if (backup.read == FileRead::unreadable || is_save(backup.bytes)) save = std::move(backup);
        if (save.read == FileRead::ok && is_save(save.bytes))
            log_printf("card %u: %s is damaged, its previous version (backup) is used\n", slot + 1, file.c_str());
    }
    if (save.read == FileRead::unreadable) return leave_alone(slot, name, file);
    if (save.read == FileRead::missing) return;
    if (!is_save_size(save.size))
        return log_printf("card %u: %s is not a save (size %llu), ignored\n", slot + 1, file.c_str(),
                          (unsigned long long)save.size);
    saves.push_back({name, std::move(save.bytes)});
}

void card_load_folder(u32 slot) {
    CardState& card = card_state(slot);
    held_saves[slot].clear();
    finish_interrupted_saves(slot, card.save_folder);

    // Two files can stand for one save. The one that will be written again is the save.
    std::vector<std::string> files = files_list(card.save_folder, ".bin");
    std::stable_partition(files.begin(), files.end(),
                          [](const std::string& file) { return file == file_name(save_name(file)); });

    std::vector<CardSave> saves;
    for (const std::string& file : files) load_save(slot, card.save_folder, file, saves);
    std::ranges::sort(saves, {}, &CardSave::name);

    if (const u32 left = u32(saves.size()) - card_place_saves(card.image, saves))
        log_printf("card %u: %u saves did not fit on the 15-block card and stay on disk only\n", slot + 1, left);

    std::vector<CardSave> placed;
    std::set<std::string> none_is_broken;
    card_extract_saves(card.image, placed, none_is_broken);
    known_saves[slot].clear();
    for (CardSave& save : placed) known_saves[slot][save.name] = std::move(save.bytes);
}

bool card_split_image(u32 slot, const std::string& save_root, const std::string& image_path) {
    std::vector<u8> image;
    std::vector<CardSave> saves;
    std::set<std::string> broken;
    if (card_read_image(image_path, image) != FileRead::ok || !card_extract_saves(image, saves, broken)) return false;

    // The game goes on with the image when this fails. Then no file may stay: the next start would take it for newer.
    std::vector<std::string> written;
    const auto undo = [&] {
        for (const std::string& path : written)
            files_patiently([&] { return files_remove(path) || !files_exists(path); });
        return false;
    };
    for (const CardSave& save : saves) {
        // "BASLUS-09931..." belongs to SLUS-09931.
        const std::string game = save.name.size() >= 12 ? card_escape_name(save.name.substr(2, 10)) : "unknown";
        const std::string folder = save_root + "/" + game + (slot == 1 ? "/card2" : "");
        const std::string path = folder + "/" + file_name(save.name);
        files_create_directories(folder);
        if (files_exists(path)) continue;
        if (!write_patiently(path, save.bytes)) return undo();
        written.push_back(path);
    }

    std::string aside = image_path + ".migrated";
    for (int i = 2; files_exists(aside); ++i) aside = image_path + ".migrated" + std::to_string(i);
    if (!files_patiently([&] { return files_move_replace(image_path, aside, 0); })) return undo();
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
    const std::string& folder = job.card.save_folder;
    std::map<std::string, std::vector<u8>>& known = known_saves[job.slot];

    void say(const std::string& text, bool once = false) {
        messages.list.push_back({"card " + std::to_string(job.slot + 1) + ": " + text + "\n", once});
    }
    void fail(const std::string& what, const std::string& path) {
        say(what + " " + path);
        messages.error = true;
    }

    void write_image() {
        if (!write_patiently(job.card.image_file, job.card.image)) fail("cannot write", job.card.image_file);
    }

    // The disk may have a save that was never on this card: a second game has written it, or it had no room here.
    bool keep_stranger(const CardSave& save, const std::string& file, const std::vector<u8>& on_disk) {
        const auto ours = known.find(save.name);
        if (!is_save(on_disk) || (ours != known.end() && ours->second == on_disk)) return true;
        files_create_directories(folder + "/backup");
        const std::string name = card_escape_name(save.name);
        std::string aside;
        for (int i = 2; aside.empty() || files_exists(backup_path(folder, aside)); ++i)
            aside = name + " (" + std::to_string(i) + ").bin";
        if (!write_patiently(backup_path(folder, aside), on_disk)) return false;
        say(file + " held a save that was not on this card: kept as backup/" + aside);
        return true;
    }

    void write_save(const CardSave& save) {
        const std::string file = file_name(save.name), path = folder + "/" + file, fresh = path + ".new";
        if (held_saves[job.slot].contains(save.name)) return fail("cannot replace what could not be read:", path);
        const std::vector<u8> on_disk = read_save(path).bytes;
        if (on_disk == save.bytes) {
            files_remove(fresh);  // of a version that could not take its place: the next start would give it one
        } else {
            if (!write_patiently(fresh, save.bytes)) return fail("cannot write", path);
            if (!keep_stranger(save, file, on_disk) || !put_in_place(folder, file)) return fail("cannot replace", path);
            say("saved " + save.name + " (" + std::to_string(save.bytes.size() / kCardBlockSize) + " blocks)");
        }
        known[save.name] = save.bytes;
    }

    bool remove_save(const std::string& name) {
        const std::string file = file_name(name), path = folder + "/" + file;
        files_remove(path + ".new");
        files_create_directories(folder + "/backup");
        const auto move = [&] { return files_move_replace(path, backup_path(folder, file), kMoveAcrossVolumes); };
        if (files_exists(path) && !files_patiently(move)) return fail("cannot move to the backup", path), false;
        say(name + " deleted by the game (moved to backup)");
        return true;
    }

    void write_saves() {
        std::vector<CardSave> saves;
        std::set<std::string> on_card;  // those of unusable chains too: the game did not delete them
        if (!card_extract_saves(job.card.image, saves, on_card))
            return say("directory unreadable, saves not written", true);
        files_create_directories(folder);
        for (const CardSave& save : saves)
            if (on_card.insert(save.name).second) write_save(save);
        std::erase_if(known,
                      [&](const auto& save) { return !on_card.contains(save.first) && remove_save(save.first); });
    }
};

}  // namespace

void card_write_job(const CardJob& job, CardMessages& messages) {
    CardWriter writer{job, messages};
    if (job.card.image_file.empty()) writer.write_saves();
    else writer.write_image();
}
