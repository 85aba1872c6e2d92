/*
 * Builds the survival levels from the chapter tables and lays the player's records over them to
 * decide which are open. It takes two passes: the first creates a level for each usable chapter,
 * the second attaches its record and tries to unlock it. Lock states are also written to the
 * chapters' shared progress, where later levels look up their predecessors, so the order of the
 * tables matters.
 */
#include "features/modes/survival/SurvivalLevel.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

using Level = UISurvivalLevelItemViewModel;
using ChapterState = Template::ChapterTemplateX::State;
using StageState = Template::DuplicateTemplateX::State;

// Only a chapter's first stage counts here. All skips chapters that give null, since the
// constructor dereferences the result.
const Template::DuplicateTemplateX* StageOf(const Template::ChapterTemplateX& chapter) {
    return chapter.dictMission.IsEmpty() ? nullptr : chapter.dictMission[0].m_record;
}

}  // namespace

// Tasks reads DuplicateTemplate, which works because members are initialized in the order of their
// declaration. Keep DuplicateTemplate ahead of Tasks in the class.
Level::UISurvivalLevelItemViewModel(const Template::ChapterTemplateX& chapter)
    : ChapterTemplate(&chapter),
      DuplicateTemplate(StageOf(chapter)),
      Tasks(ConfigManager::Instance().GetSurvivalDulicateTaskTemplate(DuplicateTemplate->ID)),
      IsUnLock(chapter.PreCharpts.empty()),
      OpenTips(LanguageManager::GetText("TEXT_NOT_YET_OPEN")) {
    // Overwrites whatever state an earlier build left. All constructs every level before it
    // unlocks the first, so no old state can open a chapter.
    ProgressOf(chapter).SetState(IsUnLock ? ChapterState::kUnLock : ChapterState::kLock);
}

std::vector<std::shared_ptr<Level>> Level::All(const std::vector<Record>& records) {
    std::vector<std::shared_ptr<Level>> levels;
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type == ChapterType::Survival && StageOf(*chapter))
            levels.push_back(std::make_shared<Level>(*chapter));
    }
    // In their order: a chapter that leads to another one comes before it.
    for (const auto& level : levels) {
        const auto record = std::ranges::find(records, level->DuplicateId(), &Record::DulicateId);
        if (record != records.end()) level->SurvivalInfo = *record;
        level->UpdateLock(records);
    }
    // Only the next one tells how to get there.
    const auto next = std::ranges::find(levels, false, &Level::IsUnLock);
    // The other locked levels keep the general text from the constructor. With everything open
    // there is no next one.
    if (next != levels.end())
        (*next)->OpenTips = LanguageManager::GetText((*next)->ChapterTemplate->ChapterDescriptionText);
    return levels;
}

// The stages before it are won, the chapters before it open, and the record that its rule names is reached.
void Level::UpdateLock(const std::vector<Record>& records) {
    // Without records nothing more can open, as the check below demands one from each preceding
    // chapter.
    if (IsUnLock || records.empty()) return;
    const ConfigManager& config = ConfigManager::Instance();
    for (const int32_t id : DuplicateTemplate->PreDuplicates) {
        const auto* const stage = config.FindDuplicateTemplateXById(id);
        // A stage that the tables don't know doesn't block the level; a known one in another state
        // does.
        if (stage && ProgressOf(*stage).state != StageState::kOpen) return;
    }
    constexpr int RECORD = 1;
    const auto& rules = ChapterTemplate->OpenConditions;
    const auto rule =
        std::ranges::find_if(rules, [](const auto& condition) { return condition.Type == RECORD; });
    // With no record rule both stay 0. The stage id has to equal ruleStage below, so an id such as
    // 7 fails and the level stays locked.
    const int ruleStage = rule == rules.end() ? 0 : rule->Id,
              ruleRecord = rule == rules.end() ? 0 : rule->Conditon;
    // For a rule with stage 12 and record 30, the preceding chapter must be unlocked and have 12
    // as its first stage; a record of 30 passes, 29 doesn't.
    const bool leadsHere = std::ranges::all_of(ChapterTemplate->PreCharpts, [&](int32_t id) {
        const auto* const chapter = config.FindChapterTemplateX(id);
        const auto* const stage = chapter ? StageOf(*chapter) : nullptr;
        if (!stage || ProgressOf(*chapter).state != ChapterState::kUnLock || stage->ID != ruleStage)
            return false;
        const auto record = std::ranges::find(records, stage->ID, &Record::DulicateId);
        return record != records.end() && record->WipeNumber >= ruleRecord;
    });
    if (!leadsHere) return;
    // Written to the shared progress as well, because a later level in the same pass may depend on
    // this chapter.
    ProgressOf(*ChapterTemplate).SetState(ChapterState::kUnLock);
    IsUnLock = true;
}

void Level::Take(int taskId) {
    // Ignoring a repeated id keeps the list free of duplicates, which PickedArtifacts relies on
    // when it compares sizes.
    if (std::ranges::count(SurvivalInfo.RewardPickedIds, taskId)) return;
    SurvivalInfo.RewardPickedIds.push_back(taskId);
    OnChanged.Raise();
}

std::string Level::Name() const {
    const std::string name = LanguageManager::GetText(DuplicateTemplate->NameText);
    return name.empty() ? std::to_string(DuplicateId()) : name;
}
bool Level::IsPicked(const Task& task) const {
    return std::ranges::count(SurvivalInfo.RewardPickedIds, task.Id) > 0;
}
// Compares counts, not ids. A level without tasks is complete from the start.
bool Level::PickedArtifacts() const {
    return SurvivalInfo.RewardPickedIds.size() >= Tasks.size();
}
bool Level::IsHotPointLight() const {
    return std::ranges::any_of(Tasks,
                               [this](const Task* task) { return IsCanPick(*task) && !IsPicked(*task); });
}
const Level::Task* Level::LastTemplate() const {
    const auto last = std::ranges::max_element(Tasks, {}, [](const Task* task) { return task->Wipe; });
    return last == Tasks.end() ? nullptr : *last;
}
// Takes the first match in list order, so the steps have to ascend. With steps 10, 20 and 30, a
// record of 20 gives 20, 21 gives 30, and 31 gives null.
const Level::Task* Level::NextTemplate() const {
    const auto next =
        std::ranges::find_if(Tasks, [this](const Task* task) { return task->Wipe >= RecordWipe(); });
    return next == Tasks.end() ? nullptr : *next;
}

}  // namespace VelmorGames
