#pragma once

#include <memory>
#include <vector>

#include "platform/input/Pointer.h"
#include "ui/core/GainScreens.h"
#include "ui/core/UIPopupView.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class PackItem;

// Things and currencies that the levels between have brought, each once with its sum.
std::vector<std::shared_ptr<PackItem>> LevelUpBonus(int oldLevel, int newLevel);

// What the screen and the popup show alike.
struct LevelUpParts {
    Link<platform::Label> textLevel, textPrevLevel, textCurLevel;
    Link<SceneObject> itemView;  // has an IItemCell, for the first of the rewards
    Link<platform::Label> textConstPlayerLevel, textConstLevelUpReward, textConstClickSpace;

    void Describe(Description& d);
    void Show(int oldLevel, int newLevel) const;
};

// The player's own level has risen.
class UIPlayerLevelUpController : public UIScreenControllerOf<UIPlayerLevelUpViewModel> {
    VELMOR_CLASS(UIPlayerLevelUpController);
    // Popups that stand open wait until it has been seen.
    void Wire(UIPlayerLevelUpViewModel& model) override;
    void DoRevoke(UIScreenViewModel* viewModel) override;
};

class UIPlayerLevelUpView : public UIScreenView<UIPlayerLevelUpViewModel> {
    VELMOR_CLASS(UIPlayerLevelUpView);

    void Close() { OnReturnClicked(); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    LevelUpParts m_parts;
};

// The same for the team, as a popup.
class UIPopupLevelupView : public UIPopupViewBase<UIPopupLevelupViewModel>, public IPointerClick {
    VELMOR_CLASS(UIPopupLevelupView);

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    LevelUpParts m_parts;
};

}  // namespace VelmorGames
