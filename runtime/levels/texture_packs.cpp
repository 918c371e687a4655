/*
 * Keeps replacement pictures for the renderer's textures, found by a 64-bit key, from a folder and
 * from the current level. The scan connects the renderer's four hooks to the state here and notes
 * the files' paths; a picture is unpacked only when it is first asked for. A level's pictures go
 * before the folder's. Changes to either set are made under the mutex and end with changed(),
 * which tells the renderer to ask again.
 */
#include "levels/texture_packs.h"

#include "graphics/texture_packs.h"
#include "host/environment.h"
#include "host/files.h"
#include "host/log.h"
#include "levels/png.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

namespace {

struct TextureEntry {
    std::string path;     // of a pack's file
    std::vector<u8> png;  // or a level's picture, until it is unpacked
    std::unique_ptr<TexturePicture> picture;
    bool tried = false;  // once, whatever comes of it
};

struct TexturePack {
    std::mutex mutex;  // for all but the two that the renderer reads each frame
    std::map<u64, TextureEntry> level, pack;
    std::string dump_folder;  // empty: none
    std::set<u64> dumped;
    std::atomic<bool> any = false;
    std::atomic<u32> generation = 0;  // a picture may be used until it changes

    // To be called with the mutex held, after the maps or the folder have changed. A dump folder
    // alone also counts as `any`, since the renderer must then hand over its textures.
    void changed() {
        any = !level.empty() || !pack.empty() || !dump_folder.empty();
        ++generation;
    }
} state;

std::string file_name(u64 key) {
    char name[24];
    std::snprintf(name, sizeof name, "%016llx.png", static_cast<unsigned long long>(key));
    return name;
}

std::vector<u8> read_picture(const std::string& path) {
    constexpr std::uintmax_t kMostBytes = 64 << 20;
    std::error_code error;
    std::vector<u8> bytes;
    // Files above 64 MiB are not read. They give no bytes, as a failed read does, and the decoder
    // then refuses them.
    if (std::filesystem::file_size(path_from_utf8(path), error) <= kMostBytes && !error) files_read(path, bytes);
    return bytes;
}

const TexturePicture* load(u64 key, TextureEntry& entry) {
    // The caller holds the mutex. A failure is remembered as a null picture, so a bad file is read
    // and logged once and not at each request.
    if (std::exchange(entry.tried, true)) return entry.picture.get();
    RgbaPicture picture;
    // An entry without a path is a level's; its packed bytes are moved out and freed when this
    // returns.
    const std::vector<u8> png = entry.path.empty() ? std::move(entry.png) : read_picture(entry.path);
    if (package_png_decode(png, picture))
        entry.picture.reset(new TexturePicture{picture.width, picture.height, std::move(picture.pixels)});
    else
        log_printf("textures: %016llx: not a PNG this game reads (8-bit, not interlaced)\n",
                   static_cast<unsigned long long>(key));
    return entry.picture.get();
}

const TexturePicture* find(u64 key) {
    const std::lock_guard lock(state.mutex);
    for (auto* entries : {&state.level, &state.pack})
        if (const auto found = entries->find(key); found != entries->end()) return load(key, found->second);
    return nullptr;
}

void dump(u64 key, const u32* texels, u32 width, u32 height) {
    {
        const std::lock_guard lock(state.mutex);
        // The key is noted before the file is written, so each texture is tried once. Writing
        // happens after the lock is released, so that lookups need not wait for the disk.
        if (state.dump_folder.empty() || !state.dumped.insert(key).second) return;
    }
    const RgbaPicture picture = {width, height, {texels, texels + std::size_t(width) * height}};
    files_write(state.dump_folder + "\\" + file_name(key), package_png_encode(picture));
}

}  // namespace

void texpack_scan(const std::string& program_folder) {
    texpack_any = [] { return state.any.load(); };
    texpack_generation = [] { return state.generation.load(); };
    texpack_find = find;
    texpack_dump = dump;

    const auto folder_named = [](const char* variable) { return environment(variable).value_or(""); };
    std::string folder = folder_named("VG_TEXTURES");
    // The program's folder must come with its separator at the end, as none is added here.
    if (folder.empty()) folder = program_folder + "textures";

    const std::lock_guard lock(state.mutex);
    for (const std::string& name : files_list(folder, ".png"))
        if (const std::optional<u64> key = texpack_parse_name(name)) state.pack[*key].path = folder + "\\" + name;
    if (!state.pack.empty()) log_printf("textures: %zu pictures in %s\n", state.pack.size(), folder.c_str());

    state.dump_folder = folder_named("VG_TEXTURE_DUMP");
    if (!state.dump_folder.empty()) {
        files_create_directories(state.dump_folder);
        log_printf("textures: every square drawn goes to %s\n", state.dump_folder.c_str());
    }
    state.changed();
}

void texpack_install_level(std::vector<LevelTexture> textures) {
    const std::lock_guard lock(state.mutex);
    // Going from one level without pictures to another changes nothing, so the renderer may keep
    // what it has.
    if (textures.empty() && state.level.empty()) return;
    // This also frees the pictures already unpacked for the last level. An empty list is the way
    // to drop them.
    state.level.clear();
    for (LevelTexture& texture : textures) state.level[texture.hash].png = std::move(texture.png);
    state.changed();
}
