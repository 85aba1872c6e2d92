/*
 * Checks the shipped content as a whole: the tables are loaded into the registry once for the
 * suite, then each test walks some of them row by row. Each() names the current row in m_where,
 * and the helpers on top of Need() look an id up and add a line to m_problems when it is missing.
 * A problem does not stop the walk, so one run can report many, and TearDown() turns them into a
 * single failure. Rises() compares neighbouring rows instead, and other tests set the tables
 * against level documents, language files and the odds told to the player.
 */
#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "platform/data/XmlElement.h"
#include "tables/TableAssets.h"

// The game's own content: nothing points nowhere, every text is there in both languages, and nobody gets
// weaker, cheaper or poorer by going on.
namespace VelmorGames {
namespace {

using namespace Template;

// A file that cannot be opened gives an empty string and no error, so callers have to notice the
// emptiness themselves, as EveryTableHasRows does. Binary mode keeps the tables' bytes as they are
// on every platform.
std::string ReadFile(const std::string& path) {
    std::ifstream file(std::string(VELMOR_SHIPPED "/") + path, std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

bool IsShipped(const std::string& path) {
    return std::filesystem::exists(std::string(VELMOR_SHIPPED "/") + path);
}

// {0}, {1}… in the order of their numbers.
std::set<std::string> PlaceholdersOf(const std::string& text) {
    // A set, so a translation may reorder or repeat its placeholders. The closing brace is left
    // out: "{1} of {0}" gives "{0" and "{1". Without a closing brace the rest of the text is
    // taken, which then hardly equals the other language's.
    std::set<std::string> found;
    for (size_t at = 0; (at = text.find('{', at)) != std::string::npos; ++at)
        found.insert(text.substr(at, text.find('}', at) - at));
    return found;
}

// What a reward's or a price's Type says about its Id.
enum RewardType {
    // The numbers are those in the tables. One that is not listed here, such as 3 or 7, ends in
    // the default case of Reward() and is reported.
    HERO = 1,
    GEAR = 2,
    ITEM = 4,
    GIVEN_HERO = 5,
    CURRENCY = 6,
    DRAW_GROUP = 8,
    ARTIFACT = 9,
    COST = 10
};

class ContentTest : public testing::Test {
protected:
    // Loading happens once, since the tests only read the registry. Each file goes in under its
    // name without the extension, "ItemsConfig.bytes" as "ItemsConfig", and all of them must be in
    // before EndLoad gives its verdict.
    static void SetUpTestSuite() {
        ConfigManager::Renew();
        Config().BeginLoad();
        for (const auto& file : std::filesystem::directory_iterator(VELMOR_SHIPPED "/Tables"))
            Config().LoadAsset(file.path().stem().string(),
                               Codec::AsBytes(ReadFile("Tables/" + file.path().filename().string())));
        s_isLoaded = Config().EndLoad(true);
    }
    // The registry is shared by the whole process, so the suite leaves a renewed one to whatever
    // runs next.
    static void TearDownTestSuite() { ConfigManager::Renew(); }
    // A fatal failure here keeps the test's body from running, so the lookups below can count on
    // loaded tables.
    void SetUp() override { ASSERT_TRUE(s_isLoaded); }
    // `./check` repeats these lines at its end.
    void TearDown() override {
        std::string lines;
        for (const std::string& problem : m_problems)
            lines += "\ncontent: " + problem;
        EXPECT_TRUE(m_problems.empty()) << lines;
    }

    // Static, so that SetUpTestSuite() can call it, and also lambdas that do not capture the
    // fixture, such as the one in UsualGearCanBeHad.
    static ConfigManager& Config() { return ConfigManager::Instance(); }

    // Parses the file again instead of asking the registry, which gives a plain list to walk, sort
    // or compare by neighbours.
    template <class T>
    static std::vector<T> Rows(const std::string& asset) {
        return *ConfigGenerator::GeneratorUtility::Load<T>(
            Codec::AsBytes(ReadFile("Tables/" + asset + ".bytes")));
    }

    // Calls `look` with every row of a table; what it misses is reported with the row.
    template <class T, class Look>
    void Each(const std::string& asset, Look look) {
        const std::vector<T> rows = Rows<T>(asset);
        // An empty table fails by itself; otherwise all checks on its rows would pass because none
        // was made.
        EXPECT_FALSE(rows.empty()) << asset;
        for (size_t i = 0; i < rows.size(); ++i) {
            // Rows are counted from 1 here. The number stays only for row types without a
            // RegistryKey(), which the compiler finds out below; the others are named by their
            // key, which is easier to find in the table.
            m_where = asset + " row " + std::to_string(i + 1);
            if constexpr (requires { rows[i].RegistryKey(); })
                m_where = asset + " " + std::to_string(rows[i].RegistryKey());
            look(rows[i]);
        }
    }

    // The line reads as a sentence, so `what` must fit after "no": a missing text 12 in item 7
    // becomes "ItemsConfig 7: no text 12". Pointers from the Find methods can be passed straight
    // in, as null turns into false. The number need not be an id; some callers pass a count or a
    // quality.
    void Need(bool isThere, const char* what, int64_t id) {
        if (!isThere) m_problems.push_back(m_where + ": no " + what + " " + std::to_string(id));
    }
    template <class... Ids>
    void Texts(Ids... ids) {
        // Zero is looked up like any other id. Where a table may leave a text out, the caller
        // tests the field first, as with ChapterDescriptionText.
        for (const int32_t id : std::initializer_list<int32_t>{ids...})
            Need(Config().FindTextTemplate(id), "text", id);
    }
    void Item(int32_t id) { Need(Config().FindItemTemplate(id), "item", id); }
    void Hero(int32_t id) { Need(Config().FindHeroTemplate(id), "hero", id); }
    void Stage(int32_t id) { Need(Config().FindDuplicateTemplate(id), "stage", id); }
    void Property(int32_t id) { Need(Config().FindAttributeTemplate(id), "property", id); }
    // Asks for both the skill and the level, so an unknown skill can give two lines. The second
    // shows them in one number: skill 1012 at level 3 is 101203, the same pattern that
    // SkillLevelsConfig uses for its row ids.
    void Skill(int32_t id, int32_t level) {
        Need(Config().FindSkillTemplate(id), "skill", id);
        Need(Config().FindSkillLevelTemplate(id, level), "skill level", id * int64_t{100} + level);
    }
    // Zero stands for no effect and passes.
    void Effect(int32_t id) { Need(!id || Config().FindEffectTemplate(id), "effect", id); }
    // The type decides in which table the id is looked up. Every list of prizes, prices or drops
    // that carries a type should come through here, so that a new type needs only one more case.
    void Reward(int32_t type, int32_t id) {
        switch (type) {
            case HERO:
                return Hero(id);
            case GEAR:
                return Need(Config().FindEquipValueTemplate(id), "gear", id);
            case ITEM:
            case CURRENCY:
                return Item(id);
            case GIVEN_HERO:
                return Need(Config().FindAssignHeroTemplate(id), "given hero", id);
            case DRAW_GROUP:
                return Need(Config().FindDrawGroupTemplate(id), "draw group", id);
            case ARTIFACT:
                return Need(Config().FindArtifactTemplate(id), "artifact", id);
            // Accepted without looking at the id.
            case COST:
                return;
            default:
                // Nothing can be looked up for an unknown type, so the type itself is reported in
                // place of the id.
                return Need(false, "reward type", type);
        }
    }
    // A stage's page shows these kinds and no others.
    void ShownReward(int32_t type, int32_t id) {
        // Reward() still runs after a complaint here. A currency thus gives one line even if its
        // item exists, and an unknown type gives two.
        Need(type == HERO || type == GEAR || type == ITEM, "picture for reward type", type);
        Reward(type, id);
    }
    template <class List>
    void Rewards(const List& rewards) {
        for (const auto& reward : rewards)
            Reward(reward.Type, reward.Id);
    }
    // For lists whose entries are taken as items by their Id alone, with no type looked at.
    template <class List>
    void Items(const List& items) {
        for (const auto& item : items)
            Item(item.Id);
    }

    // The value never falls from one row to the next of the same group.
    template <class T, class Group, class Value>
    void Rises(const std::string& asset, const char* what, Group group, Value value) {
        // Only neighbours are compared, so the rows of a group must stand together. Equal values
        // are fine: 100, 120, 120, 110 reports the last row only, and a drop from one group to the
        // next is not looked at. Unlike Each(), this says nothing about an empty table.
        const std::vector<T> rows = Rows<T>(asset);
        for (size_t i = 1; i < rows.size(); ++i) {
            if (group(rows[i]) == group(rows[i - 1]) && value(rows[i]) < value(rows[i - 1]))
                m_problems.push_back(asset + " " + std::to_string(rows[i].RegistryKey()) + ": " + what +
                                     " falls");
        }
    }
    // One constant group makes the whole table a single sequence.
    template <class T, class Value>
    void Rises(const std::string& asset, const char* what, Value value) {
        Rises<T>(asset, what, [](const T&) { return 0; }, value);
    }

    // What another quality takes must be among the heroes that the screen lists, and come back when the hero goes back.
    template <class Costs>
    void HelpersOfAdvance(int32_t quality, const Costs& costs) {
        // `quality` is the row whose price is checked; in each cost, Id is the quality of the
        // helpers, Num how many are taken and Type how they must resemble the hero.
        constexpr int32_t BLUE = 3, PURPLE = 5, PURPLE_PLUS = 6, GOLDEN = 7, PLACES = 5;
        int32_t places = 0;
        for (const auto& cost : costs) {
            places += cost.Num;
            // Helpers must be at least blue and below the quality that they pay for: for quality 6
            // the Ids 3, 4 and 5 pass.
            Need(cost.Id >= BLUE && cost.Id < quality, "listed and lower quality", cost.Id);
            Need(cost.Type >= HelperKind::SameHero && cost.Type <= HelperKind::SameProfession,
                 "kind of helper", cost.Type);
            // Helpers who only share the profession must be purple or better; the other kinds may
            // start at blue.
            Need(cost.Type != HelperKind::SameProfession || cost.Id >= PURPLE,
                 "common hero that a retreat gives back", cost.Id);
            const bool comesBack =
                cost.Type == HelperKind::SameHero || cost.Type == HelperKind::SameProfession;
            // From golden on the rule is stricter: only the same hero or the same profession, and
            // at most purple plus. A price for quality 9 that takes helpers of quality 7 passes
            // the checks above and is reported here.
            Need(quality < GOLDEN || (comesBack && cost.Id <= PURPLE_PLUS), "helper who comes back", cost.Id);
        }
        // Counts heads over all costs, not kinds: 2 and 3 fill the five places, while 2 and 4 are
        // reported as 6.
        Need(places <= PLACES, "place on the screen", places);
    }

    // Names the row in hand for Need(). It keeps its value after Each() returns, so checks outside
    // a walk have to set it themselves.
    std::string m_where;
    // Starts empty for each test, as GoogleTest builds a new fixture object every time.
    std::vector<std::string> m_problems;

private:
    // Static because the suite's set-up has no fixture object to write to.
    static inline bool s_isLoaded = false;
};

TEST_F(ContentTest, EveryTableHasRows) {
    for (const Codec::TableAsset& table : AllTableAssets()) {
        const std::string asset(table.m_name);
        // Tables that are not marked as loaded need no file. For the others a missing file reads
        // as empty and fails too.
        EXPECT_TRUE(!table.m_isLoaded || !ReadFile("Tables/" + asset + ".bytes").empty()) << asset;
    }
}

TEST_F(ContentTest, HeroesAndTheirSkillsAreWhole) {
    // Shared by heroes and monsters, whose row types differ, hence the generic parameter. Element,
    // profession and quality may be zero for none.
    const auto unit = [&](const auto& row) {
        // A row with neither name nor skills may go without texts. As soon as it has one of the
        // two, both name and brief are required.
        if (row.NameText || !row.Skills.empty()) Texts(row.NameText, row.BriefText);
        for (const int32_t text : row.PositioningTexts)
            Texts(text);
        if (row.AttackRateDisplay) Texts(row.AttackRateDisplay);
        Need(!row.Elemental || Config().FindFactionTemplate(row.Elemental), "element", row.Elemental);
        Need(!row.Profession || Config().FindProfessionTemplate(row.Profession), "profession",
             row.Profession);
        Need(!row.DefaultClass || Config().FindHeroClassTemplate(row.DefaultClass), "quality",
             row.DefaultClass);
        for (const auto& skill : row.Skills)
            Skill(skill.SkillId, skill.Level);
    };
    Each<HeroTemplate>("HerosConfig", [&](const auto& row) {
        // Picks the column of the hero levels that belongs to the hero's first quality: 1 green, 3
        // blue, anything else purple. Each level row names in that column the slot of the skill
        // that grows there.
        unit(row);
        // The album shows all skills at their highest level.
        const auto growing = row.DefaultClass == 1   ? &HeroLevelTemplate::GreenSkillUpgrade
                             : row.DefaultClass == 3 ? &HeroLevelTemplate::BlueSkillUpgrade
                                                     : &HeroLevelTemplate::PurpleSkillUpgrade;
        for (const auto& skill : row.Skills) {
            // The last digit of a skill's id is its slot. For a skill ending in 3 with highest
            // level 4, at least four hero levels must name slot 3, or the album would show a level
            // that nobody reaches. Slot 0 is exempt.
            const int32_t slot = skill.SkillId % 10, highest = Config().FindSKillMaxLevel(skill.SkillId);
            const auto steps = std::ranges::count(Config().GetHeroLevelTemplates(), slot, growing);
            Need(slot == 0 || highest <= steps, "hero level that brings skill level",
                 skill.SkillId * 100 + highest);
        }
    });
    Each<MonsterTemplate>("MonstersConfig", unit);
    // Both price lists of a quality follow the same rules, each with its own count of places.
    Each<HeroClassTemplate>("HeroClasssConfig", [&](const auto& row) {
        Texts(row.TextId, row.NormalDescriptionText, row.SpeciallDescriptionText);
        HelpersOfAdvance(row.Id, row.BaseUpdateClassCosts);
        HelpersOfAdvance(row.Id, row.UpdateClassCosts);
    });
    Each<SkillTemplate>("SkillsConfig", [&](const auto& row) { Texts(row.NameText); });
    Each<SkillLevelTemplate>("SkillLevelsConfig", [&](const auto& row) {
        Texts(row.DescriptionText, row.BriefText);
        // The row's id without its last two digits is the skill, so this also proves that the
        // registry finds the row by skill and level.
        Skill(row.Id / 100, row.Level);
        constexpr int32_t GIVE_STATUS = 2;
        for (const auto& action : row.Actions) {
            // Param1 is the id of a status only for this kind of action; for others it is not
            // looked up.
            if (action.ActionType == GIVE_STATUS)
                Need(Config().FindBuffTemplate(action.Param1), "status", action.Param1);
        }
    });
    Each<BuffTemplate>("BuffsConfig", [&](const auto& row) { Effect(row.EffectId); });
    Each<TrapTemplate>("TrapsConfig", [&](const auto& row) {
        Effect(row.DurationEffect);
        Effect(row.BoomEffect);
        for (const auto& buff : row.Buffs)
            Need(Config().FindBuffTemplate(buff.Id), "status", buff.Id);
    });
    Each<AttributeTemplate>("AttributesConfig", [&](const auto& row) { Texts(row.NameText); });
    Each<ProfessionTemplate>("ProfessionsConfig", [&](const auto& row) { Texts(row.NameText); });
    Each<ElementalTemplate>("ElementalsConfig", [&](const auto& row) { Texts(row.NameText); });
    Each<ElementalRestraintTemplate>("ElementalRestraintsConfig", [&](const auto& row) {
        for (const int32_t element : {row.AttackerElemental, row.DefenderElemental})
            Need(Config().FindFactionTemplate(element), "element", element);
    });
    // Nothing here refers to another table, but the walk still fails if the table is empty.
    Each<ElementalBuffTemplate>("ElementalBuffsConfig", [](const auto&) {});
    Each<AssignHeroTemplate>("AssignHerosConfig", [&](const auto& row) { Hero(row.HeroId); });
    Each<TrainningHeroTemplate>("TrainningHerosConfig", [&](const auto& row) { Hero(row.CombatHero); });
    Each<MateGroupTemplate>("MateGroupsConfig", [&](const auto& row) {
        Texts(row.GroupName);
        for (const int32_t hero : row.GroupHeros)
            Hero(hero);
        // These ids name properties, not rows of BuffsConfig.
        for (const auto& buff : row.GroupBuff1s)
            Property(buff.Id);
    });
}

TEST_F(ContentTest, StagesCanBePlayed) {
    Each<ChapterTemplate>("ChaptersConfig", [&](const auto& row) {
        Texts(row.ChapterNameText);
        if (row.ChapterDescriptionText) Texts(row.ChapterDescriptionText);
        Items(row.Bonuss);
        for (const int32_t chapter : row.PreCharpts)
            Need(Config().FindChapterTemplateX(chapter), "chapter", chapter);
        // The chapter itself comes from this very table, so it is found; what may be missing is a
        // stage that belongs to it.
        Need(Config().FindChapterTemplateX(row.ID)->GetFirstDuplicateTemplateX(), "stage in", row.ID);
    });
    const std::set<int32_t> seatings{6, 7, 8, 10};  // as many as the lineup can lay out
    Each<DuplicateTemplate>("DuplicatesConfig", [&](const auto& row) {
        Need(seatings.contains(row.CandidateHero), "lineup with as many seats as CandidateHero",
             row.CandidateHero);
        Texts(row.NameText, row.DescriptionText);
        Need(Config().FindChapterTemplateX(row.Chapter), "chapter", row.Chapter);
        Need(Config().FindDuplicateDesignTemplate(row.ID), "design", row.ID);
        // Only these two types need a row of idle rewards. Teaching stages need one of lent heroes
        // instead, and the remaining types neither.
        const bool isOnTheRoad = row.Type == MissionTypeEnum::Normal || row.Type == MissionTypeEnum::Boss;
        Need(!isOnTheRoad || Config().FindHangUpTemplate(row.ID), "idle rewards in HangUpsConfig", row.ID);
        Need(row.Type != MissionTypeEnum::Teach || Config().FindTrainningDuplicateTemplate(row.ID),
             "given heroes in TrainningDuplicatesConfig", row.ID);
        for (const int32_t stage : row.PreDuplicates)
            Stage(stage);
        // Monsters are asked for through Hero() here and in the waves below, so FindHeroTemplate
        // has to answer for their ids too.
        for (const int32_t monster : row.MonsterHeads)
            Hero(monster);
        if (row.BossHead) Hero(row.BossHead);
        for (const auto& [type, id, num] : row.Bonuss)
            ShownReward(type, id);
        for (const auto& [type, id, num] : row.AdditionalBonuss)
            ShownReward(type, id);
        // A raid must leave its additional rewards empty; having any at all is the problem.
        Need(row.Type != MissionTypeEnum::Pounce || row.AdditionalBonuss.empty(), "third star of raid",
             row.ID);
        // Its page shows how strong heroes should be for the stage beside it.
        const auto* const text = Config().FindTextTemplate(row.DescriptionText);
        // The level is written into the text by hand, so it has to be changed in both languages
        // whenever RecommendPower changes. A missing text has been reported above and is passed
        // over here.
        if (row.Type == MissionTypeEnum::Pounce && text) {
            const std::string level = std::to_string(row.RecommendPower->Level);
            for (const auto& words : {text->ChineseSimplified, text->English})
                Need(words.find(level) != std::string::npos, "suggested level in the text of raid", row.ID);
        }
        Rewards(row.RandomRewardss);
        for (const int32_t story : row.Storys)
            Need(Config().FindStoryTemplateFirst(story), "story", story);
    });
    Each<DuplicateDesignTemplate>("DuplicateDesignsConfig", [&](const auto& row) {
        Stage(row.ID);
        // Written without Need(), whose lines end in a number, because here the file's name and
        // the way to make it are what helps. DesignName carries its folder, as only the extension
        // is added.
        if (!IsShipped(row.DesignName + ".xml"))
            m_problems.push_back(m_where + ": no " + row.DesignName + ".xml: run content/tools/levels.py");
    });
    Each<WaveTemplate>("WaveConfig", [&](const auto& row) {
        Stage(row.Duplicate);
        Hero(row.MonsterId);
        // The same pattern as the keys of the monster levels: monster 12 at level 30 is 12030.
        // Levels must stay below 1000 to keep keys apart, and monster ids below 2147483 to fit
        // into 32 bits.
        const int32_t level = row.MonsterId * 1000 + row.MonsterLevel;
        Need(Config().FindMonsterLevelTemplate(level), "monster level", level);
    });
    Each<DuplicateTreasureTemplate>("DuplicateTreasuresConfig",
                                    [&](const auto& row) { Rewards(row.Rewards); });
    // Collected before the stories are walked. The ids are compared as text, so a point written as
    // "07" would not match 7.
    std::set<std::string> points;
    const auto guide = platform::XmlElement::Parse(ReadFile("Guide/guide.xml"));
    for (const platform::XmlElement* point : guide.Descendants("Id"))
        points.insert(point->Text());
    Each<StoryTemplate>("StorysConfig", [&](const auto& row) {
        Need(!row.PointPosition || points.contains(std::to_string(row.PointPosition)),
             "point in guide/guide.xml", row.PointPosition);
        if (row.PointPosition == 0 || row.StoryText != 0) Texts(row.StoryText);  // else a hand says enough
        Need(!row.HeroHead || Config().GetNPCTemplate(row.HeroHead), "speaker", row.HeroHead);
    });
    Each<NPCTemplate>("NPCsConfig", [&](const auto& row) { Texts(row.Name); });
    Each<GuideTemplate>("GuidesConfig", [&](const auto& row) {
        Need(Config().FindStoryTemplateFirst(row.StoryId), "story", row.StoryId);
        Need(!row.ParentId || Config().FindGuideTemplate(row.ParentId), "guide", row.ParentId);
        const std::string& screen = row.UICondition;
        // The lobby is accepted without a document; any other screen must have one in either of
        // the two folders.
        if (screen != "LobbyScene" && !IsShipped("UI/" + screen + ".xml") &&
            !IsShipped("UI/Popups/" + screen + ".xml"))
            m_problems.push_back(m_where + ": no screen " + screen);
    });
    Each<TrainningDuplicateTemplate>("TrainningDuplicatesConfig", [&](const auto& row) {
        Stage(row.ID);
        for (const auto& hero : row.CombatHeros)
            Need(Config().FindTrainningHeroTemplate(hero.Id), "lent hero", hero.Id);
    });
    Each<HangUpTemplate>("HangUpsConfig", [&](const auto& row) {
        Stage(row.ID);
        Items(row.ItemDraws);
    });
    Each<TipTemplate>("TipsConfig", [&](const auto& row) { Texts(row.TextId); });
    // Filled by the next walk and read by the one after it, so these two must keep their order.
    std::set<int32_t> prizes;
    Each<SurvivalDulicateTaskTemplate>("SurvivalDulicateTasksConfig", [&](const auto& row) {
        Stage(row.DulicateId);
        Rewards(row.Rewardss);
        for (const auto& reward : row.Rewardss)
            if (reward.Type == ARTIFACT) prizes.insert(reward.Id);
    });
    // Whoever lacks an artifact is sent there.
    Each<ArtifactTemplate>("ArtifactsConfig", [&](const auto& row) {
        // Only the first star has to be a prize; rows with more stars are left alone.
        Need(row.Star > 1 || prizes.contains(row.Id), "last light that brings artifact", row.Id);
    });
    Each<MazeTemplate>("MazesConfig", [&](const auto& row) {
        Rewards(row.FixedRewardss);
        Items(row.TimeRewardss);
        Rewards(row.StarRewardss);
    });
    Each<MazeDebuffTemplate>("MazeDebuffsConfig", [&](const auto& row) { Texts(row.TextId); });
    Each<PvpTemplate>("PvpsConfig", [&](const auto& row) {
        Stage(row.DuplicateId);
        Items(row.Dropss);
        Rewards(row.PosRewards);
    });
    // An empty list of orders is all that can be wrong here, as the row's other fields point to
    // nothing that is checked.
    Each<PvpAITemplate>("PvpAIsConfig",
                        [&](const auto& row) { Need(!row.Orders.empty(), "profession for", row.Id); });
    Each<PvpRankRewardTemplate>("PvpRankRewardsConfig", [&](const auto& row) {
        Items(row.DailyRewardss);
        Items(row.SeasonRewardss);
    });
    Each<PvpTeamBuffTemplate>("PvpTeamBuffsConfig", [&](const auto& row) {
        Texts(row.NameTextId, row.ConditionTextId, row.BuffTextId);
    });
}

// The table is made from the documents, and somebody may forget to.
TEST_F(ContentTest, WavesAreThoseOfTheLevelDocuments) {
    // Goes from the documents to the tables. The other direction, a stage without its document, is
    // covered by the check of DesignName in StagesCanBePlayed.
    for (const auto& file : std::filesystem::directory_iterator(VELMOR_SHIPPED "/Levels")) {
        if (file.path().extension() != ".xml") continue;
        const std::string name = file.path().filename().string();
        const auto document = platform::XmlElement::Parse(ReadFile("Levels/" + name));
        // An attribute that is left out counts as 0. Text that is no number makes stoi throw, and
        // the test ends as failed.
        const auto number = [](const platform::XmlElement& element, const char* attribute) {
            return std::stoi(element.Attribute(attribute, "0"));
        };
        // Monster, level and count of each wave. The lists are compared as a whole, so two waves
        // in swapped order differ as much as a changed count.
        std::vector<std::array<int32_t, 3>> inDocument, inTable;
        for (const platform::XmlElement* wave : document.Descendants("wave")) {
            inDocument.push_back(
                {number(*wave, "monsterId"), number(*wave, "monsterLevel"), number(*wave, "monsterCount")});
        }
        const DuplicateTemplateX* stage = Config().FindDuplicateTemplate(number(document, "duplicateID"));
        // Without a stage there is nothing to compare, but the remaining documents are still
        // looked at.
        if (!stage) {
            m_problems.push_back("Levels/" + name + " has no stage in DuplicatesConfig");
            continue;
        }
        for (const WaveTemplate* wave : stage->waveList)
            inTable.push_back({wave->MonsterId, wave->MonsterLevel, wave->MonsterNum});
        if (inTable != inDocument)
            m_problems.push_back("Levels/" + name +
                                 " has other waves than the tables: run content/tools/curves.py");
    }
}

TEST_F(ContentTest, GoodsAndRewardsExist) {
    Each<ItemTemplate>("ItemsConfig", [&](const auto& row) {
        Texts(row.NameText, row.DescriptionText);
        for (const auto& effect : row.ItemEffects) {
            // The meaning of the parameters hangs on the effect's type: these two name an item in
            // Param1, while NeedsPieces names a draw group in Param2. Other types are not
            // followed.
            if (effect.Type == ItemEffectType::Gives || effect.Type == ItemEffectType::GivesIdleTime)
                Item(effect.Param1);
            if (effect.Type == ItemEffectType::NeedsPieces) Reward(DRAW_GROUP, effect.Param2);
        }
    });
    Each<EquipTemplate>("EquipsConfig", [&](const auto& row) { Hero(row.HeroId); });
    Each<EquipValueTemplate>("EquipValuesConfig", [&](const auto& row) {
        for (const auto& attribute : row.Attributes)
            Property(attribute.Id);
    });
    // In spite of the field's name these are looked up as items, not as texts.
    Each<EquipUpgrateTemplate>("EquipUpgratesConfig", [&](const auto& row) { Items(row.TextIds); });
    Each<EquipDisplayTemplate>("EquipDisplaysConfig",
                               [&](const auto& row) { Texts(row.NameText, row.DescriptionText); });
    Each<ArtifactTemplate>("ArtifactsConfig", [&](const auto& row) {
        Texts(row.NameText, row.DescriptionText);
        Items(row.Costs);
        for (const int32_t effect : row.Effectss)
            Need(Config().FindArtifactEffectTemplate(effect), "artifact effect", effect);
    });
    Each<ArtifactEffectTemplate>("ArtifactEffectsConfig", [&](const auto& row) {
        Texts(row.Text);
        // The two parameters are a skill and its level.
        Skill(row.Param1, row.Param2);
    });
    Each<CardPackageTemplate>("CardPackagesConfig", [&](const auto& row) { Hero(row.HeroId); });
    Each<DrawTemplate>("DrawsConfig", [&](const auto& row) { Hero(row.HeroId); });
    Each<DrawGroupTemplate>("DrawGroupsConfig", [&](const auto& row) { Rewards(row.Rewards); });

    Each<ShopTemplate>("ShopsConfig", [&](const auto& row) {
        if (row.Name) Texts(row.Name);
        // The registry's shop, unlike the plain row, has its goods and payment id joined from
        // other tables. It comes from the same table as the row, so it is there.
        const ShopTemplateX* shop = Config().FindShopTemplate(row.Id);
        Need(!shop->Contents.empty(), "goods in shop", row.Id);
        // Only a shop with a price needs a payment id.
        Need(shop->Price == 0 || !shop->PayId.empty(), "payment id of shop", row.Id);
    });
    Each<GoodsTemplate>("GoodssConfig", [&](const auto& row) {
        Need(Config().FindShopTemplate(row.ShopId), "shop", row.ShopId);
        // Zero or less marks a place that is not used.
        for (const int32_t content : {row.Content1, row.Content2, row.Content3, row.Content4, row.Content5})
            Need(content <= 0 || Config().FindContentTemplate(content), "content", content);
        for (const auto& bonus : row.Bonuss)
            Need(Config().FindContentTemplate(bonus.Param), "content", bonus.Param);
    });
    Each<GoodsContentTemplate>("GoodsContentsConfig", [&](const auto& row) {
        // Goods name their contents and contents name their goods; both directions are checked,
        // each from its own table.
        Need(Config().FindGoodsTemplate(row.GoodsId), "goods", row.GoodsId);
        Reward(row.Type, row.ItemId);
    });
    Each<GoodsPayIdTemplate>("GoodsPayIdsConfig", [&](const auto& row) {
        Need(Config().FindShopTemplate(row.ShopId), "shop", row.ShopId);
    });
    Each<ExchangeStoreTemplate>("ExchangeStoresConfig", [&](const auto& row) {
        Texts(row.TalkText);
        Stage(row.OpenStage);
    });
    Each<ExchangeStoreDrawTemplate>("ExchangeStoreDrawsConfig", [&](const auto& row) {
        Need(Config().FindExchangeStoreTemplate(row.Store), "trader", row.Store);
        Reward(row.Goods->Type, row.Goods->Id);
        Item(row.ExchangeItem);
    });
    Each<TimeLimitTriggerTemplate>("TimeLimitTriggersConfig", [&](const auto& row) {
        Texts(row.TextId);
        for (const int32_t shop : row.DealClasss)
            Need(Config().FindShopTemplate(shop), "shop", shop);
    });

    Each<PlayerLevelTemplate>("PlayerLevelsConfig", [&](const auto& row) { Rewards(row.Rewards); });
    Each<VIPLevelTemplate>("VIPLevelsConfig", [&](const auto& row) { Rewards(row.Rewardss); });
    Each<TaskTemplate>("TasksConfig", [&](const auto& row) {
        Texts(row.TextId);
        if (row.GroupText) Texts(row.GroupText);
        // The parameter is a stage only under this condition.
        if (row.Condition == TaskCondition::StageWon) Stage(row.ConditionParam);
        Rewards(row.TaskRewards);
        Items(row.PhaseRewards);
    });
    Each<TaskPointRewardTemplate>("TaskPointRewardsConfig",
                                  [&](const auto& row) { Items(row.PhaseRewards); });
    Each<ActivityChapterTemplate>("ActivityChaptersConfig", [&](const auto& row) {
        Texts(row.Name, row.DescId);
        Need(!row.ShopId || Config().FindShopTemplate(row.ShopId), "shop", row.ShopId);
    });
    Each<ActivityTemplate>("ActivitysConfig", [&](const auto& row) {
        Texts(row.TitleId);
        Need(Config().GetActivityChapter(row.ChapterId), "event", row.ChapterId);
        Rewards(row.Rewards);
    });
    Each<BountyClubTemplate>("BountyClubsConfig", [&](const auto& row) {
        Need(Config().GetActivityChapter(row.ChapterId), "event", row.ChapterId);
        Reward(row.Reward->Type, row.Reward->Id);
        Rewards(row.AdvancedRewards);
    });
    // Gathered from the quests and then asked by the bounty levels below, which therefore must
    // come second.
    std::set<std::array<int32_t, 3>> quests;  // type, quality and reward
    Each<BountyQuestTemplate>("BountyQuestsConfig", [&](const auto& row) {
        Texts(row.NameText, row.DescriptionText);
        Reward(row.Rewards->Type, row.Rewards->Id);
        // Heroes are chosen by profession alone.
        int32_t heroes = 0;
        for (const auto& condition : row.HeroConditions)
            if (condition.Type == 2) heroes += condition.Num;
        // The professions' numbers must add up to the whole party: for three heroes 2 and 1 will
        // do, while 2 alone leaves one place that no condition describes.
        Need(heroes == row.HeroNum, "professions of all heroes", row.Id);
        quests.insert({row.Type, row.Star, row.RewardType});
    });
    Each<BountyLevelTemplate>("BountyLevelsConfig", [&](const auto& row) {
        for (const auto& drop : row.Dropss) {
            // Every combination must have a quest: three qualities and two rewards ask for twelve,
            // as each is needed for both types. RewardId here is matched with a quest's
            // RewardType.
            for (const auto& reward : row.RewardTypes)
                for (const int32_t type : {1, 2})
                    Need(quests.contains({type, drop.Star, reward.RewardId}), "bounty of quality", drop.Star);
        }
    });
    Each<UnlockFunctionTemplate>("UnlockFunctionsConfig", [&](const auto& row) {
        if (row.UnlockStage) Stage(row.UnlockStage);
    });
    Each<MailTextTemplate>("MailTextsConfig", [&](const auto& row) {
        Texts(row.TitleId, row.ContentId);
        // The post's list cuts a title there.
        const auto* const title = Config().FindTextTemplate(row.TitleId);
        // Counts bytes, and only in English. A title that does not exist has been reported by
        // Texts() already.
        Need(!title || title->English.size() <= 12, "room for the title of letter", row.Id);
    });

    // No walk leads through this single record, so the name is set by hand; otherwise its problems
    // would be blamed on the last letter above.
    m_where = "GlobalConfig";
    const GlobalConfigTemplate& global = *ConfigManager::Global();
    for (const auto& item : global.PlayerDefaultItems)
        Reward(item.Type, item.ItemId);
    for (const int32_t hero : global.PlayerDefaultHeroFormats)
        Hero(hero);
    for (const int32_t hero : global.WishListDefaultHeros)
        Hero(hero);
    for (const auto& hero : global.HeroBackNormalHeros)
        Hero(hero.HeroId);
    Items(global.HeroArchiveRewards);
    Item(global.PvpChallenge->CostId);
    Rewards(global.MazeRound1BoxRewardss);
    Rewards(global.MazeRound2BoxRewardss);
    Rewards(global.FirstMazeRoundBoxRewardss);
}

TEST_F(ContentTest, TextsAreThereInBothLanguages) {
    Each<TextTemplate>("TextsConfig", [&](const auto& row) {
        Need(!row.English.empty() && !row.ChineseSimplified.empty(), "second language for", row.Id);
        Need(PlaceholdersOf(row.English) == PlaceholdersOf(row.ChineseSimplified), "equal placeholders in",
             row.Id);
    });

    const std::string files[] = {"English.csv", "Chinese.csv"};
    // Index 0 is English and 1 is Chinese, as in `files`; the comparison below relies on this
    // order.
    std::map<std::string, std::string> texts[2];
    for (int i = 0; i < 2; ++i) {
        std::istringstream lines(ReadFile("Localized/" + files[i]));
        for (std::string line; std::getline(lines, line);) {
            const std::string key = line.substr(0, line.find(','));
            // A line without a comma is all key. The limit then leaves an empty text: for "abc"
            // the start is 3, not 4, which substr would answer with an exception.
            const std::string text = line.substr(std::min(key.size() + 1, line.size()));
            // The first text is kept for the comparison below, and the second is only reported.
            if (!texts[i].emplace(key, text).second)
                m_problems.push_back(files[i] + ": " + key + " comes twice");
            if (!text.starts_with('"') && text.find(',') != std::string::npos)
                m_problems.push_back(files[i] + ": " + key + " has a comma and no quotes");
        }
    }
    // Each language is searched for the keys of the other, so a gap shows on either side.
    // Placeholders are compared on the first round only, or every difference would be listed
    // twice.
    for (int i = 0; i < 2; ++i) {
        for (const auto& [key, text] : texts[i]) {
            const auto other = texts[1 - i].find(key);
            if (other == texts[1 - i].end())
                m_problems.push_back(files[1 - i] + ": no " + key);
            else if (i == 0 && PlaceholdersOf(text) != PlaceholdersOf(other->second))
                m_problems.push_back(files[1] + ": " + key + " has other placeholders than in English");
        }
    }
    // If both files were missing, two empty lists would agree perfectly. This keeps that from
    // passing.
    EXPECT_GT(texts[0].size(), 300u);
}

TEST_F(ContentTest, CallsHaveTheOddsThatTheyTell) {
    // By the packages' order: everybody, friends, and the three pairs of professions.
    constexpr int32_t DrawTemplate::* WEIGHTS[] = {
        &DrawTemplate::BaseWeight, &DrawTemplate::FriendshipWeight, &DrawTemplate::TankWarriorWeight,
        &DrawTemplate::WizardSniperWeight, &DrawTemplate::MedicRangerWeight};
    const auto draws = Rows<DrawTemplate>("DrawsConfig");
    for (const auto& package : Rows<CardPackageTemplate>("CardPackagesConfig")) {
        std::map<int32_t, int32_t> sums;  // by quality
        int32_t all = 0;
        for (const auto& draw : draws) {
            const int32_t weight = draw.*WEIGHTS[package.Id - 1];
            // Every quality goes into the total, also those for which no rate is compared below.
            sums[draw.DrawClass] += weight;
            all += weight;
        }
        const auto compare = [&](const char* column, int32_t quality, const std::string& told) {
            // Whole percents, rounded down: 46 of 1000 gives "4%". The told text must have exactly
            // this form, and a quality that is never drawn gives "0%".
            const std::string odds = std::to_string(100 * sums[quality] / all) + "%";
            if (odds == told) return;
            m_problems.push_back("CardPackagesConfig " + std::to_string(package.Id) + ": " + column + " is " +
                                 odds + " by DrawsConfig, not " + told);
        };
        compare("GreenRate", 1, package.GreenRate);
        compare("BlueRate", 3, package.BlueRate);
        compare("PurpleRate", 5, package.PurpleRate);
    }
}

TEST_F(ContentTest, GoingOnPays) {
    // These tables are one sequence each, from the first row to the last. Two levels may cost the
    // same, but a later one must not cost less.
    Rises<HeroLevelTemplate>("HeroLevelsConfig", "gold", [](const auto& row) { return row.GoldCost; });
    Rises<HeroLevelTemplate>("HeroLevelsConfig", "experience", [](const auto& row) { return row.ExpCost; });
    Rises<HeroGrowthTemplate>("HeroGrowthsConfig", "growth", [](const auto& row) { return row.LevelRate; });
    Rises<HeroClassTemplate>("HeroClasssConfig", "strength",
                             [](const auto& row) { return row.BaseHeroClassRate; });
    Rises<HeroClassTemplate>("HeroClasssConfig", "highest level",
                             [](const auto& row) { return row.LevelLimit; });
    Rises<PlayerLevelTemplate>("PlayerLevelsConfig", "experience", [](const auto& row) { return row.EXP; });
    Rises<VIPLevelTemplate>("VIPLevelsConfig", "points", [](const auto& row) { return row.VIPPoint; });
    Rises<MindlinkTemplate>("MindlinksConfig", "price", [](const auto& row) { return row.Diamond; });
    Rises<CountPriceTemplate>("CountPricesConfig", "price",
                              [](const auto& row) { return row.BuyHeroPackageSpace; });

    // Rows of one skill or artifact share everything but the last two digits: 101203 and 101204
    // both belong to 1012, and 101301 starts anew.
    const auto family = [](const auto& row) { return row.Id / 100; };
    Rises<SkillLevelTemplate>("SkillLevelsConfig", "strength", family,
                              [](const auto& row) { return row.SkillPower; });
    Rises<ArtifactTemplate>("ArtifactsConfig", "strength", family,
                            [](const auto& row) { return row.PowerRate; });
    const auto monster = [](const auto& row) { return row.MonsterId; };
    Rises<MonsterLevelTemplate>("MonsterLevelsConfig", "life", monster,
                                [](const auto& row) { return row.HP; });
    Rises<MonsterLevelTemplate>("MonsterLevelsConfig", "attack", monster,
                                [](const auto& row) { return row.Attack; });
    const auto equipClass = [](const auto& row) { return row.Class; };
    Rises<EquipLevelTemplate>("EquipLevelsConfig", "cost", equipClass,
                              [](const auto& row) { return row.MaterialCost; });

    // Of one slot, from level to level and on into the next quality.
    const auto slot = [](const auto& row) { return row.Professional * 10 + row.Position; };
    std::vector<EquipValueTemplate> gear = Rows<EquipValueTemplate>("EquipValuesConfig");
    // The table does not have to keep a slot's rows together, so they are gathered first. The sort
    // must be stable: it leaves the rows of a slot in the table's order, which is the order to be
    // checked.
    std::ranges::stable_sort(gear, {}, slot);
    // Rises() reads its rows from the file and could not see the sorted ones, so the comparison is
    // written out. Only the first attribute is looked at.
    for (size_t i = 1; i < gear.size(); ++i) {
        const bool falls = slot(gear[i]) == slot(gear[i - 1]) &&
                           gear[i].Attributes[0].Value < gear[i - 1].Attributes[0].Value;
        Need(!falls, "rising strength of gear", gear[i].LevelId);
    }

    // Along the campaign; other modes have their milestones.
    const auto road = [](const auto& row) { return std::pair(row.Chapter, row.Type > 2 ? row.ID : 0); };
    Rises<DuplicateTemplate>("DuplicatesConfig", "level", road, [](const auto& row) {
        // A stage without a suggestion counts as 0, so on the road it is reported when it follows
        // one that has a level. Empty rewards below work the same way.
        return row.RecommendPower ? row.RecommendPower->Level : 0;
    });
    Rises<DuplicateTemplate>("DuplicatesConfig", "reward", road,
                             [](const auto& row) { return row.Bonuss.empty() ? 0 : row.Bonuss[0].Num; });
    // Only the first draw of each row is compared, so it has to be the same kind of income all
    // along the table.
    Rises<HangUpTemplate>("HangUpsConfig", "income", [](const auto& row) { return row.ItemDraws[0].Num; });
}

// Here a quarter of what a hero's next level costs at the suggested one, in coins and books.
TEST_F(ContentTest, FirstVictoriesAreWorthwhile) {
    Each<DuplicateTemplate>("DuplicatesConfig", [&](const auto& row) {
        const bool isOnTheRoad = row.Type <= 2 && row.RecommendPower;
        const auto* const next =
            isOnTheRoad ? Config().FindHeroLevelTemplate(row.RecommendPower->Level + 1) : nullptr;
        // Also ends here for a suggestion at the highest level, which has no next one to pay for.
        if (!next) return;
        // The order of the rewards matters: coins first, then books. The quarter is rounded down,
        // so a cost of 1003 asks for 250. With fewer than two rewards, at() throws and the test
        // fails there.
        Need(row.Bonuss.at(0).Num >= next->GoldCost / 4, "coins that count at stage", row.ID);
        Need(row.Bonuss.at(1).Num >= next->ExpCost / 4, "books that count at stage", row.ID);
    });
}

TEST_F(ContentTest, TradersGearIsBetterThanWhatComesInByItself) {
    // The best quality that any idle stage drops. It has to be complete before the trader's goods
    // are measured against it.
    int32_t found = 0;  // quality
    Each<HangUpTemplate>("HangUpsConfig", [&found](const auto& row) {
        for (const auto& drop : row.DropTimes)
            found = std::max(found, drop.ClassId);
    });
    Each<ExchangeStoreDrawTemplate>("ExchangeStoreDrawsConfig", [&](const auto& row) {
        if (row.Goods->Type != GEAR) return;
        // Equal is not enough: if idling brings quality 4, the trader's gear must be 5 or higher.
        Need(Config().FindEquipValueTemplate(row.Goods->Id)->Class > found, "use for gear", row.Goods->Id);
    });
}

// Neighbours wear it, and so do the heroes whom they lend.
TEST_F(ContentTest, UsualGearCanBeHad) {
    // The best quality among the trader's goods and the stages' first rewards. Gear from other
    // sources, such as draws or idling, is not counted, so both walks must be done before the hero
    // levels are checked.
    int32_t best = 0;
    const auto count = [&best](const auto& goods) {
        if (goods.Type == GEAR) best = std::max(best, Config().FindEquipValueTemplate(goods.Id)->Class);
    };
    Each<ExchangeStoreDrawTemplate>("ExchangeStoreDrawsConfig", [&](const auto& row) { count(*row.Goods); });
    Each<DuplicateTemplate>("DuplicatesConfig",
                            [&](const auto& row) { std::ranges::for_each(row.Bonuss, count); });
    Each<HeroLevelTemplate>("HeroLevelsConfig", [&](const auto& row) {
        Need(row.Equipment->ClassId <= best, "way to the gear of hero level", row.Level);
    });
}

// The fire pays for all levels of the qualities below, also where a stage gave the piece as it is.
TEST_F(ContentTest, FoundGearMeltsToLessThanItsStageBrings) {
    constexpr int32_t GOLD = 601001, ALL_LEVELS = 5;
    Each<DuplicateTemplate>("DuplicatesConfig", [&](const auto& row) {
        // Only stages whose first reward is gold can be compared; its Num is the sum that the gear
        // is held against.
        if (row.Bonuss.empty() || row.Bonuss[0].Id != GOLD) return;
        for (const auto& bonus : row.Bonuss) {
            if (bonus.Type != GEAR) continue;
            const int32_t quality = Config().FindEquipValueTemplate(bonus.Id)->Class;
            // Starts anew for each piece, so several pieces of one stage are measured one by one
            // and not together.
            int32_t melted = 0;
            for (const auto* const level : Config().GetEquipLevelTemplates(0, ALL_LEVELS, quality))
                melted += level->GoldenCost;
            // Equal is already too much: with 1000 coins, gear that melts to 900 passes and gear
            // that melts to 1000 is reported.
            Need(melted < row.Bonuss[0].Num, "more coins than its gear brings at stage", row.ID);
        }
    });
}

}  // namespace
}  // namespace VelmorGames
