/*
 * Draws the tile shared by hero and artifact icons, and the artifact icon built on it. OnDataBind
 * turns m_quality and m_address into background, elite frame and thumbnail, and OnDataUnbind
 * resets both and hides those pictures. Clicks pass a time check in OnPointerClick before they
 * reach the virtual OnClick.
 */
#include "ui/widgets/UIItemIconComponent.h"

#include "platform/ui/Image.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void UIItemIconComponent::Describe(Description& d) {
    d.Link("imgQualityBackground", imgQualityBackground, Optional).Link("imgThumb", imgThumb, Optional);
    d.Link("imgEliteFrame", imgEliteFrame, Optional).Link("imgFrame", imgFrame, Optional);
    d.Link("objSelected", objSelected, Optional).Link("objSelect", objSelect, Optional);
    d.Link("objLock", objLock, Optional).Link("objHot", objHot, Optional);
    d.Field("m_doubleClickInterval", m_doubleClickInterval);
}

void UIItemIconComponent::OnCreated() {
    SetShown(objSelect, false);
    SetShown(objHot, false);
    // Follows the stored flag, since SetSelected may have been called before creation.
    SetShown(objSelected, m_isSelected);
    ViewComponent::OnCreated();
}

void UIItemIconComponent::Lock() {
    SetShown(objLock, true);
}

void UIItemIconComponent::Unlock() {
    SetShown(objLock, false);
}

void UIItemIconComponent::SetHot(bool isHot) {
    SetShown(objHot, isHot);
}

void UIItemIconComponent::SetSelected(bool isSelected) {
    m_isSelected = isSelected;
    SetShown(objSelected, isSelected);
}

void UIItemIconComponent::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    const TimeSpan now = Time::Real();
    // The time is stored for accepted clicks only. With 0.2 s, of clicks at 0, 0.15 and 0.25 s the
    // first and the third pass.
    if (now - m_lastClick <= TimeSpan::FromSeconds(static_cast<double>(m_doubleClickInterval))) return;
    m_lastClick = now;
    OnClick();
}

void UIItemIconComponent::OnDataBind() {
    const QualityLook& look = LookOf(m_quality);
    ShowSprite(imgQualityBackground, ATLAS_NAME_CARD, look.m_background);
    SetShown(imgEliteFrame, look.m_isAdvanced);
    ShowTexture(imgThumb, m_address);
}

// Selection, lock and hot mark stay as they are.
void UIItemIconComponent::OnDataUnbind() {
    m_quality = 0;
    m_address.clear();
    SetShown(imgQualityBackground, false);
    SetShown(imgEliteFrame, false);
    SetShown(imgThumb, false);
}

// --- Artifacts

void UIArtifactIconComponent::Describe(Description& d) {
    UIItemIconComponent::Describe(d);
    d.Field("objStars", objStars);
}

void UIArtifactIconComponent::SetData(std::shared_ptr<Artifact> artifact) {
    m_data = std::move(artifact);
    SetShown(objLock, !m_data);
    // Star i is lit while i is below Star(): 3 lights entries 0, 1 and 2. Without an artifact all
    // go dark.
    for (size_t i = 0; i < objStars.size(); ++i)
        SetShown(objStars[i], m_data && static_cast<int>(i) < m_data->Star());
    if (m_data) {
        m_address = m_data->IconPath();
        OnDataBind();
    }
    SetShown(imgQualityBackground, m_data != nullptr);
    SetShown(imgThumb, m_data != nullptr);
}

void UIArtifactIconComponent::ShowItem(const std::shared_ptr<Item>& item) {
    // An item that isn't an Artifact casts to null and so shows the locked, empty place.
    SetData(std::dynamic_pointer_cast<Artifact>(item));
}

void UIArtifactIconComponent::OnClick() {
    if (OnIconClicked) OnIconClicked(*this);
}

}  // namespace VelmorGames
