#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Equip;

// One place for equipment of a hero, empty or not.
class UICardEquipView : public Component, public IPointerClick {
    VELMOR_CLASS(UICardEquipView);

    using Clicked = std::function<void(const std::shared_ptr<Equip>&)>;  // null for an empty place

    void SetData(std::shared_ptr<Equip> equip, Clicked action = nullptr, bool isShownProfession = false);
    void SetHot(bool isHot);
    void SetLocked(bool isLocked);

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    // All but the first three are optional.
    Link<SceneObject> objLock, objEquip;
    Link<platform::Image> imgQuality;
    Link<platform::Image> rawiImgIcon, imgProfession, imgBottomDi;
    std::vector<Link<platform::Image>> starList;
    Link<SceneObject> objMax, imgAdvanced, objHot;
    Link<platform::Label> textCount;
    std::shared_ptr<Equip> m_equip;
    Clicked action;
};

}  // namespace VelmorGames
