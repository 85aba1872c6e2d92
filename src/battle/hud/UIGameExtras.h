#pragma once

#include <string>
#include <vector>

#include "battle/actors/ActorEvents.h"
#include "framework/util/Holds.h"
#include "platform/input/Pointer.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Actor;
class UIGameActorHeadView;
class UIGameViewModel;

// --- Beside whoever is picked on the field: what the player can do with him.
class UIGameCardDashboardComponent : public ViewComponent {
    VELMOR_CLASS(UIGameCardDashboardComponent);

    void Bind(IViewBase& view) override;
    void OnPickedCardChanged(Actor* actor);
    void OnClickPutOff();
    void OnClickSkill();
    void Describe(Description& d) override;
    void OnDestroyed() override;

private:
    void ShowEnergy(int current, int max);
    void ShowRange(bool isShown) const;
    void PlaceBeside(const Actor& actor);
    int CountOthersUnder(const Rect& buttons) const;

    Link<SceneObject> btnPutOff, objSkillThumb;
    Link<platform::Image> imgSkillThumb, skillCDProgressor;
    Link<platform::Label> tmpEP, tmpMax;
    UIGameViewModel* m_model = nullptr;  // outlives the view's binding
    bool m_mayWithdraw = true;
    Ref<Actor> m_picked;
    Subscription m_energy;
};

// --- What a hero can do: his range, his skill, how many he holds. It lies over the hand until it is touched.
class UIGameCardDescriptionComponent : public ViewComponent,
                                       public platform::IPointerDown,
                                       public platform::IBeginDrag,
                                       public platform::IDrag,
                                       public platform::IEndDrag {
    VELMOR_CLASS(UIGameCardDescriptionComponent);

    void Bind(IViewBase& view) override;
    void OnPickedCardChanged(Actor* actor);
    // A touch closes it, and takes the card that it lay on.
    void OnPointerDown(const platform::PointerEvent& event) override;
    void OnBeginDrag(const platform::PointerEvent& event) override;
    void OnDrag(const platform::PointerEvent& event) override;
    void OnEndDrag(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<SceneObject> objRoot, objSkillRoot, objBlockRoot, rangeCell, rangeGrid, imgSkillTag1;
    Link<platform::Image> imgSkillThumb;
    Link<platform::Label> tmpName, tmpSkillName, tmpSkillDescription, tmpSkillTag1, tmpSkillTag2,
        tmpSkillDuration, tmpBlockCount;
    Ref<UIGameActorHeadView> m_below;
};

// --- Presents a monster while the battle waits.
class UIGameBossWarningViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIGameBossWarningViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    int ShowTime = 0;  // ms of the battle
    int CardConfigId = 0;
};
class UIGameBossWarningController : public UIScreenControllerOf<UIGameBossWarningViewModel> {
    VELMOR_CLASS(UIGameBossWarningController);
    UIGameBossWarningController() { m_isFullScreen = false; }
};
class UIGameBossWarningView : public UIScreenView<UIGameBossWarningViewModel> {
    VELMOR_CLASS(UIGameBossWarningView);
    void OnClick_Close();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> modelRoot;
    void ShowModel(const std::string& address);

    Link<platform::Label> tmpName, tmpDescription, textConstClickSpace;
    Hold m_pause;
    float m_shownAt = 0;  // seconds of real time
};

// --- Goes through the speeds, one for each sign.
class UIBattleSpeedButton : public Component, public platform::IPointerClick {
    VELMOR_CLASS(UIBattleSpeedButton);
    void OnPointerClick(const platform::PointerEvent& event) override;
    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    Link<platform::Label> image;
    int speeds = 3;
};

}  // namespace VelmorGames
