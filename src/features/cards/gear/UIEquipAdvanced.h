/*
 * Splits the advance screen into a model that holds the piece, a controller that talks to the
 * server and a view with a preview and a success panel. The view hands its request to the
 * controller and learns of the outcome through the model's UpdateCmd. The piece has to be in the
 * model before the view binds, as that is when the panels are filled.
 */
#pragma once

#include <memory>
#include <vector>

#include "protocol/heroes.h"
#include "session/model/Equip.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class AttrItemView;
class ItemView;

// A piece at its highest level goes on to the next quality. Its opener sets the piece.
class UIEquipAdvancedViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIEquipAdvancedViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Property<std::shared_ptr<Equip>> ReactivePropertyEquip;
    Command<> UpdateCmd;  // it is done
};

class UIEquipAdvancedController : public UIScreenControllerOf<UIEquipAdvancedViewModel> {
    VELMOR_CLASS(UIEquipAdvancedController);
    void Advanced(const Protocol::C2SEquipmentUpgrateReq& request);
};

class UIEquipAdvancedView : public UIScreenView<UIEquipAdvancedViewModel> {
    VELMOR_CLASS(UIEquipAdvancedView);

    void SetData(const std::shared_ptr<Equip>& equip);
    void Advanced();
    void CtoSAdvanced();
    void OpenAdvancedSuccess();
    // Leaves the whole screen and not just the panel, since the preview beneath still shows the
    // former quality.
    void CloseAdvancedSuccess() { OnReturnClicked(); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowAttributes(const Equip& equip);
    void ShowCosts(const Equip& equip);

    Link<platform::Image> rawImgEquip, rawImgSuccessEquip;
    Link<platform::Label> textName, textSuccessName, textRoleName, textCurLevel, textNeedLevel,
        textCurQuality, textNextQuality, textSuccessQuality, textSuccessCurMaxLevel, textSuccessNextMaxLevel,
        textConstClickSpace;
    // Both lists show the same attributes, with the same index for the same attribute.
    std::vector<Link<AttrItemView>> attrItemViewList, successAttrItemList;
    Link<ItemView> itemView1, itemView2;
    Link<SceneObject> objAdvancedPreview, objAdvancedSuccess;
    // Set by SetData; Advanced and CtoSAdvanced read it and need it to be there.
    std::shared_ptr<Equip> m_curEquip;
};

}  // namespace VelmorGames
