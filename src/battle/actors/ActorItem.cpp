/*
 * Turns what a card wears into changes of the actor's numbers and abilities. OnEquipChanged walks
 * the card's slots, and each piece goes through ChangeActorProperty with scale 1; RemoveEquipment
 * sends it through again with -1. A relic brings skills besides its numbers. ActorFetter works
 * apart from this: it collects the bonuses of the player's mate groups and hands them to the actor
 * as modifiers.
 */
#include "battle/actors/ActorItem.h"

#include "battle/BattleNumbers.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/Actor.h"
#include "battle/behaviours/Hero.h"
#include "battle/behaviours/Model.h"
#include "config/ConfigManager.h"
#include "session/model/Card.h"
#include "session/model/Player.h"

namespace VelmorGames {

std::shared_ptr<Card> ActorItem::GetCard() const {
    if (const auto* hero = dynamic_cast<const Hero*>(m_master)) return hero->GetSpawnInfo();
    if (const auto* model = dynamic_cast<const Model*>(m_master)) return model->GetSpawnInfo();
    return nullptr;
}

void ActorItem::OnEquipChanged() {
    const std::shared_ptr<Card> card = GetCard();
    if (!card) return;
    for (int i = 0; i < static_cast<int>(card->Equipments().size()); ++i)
        AddEquipment(i, 0, card);
    AddRelic(card->GetArtifact());
}

// Remembers the card's piece in m_equipList, from where RemoveEquipment takes it back. The bonus
// of a piece already in the slot stays in the numbers, so that piece has to be removed first.
std::shared_ptr<Equip> ActorItem::AddEquipment(int index, int /*equipId*/,
                                               const std::shared_ptr<Card>& card) {
    if (!card || index < 0 || index >= HERO_EQUIP_COUNT) return nullptr;
    const auto place = static_cast<size_t>(index);
    if (place >= card->Equipments().size() || !card->Equipments()[place]) return nullptr;
    const std::shared_ptr<Equip>& equip = card->Equipments()[place];
    // One listener for each slot: the former one ends before the new piece is followed.
    m_levels[place].End();
    m_levels[place] = equip->OnEnchantLevelChanged.Subscribe(
        [this](const std::shared_ptr<Equip>& changed, int32_t before, int32_t after) {
            OnEnchantLevelChanged(changed, before, after);
        });
    m_levels[place].EndWith(Disposer());
    m_equipList[place] = equip;
    ChangeActorProperty(*equip, 1);
    return equip;
}

std::shared_ptr<Equip> ActorItem::AddEquipment(int /*index*/, int equipId) {
    const std::shared_ptr<Card> card = GetCard();
    const std::shared_ptr<Player> player = card ? card->GetPlayer() : nullptr;
    const std::shared_ptr<Equip> equip = player ? player->GetEquipByLocalId(equipId) : nullptr;
    if (equip) equip->EquipTo(card);
    return equip;
}

bool ActorItem::RemoveEquipment(int index) {
    const std::shared_ptr<Card> card = GetCard();
    if (!card || index < 0 || index >= HERO_EQUIP_COUNT) return false;
    const auto place = static_cast<size_t>(index);
    if (!m_equipList[place] || place >= card->Equipments().size()) return false;
    m_levels[place].End();
    // Held here because the slot is emptied before the attributes are read once more.
    const std::shared_ptr<Equip> equip = std::move(m_equipList[place]);
    m_equipList[place] = nullptr;
    ChangeActorProperty(*equip, -1);
    return true;
}

void ActorItem::ChangeProperty(PropertyType type, bool isShare, int value) {
    ActorProperty* const numbers = m_master->GetActorProperty();
    if (!numbers) return;
    // Hp takes both entries, MaxHp first; other types skip the first entry. An absolute 100 on Hp
    // raises MaxHp by 100 and then Hp by 100.
    const PropertyType changed[] = {PropertyType::MaxHp, type};
    for (const PropertyType one : std::span(changed).subspan(type == PropertyType::Hp ? 0 : 1)) {
        if (isShare) {
            numbers->ChangeBaseFactor(one, static_cast<float>(value) * SHARE);
        } else {
            numbers->ChangeBaseExtra(one, value);
        }
    }
}

void ActorItem::ChangeActorProperty(const Equip& equip, int scale) {
    for (const CardPropertyAttribute& attribute : equip.GetAttributes()) {
        // With scale -1 a value of 30 goes in as -30 and cancels what was added. Whatever isn't
        // Absolute counts as a share.
        ChangeProperty(attribute.PropertyType,
                       attribute.AddType != CardPropertyAttribute::AdditionType::Absolute,
                       scale * attribute.Value);
    }
}

// Effects without a record are passed over, and the others all go to the Relic ability.
// RemoveEquipment doesn't touch what is added here.
void ActorItem::AddRelic(const std::shared_ptr<Artifact>& artifact) {
    const Template::ArtifactTemplate* const record = artifact ? artifact->Template() : nullptr;
    if (!record) return;
    if (ActorAbility* const abilities = m_master->GetActorAbility()) {
        for (const int32_t id : record->Effectss) {
            const auto* effect = ConfigManager::Instance().FindArtifactEffectTemplate(id);
            if (effect)
                abilities->AddSkill(static_cast<int>(AbilityIndex::Relic), effect->Param1, effect->Param2);
        }
    }
    for (const auto& attribute : record->Attributes) {
        ChangeProperty(static_cast<PropertyType>(attribute.Id), attribute.Type == 2, attribute.Num);
    }
}

void ActorFetter::InitMateGroup(const Card& card) {
    const std::shared_ptr<Player> player = card.GetPlayer();
    if (!player || !card.Master.empty()) return;  // an opponent's heroes don't profit from the player's bonds
    std::vector<PropertyModifier> modifiers;
    for (const auto& group : player->MateGroupInfo.List) {
        if (!group || !group->ContainsHero(m_master->GetConfigId())) continue;
        // Steps add up: ActiveStep 2 brings the first two entries of Buffs. A negative step counts
        // as 0, since the cast would otherwise make it huge and let in the whole list.
        const size_t steps =
            std::min(group->Buffs.size(), static_cast<size_t>(std::max(group->ActiveStep, 0)));
        for (size_t i = 0; i < steps; ++i) {
            for (const MateGroupBuff& buff : group->Buffs[i].BuffGroup) {
                modifiers.push_back({static_cast<PropertyType>(buff.Id), buff.Type, buff.Num});
            }
        }
    }
    m_master->AddModifiers(modifiers);
}

}  // namespace VelmorGames
