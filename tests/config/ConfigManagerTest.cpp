#include "config/ConfigManager.h"

#include <gmock/gmock.h>
#include <malloc.h>

#include <random>

#include "config/Tables.h"

namespace VelmorGames {
namespace {

using namespace Template;
using testing::ElementsAre;

template <class T>
std::vector<int32_t> Ids(const IdMap<T>& records) {
    std::vector<int32_t> ids;
    for (const auto& [id, record] : records)
        ids.push_back(id);
    return ids;
}

using Assets = std::vector<std::pair<const char*, Codec::Bytes>>;

// Two chapters, a raid, a monster who is also a hero and one who isn't, and a shop of three goods.
Assets SmallGame() {
    return {
        {"ChaptersConfig", TableOf<ChapterTemplate>({{.ID = 52, .Type = 1}, {.ID = 51, .Type = 1}})},
        {"DuplicatesConfig",
         TableOf<DuplicateTemplate>({{.ID = 5103, .Chapter = 51, .Order = 3, .Type = 1},
                                     {.ID = 5201, .Chapter = 52, .Order = 1, .Type = 1},
                                     {.ID = 9901, .Chapter = 99, .Order = 1, .Type = 1},
                                     {.ID = 5183, .Chapter = 51, .Order = 3, .Type = 4},
                                     {.ID = 5102, .Chapter = 51, .Order = 2, .Type = 2},
                                     {.ID = 5103, .Chapter = 51, .Order = 3, .Type = 1, .StartCost = 7}})},
        {"WaveConfig", TableOf<WaveTemplate>({{.ID = 1, .Duplicate = 5103},
                                              {.ID = 2, .Duplicate = 5201},
                                              {.ID = 3, .Duplicate = 5103},
                                              {.ID = 4, .Duplicate = 9901}})},
        {"HerosConfig", TableOf<HeroTemplate>({{.Id = 101, .BaseHP = 10}, {.Id = 201, .BaseHP = 20}})},
        {"MonstersConfig",
         TableOf<MonsterTemplate>({{.Id = 201, .BaseHP = 999},
                                   {.Id = 202,
                                    .DefaultEnergetic = 5,
                                    .BaseHP = 30,
                                    .MonsterBrief = {{.HP = "much"}},
                                    .Skills = {{.SkillId = 7, .Level = 2}, {.SkillId = 8, .Level = 1}}}})},
        {"ShopsConfig", TableOf<ShopTemplate>({{.Id = 1}, {.Id = 2}})},
        {"GoodssConfig",
         TableOf<GoodsTemplate>({{.GoodsId = 11, .ShopId = 1, .Price = 0.1 + 0.2, .Content1 = 71}})},
        {"GoodsContentsConfig",
         TableOf<GoodsContentTemplate>(
             {{.ContentId = 71, .GoodsId = 11}, {.ContentId = 72, .GoodsId = 11, .Order = 9}})},
        {"GoodsPayIdsConfig",
         TableOf<GoodsPayIdTemplate>({{.Id = 1, .ShopId = 1, .PayID = "other", .Channel = "Harbour"},
                                      {.Id = 2, .ShopId = 1, .PayID = "first", .Channel = "Official_iOS"},
                                      {.Id = 3, .ShopId = 2, .PayID = "late", .Channel = "Harbour"}})},
        {"Unheard", {1, 2, 3}},
    };
}

TEST_F(RegistryTest, LinksItsTablesInWhateverOrderTheyArrive) {
    Assets assets = SmallGame();
    std::mt19937 random(5100);
    for (int round = 0; round < 200; ++round) {
        std::shuffle(assets.begin(), assets.end(), random);
        std::string order;
        for (const auto& [name, bytes] : assets)
            order += std::string(name) + " ";
        SCOPED_TRACE(order);

        ConfigManager::Renew();
        Config().BeginLoad();
        for (const auto& [name, bytes] : assets)
            Config().LoadAsset(name, bytes);
        ASSERT_TRUE(Config().EndLoad(true));

        // The later row of a stage wins at the place of the first.
        ASSERT_THAT(Ids(Config().GetChapterTemplates()), ElementsAre(52, 51));
        ASSERT_THAT(Ids(Config().FindChapterTemplateX(51)->dictMission), ElementsAre(5103, 5183, 5102));
        EXPECT_EQ(Config().FindDuplicateTemplate(9901), nullptr);
        const DuplicateTemplateX* stage = Config().FindDuplicateTemplate(5103);
        EXPECT_EQ(stage->StartCost, 7);
        ASSERT_EQ(stage->waveList.size(), 2u);
        EXPECT_EQ(stage->waveList[0]->ID, 1);
        EXPECT_EQ(stage->waveList[1]->ID, 3);
        EXPECT_EQ(stage->TuxiDuplicateTemplate, Config().FindDuplicateTemplate(5183));
        EXPECT_EQ(Config().FindDuplicateTemplate(5183)->TuxiDuplicateTemplate, nullptr);
        EXPECT_EQ(Config().FindDuplicateTemplate(5102)->TuxiDuplicateTemplate, nullptr);

        EXPECT_EQ(Config().FindHeroTemplate(201)->BaseHP, 20) << "the hero, not the monster";
        const HeroTemplateX* monster = Config().FindHeroTemplate(202);
        EXPECT_EQ(monster->MonsterBrief->HP, "much");
        ASSERT_EQ(monster->Skills.size(), 2u);
        EXPECT_EQ(monster->Skills[0].SkillId, 7);
        EXPECT_FALSE(Config().FindHeroTemplate(101)->MonsterBrief);

        const ShopTemplateX* shop = Config().FindShopTemplate(1);
        EXPECT_EQ(shop->Price, 0.3);
        EXPECT_EQ(shop->PayId, "first");
        EXPECT_THAT(shop->Contents, ElementsAre(Config().FindContentTemplate(71)));
        EXPECT_THAT(shop->ContentsCustom, ElementsAre(Config().FindContentTemplate(72)));
        EXPECT_EQ(Config().FindShopTemplate(2)->PayId, "") << "nothing in it";
        EXPECT_EQ(Config().FindShopPayId(2), "");
        EXPECT_EQ(Config().FindShopPayId(-1), "other");
        if (HasFailure()) return;
    }
}

TEST_F(RegistryTest, KeepsTheFirstRowOfANumber) {
    Load<ItemTemplate>("ItemsConfig", {{.Id = 2, .Type = 1}, {.Id = 1}, {.Id = 2, .Type = 2}});
    EXPECT_EQ(Config().FindItemTemplate(2)->Type, 1);
    EXPECT_THAT(Ids(Config().GetItemTemplateMap()), ElementsAre(2, 1));

    // A band without borders has the number 0.
    Load<HeroGrowthTemplate>("HeroGrowthsConfig", {{.HeroGrowthRate = 1}, {.HeroGrowthRate = 2}});
    ASSERT_EQ(Config().GetHeroGrowthTemplates().size(), 1u);
    EXPECT_EQ(Config().FindHeroGrowthTemplate(1), nullptr);
}

TEST_F(RegistryTest, ChainsTheStepsOfAStory) {
    Load<StoryTemplate>("StorysConfig", {{.ID = 1, .StoryID = 5, .ActionOrder = 3},
                                         {.ID = 2, .StoryID = 6, .ActionOrder = 2},
                                         {.ID = 3, .StoryID = 5, .ActionOrder = 1},
                                         {.ID = 4, .StoryID = 5, .ActionOrder = 2}});
    std::vector<int32_t> steps;
    for (const StoryTemplateExt* step = Config().FindStoryTemplateFirst(5); step; step = step->NextTempate)
        steps.push_back(step->ID);
    EXPECT_THAT(steps, ElementsAre(3, 4, 1));
    EXPECT_EQ(Config().FindStoryTemplate(2)->NextTempate, nullptr);
}

TEST_F(RegistryTest, SaysWhenSomethingIsMissing) {
    const Codec::Bytes monsters = TableOf<MonsterTemplate>({{.Id = 201}});
    Config().LoadAsset("ItemsConfig", Codec::Bytes{0x0A, 0x7F, 0x08});
    Config().LoadAsset("MonstersConfig", monsters);
    EXPECT_FALSE(Config().EndLoad(true)) << "a damaged table";
    EXPECT_EQ(Config().FindHeroTemplate(201), nullptr);

    Config().BeginLoad();
    EXPECT_FALSE(Config().EndLoad(false)) << "content that didn't come";

    Config().BeginLoad();
    Config().LoadAsset("MonstersConfig", monsters);
    EXPECT_TRUE(Config().EndLoad(true)) << "the next try";
    EXPECT_NE(Config().FindHeroTemplate(201), nullptr);
}

TEST_F(RegistryTest, IsWholeOnceASecondTrySucceeds) {
    for (const bool isDamaged : {true, false}) {
        Config().BeginLoad();
        for (const auto& [name, bytes] : SmallGame())
            Config().LoadAsset(name, bytes);
        if (isDamaged) Config().LoadAsset("ItemsConfig", Codec::Bytes{0x0A, 0x7F, 0x08});
        EXPECT_EQ(Config().EndLoad(true), !isDamaged);
    }
    const ShopTemplateX* shop = Config().FindShopTemplate(1);
    EXPECT_EQ(shop->Price, 0.3);
    EXPECT_EQ(shop->PayId, "first");
    EXPECT_THAT(shop->Contents, ElementsAre(Config().FindContentTemplate(71)));
}

TEST_F(RegistryTest, KeepsItsRecordsAcrossASecondLoad) {
    for (const auto& [name, bytes] : SmallGame())
        Config().LoadAsset(name, bytes);
    Config().LoadAsset("GlobalConfig", Codec::Encode(GlobalConfigTemplate{.DrawDailyLimit = 1}));
    ASSERT_TRUE(Config().EndLoad(true));
    const ChapterTemplateX* chapter = Config().FindChapterTemplateX(51);
    const DuplicateTemplateX* stage = Config().FindDuplicateTemplate(5103);
    const HeroTemplateX* hero = Config().FindHeroTemplate(101);

    Config().BeginLoad();
    for (const auto& [name, bytes] : SmallGame())
        Config().LoadAsset(name, bytes);
    Config().LoadAsset("GlobalConfig", Codec::Encode(GlobalConfigTemplate{.DrawDailyLimit = 2}));
    ASSERT_TRUE(Config().EndLoad(true));
    EXPECT_EQ(ConfigManager::Global()->DrawDailyLimit, 2);
    EXPECT_EQ(Config().FindHeroTemplate(101), hero);
    EXPECT_EQ(Config().FindChapterTemplateX(51), chapter);
    EXPECT_EQ(Config().FindDuplicateTemplate(5103), stage);
    EXPECT_EQ(stage->waveList.size(), 2u) << "no wave twice";

    // Others come into force at once.
    Config().BeginLoad();
    Load<DuplicateTemplate>("DuplicatesConfig", {{.ID = 5103, .Chapter = 51, .StartCost = 8}});
    Load<WaveTemplate>("WaveConfig", {{.ID = 1, .Duplicate = 5103}});
    ASSERT_TRUE(Config().EndLoad(true));
    EXPECT_EQ(Config().FindDuplicateTemplate(5103)->StartCost, 8);
    EXPECT_EQ(Config().FindDuplicateTemplate(5103)->waveList.size(), 1u);
    EXPECT_EQ(stage->StartCost, 7) << "still there for whoever holds it";
}

TEST_F(RegistryTest, KeepsNoRowsThatNobodyTook) {
    constexpr int ROWS = 20'000;
    Codec::Bytes texts;
    for (int id = 1; id <= ROWS; ++id) {
        const Codec::Bytes row = TableOf<TextTemplate>({{.Id = id}});
        texts.insert(texts.end(), row.begin(), row.end());
    }
    const auto load = [&] {
        Config().BeginLoad();
        Config().LoadAsset("TextsConfig", texts);
        EXPECT_TRUE(Config().EndLoad(true));
    };
    load();
    const size_t before = mallinfo2().uordblks;
    for (int login = 0; login < 5; ++login)
        load();
    EXPECT_LT(mallinfo2().uordblks, before + ROWS * sizeof(TextTemplate));
}

TEST_F(RegistryTest, ShopsSellWhatSuitsTheirLevel) {
    Load<ShopTemplate>("ShopsConfig", {{.Id = 1}, {.Id = 2}});
    Load<GoodsTemplate>(
        "GoodssConfig",
        {{.GoodsId = 21, .ShopId = 1, .Level = 3, .Price = 3, .Content1 = -1, .Content2 = 12, .Content5 = 99},
         {.GoodsId = 22,
          .ShopId = 1,
          .Level = 1,
          .Price = 1,
          .Bonuss = {{.Type = 4, .Param = 12}, {.Type = 5, .Param = 99}}},
         {.GoodsId = 23, .ShopId = 1, .Level = 7, .Price = 7}});
    Load<GoodsContentTemplate>("GoodsContentsConfig", {{.ContentId = 12}});
    ASSERT_TRUE(Config().EndLoad(true));

    const ShopTemplateX* shop = Config().FindShopTemplate(1);
    EXPECT_EQ(shop->Price, 3) << "level 0 takes the first row";
    EXPECT_THAT(shop->Contents, ElementsAre(nullptr, Config().FindContentTemplate(12)));
    EXPECT_EQ(shop->BonusType, -1);
    for (const auto& [level, price] : {std::pair(5, 1.0), {7, 7.0}, {1, 1.0}, {0, 3.0}}) {
        EXPECT_EQ(shop->OfferAt(level).Price, price) << "level " << level;
    }
    EXPECT_EQ(shop->Price, 3) << "the record stays as it is";
    const ShopOffer offer = shop->OfferAt(1);
    EXPECT_EQ(offer.BonusType, 4);
    EXPECT_THAT(offer.Bonus, ElementsAre(Config().FindContentTemplate(12), nullptr));
    EXPECT_EQ(shop->OfferAt(7).BonusType, -1);
    EXPECT_TRUE(Config().FindShopTemplate(2)->Contents.empty());

    EXPECT_EQ(shop->DisplayCash(), 3);
    shop->SetDisplayCash(0);
    EXPECT_FALSE(shop->IsLocallized());
    shop->SetDisplayCash(2.5f);
    EXPECT_EQ(shop->DisplayCash(), 2.5f);
}

}  // namespace
}  // namespace VelmorGames
