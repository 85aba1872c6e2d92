/*
 * Keeps both sides of hero lending up to date from the server's messages. Create sorts the
 * player's own requests by status: a pending one goes to ApplyingHeros, a granted one becomes a
 * card in BorrowHeroList. ApplyNotice merges what others ask for into Notices, and the two
 * RemoveNotice methods take it out again. These three set the red dot to the number of notices,
 * which counts heroes and not applicants.
 */
#include "session/model/BorrowHerosInfo.h"

#include <algorithm>

#include "session/interfaces/RedDots.h"
#include "session/model/Card.h"

namespace VelmorGames {
namespace {

// Borrowed heroes count their local ids down from here: the lenders' own would meet the player's.
constexpr int32_t FIRST_LOCAL_ID = -10;

// 0 stands for a message without a summary, so such entries compare as the same hero.
int32_t HeroIdOf(const Protocol::BorrowHeroItemProto& item) {
    return item.HeroSummary ? item.HeroSummary->HeroId : 0;
}

int32_t HeroIdOf(const Protocol::BorrowHeroNoticeProto& notice) {
    return notice.HeroSummary ? notice.HeroSummary->HeroId : 0;
}

// Lender and hero together identify an application: the same hero may be asked of two friends.
auto FindApplication(std::vector<Protocol::BorrowHeroItemProto>& items,
                     const Protocol::BorrowHeroItemProto& item) {
    return std::ranges::find_if(items, [&](const Protocol::BorrowHeroItemProto& other) {
        return other.MasterId == item.MasterId && HeroIdOf(other) == HeroIdOf(item);
    });
}

auto FindNotice(std::vector<Protocol::BorrowHeroNoticeProto>& notices, int32_t heroId) {
    return std::ranges::find_if(notices, [=](const auto& notice) { return HeroIdOf(notice) == heroId; });
}

}  // namespace

void BorrowHerosInfo::Create(const Protocol::S2CBorrowHerosNtf& ntf) {
    using Status = Protocol::BorrowHeroItemProto::StatusCode;
    if (ntf.Info) {
        MainUsedCount = ntf.Info->MainUsedCount;
        ResourceUsedCount = ntf.Info->ResourceUsedCount;
        // Another BeginTime means a new period. The lists are emptied before the entries below are
        // read, so what this message brings stays.
        if (BeginTime != ntf.Info->BeginTime) {
            BorrowHeroList.clear();
            Notices.clear();
            ApplyingHeros.clear();
            MazeBorrowHeroesIndex.clear();
            OverFriendShip = 0;
        }
        BeginTime = ntf.Info->BeginTime;
    }

    int32_t localId = FIRST_LOCAL_ID;
    for (const Protocol::BorrowHeroProto& entry : ntf.Heros) {
        if (!entry.Hero) continue;
        if (entry.Hero->Status == Status::Applying) {
            // A pending application that is sent again isn't listed twice.
            if (FindApplication(ApplyingHeros, *entry.Hero) == ApplyingHeros.end())
                AddApplyNotice(*entry.Hero);
        } else if (entry.Hero->Status == Status::Refused) {
            RemoveApplyNotice(*entry.Hero);
        } else if (entry.Hero->Status == Status::Borrowed) {
            AddBorrowed(entry, localId);
        }
    }
}

// Keeps one card for each hero id: the new one replaces the old, whoever lent it. An entry without
// a summary or with an unknown hero adds no card.
void BorrowHerosInfo::AddBorrowed(const Protocol::BorrowHeroProto& entry, int32_t& localId) {
    const int32_t heroId = HeroIdOf(*entry.Hero);
    const auto old = std::ranges::find(BorrowHeroList, heroId, &Card::Id);
    if (old != BorrowHeroList.end()) BorrowHeroList.erase(old);
    if (!entry.Hero->HeroSummary) return;
    const std::shared_ptr<Card> card =
        Card::CreateFormHeroSummaryInfoProto(*entry.Hero->HeroSummary, entry.Equips, entry.Skills);
    if (!card) return;
    card->Master = card->FriendPlayerId = entry.Hero->MasterId;
    // The card comes with the lender's index as its local id. Two such heroes in one message get
    // -10 and -11; an id that is negative already stays. Card::GetPropertieValue takes -1 and 0
    // for cards nobody owns and gives them no mate group bonus, so the count starts below those.
    if (card->LocalId >= 0) card->LocalId = localId--;
    BorrowHeroList.push_back(card);
}

// A hero's first notice is stored whole. For a hero already listed, an empty player list withdraws
// the notice; otherwise each pushed player replaces their former entry and moves to the end: A, B
// and a push of A give B, A.
void BorrowHerosInfo::ApplyNotice(const Protocol::S2CBorrowHeroNoticeNtf& ntf) {
    for (const Protocol::BorrowHeroNoticeProto& pushed : ntf.Notices) {
        const auto notice = FindNotice(Notices, HeroIdOf(pushed));
        if (notice == Notices.end()) {
            Notices.push_back(pushed);
        } else if (pushed.NoticePlayers.empty()) {
            Notices.erase(notice);
        } else {
            for (const auto& player : pushed.NoticePlayers) {
                std::erase_if(notice->NoticePlayers,
                              [&](const auto& old) { return old.PlayerId == player.PlayerId; });
                notice->NoticePlayers.push_back(player);
            }
        }
    }
    RedDots::Current().SetNewNotice(NewNoticeType::BorrowNotice, static_cast<int>(Notices.size()));
}

void BorrowHerosInfo::RemoveNotice(int32_t heroId) {
    const auto notice = FindNotice(Notices, heroId);
    if (notice == Notices.end()) return;
    Notices.erase(notice);
    RedDots::Current().SetNewNotice(NewNoticeType::BorrowNotice, static_cast<int>(Notices.size()));
}

void BorrowHerosInfo::RemoveNotice4Player(std::string_view playerId) {
    for (Protocol::BorrowHeroNoticeProto& notice : Notices) {
        auto& players = notice.NoticePlayers;
        const auto it =
            std::ranges::find_if(players, [=](const auto& player) { return player.PlayerId == playerId; });
        if (it != players.end()) players.erase(it);
    }
    // Notices left without applicants have to go before the count below, since each remaining
    // notice counts for the red dot.
    std::erase_if(Notices, [](const auto& notice) { return notice.NoticePlayers.empty(); });
    RedDots::Current().SetNewNotice(NewNoticeType::BorrowNotice, static_cast<int>(Notices.size()));
}

void BorrowHerosInfo::AddApplyNotice(const Protocol::BorrowHeroItemProto& item) {
    ApplyingHeros.push_back(item);
}

void BorrowHerosInfo::RemoveApplyNotice(const Protocol::BorrowHeroItemProto& item) {
    const auto it = FindApplication(ApplyingHeros, item);
    if (it != ApplyingHeros.end()) ApplyingHeros.erase(it);
}

// Replaces the whole list; nothing is added to the former one.
void BorrowHerosInfo::UpdateMazeBorrowInfo(const std::vector<int32_t>& usedBottowHeroIndexs) {
    MazeBorrowHeroesIndex = usedBottowHeroIndexs;
}

}  // namespace VelmorGames
