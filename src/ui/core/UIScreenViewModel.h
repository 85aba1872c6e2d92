#pragma once

#include <string>

#include "framework/mvvm/ViewModel.h"
#include "ui/core/ScreenEvents.h"

namespace VelmorGames {

// The side by which a screen comes or goes. The Rush ones are not used.
enum class SlideType {
    None = 0,  // as its template says
    RushFromRight = 1,
    RushFromLeft = 2,
    RushToRight = 3,
    RushToLeft = 4,
    FromRight = 5,
    FromLeft = 6,
    ToRight = 7,
    ToLeft = 8,
};
// A screen's view model with this as a second base lets its opener choose the side.
struct ISlide {
    virtual ~ISlide() = default;
    VelmorGames::SlideType SlideType = VelmorGames::SlideType::None;
};

// Base of what a screen shows and can be told:
//     class UIShopViewModel : public UIScreenViewModel {
//         VELMOR_CLASS(UIShopViewModel);
//         using UIScreenViewModel::UIScreenViewModel;
//         Property<int> TabProperty;
//     };
class UIScreenViewModel : public ViewModel {
    VELMOR_CLASS(UIScreenViewModel);
    using ViewModel::ViewModel;

    // The template of its view: "UI/UIShop" for a UIShopViewModel.
    virtual std::string ViewAddress() const;

    Command<UIScreenViewModel*> RevokeCmd;  // the player wants to leave
    Command<int> HelpCmd;                   // with the kind of help

    Property<ScreenState> StatusProperty;
    Property<float> GroupAlphaProperty{1.0f};  // of the whole view
    Property<bool> IsDirtyPropeprty;
    Property<bool> RollScrollToBottom;  // for views with a list that can jump to its end

    ScreenState Status() const { return StatusProperty.Value(); }
    void SetStatus(ScreenState status) { StatusProperty.Set(status); }
    float GroupAlpha() const { return GroupAlphaProperty.Value(); }
    void SetGroupAlpha(float alpha) { GroupAlphaProperty.Set(alpha); }
    bool IsDirty() const { return IsDirtyPropeprty.Value(); }
    void SetIsDirty(bool isDirty) { IsDirtyPropeprty.Set(isDirty); }
    // Asks the view to Refresh.
    void SetDirty() { SetIsDirty(true); }
};

}  // namespace VelmorGames
