#include "levels/bind.h"

#include "host/text.h"

#include <algorithm>

namespace {

struct Header {
    char magic[4];
    u32 count;
};
struct TableEntry {
    char name[32];
    u32 at, size;
};
static_assert(sizeof(Header) == 8 && sizeof(TableEntry) == 40);

template <class T>
void put(std::vector<u8>& out, std::size_t at, const T& value) {
    std::memcpy(&out[at], &value, sizeof value);
}

}  // namespace

std::vector<BindView> bind_view(std::span<const u8> archive, const std::string& label) {
    if (archive.size() < 4 || std::memcmp(archive.data(), "BIND", 4) != 0) throw Fail(label + ": not a BIND");
    const CheckedBytes bytes{archive, "BIND: read past the end"};
    const u32 count = bytes.read<Header>(0).count;
    std::vector<BindView> views;
    for (u32 i = 0; i < count; ++i) {
        const std::span<const u8> record = bytes.part(sizeof(Header) + u64(i) * sizeof(TableEntry), sizeof(TableEntry));
        const auto entry = bytes.read<TableEntry>(record.data() - archive.data());
        if (u64(entry.at) + entry.size > archive.size())
            throw Fail(label + ": part " + std::to_string(i) + " runs past the end");
        views.push_back(
            {{reinterpret_cast<const char*>(record.data()), sizeof entry.name}, archive.subspan(entry.at, entry.size)});
    }
    return views;
}

std::vector<PackageFile> bind_read(std::span<const u8> archive, const std::string& label) {
    std::vector<PackageFile> entries;
    for (const BindView& view : bind_view(archive, label))
        entries.push_back({std::string(view.name), {view.data.begin(), view.data.end()}});
    return entries;
}

std::vector<u8> bind_write(std::span<const PackageFile> entries) {
    std::vector<u8> out(sizeof(Header) + entries.size() * sizeof(TableEntry));
    put(out, 0, Header{{'B', 'I', 'N', 'D'}, u32(entries.size())});
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const auto& [name, data] = entries[i];
        TableEntry entry{{}, u32(out.size()), u32(data.size())};
        name.copy(entry.name, sizeof entry.name);
        put(out, sizeof(Header) + i * sizeof(TableEntry), entry);
        out.insert(out.end(), data.begin(), data.end());
        out.resize((out.size() + 3) / 4 * 4 + 4);  // a zero word follows each file
    }
    return out;
}

std::vector<u8> package_make_bind(std::vector<PackageFile> files) {
    for (PackageFile& file : files) file.name = upper_case(file.name.substr(file.name.rfind('/') + 1)).substr(0, 31);
    return bind_write(files);
}

std::string_view bind_name(std::string_view field) { return field.substr(0, field.find('\0')); }
