#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "session/model/Artifact.h"
#include "ui/core/ItemCell.h"

namespace platform {
class Image;
}

namespace VelmorGames {

// What icons of heroes and artifacts have in common: a picture on its quality's colour, with marks. Derived
// ones set m_quality and m_address and call OnDataBind.
class UIItemIconComponent : public ViewComponent, public IPointerClick {
    VELMOR_CLASS(UIItemIconComponent);

    void Lock();
    void Unlock();
    void SetHot(bool isHot);
    bool isSelected() const { return m_isSelected; }
    void SetSelected(bool isSelected);

    // Passes clicks on to OnClick, but not two in quick succession.
    void OnPointerClick(const PointerEvent& event) override;
    virtual void OnClick() {}
    virtual void OnDataBind();
    virtual void OnDataUnbind();

    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    // All optional.
    Link<platform::Image> imgQualityBackground, imgThumb;
    Link<SceneObject> imgEliteFrame, objSelected, objSelect, objLock, objHot, imgFrame;
    std::string m_address;  // of the picture
    int m_quality = 0;
    float m_doubleClickInterval = 0.2f;

private:
    TimeSpan m_lastClick = TimeSpan::FromMs(-1'000'000);
    bool m_isSelected = false;
};

class UIArtifactIconComponent : public UIItemIconComponent, public IItemCell {
    VELMOR_CLASS(UIArtifactIconComponent);

    std::function<void(UIArtifactIconComponent&)> OnIconClicked;

    // Null shows a locked, empty place.
    void SetData(std::shared_ptr<Artifact> artifact);
    const std::shared_ptr<Artifact>& Data() const { return m_data; }
    void ShowItem(const std::shared_ptr<Item>& item) override;

    void OnClick() override;
    void Describe(Description& d) override;

private:
    std::vector<Link<SceneObject>> objStars;
    std::shared_ptr<Artifact> m_data;
};

}  // namespace VelmorGames
