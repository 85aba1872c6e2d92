/*
 * Drives the bar above one actor. Start subscribes to changes of health and energy and asks the
 * assets for the prefab, which may arrive later; until then the links are empty and the handlers
 * do nothing. A change of health shows the bar and sets a countdown, which OnUpdate runs down
 * while it keeps the bar over the actor. Release gives the prefab back, both on recycling and on
 * destruction.
 */
#include "battle/hud/UIActorHead.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorProxy.h"
#include "battle/actors/BattleAssets.h"
#include "platform/app/Application.h"
#include "platform/object/UiRect.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/widgets/SmallWidgets.h"

namespace VelmorGames {

namespace {
constexpr float ABOVE_THE_HEAD = 0.4f;

// An actor without a model or without a proxy on it does not count as leaving.
bool IsLeaving(const Actor& actor) {
    const SceneObject* const model = actor.GetActorObject();
    const ActorProxy* const proxy = model ? model->Get<ActorProxy>() : nullptr;
    return proxy && proxy->IsLeaving();
}
}  // namespace

UIActorHead::~UIActorHead() {
    Release();
}

void UIActorHead::Start() {
    m_master
        ->OnRecive<ActorPropertyHpChangedEvent>(
            [this](auto& event) { OnHpChanged(event.CurValue, event.MaxHp); })
        .EndWith(Disposer());
    m_master
        ->OnRecive<ActorPropertyEpChangedEvent>(
            [this](auto& event) { OnEpChanged(event.CurValue, event.MaxEP); })
        .EndWith(Disposer());
    LoadPrefab();
}
void UIActorHead::Stop() {
    SetVisible(false);
}
void UIActorHead::OnRecycle() {
    Release();
}
// The loading ends first, so that its callback cannot set m_root after the head has let go. m_root
// is emptied before the object is handed back, so a second call, as from the destructor after
// OnRecycle, finds nothing to release.
void UIActorHead::Release() {
    m_loading.End();
    SceneObject* const root = m_root.Get();
    m_root = nullptr;
    if (root && m_master->GetAssets()) m_master->GetAssets()->Release(root);
}

void UIActorHead::LoadPrefab() {
    IBattlePlayer* const player = m_master->GetPlayer();
    IBattleScene* const scene = player ? player->GetBindScene() : nullptr;
    SceneObject* const attachRoot = scene ? scene->GetAttachRoot() : nullptr;
    // Without a scene, a place to attach to or assets, the actor simply goes without a bar.
    if (!attachRoot || !m_master->GetAssets()) return;
    const bool isRed = m_master->GetActorRace() == ActorRace::Red;
    SceneObject* const parent = attachRoot->FindPath(isRed ? "Red" : "Blue");
    if (!parent) return;
    m_loading = m_master->GetAssets()->Instantiate(
        isRed ? PREFAB_PATH_RED : PREFAB_PATH_BLUE, parent, [this](SceneObject* root) {
            if (!root) return;
            m_root = root;
            m_progressor = root->FirstInChildren<UIProgressorGroup>(true);
            m_block = root->FindPath("BlockedImage");
            m_skillReady = root->FindPath("SkillReady");
            if (m_progressor) m_progressor->SetValue(1);
            if (m_skillReady) m_skillReady->SetActive(false);
            // Comes after the links are found, since SetVisible skips those that are empty. The
            // bar starts full but hidden, and the first change of health brings it out.
            SetVisible(false);
            SetBlockCount(0);
            m_isPlaced = false;
        });
}
// The height depends on the capsule, so it is taken again once the model is there; clearing
// m_isPlaced makes the next update place the bar anew.
void UIActorHead::OnObjectLoaded(SceneObject* /*object*/) {
    m_hudHeight = m_master->GetCapsuleHeight() + ABOVE_THE_HEAD;
    m_isPlaced = false;
}

// The skill sign is left out on purpose of this switch: it follows energy, and can stay when the
// bar's time is up.
void UIActorHead::SetVisible(bool isVisible) {
    if (m_progressor) m_progressor->SetVisiable(isVisible);
    if (m_block) m_block->SetActive(isVisible);
}
void UIActorHead::SetBlockCount(int count) {
    UiRect* const rect = m_block ? m_block->Rect() : nullptr;
    // The marks are a matter of width alone: three held creeps make 3 * 76 = 228, none makes 0.
    // The height stays.
    if (rect) rect->SetSize({static_cast<float>(count) * BLOCK_WIDTH, rect->Size().y});
}

void UIActorHead::OnHpChanged(int current, int max) {
    // A change to zero is left to OnMasterDied, which hides the bar; showing it here would start
    // the countdown again.
    if (current <= 0 || !m_progressor) return;
    if (m_master->GetActorRace() == ActorRace::Red) m_root->MoveLast();
    SetVisible(true);
    // 30 of 120 fills a quarter. A maximum below 1 gives an empty bar instead of a division by
    // zero.
    m_progressor->SetValue(
        max >= 1 ? std::clamp(static_cast<float>(current) / static_cast<float>(max), 0.0f, 1.0f) : 0);
    // Each change starts the full time again, so the bar stays through a long fight.
    m_hudLeftTime = DEFAULT_HUD_DISPLAY_TIME;
}
void UIActorHead::OnEpChanged(int current, int max) {
    if (!m_skillReady) return;
    if (current < max) return m_skillReady->SetActive(false);
    const Ability* const active = m_master->GetAbilityByIndex(AbilityIndex::Active);
    // Full energy raises the sign just for skills that the player casts by hand.
    if (active && active->GetUseMode() == CAST_BY_HAND) m_skillReady->SetActive(true);
}
void UIActorHead::OnMasterDied(Actor* /*killer*/) {
    SetVisible(false);
    m_hudLeftTime = 0;
    if (m_skillReady) m_skillReady->SetActive(false);
}

void UIActorHead::OnUpdate(int /*time*/, int delta) {
    if (!m_root) return;
    if (m_hudLeftTime > 0) {
        m_hudLeftTime -= delta;
        // A leaving actor loses its bar early, whatever time is left.
        if (m_hudLeftTime <= 0 || IsLeaving(*m_master)) {
            m_hudLeftTime = 0;
            SetVisible(false);
        }
    }
    Place();
}
void UIActorHead::Place() {
    const ActorAppearance* const seen = m_master->GetActorAppearance();
    const Vec3 point = m_master->GetPosition() + (seen ? seen->Aside() : Vec3()) + Vec3{0, m_hudHeight, 0};
    const Int2 screen = platform::Application::ScreenSize();
    // The conversion to canvas coordinates is skipped while neither the point nor the screen's
    // size has changed. m_isPlaced forces it for a new prefab or model, even if the point is the
    // same as before.
    if (m_isPlaced && point == m_placedFor && screen == m_placedIn) return;
    m_isPlaced = true;
    m_placedFor = point;
    m_placedIn = screen;
    m_root->Rect()->SetAnchoredPosition(UIMainCanvas::ScenePointToLocalPointInRectangle(point));
}

}  // namespace VelmorGames
