#pragma once

#include <algorithm>
#include <array>
#include <bitset>
#include <functional>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "config/Templates.h"
#include "platform/rx/Signal.h"
#include "session/model/Artifact.h"
#include "session/model/CardProperty.h"
#include "session/model/Equip.h"
#include "session/model/Item.h"
#include "session/model/Skill.h"

namespace VelmorGames {

class Player;

// One hero: template, level, quality, skills, equipment, and the numbers that follow from them.
//
// The player's own cards stand in Me's list and are replaced by replies: what must survive a request is the
// local id. Other players' heroes are made by the factories below. Always held by std::shared_ptr.
class Card : public Item, public std::enable_shared_from_this<Card> {
public:
    static constexpr int CARD_EQUIP_COUNT = 4;
    using SkillMap = std::vector<std::pair<int32_t, std::shared_ptr<Skill>>>;

    Card();
    explicit Card(const Template::HeroTemplateX& hero);
    // How the card would be with this quality (below 1: its own): with clones of what it wears.
    static std::shared_ptr<Card> CreatePreview(const Card& card, int32_t quality);

    // --- All of these are null when the hero is unknown.
    // `player` is the one whose bonds and gear count for it. Where none is named it is who is logged in, also for
    // other players' heroes; without anybody there are no bonds and no gear.
    // At level 1, owned by nobody.
    static std::shared_ptr<Card> CreateFromTemplate(int32_t configId,
                                                    const std::shared_ptr<Player>& player = nullptr);
    static std::shared_ptr<Card> CreateFromTemplate(const Template::HeroTemplateX& hero,
                                                    const std::shared_ptr<Player>& player = nullptr);
    // One of the player's own. Puts on what he has of its equipment.
    static std::shared_ptr<Card> CreateFromHeroPropertyInfoProto(
        const Protocol::PlayerHeroInfoProto& proto, const std::shared_ptr<Player>& player = nullptr) {
        return Create(proto, true, player);
    }
    // The same, only to be shown: it wears copies, because the player's own pieces know who wears them.
    static std::shared_ptr<Card> CreateForDisplay(const Protocol::PlayerHeroInfoProto& proto) {
        return Create(proto, false, nullptr);
    }
    // Other players' heroes, as arena, friends, lineups and lending tell of them.
    static std::shared_ptr<Card> CreateFromPlayerHeroInfoExtProto(const Protocol::SimpleHeroInfoProto& proto,
                                                                  std::string_view masterId);
    static std::shared_ptr<Card> CreateFromPlayerHeroInfoExtProto(
        const Protocol::PlayerHeroInfoExtProto& proto);
    static std::shared_ptr<Card> CreateFormHeroSummaryInfoProto(
        const Protocol::HeroSummaryInfoProto& proto, const std::vector<int32_t>& equips = {},
        const std::vector<Protocol::HeroSkillInfoProto>& skills = {});

    // The server's new state of this hero.
    void UpdateCardData(const Protocol::PlayerHeroInfoProto& proto) { Update(proto, true); }

    // Null without one.
    std::shared_ptr<Player> GetPlayer() const { return m_player.lock(); }
    std::string Name() const override;
    // Null only for one made with the plain constructor.
    const Template::HeroTemplateX* Template() const { return m_template; }
    void SetTemplate(const Template::HeroTemplateX* hero) { m_template = hero; }
    int32_t Profession() const { return m_template ? m_template->Profession : 0; }

    // --- Levels and qualities; -1 until set. The mind link lends higher ones than the hero's own.
    int32_t Level() const { return m_level; }
    void SetLevel(int32_t level) { m_level = level; }
    int32_t MindLinkLevel() const { return m_mindLinkLevel; }
    void SetMindLinkLevel(int32_t level) { m_mindLinkLevel = level; }
    int32_t ELevel() const { return std::max(m_level, m_mindLinkLevel); }
    int32_t Quality() const { return m_quality; }
    void SetQuality(int32_t quality);
    int32_t MindLinkQuality() const { return m_mindLinkQuality; }
    void SetMindLinkQuality(int32_t quality) { m_mindLinkQuality = quality; }
    // As far as its quality lets it rise; -1 when that is unknown.
    int32_t MaxLevel() const;
    bool IsHighQualityHero() const { return m_quality > 7; }
    bool IsHighOrderHero() const { return m_template && m_template->Elemental > 3; }
    bool QualityIsMax() const;
    float GetHeroClassRate() const;

    // --- Equipment: one piece for each slot.
    const std::vector<std::shared_ptr<Equip>>& Equipments() const { return m_equipList; }
    std::shared_ptr<Equip> GetEquipBySlot(int32_t slot) const;
    // The piece of the same slot comes off first. The piece is not taken from another card: Equip::EquipTo
    // does that.
    void EquipEquipment(const std::shared_ptr<Equip>& equip);
    void UnEquipEquipment(const std::shared_ptr<Equip>& equip);
    void UnEquipAllEquipment();
    using ON_CARD_EQUIP_CHANGE =
        std::function<void(const std::shared_ptr<Equip>& equiped, const std::shared_ptr<Equip>& removed)>;
    platform::Signal<const std::shared_ptr<Equip>&> OnEquipEquiped;
    platform::Signal<const std::shared_ptr<Equip>&> OnEquipRemoved;

    std::shared_ptr<Artifact> GetArtifact() const { return m_artifact; }
    void EquipArtifact(const std::shared_ptr<Artifact>& artifact);
    void UnEquipArtifact();
    // The player has this card no longer: what it wears is free for others.
    void UnEquipAll();

    // --- Skills by slot, in the order in which they came.
    const SkillMap& SkillArray() const { return m_skills; }
    std::shared_ptr<Skill> GetSkill(int32_t slot) const;
    // False for no skill.
    bool EquipSkill(const std::shared_ptr<Skill>& skill);
    bool EquipSkill(int32_t slot, const std::shared_ptr<Skill>& skill);
    // Also gives it the skills that a hero of this level has.
    void SetLevelAndRefreshSkills(int32_t level);
    // The next hero level that raises this skill; 0 when none does.
    int32_t GetNextSkillLevelUnlock4CardLevel(const Skill& skill) const;
    // The card's locked skill that this entry unlocks, or null.
    std::shared_ptr<Skill> GetUnlockSkill(const Protocol::HeroSkillInfoProto& entry) const;

    // --- Numbers.
    // Made when it is missing.
    PropertyItemModel& TryGetProperty(PropertyType type);
    void AddPropertieValue(const CardPropertyAttribute& attribute) { AddPropertie(attribute, 1); }
    void SubPropertieValue(const CardPropertyAttribute& attribute) { AddPropertie(attribute, -1); }
    // Works the base values out again; bonuses stay.
    void RefreshPropertyData();
    // With what the player's mate groups add for an own hero.
    int32_t GetPropertieValue(PropertyType type, bool isOpenDebugLog = false) const;
    int32_t GetPowerValue() const;

    // The same hero at the same level.
    bool Equals(const Card* other) const {
        return other && LocalId == other->LocalId && m_level == other->m_level;
    }

    std::string Master;          // whose hero it is; empty for the player's own
    std::string FriendPlayerId;  // the friend who lends it

private:
    static std::shared_ptr<Card> Create(const Protocol::PlayerHeroInfoProto& proto, bool isOwn,
                                        const std::shared_ptr<Player>& player);
    void SetOwned(int32_t localId, int32_t level, int32_t quality);
    void Update(const Protocol::PlayerHeroInfoProto& proto, bool isOwn);
    // Nothing for an unknown skill.
    void PutOnSkill(const Protocol::HeroSkillInfoProto& entry, bool isUnlock);
    // What other players' heroes have on, by its records.
    void PutOnSkills(const std::vector<Protocol::HeroSkillInfoProto>& skills);
    void PutOnRecords(const std::vector<int32_t>& equips, int32_t artifact);
    void AddPropertie(const CardPropertyAttribute& attribute, int32_t sign);
    const Template::HeroClassTemplate* FindEffectiveClass() const;
    // Unknown and whatever isn't a property share the first place.
    static size_t PlaceOf(PropertyType type) {
        const auto place = static_cast<size_t>(static_cast<int32_t>(type) + 1);
        return place < PROPERTY_PLACES ? place : 0;
    }

    static constexpr size_t PROPERTY_PLACES = static_cast<size_t>(PropertyType::Costs) + 2;

    std::weak_ptr<Player> m_player;
    const Template::HeroTemplateX* m_template = nullptr;
    SkillMap m_skills;
    std::vector<std::shared_ptr<Equip>> m_equipList;
    std::shared_ptr<Artifact> m_artifact;
    int32_t m_level = -1;
    int32_t m_quality = -1;
    mutable int32_t m_maxLevel = -1;
    int32_t m_mindLinkLevel = -1;
    int32_t m_mindLinkQuality = -1;
    std::array<PropertyItemModel, PROPERTY_PLACES> m_properties{};
    std::bitset<PROPERTY_PLACES> m_hasProperty;
};

}  // namespace VelmorGames
