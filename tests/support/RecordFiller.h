/*
 * Fills records with random values by walking their type descriptions, going down into nested
 * records. Fill decides how many items a field gets and where they go, while a derived class
 * supplies numbers and texts through Number and Text. All choices come from one seeded generator,
 * so the same seed and the same order of calls give the same record again.
 */
#pragma once

#include <iterator>
#include <random>
#include <string>
#include <vector>

#include "codec/Record.h"

namespace VelmorGames {

// Fills a record of whatever type, with all that stands in it, as somebody would who guesses.
class RecordFiller {
public:
    explicit RecordFiller(unsigned seed) : m_random(seed) {}
    virtual ~RecordFiller() = default;

    void Fill(const Codec::RecordType& type, void* record) {
        for (const Codec::FieldType& field : type.Fields()) {
            // From 0 to 3, and drawn for every field, even one that makes no use of it.
            const size_t count = m_random() % 4;
            switch (field.m_kind) {
                case Codec::FieldKind::Record:
                    // A single record is always added, a list gets count of them. A type that held
                    // itself as a single record would never come to an end.
                    if (void* const items =
                            field.m_access->m_add(&field.In<char>(record), field.IsList() ? count : 1)) {
                        for (size_t i = 0; i < (field.IsList() ? count : 1); ++i)
                            Fill(*field.m_record, static_cast<char*>(items) + i * field.m_record->m_size);
                    }
                    break;
                case Codec::FieldKind::Int32:
                    if (field.IsList()) {
                        for (size_t i = 0; i < count; ++i)
                            field.In<std::vector<int32_t>>(record).push_back(Number());
                    } else {
                        field.In<int32_t>(record) = Number();
                    }
                    break;
                case Codec::FieldKind::Int64:
                    // Lists of this kind, and of texts, stay as they were.
                    if (!field.IsList()) field.In<int64_t>(record) = LongNumber();
                    break;
                case Codec::FieldKind::Enum:
                    // Picks among the declared members only, so the enum must have at least one.
                    field.In<int32_t>(record) =
                        field.m_enum->m_members[m_random() % field.m_enum->m_members.size()].m_value;
                    break;
                case Codec::FieldKind::Bool:
                    field.In<bool>(record) = m_random() % 2;
                    break;
                case Codec::FieldKind::Bytes:
                    // Repeats one random byte count times; a count of 0 gives bytes that are
                    // present but empty.
                    field.In<Codec::Optional<Codec::Bytes>>(record) =
                        Codec::Bytes(count, uint8_t(m_random()));
                    break;
                case Codec::FieldKind::Text:
                    if (!field.IsList()) field.In<Codec::Text>(record) = Text();
                    break;
                default:
                    break;
            }
        }
    }

protected:
    virtual int32_t Number() = 0;
    virtual std::string Text() = 0;

    // The list must not be empty, and it has to outlive the reference returned.
    template <class List>
    const auto& OneOf(const List& list) {
        return *std::next(std::begin(list), std::ptrdiff_t(m_random() % std::size(list)));
    }
    // What is seldom thought of.
    int32_t Edge() {
        constexpr int32_t EDGES[] = {0, 1, 2, 3, 10, 100, -1, -10, INT32_MAX, INT32_MIN};
        return OneOf(EDGES);
    }

    // Derived classes draw from it too, so that one seed covers their choices as well.
    std::mt19937 m_random;

private:
    int64_t LongNumber() {
        constexpr int64_t EDGES[] = {0, 1, -1, 1'800'000'000'000, INT64_MAX, INT64_MIN};
        return OneOf(EDGES);
    }
};

}  // namespace VelmorGames
