/*
 * Writes text to the console, either plain or through a printf of its own. Each character goes
 * through sdk_console_putc, which expands tabs and line ends and follows the column, into a buffer
 * of 32 bytes that is written out when it is full and at the end of a print. For a format, Printer
 * walks the text, and a table in the game's image gives the meaning of each letter after a '%'.
 * modify gathers flags, width and precision until a letter converts, and the put functions then
 * pad and write the value. Buffer and column lie in the game's memory and are shared by all
 * prints.
 */
#include "sdk/print.h"

#include "console/image_tables.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/format_parts.h"

namespace {

constexpr u32 kConsoleFile = 1;
constexpr u32 kBufferSize = 32, kTabStop = 8;
constexpr Ptr<Ram<u8>> buffer{0x80014D7C};
// The column outlives a call, so tabs line up even when a line is put together from several
// prints.
constexpr Ptr<Ram<u32>> column{0x80038DC8}, buffered{0x80038DCC};
constexpr Text kNullLine{0x800199D8};

void sdk_console_flush(CpuState& cpu) {
    cpu_enter(cpu);
    // An empty buffer writes nothing, so an extra flush does no harm.
    if (*buffered) bios_write_file(cpu, kConsoleFile, buffer.address, *buffered);
    *buffered = 0;
}

// Characters go out when 32 are together.
void store(CpuState& cpu, u8 character) {
    // The test comes before the store: the 32nd character still waits, and the 33rd or a flush
    // sends the buffer out.
    if (*buffered >= kBufferSize) sdk_console_flush(cpu);
    buffer[*buffered] = character;
    *buffered += 1;
}

void sdk_console_putc(CpuState& cpu, u8 character) {
    cpu_enter(cpu);
    if (character == '\t') {
        // Blanks up to the next multiple of eight, and at least one: from column 5 three are
        // written, from column 8 eight.
        for (u32 i = 0; i < kTabStop; ++i) {
            sdk_console_putc(cpu, ' ');
            if (*column % kTabStop == 0) return;
        }
    } else if (character == '\n') {
        sdk_console_putc(cpu, '\r');
        *column = 0;
        // Stored directly, because sdk_console_putc would take the '\n' for a new line end and
        // call itself without end.
        store(cpu, character);
    } else {
        // Control characters take no column.
        if (character_is(character, kPrinting)) *column += 1;
        store(cpu, character);
    }
}

}  // namespace

void sdk_puts(CpuState& cpu, Text text) {
    cpu_enter(cpu);
    // Null prints a text from the game's data instead. Unlike C's puts, this adds no line end.
    for (text = text ? text : kNullLine; *text; text = text + 1) sdk_console_putc(cpu, *text);
    sdk_console_flush(cpu);
}

// --- Formatted -----------------------------------------------------------------------------------

namespace {

// The values are the case addresses that the game's own jump table holds, so an entry of that
// table converts directly to a Meaning.
enum Meaning : u32 {
    kSpaceSign = 0x8002890C_case,
    kAlternate = 0x8002891C_case,
    kWidthValue = 0x80028924_case,
    kLeft = 0x80028940_case,
    kPlusSign = 0x80028948_case,
    kPrecision = 0x80028950_case,
    kZeros = 0x800289D8_case,
    kWidth = 0x800289E0_case,
    kLongDouble = 0x80028A3C_case,
    kShort = 0x80028A44_case,
    kLong = 0x80028A4C_case,
    kCharacter = 0x80028A54_case,
    kLongSigned = 0x80028A70_case,
    kSigned = 0x80028A74_case,
    kCount = 0x80028AB8_case,
    kLongOctal = 0x80028AF4_case,
    kOctal = 0x80028AF8_case,
    kPointer = 0x80028B2C_case,
    kString = 0x80028B3C_case,
    kLongUnsigned = 0x80028B9C_case,
    kUnsigned = 0x80028BA0_case,
    kUpperHex = 0x80028BD4_case,
    kLowerHex = 0x80028BE0_case,
    kEnd = 0x80028E90_case,
    kItself = 0x80028EA4_case
};
constexpr auto meanings = case_table<kMain, 0x80019A18, 121>;  // from 0 to 'x'
// The table ends at 'x', so the test keeps letters such as 'z' from reading behind it.
Meaning meaning_of(u8 letter) { return letter <= 'x' ? Meaning(u32(meanings[letter])) : kItself; }

constexpr Text kLowerDigits{0x800199E8}, kUpperDigits{0x80019A04}, kNullString{0x800199FC};

struct Conversion {
    char sign = 0;
    bool alternate = false, left = false, zeros = false, is_short = false, is_long = false;
    s32 width = 0, precision = -1;  // negative: none
};

// False for a letter that does not only change how the next one converts.
bool modify(Conversion& c, Meaning meaning, Text& format, FormatValues& values) {
    switch (meaning) {
        // A plus wins over a space in either order.
        case kSpaceSign: c.sign = c.sign ? c.sign : ' '; break;
        case kPlusSign: c.sign = '+'; break;
        case kAlternate: c.alternate = true; break;
        case kLeft: c.left = true; break;
        case kZeros: c.zeros = true; break;
        case kShort: c.is_short = true; break;
        case kLong: c.is_long = true; break;
        case kLongDouble: break;
        case kWidthValue:
            c.width = values.take_size();
            // A negative width from the values means left-aligned: -5 becomes left with a width of
            // 5.
            c.left |= c.width < 0;
            c.width = std::abs(c.width);
            break;
        case kWidth:
            // In "%12d" the '1' has already been read, so one step back lets the whole 12 be read.
            format = format + u32(-1);  // the letter was its first digit
            c.width = read_size(format);
            break;
        case kPrecision:
            if (*format == '*') {
                format = format + 1;
                // A negative value here counts as no precision at all.
                c.precision = values.take_size();
            } else c.precision = read_size(format);
            break;
        default: return false;
    }
    return true;
}

// The state of one print: where the next value is taken from and how much was written. Each call
// makes a new one, so nothing carries over to the next.
class Printer {
    CpuState& cpu_;
    FormatValues values_;
    u32 count_ = 0;  // of what the conversions have written

    // Zero or fewer times writes nothing. The padding in put_field relies on this when the text is
    // wider than the field.
    void put(char character, s32 times = 1) {
        for (; times > 0; --times) sdk_console_putc(cpu_, u8(character));
    }

    // Sign and prefix count as digits for the precision.
    void put_field(const Conversion& c, const std::string& prefix, const std::string& text, s32 precision = 0) {
        // For -42 with "%8.5d" the size is 3 and the field 5: three blanks, '-', two zeros, then
        // 42. Zeros that fill the width come after the prefix, so "%05d" gives -0042.
        const s32 size = s32(prefix.size() + text.size()), field = std::max(size, precision);
        if (!c.left && !c.zeros) put(' ', c.width - field);
        for (char character : prefix) put(character);
        if (!c.left && c.zeros) put('0', c.width - field);
        put('0', precision - size);
        for (char character : text) put(character);
        if (c.left) put(' ', c.width - field);
        count_ += u32(std::max(c.width, field));
    }

    void put_number(Conversion c, const std::string& prefix, std::string digits) {
        // The digits of zero are an empty string. It is shown as "0" unless the precision is 0,
        // which prints no digit.
        if (digits.empty() && c.precision != 0) digits = "0";
        // With a precision the width is filled with blanks, even if the zero flag was given.
        if (c.precision >= 0) c.zeros = false;
        put_field(c, prefix, digits, c.precision);
    }

    u32 take_integer(const Conversion& c) {
        const u32 value = values_.take();
        // With h and no l only the low 16 bits count, extended by their sign: 0x1FFFF becomes
        // 0xFFFFFFFF.
        return c.is_short && !c.is_long ? u32(s16(value)) : value;
    }

    void put_signed(const Conversion& c) {
        const u32 value = take_integer(c);
        const bool negative = s32(value) < 0;
        const char sign = negative ? '-' : c.sign;
        // Negated as unsigned, so that the lowest value, 0x80000000, gives 2147483648 without an
        // overflow.
        put_number(c, sign ? std::string{sign} : "", digits_of(negative ? 0 - value : value, 10, kLowerDigits));
    }
    void put_octal(const Conversion& c) {
        const std::string digits = digits_of(take_integer(c), 8, kLowerDigits);
        // The extra 0 is part of the digits and so counts for the precision. A value of zero gets
        // none here, since put_number already supplies its "0".
        put_number(c, "", c.alternate && !digits.empty() ? "0" + digits : digits);
    }
    void put_hex(const Conversion& c, char letter, Text digits) {
        const u32 value = take_integer(c);
        // The letter from the format is also used in the prefix: 255 with "%#X" gives 0XFF. Zero
        // gets no prefix.
        put_number(c, c.alternate && value ? std::string{'0', letter} : "", digits_of(value, 16, digits));
    }
    void put_string(const Conversion& c) {
        const Text text{values_.take()};
        // The precision limits how much of the text is taken. It is not passed on to put_field,
        // which would fill up with zeros.
        put_field(c, "", text_at(text ? text : kNullString, c.precision));
    }

    void store_count(const Conversion& c) {
        const u32 to = values_.take();
        // With h only a half-word is written, so that what lies beside it in memory is kept.
        if (c.is_short && !c.is_long) *Ptr<Ram<u16>>{to} = u16(count_);
        else *Ptr<Ram<u32>>{to} = count_;
    }

    // False: the text ends here.
    bool convert(Text& format) {
        Conversion c;
        u8 letter;
        Meaning meaning;
        do {
            letter = *format;
            format = format + 1;
            meaning = meaning_of(letter);
        } while (modify(c, meaning, format, values_));

        // These letters mean long by themselves, so an h before them does not cut the value.
        c.is_long |= meaning == kLongSigned || meaning == kLongOctal || meaning == kLongUnsigned;
        switch (meaning) {
            case kLongSigned:
            case kSigned: put_signed(c); break;
            case kLongUnsigned:
            case kUnsigned: put_number(c, "", digits_of(take_integer(c), 10, kLowerDigits)); break;
            case kLongOctal:
            case kOctal: put_octal(c); break;
            case kUpperHex: put_hex(c, char(letter), kUpperDigits); break;
            case kLowerHex: put_hex(c, char(letter), kLowerDigits); break;
            case kPointer: put_number(c, "", digits_of(values_.take(), 16, kLowerDigits)); break;
            case kCharacter: put_field(c, "", std::string{char(values_.take())}); break;
            case kString: put_string(c); break;
            case kCount: store_count(c); break;
            // The format ended within a conversion. Its final zero has been passed already, so
            // print must stop here or it would read on behind the text.
            case kEnd: return false;
            default:
                // An unknown letter is reported, but then printed like one that stands for itself.
                if (meaning != kItself) report_unknown_format(letter, meaning);
                put(char(letter));
                ++count_;
        }
        return true;
    }

public:
    Printer(CpuState& cpu, Ptr<Ram<u32>> values) : cpu_(cpu), values_{values} {}

    void print(Text format) {
        while (const u8 character = *format) {
            format = format + 1;
            if (character != '%') put(char(character));
            else if (!convert(format)) break;
        }
        sdk_console_flush(cpu_);
    }
};

void sdk_format_output(CpuState& cpu, u32 /*file*/, Text format, Ptr<Ram<u32>> values) {
    cpu_enter(cpu);
    if (format) Printer(cpu, values).print(format);
}

void sdk_printf_entry(CpuState& cpu) {
    // The arguments are read as one row of words: the first is the format, and the values start at
    // the second.
    const Ptr<Ram<u32>> arguments = arguments_in_memory(cpu);
    sdk_format_output(cpu, kConsoleFile, {arguments[0]}, arguments + 1);
}

}  // namespace

static const TranslatedFunctions functions(kMain, {
    {0x80020944, sdk_printf_entry},
    {0x800287E0, translated<sdk_puts>},
    {0x80028860, translated<sdk_format_output>},
    {0x8002FB90, translated<sdk_console_putc>},
    {0x8002FC8C, translated<sdk_console_flush>},
});
