#pragma once

#include <functional>
#include <memory>

#include "framework/mvvm/ViewComponentOf.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/widgets/ICardViewModel.h"

namespace VelmorGames {

class Card;
class Equip;
class UICardEquipView;

// One of a hero's four places for gear: the piece that is worn there, or a plus when the player has one that
// would fit. It follows the card of the view's model.
class UIEquipmentEquipComponent : public ViewComponentOf<ICardViewModel>, public IPointerClick {
    VELMOR_CLASS(UIEquipmentEquipComponent);

    std::function<void(const std::shared_ptr<Equip>&)> OnClickEquip;  // a tap on the worn piece

    void BindData(const std::shared_ptr<Card>& card);
    // Gold and materials suffice for its next step.
    static bool EquipIsLevelup(const Equip& equip);
    // Offers the gear that fits here.
    void OnClick();

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UICardEquipView> icon;
    Link<SceneObject> objAdd, objLock, objHot;
    int slot = 1;  // 1 to 4
};

}  // namespace VelmorGames
