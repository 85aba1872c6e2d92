/*
 * Builds hero cards from templates and server messages and keeps their equipment, artifact, skills
 * and numbers together. The factories that read a message start with CreateFromTemplate, write
 * index, level and quality with SetOwned, then put on pieces and skills. RefreshPropertyData
 * writes only the base of a property, while equipment changes its additions and multiplier, so the
 * two may come in either order. Setting a level or quality computes no property:
 * RefreshPropertyData has to follow. Mate group bonuses aren't stored but added when a value is
 * asked for.
 */
#include "session/model/Card.h"

#include <algorithm>
#include <cmath>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Format.h"
#include "platform/log/Log.h"
#include "session/model/Player.h"

namespace VelmorGames {
namespace {

using platform::Log;

int32_t RoundUp(double value) {
    return static_cast<int32_t>(std::ceil(value));
}

// The column that names, for a hero of this class, the slot whose skill rises at a hero level; 0 for none.
using SlotColumn = int32_t Template::HeroLevelTemplate::*;
// Null without a hero and for classes other than 1, 3 and 5; the callers then find no upgrades.
SlotColumn FindSlotColumn(const Template::HeroTemplateX* hero) {
    switch (hero ? hero->DefaultClass : 0) {
        case 1:
            return &Template::HeroLevelTemplate::GreenSkillUpgrade;
        case 3:
            return &Template::HeroLevelTemplate::BlueSkillUpgrade;
        case 5:
            return &Template::HeroLevelTemplate::PurpleSkillUpgrade;
        default:
            return nullptr;
    }
}

constexpr int32_t FINISHER_SLOT = 7;  // its skill has its first level from the start

}  // namespace

// --- How cards are made.

Card::Card() : m_player(Player::LoggedIn()) {
    type = Type::kCard;
}

// Only ties the card to its hero. Unlike CreateFromTemplate, it sets no level, quality or
// property.
Card::Card(const Template::HeroTemplateX& hero) : m_player(Player::LoggedIn()), m_template(&hero) {}

// A copy to look at, for instance at another quality; a quality below 1 keeps the card's own. It
// wears copies because putting on a piece makes the wearer its owner, which would take the real
// pieces from the real card.
std::shared_ptr<Card> Card::CreatePreview(const Card& card, int32_t quality) {
    const auto preview = std::make_shared<Card>();
    preview->m_player = card.m_player;
    preview->LocalId = card.LocalId;
    preview->SetQuality(quality < 1 ? card.m_quality : quality);
    preview->m_level = card.m_level;
    preview->m_mindLinkLevel = card.m_mindLinkLevel;
    preview->m_mindLinkQuality = card.m_mindLinkQuality;
    preview->m_template = card.m_template;
    preview->RefreshPropertyData();
    for (const std::shared_ptr<Equip>& equip : card.m_equipList) {
        if (const std::shared_ptr<Equip> clone = equip->Clone()) preview->EquipEquipment(clone);
    }
    if (card.m_artifact) {
        preview->EquipArtifact(std::make_shared<Artifact>(card.m_artifact->Id, card.m_artifact->LocalId));
    }
    // The list is copied but the skills in it are shared. Going through EquipSkill instead would
    // make the preview their owner.
    preview->m_skills = card.m_skills;
    return preview;
}

std::shared_ptr<Card> Card::CreateFromTemplate(int32_t configId, const std::shared_ptr<Player>& player) {
    const auto* const hero = ConfigManager::Instance().FindHeroTemplate(configId);
    return hero ? CreateFromTemplate(*hero, player) : nullptr;
}

// Without a player the card stays with the one who is logged in, as the constructor set it. Local
// id -1 marks a card that nobody owns; the factories for messages overwrite it along with level
// and quality.
std::shared_ptr<Card> Card::CreateFromTemplate(const Template::HeroTemplateX& hero,
                                               const std::shared_ptr<Player>& player) {
    const auto card = std::make_shared<Card>();
    if (player) card->m_player = player;
    card->m_template = &hero;
    card->ConfigId = card->Id = hero.Id;
    card->SetOwned(-1, 1, hero.DefaultClass);
    card->RefreshPropertyData();
    return card;
}

// Computes no properties. It has to come before PutOnRecords, which hands the local id on to the
// artifact.
void Card::SetOwned(int32_t localId, int32_t level, int32_t quality) {
    LocalId = localId;
    m_level = level;
    SetQuality(quality);
}

// Null when the message has no base info or names an unknown hero. Update does the rest, so a new
// card and a changed one are read the same way.
std::shared_ptr<Card> Card::Create(const Protocol::PlayerHeroInfoProto& proto, bool isOwn,
                                   const std::shared_ptr<Player>& player) {
    if (!proto.PropertyBaseInfo) return nullptr;
    const std::shared_ptr<Card> card = CreateFromTemplate(proto.PropertyBaseInfo->Id, player);
    if (card) card->Update(proto, isOwn);
    return card;
}

std::shared_ptr<Card> Card::CreateFromPlayerHeroInfoExtProto(const Protocol::SimpleHeroInfoProto& proto,
                                                             std::string_view masterId) {
    const std::shared_ptr<Card> card = CreateFromTemplate(proto.HeroId);
    if (!card) return nullptr;
    card->SetOwned(proto.HeroIndex, proto.Level, proto.Quality);
    // This message carries no skills, so they are worked out from the level.
    card->SetLevelAndRefreshSkills(proto.Level);
    card->Master = masterId;
    card->PutOnRecords(proto.Equips, proto.Artifact);
    card->RefreshPropertyData();
    return card;
}

std::shared_ptr<Card> Card::CreateFromPlayerHeroInfoExtProto(const Protocol::PlayerHeroInfoExtProto& proto) {
    if (!proto.PropertyBaseInfo) return nullptr;
    const auto& base = *proto.PropertyBaseInfo;
    const std::shared_ptr<Card> card = CreateFromTemplate(base.Id);
    if (!card) return nullptr;
    card->SetOwned(base.Index, base.Level, base.Quality);
    card->RefreshPropertyData();
    card->PutOnSkills(proto.Skills);
    std::vector<int32_t> equips;
    for (const Protocol::EquipmentItemProto& equip : proto.Equips)
        equips.push_back(equip.Id);
    // Only the ids of the equipment are used, and 0 means that no artifact is put on.
    card->PutOnRecords(equips, 0);
    return card;
}

std::shared_ptr<Card> Card::CreateFormHeroSummaryInfoProto(
    const Protocol::HeroSummaryInfoProto& proto, const std::vector<int32_t>& equips,
    const std::vector<Protocol::HeroSkillInfoProto>& skills) {
    const std::shared_ptr<Card> card = CreateFromTemplate(proto.HeroId);
    if (!card) return nullptr;
    card->SetOwned(proto.HeroIndex, proto.Level, proto.Quality);
    card->RefreshPropertyData();
    card->PutOnSkills(skills);
    card->PutOnRecords(equips, proto.Artifact);
    return card;
}

void Card::PutOnSkills(const std::vector<Protocol::HeroSkillInfoProto>& skills) {
    for (const Protocol::HeroSkillInfoProto& skill : skills)
        PutOnSkill(skill, false);
}

// An unknown skill is logged and left out, and whatever the slot holds stays there.
void Card::PutOnSkill(const Protocol::HeroSkillInfoProto& entry, bool isUnlock) {
    const auto skill = std::make_shared<Skill>(entry.Id, entry.Level, isUnlock);
    if (!skill->Template()) return Log::Error(Format("skill template id=[{0}] is null", entry.Id));
    EquipSkill(skill);
}

// Builds new pieces from bare ids and leaves out equipment that can't be made. An artifact below 1
// means none.
void Card::PutOnRecords(const std::vector<int32_t>& equips, int32_t artifact) {
    for (const int32_t id : equips) {
        if (const std::shared_ptr<Equip> equip = Equip::Create(id)) EquipEquipment(equip);
    }
    if (artifact > 0) EquipArtifact(std::make_shared<Artifact>(artifact, LocalId));
}

// Brings the card in line with a full message: first takes off what the message no longer lists,
// then puts on what it does. With `isOwn` the card wears the player's own objects, so both see the
// same piece; otherwise it gets copies built from the message.
void Card::Update(const Protocol::PlayerHeroInfoProto& proto, bool isOwn) {
    if (!proto.PropertyBaseInfo) return;
    const auto& base = *proto.PropertyBaseInfo;
    // Level 0 is read as level 1.
    SetOwned(base.Index, base.Level == 0 ? 1 : base.Level, base.Quality);
    m_mindLinkLevel = base.MindlinkLevel;
    m_mindLinkQuality = base.MindlinkQuality;

    // Walks a copy, since UnEquipEquipment erases from the list itself.
    for (const std::shared_ptr<Equip>& worn : std::vector(m_equipList)) {
        const auto entry =
            std::ranges::find(proto.Equips, worn->LocalId, &Protocol::EquipmentItemProto::Index);
        if (entry == proto.Equips.end()) UnEquipEquipment(worn);
    }
    if (proto.Artifact < 1) UnEquipArtifact();

    const std::shared_ptr<Player> player = GetPlayer();
    for (const Protocol::EquipmentItemProto& entry : proto.Equips) {
        const std::shared_ptr<Equip> own = player ? player->GetEquipByLocalId(entry.Index) : nullptr;
        if (own && isOwn) {
            // A piece that is worn already is taken off and put on again by this call, so its
            // bonus still counts once.
            EquipEquipment(own);
        } else if (ConfigManager::Instance().FindEquipValueTemplate(entry.Id)) {
            EquipEquipment(std::make_shared<Equip>(entry));
        }
    }
    if (proto.Artifact > 0) {
        // The number is tried as a local id of the player's first. If such a piece exists its Id
        // is used, otherwise the number itself serves as the id.
        const std::shared_ptr<Artifact> own = player ? player->GetArtifactByLocalId(proto.Artifact) : nullptr;
        const int32_t id = own ? own->Id : proto.Artifact;
        EquipArtifact(own && isOwn ? own : std::make_shared<Artifact>(id, LocalId));
    }
    RefreshPropertyData();
    // The unlock is decided before PutOnSkill replaces the old skill. A skill held at level 0 that
    // arrives at level 1 counts as unlocked; one going from 1 to 2 doesn't, nor does one the card
    // didn't have.
    for (const Protocol::HeroSkillInfoProto& entry : proto.Skills)
        PutOnSkill(entry, entry.Level != 0 && GetUnlockSkill(entry));
}

// --- Levels and qualities.

std::string Card::Name() const {
    return m_template ? LanguageManager::GetText(m_template->NameText) : "";
}

// The level limit follows the quality. For a quality without a row the former limit stays.
void Card::SetQuality(int32_t quality) {
    if (m_quality == quality) return;
    m_quality = quality;
    if (const auto* const row = ConfigManager::Instance().FindHeroClassTemplate(quality)) {
        m_maxLevel = row->LevelLimit;
    }
}

int32_t Card::MaxLevel() const {
    // -1 means that no limit has been found yet, as when SetQuality returned early or had no row.
    // The lookup is then made here and its result kept.
    if (m_maxLevel == -1) {
        if (const auto* const row = ConfigManager::Instance().FindHeroClassTemplate(m_quality)) {
            m_maxLevel = row->LevelLimit;
        }
    }
    return m_maxLevel;
}

// Heroes of default class 1 or 2 never rise, those of 3 or 4 rise to 8, and the others to the
// highest quality in the config. A class 3 hero at quality 7 can still rise, at 8 no more.
bool Card::QualityIsMax() const {
    if (!m_template || m_template->DefaultClass <= 2) return true;
    const int32_t highest = m_template->DefaultClass <= 4 ? 8 : ConfigManager::Instance().HeroMaxQulity();
    return m_quality >= highest;
}

// Goes by the card's own quality, without the mind link that FindEffectiveClass takes into
// account. Without a row, 1 leaves a product unchanged.
float Card::GetHeroClassRate() const {
    const auto* const row = ConfigManager::Instance().FindHeroClassTemplate(m_quality);
    return row ? static_cast<float>(row->BaseHeroClassRate) : 1.0f;
}

// --- Equipment.

std::shared_ptr<Equip> Card::GetEquipBySlot(int32_t slot) const {
    const auto it = std::ranges::find(m_equipList, slot, &Equip::Slot);
    return it == m_equipList.end() ? nullptr : *it;
}

// Keeps at most one piece in a slot: the worn one goes first and takes its bonuses along. The
// owner is set after that, because taking off this very piece clears it. Listeners are told last,
// when the numbers are right.
void Card::EquipEquipment(const std::shared_ptr<Equip>& equip) {
    if (const std::shared_ptr<Equip> worn = GetEquipBySlot(equip->Slot())) UnEquipEquipment(worn);
    equip->Owner = weak_from_this();
    m_equipList.push_back(equip);
    for (const CardPropertyAttribute& bonus : equip->GetAttributes())
        AddPropertieValue(bonus);
    OnEquipEquiped.Raise(equip);
}

void Card::UnEquipEquipment(const std::shared_ptr<Equip>& equip) {
    const std::shared_ptr<Equip> removed = equip;  // the list may hold the caller's own reference
    // A piece that isn't worn here changes nothing: its bonuses would otherwise be subtracted
    // without having been added.
    if (std::erase(m_equipList, removed) == 0) return;
    // Another card may have put it on meanwhile.
    if (removed->Owner.lock().get() == this) removed->Owner.reset();
    // Subtracted even if the piece has another owner by now, since this card's sums still contain
    // it.
    for (const CardPropertyAttribute& bonus : removed->GetAttributes())
        SubPropertieValue(bonus);
    OnEquipRemoved.Raise(removed);
}

void Card::UnEquipAllEquipment() {
    // Walks a copy, since each call shortens the list.
    for (const std::shared_ptr<Equip>& equip : std::vector(m_equipList))
        UnEquipEquipment(equip);
}

// The old artifact goes first, so that only one bonus counts. The artifact must not be null, and
// the card must be held by a shared_ptr already, or shared_from_this throws.
void Card::EquipArtifact(const std::shared_ptr<Artifact>& artifact) {
    UnEquipArtifact();
    m_artifact = artifact;
    m_artifact->Equip(shared_from_this());
}

void Card::UnEquipArtifact() {
    const std::shared_ptr<Artifact> worn = std::exchange(m_artifact, nullptr);
    if (!worn) return;
    // While this card is still the owner, the artifact takes its bonus back and forgets the card
    // by itself.
    if (worn->OwenCard.lock().get() == this) return worn->UnEquip();
    // Another card has put it on meanwhile and keeps it.
    if (const auto bonus = worn->FirstProperty()) SubPropertieValue(*bonus);
}

void Card::UnEquipAll() {
    UnEquipAllEquipment();
    UnEquipArtifact();
}

// --- Skills.

std::shared_ptr<Skill> Card::GetSkill(int32_t slot) const {
    const auto it = std::ranges::find(m_skills, slot, &SkillMap::value_type::first);
    return it == m_skills.end() ? nullptr : it->second;
}

bool Card::EquipSkill(const std::shared_ptr<Skill>& skill) {
    return skill && EquipSkill(skill->Slot(), skill);
}

bool Card::EquipSkill(int32_t slot, const std::shared_ptr<Skill>& skill) {
    if (!skill) return false;
    const auto it = std::ranges::find(m_skills, slot, &SkillMap::value_type::first);
    if (it == m_skills.end()) {
        m_skills.emplace_back(slot, skill);
    } else {
        // The old skill's owner is cleared before the new one's is set. If both are the same
        // object, the other order would leave it without an owner.
        it->second->Owner.reset();
        it->second = skill;
    }
    skill->Owner = weak_from_this();
    return true;
}

// Counts, for each slot, the rows up to this level whose column for the hero's class names it.
// Slot 1 named twice gives its skill level 2; the finisher named twice gets 3, as it starts at 1.
// Slot 0 stays at 1. Properties aren't touched.
void Card::SetLevelAndRefreshSkills(int32_t level) {
    m_level = level;
    if (!m_template) return;

    const SlotColumn column = FindSlotColumn(m_template);
    // Attack and finisher begin at level 1, the others when the first upgrade names them.
    std::pair<int32_t, int32_t> levels[] = {{0, 1}, {1, 0}, {2, 0}, {3, 0}, {FINISHER_SLOT, 1}};
    for (const auto* const row : ConfigManager::Instance().GetHeroLevelTemplates(0, level)) {
        if (row->GreenSkillUpgrade + row->BlueSkillUpgrade + row->PurpleSkillUpgrade <= 0) continue;
        for (auto& [slot, count] : levels)
            count += column && slot != 0 && row->*column == slot;
    }
    for (const auto& entry : m_template->Skills) {
        for (const auto& [slot, count] : levels) {
            // The last digit of a skill's id is its slot: 4107 belongs to slot 7. A slot with
            // count 0 is left as it is.
            if (slot != entry.SkillId % 10 || count == 0) continue;
            EquipSkill(slot, std::make_shared<Skill>(entry.SkillId, count, false));
        }
    }
}

// The hero level at which this skill rises next, or 0 when no rise is left. With rises at 20 and
// 60, a skill of slot 1 at level 1 has used the first and gets 60. The finisher's first level is
// free, so at level 1 it gets 20.
int32_t Card::GetNextSkillLevelUnlock4CardLevel(const Skill& skill) const {
    const SlotColumn column = skill.Slot() == 0 ? nullptr : FindSlotColumn(m_template);
    std::vector<int32_t> steps;
    for (const auto* const row : ConfigManager::Instance().GetHeroLevelTemplates())
        if (column && row->*column == skill.Slot()) steps.push_back(row->Level);
    // The index below counts rises from the lowest level up, so the steps must be in ascending
    // order.
    std::ranges::sort(steps);
    // Not from the hero's level: whom nobody owns shows all his skills at level 1.
    const auto next = static_cast<size_t>(std::max(skill.Level() - (skill.Slot() == FINISHER_SLOT), 0));
    return next < steps.size() ? steps[next] : 0;
}

// The skill this entry unlocks: held at level 0 and now reported at 1. Null in other cases.
std::shared_ptr<Skill> Card::GetUnlockSkill(const Protocol::HeroSkillInfoProto& entry) const {
    if (entry.Level != 1) return nullptr;
    for (const auto& [slot, skill] : m_skills) {
        if (skill->Id == entry.Id && skill->Level() == 0) return skill;
    }
    return nullptr;
}

// --- Numbers.

PropertyItemModel& Card::TryGetProperty(PropertyType type) {
    const size_t place = PlaceOf(type);
    // Marks the property as present, even when only a bonus sets it. GetPropertieValue answers 0
    // for those not marked.
    m_hasProperty.set(place);
    return m_properties[place];
}

// Calling it with 1 and later with -1 for the same attribute cancels out. Percentages are summed
// apart from absolute amounts.
void Card::AddPropertie(const CardPropertyAttribute& attribute, int32_t sign) {
    PropertyItemModel& property = TryGetProperty(attribute.PropertyType);
    if (attribute.AddType == CardPropertyAttribute::AdditionType::Absolute) {
        property.AdditionValue += sign * attribute.Value;
    } else if (attribute.AddType == CardPropertyAttribute::AdditionType::Percent) {
        property.Multiplier += sign * attribute.Value;
    }
}

// The mind link can lift a hero above their own quality but not below it: quality 4 with a link of
// 6 counts as 6, and 6 with a link of 4 stays 6.
const Template::HeroClassTemplate* Card::FindEffectiveClass() const {
    return ConfigManager::Instance().FindHeroClassTemplate(std::max(m_quality, m_mindLinkQuality));
}

// The rows are looked up before anything is written, so a missing one leaves the old values whole.
void Card::RefreshPropertyData() {
    const auto* const heroClass = FindEffectiveClass();
    if (!heroClass) {
        const int32_t quality = std::max(m_quality, m_mindLinkQuality);
        return Log::Error(Format("FindHeroClassTemplate [{0}] is null", quality));
    }
    const auto* const growth = ConfigManager::Instance().FindHeroGrowthTemplate(ELevel());
    if (!growth) return Log::Error(Format("HeroGrowthTemplate [{0}] is null", ELevel()));
    if (!m_template) return;

    const Template::HeroTemplateX& hero = *m_template;
    const double rate = heroClass->BaseHeroClassRate;
    // Growth is rounded up before the class rate applies, and the product is rounded up again.
    // Base 100, growth 10.5 and level rate 3 give 100 + 32 = 132; a class rate of 1.5 makes it
    // 198. Magic defence takes the grown value without the class rate.
    const auto grown = [&](int32_t base, double growthRate) {
        return base + RoundUp(growthRate * growth->LevelRate);
    };
    const auto set = [this](PropertyType type, int32_t value) { TryGetProperty(type).BaseValue = value; };
    set(PropertyType::Hp, RoundUp(rate * grown(hero.BaseHP, hero.GrowthHP)));
    set(PropertyType::Attack, RoundUp(rate * grown(hero.BaseAttack, hero.GrowthAttack)));
    set(PropertyType::Defence, RoundUp(rate * grown(hero.BaseDefence, hero.GrowthDefence)));
    set(PropertyType::MagicDefence, grown(hero.BaseMagicDefence, hero.GrowthMagicDefence));
    set(PropertyType::CriticalRate, hero.CriticalRate);
    set(PropertyType::CriticalAnti, hero.CriticalDefence);
    set(PropertyType::CriticalMultiplier, hero.CriticalDamage);
    set(PropertyType::Dodge, hero.Dodge);
    set(PropertyType::Hit, hero.Hit);
    set(PropertyType::Block, hero.Block);
    set(PropertyType::Costs, hero.Cost);
    set(PropertyType::ReviveTime, hero.ReliveTime);
    set(PropertyType::Speed, hero.MoveSpeed);
}

int32_t Card::GetPropertieValue(PropertyType type, bool isOpenDebugLog) const {
    const size_t place = PlaceOf(type);
    if (!m_hasProperty.test(place)) return 0;
    const PropertyItemModel& property = m_properties[place];
    const int32_t value = property.Value();

    // Mate groups strengthen the player's own heroes; borrowed ones have a negative local id.
    const bool isTemplate = LocalId == -1 || LocalId == 0;
    const std::shared_ptr<Player> player = GetPlayer();
    // A positive local id counts as somebody else's only if a Master is set who isn't the card's
    // player.
    const bool isOthers = LocalId > 0 && !Master.empty() && player && Master != player->ID;
    if (isTemplate || isOthers || !m_template || !player) return value;
    const std::shared_ptr<MateGroupItemInfo> group =
        player->MateGroupInfo.GetMateGroupItemInfo(m_template->Id);
    if (!group || group->ActiveStep < 1) return value;

    const auto log = [&](std::string_view pattern, const auto&... args) {
        if (isOpenDebugLog) Log::Plain(Format(pattern, Id, Name(), args...));
    };
    log("card[{0}].name: {1}, groupInfo[{2}].ActiveStep: {3}", group->Id, group->ActiveStep);
    float bonus = 0;
    // Steps add up: with ActiveStep 2 the buffs of the first two count. The limit keeps the loop
    // inside the list when the step is higher than the list is long.
    const size_t steps = std::min(static_cast<size_t>(group->ActiveStep), group->Buffs.size());
    for (size_t step = 0; step < steps; ++step) {
        for (const MateGroupBuff& buff : group->Buffs[step].BuffGroup) {
            log("card[{0}].name: {1}, propertyType: {2}, buff[{3}], Type: {4}, Num: {5}", type, buff.Id,
                buff.Type, buff.Num);
            if (static_cast<PropertyType>(buff.Id) != type) continue;
            const float num = static_cast<float>(buff.Num);
            // Type 1 is a flat amount, type 2 ten-thousandths of the base value without equipment:
            // 500 on a base of 2000 adds 100.
            if (buff.Type == 1) bonus += num;
            if (buff.Type == 2) bonus += static_cast<float>(property.BaseValue) * num / 10000.0f;
        }
    }
    log("card[{0}].name: {1}, value: {2}, groupValue: {3}", value, bonus);
    // Fractions are dropped once, from the sum of all buffs, and not buff by buff.
    return value + static_cast<int32_t>(bonus);
}

// The hero's own power is the base: growth power 10, level rate 20 and default power 100 make 300,
// and a class rate of 2 with the factor 0.7 makes about 420. Equipment adds its own power;
// artifact and mate group add shares of the base and not of the running total, so they don't raise
// each other. 0 when a row or the template is missing.
int32_t Card::GetPowerValue() const {
    const auto* const growth = ConfigManager::Instance().FindHeroGrowthTemplate(ELevel());
    const auto* const heroClass = FindEffectiveClass();
    if (!growth || !heroClass || !m_template) return 0;

    const double hero = m_template->GrowthPower * growth->LevelRate + m_template->DefaultPower;
    const double base = heroClass->BaseHeroClassRate * hero * 0.7f;
    double total = base;
    for (const std::shared_ptr<Equip>& equip : m_equipList)
        total += equip->GetPower(heroClass);
    if (m_artifact && m_artifact->Template()) total += base * m_artifact->Template()->PowerRate;

    const auto* const global = ConfigManager::Global();
    if (global && global->BondPowerRate) {
        const auto& rates = *global->BondPowerRate;
        // The leading 0 lets the step serve as the index: step 1 reads Phase1. Steps outside 1 to
        // 3 add nothing and must not reach the array.
        const double byStep[] = {0, rates.Phase1, rates.Phase2, rates.Phase3};
        const std::shared_ptr<Player> player = GetPlayer();
        const int32_t step = player ? player->MateGroupInfo.GetActiveStep(m_template->Id) : 0;
        if (step >= 1 && step <= 3) total += base * byStep[step];
    }
    return static_cast<int32_t>(std::floor(total));
}

}  // namespace VelmorGames
