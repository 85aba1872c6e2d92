/*
 * Shows one equipment place and reports clicks on it. SetData stores the equipment and the
 * callback, switches between the locked and the filled look, and fills in the details only when
 * there is equipment; OnPointerClick later hands the stored pointer to the callback.
 */
#include "ui/widgets/UICardEquipView.h"

#include "config/ConfigManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Equip.h"
#include "ui/core/Links.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void UICardEquipView::Describe(Description& d) {
    VELMOR_LINKS(d, objLock, objEquip, imgQuality);
    d.Link("rawiImgIcon", rawiImgIcon, Optional).Link("imgProfession", imgProfession, Optional);
    d.Link("imgBottomDi", imgBottomDi, Optional).Field("starList", starList).Link("objMax", objMax, Optional);
    d.Link("imgAdvanced", imgAdvanced, Optional).Link("objHot", objHot, Optional);
    d.Link("textCount", textCount, Optional);
}

void UICardEquipView::SetData(std::shared_ptr<Equip> equip, Clicked clicked, bool isShownProfession) {
    m_equip = std::move(equip);
    action = std::move(clicked);
    // The lock follows emptiness on each call, so a caller that wants another state must call
    // SetLocked after SetData.
    SetLocked(!m_equip);
    SetShown(objEquip, m_equip != nullptr);
    if (!m_equip) return;

    ShowStars(starList, m_equip->Level(), m_equip->MaxLevel());
    SetShown(objMax, m_equip->isMaxLevel());
    ShowTexture(rawiImgIcon, m_equip->IconPath());
    const QualityLook& look = LookOf(m_equip->Quality());
    ShowSprite(imgQuality, ATLAS_ITEM_FARME, look.m_frame);
    SetShown(imgAdvanced, look.m_isAdvanced);
    // A single piece shows no number: a count of 1 gives an empty text, 3 gives "3".
    if (textCount) textCount->SetText(m_equip->Count > 1 ? std::to_string(m_equip->Count) : "");
    if (isShownProfession) ShowProfession(imgProfession, m_equip->Profession());
}

// SetData leaves this mark alone, so a view that gets other equipment needs it set again.
void UICardEquipView::SetHot(bool isHot) {
    SetShown(objHot, isHot);
}

void UICardEquipView::SetLocked(bool isLocked) {
    SetShown(objLock, isLocked);
}

void UICardEquipView::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && action) action(m_equip);
}

}  // namespace VelmorGames
