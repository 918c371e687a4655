/*
 * Writes formatted text into the game's memory, in the manner of sprintf. The entry stores the
 * register arguments so that all values stand in one row; write_text then copies plain characters
 * and calls convert at each '%'. Reading moves the format and the values on as it uses them, which
 * makes the order binding: a width of '*' takes its value first, then a precision of '*', then the
 * conversion itself.
 */
#include "sdk/format.h"

#include "console/image_tables.h"
#include "sdk/format_parts.h"

namespace {

// The values are code addresses as the game's table holds them, used here as labels. An address
// that is none of these lands in convert's default case.
enum Meaning : u32 {
    kShort = 0x80022554_case,
    kLong = 0x80022560_case,
    kLongDouble = 0x8002256C_case,
    kSigned = 0x80022598_case,
    kUnsigned = 0x800225F0_case,
    kOctal = 0x80022710_case,
    kPointer = 0x80022810_case,
    kUpperHex = 0x80022824_case,
    kLowerHex = 0x80022830_case,
    kCharacter = 0x8002293C_case,
    kString = 0x8002295C_case,
    kCount = 0x800229E8_case,
    kNone = 0x80022A1C_case
};
constexpr auto meanings = case_table<kMain, 0x800195A0, 45>;  // from 'L' to 'x'
// Letters outside the table, '%' and the closing 0 among them, mean kNone. 'L' is 0x4C and 'x' is
// 0x78, hence the 45 entries.
Meaning meaning_of(u8 letter) { return letter >= 'L' && letter <= 'x' ? Meaning(u32(meanings[letter - 'L'])) : kNone; }

constexpr Text kUpperDigits{0x80019578}, kLowerDigits{0x8001958C};

struct Conversion {
    enum Flag : u8 { left = 0x01, plus = 0x02, alternate = 0x04, zeros = 0x08, precise = 0x10, half = 0x20 };
    u8 flags, sign;
    s32 width, precision;
    bool has(Flag flag) const { return flags & flag; }
};

// What a conversion starts from.
struct InitialConversion {
    Ram<u8> flags, sign;
    Ram<u16> unused;
    Ram<s32> width, precision;
};
static_assert(sizeof(InitialConversion) == 12);
constexpr Ptr<InitialConversion> initial{0x800323D8};

// --- Reading what stands behind a '%' ------------------------------------------------------------

void read_flags(Conversion& c, Text& format) {
    // A '0' is taken as a flag here, so in "%05d" the width that read_size finds is 5.
    for (;; format = format + 1) {
        switch (*format) {
            case '-': c.flags |= c.left; break;
            case '+': c.flags |= c.plus; break;
            case ' ': c.sign = ' '; break;
            case '#': c.flags |= c.alternate; break;
            case '0': c.flags |= c.zeros; break;
            default: return;
        }
    }
}

// It stands there in digits or, for '*', is a value.
s32 read_size_or_value(Text& format, FormatValues& values) {
    if (*format != '*') return read_size(format);
    format = format + 1;
    return values.take_size();
}

Conversion read_conversion(Text& format, FormatValues& values) {
    Conversion c{initial->flags, initial->sign, initial->width, initial->precision};
    read_flags(c, format);
    c.width = read_size_or_value(format, values);
    // Only '*' can give a negative width: -8 means 8, aligned left. take_size has clamped it, so
    // the negation can't overflow.
    if (c.width < 0) {
        c.flags |= c.left;
        c.width = -c.width;
    }
    if (*format == '.') {
        format = format + 1;
        c.precision = read_size_or_value(format, values);
        // A negative precision from '*' counts as none; a bare '.' gives 0 and does count.
        if (c.precision >= 0) c.flags |= c.precise;
    }
    if (c.has(c.left)) c.flags &= ~c.zeros;
    return c;
}

// --- What becomes of the value -------------------------------------------------------------------

std::string number(const Conversion& c, const std::string& prefix, const std::string& digits) {
    // A precision beats the zeros flag. For -42 in "%05d" the prefix takes one of the 5 places, so
    // 4 digits are due and two zeros go between: "-0042".
    const s32 least = c.has(c.precise) ? c.precision : c.has(c.zeros) ? c.width - s32(prefix.size()) : 1;
    // digits_of gives nothing for 0, so at least one digit is forced here, even at precision 0.
    const s32 zeros = std::max(least, 1) - s32(digits.size());
    return prefix + std::string(u32(std::max(zeros, 0)), '0') + digits;
}

std::string signed_number(const Conversion& c, s32 value) {
    const char sign = value < 0 ? '-' : c.has(c.plus) ? '+' : char(c.sign);
    // Negated as unsigned, so that 0x80000000 becomes 2147483648 without overflow.
    const u32 magnitude = value < 0 ? 0 - u32(value) : u32(value);
    return number(c, sign ? std::string{sign} : "", digits_of(magnitude, 10, kLowerDigits));
}
std::string unsigned_number(const Conversion& c, u32 value) {
    return number(c, "", digits_of(value, 10, kLowerDigits));
}
std::string octal_number(const Conversion& c, u32 value) {
    const std::string text = number(c, "", digits_of(value, 8, kLowerDigits));
    // The extra 0 is added only where the text does not begin with one: 8 becomes "010", 0 stays
    // "0".
    return c.has(c.alternate) && text[0] != '0' ? "0" + text : text;
}
std::string hex_number(const Conversion& c, u32 value, u8 letter, Text digits) {
    return number(c, c.has(c.alternate) ? std::string{'0', char(letter)} : "", digits_of(value, 16, digits));
}

std::string string(const Conversion& c, Text text) {
    if (!c.has(c.alternate)) return text_at(text, c.has(c.precise) ? c.precision : -1);
    std::string counted;  // its first byte is its length
    for (u32 i = 1; i <= text[0]; ++i) counted += char(text[i]);
    return counted;
}

// --- Writing -------------------------------------------------------------------------------------

struct Writer {
    Text start, at = start;

    u32 count() const { return at.address - start.address; }
    void put(char character) {
        *at = u8(character);
        at = at + 1;
    }
    void put_field(const Conversion& c, const std::string& text) {
        const std::string spaces(u32(std::max(c.width - s32(text.size()), 0)), ' ');
        for (char character : c.has(c.left) ? text + spaces : spaces + text) put(character);
    }
    void store_count(const Conversion& c, u32 to) const {
        if (c.has(c.half)) *Ptr<Ram<u16>>{to} = u16(count());
        else *Ptr<Ram<u32>>{to} = count();
    }
};

// False: the text ends here.
bool convert(Writer& out, Text& format, FormatValues& values) {
    Conversion c = read_conversion(format, values);
    u8 letter;
    Meaning meaning;
    // Size letters may repeat. Only kShort changes anything, because the others leave the value at
    // its 32 bits.
    do {
        letter = *format;
        format = format + 1;
        meaning = meaning_of(letter);
        if (meaning == kShort) c.flags |= c.half;
    } while (meaning == kShort || meaning == kLong || meaning == kLongDouble);

    // Each call takes the next value, so a case may call it only once.
    const auto integer = [&] { return c.has(c.half) ? values.take() & 0xFFFF : values.take(); };
    switch (meaning) {
        case kSigned: out.put_field(c, signed_number(c, c.has(c.half) ? s16(integer()) : s32(integer()))); break;
        case kUnsigned: out.put_field(c, unsigned_number(c, integer())); break;
        case kOctal: out.put_field(c, octal_number(c, integer())); break;
        case kUpperHex: out.put_field(c, hex_number(c, integer(), letter, kUpperDigits)); break;
        case kLowerHex: out.put_field(c, hex_number(c, integer(), letter, kLowerDigits)); break;
        case kPointer:
            c.flags |= c.precise;
            c.precision = 8;
            out.put_field(c, hex_number(c, integer(), letter, kUpperDigits));
            break;
        case kCharacter: out.put_field(c, std::string{char(values.take())}); break;
        case kString: out.put_field(c, string(c, {values.take()})); break;
        case kCount: out.store_count(c, values.take()); break;
        default:
            if (meaning != kNone) report_unknown_format(letter, meaning);
            // A 0 straight behind the '%' also ends here. It must, since format has already gone
            // past it and write_text would read on behind the text.
            if (letter != '%') return false;
            out.put('%');
    }
    return true;
}

u32 write_text(Text to, Text format, FormatValues values) {
    Writer out{to};
    while (const u8 character = *format) {
        format = format + 1;
        if (character != '%') out.put(char(character));
        else if (!convert(out, format, values)) break;
    }
    *out.at = 0;
    cpu_block(out.count());
    return out.count();
}

// Words 0 and 1 are the destination and the format; the values run on from word 2 into what the
// caller put on the stack.
void sdk_sprintf_entry(CpuState& cpu) {
    cpu_enter(cpu);
    const Ptr<Ram<u32>> arguments = arguments_in_memory(cpu);
    cpu.v0() = write_text({arguments[0]}, {arguments[1]}, {arguments + 2});
}

}  // namespace

static const TranslatedFunctions functions(kMain, {
    {0x80022294, sdk_sprintf_entry},
});
