/*
 * Stores progress by id, apart from the config records. The Of that may change a stage creates its
 * entry on first use, while the const ones answer with shared defaults and add nothing. The
 * queries below go through the const ones, so asking leaves the maps as they are.
 */
#include "session/model/CampaignProgress.h"
#include "config/Kinds.h"

#include <algorithm>

namespace VelmorGames {
namespace {

StageProgress::State FirstState(const Template::DuplicateTemplateX& stage) {
    return stage.PreDuplicates.empty() ? StageProgress::State::kUnLock : StageProgress::State::kLock;
}

}  // namespace

// The old state has to be compared before it is overwritten. The flag is only raised here; later
// calls don't clear it.
void StageProgress::SetState(State value, bool isLogin) {
    if (state == State::kLock && value == State::kUnLock && !isLogin) isNeedUnlockEffect = true;
    state = value;
}

// A new entry starts as kUnLock by default, so its state is set at once from the stage's
// predecessors. Later calls leave it alone.
StageProgress& CampaignProgress::Of(const Stage& stage) {
    const auto [entry, isNew] = m_stages.try_emplace(stage.ID);
    if (isNew) entry->second.state = FirstState(stage);
    return entry->second;
}

const StageProgress& CampaignProgress::Of(const Stage& stage) const {
    static const StageProgress s_free{.state = StageProgress::State::kUnLock};
    static const StageProgress s_locked{.state = StageProgress::State::kLock};
    if (const auto entry = m_stages.find(stage.ID); entry != m_stages.end()) return entry->second;
    return FirstState(stage) == StageProgress::State::kLock ? s_locked : s_free;
}

const ChapterProgress& CampaignProgress::Of(const Chapter& chapter) const {
    static const ChapterProgress s_untouched;
    const auto entry = m_chapters.find(chapter.ID);
    return entry == m_chapters.end() ? s_untouched : entry->second;
}

bool CampaignProgress::isFinishChapter(int32_t chapterId) const {
    const auto* const stages = ConfigManager::Instance().GetDictDuplicateTemplateByChapterId(chapterId);
    // A chapter with an empty stage list counts as finished. kUnLock isn't enough: each stage that
    // counts must have reached kOpen.
    return stages && std::ranges::all_of(*stages, [this](const auto& stage) {
               return stage.m_record->Type == MissionTypeEnum::Pounce ||
                      Of(*stage.m_record).state == StageProgress::State::kOpen;
           });
}

const CampaignProgress::Stage* CampaignProgress::GetLastOpenedDuplicate(const Chapter& chapter) const {
    const Stage* last = nullptr;
    for (const auto& [id, stage] : chapter.dictMission) {
        const bool isOpen = Of(*stage).state != StageProgress::State::kLock;
        if (isOpen && (!last || stage->ID > last->ID)) last = stage;
    }
    return last;
}

// Takes the first locked stage in the order of dictMission and returns the first of its
// predecessors: if 103 is locked and follows 102, the answer is 102.
const CampaignProgress::Stage* CampaignProgress::GetMaxUnlockDuplicateProgress(int32_t chapterId) const {
    const ConfigManager& config = ConfigManager::Instance();
    const Chapter* const chapter = config.FindChapterTemplateX(chapterId);
    if (!chapter || chapter->Type != ChapterType::Campaign) return nullptr;
    const auto locked = std::ranges::find_if(chapter->dictMission, [this](const auto& stage) {
        return Of(*stage.m_record).state == StageProgress::State::kLock;
    });
    if (locked == chapter->dictMission.end() || (*locked).m_record->PreDuplicates.empty()) return nullptr;
    return config.FindDuplicateTemplateXById((*locked).m_record->PreDuplicates.front());
}

}  // namespace VelmorGames
