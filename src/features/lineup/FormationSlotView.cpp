/*
 * Draws one seat of a lineup, empty or with a hero, and passes taps on to the action given at
 * Init. The card it holds settles two things: whether the next hero counts as new and plays the
 * arrival effect, and whether a tap does anything.
 */
#include "features/lineup/FormationSlotView.h"

#include <algorithm>

#include "framework/kernel/GameDefines.h"
#include "framework/services/AssetManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/core/OneShotEffect.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void FormationSlotView::Describe(Description& d) {
    VELMOR_LINKS(d, imgDi, imgProfession, objAdvanced, objAdd, textLevel);
    d.Link("rawImageRole", rawImageRole, Optional);
}

void FormationSlotView::Init(int index, Action action) {
    m_index = index;
    m_action = std::move(action);
    SetNoneState();
}

// Dropping the card also means that the same hero, set again later, counts as new.
void FormationSlotView::SetNoneState() {
    card = nullptr;
    objAdvanced->SetActive(false);
    SetShown(imgProfession.Get(), false);
    SetShown(rawImageRole.Get(), false);
    objAdd->SetActive(true);
    ShowSprite(imgDi, ATLAS_NAME_CARD, "dise_0");
    textLevel->SetText("");
}

void FormationSlotView::SetData(const std::shared_ptr<Card>& hero) {
    if (!hero || !hero->Template()) return SetNoneState();
    // Compared by id before the card is replaced, so a fresh object for the same hero redraws the
    // seat without the effect.
    const bool isNew = !card || card->LocalId != hero->LocalId;
    card = hero;
    const int quality = hero->Quality();
    if (rawImageRole) {
        ShowTexture(rawImageRole, std::string(hero->Template()->Icon));
        SetShown(rawImageRole.Get(), true);
    }
    objAdd->SetActive(false);
    // Even qualities are the "+" ones: 4 shows the mark and shares ground 3 with quality 3, as 4 +
    // 0 - 1 = 3 + 1 - 1. Quality 0 would give -1 and is raised to 0.
    objAdvanced->SetActive(quality > 0 && quality % 2 == 0);
    SetShown(imgProfession.Get(), true);
    // One ground for a quality and its "+"; white has the empty seat's.
    ShowSprite(imgDi, ATLAS_NAME_CARD, "dise_" + std::to_string(std::max(quality + quality % 2 - 1, 0)));
    ShowSprite(imgProfession, "small_profession", "zhiye_" + std::to_string(hero->Profession()));
    textLevel->SetText(LevelText(*hero));
    if (isNew) PlayArrival();
}

void FormationSlotView::PlayArrival() {
    // The effect comes later and may be null. The callback doesn't touch the seat, which may hold
    // somebody else by then.
    AssetManager::Instance()->InstantiateAsync(
        GameDefines::UI_EFFECT_FORMATION_CLICK_PATH, Object(), [](bool, SceneObject* effect) {
            if (IOneShotEffect* const shown = effect ? effect->Get<IOneShotEffect>() : nullptr)
                shown->PlayOnce();
        });
}

void FormationSlotView::OnPointerClick(const platform::PointerEvent& /*event*/) {
    if (card && m_action) m_action(*this);
}

}  // namespace VelmorGames
