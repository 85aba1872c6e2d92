#include "codec/RecordFiller.h"

#include <cstring>
#include <limits>

using namespace VelmorGames::Codec;

int64_t RecordFiller::Number() {
    constexpr int64_t NUMBERS[] = {0,
                                   1,
                                   -1,
                                   127,
                                   128,
                                   300,
                                   std::numeric_limits<int32_t>::max(),
                                   std::numeric_limits<int32_t>::min(),
                                   std::numeric_limits<int64_t>::min()};
    return Below(2) ? NUMBERS[Below(std::size(NUMBERS))] : static_cast<int64_t>(m_random());
}

std::string RecordFiller::Text() {
    constexpr const char* TEXTS[] = {"", "a", "Archer", "塔防", "émigré 🙂"};
    return Below(8) ? TEXTS[Below(std::size(TEXTS))] : std::string(200, 'x');
}

void RecordFiller::Fill(const RecordType& type, void* record) {
    for (const FieldType& field : type.Fields()) {
        if (field.IsList()) {
            FillList(field, record, Below(4));
        } else {
            FillOne(field, record);
        }
    }
}

void RecordFiller::FillList(const FieldType& field, void* record, size_t count) {
    const auto fill = [&]<class T>(auto next) {
        for (size_t i = 0; i < count; ++i)
            field.In<std::vector<T>>(record).push_back(static_cast<T>(next()));
    };
    switch (field.m_kind) {
        case FieldKind::Int32:
            return fill.operator()<int32_t>([this] { return Number(); });
        case FieldKind::Int64:
            return fill.operator()<int64_t>([this] { return Number(); });
        case FieldKind::Text:
            return fill.operator()<std::string>([this] { return Text(); });
        case FieldKind::Record: {
            if (count == 0) return;
            char* first = static_cast<char*>(field.m_access->m_add(&field.In<char>(record), count));
            for (size_t i = 0; i < count; ++i)
                Fill(*field.m_record, first + i * field.m_record->m_size);
            return;
        }
        default:
            throw std::logic_error("a list that this can't fill");
    }
}

void RecordFiller::FillOne(const FieldType& field, void* record) {
    const bool isLeftOut = field.m_label == FieldLabel::Optional && Below(3) == 0;
    switch (field.m_kind) {
        case FieldKind::Int32:
            field.In<int32_t>(record) = static_cast<int32_t>(Number());
            return;
        case FieldKind::Int64:
            field.In<int64_t>(record) = Number();
            return;
        case FieldKind::UInt64:
            field.In<uint64_t>(record) = static_cast<uint64_t>(Number());
            return;
        case FieldKind::Bool:
            field.In<bool>(record) = Below(2) == 1;
            return;
        case FieldKind::Double:
            field.In<double>(record) = static_cast<double>(Number()) / 8;
            return;
        case FieldKind::Enum: {
            const int32_t value = field.m_enum->m_members[Below(field.m_enum->m_members.size())].m_value;
            std::memcpy(&field.In<char>(record), &value, sizeof(value));
            return;
        }
        case FieldKind::Text:
            if (!isLeftOut) field.In<VelmorGames::Codec::Text>(record) = Text();
            return;
        case FieldKind::Bytes:
            if (!isLeftOut) field.In<Optional<Bytes>>(record) = Bytes(Below(20), 0xAB);
            return;
        case FieldKind::Record:
            if (!isLeftOut) Fill(*field.m_record, field.m_access->m_add(&field.In<char>(record), 1));
            return;
    }
}
