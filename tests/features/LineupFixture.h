/*
 * Gives lineup tests a small world to work in: tables with eight heroes, a story stage and a maze
 * stage, a player who owns nine cards, and a lineup view model. The constructor loads the tables,
 * creates the global player Me and fills it; the destructor destroys Me. A test calls Open to
 * enter a stage, then taps cards or tiles and compares local ids through the helpers.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "config/Tables.h"
#include "features/lineup/UILineupViewModel.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {

// Heroes 100001 to 100008, of professions 1, 1, 2, 2, 3, 3, 4, 4 and, from 1 to 8, of that local id. Hero 9 is a second
// 100001.
class LineupTest : public RegistryTest {
protected:
    static constexpr int STAGE = 510101, MAZE_STAGE = 560101;

    LineupTest() {
        using namespace Template;
        const auto hero = [](int number) {
            return HeroTemplate{.Id = 100000 + number,
                                .Elemental = number,
                                .DefaultClass = 1,
                                .Profession = (number + 1) / 2,
                                .Cost = 10};
        };
        Load<HeroTemplate>("HerosConfig",
                           {hero(1), hero(2), hero(3), hero(4), hero(5), hero(6), hero(7), hero(8)});
        Load<ChapterTemplate>("ChaptersConfig", {{.ID = 5101, .Type = 1}, {.ID = 5601, .Type = 7}});
        // STAGE has six seats, takes one hero of profession 1 and refuses hero 100008. Its
        // restriction makes heroes of profession 3 cost more.
        Load<DuplicateTemplate>(
            "DuplicatesConfig",
            {{.ID = STAGE,
              .Chapter = 5101,
              .Type = 1,
              .Restricts = {{.Type = 2, .Param1 = 3, .Param2 = 1, .Param3 = 5000}},
              .HeroConditions = {{.Type = 21, .Id = 1, .Num = 1}, {.Type = 42, .Id = 100008}},
              .CandidateHero = 6},
             {.ID = MAZE_STAGE,
              .Chapter = 5601,
              .Type = 9,
              .Restricts = {{.Type = 1, .Param1 = 2}},
              .CandidateHero = 8}});
        Load<DuplicateDesignTemplate>("DuplicateDesignsConfig",
                                      {{.ID = STAGE, .SceneName = "SC_A", .DesignName = "Levels/1"}});
        // Bars heroes whose Elemental is 5, which is hero 5 alone. Its second restriction names no
        // profession, so it applies to hero 1 as well.
        Load<MazeDebuffTemplate>("MazeDebuffsConfig",
                                 {{.Id = 7,
                                   .Restricts = {{.Type = 5, .Param1 = 30}, {.Type = 2, .Param3 = 5000}},
                                   .HeroConditions = {{.Type = 11, .Id = 5, .Num = 0}}}});
        // Needs two heroes of profession 1 and works on those of class 1.
        Load<PvpTeamBuffTemplate>("PvpTeamBuffsConfig",
                                  {{.Id = 1,
                                    .BuffFunctions = {{.Type = 2, .Num = 500}, {.Type = 14, .Num = 550}},
                                    .EffectClass = 1,
                                    .HeroConditions = {{.Type = 22, .Id = 1, .Num = 2}}}});
        // 100099 isn't in the hero table, so the usual lineup comes down to heroes 3 and 5.
        Config().LoadAsset(
            "GlobalConfig",
            Codec::Encode(GlobalConfigTemplate{.PlayerDefaultHeroFormats = {100003, 100099, 100005}}));
        Me::Create();
        Me& me = *Me::Instance();
        // Saved lineups are stored under this id followed by the name of the list, as in
        // meSelectedCardList.
        me.ID = "me";
        for (int id = 1; id <= 9; ++id)
            me.AddCard(MakeCard(id == 9 ? 1 : id, id));
    }
    ~LineupTest() override { Me::Destroy(); }

    static std::shared_ptr<Card> MakeCard(int number, int localId) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(100000 + number);
        card->LocalId = localId;
        // Levels fall as numbers rise, 19 for hero 1 and 12 for hero 8. Hero 9, made from number
        // 1, has 19 too.
        card->SetLevel(20 - number);
        return card;
    }
    static std::shared_ptr<Card> CardOf(int id) { return Me::Instance()->GetCardByLocalId(id); }
    // The friend's id makes a card a borrowed one. Tests give such cards negative local ids, apart
    // from those of the player's own.
    static std::shared_ptr<Card> Borrowed(int number, int localId) {
        std::shared_ptr<Card> card = MakeCard(number, localId);
        card->FriendPlayerId = "friend";
        return card;
    }
    // Stage and mode have to be set before InitData. Tile can find a card after the last call
    // here.
    void Open(int stage, BattleMode mode = BattleMode::PVENormal) {
        m_lineup.DuplicateId = stage;
        m_lineup.BattleMode = mode;
        m_lineup.InitData();
        m_lineup.GetFilterCards();
    }
    static std::vector<int> IdsOf(const std::vector<std::shared_ptr<Card>>& cards) {
        std::vector<int> ids;
        // An empty seat becomes 0, so that gaps between seats show up in a comparison.
        for (const auto& card : cards)
            ids.push_back(card ? card->LocalId : 0);
        return ids;
    }
    // The card must have a tile: the result of the search is dereferenced unchecked. One star is
    // for the iterator, the other for the pointer it leads to.
    const UICardItemViewModel& Tile(int id) const {
        return **std::ranges::find(m_lineup.CardCollection, id, &UICardItemViewModel::CardLocalId);
    }

    test::TestPlatform m_platform;
    // Built before the constructor's body, so Me doesn't exist yet at that time, and destroyed
    // after Me is gone.
    UILineupViewModel m_lineup;
};

}  // namespace VelmorGames
