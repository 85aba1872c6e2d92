/*
 * Works out by hand what a hero card should be worth and compares it with what the card reports:
 * its properties, power and skills, with and without gear. The tests make a card through one of
 * several factory functions, change its level, quality or gear, and ask for the value again. Bonds
 * come from shared state, since the tests write mate groups into the logged-in player, while the
 * last test hands over a player of its own. Tables that a test brings along are loaded before the
 * cards or goods that read them are made. Goods, which show heroes and equipment as rewards, are
 * covered too.
 */
#include <gmock/gmock.h>

#include "ModelTest.h"
#include "session/model/Goods.h"

namespace VelmorGames {
namespace {

using platform::Subscription;
using testing::ElementsAre;
using ItemType = Protocol::ItemChangeProto::ItemType;

class Cards : public ModelTest {};

TEST_F(Cards, GrowByLevelAndQuality) {
    struct Case {
        const char* m_what;
        int32_t m_level, m_quality, m_linkLevel, m_linkQuality;
        PropertyType m_type;
        int32_t m_expected;
    };
    // Rows two and three swap the card's own level and quality with those of the mind link and
    // expect the same 2565, so the higher side counts, whichever it is. A property that the hero
    // lacks gives 0 and no failure.
    const Case cases[] = {
        {"each step rounds up", 11, 5, 0, 0, PropertyType::Hp, 1636},
        {"the mind link lends level and quality", 11, 5, 60, 7, PropertyType::Hp, 2565},
        {"its own are higher", 60, 7, 11, 5, PropertyType::Hp, 2565},
        {"no quality in magic defence", 11, 5, 0, 0, PropertyType::MagicDefence, 41},
        {"not the attack interval", 11, 5, 0, 0, PropertyType::CriticalRate, 25},
        {"never had", 11, 5, 0, 0, PropertyType::DrainRate, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Protocol::PlayerHeroInfoProto proto = Hero(3);
        proto.PropertyBaseInfo->Level = c.m_level;
        proto.PropertyBaseInfo->Quality = c.m_quality;
        proto.PropertyBaseInfo->MindlinkLevel = c.m_linkLevel;
        proto.PropertyBaseInfo->MindlinkQuality = c.m_linkQuality;
        EXPECT_EQ(Card::CreateFromHeroPropertyInfoProto(proto)->GetPropertieValue(c.m_type), c.m_expected);
    }
}

TEST_F(Cards, HavePower) {
    // The row for level 9 stands before the one for level 5, yet the sword's share below is
    // reckoned from level 5. A lookup that simply took the first row would be noticed here.
    Load<Template::HeroLevelTemplate>("HeroLevelsConfig",
                                      {{.Level = 9, .Equipment = {{.ClassId = 1, .Star = 1}}},
                                       {.Level = 5, .Equipment = {{.ClassId = 1, .Star = 1}}}});
    Config().LoadAsset("GlobalConfig",
                       Codec::Encode(Template::GlobalConfigTemplate{
                           .BondPowerRate = {{.Phase1 = 0.1, .Phase2 = 0.2, .Phase3 = 0.3}}}));
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(101);
    card->SetQuality(7);
    EXPECT_EQ(card->GetPowerValue(), 524);  // 1.5 * (20 * 10 + 300) * 0.7

    // 7.5 % of the power of a level-5 hero.
    const std::shared_ptr<Equip> sword = Equip::Create(SWORD);
    // The power of a piece is a share of its wearer's, so without a wearer it is 0.
    EXPECT_EQ(sword->GetPower(), 0);
    sword->EquipTo(card);
    // 1.5 * (20 * 10 + 300) is 750, and 7.5 % of that is 56.25. The factor 0.7 of the hero's own
    // power doesn't enter here.
    EXPECT_NEAR(sword->GetPower(), 56.25, 0.001);
    // Fractions are carried through the sum and cut off at the end: about 525 + 56.25 = 581.25
    // gives 581. Cutting both parts first would give 580.
    EXPECT_EQ(card->GetPowerValue(), 581);

    card->EquipArtifact(std::make_shared<Artifact>(RING, 1));
    // Half of about 525 is 262.5, and 581.25 + 262.5 = 843.75 is cut to 843. The sword's share
    // isn't part of what is halved.
    EXPECT_EQ(card->GetPowerValue(), 843);  // half of the hero's own

    const auto group = std::make_shared<MateGroupItemInfo>();
    group->Heroes.push_back({.HeroId = 101});
    // Step 2 picks Phase2 alone: 20 % of about 525 is 105, and 843.75 + 105 = 948.75 gives 948.
    // Adding Phase1 to it would give 1001.
    group->ActiveStep = 2;
    Me::Instance()->MateGroupInfo.List.push_back(group);
    EXPECT_EQ(card->GetPowerValue(), 948);
}

TEST_F(Cards, PutOnAndTakeOff) {
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(101);
    // A card fresh from this template has an attack of 1200, as NeedNobodyWhoIsLoggedIn shows.
    // Quality 1 brings it down to the 1000 from which the sums below start.
    card->SetQuality(1);
    card->RefreshPropertyData();
    // The handlers below write into this list by reference, so it is declared before the
    // subscriptions and outlives them.
    std::vector<std::string> events;
    const Subscription on = card->OnEquipEquiped.Subscribe(
        [&](const auto& equip) { events.push_back("on " + std::to_string(equip->Id)); });
    const Subscription off = card->OnEquipRemoved.Subscribe(
        [&](const auto& equip) { events.push_back("off " + std::to_string(equip->Id)); });
    const auto attack = [&] { return card->GetPropertieValue(PropertyType::Attack); };

    const std::shared_ptr<Equip> sword = Equip::Create(SWORD);
    card->EquipEquipment(sword);
    card->EquipArtifact(std::make_shared<Artifact>(RING, 1));
    // The percentage is taken of the base alone: 1000 + 100 + 120. Taken after the ring it would
    // give 1232.
    EXPECT_EQ(attack(), 1220);  // 10 % and 120

    // One piece for each slot.
    card->EquipEquipment(Equip::Create(SWORD_2));
    // The second sword gives 20 %, so 1000 + 200 + 120. If the first one had stayed on, the result
    // would be 1420.
    EXPECT_EQ(attack(), 1320);
    EXPECT_EQ(sword->Owner.lock(), nullptr);

    // To somebody else, who keeps it when the first one lets everything go.
    const std::shared_ptr<Card> other = Card::CreateFromTemplate(102);
    // EquipTo also takes the piece off its present wearer, who falls back to 1000 + 120 without a
    // call of its own.
    card->GetEquipBySlot(1)->EquipTo(other);
    EXPECT_EQ(attack(), 1120);
    EXPECT_EQ(other->GetPropertieValue(PropertyType::Attack), 600);
    // The slot is empty by now, so this sends no second "off 310121" and leaves the sword on its
    // new wearer.
    card->UnEquipAllEquipment();
    card->UnEquipArtifact();
    EXPECT_EQ(attack(), 1000);
    EXPECT_EQ(other->GetPropertieValue(PropertyType::Attack), 600);
    // In a swap the old piece is told off before the new one is told on. The ring uses neither of
    // these signals.
    EXPECT_THAT(events, ElementsAre("on 310111", "off 310111", "on 310121", "off 310121"));
}

TEST_F(Cards, OfTheirOwnersMateGroups) {
    const auto group = std::make_shared<MateGroupItemInfo>();
    group->Heroes.push_back({.HeroId = 101});
    group->ActiveStep = 2;
    // Step 2 switches on the first two entries: 500 of type 2 is 5 %, so 50 of 1000, and the flat
    // 30 makes 1080. The 999 belongs to another property, and the 9999 waits for step three.
    group->Buffs = {{{{ATTACK, 2, 500}}}, {{{ATTACK, 1, 30}, {1, 1, 999}}}, {{{ATTACK, 1, 9999}}}};
    Me::Instance()->MateGroupInfo.List.push_back(group);
    Me::Instance()->ID = "me";

    struct Case {
        const char* m_what;
        int32_t m_localId;
        const char* m_master;
        int32_t m_expected;
    };
    // An empty Master and the player's own ID both mean the player's bonds. Local id -1 gets none
    // even with an empty Master, while -10 gets them although Master names a friend.
    const Case cases[] = {
        {"own", 1, "", 1080},
        {"own by name", 1, "me", 1080},
        {"another player's", 1, "friend", 1000},
        {"template", -1, "", 1000},
        {"borrowed", -10, "friend", 1080},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const std::shared_ptr<Card> card = Card::CreateFromHeroPropertyInfoProto(Hero(c.m_localId));
        // Master is set once the card exists, so the bonds have to follow it when the value is
        // asked for, not when the card is made.
        card->Master = c.m_master;
        EXPECT_EQ(card->GetPropertieValue(PropertyType::Attack), c.m_expected);
    }
}

TEST_F(Cards, LearnSkillsAsTheyRise) {
    // The skills sit in slots 0, 1 and 7. The number in an upgrade column of the level table is
    // the slot that gains a level there.
    Load<Template::SkillTemplate>(
        "SkillsConfig",
        {{.Id = 1010, .AbilityIndex = 0}, {.Id = 1011, .AbilityIndex = 1}, {.Id = 1017, .AbilityIndex = 7}});
    // Level 15 is for green heroes alone.
    Load<Template::HeroLevelTemplate>("HeroLevelsConfig", {{.Level = 10, .PurpleSkillUpgrade = 1},
                                                           {.Level = 15, .GreenSkillUpgrade = 1},
                                                           {.Level = 20, .PurpleSkillUpgrade = 7},
                                                           {.Level = 30, .PurpleSkillUpgrade = 1}});
    const auto levelsAt = [](int32_t level) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(101);
        card->SetLevelAndRefreshSkills(level);
        std::vector<std::pair<int32_t, int32_t>> levels;
        for (const auto& [slot, skill] : card->SkillArray())
            levels.emplace_back(slot, skill->Level());
        return levels;
    };
    // Slots 0 and 7 start at level 1, while slot 1 is missing until the row for level 10 unlocks
    // it.
    EXPECT_THAT(levelsAt(1), ElementsAre(std::pair(0, 1), std::pair(7, 1)));
    // Slot 1 is still at level 1, because the row for level 15 doesn't count for this hero. Slot 7
    // has had its upgrade at 20.
    EXPECT_THAT(levelsAt(20), ElementsAre(std::pair(0, 1), std::pair(1, 1), std::pair(7, 2)));

    const std::shared_ptr<Card> card = Card::CreateFromTemplate(101);
    // The skill's level tells how many upgrades of its slot are behind it: in slot 1, level 0
    // leads to the first row, 10, and level 1 to the second, 30. Slot 7 starts at level 1, so
    // there level 1 still leads to its first row, 20.
    EXPECT_EQ(card->GetNextSkillLevelUnlock4CardLevel(Skill(1011, 0, false)), 10);
    EXPECT_EQ(card->GetNextSkillLevelUnlock4CardLevel(Skill(1011, 1, false)), 30);
    EXPECT_EQ(card->GetNextSkillLevelUnlock4CardLevel(Skill(1017, 1, false)), 20);
    card->SetLevel(10);

    // A locked skill that the server raises to level 1 has just been unlocked; an unknown one is left out.
    Protocol::PlayerHeroInfoProto proto = Hero(1);
    proto.Skills = {{.Id = 1011, .Level = 0}, {.Id = 5, .Level = 1}};
    card->UpdateCardData(proto);
    EXPECT_EQ(card->GetSkill(1)->state, Skill::State::kLock);
    proto.Skills[0].Level = 1;
    card->UpdateCardData(proto);
    EXPECT_EQ(card->GetSkill(1)->state, Skill::State::kUnLock);
    // The server's list replaces the skills the card had, so 1011 is left alone in it.
    EXPECT_EQ(card->SkillArray().size(), 1u);
    const std::shared_ptr<Card> friends = Card::CreateFormHeroSummaryInfoProto(
        {.HeroId = 101, .Quality = 1}, {}, {{.Id = 1010, .Level = 1}, {.Id = 5, .Level = 1}});
    EXPECT_EQ(friends->GetSkill(0)->Id, 1010);
}

TEST_F(Cards, OfOthersNeverWearWhatThePlayerOwns) {
    // The player's ring gets local index 5, the same number that the friend's hero names below.
    // Indexes of different players must not be mixed up.
    Me::Instance()->ApplyArtifact(RING, 5, -1);
    const std::shared_ptr<Card> card = Card::CreateFromPlayerHeroInfoExtProto(
        {.HeroIndex = 3, .HeroId = 101, .Level = 1, .Quality = 1, .Equips = {SWORD, 404}, .Artifact = 5},
        "friend");
    // 1000 plus 10 % for the sword; the unknown piece 404 is skipped. Had 5 been looked up among
    // the player's own artifacts, this would be 1220.
    EXPECT_EQ(card->GetPropertieValue(PropertyType::Attack), 1100);
    EXPECT_THAT(Me::Instance()->GetEquipableArtifacts(), testing::SizeIs(1));
    // A hero without a template gives null, so callers have to check for it.
    EXPECT_EQ(Card::CreateFromPlayerHeroInfoExtProto(Protocol::SimpleHeroInfoProto{.HeroId = 404}, "friend"),
              nullptr);
}

TEST_F(Cards, ArePreviewedInAnotherQuality) {
    const std::shared_ptr<Card> card = Card::CreateFromHeroPropertyInfoProto(Hero(1));
    card->EquipEquipment(Equip::Create(SWORD));
    const auto ring = std::make_shared<Artifact>(RING, 5);
    card->EquipArtifact(ring);
    const std::shared_ptr<Card> preview = Card::CreatePreview(*card, 7);
    // Quality 7 lifts the base to 1500, and the gear of the original is counted again on top: 1500
    // + 150 + 120.
    EXPECT_EQ(preview->GetPropertieValue(PropertyType::Attack), 1770);
    EXPECT_EQ(preview->MaxLevel(), 140);
    EXPECT_EQ(card->GetPropertieValue(PropertyType::Attack), 1220);
    // The preview counts the gear without becoming its owner. Otherwise the original would lose
    // ring and sword by being looked at.
    EXPECT_EQ(ring->OwenCard.lock(), card);
    EXPECT_EQ(card->Equipments()[0]->Owner.lock(), card);
}

TEST_F(Cards, KnowWhenEquipmentCanRise) {
    Load<Template::EquipLevelTemplate>("EquipLevelsConfig",
                                       {{.Id = 101, .MaterialCost = 30}, {.Id = 102, .MaterialCost = 120}});
    // Type 3 marks what can be used up for a level. Item 4 is of type 2, and its 500 would cover
    // the cost of 120 alone if it were counted.
    Load<Template::ItemTemplate>("ItemsConfig", {{.Id = 1, .Type = 3, .ItemEffects = {{.Num = 50}}},
                                                 {.Id = 2, .Type = 3, .ItemEffects = {{.Num = 50}}},
                                                 {.Id = 3, .Type = 3, .ItemEffects = {{.Num = 30}}},
                                                 {.Id = 4, .Type = 2, .ItemEffects = {{.Num = 500}}}});
    Me& me = *Me::Instance();
    const std::shared_ptr<Equip> sword = Equip::Create(SWORD);
    sword->SetEXP(50);
    // The 30 of the level already reached and the 50 gathered since.
    EXPECT_EQ(sword->TotalExp(), 80);
    for (const int32_t id : {4, 1, 2, 3})
        me.ModifyItemCount(id, 9, id, true);
    me.PlayerInfo->SetGold(11'999);
    EXPECT_FALSE(sword->EquipIsLevelupable(*Me::Instance())) << "100 gold for each material";
    // The cost of 120 times 100 gold, so one coin less is refused.
    me.PlayerInfo->SetGold(12'000);
    EXPECT_TRUE(sword->EquipIsLevelupable(*Me::Instance()));
    // The count is set and not added, so 0 takes the stack away. Before, 50 + 50 + 30 = 130
    // covered the 120; now 100 doesn't, although nine pieces of each kind lie there.
    me.ModifyItemCount(3, 0, 3, true);
    EXPECT_FALSE(sword->EquipIsLevelupable(*Me::Instance())) << "each stack counts once";
    EXPECT_FALSE(Equip::Create(SWORD_2)->EquipIsLevelupable(*Me::Instance())) << "the highest level";
}

TEST_F(Cards, AndOtherGoodsAreShown) {
    Load<Template::AssignHeroTemplate>("AssignHerosConfig",
                                       {{.Id = 77, .HeroId = 101, .HeroClass = 7, .HeroLevel = 30}});
    const Goods hero({.Type = ItemType::AssignHero, .Id = 77, .Count = 1});
    // The entry 77 is resolved to the hero behind it, so Id becomes 101.
    EXPECT_EQ(std::tuple(hero.Id, hero.Level, hero.Quality, hero.Icon), std::tuple(101, 30, 7, "hero.png"));

    const Goods sword({.Type = ItemType::Equip, .Id = SWORD_2, .Count = 3});
    EXPECT_EQ(std::tuple(sword.Level, sword.Quality, sword.EquipHolder->Count), std::tuple(2, 1, 3));

    // A store's row has no Id, an arena reward no Type.
    Goods goods;
    goods.Id = 700001;
    goods.SetGoods(Template::GoodsContentTemplate{.Type = 6, .Num = 12});
    EXPECT_EQ(std::tuple(goods.Id, goods.Type, goods.Count), std::tuple(700001, ItemType::Resource, 12));
    // The Resource left over from the row above must not stay, so the type is set along with the
    // id.
    goods.SetGoods(Template::PvpRankRewardTemplate::DailyRewards{.Id = 602002, .Num = 4});
    EXPECT_EQ(std::tuple(goods.Id, goods.Type, goods.Count), std::tuple(602002, ItemType::Item, 4));

    // Type 2 counts in hundredths of a percent: 1234 is 12.34 % and is shown with one decimal.
    // Type 1 is a plain number.
    const CardPropertyAttribute percent(ATTACK, 2, 1234), plain(ATTACK, 1, 1250);
    EXPECT_EQ(percent.ToString(), "12.3%");
    EXPECT_EQ(plain.ToString(), "1250");
    const PropertyItemModel small{.BaseValue = 999, .Multiplier = 1};
    EXPECT_EQ(small.Value(), 999);
}

}  // namespace
// As a battle makes them: bonds and gear are those of the player that is named, and nobody needs to be logged in.
TEST_F(Cards, NeedNobodyWhoIsLoggedIn) {
    // Me::Instance() makes a new object when there is none, so a stray call to it further down
    // would show in the last check.
    Me::Destroy();
    const auto player = std::make_shared<Player>();
    player->AddEquip({.Id = SWORD, .Index = 7});
    const auto group = std::make_shared<MateGroupItemInfo>();
    group->Heroes.push_back({.HeroId = 101});
    group->ActiveStep = 1;
    group->Buffs = {{{{ATTACK, 1, 30}}}};
    player->MateGroupInfo.List.push_back(group);

    // The player has a record for sword 7 but none for an artifact. Here the last argument is RING
    // itself, and its 120 counts all the same.
    Protocol::PlayerHeroInfoProto hero = Hero(1, {7}, RING);
    const std::shared_ptr<Card> card = Card::CreateFromHeroPropertyInfoProto(hero, player);
    EXPECT_EQ(card->GetPropertieValue(PropertyType::Attack), 1000 + 100 + 120 + 30);
    // The card wears the player's own object and not a copy of it.
    EXPECT_EQ(card->GetEquipBySlot(1), player->GetEquipByLocalId(7));
    EXPECT_EQ(Card::CreateFromTemplate(101)->GetPropertieValue(PropertyType::Attack), 1200);
    EXPECT_FALSE(Me::Exists());
}

}  // namespace VelmorGames
