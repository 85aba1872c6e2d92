#include "codec/Codec.h"

#include <algorithm>
#include <cmath>

#include "codec/Utf8.h"
#include "codec/Wire.h"

namespace VelmorGames::Codec {
namespace {

[[noreturn]] void FailField(const RecordType& type, const FieldType& field, const std::string& why) {
    throw CodecError(std::string(type.m_name) + "." + std::string(field.m_name) + ": " + why);
}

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

class RecordWriter {
public:
    void Write(const RecordType& type, const void* record) {
        if (type.m_extensionOffset != RecordType::NO_EXTENSIONS) {
            const char* store = static_cast<const char*>(record) + type.m_extensionOffset;
            if (const std::string* unknown = reinterpret_cast<const ExtensionStore*>(store)->Get()) {
                m_out.Raw(unknown->data(), unknown->size());
            }
        }
        for (size_t i = type.m_fields.size(); i-- > 0;) {
            const FieldType& field = type.m_fields[i];
            if (field.IsList()) {
                WriteList(type, field, record);
            } else {
                WriteOne(type, field, record);
            }
        }
    }

    ByteView Written() const { return m_out.Written(); }

private:
    void WriteOne(const RecordType& type, const FieldType& field, const void* record) {
        switch (field.m_kind) {
            case FieldKind::Int32:
                return WriteNumber(field, static_cast<uint64_t>(int64_t{field.In<int32_t>(record)}));
            case FieldKind::Int64:
            case FieldKind::UInt64:
                return WriteNumber(field, field.In<uint64_t>(record));
            case FieldKind::Bool:
                return WriteNumber(field, field.In<bool>(record));
            case FieldKind::Enum:
                return WriteNumber(
                    field, static_cast<uint64_t>(int64_t{CheckedEnum(type, field, LoadEnum(field, record))}));
            case FieldKind::Double: {
                const double value = field.In<double>(record);
                if (value == 0 && field.m_label != FieldLabel::Required) return;
                return WriteDouble(field, value);
            }
            case FieldKind::Text: {
                const Text& text = field.In<Text>(record);
                if (text.IsAbsent() || (text.empty() && field.m_label == FieldLabel::Default)) return;
                return WriteBlock(field, text.data(), text.size());
            }
            case FieldKind::Bytes: {
                const auto& bytes = field.In<Optional<Bytes>>(record);
                if (bytes) WriteBlock(field, bytes->data(), bytes->size());
                return;
            }
            case FieldKind::Record:
                return WriteRecords(field, record);
        }
    }

    void WriteList(const RecordType& type, const FieldType& field, const void* record) {
        switch (field.m_kind) {
            case FieldKind::Int32:
                return WriteNumbers(field, field.In<std::vector<int32_t>>(record));
            case FieldKind::Int64:
                return WriteNumbers(field, field.In<std::vector<int64_t>>(record));
            case FieldKind::UInt64:
                return WriteNumbers(field, field.In<std::vector<uint64_t>>(record));
            case FieldKind::Double: {
                const auto& values = field.In<std::vector<double>>(record);
                for (size_t i = values.size(); i-- > 0;)
                    WriteDouble(field, values[i]);
                return;
            }
            case FieldKind::Text: {
                const auto& texts = field.In<std::vector<std::string>>(record);
                for (size_t i = texts.size(); i-- > 0;)
                    WriteBlock(field, texts[i].data(), texts[i].size());
                return;
            }
            case FieldKind::Record:
                return WriteRecords(field, record);
            case FieldKind::Bool:
            case FieldKind::Bytes:
            case FieldKind::Enum:
                FailField(type, field, "no lists of this kind");
        }
    }

    void WriteNumber(const FieldType& field, uint64_t value) {
        if (value == 0 && field.m_label != FieldLabel::Required) return;
        m_out.Varint(value);
        m_out.Tag(field.m_number, WireType::Varint);
    }

    template <class T>
    void WriteNumbers(const FieldType& field, const std::vector<T>& values) {
        for (size_t i = values.size(); i-- > 0;) {
            m_out.Varint(static_cast<uint64_t>(static_cast<int64_t>(values[i])));
            m_out.Tag(field.m_number, WireType::Varint);
        }
    }

    void WriteDouble(const FieldType& field, double value) {
        m_out.Fixed64(std::bit_cast<uint64_t>(value));
        m_out.Tag(field.m_number, WireType::Fixed64);
    }

    void WriteBlock(const FieldType& field, const void* bytes, size_t size) {
        m_out.Raw(bytes, size);
        m_out.Varint(size);
        m_out.Tag(field.m_number, WireType::Bytes);
    }

    void WriteRecords(const FieldType& field, const void* record) {
        const RecordAccess::Items items = field.m_access->m_items(&field.In<char>(record));
        const char* first = static_cast<const char*>(items.m_first);
        for (size_t i = items.m_count; i-- > 0;) {
            const size_t before = m_out.Size();
            Write(*field.m_record, first + i * field.m_record->m_size);
            m_out.Varint(m_out.Size() - before);
            m_out.Tag(field.m_number, WireType::Bytes);
        }
    }

    WireWriter m_out;
};

class RecordReader {
public:
    explicit RecordReader(ByteView bytes) : m_in(bytes) {}

    void Read(const RecordType& type, void* record) {
        const std::span<const FieldType> fields = type.m_fields;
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
                if (!fields[expected].IsList()) ++expected;
            } else {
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
        while (index > 0 && static_cast<uint32_t>(fields[index - 1].m_number) > number)
            --index;
        const bool isFound = index > 0 && static_cast<uint32_t>(fields[index - 1].m_number) == number;
        return isFound ? index - 1 : fields.size();
    }

    void Keep(const RecordType& type, void* record, const uint8_t* start) {
        if (type.m_extensionOffset == RecordType::NO_EXTENSIONS) return;
        char* store = static_cast<char*>(record) + type.m_extensionOffset;
        reinterpret_cast<ExtensionStore*>(store)->Get(true)->append(reinterpret_cast<const char*>(start),
                                                                    m_in.At() - start);
    }

    void ReadField(const RecordType& type, const FieldType& field, uint32_t tag, void* record) {
        const WireType wire = static_cast<WireType>(tag & 7);
        if (field.IsList()) return ReadList(type, field, wire, record);
        switch (field.m_kind) {
            case FieldKind::Int32:
                Expect(type, field, wire, WireType::Varint);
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
        size_t count = 1;
        WireReader ahead = m_in;
        for (ahead.Block(); !ahead.IsAtEnd() && ahead.Tag() == tag; ++count)
            ahead.Block();

        char* held = static_cast<char*>(field.m_access->m_add(&field.In<char>(record), count));
        for (size_t i = 0; i < count; ++i, held += field.m_record->m_size) {
            if (i > 0) m_in.Tag();
            RecordReader(m_in.Block()).Read(*field.m_record, held);
        }
    }

    std::string ReadText() {
        const ByteView block = m_in.Block();
        return ToUtf8({reinterpret_cast<const char*>(block.data()), block.size()});
    }

    static void Expect(const RecordType& type, const FieldType& field, WireType wire, WireType expected) {
        if (wire != expected) FailField(type, field, "another kind of value");
    }

    WireReader m_in;
};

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
            return areSame.operator()<double>() ||
                   (std::isnan(field.In<double>(a)) && std::isnan(field.In<double>(b)));
        case FieldKind::Text:
            if (field.IsList()) return areSame.operator()<std::vector<std::string>>();
            return areSame.operator()<Text>() && field.In<Text>(a).IsAbsent() == field.In<Text>(b).IsAbsent();
        case FieldKind::Bytes:
            return areSame.operator()<Optional<Bytes>>();
        case FieldKind::Record: {
            const RecordAccess::Items left = field.m_access->m_items(&field.In<char>(a));
            const RecordAccess::Items right = field.m_access->m_items(&field.In<char>(b));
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

Bytes Encode(const RecordType& type, const void* record) {
    RecordWriter writer;
    writer.Write(type, record);
    const ByteView written = writer.Written();
    return {written.begin(), written.end()};
}

void DecodeInto(const RecordType& type, void* record, ByteView bytes) {
    RecordReader(bytes).Read(type, record);
}

std::vector<ByteView> SplitRows(ByteView asset) {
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

bool AreEqual(const RecordType& type, const void* a, const void* b) {
    for (const FieldType& field : type.m_fields) {
        if (!AreFieldsEqual(field, a, b)) return false;
    }
    if (type.m_extensionOffset == RecordType::NO_EXTENSIONS) return true;
    const auto unknownOf = [&type](const void* record) {
        const char* store = static_cast<const char*>(record) + type.m_extensionOffset;
        const std::string* unknown = reinterpret_cast<const ExtensionStore*>(store)->Get();
        return unknown ? std::string_view(*unknown) : std::string_view();
    };
    return unknownOf(a) == unknownOf(b);
}

}  // namespace VelmorGames::Codec
