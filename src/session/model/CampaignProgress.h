#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "config/ConfigManager.h"

namespace VelmorGames {

// What a player has reached in one stage.
struct StageProgress {
    using State = Template::DuplicateTemplateX::State;

    // A stage that opens while the player is in the game, not at login, asks for the unlock effect.
    void SetState(State value, bool isLogin);

    State state = State::kUnLock;
    int32_t star = 0;
    int32_t times = 0;
    bool isNeedUnlockEffect = false;
    std::string BattleToken = {};
    int32_t RecentlyPassTime = 0;
};

struct ChapterProgress {
    using State = Template::ChapterTemplateX::State;

    void SetState(State value) { state = value; }

    State state = State::kLock;
};

// How far a player has come, stage by stage. Belongs to the player and goes with them.
//
// Found by the numbers of stages and chapters, since a second load makes new records. Where nothing has happened
// yet, a stage is free when none comes before it, and a chapter is locked.
class CampaignProgress {
public:
    using Stage = Template::DuplicateTemplateX;
    using Chapter = Template::ChapterTemplateX;

    // Stay where they are for as long as this object lives.
    StageProgress& Of(const Stage& stage);
    const StageProgress& Of(const Stage& stage) const;
    ChapterProgress& Of(const Chapter& chapter) { return m_chapters[chapter.ID]; }
    const ChapterProgress& Of(const Chapter& chapter) const;

    // Raids don't count. False for an unknown chapter.
    bool isFinishChapter(int32_t chapterId) const;
    // The stage of the highest ID that isn't locked, or null.
    const Stage* GetLastOpenedDuplicate(const Chapter& chapter) const;
    // The stage that leads to the first locked one; null when none is locked, and outside the main campaign.
    const Stage* GetMaxUnlockDuplicateProgress(int32_t chapterId) const;

private:
    std::unordered_map<int32_t, StageProgress> m_stages;
    std::unordered_map<int32_t, ChapterProgress> m_chapters;
};

}  // namespace VelmorGames
