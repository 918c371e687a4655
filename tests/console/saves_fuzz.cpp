// A folder of save files of any content, length and name: loading it always gives a card.
#include "console/cards/cards_files.h"
#include "host/files.h"

#include <cstdlib>
#include <fuzzer/FuzzedDataProvider.h>
#include <unistd.h>

// The process number keeps fuzzers that run side by side out of each other's folder, which is
// deleted after each input.
static const std::string root =
    std::filesystem::temp_directory_path().string() + "/saves_fuzz_" + std::to_string(getpid());

static void make_file(FuzzedDataProvider& input, const std::string& name) {
    // Whole blocks, or one byte more, so that empty files and odd lengths occur too. At most the
    // first 200 bytes vary, the rest stay zero.
    std::vector<u8> bytes(input.ConsumeIntegralInRange<u32>(0, 17) * kCardBlockSize +
                          input.ConsumeIntegralInRange<u32>(0, 1));
    const std::vector<u8> content = input.ConsumeBytes<u8>(input.ConsumeIntegralInRange<u32>(0, 200));
    std::copy_n(content.begin(), std::min(content.size(), bytes.size()), bytes.begin());
    files_write(name, bytes);
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    FuzzedDataProvider input(data, size);
    const std::string folder = root + "/SLUS-09931";
    files_create_directories(folder + "/backup");
    for (u32 files = input.ConsumeIntegralInRange<u32>(0, 4); files; --files) {
        // Random bytes become a file name only after escaping, since raw ones could hold a slash
        // or a zero byte.
        const std::string name = card_escape_name(input.ConsumeRandomLengthString(22)) + ".bin";
        make_file(input, folder + "/" + name);
        if (input.ConsumeBool()) make_file(input, folder + "/backup/" + name);
        if (input.ConsumeBool()) make_file(input, folder + "/" + name + ".new");
    }
    make_file(input, root + "/card2.mcd");

    card_init(root, root);
    std::vector<CardSave> saves;
    std::set<std::string> broken;
    // An abort is what tells the fuzzer that an input failed.
    if (!card_extract_saves(card_state(0).image, saves, broken) || !broken.empty()) std::abort();
    if (card_state(1).image.size() != kCardSize) std::abort();
    // The next input in this process must start without these files.
    std::filesystem::remove_all(root);
    return 0;
}
