#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "session/model/Equip.h"
#include "session/model/PackItem.h"

namespace VelmorGames {

class Me;

// --- What the bag lists

std::vector<std::shared_ptr<PackItem>> BagItems(const Me& me);
// Gear that nobody wears: the highest level first, and of those the best quality.
std::vector<std::shared_ptr<Equip>> SpareGear(const Me& me);

// --- How many of a stack are opened at once

// Of some things several pieces make one.
class UseChoice {
public:
    explicit UseChoice(const PackItem& item);

    // 0 chooses as many as there are.
    void Add(int count);
    bool CanAdd() const { return m_chosen < Most(); }
    void Sub() { m_chosen = std::max(m_chosen - m_unit, 0); }
    // 0 to 1 of all.
    void SetShare(float share);
    float Share() const;

    int Chosen() const { return m_chosen; }  // pieces
    bool CanUse() const { return m_chosen >= m_unit; }
    // The words' key for what is missing; empty when they can be used.
    std::string WhyNot() const;
    // "3/5", or how many pieces there are of those that are needed.
    std::string Text() const;

private:
    int Most() const { return m_owned < m_unit ? m_owned : m_owned / m_unit * m_unit; }

    int m_owned, m_unit = 1, m_chosen = 0;
};

// What the effect of that place gives for so many; -1 when that is unknown.
int64_t AmountGiven(const Template::ItemTemplate& item, size_t place, int count, const Me& me);

}  // namespace VelmorGames
