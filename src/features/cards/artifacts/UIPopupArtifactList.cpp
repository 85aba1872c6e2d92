/*
 * Lets the player choose an artifact for one hero, listing the owned ones and, apart from them,
 * the kinds still missing. BindData wraps each artifact in an item model, wires that item's
 * command to the popup and then fills the two lists from one row template. A row only executes its
 * command; the popup sends the equip request or opens the other screen and ends itself with the
 * result. The id arithmetic at the top ties the stars of one kind together.
 */
#include "features/cards/artifacts/UIPopupArtifactList.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip ARTIFACT_NOT_PUT_ON[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};

constexpr int FIRST_KIND = 7001;  // the table has no gaps

// The last two digits of an id are the star's place within its kind: 700103 gives kind 7001, and
// FirstStarOf turns 7001 into 700101.
int KindOf(int artifactId) {
    return artifactId / 100;
}
int FirstStarOf(int kind) {
    return kind * 100 + 1;
}
// Compares ids and not pointers, so another Card object for the same hero still counts as the
// wearer.
bool IsWornBy(const Artifact& artifact, const Card& card) {
    const std::shared_ptr<Card> owner = artifact.OwenCard.lock();
    return owner && owner->LocalId == card.LocalId;
}

}  // namespace

std::vector<std::shared_ptr<Artifact>> OwnedArtifacts(const Card& card) {
    // A copy of the list, so that sorting leaves the player's own order alone; the artifacts
    // themselves are shared.
    std::vector<std::shared_ptr<Artifact>> artifacts = Me::Instance()->GetArtifacts().Items();
    // Tuples compare by star and then by the flag, and with greater() true comes before false.
    // Stars 3, 3 worn and 5 become 5, 3 worn, 3. Being stable, the sort keeps the rest in their
    // former order.
    std::ranges::stable_sort(artifacts, std::greater(), [&](const auto& artifact) {
        return std::tuple(artifact->Star(), IsWornBy(*artifact, card));
    });
    return artifacts;
}

std::vector<std::shared_ptr<Artifact>> MissingArtifacts() {
    std::set<int> owned;
    for (const std::shared_ptr<Artifact>& artifact : Me::Instance()->GetArtifacts())
        owned.insert(KindOf(artifact->Id));
    std::vector<std::shared_ptr<Artifact>> missing;
    // Stops at the first kind for which Create gives nothing, so a kind behind a gap would not be
    // found. With kinds 7001 to 7003 in the table and only 700203 owned, the result is 700101 and
    // 700301, since any star counts as having the kind.
    for (int kind = FIRST_KIND; const auto artifact = Artifact::Create(FirstStarOf(kind)); ++kind) {
        if (!owned.contains(kind)) missing.push_back(artifact);
    }
    return missing;
}

// --- An artifact

void UIArtifactListItem::Describe(Description& d) {
    VELMOR_LINKS(d, arifactIcon, textArtifactName, objCard, objEquiped, objBtnEquip, objBtnGo, cardIcon,
                 textCardName);
    VELMOR_HANDLERS(d, OnEquipClick, OnClick_Go);
}

void UIArtifactListItem::Bind() {
    SampleView::Bind();
    const UIArtifactItemViewModel& model = *Model();
    const std::shared_ptr<Card> owner = model.Item->OwenCard.lock();
    arifactIcon->SetData(model.Item);
    // The icon opens the detail without buttons, so an artifact cannot be changed from within this
    // list.
    arifactIcon->OnIconClicked = [](UIArtifactIconComponent& icon) { ShowArtifact(icon.Data()); };
    LabelTextX::SetTextValue(textArtifactName, model.Item->Name());
    objBtnGo->SetActive(!model.IsOwned);
    objCard->SetActive(owner != nullptr);
    if (owner) {
        cardIcon->SetData(owner);
        LabelTextX::SetTextValue(textCardName, owner->Name());
    }
    model.IsEquipedProterty.Subscribe([this](bool isEquiped) { SetEquiped(isEquiped); }).EndWith(Bindings());
}

void UIArtifactListItem::SetEquiped(bool isEquiped) {
    objEquiped->SetActive(isEquiped);
    // An artifact worn by another hero gets neither the mark nor the button; its row shows the
    // owner's card instead.
    objBtnEquip->SetActive(!isEquiped && Model()->IsOwned && Model()->Item->OwenCard.expired());
}

// --- All of them

void UIPopupArtifactListView::Describe(Description& d) {
    VELMOR_LINKS(d, objHave, objHaveRoot, objNo, objNoRoot);
    d.Template("cell", cell);
}

void UIPopupArtifactListView::Bind() {
    UIPopupViewBase::Bind();
    BindData();
}

void UIPopupArtifactListView::BindData() {
    UIPopupArtifactListViewModel& model = *Model();
    // Both collections start empty, so that a second call does not double the rows.
    model.ArtifactItems1.Clear();
    model.ArtifactItems2.Clear();
    for (const std::shared_ptr<Artifact>& artifact : OwnedArtifacts(*model.CurrentSelectCard)) {
        const auto item = std::make_shared<UIArtifactItemViewModel>();
        item->Item = artifact;
        item->IsOwned = true;
        item->IsEquipedProterty.Set(IsWornBy(*artifact, *model.CurrentSelectCard));
        item->OnEquipArtifact.Subscribe([this](const auto* chosen) { OnEquipArtifactSelected(*chosen); })
            .EndWith(Bindings());
        model.ArtifactItems1.Add(item);
    }
    for (const std::shared_ptr<Artifact>& artifact : MissingArtifacts()) {
        // IsOwned keeps its default of false, which makes the row offer the way to go instead of
        // the equip button.
        const auto item = std::make_shared<UIArtifactItemViewModel>();
        item->Item = artifact;
        item->GotoCmd.Subscribe([this](const auto* chosen) { OnClick_Go(*chosen); }).EndWith(Bindings());
        model.ArtifactItems2.Add(item);
    }
    // The rows come last, because a row reads its item's artifact and ownership while it binds.
    FillList(m_have, objHave, objHaveRoot, model.ArtifactItems1);
    FillList(m_no, objNo, objNoRoot, model.ArtifactItems2);
}

void UIPopupArtifactListView::FillList(RowList<UIArtifactListItem>& rows, SceneObject* root,
                                       SceneObject* parent, const Items& items) {
    // An empty list hides its whole section and not just the rows.
    root->SetActive(!items.IsEmpty());
    rows.Fill(cell.Get(), parent, items,
              [](UIArtifactListItem& row, const auto& item) { row.SetViewModelObject(item); });
}

void UIPopupArtifactListView::OnEquipArtifactSelected(const UIArtifactItemViewModel& item) {
    // The hero wears it already, so there is nothing to request.
    if (item.IsEquipedProterty.Value()) return;
    Ask(Network::NetArtifactEquip(item.Item->LocalId, Model()->CurrentSelectCard->LocalId),
        ARTIFACT_NOT_PUT_ON, [this](const auto&) { SetResult(DialogResult::OK); });
}

void UIPopupArtifactListView::OnClick_Go(const UIArtifactItemViewModel& /*item*/) {
    OpenScreen("UISurvivalChallenge");
    // Cancel makes a detail popup beneath close too, while the equip slot ignores it, as the
    // hero's artifact is unchanged.
    SetResult(DialogResult::Cancel);
}

}  // namespace VelmorGames
