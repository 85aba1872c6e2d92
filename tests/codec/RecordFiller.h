#pragma once

#include <random>

#include "codec/RecordType.h"

// Fills records of any type with values that a schema allows, numbers from the edges
// of their range among them. Same seed, same records.
class RecordFiller {
public:
    explicit RecordFiller(uint32_t seed) : m_random(seed) {}

    void Fill(const VelmorGames::Codec::RecordType& type, void* record);

private:
    uint32_t Below(uint32_t limit) { return m_random() % limit; }
    int64_t Number();
    std::string Text();
    void FillList(const VelmorGames::Codec::FieldType& field, void* record, size_t count);
    void FillOne(const VelmorGames::Codec::FieldType& field, void* record);

    std::mt19937 m_random;
};
