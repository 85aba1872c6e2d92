/*
 * Stands heroes' models on screens: a single one that follows a card, the same with a pool behind
 * it, or one for each slot. Models are loaded asynchronously, so each load remembers the number of
 * its request or binding, and the callback does nothing once that number has moved on. What stands
 * on the screen is a clone; the loaded asset is held separately and is given back when the hero or
 * the binding changes. A change of hero therefore removes the clone, calls SetHero and only then
 * loads.
 */
#include "ui/widgets/UICardModelComponent.h"

#include <utility>

#include "framework/kernel/GameDefines.h"
#include "framework/services/AssetManager.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/ModelView.h"
#include "session/model/Card.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr float CELL = 360;             // what one cell of the battle field measures on a screen
constexpr float OUT_OF_SIGHT = -10000;  // where a new model waits for its animator
constexpr const char* SHOW_TRIGGER = "Show_Trigger";
constexpr int SHOW_INTERVAL_SECONDS = 10;

SceneObject* AddModel(SceneObject* original, SceneObject* parent, float scale, const Vec3& angles) {
    SceneObject* const model = Clone(original, parent);
    // A scale of 0.5 gives 360 * 0.5 = 180 on each axis.
    model->SetLocalScale(Vec3{1, 1, 1} * (CELL * scale));
    model->SetLocalAngles(angles);
    model->SetActive(true);
    if (IHeroModel* const hero = model->FirstInChildren<IHeroModel>(true)) hero->UseShowMaterials();
    return model;
}

void TriggerShow(SceneObject* model) {
    if (Animator* const animator = model ? model->FirstInChildren<Animator>() : nullptr)
        animator->Trigger(SHOW_TRIGGER);
}

}  // namespace

// --- UICardModelComponent

void UICardModelComponent::Describe(Description& d) {
    d.Field("modelScale", m_modelScale).Field("modelOffset", m_modelOffset);
    d.Field("modelYRotationOffset", m_modelYRotationOffset).Field("rotateSpeed", m_rotateSpeed);
    d.Field("sorting", m_sorting);
}

void UICardModelComponent::OnCreated() {
    // Only a ModelView added here is told to take touches; one from the template keeps its own
    // setting.
    if (!Object()->Get<ModelView>()) Object()->Add<ModelView>()->SetTakesTouches(true);
    ViewComponent::OnCreated();
}

void UICardModelComponent::OnDestroyed() {
    m_timer.End();
    SetHero(nullptr);
}

void UICardModelComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // Ended before the cast, so that a view model without ICardViewModel doesn't leave the former
    // card followed.
    m_following.End();
    if (auto* const model = dynamic_cast<ICardViewModel*>(view.ViewModelObject().get())) {
        m_following = model->GetCardProperty().Subscribe(
            [this](const std::shared_ptr<Card>& card) { OnCardChanged(card); });
        m_following.EndWith(Disposer());
    }
}

void UICardModelComponent::Unbind(IViewBase& view) {
    ViewComponent::Unbind(view);
    m_following.End();
    ReleaseObject();
    SetHero(nullptr);
}

void UICardModelComponent::OnCardChanged(const std::shared_ptr<Card>& card) {
    const Template::HeroTemplateX* const hero = card ? card->Template() : nullptr;
    // Templates are compared, not cards: a level gained, or another card of the same hero, keeps
    // the model that stands there. Null always goes on and clears the screen.
    if (hero && hero == m_template) return;
    ReleaseObject();
    SetHero(hero);
    if (!hero) return;
    // Comes after ReleaseObject, which would end the timer again.
    StartIntervalLoop();
    LoadModel();
}

// The former hero's model is given back, also while it is being loaded.
void UICardModelComponent::SetHero(const Template::HeroTemplateX* hero) {
    AssetManager* const assets = AssetManager::Instance();
    // The path is read from the former template, so this has to run before m_template changes. The
    // exchange makes sure that one load is given back once. The manager is tested because this
    // also runs during destruction.
    if (std::exchange(m_holdsAsset, false) && assets) assets->Release(m_template->AssetPath);
    m_template = hero;
    // Counted up for null as well, so that a load under way for a removed hero isn't shown.
    ++m_request;
}

void UICardModelComponent::LoadModel() {
    // Set before the load has ended: if the hero changes meanwhile, SetHero still gives the asset
    // back.
    m_holdsAsset = true;
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        m_template->AssetPath, [self = Ref<UICardModelComponent>(this), request = m_request](
                                   bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
            // The player may have gone on to another hero.
            if (self && original && request == self->m_request) self->OnModelLoaded(original.get());
        });
}

void UICardModelComponent::BindModel(SceneObject* original) {
    SceneObject* const model =
        AddModel(original, Object(), m_modelScale, {0, m_modelYRotationOffset + 180, 0});
    m_actor = model;
    model->SetLayerDeep(GameDefines::LAYER_MODEL_SHOW);
    model->SetLocalPosition({OUT_OF_SIGHT, m_modelOffset, 0});
    if (model->FirstInChildren<Animator>()) {
        // The animator gets one frame out of sight, then the model moves into place and the show
        // starts. The callback takes a copy of the offset and so needs nothing from the component.
        AfterFrames(model, 1, [model, offset = m_modelOffset] {
            model->SetLocalPosition({0, offset, 0});
            TriggerShow(model);
        });
    }
    // A new clone doesn't have the canvas's order yet.
    Resorting();
}

void UICardModelComponent::ReleaseObject() {
    // Only the clone and the timer go here. The asset stays held until SetHero.
    m_timer.End();
    if (m_actor) m_actor->Destroy();
}

void UICardModelComponent::Resorting() {
    if (!m_actor) return;
    const Canvas* const canvas = Object()->InParents<Canvas>();
    // With 5 set in the template on a canvas of order 200, the model is drawn at 205.
    const int order = m_sorting.order + (canvas ? canvas->Order() : 0);
    for (Drawable* const drawable : m_actor->InChildren<Drawable>(true))
        drawable->SetSorting(m_sorting.layerID, order);
}

void UICardModelComponent::SetVisiable(bool isVisible) {
    // Has no effect on a model that is still being loaded: AddModel switches each clone on.
    if (m_actor) m_actor->SetActive(isVisible);
}

void UICardModelComponent::PlayShowAnimation() {
    TriggerShow(m_actor.Get());
}

void UICardModelComponent::StartIntervalLoop() {
    if (!m_hasIntervalLoop) return;
    m_timer = Every(this, 1, [this] {
        // Ticks one to nine return here; the tenth sets the count back to 0 and replays the
        // animation.
        if (++m_seconds < SHOW_INTERVAL_SECONDS) return;
        m_seconds = 0;
        Animator* const animator = m_actor ? m_actor->FirstInChildren<Animator>() : nullptr;
        if (animator) animator->Play("Show");
    });
}

void UICardModelComponent::OnBeginDrag(const PointerEvent&) {
    // OnUpdate turns by the last value, so the former drag's must not carry over into this one.
    m_axisX = 0;
}

void UICardModelComponent::OnDrag(const PointerEvent& event) {
    constexpr float PIXELS_PER_UNIT = -12.8f;
    m_isDrag = true;
    // A movement of 64 pixels gives 64 / -12.8 = -5, which at the default speed of 6 turns the
    // model by -30 degrees in each frame.
    m_axisX = event.movement.x / PIXELS_PER_UNIT;
}

void UICardModelComponent::OnEndDrag(const PointerEvent&) {
    m_isDrag = false;
}

void UICardModelComponent::OnUpdate() {
    if (m_isDrag && m_actor) m_actor->TurnAboutOwnAxis({0, 1, 0}, m_axisX * m_rotateSpeed);
}

// --- UICardModelPoolComponent

void UICardModelPoolComponent::Describe(Description& d) {
    UICardModelComponent::Describe(d);
    d.Link("poolComponent", m_poolComponent);
}

void UICardModelPoolComponent::OnCardChanged(const std::shared_ptr<Card>& card) {
    // Unlike the base class, this doesn't skip a hero that is already shown, and it starts no
    // interval loop.
    ReleaseObject();
    SetHero(card ? card->Template() : nullptr);
    if (!m_template) return;
    // Asked without an original, the pool answers null when it has nothing for this path, and the
    // model has to be loaded.
    if (SceneObject* const pooled = m_poolComponent->GetObj(m_template->AssetPath, nullptr)) {
        BindModel(pooled);
    } else {
        LoadModel();
    }
}

void UICardModelPoolComponent::OnModelLoaded(SceneObject* original) {
    // Otherwise the next SetHero would release the asset a second time. A load that comes too late
    // doesn't get here, as SetHero has already released it.
    m_holdsAsset = false;  // the pool gives it back
    BindModel(m_poolComponent->GetObj(m_template->AssetPath, original));
}

// --- UICardModelMultiComponent

void UICardModelMultiComponent::Slot::Describe(Description& d) {
    d.Link("root", root).Field("offsetAngle", offsetAngle).Link("pendant", pendant, Optional);
}

void UICardModelMultiComponent::Describe(Description& d) {
    d.Field("modelScale", m_modelScale).Field("modelOffset", m_modelOffset);
    d.Link("canvas", m_canvas, Optional).Field("pendantOffset", m_pendantOffset).Field("slots", m_slots);
}

void UICardModelMultiComponent::OnCreated() {
    for (const Slot& slot : m_slots) {
        if (slot.root && !slot.root->InParents<ModelView>()) slot.root->Add<ModelView>();
    }
    ViewComponent::OnCreated();
}

void UICardModelMultiComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // Also gives this binding a new number, which the loads below take with them.
    Release();
    auto* const model = dynamic_cast<ICardCollectionViewModel*>(view.ViewModelObject().get());
    if (!model) return;
    size_t index = 0;
    for (const std::shared_ptr<Card>& card : model->GetCardsCollection().Items()) {
        // Counted before empty cards are skipped, so that the others keep their places: of a card,
        // a null and a card, the last goes to slot 2.
        const size_t slot = index++;
        if (!card || !card->Template()) continue;
        // Noted when the load starts, so that Release gives back those still under way too. The
        // same hero in two slots is noted twice.
        m_templates.push_back(card->Template());
        AssetManager::Instance()->LoadObjectAsync<SceneObject>(
            card->Template()->AssetPath,
            [self = Ref<UICardModelMultiComponent>(this), binding = m_binding, slot, card](
                bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
                if (self && original && binding == self->m_binding && slot < self->m_slots.size())
                    self->Show(self->m_slots[slot], *card, original.get());
            });
    }
}

void UICardModelMultiComponent::Unbind(IViewBase& view) {
    ViewComponent::Unbind(view);
    Release();
}

void UICardModelMultiComponent::Release() {
    // Makes loads under way too late before anything is given back. The lists are emptied by the
    // exchanges, so a second call, as from OnDestroyed after Unbind, finds nothing to release.
    ++m_binding;
    for (const Ref<SceneObject>& model : std::exchange(m_models, {})) {
        if (model) model->Destroy();
    }
    for (const Template::HeroTemplateX* const hero : std::exchange(m_templates, {})) {
        if (AssetManager* const assets = AssetManager::Instance()) assets->Release(hero->AssetPath);
    }
}

void UICardModelMultiComponent::Show(const Slot& slot, const Card& card, SceneObject* original) {
    if (!slot.root) return;
    SceneObject* const model = AddModel(original, slot.root, m_modelScale, slot.offsetAngle);
    m_models.push_back(model);
    model->SetLayerDeep(Object()->Layer());
    model->SetLocalPosition({0, m_modelOffset, 0});
    if (slot.pendant) {
        LabelTextX::SetTextKey(slot.pendant, "UI_LEVEL", card.Level());
        slot.pendant->Object()->SetActive(true);
        // Needs the model's scale and position, both set above, because the head's place is worked
        // out from them.
        PlacePendant(slot, model);
    }
    AfterFrames(model, 1, [model] { TriggerShow(model); });
}

void UICardModelMultiComponent::PlacePendant(const Slot& slot, const SceneObject* model) const {
    constexpr float ABOVE_HEAD = 0.4f;
    const IHeroModel* const hero = model->FirstInChildren<IHeroModel>(true);
    // Without a hero's height, a canvas or a positive offset the sign stays where the template put
    // it.
    if (!hero || !m_canvas || m_pendantOffset <= 0) return;
    // The height is in the model's units: a capsule of 1.6 gives the point 2.0 above its origin,
    // and ToWorld then applies the model's scale.
    const Vec3 head = model->ToWorld({0, hero->CapsuleHeight() + ABOVE_HEAD, 0});
    if (const std::optional<Vec2> place = ScreenToLocal(m_canvas, head.Xy()))
        slot.pendant->GetRect()->SetAnchoredPosition(*place + Vec2{0, m_pendantOffset});
}

}  // namespace VelmorGames
