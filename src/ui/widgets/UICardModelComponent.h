#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "ui/effects/SetSortingLayer.h"
#include "ui/lists/UIPoolComponent.h"
#include "ui/widgets/ICardViewModel.h"

namespace platform {
class Label;
class UiRect;
}  // namespace platform

namespace VelmorGames {

class Card;

// What the battle's models know about themselves, for the screens that show them.
class IHeroModel {
public:
    virtual ~IHeroModel() = default;
    virtual float CapsuleHeight() const = 0;  // in the model's units
    // The materials for screens in place of those for the battle field.
    virtual void UseShowMaterials() = 0;
};

// Stands the model of a hero on a screen. Its object needs a ModelView, which draws what stands below
// it; one is added when the template has none. The player turns the hero by dragging, if that takes touches.
//
// It follows the card of its view's model (ICardViewModel), or shows what SetData is given.
class UICardModelComponent : public ViewComponent, public IBeginDrag, public IDrag, public IEndDrag {
    VELMOR_CLASS(UICardModelComponent);

    // Null removes the model.
    void SetData(const std::shared_ptr<Card>& card) { OnCardChanged(card); }
    void ReleaseObject();
    // In front of the canvas on which it stands. Screens call it when they come on screen: only then that
    // canvas has its order.
    void Resorting();
    void SetVisiable(bool isVisible);
    void PlayShowAnimation();
    // Replays the show animation every 10 seconds. Counts from the next hero on.
    void SetEnableIntervalLoopAnimation(bool isOn) { m_hasIntervalLoop = isOn; }
    SceneObject* Model() const { return m_actor.Get(); }

    void Bind(IViewBase& view) override;
    void Unbind(IViewBase& view) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

protected:
    virtual void OnCardChanged(const std::shared_ptr<Card>& card);
    virtual void OnModelLoaded(SceneObject* original) { BindModel(original); }
    // From now on this hero counts; what is still on its way for another comes too late.
    void SetHero(const Template::HeroTemplateX* hero);
    void LoadModel();
    // Puts a copy of the model on the screen.
    void BindModel(SceneObject* original);

    const Template::HeroTemplateX* m_template = nullptr;  // shown, or being loaded
    bool m_holdsAsset = false;                            // its model is to be given back

private:
    void StartIntervalLoop();

    float m_modelScale = 1;
    float m_modelOffset = 0;  // up
    float m_modelYRotationOffset = 0;
    float m_rotateSpeed = 6;  // degrees a frame for each unit of a drag
    SortingLayerAndOrder m_sorting;
    bool m_hasIntervalLoop = false;

    Ref<SceneObject> m_actor;
    int m_request = 0;
    Subscription m_following;
    bool m_isDrag = false;
    float m_axisX = 0;  // of the last drag event: a finger that rests goes on turning the model
    Subscription m_timer;
    int m_seconds = 0;
};

// The same for screens that change heroes often: their models are kept in a pool.
class UICardModelPoolComponent : public UICardModelComponent {
    VELMOR_CLASS(UICardModelPoolComponent);

    void Describe(Description& d) override;

protected:
    void OnCardChanged(const std::shared_ptr<Card>& card) override;
    void OnModelLoaded(SceneObject* original) override;

private:
    Link<UIPoolComponent> m_poolComponent;
};

// A view model with several cards, each of which has its place.
class ICardCollectionViewModel {
public:
    virtual ~ICardCollectionViewModel() = default;
    virtual Collection<std::shared_ptr<Card>>& GetCardsCollection() = 0;
};

// Stands one hero in each slot, with its level on a sign. A slot's root, or something above it, needs a
// ModelView; else the root gets one.
class UICardModelMultiComponent : public ViewComponent {
    VELMOR_CLASS(UICardModelMultiComponent);

    struct Slot {
        Link<SceneObject> root;  // the model's parent
        Vec3 offsetAngle;
        Link<platform::Label> pendant;  // optional
        void Describe(Description& d);
    };

    void Bind(IViewBase& view) override;
    void Unbind(IViewBase& view) override;
    void Describe(Description& d) override;
    void OnCreated() override;
    void OnDestroyed() override { Release(); }

private:
    void Release();
    void Show(const Slot& slot, const Card& card, SceneObject* original);
    void PlacePendant(const Slot& slot, const SceneObject* model) const;

    float m_modelScale = 1;
    float m_modelOffset = 0;
    Link<platform::UiRect> m_canvas;  // in which the signs are placed
    float m_pendantOffset = 0;        // above the hero's head; 0 leaves the signs where they are
    std::vector<Slot> m_slots;
    std::vector<const Template::HeroTemplateX*> m_templates;  // one for each load, to be given back
    std::vector<Ref<SceneObject>> m_models;
    int m_binding = 0;  // loads of an earlier one come too late
};

}  // namespace VelmorGames
