/*
 * Turns values into text by short forms or pictures and puts them into the placeholders of a
 * pattern. FormatList finds a placeholder and calls Print on the argument with that index, which
 * sends integers to PrintInteger and floating point numbers to PrintNumber. Integers whose form
 * PrintInteger has no branch for go on to PrintNumber as doubles. Fixed places and pictures are
 * rounded by Decimal, which works on decimal text and not on binary fractions. Nothing is kept
 * between calls, and a form that makes no sense still gives some text.
 */
#include "framework/util/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <optional>

// Forms: a letter with a number of digits (D2, F1, N0, X4, P0, G), or a picture made of '0' (a digit
// that is always there), '#' (one that is there when needed), '.' and ',' (groups of three).
namespace VelmorGames {
namespace {

// The largest value has 20 digits in base 10 and 16 in base 16, so the buffer holds both; base 2
// would need 64.
std::string Digits(uint64_t value, int base = 10) {
    char buffer[24];
    const auto end = std::to_chars(buffer, buffer + sizeof(buffer), value, base).ptr;
    return {buffer, end};
}

void PadLeft(std::string& text, size_t length, char with) {
    if (text.size() < length) text.insert(0, length - text.size(), with);
}

void GroupThousands(std::string& digits) {
    // Goes from the right so that earlier positions stay valid: "1234567" gets a comma at 4, then
    // at 1, and is "1,234,567". The signed index lets texts of up to three digits end the loop at
    // once.
    for (int i = static_cast<int>(digits.size()) - 3; i > 0; i -= 3)
        digits.insert(static_cast<size_t>(i), 1, ',');
}

// A number as sign, whole and fraction, cut to `decimals` places; halves go away from zero.
struct Decimal {
    bool m_isNegative = false;
    std::string m_whole, m_fraction;

    static Decimal From(double value, int decimals) {
        Decimal result;
        // Through the shortest text, so that 0.125 and 2.675 round as they read.
        char buffer[400];
        // Fixed notation of a double takes up to 309 digits before the point or some 325
        // characters for the tiniest fractions, so 400 is enough. The value must be finite, which
        // PrintNumber sees to.
        const auto end =
            std::to_chars(buffer, buffer + sizeof(buffer), std::fabs(value), std::chars_format::fixed).ptr;
        const std::string text(buffer, end);
        const size_t point = std::min(text.find('.'), text.size());
        result.m_whole = text.substr(0, point);
        result.m_fraction = point < text.size() ? text.substr(point + 1) : "";
        const size_t places = static_cast<size_t>(decimals);
        // Only the first digit that is cut off decides: 2.675 to 2 places has the fraction "675",
        // its third digit is '5', and the result is 2.68.
        const bool isUp = result.m_fraction.size() > places && result.m_fraction[places] >= '5';
        // Cuts a long fraction and fills up a short one: "5" becomes "50" for 2 places.
        result.m_fraction.resize(places, '0');
        if (isUp) result.AddOne();
        // Comes after rounding, so that -0.001 to 2 places is "0.00" without a minus.
        result.m_isNegative = value < 0 && result.HasDigits();
        return result;
    }
    bool HasDigits() const {
        const auto isNotZero = [](char c) { return c != '0'; };
        return std::any_of(m_whole.begin(), m_whole.end(), isNotZero) ||
               std::any_of(m_fraction.begin(), m_fraction.end(), isNotZero);
    }

private:
    // Carries from the last digit of the fraction into the whole part. 9.99 to 1 place starts as
    // "9" and "9"; both turn to '0', and the '1' put in front gives 10.0.
    void AddOne() {
        for (std::string* part : {&m_fraction, &m_whole}) {
            for (size_t i = part->size(); i-- > 0;) {
                if ((*part)[i] != '9') {
                    ++(*part)[i];
                    return;
                }
                (*part)[i] = '0';
            }
        }
        m_whole.insert(0, 1, '1');
    }
};

std::string PrintFixed(double value, int decimals, bool isGrouped) {
    Decimal number = Decimal::From(value, decimals);
    // Grouping comes before the sign is added, since GroupThousands counts every character as a
    // digit.
    if (isGrouped) GroupThousands(number.m_whole);
    std::string text = (number.m_isNegative ? "-" : "") + number.m_whole;
    if (decimals > 0) text += "." + number.m_fraction;
    return text;
}

// Splits the picture into the text before the first '0' or '#', the number part, and the text
// after the last one. 1234.5 with "#,##0.##" rounds to "1234" and "50", loses the last zero and
// becomes "1,234.5".
std::string PrintPicture(double value, std::string_view picture) {
    const size_t first = picture.find_first_of("0#");
    const size_t last = picture.find_last_of("0#");
    if (first == std::string_view::npos) return std::string(picture);
    const std::string_view core = picture.substr(first, last - first + 1);
    const size_t point = std::min(core.find('.'), core.size());
    const std::string_view whole = core.substr(0, point);
    const std::string_view fraction = point < core.size() ? core.substr(point + 1) : std::string_view();
    // A '%' anywhere scales the value, and the sign itself is printed with the surrounding text:
    // 0.25 with "0%" is "25%".
    const bool isPercent = picture.find('%') != std::string_view::npos;

    Decimal number = Decimal::From(isPercent ? value * 100 : value, static_cast<int>(fraction.size()));
    // Places up to the last '0' of the picture must stay, later zeros go: with "0.0#", 2.5 stays
    // "2.5" and 2 is "2.0".
    const size_t needed = fraction.find_last_of('0') + 1;  // npos + 1 is 0
    while (number.m_fraction.size() > needed && number.m_fraction.back() == '0')
        number.m_fraction.pop_back();
    // A lone zero is dropped and comes back only if the picture has a '0' before the point: 0.5 is
    // ".5" with "#.#" and "0.5" with "0.#".
    if (number.m_whole == "0") number.m_whole.clear();
    PadLeft(number.m_whole, static_cast<size_t>(std::count(whole.begin(), whole.end(), '0')), '0');
    // After the padding, so that filled-in zeros are grouped too: 7 with "0,000" is "0,007".
    if (whole.find(',') != std::string_view::npos) GroupThousands(number.m_whole);

    std::string text = number.m_isNegative ? "-" : "";
    text.append(picture.substr(0, first)).append(number.m_whole);
    if (!number.m_fraction.empty()) text.append(".").append(number.m_fraction);
    return text.append(picture.substr(last + 1));
}

// %G drops trailing zeros and changes to an exponent for very large or small numbers, as in
// "1E+20".
std::string PrintGeneral(double value, int significant) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    char buffer[64];
    std::snprintf(buffer, sizeof(buffer), "%.*G", significant, value);
    return std::string(buffer) == "-0" ? "0" : buffer;
}

std::string PrintNumber(double value, int significant, std::string_view form) {
    const char letter = form.empty() ? 'G' : form[0];
    // Has to come first: Decimal expects digits, and infinity or NaN have none.
    if (!std::isfinite(value)) return PrintGeneral(value, significant);
    int places = -1;
    // A known letter counts as a form only if nothing but digits follow. Anything else, such as
    // "0.00", is taken as a picture.
    const bool isLetterForm = std::string_view("GgFfNnPpDdXxCcRr").find(letter) != std::string_view::npos &&
                              std::all_of(form.begin() + (form.empty() ? 0 : 1), form.end(),
                                          [](char c) { return c >= '0' && c <= '9'; });
    if (!isLetterForm) return PrintPicture(value, form);
    // A number too large for an int leaves `places` at -1, so the default of the form applies.
    if (form.size() > 1) std::from_chars(form.data() + 1, form.data() + form.size(), places);
    places = std::min(places, 99);
    switch (letter) {
        case 'F':
        case 'f':
            return PrintFixed(value, places < 0 ? 2 : places, false);
        case 'N':
        case 'n':
            return PrintFixed(value, places < 0 ? 2 : places, true);
        case 'P':
        case 'p':
            return PrintFixed(value * 100, places < 0 ? 2 : places, true) + "%";
        default:
            // Also takes the letters D, X, C and R, which have no fixed form for a fractional
            // number. Without digits, or with 0, the precision of the argument's type is used.
            return PrintGeneral(value, places > 0 ? std::min(places, 17) : significant);
    }
}

// Takes the magnitude and the sign apart, so that the smallest int64_t fits as well.
std::string PrintInteger(uint64_t size, bool isNegative, std::string_view form) {
    const char letter = form.empty() ? 'D' : form[0];
    size_t digits = 0;
    const bool hasDigits =
        form.size() < 2 ||
        std::from_chars(form.data() + 1, form.data() + form.size(), digits).ptr == form.data() + form.size();
    digits = std::min<size_t>(digits, 99);
    std::string text;
    if (hasDigits && std::string_view("DdGgRr").find(letter) != std::string_view::npos) {
        text = Digits(size);
        // Zeros go in before the minus, which isn't counted: -5 with "D3" is "-005".
        if (letter == 'D' || letter == 'd') PadLeft(text, digits, '0');
    } else if (hasDigits && (letter == 'X' || letter == 'x')) {
        // Negative numbers show their 64-bit two's complement, so -1 is sixteen F's. The sign is
        // in those bits, hence the return before a minus is added.
        text = Digits(isNegative ? ~size + 1 : size, 16);
        PadLeft(text, digits, '0');
        if (letter == 'X') {
            std::transform(text.begin(), text.end(), text.begin(),
                           [](char c) { return c >= 'a' ? static_cast<char>(c - 'a' + 'A') : c; });
        }
        return text;
    } else if (hasDigits && (letter == 'N' || letter == 'n')) {
        text = Digits(size);
        GroupThousands(text);
        // A bare "N" has two places, so 1234 is "1,234.00".
        const size_t places = form.size() < 2 ? 2 : digits;
        if (places > 0) text += "." + std::string(places, '0');
    } else {
        const double value = static_cast<double>(size);
        return PrintNumber(isNegative ? -value : value, 15, form);
    }
    return isNegative ? "-" + text : text;
}

}  // namespace

// std::visit picks the operator for the type that is held. Booleans, characters and texts ignore
// the form.
std::string FormatArgument::Print(std::string_view form) const {
    struct Printer {
        std::string_view m_form;
        std::string operator()(bool value) const { return value ? "True" : "False"; }
        std::string operator()(char value) const { return std::string(1, value); }
        std::string operator()(int64_t value) const {
            const uint64_t bits = static_cast<uint64_t>(value);
            // Negates in unsigned arithmetic, as -value would overflow for the smallest int64_t.
            return PrintInteger(value < 0 ? ~bits + 1 : bits, value < 0, m_form);
        }
        std::string operator()(uint64_t value) const { return PrintInteger(value, false, m_form); }
        std::string operator()(float value) const {
            // As the number reads, not as its bits go on: 0.1f is 0.1.
            if (!std::isfinite(value) || m_form.empty())
                return PrintNumber(static_cast<double>(value), 7, m_form);
            char buffer[64];
            // Writes the shortest text that gives this float and reads it back as a double. A
            // plain cast would show 0.1f as 0.100000001 with "F9".
            const auto end = std::to_chars(buffer, buffer + sizeof(buffer), value).ptr;
            double read = 0;
            std::from_chars(buffer, end, read);
            return PrintNumber(read, 7, m_form);
        }
        std::string operator()(double value) const { return PrintNumber(value, 15, m_form); }
        std::string operator()(std::string_view value) const { return std::string(value); }
    };
    return std::visit(Printer{form}, m_value);
}

// Goes through the pattern once: "{0}/{1:D2}" with 3 and 7 gives "3/07". When a placeholder is
// unsound only its brace is copied here, and the rest follows as ordinary text.
std::string FormatList(std::string_view pattern, std::span<const FormatArgument> arguments) {
    std::string text;
    if (pattern.size() > 15)
        text.reserve(pattern.size() + arguments.size() * 8);  // else it may need no memory
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c != '{' && c != '}') {
            text += c;
            continue;
        }
        if (i + 1 < pattern.size() && pattern[i + 1] == c) {
            text += c;
            ++i;
            continue;
        }
        // {index[,width][:form]}
        const size_t close = c == '{' ? pattern.find('}', i) : std::string_view::npos;
        // A single closing brace ends up here too, as does an opening one that is never closed.
        if (close == std::string_view::npos) {
            text += c;
            continue;
        }
        const char* const end = pattern.data() + close;
        size_t index = 0;
        int width = 0;
        auto read = std::from_chars(pattern.data() + i + 1, end, index);
        bool isSound = read.ec == std::errc() && index < arguments.size();
        if (isSound && read.ptr != end && *read.ptr == ',') {
            const char* start = read.ptr + 1;
            while (start != end && *start == ' ')
                ++start;
            read = std::from_chars(start, end, width);
            // The limit keeps a wrong number in a pattern from asking for a huge text.
            isSound = read.ec == std::errc() && std::abs(width) < 1000;
        }
        if (!isSound || (read.ptr != end && *read.ptr != ':')) {
            text += c;
            continue;
        }
        const std::string_view form =
            read.ptr == end ? std::string_view() : std::string_view(read.ptr + 1, end);
        std::string value = arguments[index].Print(form);
        const size_t length = static_cast<size_t>(std::abs(width));
        // A positive width aligns to the right, a negative one to the left: 7 is "  7" with 3 and
        // "7  " with -3. Longer values aren't cut.
        if (width > 0) PadLeft(value, length, ' ');
        if (value.size() < length) value.resize(length, ' ');
        text += value;
        // On to the closing brace; the loop's own step goes past it.
        i = close;
    }
    return text;
}

}  // namespace VelmorGames
