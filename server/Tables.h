/*
 * Holds the design data in memory for the rules of the server to read. A Table keeps the decoded
 * rows in the order of their file and an index of pointers into them, so that rules can either
 * walk the rows or look one up by its key. Tables gathers these with the global settings and the
 * recorded fights, and fills them all in its constructor. The rules get at them through the game
 * as constant data, and rows refer to one another by number.
 */
#pragma once

#include <string>
#include <vector>

#include "config/IdMap.h"
#include "server/Fights.h"
#include "tables/chapters.h"
#include "tables/global.h"
#include "tables/heroes.h"
#include "tables/items.h"
#include "tables/modes.h"
#include "tables/players.h"
#include "tables/shops.h"

namespace VelmorGames::LocalServer {

// The rows of one table in their order, and by number.
template <class T>
class Table {
public:
    Table() = default;
    // The vector is moved into its place first and indexed only then, since the index holds
    // addresses of its elements.
    Table(std::vector<T> rows, int32_t T::* key) : m_rows(std::move(rows)) {
        // The reference is needed: with a copy for each row, the index would point at a loop
        // variable that is gone.
        for (const T& row : m_rows)
            m_byKey.TryAdd(row.*key, &row);
    }

    // Null when there is none.
    const T* Find(int32_t key) const { return m_byKey.Find(key); }
    // Walks the rows in the order of the file, on which callers build: the arena takes the first
    // place in it that isn't won yet.
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }
    size_t size() const { return m_rows.size(); }

private:
    // No method adds or removes rows after the constructor, as a reallocation would leave the
    // index with dead pointers.
    std::vector<T> m_rows;
    IdMap<const T> m_byKey;
};

// The design tables as far as the server's rules need them: the same files that the game loads.
struct Tables {
    // From the folder "Tables" of the shipped files. Throws std::runtime_error when one can't be read.
    explicit Tables(const std::string& folder);
    // A memberwise copy would carry over indexes that point into the rows of the original.
    Tables(const Tables&) = delete;

    Template::GlobalConfigTemplate m_global;
    Table<Template::HeroTemplate> m_heroes;
    Table<Template::HeroClassTemplate> m_heroClasses;
    Table<Template::HeroLevelTemplate> m_heroLevels;
    // Loaded without a key, so its rows can only be walked.
    std::vector<Template::HeroGrowthTemplate> m_heroGrowths;
    Table<Template::ItemTemplate> m_items;
    Table<Template::EquipValueTemplate> m_gear;
    Table<Template::EquipLevelTemplate> m_gearLevels;
    Table<Template::EquipUpgrateTemplate> m_gearUpgrades;
    Table<Template::ArtifactTemplate> m_artifacts;
    Table<Template::PlayerLevelTemplate> m_playerLevels;
    Table<Template::VIPLevelTemplate> m_vipLevels;
    Table<Template::ChapterTemplate> m_chapters;
    // A stage names its chapter, and the type of that chapter tells what it is for; the places of
    // the arena are among them.
    Table<Template::DuplicateTemplate> m_stages;
    Table<Template::DuplicateTreasureTemplate> m_treasures;
    Table<Template::HangUpTemplate> m_idleRewards;
    Table<Template::SurvivalDulicateTaskTemplate> m_survivalTasks;
    Table<Template::MazeTemplate> m_mazeRooms;
    Table<Template::MazeDebuffTemplate> m_mazeDebuffs;
    // Searched by reward type and span of ranks, not by key.
    Table<Template::PvpRankRewardTemplate> m_arenaRewards;
    Table<Template::MindlinkTemplate> m_links;
    Table<Template::MateGroupTemplate> m_mateGroups;
    Table<Template::DrawTemplate> m_draws;
    Table<Template::DrawGroupTemplate> m_drawGroups;
    Table<Template::ShopTemplate> m_shops;
    Table<Template::GoodsTemplate> m_goods;
    Table<Template::GoodsContentTemplate> m_goodsContents;
    Table<Template::GoodsPayIdTemplate> m_payIds;
    Table<Template::TimeLimitTriggerTemplate> m_offers;
    Table<Template::CountPriceTemplate> m_countPrices;
    Table<Template::ExchangeStoreTemplate> m_stores;
    Table<Template::ExchangeStoreDrawTemplate> m_storeGoods;
    Table<Template::TaskTemplate> m_tasks;
    Table<Template::TaskPointRewardTemplate> m_taskBoxes;
    // The single rewards of events; the ChapterId of each leads to its event in
    // m_activityChapters.
    Table<Template::ActivityTemplate> m_activities;
    Table<Template::ActivityChapterTemplate> m_activityChapters;
    Table<Template::BountyClubTemplate> m_clubs;
    Table<Template::UnlockFunctionTemplate> m_functions;
    Table<Template::BountyLevelTemplate> m_bountyLevels;
    Table<Template::BountyQuestTemplate> m_bounties;
    Table<Template::GuideTemplate> m_guides;
    // Battles between neighbours, who are given by their position, counted from 1.
    std::vector<Fight> m_fights;
};

}  // namespace VelmorGames::LocalServer
