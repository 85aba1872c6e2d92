#include "platform/object/Ref.h"

#include <stdexcept>
#include <vector>

namespace platform {
namespace {

// Place 0 belongs to nobody: its number is far from that of any empty reference.
constexpr uint32_t NOBODY = 0x80000000u;

struct PlaceTable {
    std::vector<uint32_t> m_generations{NOBODY};
    std::vector<uint32_t> m_free;
};

// Never freed: objects with static life may outlive any order of destruction.
PlaceTable& Table() {
    static PlaceTable* const table = new PlaceTable;
    return *table;
}

constexpr uint32_t EMPTY_TABLE[] = {NOBODY};

}  // namespace

const uint32_t* detail::g_generations = EMPTY_TABLE;

void detail::ThrowEmpty(const char* mistake) {
    throw std::logic_error(mistake);
}

Trackable::Trackable() {
    PlaceTable& table = Table();
    if (table.m_free.empty()) {
        m_place = static_cast<uint32_t>(table.m_generations.size());
        table.m_generations.push_back(0);
        detail::g_generations = table.m_generations.data();
    } else {
        m_place = table.m_free.back();
        table.m_free.pop_back();
    }
}

Trackable::~Trackable() {
    PlaceTable& table = Table();
    uint32_t& generation = table.m_generations[m_place];
    generation = (generation | 1) + 1;
    table.m_free.push_back(m_place);
}

void Trackable::MarkDestroyed() {
    Table().m_generations[m_place] |= 1;
}

}  // namespace platform
