#pragma once

#include <functional>
#include <memory>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "session/model/Goods.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class ItemView;
class UICardIconComponent;

// A reward, a price or anything else for sale: a hero's icon, an item's tile or a plain picture, with its
// title.
//
//     m_rewards.Fill(m_rewardCell, m_rewardBox, goods,
//                    [](UIListGoodsView& cell, const Goods& item) { cell.Bind(item); });
class UIListGoodsView : public Component, public IPointerClick {
    VELMOR_CLASS(UIListGoodsView);

    std::function<void(SceneObject* cell)> OnItemClicked;  // else heroes and items show what they are
    std::function<void(ItemView&)> itemViewAction;

    // The mask comes with IsDisabled and stays until SetMask takes it away.
    void Bind(const Goods& goods);
    void SetEmpty();

    void SetMask(bool isShown);
    void SetPick(bool isPicked);
    void SetEffectEnable(bool isEnabled);
    void SetIconScale(const Vec3& scale);  // zero is ignored

    bool IsDisabled = false;
    int Index = -1;  // the feature's own
    int GoodsId = 0;

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void ShowHero(const Goods& goods);
    void ShowEquip(const Goods& goods);
    void ShowThing(const Goods& goods);
    void OnCardItemClick(UICardIconComponent& icon);
    // Takes the place of what was shown before.
    SceneObject* MakeIcon(SceneObject* original);

    // All but `trans` are optional.
    Link<SceneObject> trans;
    Link<SceneObject> objItemInit;  // has an ItemView
    Link<SceneObject> objHeroInit;  // has a UICardIconComponent
    Link<SceneObject> objMask, objPicked, objEffect;
    Link<platform::Label> textNum, textName;
    Ref<SceneObject> m_icon;
    Vec3 itemScale{0.56f, 0.56f, 1}, heroScale{0.5f, 0.5f, 1};
};

}  // namespace VelmorGames
