/*
 * Checks how bonds, equipment and artifacts on a card change the hero spawned from it. The tests
 * build a card, add to it and then spawn, often with a plain Bruna beside it as the yardstick, and
 * compare the properties of the two. The artifacts also need the battle's clock, so their test
 * runs five heroes at once and reads several effects after the same stretch of time.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorItem.h"
#include "battle/actors/ActorManager.h"
#include "session/model/Artifact.h"
#include "session/model/Card.h"
#include "session/model/Equip.h"
#include "session/model/Player.h"

// What a card brings along besides its skills: bonds, equipment and an artifact.
namespace VelmorGames {
namespace {

class GearTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . . x\n . . . . . . . .", {.m_cost = 20, .m_heroLevel = 1}};

    // Without a player the card belongs to nobody, and so no bonds apply to it.
    std::shared_ptr<Card> CardOf(const char* name, const std::shared_ptr<Player>& player = nullptr) {
        const auto card = Card::CreateFromTemplate(BattleLab::IdOf(name), player);
        card->SetLevelAndRefreshSkills(1);
        return card;
    }
    // Takes the card as it is at that moment, so whatever it should bring along has to be on it
    // before this call.
    Hero& Spawn(const std::shared_ptr<Card>& card) {
        return *m_lab.m_player.GetHeroSpawner()->SpawnHero(card, ActorRace::Red, {});
    }
    static int Of(const Hero& hero, PropertyType type) {
        return hero.GetActorProperty()->GetFinalProperty(type);
    }
};

TEST_F(GearTest, BondsStrengthenThePlayersOwnHeroesAlone) {
    const auto player = std::make_shared<Player>();
    const auto group = std::make_shared<MateGroupItemInfo>();
    group->Heroes = {{.HeroId = BattleLab::IdOf("Bruna")}};
    // Two of the three steps are active, so the 7 of the third must not show up in the attack.
    group->ActiveStep = 2;
    group->Buffs = {{{{.Id = 2, .Type = 1, .Num = 100}}},
                    {{{.Id = 2, .Type = 2, .Num = 10000}}},
                    {{{.Id = 2, .Type = 1, .Num = 7}}}};
    player->MateGroupInfo.List = {group};

    const int usual = Of(Spawn(CardOf("Bruna")), PropertyType::Attack);
    // The second step's 10000 is a whole, so it doubles the usual attack, and the flat 100 comes
    // on top unscaled: 300 would give 700, not 800.
    EXPECT_EQ(Of(Spawn(CardOf("Bruna", player)), PropertyType::Attack), 2 * usual + 100);
    const auto lent = CardOf("Bruna", player);
    // A card with a master is a borrowed one. It gets no bonds, even though the player has them.
    lent->Master = "somebody";
    EXPECT_EQ(Of(Spawn(lent), PropertyType::Attack), usual);
}

TEST_F(GearTest, EquipmentCountsUntilItComesOff) {
    const auto card = CardOf("Bruna");
    // Spawned before the card gets its equipment, so it keeps the plain values to compare with.
    const Hero& bare = Spawn(card);
    card->EquipEquipment(Equip::Create(310101));  // 2.8 % attack
    card->EquipEquipment(Equip::Create(310103));  // 4.8 % life
    // Held here so that the piece outlives the hero and can be asked about its listeners
    // afterwards.
    const std::shared_ptr<Equip> boots = card->Equipments()[1];
    Hero& bruna = Spawn(card);
    EXPECT_NEAR(Of(bruna, PropertyType::Attack), 1.028 * Of(bare, PropertyType::Attack), 1);
    // The piece raises the current life along with the maximum, so a new hero still starts unhurt.
    for (const PropertyType type : {PropertyType::MaxHp, PropertyType::Hp}) {
        EXPECT_NEAR(Of(bruna, type), 1.048 * Of(bare, type), 1);
    }
    EXPECT_TRUE(bruna.GetActionItem()->RemoveEquipment(0));
    // The slot is empty by now. A second removal must say so and not take the bonus off twice.
    EXPECT_FALSE(bruna.GetActionItem()->RemoveEquipment(0));
    EXPECT_EQ(Of(bruna, PropertyType::Attack), Of(bare, PropertyType::Attack));

    EXPECT_TRUE(boots->OnEnchantLevelChanged.HasListeners());
    m_lab.m_player.GetActorManager()->DeleteActor(&bruna, true);
    // Lets the deletion finish. A listener left on the piece would point to a hero that no longer
    // exists.
    m_lab.Run(0.1f);
    EXPECT_FALSE(boots->OnEnchantLevelChanged.HasListeners())
        << "the battle is over for her, the piece stays";
}

// Each artifact at its first star.
TEST_F(GearTest, ArtifactsWorkOnTheirClocks) {
    constexpr int SHIELD = 412007;
    const auto wear = [&](int artifact) -> Hero& {
        const auto card = CardOf("Bruna");
        card->EquipArtifact(Artifact::Create(artifact));
        return Spawn(card);
    };
    Hero& drummer = wear(700101);   // attack, every five seconds on the field
    Hero& shielded = wear(700201);  // a shield, at half of its health
    Hero& singer = wear(700301);    // energy, every three seconds
    Hero& drinker = wear(700401);   // life, every second
    wear(700501);                   // strength for deployments, every quarter of a minute
    const auto strike = [](Hero& hero, int percent) {
        // Multiplies before it divides, as whole numbers would otherwise turn percent / 100 into
        // 0.
        const int value = percent * hero.GetActorProperty()->GetFinalMaxHp() / 100;
        hero.Hurt({.DamageResult = DamageResult::Normal, .Value = static_cast<float>(value)}, {});
    };
    m_lab.Begin();
    const int attack = Of(drummer, PropertyType::Attack);
    m_lab.Run(6);
    // Six seconds are more than one turn of the drummer's clock, so this shows that it waits for
    // the deployment.
    EXPECT_EQ(Of(drummer, PropertyType::Attack), attack) << "not on the field yet";
    m_lab.Place(&drummer, {1, 0});
    // Just beyond the half second of deployment, so that the drummer is in combat when the
    // measuring starts.
    m_lab.Run(0.6f);
    strike(drinker, 50);
    singer.GetActorProperty()->SetFinalEP(0);
    const int life = Of(drinker, PropertyType::Hp);
    m_lab.m_player.AddCost(-15);
    const float cost = m_lab.m_player.TotalCost();
    m_lab.Run(15);
    EXPECT_EQ(Of(drummer, PropertyType::Attack), attack + 4 * 6);
    // Five turns of three seconds at 1000 each. The singer and the drinker were never placed, so
    // unlike the drummer's their clocks run off the field too.
    EXPECT_EQ(singer.GetActorProperty()->GetFinalEP(), 5000);
    EXPECT_EQ(Of(drinker, PropertyType::Hp), life + 15 * 20);
    // The quarter of a minute brings one extra point on top of the fifteen that come by
    // themselves.
    EXPECT_NEAR(m_lab.m_player.TotalCost() - cost, 15 + 1, 0.1f) << "one comes each second anyway";

    strike(shielded, 49);
    EXPECT_FALSE(shielded.HasStatus(SHIELD));
    // Brings the loss to 50 percent in all, where 49 was not yet enough.
    strike(shielded, 1);
    EXPECT_TRUE(shielded.HasStatus(SHIELD));
    // Removed by hand, so that a shield seen later can only be a new one.
    shielded.StopStatusByConfigId(SHIELD);
    m_lab.Run(50);
    strike(shielded, 1);
    EXPECT_FALSE(shielded.HasStatus(SHIELD)) << "not so soon again";
    // About 101 s after the first shield the wait is over, while 50 s were too few.
    m_lab.Run(51);
    strike(shielded, 1);
    EXPECT_TRUE(shielded.HasStatus(SHIELD));
}

}  // namespace
}  // namespace VelmorGames
