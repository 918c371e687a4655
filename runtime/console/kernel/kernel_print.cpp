// What the game prints goes to the log.
#include "console/kernel/kernel_parts.h"
#include "host/log.h"

#include <algorithm>
#include <cctype>

namespace {

void print_character(u8 c) { log_printf("%c", c); }
void print_line(u32 text) { log_printf("%s\n", kernel_text(text).c_str()); }

// The arguments of a call with any number of them: a1 to a3, then the stack.
class Arguments {
    CpuState& cpu_;
    // Starts at 1 because a0 holds the address of the format itself.
    u32 taken_ = 1;

public:
    explicit Arguments(CpuState& cpu) : cpu_(cpu) {}
    u32 next() {
        const u32 i = taken_++;
        // The fifth argument, i = 4, is at sp + 16: the calling convention reserves the first four
        // stack words for a0 to a3.
        return i < 4 ? cpu_.a(i) : u32(Ptr<Ram<u32>>{cpu_.sp()}[i]);
    }
};

// "%-08.3d" in pieces. The host's formatter is given no more than it is sure to understand.
struct Conversion {
    // Bounds width and precision so that a padded field and its NUL fit the buffer in format;
    // snprintf cuts off whatever is longer.
    static constexpr int kLongest = 511;

    std::string flags;
    // The C formatter takes a negative precision as none given.
    int width = 0, precision = -1;

    // The test for the end comes first because strchr would also find the closing NUL. A point
    // without digits gives precision 0.
    explicit Conversion(const char* text) {
        while (*text && std::strchr("-+ #0", *text)) flags += *text++;
        width = number(text);
        if (*text == '.') precision = number(++text);
    }
    static int number(const char*& text) {
        int n = 0;
        // Capping at each digit keeps a long number from overflowing. The cast is needed because
        // isdigit is undefined for negative characters.
        for (; std::isdigit(u8(*text)); ++text) n = std::min(n * 10 + (*text - '0'), kLongest);
        return n;
    }

    template <class T>
    std::string format(char letter, T value) const {
        char out[kLongest + 1];
        // Width and precision travel as arguments: "%-08.3d" becomes "%-0*.*d" with 8 and 3.
        std::snprintf(out, sizeof out, ("%" + flags + "*.*" + letter).c_str(), width, precision, value);
        return out;
    }
};

// Takes one argument from the call for each letter it knows and none for the others, so the later
// conversions stay in step with the game's arguments.
std::string convert(char letter, const Conversion& conversion, Arguments& arguments) {
    switch (letter) {
        case 'd':
        case 'i': return conversion.format('d', s32(arguments.next()));
        case 'u':
        case 'o':
        case 'x':
        case 'X': return conversion.format(letter, arguments.next());
        case 's': return conversion.format('s', kernel_text(arguments.next()).c_str());
        // Ignores the game's modifiers: 0x1234 prints as 00001234.
        case 'p': return Conversion("08").format('X', arguments.next());
        case 'c': return {char(arguments.next())};
        default: return {letter};  // "%%", and letters that mean nothing
    }
}

void print_formatted(CpuState& cpu, u32 format_address) {
    const std::string format = kernel_text(format_address, 1024);
    Arguments arguments(cpu);
    std::string out;
    for (std::size_t i = 0; i < format.size(); ++i) {
        if (format[i] != '%') {
            out += format[i];
            continue;
        }
        // The size letters l and h are dropped because every argument is one 32-bit word. A '*' is
        // not a modifier here: "%*d" prints "*d" and takes no argument. A lone '%' at the end
        // prints nothing.
        std::string modifiers;
        while (++i < format.size() && std::strchr("-+ #0123456789.lh", format[i]))
            if (format[i] != 'l' && format[i] != 'h') modifiers += format[i];
        if (i < format.size()) out += convert(format[i], Conversion(modifiers.c_str()), arguments);
    }
    // Passed as an argument, since a '%' in the finished text must not be read as a conversion
    // again.
    log_printf("%s", out.c_str());
}

const KernelFunctions calls({
    {0xA3C, translated<print_character>},
    {0xA3E, translated<print_line>},
    {0xA3F, translated<print_formatted>},
    {0xB3D, translated<print_character>},
    {0xB3F, translated<print_line>},
});

}  // namespace

void kernel_print_block(u32 from, u32 size) {
    std::vector<u8> text = kernel_read(from, std::min(size, 4096u));
    // The block need not hold a NUL, but the log needs one; a NUL inside the block ends the print
    // early.
    text.push_back(0);
    log_printf("%s", reinterpret_cast<const char*>(text.data()));
}
