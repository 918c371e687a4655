#include "tools/disc/sectors.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <utility>

using std::size_t, std::uint8_t, std::uint32_t;

namespace {

constexpr size_t kSubheaderAt = 16, kDataAt = 24, kEdcAt = 2072, kForm2EdcAt = 2348, kParityP = 2076, kParityQ = 2248;

uint8_t bcd(size_t value) { return uint8_t(value / 10 * 16 + value % 10); }

// The error-detection code: a CRC whose polynomial is (x^16 + x^15 + x^2 + 1)(x^16 + x^2 + x + 1).
uint32_t edc(const uint8_t* bytes, size_t size) {
    static const auto table = [] {
        std::array<uint32_t, 256> crc;
        for (uint32_t i = 0; i < 256; ++i) {
            crc[i] = i;
            for (int bit = 0; bit < 8; ++bit) crc[i] = crc[i] >> 1 ^ (crc[i] & 1 ? 0xD8018001 : 0);
        }
        return crc;
    }();
    uint32_t crc = 0;
    for (size_t i = 0; i < size; ++i) crc = crc >> 8 ^ table[uint8_t(crc ^ bytes[i])];
    return crc;
}

void store_edc(uint8_t* sector, size_t at) {
    const uint32_t crc = edc(sector + kSubheaderAt, at - kSubheaderAt);
    for (int i = 0; i < 4; ++i) sector[at + i] = uint8_t(crc >> 8 * i);
}

// Arithmetic in the field that the parity is counted in: bytes modulo x^8 + x^4 + x^3 + x^2 + 1.
uint8_t twice(uint8_t value) { return uint8_t(value << 1 ^ (value & 0x80 ? 0x1D : 0)); }
uint8_t third(uint8_t value) {
    static const auto table = [] {
        std::array<uint8_t, 256> thirds;
        for (int i = 0; i < 256; ++i) thirds[twice(uint8_t(i)) ^ i] = uint8_t(i);
        return thirds;
    }();
    return table[value];
}

// Two parity bytes for each of `lines` lines through the block behind the sync. Two lines run side by side, one through
// the even and one through the odd bytes; the next pair starts `next_pair` bytes on.
void store_parity(uint8_t* sector, size_t parity_at, size_t lines, size_t length, size_t next_pair, size_t step) {
    const uint8_t* block = sector + 12;
    const size_t size = lines * length;
    for (size_t line = 0; line < lines; ++line) {
        size_t at = line / 2 * next_pair + line % 2;
        uint8_t sum = 0, weighted = 0;
        for (size_t i = 0; i < length; ++i, at = (at + step) % size) {
            sum ^= block[at];
            weighted = twice(weighted ^ block[at]);
        }
        const uint8_t first = third(twice(weighted) ^ sum);
        sector[parity_at + line] = first;
        sector[parity_at + lines + line] = first ^ sum;
    }
}

}  // namespace

void add_sector(DiscBuilder::Bytes& track, Subheader subheader, const uint8_t* data, size_t size) {
    const size_t at = track.size(), address = at / kRawSize + 150;
    track.resize(at + kRawSize);
    uint8_t* sector = &track[at];
    std::fill_n(sector + 1, 10, 0xFF);
    std::memcpy(sector + kSubheaderAt, &subheader, 4);
    std::memcpy(sector + kSubheaderAt + 4, &subheader, 4);
    if (size) std::memcpy(sector + kDataAt, data, size);
    if (subheader.submode & kForm2) {
        store_edc(sector, kForm2EdcAt);
    } else {
        store_edc(sector, kEdcAt);
        store_parity(sector, kParityP, 86, 24, 2, 86);  // the address still counts as zero here
        store_parity(sector, kParityQ, 52, 43, 86, 88);
    }
    const uint8_t header[] = {bcd(address / 4500), bcd(address / 75 % 60), bcd(address % 75), 2};
    std::memcpy(sector + 12, header, 4);
}

// --- XA-ADPCM --------------------------------------------------------------------------------------------------------

namespace {

constexpr size_t kGroups = 18, kGroupSize = 128, kUnits = 8, kUnitSamples = 28;

struct History {
    int last = 0, before = 0;
    void push(int sample) { before = std::exchange(last, sample); }
};
constexpr int kFilters[4][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}};

int predict(const int (&filter)[2], History history) {
    return (history.last * filter[0] + history.before * filter[1] + 32) >> 6;
}

struct Unit {
    uint8_t parameter;
    std::array<int, kUnitSamples> nibbles;
    History after;  // as the decoder will have it
    double error = 0;
};

// The finest step whose eight levels still reach the largest difference from the prediction.
int shift_for(const int* samples, const int (&filter)[2], History history) {
    int peak = 0;
    for (size_t i = 0; i < kUnitSamples; ++i) {
        peak = std::max(peak, std::abs(samples[i] - predict(filter, history)));
        history.push(samples[i]);
    }
    int shift = 12;
    while (shift > 0 && (7 << (12 - shift)) < peak) --shift;
    return shift;
}

Unit encode_unit(const int* samples, int filter, History history) {
    const int shift = shift_for(samples, kFilters[filter], history), step = 1 << (12 - shift);
    Unit unit{uint8_t(filter << 4 | shift), {}, history};
    for (size_t i = 0; i < kUnitSamples; ++i) {
        const int prediction = predict(kFilters[filter], unit.after), wanted = samples[i] - prediction;
        const int nibble = std::clamp((wanted + (wanted < 0 ? -step : step) / 2) / step, -8, 7);
        const int decoded = std::clamp(nibble * step + prediction, -32768, 32767);
        unit.nibbles[i] = nibble;
        unit.after.push(decoded);
        unit.error += double(samples[i] - decoded) * (samples[i] - decoded);
    }
    return unit;
}

Unit best_unit(const int* samples, History history) {
    Unit best = encode_unit(samples, 0, history);
    for (int filter = 1; filter < 4; ++filter)
        if (Unit unit = encode_unit(samples, filter, history); unit.error < best.error) best = unit;
    return best;
}

void store_unit(uint8_t* group, size_t number, const Unit& unit) {
    const size_t parameter_at = number / 4 * 8 + number % 4;
    group[parameter_at] = group[parameter_at + 4] = unit.parameter;
    for (size_t i = 0; i < kUnitSamples; ++i)
        group[16 + i * 4 + number / 2] |= uint8_t((unit.nibbles[i] & 15) << (number % 2 * 4));
}

}  // namespace

uint8_t xa_coding(XaFormat format) { return uint8_t((format.stereo ? 1 : 0) | (format.rate == 18900 ? 4 : 0)); }

std::vector<DiscBuilder::Bytes> encode_xa(const DiscBuilder::Samples& samples, XaFormat format) {
    const size_t channels = format.stereo ? 2 : 1;
    std::vector<DiscBuilder::Bytes> sectors;
    History history[2];
    for (size_t at = 0; at < samples.size();) {
        DiscBuilder::Bytes& sector = sectors.emplace_back(kGroups * kGroupSize);
        for (size_t group = 0; group < kGroups; ++group)
            for (size_t number = 0; number < kUnits; ++number) {
                const size_t channel = number % channels;
                int unit_samples[kUnitSamples] = {};
                for (size_t i = 0; i < kUnitSamples; ++i) {
                    const size_t from = at + i * channels + channel;
                    if (from < samples.size()) unit_samples[i] = samples[from];
                }
                const Unit unit = best_unit(unit_samples, history[channel]);
                history[channel] = unit.after;
                store_unit(&sector[group * kGroupSize], number, unit);
                if (channel == channels - 1) at += kUnitSamples * channels;
            }
    }
    return sectors;
}
