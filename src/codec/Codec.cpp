/*
 * Turns records into Protocol Buffers bytes and back, and compares two records, by walking the
 * field table of their RecordType. RecordWriter fills one buffer from its end towards the front,
 * so the length of a nested record is known by the time it has to be put before it. RecordReader
 * goes forwards and starts another reader for the block of each nested record. Fields whose number
 * the table lacks are kept as raw bytes in records that have an extension store, are written again
 * behind the known ones, and count in comparisons.
 */
#include "codec/Codec.h"

#include <algorithm>
#include <cmath>

#include "base/Utf8.h"
#include "codec/Wire.h"

namespace VelmorGames::Codec {
namespace {

// Being noreturn, it may end a function that has a result, as WriteList does for kinds it can't
// write.
[[noreturn]] void FailField(const RecordType& type, const FieldType& field, const std::string& why) {
    throw CodecError(std::string(type.m_name) + "." + std::string(field.m_name) + ": " + why);
}

// Serves both directions. A value of 0 gets no exception: if the enum has no member 0, it throws
// like any unlisted value.
int32_t CheckedEnum(const RecordType& type, const FieldType& field, int32_t value) {
    if (!field.m_enum->Find(value)) {
        FailField(type, field, std::to_string(value) + " is no " + std::string(field.m_enum->m_name));
    }
    return value;
}

// An enum's storage is an int32_t, but an int32_t reference may not look at it.
int32_t LoadEnum(const FieldType& field, const void* record) {
    int32_t value;
    std::memcpy(&value, &field.In<char>(record), sizeof(value));
    return value;
}

// Each operation gets the place that was written last and returns the new one. Behind a record there is always room
// for one more number, its length.
class RecordWriter {
public:
    Bytes Write(const RecordType& type, const void* record) {
        const uint8_t* start = WriteRecord(m_out.End(), type, record);
        // End() has to be asked again after the writing: the buffer may have moved, and an end
        // taken earlier would belong to the old place.
        return {start, static_cast<const uint8_t*>(m_out.End())};
    }

private:
    uint8_t* WriteRecord(uint8_t* at, const RecordType& type, const void* record) {
        // What is written first ends up last, so the kept unknown fields stand behind all known
        // ones.
        if (type.m_extensionOffset != RecordType::NO_EXTENSIONS) {
            const char* store = static_cast<const char*>(record) + type.m_extensionOffset;
            if (const std::string* unknown = reinterpret_cast<const ExtensionStore*>(store)->Get()) {
                at = m_out.PutBytes(at, unknown->data(), unknown->size());
            }
        }
        // One number for each field, and one for the length that WriteHeld puts before the record.
        // With 3 fields that is 4 * NUMBER_SIZE.
        const size_t room = (type.m_fields.size() + 1) * WireBuffer::NUMBER_SIZE;
        at = m_out.Reserve(at, room);
        // For all that the compiler knows, each byte written could change `type`: the loop reads it beforehand.
        const FieldType* const first = type.m_fields.data();
        // From the last field to the first, so that the finished bytes have the fields in the
        // table's order. RecordReader::Read is quickest with that order.
        for (const FieldType* next = first + type.m_fields.size(); next != first;) {
            const FieldType& field = *--next;
            // By far the most fields are these.
            if (field.m_kind == FieldKind::Int32 && field.m_label == FieldLabel::Required) {
                // Widened with its sign first, as the encoding wants it for int32: -1 becomes 2^64
                // - 1 and takes ten bytes. A direct cast from a 32-bit unsigned value would lose
                // the sign for 64-bit readers.
                at = WriteNumber(at, field, static_cast<uint64_t>(int64_t{field.In<int32_t>(record)}));
                continue;
            }
            if (field.m_kind == FieldKind::Record) {
                at = WriteRecords(at, field, record);
            } else if (field.IsList()) {
                at = WriteList(at, type, field, record);
            } else {
                at = WriteOne(at, type, field, record);
            }
            // The calls above may have used up the room or moved the buffer, so the full amount is
            // reserved again. The short way for required int32 fields can do without: each takes
            // one number, and `room` has counted it.
            at = m_out.Reserve(at, room);
        }
        return at;
    }

    // This and lists are kept out of the loop, which has the registers for itself then.
    [[gnu::noinline]] uint8_t* WriteOne(uint8_t* at, const RecordType& type, const FieldType& field,
                                        const void* record) {
        // Only required numbers are written when they are 0. For the others a 0 is left out, and a
        // fresh record reads as 0 there anyway.
        const bool isAlwaysWritten = field.m_label == FieldLabel::Required;
        const auto writeNumber = [&](uint64_t value) {
            return value != 0 || isAlwaysWritten ? WriteNumber(at, field, value) : at;
        };
        switch (field.m_kind) {
            case FieldKind::Int32:
                return writeNumber(static_cast<uint64_t>(int64_t{field.In<int32_t>(record)}));
            case FieldKind::Int64:
            case FieldKind::UInt64:
                // A signed 64-bit member may be read through its unsigned counterpart, so both
                // kinds share this line and the bits go out unchanged.
                return writeNumber(field.In<uint64_t>(record));
            case FieldKind::Bool:
                return writeNumber(field.In<bool>(record));
            case FieldKind::Enum:
                // The check comes before the test for 0, so an unlisted 0 throws even in a field
                // that would have been left out.
                return writeNumber(
                    static_cast<uint64_t>(int64_t{CheckedEnum(type, field, LoadEnum(field, record))}));
            case FieldKind::Double: {
                const double value = field.In<double>(record);
                // NaN compares unequal to 0 and is therefore written.
                return value != 0 || isAlwaysWritten ? WriteDouble(at, field, value) : at;
            }
            case FieldKind::Text: {
                const Text& text = field.In<Text>(record);
                // An absent text is left out whatever its label. An empty one is left out only
                // under Default; elsewhere it goes out with length 0, so that the other side can
                // tell it from an absent one.
                if (text.IsAbsent() || (text.empty() && field.m_label == FieldLabel::Default)) return at;
                return WriteBlock(at, field, text.data(), text.size());
            }
            case FieldKind::Bytes: {
                const auto& bytes = field.In<Optional<Bytes>>(record);
                return bytes ? WriteBlock(at, field, bytes->data(), bytes->size()) : at;
            }
            // WriteRecord hands these to WriteRecords and doesn't come here with them.
            case FieldKind::Record:
                break;
        }
        return at;
    }

    [[gnu::noinline]] uint8_t* WriteList(uint8_t* at, const RecordType& type, const FieldType& field,
                                         const void* record) {
        // Goes from the last element to the first, so that they come out in the list's order.
        // `write` sees the same `at` by reference, which is why the result has to be stored in it
        // before the next element. The room reserved covers a number for each element; texts ask
        // for their own in WriteBlock.
        const auto writeAll = [&]<class T>(auto write) {
            const auto& values = field.In<std::vector<T>>(record);
            at = m_out.Reserve(at, values.size() * WireBuffer::NUMBER_SIZE);
            for (size_t i = values.size(); i-- > 0;)
                at = write(values[i]);
            return at;
        };
        // An int32_t is widened with its sign on the way in, and a uint64_t comes through the
        // int64_t and back with the same bits. Each number gets its own tag; lists are not packed
        // here.
        const auto writeNumber = [&](int64_t value) {
            return WriteNumber(at, field, static_cast<uint64_t>(value));
        };
        switch (field.m_kind) {
            case FieldKind::Int32:
                return writeAll.operator()<int32_t>(writeNumber);
            case FieldKind::Int64:
                return writeAll.operator()<int64_t>(writeNumber);
            case FieldKind::UInt64:
                return writeAll.operator()<uint64_t>(writeNumber);
            case FieldKind::Double:
                return writeAll.operator()<double>(
                    [&](double value) { return WriteDouble(at, field, value); });
            case FieldKind::Text:
                return writeAll.operator()<std::string>(
                    [&](const std::string& text) { return WriteBlock(at, field, text.data(), text.size()); });
            // Thrown for an empty list too, since the kind alone decides. Lists of records don't
            // get here: WriteRecords takes them.
            default:
                FailField(type, field, "no lists of this kind");
        }
    }

    uint8_t* WriteHeld(uint8_t* at, const FieldType& field, const void* held) {
        // The buffer may move meanwhile, its end only with it.
        const ptrdiff_t before = m_out.End() - at;
        at = WriteRecord(at, *field.m_record, held);
        return WriteLength(at, field, static_cast<size_t>(m_out.End() - at - before));
    }

    uint8_t* WriteRecords(uint8_t* at, const FieldType& field, const void* record) {
        const char* member = &field.In<char>(record);
        // A single record has a flag byte at m_givenOffset from its own start. A given record is
        // written even when it has no bytes, as a tag with length 0, so that it still arrives as
        // given.
        if (!field.IsList()) return member[field.m_access->m_givenOffset] ? WriteHeld(at, field, member) : at;

        const RecordAccess::Items items = field.m_access->m_items(member);
        const size_t size = field.m_record->m_size;
        // The elements lie one behind another, m_size bytes apart, and are written last to first
        // to keep their order.
        for (size_t i = items.m_count; i-- > 0;) {
            at = WriteHeld(at, field, static_cast<const char*>(items.m_first) + i * size);
        }
        return at;
    }

    // Numbers and lengths find their room reserved.
    static uint8_t* WriteNumber(uint8_t* at, const FieldType& field, uint64_t value) {
        // The value goes in first and the tag before it. Field 1 with the value 5 puts 05, then
        // 08, and reads 08 05.
        at = WireBuffer::PutVarint(at, value);
        return WireBuffer::PutTag(at, field.m_number, WireType::Varint);
    }
    static uint8_t* WriteDouble(uint8_t* at, const FieldType& field, double value) {
        at -= sizeof(value);
        // Copied as it lies in memory, which is the order of the encoding on little-endian
        // machines.
        std::memcpy(at, &value, sizeof(value));
        return WireBuffer::PutTag(at, field.m_number, WireType::Fixed64);
    }
    uint8_t* WriteBlock(uint8_t* at, const FieldType& field, const void* bytes, size_t size) {
        // Room for the block, its length and its tag at once, since WriteLength reserves nothing
        // itself.
        at = m_out.Reserve(at, size + WireBuffer::NUMBER_SIZE);
        return WriteLength(m_out.PutBytes(at, bytes, size), field, size);
    }
    static uint8_t* WriteLength(uint8_t* at, const FieldType& field, size_t size) {
        at = WireBuffer::PutVarint(at, size);
        return WireBuffer::PutTag(at, field.m_number, WireType::Bytes);
    }

    // Shared by all nested records, which are written straight into their final place and not
    // copied from buffers of their own.
    WireBuffer m_out;
};

// Reads one record, whose end is the end of the bytes it was given.
class RecordReader {
public:
    explicit RecordReader(ByteView bytes) : m_in(bytes) {}

    void Read(const RecordType& type, void* record) {
        const std::span<const FieldType> fields = type.m_fields;
        // The index in the table where the next field is looked for first. It equals the table's
        // size after an unknown field, which makes the next one search.
        size_t expected = 0;
        while (!m_in.IsAtEnd()) {
            const uint8_t* start = m_in.At();
            const uint32_t tag = m_in.Tag();
            const uint32_t number = tag >> 3;
            // Fields come in the order of their numbers, nearly always.
            if (expected >= fields.size() || static_cast<uint32_t>(fields[expected].m_number) != number) {
                expected = IndexOf(fields, number);
            }
            if (expected < fields.size()) {
                ReadField(type, fields[expected], tag, record);
                // A list stays expected, as its next element has the same number. When the list is
                // over, the following field costs one search.
                if (!fields[expected].IsList()) ++expected;
            } else {
                // Skip moves behind the value, so that Keep can take everything from the tag on.
                m_in.Skip(tag);
                Keep(type, record, start);
            }
        }
    }

private:
    // The fields' count when there is none with this number.
    static size_t IndexOf(std::span<const FieldType> fields, uint32_t number) {
        // Numbers begin at 1 and leave few gaps, so the field stands at its number or a little before.
        size_t index = std::min<size_t>(number, fields.size());
        // Needs the table sorted by number, without duplicates. With the numbers 1, 2, 4, 5, a
        // search for 4 begins behind the last field, passes 5 and returns index 2. A search for 3
        // begins at index 3, passes 4, meets 2 and returns 4, the count.
        while (index > 0 && static_cast<uint32_t>(fields[index - 1].m_number) > number)
            --index;
        const bool isFound = index > 0 && static_cast<uint32_t>(fields[index - 1].m_number) == number;
        return isFound ? index - 1 : fields.size();
    }

    void Keep(const RecordType& type, void* record, const uint8_t* start) {
        // Without a store the unknown field is dropped, and reading goes on.
        if (type.m_extensionOffset == RecordType::NO_EXTENSIONS) return;
        char* store = static_cast<char*>(record) + type.m_extensionOffset;
        // Appended with their tags, several unknown fields stay in the order they came in, and
        // WriteRecord can put them out as one block.
        reinterpret_cast<ExtensionStore*>(store)->Get(true)->append(reinterpret_cast<const char*>(start),
                                                                    m_in.At() - start);
    }

    // A single number that comes twice keeps its last value, while list elements add up.
    void ReadField(const RecordType& type, const FieldType& field, uint32_t tag, void* record) {
        const WireType wire = static_cast<WireType>(tag & 7);
        if (field.IsList()) return ReadList(type, field, wire, record);
        switch (field.m_kind) {
            case FieldKind::Int32:
                Expect(type, field, wire, WireType::Varint);
                // Cutting to the low 32 bits undoes the widening of the writer: 2^64 - 1 becomes
                // -1 again.
                field.In<int32_t>(record) = static_cast<int32_t>(m_in.Varint());
                return;
            case FieldKind::Int64:
            case FieldKind::UInt64:
                Expect(type, field, wire, WireType::Varint);
                field.In<uint64_t>(record) = m_in.Varint();
                return;
            case FieldKind::Bool:
                Expect(type, field, wire, WireType::Varint);
                field.In<bool>(record) = m_in.Varint() != 0;
                return;
            case FieldKind::Enum: {
                Expect(type, field, wire, WireType::Varint);
                // Checked before it is stored, so an unlisted value leaves the member as it was.
                const int32_t value = CheckedEnum(type, field, static_cast<int32_t>(m_in.Varint()));
                std::memcpy(&field.In<char>(record), &value, sizeof(value));
                return;
            }
            case FieldKind::Double:
                Expect(type, field, wire, WireType::Fixed64);
                field.In<double>(record) = std::bit_cast<double>(m_in.Fixed64());
                return;
            case FieldKind::Text:
                Expect(type, field, wire, WireType::Bytes);
                field.In<Text>(record) = ReadText();
                return;
            case FieldKind::Bytes: {
                Expect(type, field, wire, WireType::Bytes);
                const ByteView block = m_in.Block();
                field.In<Optional<Bytes>>(record).Make().assign(block.begin(), block.end());
                return;
            }
            case FieldKind::Record: {
                Expect(type, field, wire, WireType::Bytes);
                void* held = field.m_access->m_add(&field.In<char>(record), 1);
                // Block() moves this reader past the nested record, and the new reader sees
                // nothing but that block, so a nested record can't run on into the fields behind
                // it.
                RecordReader(m_in.Block()).Read(*field.m_record, held);
                return;
            }
        }
    }

    void ReadList(const RecordType& type, const FieldType& field, WireType wire, void* record) {
        switch (field.m_kind) {
            case FieldKind::Int32:
                return ReadNumbers(type, field, wire, field.In<std::vector<int32_t>>(record));
            case FieldKind::Int64:
                return ReadNumbers(type, field, wire, field.In<std::vector<int64_t>>(record));
            case FieldKind::UInt64:
                return ReadNumbers(type, field, wire, field.In<std::vector<uint64_t>>(record));
            case FieldKind::Double: {
                auto& values = field.In<std::vector<double>>(record);
                // Both forms are taken: many values in one block, or one value with its own tag,
                // as WriteList makes them.
                if (wire == WireType::Bytes) {
                    for (WireReader packed(m_in.Block()); !packed.IsAtEnd();) {
                        values.push_back(std::bit_cast<double>(packed.Fixed64()));
                    }
                    return;
                }
                Expect(type, field, wire, WireType::Fixed64);
                values.push_back(std::bit_cast<double>(m_in.Fixed64()));
                return;
            }
            case FieldKind::Text:
                Expect(type, field, wire, WireType::Bytes);
                field.In<std::vector<std::string>>(record).push_back(ReadText());
                return;
            case FieldKind::Record:
                Expect(type, field, wire, WireType::Bytes);
                return ReadRecords(field, record);
            case FieldKind::Bool:
            case FieldKind::Bytes:
            case FieldKind::Enum:
                FailField(type, field, "no lists of this kind");
        }
    }

    // Takes both forms of a list. The values 7 and 5 in field 1 come as 08 07 08 05, or packed as
    // 0A 02 07 05. Both append, so a list may even mix them.
    template <class T>
    void ReadNumbers(const RecordType& type, const FieldType& field, WireType wire, std::vector<T>& values) {
        if (wire == WireType::Bytes) {
            for (WireReader packed(m_in.Block()); !packed.IsAtEnd();) {
                values.push_back(static_cast<T>(packed.Varint()));
            }
            return;
        }
        Expect(type, field, wire, WireType::Varint);
        values.push_back(static_cast<T>(m_in.Varint()));
    }

    // The list's records mostly stand in one run: count them first, so that the list grows once.
    void ReadRecords(const FieldType& field, void* record) {
        const uint32_t tag =
            static_cast<uint32_t>(field.m_number) << 3 | static_cast<uint32_t>(WireType::Bytes);
        // Read has already taken the tag of the first record, so counting begins at 1 and `m_in`
        // stands before its length.
        size_t count = 1;
        // A copy, so that looking ahead doesn't move `m_in`. The count ends at the first other tag
        // or at the end; a later run of the same field comes here again and is added behind.
        WireReader ahead = m_in;
        for (ahead.Block(); !ahead.IsAtEnd() && ahead.Tag() == tag; ++count)
            ahead.Block();

        // Points to the first of `count` new elements in one run. The list must not grow during
        // the loop, or `held` would point to its old place.
        char* held = static_cast<char*>(field.m_access->m_add(&field.In<char>(record), count));
        for (size_t i = 0; i < count; ++i, held += field.m_record->m_size) {
            if (i > 0) m_in.Tag();
            RecordReader(m_in.Block()).Read(*field.m_record, held);
        }
    }

    std::string ReadText() {
        const ByteView block = m_in.Block();
        return base::ToUtf8({reinterpret_cast<const char*>(block.data()), block.size()});
    }

    // Called before the value is read, because reading it in the wrong form would put all that
    // follows out of step. A known number with another wire type is thus an error and isn't kept
    // as unknown.
    static void Expect(const RecordType& type, const FieldType& field, WireType wire, WireType expected) {
        if (wire != expected) FailField(type, field, "another kind of value");
    }

    WireReader m_in;
};

// Calls AreEqual for nested records, which comes back here for their fields.
bool AreFieldsEqual(const FieldType& field, const void* a, const void* b) {
    const auto areSame = [&]<class T>() { return field.In<T>(a) == field.In<T>(b); };
    switch (field.m_kind) {
        case FieldKind::Int32:
            return field.IsList() ? areSame.operator()<std::vector<int32_t>>()
                                  : areSame.operator()<int32_t>();
        case FieldKind::UInt64:
            return field.IsList() ? areSame.operator()<std::vector<uint64_t>>()
                                  : areSame.operator()<uint64_t>();
        case FieldKind::Int64:
            return field.IsList() ? areSame.operator()<std::vector<int64_t>>()
                                  : areSame.operator()<int64_t>();
        case FieldKind::Enum:
            return LoadEnum(field, a) == LoadEnum(field, b);
        case FieldKind::Bool:
            return areSame.operator()<bool>();
        case FieldKind::Double:
            if (field.IsList()) return areSame.operator()<std::vector<double>>();
            // For == a NaN differs even from itself; here two of them count as the same value.
            return areSame.operator()<double>() ||
                   (std::isnan(field.In<double>(a)) && std::isnan(field.In<double>(b)));
        case FieldKind::Text:
            if (field.IsList()) return areSame.operator()<std::vector<std::string>>();
            // An empty text and an absent one differ, even though their characters are the same.
            return areSame.operator()<Text>() && field.In<Text>(a).IsAbsent() == field.In<Text>(b).IsAbsent();
        case FieldKind::Bytes:
            return areSame.operator()<Optional<Bytes>>();
        case FieldKind::Record: {
            const RecordAccess::Items left = field.m_access->m_items(&field.In<char>(a));
            const RecordAccess::Items right = field.m_access->m_items(&field.In<char>(b));
            // Lists of different length end here, before any element is read past the shorter one.
            // After that, elements are compared in pairs, so their order counts.
            if (left.m_count != right.m_count) return false;
            const size_t size = field.m_record->m_size;
            for (size_t i = 0; i < left.m_count; ++i) {
                if (!AreEqual(*field.m_record, static_cast<const char*>(left.m_first) + i * size,
                              static_cast<const char*>(right.m_first) + i * size)) {
                    return false;
                }
            }
            return true;
        }
    }
    return false;
}

}  // namespace

// `record` must point to just the record that `type` describes, as members are reached by their
// offsets and nothing checks this. The templates in Codec.h convert the pointer for derived
// classes.
Bytes Encode(const RecordType& type, const void* record) {
    return RecordWriter().Write(type, record);
}

// Members that the bytes don't mention keep their values. Reading three list numbers twice into
// the same record leaves six.
void DecodeInto(const RecordType& type, void* record, ByteView bytes) {
    RecordReader(bytes).Read(type, record);
}

// The rows are views, not copies: `asset` must outlive them.
std::vector<ByteView> SplitRows(ByteView asset) {
    // Field 1 holding a block: 1 << 3 | 2 is 10. Anything else at the top level is skipped.
    constexpr uint32_t ROW = 1 << 3 | static_cast<uint32_t>(WireType::Bytes);
    std::vector<ByteView> rows;
    for (WireReader in(asset); !in.IsAtEnd();) {
        const uint32_t tag = in.Tag();
        if (tag == ROW) {
            rows.push_back(in.Block());
        } else {
            in.Skip(tag);
        }
    }
    return rows;
}

// The kept unknown fields are compared as raw bytes, so the same fields in another order make two
// records differ.
bool AreEqual(const RecordType& type, const void* a, const void* b) {
    for (const FieldType& field : type.m_fields) {
        if (!AreFieldsEqual(field, a, b)) return false;
    }
    if (type.m_extensionOffset == RecordType::NO_EXTENSIONS) return true;
    const auto unknownOf = [&type](const void* record) {
        const char* store = static_cast<const char*>(record) + type.m_extensionOffset;
        const std::string* unknown = reinterpret_cast<const ExtensionStore*>(store)->Get();
        // No store and an empty one both give an empty view and count as equal.
        return unknown ? std::string_view(*unknown) : std::string_view();
    };
    return unknownOf(a) == unknownOf(b);
}

}  // namespace VelmorGames::Codec
