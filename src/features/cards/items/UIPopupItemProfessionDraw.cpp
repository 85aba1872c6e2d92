/*
 * Lets the player split one stack among professions before anything is sent. Each row keeps its
 * own count and reports taps through the two actions given to Init; the view alone decides whether
 * a count may change, since the limit is on the sum of all rows. OnUseClick turns the counts into
 * request entries in the model, and whoever opened the popup sends them after OK.
 */
#include "features/cards/items/UIPopupItemProfessionDraw.h"

#include <numeric>

#include "framework/util/DelegateX.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/PackItem.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

void DrawProfessionItem::Describe(Description& d) {
    // The template's data is stored under this name, so its spelling can only change together with
    // the template.
    d.Field("DrawProfeessionId", DrawProfeessionId);
    VELMOR_LINKS(d, textNumber, btnAdd, btnSum);
}
void DrawProfessionItem::Init(Action addClick, Action subClick) {
    const auto on = [this](platform::Button& button, Action action) {
        // The action gets the row itself, so one pair of handlers in the view can serve every row.
        // The subscription ends with the row.
        button.Clicked
            .Subscribe([this, action = std::move(action)] { DelegateX::InvokeSafely(action, *this); })
            .EndWith(Disposer());
    };
    on(*btnAdd, std::move(addClick));
    on(*btnSum, std::move(subClick));
    SetSelectCount(0);
}
void DrawProfessionItem::SetSelectCount(int count) {
    selectCount = count;
    LabelTextX::SetNumber(textNumber, count);
    // Only the lower end is kept here; the upper one depends on the other rows and is checked in
    // the view's Add.
    btnSum->SetInteractable(count > 0);
}

void UIPopupItemProfessionDrawView::Describe(Description& d) {
    VELMOR_LINKS(d, textItemName, itemView, btnUsed);
    d.Field("drawProfessions", drawProfessions);
    VELMOR_HANDLERS(d, OnUseClick);
}
void UIPopupItemProfessionDrawView::Bind() {
    UIPopupViewBase::Bind();
    for (const Link<DrawProfessionItem>& row : drawProfessions) {
        row->Init([this](DrawProfessionItem& tapped) { Add(tapped); },
                  [this](DrawProfessionItem& tapped) { Subtract(tapped); });
    }
    // DrawItem has to be set before the popup is bound, as the name and picture are shown only
    // here.
    if (Model()->DrawItem) {
        LabelTextX::SetTextValue(textItemName, Model()->DrawItem->Name());
        itemView->SetData(Model()->DrawItem);
    }
    ShowState();
}
int UIPopupItemProfessionDrawView::CountAll() const {
    return std::accumulate(drawProfessions.begin(), drawProfessions.end(), 0,
                           [](int sum, const auto& row) { return sum + row->SelectCount(); });
}
void UIPopupItemProfessionDrawView::ShowState() const {
    btnUsed->SetInteractable(CountAll() > 0, "UI_WHY_CHOOSE");
}
void UIPopupItemProfessionDrawView::Add(DrawProfessionItem& row) {
    // A missing item counts as none owned, so Add then refuses every tap and all counts stay 0.
    const int owned = Model()->DrawItem ? Model()->DrawItem->Count : 0;
    // With 5 owned and rows at 2 and 3, a further tap on either row only brings the prompt.
    if (CountAll() >= owned) return VelmorGames::ShowPrompt("UI__ITEM_USE_COUNT_MAX");
    row.SetSelectCount(row.SelectCount() + 1);
    ShowState();
}
void UIPopupItemProfessionDrawView::Subtract(DrawProfessionItem& row) {
    if (row.SelectCount() > 0) row.SetSelectCount(row.SelectCount() - 1);
    ShowState();
}
void UIPopupItemProfessionDrawView::OnUseClick() {
    // Emptied first, so that a second click doesn't add the same entries again.
    Model()->SelectResult.clear();
    for (const Link<DrawProfessionItem>& row : drawProfessions) {
        if (row->SelectCount() <= 0) continue;
        // DrawItem can't be null here: a row gets above 0 only through Add, which needs an owned
        // item. Every entry names the same stack and differs in count and profession.
        Model()->SelectResult.push_back(
            {.Index = Model()->DrawItem->LocalId, .Count = row->SelectCount(), .Ext = row->Profession()});
    }
    if (!Model()->SelectResult.empty()) SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
