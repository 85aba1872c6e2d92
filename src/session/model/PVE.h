#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "config/ConfigManager.h"
#include "framework/util/OrderedMap.h"
#include "protocol/arena.h"
#include "protocol/battle.h"
#include "protocol/modes.h"
#include "session/model/CampaignProgress.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

class PVE;
class PVEChapter;

// The player's progress in one stage.
class PVELevel : public ModelBase {
public:
    void SetTemplate(const Template::DuplicateTemplateX& stage);
    const Template::DuplicateTemplateX* Template() const { return m_template; }

    int32_t LevelIndex() const { return m_template ? m_template->Order : 0; }
    int32_t Type() const { return m_template ? m_template->Type : 0; }
    std::string Tip() const { return m_template ? std::string(m_template->Tip) : ""; }
    // The stages that come before; none for one that is open from the beginning.
    const std::vector<int32_t>& PreIds() const;

    bool IsOpened() const { return m_isOpened; }
    // Opening it opens the chapter too.
    void SetIsOpened(bool isOpened);
    bool IsPast() const { return m_isPast; }
    // Passing it for the first time opens the next one.
    void SetIsPast(bool isPast);
    int32_t Stars() const { return m_stars; }
    void SetStars(int32_t stars);

    // No stage of the chapter has a higher id.
    bool IsLast() const;
    // Opens the stage with the next id if this one leads to it, and tells its id.
    void OpenNext(const std::function<void(int32_t)>& onOpened);
    void RefreshInfo(const Protocol::DuplicateProto& proto) { DuplicateId = proto.DuplicateId; }

    // Along the main path; null at its ends.
    PVELevel* GetNext() const { return m_next; }
    void SetNext(PVELevel* level) { m_next = level; }
    PVELevel* GetPrev() const { return m_prev; }
    void SetPrev(PVELevel* level) { m_prev = level; }

    int32_t DuplicateId = 0;
    int32_t ChapterId = 0;
    PVEChapter* Chapter = nullptr;
    int32_t Times = 0;  // as the server counts them

private:
    const Template::DuplicateTemplateX* m_template = nullptr;
    bool m_isOpened = false;
    bool m_isPast = false;
    int32_t m_stars = 0;
    PVELevel* m_prev = nullptr;
    PVELevel* m_next = nullptr;
};

// The player's progress in one chapter. Owns its levels.
class PVEChapter : public ModelBase {
public:
    explicit PVEChapter(PVE& pve) : m_pve(pve) {}

    void SetTemplate(const Template::ChapterTemplateX& chapter);
    const Template::ChapterTemplateX* Template() const { return m_template; }
    int32_t Type() const { return m_template ? m_template->Type : 0; }
    int32_t ChapterNameText() const { return m_template ? m_template->ChapterNameText : 0; }
    std::string BannerAddress() const { return m_template ? std::string(m_template->ChapterBanner) : ""; }

    int32_t Stars() const { return m_stars; }
    int32_t MaxStars() const { return m_maxStars; }
    bool IsOpened() const { return m_isOpened; }
    // The last stage of the main path is passed.
    bool IsPast() const;

    // Made when it is missing; null for an unknown stage.
    PVELevel* SetLevel(int32_t duplicateId);
    void SetLevel(std::unique_ptr<PVELevel> level);
    // --- All of these are null when there is none.
    PVELevel* GetLevel(int32_t duplicateId) const;
    PVELevel* GetFirstLevel() const;
    // Raids don't count for these two.
    PVELevel* GetLastLevel() const;
    PVELevel* GetLastOpenLevel() const;
    PVELevel* GetLevel4Index(int32_t order) const;
    PVEChapter* GetPrevChapter() const;
    // Place of the level with the highest id; -1 without levels.
    int32_t GetLastLevelIdx() const;
    const std::vector<std::unique_ptr<PVELevel>>& GetLevelList() const { return m_levelList; }

    int32_t ChapterId = 0;

private:
    friend class PVELevel;

    PVE& m_pve;
    const Template::ChapterTemplateX* m_template = nullptr;
    std::vector<std::unique_ptr<PVELevel>> m_levelList;
    int32_t m_stars = 0;
    int32_t m_maxStars = 0;
    bool m_isOpened = false;
};

// Campaign and tower: what is locked, open and passed, with how many stars. Belongs to Me.
//
// State, stars and times of single stages stand in the player's CampaignProgress, where map and stage screens
// read them. Chapters and levels live as long as this object.
class PVE : public ModelBase {
public:
    using Stage = Template::DuplicateTemplateX;
    static constexpr int32_t FIRST_CHAPTER = 5101;
    static constexpr int32_t FIRST_STAGE = 510101;

    explicit PVE(CampaignProgress& progress) : m_progress(progress) {}
    PVE(const PVE&) = delete;
    PVE& operator=(const PVE&) = delete;

    // Builds chapters and levels out of the tables. A second time changes nothing.
    bool Initialize();
    // The server's whole list, at login and after a reconnection.
    void ReloadFromProto(const Protocol::QuestDuplicateProto& proto);
    // A battle was won with that many stars.
    void UpdateLevel(int32_t duplicateId, int32_t star);

    // The stage is passed: opens what follows. At login nothing asks for the unlock effect.
    void SetOpen(const Stage& stage, bool isLogin);
    void SetOpen(int32_t duplicateId);
    // The same for the tower's floor at this place.
    void SetOpen(const Stage& floor, int32_t index);
    void SetTowerFloors(const IdMap<const Template::ChapterTemplateX>& chapters);
    // Opens the floor above.
    void UpdateTowerLevel(const Stage& floor);

    // Raids don't count. False for an unknown chapter.
    bool isFinishChapter(int32_t chapterId) const { return m_progress.isFinishChapter(chapterId); }
    // The server's list of chests that were opened, chapter by chapter.
    void UpdateChapterRewardInfo(
        const std::vector<Protocol::QuestDuplicateProto::ChapterRewardProto>& rewards);
    // One more has been opened.
    void UpdateChapterRewardInfo(int32_t chapterId, int32_t index);
    // All chapters that lead to this one.
    void UnlockPrevChapter(int32_t chapterId);
    void UnlockResourcesPoint(int32_t chapterId, const Stage& stage, bool isLogin, int32_t type);
    // The newest open stage of a `MissionTypeEnum`; 0 when there is none.
    void UpdateMaxMissionId(int32_t type, int32_t duplicateId);
    int32_t GetMaxMissionId(int32_t type) const;

    PVEChapter* GetPVEChapter(int32_t chapterId);
    PVELevel* GetPVELevel(int32_t duplicateId);
    // Of the main campaign.
    std::vector<PVEChapter*> GetPVEChapterList();

    int32_t CurrentChapterId = 0;
    int32_t CurrentChapterLastDuplicateId = FIRST_STAGE;
    int32_t CurrentMainChapterPassDuplicateId = 0;  // the highest passed one of the main path
    int32_t CurrentDuplicateId = 0;                 // about to be fought
    int32_t NextDuplicateId = 0;                    // to be selected when the chapter screen opens next
    int32_t currentFloor = 0;                       // of the tower; 0 when there is none
    OrderedMap<int32_t, std::vector<int32_t>> ChapterRewardInfo;  // chests opened, by chapter

    // The last battle of each supply chapter: its recording and its lineup. Null when it isn't known here; the
    // server may have it.
    const Protocol::S2CGetResDuplicateReportAck* TryGetChapterReport(int32_t chapterId) const;
    void SetChapterReport(int32_t chapterId, const Protocol::S2CGetResDuplicateReportAck& report);

private:
    void OpenNextChapter(int32_t chapterId, bool isLogin);

    CampaignProgress& m_progress;
    OrderedMap<int32_t, PVEChapter> m_CurPVEChapterDict;
    RecordList<Stage> m_duplicateTemplates;
    std::unordered_map<int32_t, RecordList<Stage>> m_successors;  // by the stage that leads to them
    OrderedMap<int32_t, int32_t> m_dicMaxMissionId;
    std::unordered_map<int32_t, Protocol::S2CGetResDuplicateReportAck> m_chapterReports;
};

// A stage with the player's result.
struct Duplicate {
    explicit Duplicate(const Template::DuplicateTemplateX& stage) : Template(&stage), Id(stage.ID) {}
    explicit Duplicate(const Protocol::DuplicateProto& proto);

    const Template::DuplicateTemplateX* Template;  // null for an unknown stage
    int32_t Star = 0;
    int32_t Times = 0;
    int32_t Id;
};

// Arena rank and score.
struct PVP {
    void Reload(const Codec::Optional<Protocol::PvpPlayerRankProto>& proto);

    int32_t Rank = 0;
    int32_t Score = 0;
};

}  // namespace VelmorGames
