#pragma once

#include <memory>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/rx/Collection.h"
#include "session/model/Artifact.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace VelmorGames {

class Card;
class UIArtifactIconComponent;
class UICardIconComponent;

// An artifact that the player has, or the first star of one still to be found.
class UIArtifactItemViewModel : public ViewModel {
    VELMOR_CLASS(UIArtifactItemViewModel);

    std::shared_ptr<Artifact> Item;
    Property<bool> IsEquipedProterty;  // by the hero for whom one is chosen
    Command<UIArtifactItemViewModel*> OnEquipArtifact, GotoCmd;
    bool IsOwned = false;
};

class UIPopupArtifactListViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArtifactListViewModel);

    std::shared_ptr<Card> CurrentSelectCard;
    Collection<std::shared_ptr<UIArtifactItemViewModel>> ArtifactItems1, ArtifactItems2;  // owned and missing
};

// The most stars first; of two alike the one that this hero wears.
std::vector<std::shared_ptr<Artifact>> OwnedArtifacts(const Card& card);
// The first star of each kind that the player has none of.
std::vector<std::shared_ptr<Artifact>> MissingArtifacts();

class UIArtifactListItem : public SampleView<UIArtifactItemViewModel> {
    VELMOR_CLASS(UIArtifactListItem);

    void SetEquiped(bool isEquiped);
    void OnEquipClick() { Model()->OnEquipArtifact.Execute(Model()); }
    void OnClick_Go() { Model()->GotoCmd.Execute(Model()); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UIArtifactIconComponent> arifactIcon;
    Link<platform::Label> textArtifactName, textCardName;
    Link<SceneObject> objCard, objEquiped, objBtnEquip, objBtnGo;
    Link<UICardIconComponent> cardIcon;
};

class UIPopupArtifactListView : public UIPopupViewBase<UIPopupArtifactListViewModel> {
    VELMOR_CLASS(UIPopupArtifactListView);

    void BindData();
    void OnEquipArtifactSelected(const UIArtifactItemViewModel& item);
    void OnClick_Go(const UIArtifactItemViewModel& item);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    using Items = Collection<std::shared_ptr<UIArtifactItemViewModel>>;
    void FillList(RowList<UIArtifactListItem>& rows, SceneObject* root, SceneObject* parent,
                  const Items& items);

    Link<SceneObject> objHave, objHaveRoot, objNo, objNoRoot;
    Link<UIArtifactListItem> cell;
    RowList<UIArtifactListItem> m_have, m_no;
};

}  // namespace VelmorGames
