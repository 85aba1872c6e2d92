/*
 * Decides which guides are open to the player and records those finished. Whether a guide is open
 * is not stored: OpenGuides works it out on each call from the table, the stored list of finished
 * guides and the player's progress, and two of the three handlers send its result.
 */
#include "server/answers/Guides.h"

#include <algorithm>

#include "protocol/profile.h"
#include "server/Answers.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// Holds and IsGuideOver call each other, so a chain of guides in the table must not lead back to
// itself.
bool IsGuideOver(const Game& game, int32_t id);

// Whoever has come far has done it all, counted or not: some begin there, or were stored before it was counted.
bool HasDone(const Game& game, Deed deed, int32_t times) {
    constexpr int32_t FAR = 510110;
    return game.DeedsEver(deed) >= times || game.HasWon(FAR);
}

// As the table of guides numbers them.
bool Holds(const Game& game, const auto& condition) {
    enum : int32_t { StageWon = 1, StageFought = 2, Calls = 3, Trainings = 4, GuideOver = 5 };
    switch (condition.Type) {
        case StageWon:
            return game.HasWon(condition.Param);
        case StageFought:
            return game.m_player.m_stages.contains(condition.Param);
        case Calls:
            return HasDone(game, Deed::Call, condition.Param);
        case Trainings:
            return HasDone(game, Deed::Training, condition.Param);
        case GuideOver:
            return IsGuideOver(game, condition.Param);
        default:
            // An unknown type counts as unmet, so a guide that needs it to open stays shut.
            return false;
    }
}

bool IsGuideOver(const Game& game, int32_t id) {
    // A guide is over once it is stored as finished, or without that as soon as its finish
    // condition holds.
    if (std::ranges::count(game.m_player.m_guides, id) > 0) return true;
    const auto* const guide = game.m_tables.m_guides.Find(id);
    return guide && guide->FinishCondition && Holds(game, *guide->FinishCondition);
}

S2CGuideComplateAck FinishGuide(Game& game, const C2SGuideComplateReq& request) {
    using Code = S2CGuideComplateAck::ResultCode;
    S2CGuideComplateAck reply;
    if (game.m_tables.m_guides.Find(request.GuideId)) {
        std::vector<int32_t>& finished = game.m_player.m_guides;
        // Finishing a guide again still succeeds, but its id is stored once.
        if (!std::ranges::count(finished, request.GuideId)) finished.push_back(request.GuideId);
        reply.Code = Code::Success;
    }
    reply.GuideIds = OpenGuides(game);
    return reply;
}

S2CGuideListAck TellGuides(Game& game, const C2SGuideListReq&) {
    return {.Code = S2CGuideListAck::ResultCode::Success, .GuideIds = OpenGuides(game)};
}

S2CGuideLogAck NoteGuide(Game&, const C2SGuideLogReq&) {
    return {};
}

}  // namespace

std::vector<int32_t> OpenGuides(const Game& game) {
    std::vector<int32_t> open;
    for (const auto& guide : game.m_tables.m_guides) {
        if (guide.ParentId != 0 || IsGuideOver(game, guide.Id)) continue;
        const bool isOpen = !guide.OpenConditon || Holds(game, *guide.OpenConditon);
        // Without PreIds, all_of is true and only the open condition counts.
        if (isOpen && std::ranges::all_of(guide.PreIds, [&](int32_t id) { return IsGuideOver(game, id); }))
            open.push_back(guide.Id);
    }
    return open;
}

std::vector<Answer> GuideAnswers() {
    return {FinishGuide, TellGuides, NoteGuide};
}

}  // namespace VelmorGames::LocalServer
