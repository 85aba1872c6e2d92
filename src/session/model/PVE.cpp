/*
 * Keeps the player's campaign and tower progress in two forms side by side: state, stars and times
 * per stage in the shared CampaignProgress, and a graph of chapters and levels linked by plain
 * pointers. Initialize builds the graph and the successor index from the tables and has to run
 * first, since opening a stage looks up its followers in that index. ReloadFromProto then locks
 * the table's stages again and replays the server's results; UpdateLevel adds a single won battle.
 * Both write to the two forms separately, and SetOpen carries an opened stage on to the next
 * stages, the next chapter or the next tower floor.
 */
#include "session/model/PVE.h"

#include <algorithm>

#include "base/Sum.h"
#include "config/Kinds.h"
#include "framework/util/DelegateX.h"

namespace VelmorGames {

using ChapterState = ChapterProgress::State;
using StageState = StageProgress::State;

namespace {

bool Contains(const std::vector<int32_t>& ids, int32_t id) {
    return std::ranges::find(ids, id) != ids.end();
}

}  // namespace

// --- PVELevel

void PVELevel::SetTemplate(const Template::DuplicateTemplateX& stage) {
    m_template = &stage;
    DuplicateId = stage.ID;
    ChapterId = stage.Chapter;
}

// The static empty list lets a level without a template still return a reference that stays valid.
const std::vector<int32_t>& PVELevel::PreIds() const {
    static const std::vector<int32_t> s_none;
    return m_template ? m_template->PreDuplicates : s_none;
}

void PVELevel::SetIsOpened(bool isOpened) {
    m_isOpened = isOpened;
    // Works in one direction: closing a level leaves its chapter open, as other levels in it may
    // be open.
    if (isOpened && Chapter) Chapter->m_isOpened = true;
}

void PVELevel::SetIsPast(bool isPast) {
    // Compares with the old value, so it has to come before the assignment. Only the change from
    // not passed to passed opens the next level; going back to not passed closes nothing.
    if (isPast && !m_isPast && m_next) m_next->SetIsOpened(true);
    m_isPast = isPast;
}

void PVELevel::SetStars(int32_t stars) {
    // The chapter's total moves by the difference, so the level's old stars must still be there:
    // going from 1 to 3 adds 2, and setting 3 again adds 0. The wider type keeps the subtraction
    // from overflowing.
    if (Chapter) Chapter->m_stars = base::Sum(Chapter->m_stars, int64_t{stars} - m_stars);
    m_stars = stars;
}

bool PVELevel::IsLast() const {
    // Compares ids, not places in the list. A level without a chapter counts as last.
    return !Chapter || std::ranges::none_of(Chapter->GetLevelList(), [this](const auto& level) {
        return level->DuplicateId > DuplicateId;
    });
}

void PVELevel::OpenNext(const std::function<void(int32_t)>& onOpened) {
    PVELevel* const next = Chapter ? Chapter->GetLevel(DuplicateId + 1) : nullptr;
    // A following id alone is not enough: from 510101 the level 510102 opens only if it belongs to
    // the same chapter, is still closed and names 510101 among its predecessors. The callback runs
    // only after a real opening.
    if (!next || next->IsOpened() || !Contains(next->PreIds(), DuplicateId)) return;
    next->SetIsOpened(true);
    DelegateX::InvokeSafely(onOpened, next->DuplicateId);
}

// --- PVEChapter

void PVEChapter::SetTemplate(const Template::ChapterTemplateX& chapter) {
    m_template = &chapter;
    ChapterId = chapter.ID;
}

bool PVEChapter::IsPast() const {
    // Judged by the last level outside Pounce alone; the levels before it are not looked at. A
    // chapter without such a level is never past.
    const PVELevel* const last = GetLastLevel();
    return last && last->IsPast();
}

PVELevel* PVEChapter::SetLevel(int32_t duplicateId) {
    // Returning the existing level is what makes repeated calls harmless: no second entry, and the
    // maximum of stars isn't raised again.
    if (PVELevel* const level = GetLevel(duplicateId)) return level;
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplateXById(duplicateId);
    if (!stage) return nullptr;

    auto level = std::make_unique<PVELevel>();
    level->SetTemplate(*stage);
    level->Chapter = this;
    for (const int32_t id : stage->PreDuplicates) {
        // Predecessors are looked up across all chapters, but only those already built can be
        // linked, so the order of the table matters. With several predecessors the last one found
        // becomes the previous level.
        PVELevel* const before = m_pve.GetPVELevel(id);
        if (!before) continue;
        level->SetPrev(before);
        // A Pounce level knows its predecessor but isn't entered as that one's next, so walking
        // along GetNext stays on the main path.
        if (stage->Type != MissionTypeEnum::Pounce) before->SetNext(level.get());
    }
    // Types below Pounce can earn 3 stars and Pounce itself 1; types above it add nothing to the
    // maximum.
    if (stage->Type < MissionTypeEnum::Pounce) m_maxStars += 3;
    if (stage->Type == MissionTypeEnum::Pounce) m_maxStars += 1;
    SetLevel(std::move(level));
    // The level was just appended, so it is the last one. Its address stays the same when the list
    // grows, because the list holds owning pointers, and the links between levels rely on that.
    return m_levelList.back().get();
}

void PVEChapter::SetLevel(std::unique_ptr<PVELevel> level) {
    if (level) m_levelList.push_back(std::move(level));
}

namespace {

// The last level that fits, or null.
template <class Fits>
PVELevel* FindLast(const std::vector<std::unique_ptr<PVELevel>>& levels, Fits fits) {
    // Searches from the back, so among several fitting levels the one added last wins.
    const auto it =
        std::find_if(levels.rbegin(), levels.rend(), [&](const auto& level) { return fits(*level); });
    return it == levels.rend() ? nullptr : it->get();
}

}  // namespace

PVELevel* PVEChapter::GetLevel(int32_t duplicateId) const {
    return FindLast(m_levelList, [=](const PVELevel& level) { return level.DuplicateId == duplicateId; });
}

PVELevel* PVEChapter::GetFirstLevel() const {
    return m_levelList.empty() ? nullptr : m_levelList.front().get();
}

PVELevel* PVEChapter::GetLastLevel() const {
    return FindLast(m_levelList,
                    [](const PVELevel& level) { return level.Type() != MissionTypeEnum::Pounce; });
}

PVELevel* PVEChapter::GetLastOpenLevel() const {
    return FindLast(m_levelList, [](const PVELevel& level) {
        return level.IsOpened() && level.Type() != MissionTypeEnum::Pounce;
    });
}

PVELevel* PVEChapter::GetLevel4Index(int32_t order) const {
    // Takes the first level with that order number, unlike the lookups above, which search from
    // the back.
    const auto it = std::ranges::find(m_levelList, order, &PVELevel::LevelIndex);
    return it == m_levelList.end() ? nullptr : it->get();
}

PVEChapter* PVEChapter::GetPrevChapter() const {
    // Only the first listed predecessor counts, even when the chapter has several.
    if (!m_template || m_template->PreCharpts.empty()) return nullptr;
    return m_pve.GetPVEChapter(m_template->PreCharpts.front());
}

int32_t PVEChapter::GetLastLevelIdx() const {
    if (m_levelList.empty()) return -1;
    const auto highest =
        std::ranges::max_element(m_levelList, {}, [](const auto& l) { return l->DuplicateId; });
    // A place in the level list, not an id: with the ids 510101, 510103, 510102 the result is 1.
    return static_cast<int32_t>(highest - m_levelList.begin());
}

// --- PVE

bool PVE::Initialize() {
    const ConfigManager& config = ConfigManager::Instance();
    m_duplicateTemplates = config.GetDuplicateTemplates();
    // Without this a second run would enter each successor twice.
    m_successors.clear();
    for (const Stage* const stage : m_duplicateTemplates) {
        // Entered before the chapter is looked up, so a stage whose chapter has no record can
        // still be unlocked as a successor, though it gets no level.
        for (const int32_t id : stage->PreDuplicates)
            m_successors[id].push_back(stage);
        PVEChapter* chapter = GetPVEChapter(stage->Chapter);
        if (!chapter) {
            const auto* const record = config.FindChapterTemplateX(stage->Chapter);
            if (!record) continue;
            m_CurPVEChapterDict.Add(stage->Chapter, *this);
            chapter = GetPVEChapter(stage->Chapter);
            chapter->SetTemplate(*record);
        }
        PVELevel* const level = chapter->SetLevel(stage->ID);
        // Nothing leads to such a stage, so no result could open it later. Its chapter opens with
        // it.
        if (level && level->PreIds().empty()) level->SetIsOpened(true);
    }
    return true;
}

void PVE::ReloadFromProto(const Protocol::QuestDuplicateProto& proto) {
    const ConfigManager& config = ConfigManager::Instance();
    for (const auto& [chapterId, chapter] : config.GetChapterTemplates()) {
        // Everything goes back to its starting state first, because SetOpen skips stages that are
        // already open and unlocks only locked followers. Old states left from before a
        // reconnection would stop the replay.
        m_progress.Of(*chapter).SetState(ChapterState::kLock);
        for (const auto& [id, stage] : chapter->dictMission) {
            const bool isFirst = stage->PreDuplicates.empty();
            m_progress.Of(*stage).SetState(isFirst ? StageState::kUnLock : StageState::kLock, false);
        }
    }
    m_dicMaxMissionId.Clear();
    // Set before the replay, in which finished chapters move it forward.
    CurrentChapterId = FIRST_CHAPTER;
    UpdateChapterRewardInfo(proto.ChapterRewards);

    static const std::vector<Protocol::DuplicateProto> s_none;
    const std::vector<Protocol::DuplicateProto>& results = proto.Normal ? proto.Normal->Duplicates : s_none;
    for (const Protocol::DuplicateProto& result : results) {
        const Stage* const stage = config.FindDuplicateTemplateXById(result.DuplicateId);
        if (!stage) continue;
        StageProgress& progress = m_progress.Of(*stage);
        progress.star = result.Star;
        progress.times = result.Times;
        // Tower floors only get their stars and times here; SetTowerFloors decides their state at
        // the end.
        if (stage->Type != MissionTypeEnum::Tower) SetOpen(*stage, true);
    }
    for (const Protocol::DuplicateProto& result : results) {
        PVELevel* const level = GetPVELevel(result.DuplicateId);
        if (!level) continue;
        level->SetIsOpened(true);
        // A passed level also opens its next one, even if the server lists no result for that one.
        level->SetIsPast(result.Star > 0);
        level->SetStars(result.Star);
        level->Times = result.Times;
    }
    // Has to follow the first loop, as a floor is opened by the stars stored there.
    SetTowerFloors(config.GetChapterTemplates());
}

void PVE::UpdateLevel(int32_t duplicateId, int32_t star) {
    if (PVELevel* const level = GetPVELevel(duplicateId)) {
        level->SetIsPast(star > 0);
        level->SetStars(star);
    }
    if (const Stage* const stage = ConfigManager::Instance().FindDuplicateTemplateXById(duplicateId)) {
        StageProgress& progress = m_progress.Of(*stage);
        // Keeps the best result: after 3 stars, a win with 2 leaves 3.
        progress.star = std::max(progress.star, star);
        SetOpen(*stage, false);
    }
}

void PVE::SetOpen(int32_t duplicateId) {
    // Searches the list that Initialize fills; an unknown id changes nothing.
    const auto it = std::ranges::find(m_duplicateTemplates, duplicateId, &Stage::ID);
    if (it != m_duplicateTemplates.end()) SetOpen(**it, false);
}

void PVE::SetOpen(const Stage& stage, bool isLogin) {
    StageProgress& progress = m_progress.Of(stage);
    // Ends the work for a stage that was passed before, so winning it again unlocks nothing a
    // second time.
    if (progress.state == StageState::kOpen) return;
    // Marked before the questions to m_progress below, so that they already count this stage as
    // passed.
    progress.SetState(StageState::kOpen, isLogin);

    const ConfigManager& config = ConfigManager::Instance();
    const auto* const chapter = config.FindChapterTemplateX(stage.Chapter);
    const bool isMainPath =
        chapter && chapter->Type == ChapterType::Campaign && stage.Type != MissionTypeEnum::Pounce;
    if (isMainPath) {
        if (isFinishChapter(stage.Chapter)) {
            m_progress.Of(*chapter).SetState(ChapterState::kUnLock);
            OpenNextChapter(stage.Chapter, isLogin);
        }
        // The maximum makes the order of results irrelevant: 510103 followed by 510101 leaves
        // 510103.
        CurrentMainChapterPassDuplicateId = std::max(CurrentMainChapterPassDuplicateId, stage.ID);
    }

    const auto successors = m_successors.find(stage.ID);
    if (successors == m_successors.end()) return UpdateTowerLevel(stage);
    for (const Stage* const next : successors->second) {
        StageProgress& nextProgress = m_progress.Of(*next);
        if (nextProgress.state != StageState::kLock) continue;
        // A follower waits until all its known predecessors are open. If it needs A and B, passing
        // A leaves it locked and passing B later unlocks it. Predecessors missing from the tables
        // don't hold it back.
        const bool isWaiting = std::ranges::any_of(next->PreDuplicates, [&](int32_t id) {
            const Stage* const other = config.FindDuplicateTemplateXById(id);
            return id != stage.ID && other && m_progress.Of(*other).state != StageState::kOpen;
        });
        if (isWaiting) continue;
        nextProgress.SetState(StageState::kUnLock, isLogin);
        if (isMainPath) CurrentChapterLastDuplicateId = std::max(CurrentChapterLastDuplicateId, stage.ID);
    }
    UpdateTowerLevel(stage);
}

void PVE::OpenNextChapter(int32_t chapterId, bool isLogin) {
    const ConfigManager& config = ConfigManager::Instance();
    const std::vector<int32_t> next = config.FinishGetNextChapters(chapterId);
    // After the last chapter there is nothing to open, and CurrentChapterId stays where it is.
    if (next.empty()) return;
    const auto* const chapter = config.FindChapterTemplateX(next.front());
    m_progress.Of(*chapter).SetState(ChapterState::kUnLock);
    CurrentChapterId = chapter->ID;
    // Results come in any order, and a stage that was passed stays so.
    const Stage* const first = chapter->GetFirstDuplicateTemplateX();
    if (!first) return;
    StageProgress& progress = m_progress.Of(*first);
    if (progress.state == StageState::kLock) progress.SetState(StageState::kUnLock, isLogin);
}

void PVE::SetTowerFloors(const IdMap<const Template::ChapterTemplateX>& chapters) {
    currentFloor = 0;
    int32_t index = 0;
    for (const auto& [chapterId, chapter] : chapters) {
        if (chapter->Type != ChapterType::Tower) continue;
        for (const auto& [id, floor] : chapter->dictMission) {
            m_progress.Of(*floor).SetState(StageState::kLock, false);
            // The integer argument picks the overload for tower floors; a bool would pick the one
            // for passed stages. The index runs on across tower chapters, so only the very first
            // floor has 0.
            SetOpen(*floor, index++);
        }
    }
}

// Called floor by floor in order, with currentFloor at 0 before the first. Floors with stars open,
// the first one without becomes the current floor, and the rest stay locked: stars of 3, 1, 0, 0
// give open, open, unlocked, locked. If each floor has stars, currentFloor remains 0.
void PVE::SetOpen(const Stage& floor, int32_t index) {
    StageProgress& progress = m_progress.Of(floor);
    if (progress.state == StageState::kOpen) return;
    if (progress.star >= 1) return progress.SetState(StageState::kOpen, false);
    if (index > 0 && currentFloor > 0) return;
    currentFloor = floor.ID;
    progress.SetState(StageState::kUnLock, false);
}

void PVE::UpdateTowerLevel(const Stage& floor) {
    if (floor.Type != MissionTypeEnum::Tower) return;
    // The next floor is found by its order number, not its id: after order 7 comes order 8. Above
    // the top floor nothing is found and nothing changes.
    const auto it = std::ranges::find_if(m_duplicateTemplates, [&](const Stage* stage) {
        return stage->Type == MissionTypeEnum::Tower && stage->Order == floor.Order + 1;
    });
    if (it != m_duplicateTemplates.end()) m_progress.Of(**it).SetState(StageState::kUnLock, false);
}

void PVE::UpdateChapterRewardInfo(
    const std::vector<Protocol::QuestDuplicateProto::ChapterRewardProto>& rewards) {
    // Replaces the list of each chapter named in the message; chapters it doesn't name keep
    // theirs.
    for (const auto& reward : rewards)
        ChapterRewardInfo.Set(reward.ChapterId, reward.PickedIndexs);
}

void PVE::UpdateChapterRewardInfo(int32_t chapterId, int32_t index) {
    ChapterRewardInfo[chapterId].push_back(index);
}

void PVE::UnlockPrevChapter(int32_t chapterId) {
    const ConfigManager& config = ConfigManager::Instance();
    std::vector<int32_t> found{chapterId};
    // The list is both queue and memory of what was seen. It grows during the loop, hence the
    // index instead of iterators, and since no id enters twice, the walk ends even if chapters
    // lead to each other. Place 0 is the chapter asked for, which itself isn't unlocked.
    for (size_t i = 0; i < found.size(); ++i) {
        const auto* const chapter = config.FindChapterTemplateX(found[i]);
        if (!chapter) continue;
        if (i > 0) m_progress.Of(*chapter).SetState(ChapterState::kUnLock);
        for (const int32_t id : chapter->PreCharpts) {
            if (!Contains(found, id)) found.push_back(id);
        }
    }
}

void PVE::UnlockResourcesPoint(int32_t chapterId, const Stage& stage, bool isLogin, int32_t type) {
    const auto* const stages = ConfigManager::Instance().GetDictDuplicateTemplateByChapterId(chapterId);
    if (!stages) return;
    for (const auto& [id, next] : *stages) {
        StageProgress& progress = m_progress.Of(*next);
        // One passed predecessor is enough here, whereas SetOpen waits for the others too.
        if (progress.state != StageState::kLock || !Contains(next->PreDuplicates, stage.ID)) continue;
        progress.SetState(StageState::kUnLock, isLogin);
        UpdateMaxMissionId(type, id);
    }
}

void PVE::UpdateMaxMissionId(int32_t type, int32_t duplicateId) {
    // Nothing is compared: the id of the latest call counts, even if it is lower.
    m_dicMaxMissionId.Set(type, duplicateId);
}

int32_t PVE::GetMaxMissionId(int32_t type) const {
    return m_dicMaxMissionId.Get(type);
}

PVEChapter* PVE::GetPVEChapter(int32_t chapterId) {
    return m_CurPVEChapterDict.Find(chapterId);
}

PVELevel* PVE::GetPVELevel(int32_t duplicateId) {
    // The table tells which chapter to search, so the result is null for an unknown stage as well
    // as for one without a built chapter or level.
    const Stage* const stage = ConfigManager::Instance().FindDuplicateTemplateXById(duplicateId);
    PVEChapter* const chapter = stage ? GetPVEChapter(stage->Chapter) : nullptr;
    return chapter ? chapter->GetLevel(duplicateId) : nullptr;
}

std::vector<PVEChapter*> PVE::GetPVEChapterList() {
    std::vector<PVEChapter*> chapters;
    for (const auto& [id, chapter] : m_CurPVEChapterDict) {
        if (chapter.Type() == ChapterType::Campaign) chapters.push_back(&chapter);
    }
    return chapters;
}

// --- Small records

Duplicate::Duplicate(const Protocol::DuplicateProto& proto)
    : Template(ConfigManager::Instance().FindDuplicateTemplateXById(proto.DuplicateId)),
      Star(proto.Star),
      Times(proto.Times),
      Id(proto.DuplicateId) {}

void PVP::Reload(const Codec::Optional<Protocol::PvpPlayerRankProto>& proto) {
    // Without a message the earlier rank and score stay.
    if (!proto) return;
    Rank = proto->Rank;
    Score = proto->Score;
}

// --- Recordings

const Protocol::S2CGetResDuplicateReportAck* PVE::TryGetChapterReport(int32_t chapterId) const {
    const auto report = m_chapterReports.find(chapterId);
    // Points into the map's own entry. Adding reports for other chapters leaves it valid, but a
    // new report for the same chapter overwrites what it points to.
    return report == m_chapterReports.end() ? nullptr : &report->second;
}
void PVE::SetChapterReport(int32_t chapterId, const Protocol::S2CGetResDuplicateReportAck& report) {
    m_chapterReports[chapterId] = report;
}

}  // namespace VelmorGames
