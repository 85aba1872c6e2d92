#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/widgets/ICardViewModel.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

class UICardModelComponent;

// The arena's ladder: a layer for each chapter, a boss for each of its places. Who has won all of a chapter goes on to
// the next.
class UIPVPPositionBattleViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIPVPPositionBattleViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Chapter = Template::ChapterTemplateX;

    std::vector<const Chapter*>
        ChapterCollection;     // by id, from the bottom; what lies far ahead isn't among them
    int CurrentChapterId = 0;  // 0 when there is none

    // Opens what was won and builds the ladder from it.
    void GetDuplicates();
    void Reload() {
        GetDuplicates();
        SetDirty();
    }
    static bool IsLocked(const Chapter& chapter);
};

class UIPVPPositionBattleController : public UIScreenControllerOf<UIPVPPositionBattleViewModel> {
    VELMOR_CLASS(UIPVPPositionBattleController);
    void Wire(UIPVPPositionBattleViewModel& model) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;
};

// The boss of one place, as a card for the model widget.
class UIArenaPositionMonsterItemViewModel : public ViewModel, public ICardViewModel {
    VELMOR_CLASS(UIArenaPositionMonsterItemViewModel);
    using Stage = Template::DuplicateTemplateX;
    UIArenaPositionMonsterItemViewModel(const Stage& stage, bool isChapterUnlocked);

    Property<std::shared_ptr<Card>>& GetCardProperty() override { return ReactivePropertyCard; }
    bool IsOpen() const;
    bool IsPassed() const;

    Property<std::shared_ptr<Card>> ReactivePropertyCard;  // null for an unknown boss
    const Stage& DuplicateTemplate;
    const bool IsChapterUnlocked;
};

class UIArenaPositionMonsterItemView : public SampleView<UIArenaPositionMonsterItemViewModel> {
    VELMOR_CLASS(UIArenaPositionMonsterItemView);
    void OnFightClick();
    void OnReplayClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    static void OpenFormationView(const Template::DuplicateTemplateX& stage, bool isAutoFight);

    Link<platform::Label> textName;
    Link<SceneObject> objClear, objLocked;
    Link<UICardModelComponent> modelComponent;
    Link<platform::Button> btnReplay, btnFight;
};

class UIArenaPositionLayerItemView : public Component {
    VELMOR_CLASS(UIArenaPositionLayerItemView);
    void SetData(const Template::ChapterTemplateX& chapter);
    int ChapterId() const { return m_chapterId; }
    void Describe(Description& d) override;

private:
    Link<platform::Label> textName, textLock;
    Link<SceneObject> objMask, objMonsterRoot;
    Link<ScrollView> srMonsters;
    Link<UIArenaPositionMonsterItemView> objMonsterItem;
    RowList<UIArenaPositionMonsterItemView> items;
    int m_chapterId = 0;
};

class UIPVPPositionBattleView : public UIScreenView<UIPVPPositionBattleViewModel> {
    VELMOR_CLASS(UIPVPPositionBattleView);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    Link<SceneObject> objLayerRoot;
    Link<UIArenaPositionLayerItemView> objLayerItem;
    Link<UIScrollRect> srContent;
    RowList<UIArenaPositionLayerItemView> items;
};

}  // namespace VelmorGames
