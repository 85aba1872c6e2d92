#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/rx/Collection.h"
#include "tables/modes.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// What a lineup of the arena gains by its make-up.
class UIArenaTeamBuffItemViewModel : public ViewModel {
    VELMOR_CLASS(UIArenaTeamBuffItemViewModel);

    UIArenaTeamBuffItemViewModel() = default;
    explicit UIArenaTeamBuffItemViewModel(const Template::PvpTeamBuffTemplate& record);

    const Template::PvpTeamBuffTemplate* Template = nullptr;
    int Id = 0;
    std::string Name;  // the number of its text where that is missing
    std::string ConditionText;
    std::string BuffText;
    bool IsActivated = false;
    std::string IconPath;
};

// One team buff as a row with its words, or as an icon alone: a template leaves out what it doesn't show.
class UIArenaTeamBuffItemView : public SampleView<UIArenaTeamBuffItemViewModel> {
    VELMOR_CLASS(UIArenaTeamBuffItemView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textBuffName, textCondition, textEffect, textEffectActivated;
    Colour colorActivated = Colour::Hex(0xFFD879), colorDisabled = Colour::Hex(0x9FBBC0);
    Link<SceneObject> objLocked, objActivate;
    Link<platform::Image> imgIcon;
};

class UIPopupArenaTeamBuffViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArenaTeamBuffViewModel);
    platform::Collection<std::shared_ptr<UIArenaTeamBuffItemViewModel>> BuffCollection;
};

// All team buffs, those of one side lit.
class UIPopupArenaTeamBuffView : public UIPopupViewBase<UIPopupArenaTeamBuffViewModel> {
    VELMOR_CLASS(UIPopupArenaTeamBuffView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textBlankClick;
    Link<UIArenaTeamBuffItemView> objItemBuff;
    Link<SceneObject> objBuffRoot;
    RowList<UIArenaTeamBuffItemView> m_rows;
};

}  // namespace VelmorGames
