#include "tools/disc/disc_builder.h"
#include "tools/disc/sectors.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <set>
#include <stdexcept>

using std::size_t, std::uint8_t, std::uint32_t;
using Bytes = DiscBuilder::Bytes;

void DiscBuilder::add_file(const std::string& path, Bytes contents) { files_.push_back({path, std::move(contents)}); }

void DiscBuilder::add_audio_track(Samples samples, unsigned pregap_sectors) {
    audio_.push_back({std::move(samples), pregap_sectors});
}

constexpr size_t kSubheaderAndData = sizeof(Subheader) + kSoundData;

// As files with sound keep it until the disc is written.
static void add_real_time_sector(Bytes& contents, Subheader subheader, const Bytes& data) {
    subheader.submode |= kRealTime;
    const size_t at = contents.size();
    contents.resize(at + kSubheaderAndData);
    std::memcpy(&contents[at], &subheader, sizeof subheader);
    std::copy(data.begin(), data.end(), &contents[at + sizeof subheader]);
}

// At double speed 150 sectors pass in a second; a stereo tune at 37800 Hz needs every eighth, the others fewer.
void DiscBuilder::add_xa_file(const std::string& path, const std::vector<Samples>& channels, XaFormat format) {
    if (format.rate != 37800 && format.rate != 18900) throw std::runtime_error(path + ": no XA sound has this rate");
    const size_t interleave = 8 * (37800 / format.rate) * (format.stereo ? 1 : 2);
    if (channels.size() > interleave) throw std::runtime_error(path + ": too many channels");

    std::vector<std::vector<Bytes>> tunes;
    size_t turns = 0;
    for (const Samples& samples : channels) {
        const size_t first = size_t(std::find(channels.begin(), channels.end(), samples) - channels.begin());
        tunes.push_back(first < tunes.size() ? tunes[first] : encode_xa(samples, format));
        turns = std::max(turns, tunes.back().size());
    }
    tunes.resize(interleave);

    Bytes contents;
    for (size_t i = 0; i < turns * interleave; ++i) {
        const size_t channel = i % interleave, turn = i / interleave;
        const uint8_t end = i + 1 == turns * interleave ? kFileEnd : 0;
        add_real_time_sector(contents, {1, uint8_t(channel), uint8_t(kForm2 | kAudio | end), xa_coding(format)},
                             turn < tunes[channel].size() ? tunes[channel][turn] : Bytes{});
    }
    files_.push_back({path, std::move(contents), true});
}

void DiscBuilder::add_movie_file(const std::string& path, const Bytes& sectors, const Samples& sound) {
    constexpr size_t kTurn = 8;
    const std::vector<Bytes> tune = encode_xa(sound, {});
    Bytes contents;
    size_t count = 0;
    for (size_t at = 0; at < sectors.size(); ++count) {
        if (count % kTurn == kTurn - 1) {
            const size_t turn = count / kTurn;
            add_real_time_sector(contents, {1, 0, kForm2 | kAudio, xa_coding({})},
                                 turn < tune.size() ? tune[turn] : Bytes{});
            continue;
        }
        const size_t size = std::min<size_t>(kDataSize, sectors.size() - at);
        const uint8_t end = at + size == sectors.size() ? kFileEnd : 0;
        add_real_time_sector(contents, {1, 0, uint8_t(kData | end), 0}, {&sectors[at], &sectors[at] + size});
        at += size;
    }
    files_.push_back({path, std::move(contents), true});
}

// --- ISO 9660 --------------------------------------------------------------------------------------------------------

namespace {

constexpr uint32_t kFirstSector = 16;  // behind the system area
constexpr size_t kXaMark = 1024;

size_t sectors_of(size_t bytes) { return (bytes + kDataSize - 1) / kDataSize; }

struct Writer {
    Bytes bytes;

    void byte(size_t value) { bytes.push_back(uint8_t(value)); }
    void zeros(size_t count) { bytes.resize(bytes.size() + count); }
    void little(size_t value, int size) {
        for (int i = 0; i < size; ++i) byte(value >> 8 * i);
    }
    void big(size_t value, int size) {
        for (int i = size; i-- > 0;) byte(value >> 8 * i);
    }
    void both(size_t value, int size) { little(value, size), big(value, size); }
    void text(const std::string& text) { bytes.insert(bytes.end(), text.begin(), text.end()); }
    void field(std::string text_, size_t width) { text_.resize(width, ' '), text(text_); }
};

struct Extent {
    uint32_t lba = 0, size = 0;
};
struct Entry {
    std::string name;
    bool folder, sound;
    size_t index;  // into the tree's folders or files
};
struct Folder {
    std::string path;  // "" or "FOLDER/"
    size_t parent;
    std::vector<Entry> entries;
    Extent extent;

    std::string name() const {
        const std::string plain = path.substr(0, path.size() - !path.empty());
        return plain.substr(plain.rfind('/') + 1);
    }
};

struct Tree {
    std::vector<Folder> folders{{"", 0, {}, {}}};  // in the path table's order
    std::vector<Extent> files;

    void add_folders(const std::vector<std::string>& paths) {
        for (size_t i = 0; i < folders.size(); ++i) {
            const std::string prefix = folders[i].path;
            std::set<std::string> names;
            for (const std::string& path : paths)
                if (const size_t end = path.find('/', prefix.size()); path.starts_with(prefix) && end != path.npos)
                    names.insert(path.substr(prefix.size(), end - prefix.size()));
            for (const std::string& name : names) {
                folders[i].entries.push_back({name, true, false, folders.size()});
                folders.push_back({prefix + name + '/', i, {}, {}});
            }
        }
    }
    void add_file(const std::string& path, bool sound) {
        const std::string folder = path.substr(0, path.rfind('/') + 1);
        const auto found = std::ranges::find(folders, folder, &Folder::path);
        found->entries.push_back({path.substr(folder.size()), false, sound, files.size()});
        files.emplace_back();
    }

    void sort() {
        for (Folder& folder : folders) std::ranges::sort(folder.entries, {}, &Entry::name);
    }

    static void add_record(Writer& out, const std::string& name, Extent extent, bool folder, bool sound) {
        const size_t padding = name.size() % 2 == 0, length = 33 + name.size() + padding + 14;
        if (length > 255) throw std::runtime_error(name + ": too long a name");
        if (out.bytes.size() % kDataSize + length > kDataSize)
            out.bytes.resize(sectors_of(out.bytes.size()) * kDataSize);
        out.byte(length), out.byte(0);
        out.both(extent.lba, 4), out.both(extent.size, 4);
        out.text({100, 1, 1, 0, 0, 0, 0});  // the first day of 2000
        out.byte(folder ? 2 : 0), out.byte(0), out.byte(0);
        out.both(1, 2);
        out.byte(name.size()), out.text(name), out.zeros(padding);
        out.zeros(4),
            out.big(folder  ? 0x8D55
                    : sound ? 0x3555
                            : 0x0D55,
                    2),
            out.text("XA"), out.byte(sound), out.zeros(5);
    }
    Bytes folder_bytes(const Folder& folder) const {
        Writer out;
        add_record(out, std::string(1, '\0'), folder.extent, true, false);
        add_record(out, std::string(1, '\1'), folders[folder.parent].extent, true, false);
        for (const Entry& entry : folder.entries)
            if (entry.folder) add_record(out, entry.name, folders[entry.index].extent, true, false);
            else add_record(out, entry.name + ";1", files[entry.index], false, entry.sound);
        out.bytes.resize(sectors_of(out.bytes.size()) * kDataSize);
        return out.bytes;
    }
    Bytes path_table(bool big) const {
        Writer out;
        for (const Folder& folder : folders) {
            const std::string name = folder.path.empty() ? std::string(1, '\0') : folder.name();
            const auto number = [&](size_t value, int size) { big ? out.big(value, size) : out.little(value, size); };
            out.byte(name.size()), out.byte(0);
            number(folder.extent.lba, 4), number(folder.parent + 1, 2);
            out.text(name), out.zeros(name.size() % 2);
        }
        return out.bytes;
    }
};

Bytes volume_descriptor(const Tree& tree, const std::string& name, uint32_t sectors, uint32_t path_tables) {
    const size_t table_size = tree.path_table(false).size(), table_sectors = sectors_of(table_size);
    Writer out;
    out.byte(1), out.text("CD001"), out.byte(1), out.byte(0);
    out.field("PLAYSTATION", 32), out.field(name, 32), out.zeros(8);
    out.both(sectors, 4), out.zeros(32);
    out.both(1, 2), out.both(1, 2), out.both(kDataSize, 2), out.both(table_size, 4);
    out.little(path_tables, 4), out.zeros(4), out.big(path_tables + table_sectors, 4), out.zeros(4);
    Writer root;
    Tree::add_record(root, std::string(1, '\0'), tree.folders[0].extent, true, false);
    root.bytes.resize(34), root.bytes[0] = 34;
    out.bytes.insert(out.bytes.end(), root.bytes.begin(), root.bytes.end());
    out.field("", 128), out.field("", 128), out.field("", 128), out.field("PLAYSTATION", 128), out.field("", 3 * 37);
    for (const char* date : {"2000010100000000", "0000000000000000", "0000000000000000", "0000000000000000"})
        out.text(date), out.byte(0);
    out.byte(1), out.byte(0);
    out.zeros(kXaMark - out.bytes.size()), out.text("CD-XA001");
    out.bytes.resize(kDataSize);
    return out.bytes;
}

void add_data(Bytes& track, const Bytes& data, Submode end = kFileEnd) {
    for (size_t at = 0; at < data.size(); at += kDataSize) {
        const size_t size = std::min<size_t>(kDataSize, data.size() - at);
        const bool last = at + size == data.size();
        add_sector(track, {0, 0, uint8_t(kData | (last ? end : 0)), 0}, &data[at], size);
    }
}

}  // namespace

Bytes DiscBuilder::data_track(const std::string& name) const {
    Tree tree;
    std::vector<std::string> paths;
    for (const File& file : files_) paths.push_back(file.path);
    tree.add_folders(paths);
    for (const File& file : files_) tree.add_file(file.path, file.sound);
    tree.sort();

    const uint32_t path_tables = kFirstSector + 2;
    uint32_t next = path_tables + 2 * uint32_t(sectors_of(tree.path_table(false).size()));
    const auto place = [&](Extent& extent, size_t size) {
        extent = {next, uint32_t(size)};
        next += uint32_t(sectors_of(size));
    };
    for (Folder& folder : tree.folders) place(folder.extent, tree.folder_bytes(folder).size());
    for (size_t i = 0; i < files_.size(); ++i) {
        const size_t size = files_[i].contents.size();
        place(tree.files[i], files_[i].sound ? size / kSubheaderAndData * kDataSize : size);
    }

    Bytes track;
    track.reserve(size_t(next) * kRawSize);
    for (uint32_t i = 0; i < kFirstSector; ++i) add_sector(track, {0, 0, kData, 0}, nullptr, 0);
    add_data(track, volume_descriptor(tree, name, next, path_tables), kRecordEnd);
    Bytes terminator(kDataSize);
    std::memcpy(terminator.data(),
                "\xFF"
                "CD001\1",
                7);
    add_data(track, terminator);
    for (const bool big : {false, true}) add_data(track, tree.path_table(big));
    for (const Folder& folder : tree.folders) add_data(track, tree.folder_bytes(folder));
    for (const File& file : files_) {
        if (!file.sound) {
            add_data(track, file.contents);
            continue;
        }
        for (size_t at = 0; at < file.contents.size(); at += kSubheaderAndData) {
            Subheader subheader;
            std::memcpy(&subheader, &file.contents[at], sizeof subheader);
            add_sector(track, subheader, &file.contents[at + sizeof subheader],
                       subheader.submode & kForm2 ? kSoundData : kDataSize);
        }
    }
    return track;
}

// --- The image -------------------------------------------------------------------------------------------------------

namespace {

void write_file(const std::filesystem::path& path, const Bytes& bytes) {
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    if (!out.flush()) throw std::runtime_error("cannot write " + path.string());
}

Bytes cooked(const Bytes& track) {
    Bytes bytes;
    for (size_t at = 0; at < track.size(); at += kRawSize)
        bytes.insert(bytes.end(), &track[at + 24], &track[at + 24] + kDataSize);
    return bytes;
}

Bytes audio_sectors(const DiscBuilder::Samples& samples, unsigned pregap) {
    const size_t size = samples.size() * 2, start = size_t(pregap) * kRawSize;
    Bytes bytes(start + (size + kRawSize - 1) / kRawSize * kRawSize);
    for (size_t i = 0; i < samples.size(); ++i) {
        bytes[start + i * 2] = uint8_t(samples[i]);
        bytes[start + i * 2 + 1] = uint8_t(samples[i] >> 8);
    }
    return bytes;
}

std::string cue_index(int number, size_t sector) {
    char line[64];
    std::snprintf(line, sizeof line, "    INDEX %02d %02zu:%02zu:%02zu\n", number, sector / 4500, sector / 75 % 60,
                  sector % 75);
    return line;
}

}  // namespace

std::string DiscBuilder::write(const std::string& folder, const std::string& name, Layout layout) const {
    const std::filesystem::path root(folder);
    if (!folder.empty()) std::filesystem::create_directories(root);

    std::string sheet;
    Bytes image;
    std::string image_name;
    size_t track_count = 0;
    const auto begin_track = [&](const std::string& mode) {
        ++track_count;
        if (track_count == 1 || layout != kOneFile) {
            if (track_count > 1) write_file(root / image_name, image);
            image.clear();
            image_name = layout == kOneFile ? name + ".bin" : name + " (Track " + std::to_string(track_count) + ").bin";
            sheet += "FILE \"" + image_name + "\" BINARY\n";
        }
        char line[32];
        std::snprintf(line, sizeof line, "  TRACK %02zu ", track_count);
        sheet += line + mode + "\n";
    };

    begin_track(layout == kFilePerTrackCooked ? "MODE1/2048" : "MODE2/2352");
    sheet += cue_index(1, 0);
    image = data_track(name);
    if (layout == kFilePerTrackCooked) image = cooked(image);
    for (const AudioTrack& track : audio_) {
        begin_track("AUDIO");
        const size_t start = image.size() / kRawSize;
        if (track.pregap) sheet += cue_index(0, start);
        sheet += cue_index(1, start + track.pregap);
        const Bytes sectors = audio_sectors(track.samples, track.pregap);
        image.insert(image.end(), sectors.begin(), sectors.end());
    }
    write_file(root / image_name, image);

    const std::filesystem::path cue = root / (name + ".cue");
    write_file(cue, Bytes(sheet.begin(), sheet.end()));
    return cue.string();
}

// --- GOMMELS.DAT -----------------------------------------------------------------------------------------------------

Bytes disc_data_file(const std::map<unsigned, Bytes>& members) {
    constexpr size_t kIndexSectors = 6, kEntries = (kIndexSectors * kDataSize - 4) / 8;
    const size_t count = members.empty() ? 0 : members.rbegin()->first + 1;
    if (count >= kEntries) throw std::runtime_error("the data file's index has no such number");

    Writer index;
    index.text("BD"), index.zeros(2);
    Bytes contents;
    for (unsigned i = 0; i <= count; ++i) {  // one entry more: it says where the last member's room ends
        const auto member = members.find(i);
        const bool there = member != members.end();
        index.little(kIndexSectors + contents.size() / kDataSize, 4),
            index.little(there ? member->second.size() : 0, 4);
        if (!there) continue;
        const size_t end = contents.size() + std::max<size_t>(1, sectors_of(member->second.size())) * kDataSize;
        contents.insert(contents.end(), member->second.begin(), member->second.end());
        contents.resize(end);
    }
    index.bytes.resize(kIndexSectors * kDataSize);
    index.bytes.insert(index.bytes.end(), contents.begin(), contents.end());
    return index.bytes;
}
