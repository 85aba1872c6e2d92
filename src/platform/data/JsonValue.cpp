/*
 * Reads JSON text into a tree of values, gives typed access to it and writes it back. Parse lets
 * nlohmann's reader send its events to a TreeBuilder, which keeps a stack of open containers and
 * hands each finished one to its parent; Write walks the tree recursively. The readers of a value
 * don't throw on a wrong kind but give a fallback, an empty container or null. Integers are kept
 * in one form: signed where they fit, unsigned only above that.
 */
#include "platform/data/JsonValue.h"

#include <charconv>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <optional>
#include <unordered_map>

#include "base/Hex.h"
#include "base/Utf8.h"

namespace platform {
namespace {

// Takes the events of the JSON reader and builds the tree from them. Containers are built apart
// and moved into their parent at their end, so a deep document costs no copies.
class TreeBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    JsonValue Take() { return std::move(m_root); }
    const std::string& Error() const { return m_error; }

    // Each event answers whether the reader shall go on; false ends the parsing.
    bool null() override { return Put(JsonValue()); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(number_integer_t value) override { return Put(int64_t{value}); }
    // The constructor for uint64_t turns what fits into a signed Int.
    bool number_unsigned(number_unsigned_t value) override { return Put(uint64_t{value}); }
    bool number_float(number_float_t value, const string_t&) override { return Put(double{value}); }
    bool string(string_t& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }

    bool start_object(size_t) override { return Open(true); }
    bool start_array(size_t) override { return Open(false); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(string_t& name) override {
        // Waits in its level until the value is there. For a nested container that is at the
        // container's end, since the child has a level and a key of its own.
        m_open.back().m_key = std::move(name);
        return true;
    }

    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& e) override {
        m_error = e.what();
        // "[json.exception.parse_error.101] parse error at line 1, …": the code says nothing to a reader.
        const size_t end = m_error.find("] ");
        if (end != std::string::npos) m_error.erase(0, end + 2);
        return false;
    }

private:
    struct Level {
        bool m_isObject;
        JsonValue::Array m_items;
        JsonValue::Object m_members;
        // Positions in m_members by key. Empty until FindMember first meets 32 members; from then
        // on Put must enter each new member.
        std::unordered_map<std::string, size_t> m_places;  // kept for large objects only
        std::string m_key;
    };

    bool Open(bool isObject) {
        // 200 containers may be open at once, and the next is refused. This also bounds how deep
        // WriteValue recurses for a parsed document.
        if (m_open.size() >= size_t{MAX_DOCUMENT_DEPTH}) {
            m_error = "nested too deeply";
            return false;
        }
        m_open.push_back({isObject, {}, {}, {}, {}});
        return true;
    }

    bool Close() {
        Level level = std::move(m_open.back());
        // The level has to be gone before Put, which then finds the parent on top, or nothing when
        // this was the root.
        m_open.pop_back();
        JsonValue value = level.m_isObject ? JsonValue::FromObject(std::move(level.m_members))
                                           : JsonValue::FromArray(std::move(level.m_items));
        return Put(std::move(value));
    }

    // Places a finished value: as the root when nothing is open, at the end of an open array, or
    // in an open object under the key that waits there.
    bool Put(JsonValue value) {
        if (m_open.empty()) {
            m_root = std::move(value);
            return true;
        }
        Level& level = m_open.back();
        if (!level.m_isObject) {
            level.m_items.push_back(std::move(value));
            return true;
        }
        // A repeated key takes the last value but keeps its first place: {"a":1,"b":2,"a":3}
        // becomes a = 3, b = 2.
        if (JsonValue* const old = FindMember(level)) {
            *old = std::move(value);
            return true;
        }
        // The key is moved away here, so the index below takes it from the new member.
        level.m_members.push_back({std::move(level.m_key), std::move(value)});
        if (!level.m_places.empty())
            level.m_places.emplace(level.m_members.back().m_key, level.m_members.size() - 1);
        return true;
    }

    // Looks for the waiting key among the members read so far. The pointer holds only until the
    // next member is added.
    static JsonValue* FindMember(Level& level) {
        constexpr size_t SMALL = 32;
        // Few members are compared one by one. With 32 present, the next key builds the index for
        // places 0 to 31, and Put then adds place 32; a large object so avoids a full search for
        // every key.
        if (level.m_members.size() < SMALL) {
            for (JsonValue::Member& member : level.m_members) {
                if (member.m_key == level.m_key) return &member.m_value;
            }
            return nullptr;
        }
        if (level.m_places.empty()) {
            for (size_t i = 0; i < level.m_members.size(); ++i) {
                level.m_places.emplace(level.m_members[i].m_key, i);
            }
        }
        const auto place = level.m_places.find(level.m_key);
        return place == level.m_places.end() ? nullptr : &level.m_members[place->second].m_value;
    }

    std::vector<Level> m_open;
    JsonValue m_root;
    std::string m_error;
};

// Writes a quoted JSON string. Only the first byte of a character needs testing, since the bytes
// of longer UTF-8 characters are 0x80 or more and match none of the escapes.
void WriteText(std::string& out, std::string_view text) {
    out += '"';
    for (size_t i = 0; i < text.size();) {
        const char c = text[i];
        const size_t length = base::CharacterLength(text.substr(i));
        if (length == 0) {
            // U+FFFD in UTF-8. It takes the place of one byte that begins no valid character, and
            // reading goes on at the next byte.
            out += "\xEF\xBF\xBD";
            ++i;
            continue;
        }
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            default:
                // Where char is signed, a byte such as 0xC3 is negative and would pass for a
                // control character without the cast.
                if (static_cast<unsigned char>(c) < 0x20) {
                    out += "\\u00";
                    base::AppendHex(out, static_cast<uint8_t>(c));
                } else {
                    out.append(text, i, length);
                }
        }
        i += length;
    }
    out += '"';
}

template <class T>
void WriteNumber(std::string& out, T value) {
    // Enough for every type used here: 64-bit integers need at most 20 characters, and the
    // shortest form of a double at most 24. So to_chars can't run out of room.
    char digits[40];
    const auto [end, error] = std::to_chars(digits, digits + sizeof digits, value);
    (void)error;
    out.append(digits, end);
}

void WriteFloat(std::string& out, double value) {
    // JSON has no infinity and no NaN. They become null and are read back as Null, not as numbers.
    if (!std::isfinite(value)) {
        out += "null";
        return;
    }
    // The search for a point or exponent must begin at this number, as earlier text may contain
    // either. 3 becomes "3.0", while "1e+30" stays.
    const size_t start = out.size();
    WriteNumber(out, value);
    // So that it reads back as a fraction, not as a whole number.
    if (out.find_first_of(".e", start) == std::string::npos) out += ".0";
}

void NewLine(std::string& out, int depth) {
    out += '\n';
    out.append(static_cast<size_t>(depth) * 2, ' ');
}

// `depth` is negative when everything goes on one line.
void WriteValue(std::string& out, const JsonValue& value, int depth) {
    const bool isIndented = depth >= 0;
    // A negative depth is passed on unchanged, so everything nested stays on the same line too.
    const int inner = isIndented ? depth + 1 : depth;
    switch (value.GetKind()) {
        case JsonValue::Kind::Null:
            out += "null";
            break;
        case JsonValue::Kind::Bool:
            out += value.AsBool() ? "true" : "false";
            break;
        case JsonValue::Kind::Int:
            WriteNumber(out, value.AsInt());
            break;
        case JsonValue::Kind::UInt:
            WriteNumber(out, value.AsUInt());
            break;
        case JsonValue::Kind::Float:
            WriteFloat(out, value.AsFloat());
            break;
        case JsonValue::Kind::Text:
            WriteText(out, value.AsText());
            break;
        case JsonValue::Kind::Array: {
            out += '[';
            bool isFirst = true;
            for (const JsonValue& item : value.Items()) {
                if (!isFirst) out += ',';
                if (isIndented) NewLine(out, inner);
                WriteValue(out, item, inner);
                isFirst = false;
            }
            // Only after at least one item, so that an empty array is written as "[]" even when
            // indented. Objects do the same.
            if (isIndented && !isFirst) NewLine(out, depth);
            out += ']';
            break;
        }
        case JsonValue::Kind::Object: {
            out += '{';
            bool isFirst = true;
            for (const JsonValue::Member& member : value.Members()) {
                if (!isFirst) out += ',';
                if (isIndented) NewLine(out, inner);
                WriteText(out, member.m_key);
                out += isIndented ? ": " : ":";
                WriteValue(out, member.m_value, inner);
                isFirst = false;
            }
            if (isIndented && !isFirst) NewLine(out, depth);
            out += '}';
            break;
        }
    }
}

}  // namespace

JsonValue::JsonValue(uint64_t value) {
    // Makes 5 the same Int whether it came signed or unsigned, so the two compare as equal. A UInt
    // made here is above 9223372036854775807.
    if (value <= static_cast<uint64_t>(std::numeric_limits<int64_t>::max())) {
        m_value = static_cast<int64_t>(value);
    } else {
        m_value = value;
    }
}

JsonValue JsonValue::FromArray(Array items) {
    JsonValue value;
    value.m_value = std::move(items);
    return value;
}

JsonValue JsonValue::FromObject(Object members) {
    JsonValue value;
    value.m_value = std::move(members);
    return value;
}

JsonValue JsonValue::Parse(std::string_view text) {
    // Tested before the reader starts, so an oversized text costs no parsing.
    if (text.size() > MAX_DOCUMENT_BYTES) throw FormatError("JSON text too long");
    TreeBuilder builder;
    if (!nlohmann::json::sax_parse(text, &builder)) throw FormatError("JSON: " + builder.Error());
    return builder.Take();
}

std::string JsonValue::Write(bool isIndented) const {
    std::string out;
    WriteValue(out, *this, isIndented ? 0 : -1);
    return out;
}

bool JsonValue::IsNumber() const {
    return GetKind() == Kind::Int || GetKind() == Kind::UInt || GetKind() == Kind::Float;
}

bool JsonValue::AsBool(bool fallback) const {
    // Nothing is converted: the number 1 or the text "true" gives the fallback.
    const bool* const value = std::get_if<bool>(&m_value);
    return value ? *value : fallback;
}

int64_t JsonValue::AsInt(int64_t fallback) const {
    if (const int64_t* const value = std::get_if<int64_t>(&m_value)) return *value;
    const double* const value = std::get_if<double>(&m_value);
    // -2^63 fits into int64_t but 2^63 doesn't, hence the uneven comparison. NaN fails both tests,
    // and a UInt is no double, so both give the fallback. Fractions are cut towards zero: 2.9
    // gives 2.
    return value && *value >= -0x1p63 && *value < 0x1p63 ? static_cast<int64_t>(*value) : fallback;
}

uint64_t JsonValue::AsUInt(uint64_t fallback) const {
    if (const uint64_t* const value = std::get_if<uint64_t>(&m_value)) return *value;
    if (const int64_t* const value = std::get_if<int64_t>(&m_value)) {
        return *value >= 0 ? static_cast<uint64_t>(*value) : fallback;
    }
    const double* const value = std::get_if<double>(&m_value);
    // Above -1 is enough, because -0.5 is cut to 0. From 2^64 on the cast would be undefined, so
    // the fallback is given.
    return value && *value > -1 && *value < 0x1p64 ? static_cast<uint64_t>(*value) : fallback;
}

double JsonValue::AsFloat(double fallback) const {
    if (const double* const value = std::get_if<double>(&m_value)) return *value;
    // Whole numbers beyond 2^53 may be rounded: 9007199254740993 becomes 9007199254740992.
    if (const int64_t* const value = std::get_if<int64_t>(&m_value)) return static_cast<double>(*value);
    if (const uint64_t* const value = std::get_if<uint64_t>(&m_value)) return static_cast<double>(*value);
    return fallback;
}

const std::string& JsonValue::AsText() const {
    // Shared by every value that is no text, so that a reference can be returned without a copy.
    static const std::string empty;
    const std::string* const value = std::get_if<std::string>(&m_value);
    return value ? *value : empty;
}

std::string JsonValue::AsText(std::string_view fallback) const {
    // Only another kind gives the fallback; an empty text is returned as it is.
    return IsText() ? AsText() : std::string(fallback);
}

const JsonValue::Array& JsonValue::Items() const {
    static const Array empty;
    const Array* const value = std::get_if<Array>(&m_value);
    return value ? *value : empty;
}

const JsonValue::Object& JsonValue::Members() const {
    static const Object empty;
    const Object* const value = std::get_if<Object>(&m_value);
    return value ? *value : empty;
}

size_t JsonValue::Count() const {
    // 0 for anything that is no container, texts included, because Items is empty there.
    return IsObject() ? Members().size() : Items().size();
}

const JsonValue* JsonValue::Find(std::string_view key) const {
    // Goes through the members one by one, so its time grows with the object. A value that is no
    // object has none and gives null.
    for (const Member& member : Members()) {
        if (member.m_key == key) return &member.m_value;
    }
    return nullptr;
}

const JsonValue& JsonValue::operator[](std::string_view key) const {
    // Lets lookups be chained: value["a"]["b"] reads as null when either is missing. Find is
    // needed to tell a missing member from a stored null.
    static const JsonValue null;
    const JsonValue* const value = Find(key);
    return value ? *value : null;
}

JsonValue& JsonValue::Set(std::string_view key, JsonValue value) {
    // A value of another kind is dropped and becomes an empty object first.
    if (!IsObject()) m_value = Object();
    Object& members = std::get<Object>(m_value);
    for (Member& member : members) {
        // A known key keeps its place in the order; only its value changes.
        if (member.m_key == key) return member.m_value = std::move(value);
    }
    members.push_back({std::string(key), std::move(value)});
    // The reference may be lost when another member is added, since the members can move.
    return members.back().m_value;
}

JsonValue& JsonValue::Append(JsonValue value) {
    // As in Set, anything but an array is lost here and replaced by an empty one.
    if (!IsArray()) m_value = Array();
    Array& items = std::get<Array>(m_value);
    items.push_back(std::move(value));
    return items.back();
}

bool JsonValue::operator==(const JsonValue& other) const {
    // The kinds must match as well: an Int 1 and a Float 1.0 are not equal.
    return m_value == other.m_value;
}

}  // namespace platform
