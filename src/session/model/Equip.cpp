/*
 * Builds an equipment piece from its table record and keeps it in step with the server and with
 * its wearer. Both constructors and the server's updates go through one fill step, which resets
 * what the record decides; experience from the server is put on top afterwards. Wearing goes
 * through the card, which the piece knows only by a weak pointer. Costs and power are worked out
 * from the tables when asked for, by the class and level held here.
 */
#include "session/model/Equip.h"

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr int64_t GOLD_PER_MATERIAL = 100;

}  // namespace

Equip::Equip(const Template::EquipValueTemplate& record) {
    Fill(record);
}

Equip::Equip(const Protocol::EquipmentItemProto& proto) {
    // Set returns early for an unknown record, so the type is given here to hold even then.
    type = Type::kEquip;
    Set(proto);
}

std::shared_ptr<Equip> Equip::Create(int32_t levelId) {
    const auto* const record = ConfigManager::Instance().FindEquipValueTemplate(levelId);
    return record ? std::make_shared<Equip>(*record) : nullptr;
}

std::shared_ptr<Equip> Equip::Clone() const {
    const std::shared_ptr<Equip> clone = Create(Id);
    // The record says nothing of experience, so Create leaves it at 0 and it has to be copied by
    // hand.
    if (clone) clone->m_exp = m_exp;
    return clone;
}

void Equip::Set(const Protocol::EquipmentItemProto& proto) {
    const auto* const record = ConfigManager::Instance().FindEquipValueTemplate(proto.Id);
    if (!record) return;

    const std::shared_ptr<Card> owner = Owner.lock();
    if (owner) {
        // The old bonuses must come off before Fill clears m_attributes. Afterwards their values
        // would be lost and they would stay on the card.
        for (const CardPropertyAttribute& bonus : m_attributes)
            owner->SubPropertieValue(bonus);
    }
    Fill(*record);
    LocalId = proto.Index;
    Count = proto.Number;
    // Has to follow Fill, which sets the experience to 0.
    m_exp = proto.Exp;
    if (owner) {
        for (const CardPropertyAttribute& bonus : m_attributes)
            owner->AddPropertieValue(bonus);
    }
}

void Equip::Fill(const Template::EquipValueTemplate& record) {
    type = Type::kEquip;
    Id = record.LevelId;
    m_exp = 0;
    m_enchant = 0;
    m_profession = record.Professional;
    m_slot = record.Position;
    // Kept twice, because SetQuality changes only m_quality. MaxLevel goes on asking for the
    // record's class, so its stored result stays valid.
    m_quality = m_recordQuality = record.Class;
    m_level = record.Level;
    // Profession, slot or class may differ in the new record, so the highest level has to be
    // looked up again.
    m_maxLevel = -1;
    m_attributes.clear();
    m_attributes.reserve(record.Attributes.size());
    for (const auto& attribute : record.Attributes) {
        m_attributes.emplace_back(static_cast<PropertyType>(attribute.Id),
                                  CardPropertyAttribute::AdditionType::Percent, attribute.Value);
    }
    FindDisplay();
}

void Equip::FindDisplay() {
    const ConfigManager& config = ConfigManager::Instance();
    // A row that isn't found leaves the former one in place, so name, colour and pictures then
    // stay those of the last known class or slot.
    if (const auto* const row = config.FindHeroClassTemplate(m_quality)) m_class = row;
    if (const auto* const row = config.FindEquipDisplayTemplate(m_profession, m_slot)) m_display = row;
}

void Equip::EquipTo(const std::shared_ptr<Card>& card) {
    // Works only for a piece that a shared_ptr already owns; shared_from_this throws otherwise.
    // The local pointer also keeps the piece alive between the two cards.
    const std::shared_ptr<Equip> self = shared_from_this();
    // This also happens when the wearer is the same card: the piece comes off and goes on again.
    if (const std::shared_ptr<Card> owner = Owner.lock()) owner->UnEquipEquipment(self);
    card->EquipEquipment(self);
}

void Equip::Unequip(Card& card) {
    card.UnEquipEquipment(shared_from_this());
}

void Equip::SetEnchant(int32_t level) {
    if (m_enchant == level) return;
    // Stored before the signal, so a listener that calls Enchant() gets the new level and learns
    // the old one from the argument.
    const int32_t old = std::exchange(m_enchant, level);
    OnEnchantLevelChanged.Raise(shared_from_this(), old, level);
}

void Equip::SetQuality(int32_t quality) {
    m_quality = quality;
    FindDisplay();
}

std::string Equip::Description() const {
    return m_display ? LanguageManager::GetText(m_display->DescriptionText) : "";
}

std::string Equip::Title() const {
    return m_display ? LanguageManager::GetText(m_display->NameText) : "";
}

std::string Equip::QualityName() const {
    return m_class ? LanguageManager::GetText(m_class->TextId) : "";
}

std::string Equip::QualityColour() const {
    return m_class ? std::string(m_class->Colour) : "";
}

std::string Equip::IconPath() const {
    return m_display ? std::string(m_display->Iicon) : "";
}

std::string Equip::ThumbPath() const {
    return m_display ? std::string(m_display->BigImg) : "";
}

int32_t Equip::MaxLevel() const {
    if (m_maxLevel < 0) {
        m_maxLevel = ConfigManager::Instance().GetEquipMaxLevel(m_profession, m_slot, m_recordQuality);
    }
    return m_maxLevel;
}

int32_t Equip::TotalExp() const {
    int32_t total = m_exp;
    for (int32_t level = 1; level <= m_level; ++level) {
        // Rows are keyed by class * 100 + level. A piece of class 4 at level 2 with 30 experience
        // gives 30 plus the costs of rows 401 and 402. A missing row adds nothing.
        const auto* const row = ConfigManager::Instance().FindEquipLevelTemplate(m_quality * 100 + level);
        if (row) total += row->MaterialCost;
    }
    return total;
}

const Template::EquipLevelTemplate* Equip::EquipNextLevelTemplate() const {
    if (isMaxLevel()) return nullptr;
    // For class 4 at level 2 this is row 403, whose MaterialCost is the price of going from 2 to
    // 3. The result is also null when the table lacks that row.
    return ConfigManager::Instance().FindEquipLevelTemplate(m_quality * 100 + m_level + 1);
}

bool Equip::EquipIsLevelupable(const Me& me) const {
    const auto* const next = EquipNextLevelTemplate();
    if (!next) return false;
    // A level that takes 30 material also costs 3000 gold. This is tested first, as it needs no
    // walk through the pack.
    if (me.PlayerInfo->Gold() < GOLD_PER_MATERIAL * next->MaterialCost) return false;

    int64_t material = 0;
    for (const auto& [id, item] : me.PackList()) {
        const bool isMaterial = item->Template() && item->Template()->Type == BagItemType::GearMaterial;
        if (!isMaterial || !item->ItemEffect()) continue;
        material += item->ItemEffect()->Num;
        if (material >= next->MaterialCost) return true;
    }
    return false;
}

double Equip::GetPower(const Template::HeroClassTemplate* heroClass) const {
    const std::shared_ptr<Card> owner = Owner.lock();
    if (!owner || !owner->Template()) return 0;
    const ConfigManager& config = ConfigManager::Instance();
    // The hero level that such a piece goes with.
    const auto* const level = config.FindHeroLevelTemplate4Equip(m_quality, m_level);
    const auto* const growth = level ? config.FindHeroGrowthTemplate(level->Level) : nullptr;
    // Without a given class, the higher of the wearer's two qualities decides: 5 and 7 give the
    // row for 7.
    if (!heroClass) {
        heroClass = config.FindHeroClassTemplate(std::max(owner->Quality(), owner->MindLinkQuality()));
    }
    if (!growth || !heroClass) return 0;

    const Template::HeroTemplateX& hero = *owner->Template();
    const double power = hero.GrowthPower * growth->LevelRate + hero.DefaultPower;
    // With GrowthPower 10, LevelRate 3 and DefaultPower 20, power is 50; a class rate of 2 then
    // gives 2 * 50 * 0.3 * 0.25 = 7.5.
    return heroClass->BaseHeroClassRate * power * 0.3f * 0.25;
}

}  // namespace VelmorGames
