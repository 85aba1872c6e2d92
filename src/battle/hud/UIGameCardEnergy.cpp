/*
 * Reads a card's traits from its record and spawn data, with fallbacks when these are missing, and
 * draws its energy as dots plus a count of full loads. SetSlotCount comes first: until the count
 * is above 0, Refresh draws nothing.
 */
#include "battle/hud/UIGameCardEnergy.h"

#include "framework/util/Format.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"

namespace VelmorGames {

CardProfession UIGameCardViewModel::GetProfession() const {
    return static_cast<CardProfession>(Record() ? Record()->Profession : 0);
}
CardElemental UIGameCardViewModel::GetElemental() const {
    return static_cast<CardElemental>(Record() ? Record()->Elemental : 0);
}
CardQuality UIGameCardViewModel::GetItemQuality() const {
    // Without spawn data this says Blue, while GetQuality says Unknown.
    return Spawned() ? static_cast<CardQuality>(Spawned()->Quality()) : CardQuality::Blue;
}
ItemColor UIGameCardViewModel::GetQuality() const {
    return Spawned() ? static_cast<ItemColor>(Spawned()->Quality()) : ItemColor::Unknown;
}
std::string UIGameCardViewModel::GetIconPath() const {
    return Record() ? std::string(Record()->Icon) : std::string();
}

void UIGameCardEnergy::Describe(Description& d) {
    d.Link("leftSlot", leftSlot)
        .Link("rightSlot", rightSlot)
        .Field("dots", dots)
        .Link("energyText", energyText);
    d.Field("energyFormat", energyFormat);
}
void UIGameCardEnergy::SetSlotCount(int slotCount) {
    // As the picture of the slots is drawn.
    constexpr float HALF_SLOT = 0.125f, RIM = 0.04f;
    constexpr int WIDTH = 26, LEFT = -133;
    m_slotCount = slotCount;
    m_logger.Log(std::to_string(slotCount));
    // Three slots give a fill of 5 * 0.125 + 0.04 = 0.665 and put the right end at 26 * 3 - 133 =
    // -55.
    leftSlot->SetFill(static_cast<float>(2 * slotCount - 1) * HALF_SLOT + RIM);
    rightSlot->GetRect()->SetAnchoredPosition({static_cast<float>(WIDTH * slotCount + LEFT), 0});
    for (const auto& dot : dots) {
        if (dot) dot->SetEnabled(false);
    }
}
void UIGameCardEnergy::SetEnergy(int count) {
    m_energy = count;
    Refresh();
}
void UIGameCardEnergy::OnUseAbility() {
    // Spends all full loads and keeps the rest: 7 with 3 slots leaves 1.
    if (m_slotCount > 0) SetEnergy(m_energy % m_slotCount);
}
void UIGameCardEnergy::Refresh() {
    if (m_slotCount < 1) return;
    // Energy 7 with 3 slots shows 2 loads and one dot; 6 shows 2 and no dot.
    const int full = m_energy / m_slotCount, rest = m_energy % m_slotCount;
    energyText->SetText(full >= 1 ? Format(energyFormat, full) : std::string());
    for (int i = 0; i < m_slotCount && i < static_cast<int>(dots.size()); ++i) {
        if (const auto& dot = dots[static_cast<size_t>(i)]) dot->SetEnabled(i < rest);
    }
}

}  // namespace VelmorGames
