#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class Item;
class ItemView;
class ParticleaCtrl;

// Shows what chests, purchases and deeds have brought on a screen of its own: heroes and things get a tile.
// `closed` runs once the player has seen them, and at once when there is nothing.
void ShowBonus(const std::vector<std::shared_ptr<Item>>& gains, std::function<void()> closed = nullptr);

class UIGetBonusViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIGetBonusViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<std::shared_ptr<Item>> ItemCollection;
    bool isNeedBottom = false;          // a bar below, and the large panel a little lower
    std::function<void()> CloseAction;  // once the screen has closed
};

class UIGetBonusController : public UIScreenControllerOf<UIGetBonusViewModel> {
    VELMOR_CLASS(UIGetBonusController);
    UIGetBonusController() { m_isFullScreen = false; }
    void DoRevoke(UIScreenViewModel* viewModel) override;
};

class UIGetBonusView : public UIScreenView<UIGetBonusViewModel> {
    VELMOR_CLASS(UIGetBonusView);

    // The player takes all home.
    void Close();
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void LoadAssetFinish();
    void AddObjToUI(const std::shared_ptr<Item>& reward, SceneObject* parent);
    void OnFinishAction();

    Link<SceneObject> objModeOne, objModeTwo;  // for fewer than five rewards, and for more
    Link<ItemView> objItemInit;
    Link<SceneObject> objHeroInit;  // has a UICardItemView in it
    Link<SceneObject> trsModeOneItemRoot, trsModeTwoItemRoot;
    Link<SceneObject> rectTrsCenter, objBottom;
    Vec2 vecCenter, vecTop;  // of rectTrsCenter, with the bar and without
    Link<ParticleaCtrl> modeOneParticalaCtrl, modeTwoParticalaCtrl;
    Link<platform::Label> textConstClickSpace, textConstClickSpaceModeTwo;

    std::vector<Ref<SceneObject>> objItemList;
    bool isNeedMoneyEffect = false, isNeedDiamondEffect = false;
    int m_openedBefore = 0;  // announcements; -1 until the screen is fully shown
};

}  // namespace VelmorGames
