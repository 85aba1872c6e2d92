#pragma once

#include <string>
#include <utility>
#include <vector>

#include "config/GeneratorUtility.h"
#include "config/IdMap.h"
#include "tables/chapters.h"
#include "tables/heroes.h"
#include "tables/players.h"
#include "tables/shops.h"

// What the game adds to some of the table records: texts and records of other tables.
//
// All of them are handed out as const. Columns stay as the tables have them; fields marked mutable are links
// that the registry makes while it loads, and what the store tells of its goods. What a player has reached
// stands in the player model.
namespace VelmorGames::Template {

struct HeroTemplateX : HeroTemplate {
    // In the language of the moment.
    std::string Name() const;
    std::string Description() const;
};

struct MonsterTemplateX : MonsterTemplate, ConfigGenerator::IDelayInit {
    // Adds the monster to the heroes, where battles look everybody up. A hero of the same number wins.
    void DelayInit() override;
};

struct DuplicateTemplateX;

struct ChapterTemplateX : ChapterTemplate {
    enum class State { kLock = 1, kUnLock = 2, kInvisible = 3 };

    ChapterTemplateX() = default;
    explicit ChapterTemplateX(ChapterTemplate&& record) : ChapterTemplate(std::move(record)) {}

    // The first stage whose Order is 1, or null.
    const DuplicateTemplateX* GetFirstDuplicateTemplateX() const;

    mutable IdMap<const DuplicateTemplateX> dictMission;  // its stages
};

// A stage. "Duplicate" is the tables' word for it.
struct DuplicateTemplateX : DuplicateTemplate {
    enum class State { kLock = 1, kOpen = 2, kUnLock = 3, kInvisible = 4, kOpenInvisible = 5 };

    DuplicateTemplateX() = default;
    explicit DuplicateTemplateX(DuplicateTemplate&& record);

    mutable std::vector<const WaveTemplate*> waveList;
    mutable const DuplicateTemplateX* TuxiDuplicateTemplate = nullptr;  // the raid beside this stage
};

struct StoryTemplateExt : StoryTemplate {
    enum class ActionTypeEnum {
        Dialogue = 1,
        Narrator = 2,
        DialogueAndIndicate = 3,
        DialogueAndFoce = 4,
        DialogueAndImage = 5,
        DialogueAndFoceDownUp = 6,
        CloseHeroMenu = 7,
        Darg = 8,
    };
    ActionTypeEnum GetActionType() const { return static_cast<ActionTypeEnum>(ActionType); }

    mutable const StoryTemplateExt* NextTempate = nullptr;  // null on the last step
};

struct DuplicateTreasureTemplateX : DuplicateTreasureTemplate {
    enum class RewardType { Hero = 1, Item = 4, Cost = 10 };
};

// What a shop gives for how much, by the goods row that suits a player's level.
struct ShopOffer {
    double Price = 0;  // rounded to the 15 digits that a decimal price can have
    std::vector<const GoodsContentTemplate*> Contents;  // null where the player chooses
    std::vector<const GoodsContentTemplate*> ContentsCustom;
    int32_t BonusType = -1;
    std::vector<const GoodsContentTemplate*> Bonus;  // null for an unknown content
};

// The record itself holds the offer that counts without a level.
struct ShopTemplateX : ShopTemplate, ShopOffer, ConfigGenerator::IDelayInit {
    enum class OpenRuleType {
        Level = 1,
        Duplicate = 2,
        Hours = 3,
        Week = 4,
        Day = 5,
        Month = 6,
        CreateRoleTime = 7,
        Vip = 8,
    };

    // Month cards have a level; it belongs to the player, so whoever shows or sells one asks here.
    ShopOffer OfferAt(int32_t level) const;
    void DelayInit() override;

    // The store's own price where it has told us, else the table's.
    float DisplayCash() const { return IsLocallized() ? m_localPrice : static_cast<float>(Price); }
    void SetDisplayCash(float price) const { m_localPrice = price; }
    bool IsLocallized() const { return m_localPrice > 0; }

    std::string PayId;                   // the store's name for these goods; empty when there is none
    mutable bool IsLocallizing = false;  // its local price has been asked for

private:
    mutable float m_localPrice = -1;
};

enum class UnlockFunctionType {
    None = 0,
    MindLink = 1,
    Pvp = 2,
    AdvancePvp = 3,
    WorldBoss = 4,
    Maze = 5,
    AdvanceDraw = 6,
    Raid = 7,
    Lottery = 8,
    Tower = 9,
    ShangJinShe1 = 10,
    ShangjinShe2 = 11,
    ShopNormalPack = 12,
    GrowthPlan = 13,
    Carriage = 14,
    Friend = 15,
    BountyTask = 16,
    WishList = 17,
    ExchangeStone = 18,
    MateGroup = 19,
    ShareEvent = 20,
    Days7Task = 21,
    Days7Login = 22,
    FristCharge = 23,
    Shop = 24,
    Survival = 25,
    MonthCard = 26,
    GuidePackage = 27,
    CrystalPackage = 28,
    Arifact = 29,
    HerosTab = 33,
    BorrowTab = 34,
    HeroAdvance = 35,
    FormationTeams = 36,
};

struct UnlockFunctionTemplateX : UnlockFunctionTemplate {
    UnlockFunctionType Type() const { return static_cast<UnlockFunctionType>(Id); }
};

}  // namespace VelmorGames::Template
