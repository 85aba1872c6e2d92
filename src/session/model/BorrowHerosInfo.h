#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "protocol/mate_groups.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

class Card;

// Heroes lent among friends, in both directions. Belongs to Me.
class BorrowHerosInfo : public ModelBase {
public:
    // Heroes that the player has borrowed or asked for. A new period forgets the last one's.
    void Create(const Protocol::S2CBorrowHerosNtf& ntf);
    // Others ask for the player's heroes.
    void ApplyNotice(const Protocol::S2CBorrowHeroNoticeNtf& ntf);
    void RemoveNotice(int32_t heroId);
    // The player's applications of one applicant, for every hero.
    void RemoveNotice4Player(std::string_view playerId);
    void AddApplyNotice(const Protocol::BorrowHeroItemProto& item);
    void RemoveApplyNotice(const Protocol::BorrowHeroItemProto& item);
    void UpdateMazeBorrowInfo(const std::vector<int32_t>& usedBottowHeroIndexs);

    // Their Master is the lender, and their local ids are negative.
    std::vector<std::shared_ptr<Card>> BorrowHeroList;
    std::vector<Protocol::BorrowHeroNoticeProto> Notices;      // one for each own hero
    std::vector<Protocol::BorrowHeroItemProto> ApplyingHeros;  // what the player has asked for
    std::vector<int32_t> MazeBorrowHeroesIndex;                // used up in this run of the maze
    // Of this period, which began at BeginTime.
    int32_t MainUsedCount = 0;
    int32_t ResourceUsedCount = 0;
    int64_t BeginTime = 0;
    int32_t OverFriendShip = 0;  // points earned by lending

private:
    void AddBorrowed(const Protocol::BorrowHeroProto& entry, int32_t& localId);
};

}  // namespace VelmorGames
