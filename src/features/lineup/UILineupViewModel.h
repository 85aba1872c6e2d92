#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "battle/BattleTypes.h"
#include "config/Templates.h"
#include "features/lineup/TeamBuffs.h"
#include "platform/rx/Collection.h"
#include "protocol/modes.h"
#include "protocol/records.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/UIScreenViewModel.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames {

class Player;
struct BattleRestrict;

// Who fights, and where. Every mode fills one and opens the lineup screen with it. It knows the rules: who may
// sit down, who is locked, what the saved lineup was. Opened without a stage it takes Me's current one.
class UILineupViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UILineupViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using CardPtr = std::shared_ptr<Card>;
    using Tile = std::shared_ptr<UICardItemViewModel>;

    // === What the opener says

    VelmorGames::BattleMode BattleMode = VelmorGames::BattleMode::Unknow;
    int DuplicateId = 0;
    bool IsPvpDefendSetting = false;  // the player's own defence in the arena is being set up
    bool IsAutoFight = false;         // the battle repeats the last report of its chapter
    int SurvivalCurrentLevelWipeRecord = 0;

    int MazeId = 0;
    int MazeMainDuplicateId = 0;
    int MazeLevel = 0;
    int MazeDebuffId = 0;
    std::vector<Protocol::MazeDuplicateProto::BuffProto> MazeBuffs;

    std::shared_ptr<Player> TargetPlayer;
    Codec::Optional<Protocol::PlayerSummaryInfoProto> PlayerEnemy;
    bool PvpEnemyIsRobot = false;
    std::vector<int32_t> PvpEnemyDefendHeroes;  // for a rival whose cards aren't known
    std::vector<CardPtr> PvpEnemyDefendCards;
    bool IsRepeatedChallenges = false;

    // === What the screen shows

    Collection<Tile> CardCollection;   // filtered
    std::vector<CardPtr> Cards;        // all who could go
    std::vector<CardPtr> LineupCards;  // those who go, in the order in which they were placed
    std::vector<CardPtr> Seats;        // the same by seat; null where nobody sits
    std::vector<std::shared_ptr<UIArenaTeamBuffItemViewModel>> PvpTeamBuffs;
    std::vector<int> ActivatedBlueBuffs, ActivatedRedBuffs;  // of the own lineup, and of the opponent's
    bool IsFilterFaction = false;
    int FilterID = 0;
    Signal<> OnLineupChanged;
    bool FormationChanged = false;  // by hand, since a saved team sat down or was saved

    Command<> FightCmd;
    Command<> SetDefendCmd;

    const Template::DuplicateTemplateX* DuplicateTemplate() const;
    bool IsTeachStage() const;
    bool IsResourceStage() const;
    // Against another player, with team buffs.
    virtual bool IsArena() const { return BattleMode == VelmorGames::BattleMode::PVPNormal; }
    // Nobody can be placed or taken away.
    bool IsFixed() const { return IsTeachStage() || IsAutoFight; }
    int ChapterId() const;
    virtual int CandidateHero() const;  // seats

    void Read(ISerializerStream& stream) override;
    void Write(ISerializerStream& stream) const override;

    // === Sitting down

    // Once the opener has filled it: cards, seats, conditions, and the lineup of teaching stages.
    void InitData();
    // The player model has new cards after a reconnection: the same heroes, but for those who are gone.
    void RenewCards();
    // Borrowed heroes go home at any time, and those who stay are numbered anew. False when one has left the lineup.
    bool RenewBorrowed();
    // Places the card, or takes it away again. Nothing happens when every seat is taken.
    void OnItemClicked(const CardPtr& card);
    void SelectedOnClick(int seat);
    // In place of the whole lineup; who isn't allowed leaves an empty seat.
    void OnSetFormation(const std::vector<CardPtr>& cards);
    // By local ids, without asking for limits: what the server or a report says.
    void SetAutoFightLineup(const std::vector<int32_t>& formation);
    void OnAutoFill();  // the strongest, whoever sat there before
    void AutoFill();    // only the empty seats

    // === Who may

    virtual CardLimitStatus CheckLimit(const Card& card) const;
    static CardLimitStatus CheckLimit(const Template::DuplicateTemplateX* stage,
                                      const std::vector<CardPtr>& cards, const Card& card,
                                      const std::vector<ConditionInfo>& debuffConditions);
    // The same without asking where borrowed heroes may go.
    static CardLimitStatus CheckConditions(const Template::DuplicateTemplateX* stage,
                                           const std::vector<CardPtr>& cards, const Card& card,
                                           const std::vector<ConditionInfo>& debuffConditions);
    bool IsInLineup(const Card& card) const;
    bool IsSameTemplate(const Card& card) const;
    bool CheckBorrowCardLimit(const Card& card) const;
    bool CanSelect(const Card& card) const;
    int GetEnemySlotIndex() const;  // the first empty seat; the seats' number when there is none
    bool IsFull() const { return GetEnemySlotIndex() >= static_cast<int>(Seats.size()); }
    CardPtr GetFreeCard() const;

    // === The list

    void GetFilterCards();
    // What is special about the battle: the stage's rules, or in their place those of a maze's room.
    std::vector<BattleRestrict> Restricts() const;
    // Whether its hero costs more there than elsewhere.
    bool CheckCostUp(const Card& card) const;

    // === The lineup is kept on this machine, by player and kind

    void SetLineup(const std::string& key);
    void SaveLineup() const;
    void OnClearPlayerPrefs() const;

    // Works out again which team buffs a side has, after `card` came or went.
    void CalculateTeamBuff(const Card& card, bool isBlue);

protected:
    // Whether borrowed heroes come along into chapters of this type.
    virtual bool MayBorrow(int chapterType) const;
    virtual void Changed();

private:
    void FindCards();
    void SetTeachLineup();
    void EmptySeats();
    void Place(const CardPtr& card, int seat);
    void Remove(const CardPtr& card);
    void CheckLock(UICardItemViewModel& tile) const;
    std::string StoreKey() const;

    std::vector<ConditionInfo> DebuffHeroConditions;
    std::string m_saveKey;
};

}  // namespace VelmorGames
