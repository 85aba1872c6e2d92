#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "config/Templates.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "session/model/PackItem.h"
#include "ui/core/ItemCell.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Equip;
struct StageBonus;

// A thing of the bag, a piece of equipment or a stage's reward, as a tile with its number. A click tells what
// it is unless `action` is set.
class ItemView : public Component, public IPointerClick, public IItemCell {
    VELMOR_CLASS(ItemView);

    using Action = std::function<void(ItemView&)>;

    void SetData(std::shared_ptr<Equip> equip, Action action = nullptr, Action subAction = nullptr);
    void SetData(std::shared_ptr<PackItem> item, Action action = nullptr, Action subAction = nullptr);
    // As a material: the item's number is what is needed, `curNum` what the player has.
    void SetRequired(std::shared_ptr<PackItem> item, int curNum);
    void ShowItem(const std::shared_ptr<Item>& item) override;

    // As a stage's reward, with the marks of what has been reached there.
    void SetBounsData(std::shared_ptr<PackItem> item, const StageBonus& bonus);
    void SetBounsData(std::shared_ptr<Equip> equip, const StageBonus& bonus);
    void SetBounsData(const Template::DrawGroupTemplate& group, int number, const StageBonus& bonus);

    // The number of the bag item, as it lies there or as it is being added somewhere.
    void UpdateMyself() { ShowSubNum(); }
    void ShowSubNum();
    void ShowAddNum();
    void SetNumberVisible(bool isVisible);
    void SetScale(float x, float y, float z);

    const std::shared_ptr<Equip>& GetEquip() const { return m_equip; }
    const std::shared_ptr<PackItem>& GetItem() const { return packItem; }
    const Action& SubAction() const { return subAction; }

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    void Begin(const std::string& picture, Action click, Action subClick);
    void ForgetEquip();
    void ShowItemFrame();
    void ClearMarks();
    void ShowStageMarks(const StageBonus& bonus);

    // All optional.
    Link<SceneObject> objSelectedState, objHave, objMax, objEquipRoot, objBar, objScaleRoot, objComplete,
        objCover, objAdvanced;
    Link<platform::Label> textUnselectedNum, textCurHaveNum, textSelectedNum, textCurSplinter,
        textNeedSplinter;
    Link<platform::Image> imgQuality, imgProfession, imgBottonDi, rawImg, imgThreeStar, imgTagRaid;
    std::vector<Link<platform::Image>> objStar;

    std::shared_ptr<PackItem> packItem;
    std::shared_ptr<Equip> m_equip;
    Action action, subAction;
};

// A thing with its number, for lists bound to view models.
class UIItemViewModel : public ViewModel {
    VELMOR_CLASS(UIItemViewModel);
    using ViewModel::ViewModel;

    Property<std::shared_ptr<VelmorGames::Item>> ItemProperty;
    const std::shared_ptr<VelmorGames::Item>& Item() const { return ItemProperty.Value(); }
    void SetItem(std::shared_ptr<VelmorGames::Item> item) { ItemProperty.Set(std::move(item)); }
};
class UIItemView : public SampleView<UIItemViewModel> {
    VELMOR_CLASS(UIItemView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Image> imgThumb;  // optional
    Link<platform::Label> textCount;
};

}  // namespace VelmorGames
