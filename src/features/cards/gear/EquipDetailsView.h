#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/rx/Subscription.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

class AttrItemView;
class Equip;
class UICardEquipView;

// A piece that a hero wears, above his screen, with what can be done about it. It is up to date while it is
// open, and closes when the hero no longer wears the piece.
class EquipDetailsView : public Component {
    VELMOR_CLASS(EquipDetailsView);

    std::function<void()> closeAction;

    // Opens it.
    void SetData(const std::shared_ptr<Equip>& equip);
    void Open();
    void Close();

    // For the template's buttons
    void OnClick_Unequip();
    void OnClick_Replace();
    void GoIntensifyWeaponView();
    void GoAdvancedWeaponView();

    void Describe(Description& d) override;

private:
    void Show();
    void Follow();

    Link<platform::Label> textQuality, textName, textProfession, textPower;
    Link<platform::Image> imgProfession;
    Link<platform::LocalImage> qualityLocalImage;
    Link<UICardEquipView> equipView;
    std::vector<Link<AttrItemView>> attrList;
    Link<SceneObject> btnAdvanced, btnIntensify, objAdvanceHot, objIntensifyHot;
    std::shared_ptr<Equip> m_equip;
    int m_wearer = 0;  // local id
    Subscription m_changes;
};

}  // namespace VelmorGames
