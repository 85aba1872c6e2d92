#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "framework/mvvm/ViewModel.h"
#include "protocol/modes.h"
#include "tables/modes.h"

namespace VelmorGames {

// A survival level: its record, what it has brought, and what opens it.
class UISurvivalLevelItemViewModel : public ViewModel {
    VELMOR_CLASS(UISurvivalLevelItemViewModel);
    using Record = Protocol::SurvivalDulicateItemProto;
    using Task = Template::SurvivalDulicateTaskTemplate;

    UISurvivalLevelItemViewModel() = default;
    // Locked when other chapters lead to it, open otherwise. The chapter has at least one stage.
    explicit UISurvivalLevelItemViewModel(const Template::ChapterTemplateX& chapter);

    // All of them in the order of the tables, each with its record and opened if the records say so.
    static std::vector<std::shared_ptr<UISurvivalLevelItemViewModel>> All(const std::vector<Record>& records);

    // A reward has been collected.
    void Take(int taskId);

    int DuplicateId() const { return DuplicateTemplate->ID; }
    std::string Name() const;
    int RecordWipe() const { return SurvivalInfo.WipeNumber; }
    bool IsPicked(const Task& task) const;
    bool IsCanPick(const Task& task) const { return RecordWipe() >= task.Wipe; }
    bool PickedArtifacts() const;      // nothing is left to collect
    bool IsHotPointLight() const;      // something can be collected
    const Task* LastTemplate() const;  // the highest step; null for a level without any
    const Task* NextTemplate() const;  // the first one that isn't below the record

    const Template::ChapterTemplateX* ChapterTemplate = nullptr;
    const Template::DuplicateTemplateX* DuplicateTemplate = nullptr;
    std::vector<const Task*> Tasks;
    Record SurvivalInfo;
    bool IsUnLock = false;
    std::string OpenTips;
    Signal<> OnChanged;

private:
    void UpdateLock(const std::vector<Record>& records);
};

}  // namespace VelmorGames
