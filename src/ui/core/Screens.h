#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "ui/core/UIMessageBoxController.h"
#include "ui/core/UIScreenController.h"

// Screens and popups in one call each.
namespace VelmorGames {

namespace detail {
bool OpenScreen(std::string_view viewModelType, std::shared_ptr<UIScreenViewModel> viewModel,
                const PerformOptions& options, UIScreenController::Callback opened);
UIMessageBoxController& PopupHost();
Subscription AskPopup(std::string popupName, std::shared_ptr<UIMessageBoxContentViewModel> content,
                      std::function<void(DialogResult)> answer);
}  // namespace detail

// Opens the screen of this view model over the present one, filled by `fill`:
//     OpenScreen<UIShopViewModel>([&](UIShopViewModel& shop) { shop.TabProperty.Set(3); });
// False when it is on top already, or when there is no such screen, which is logged.
template <class Model>
bool OpenScreen(const std::function<void(Model&)>& fill = nullptr, const PerformOptions& options = {},
                UIScreenController::Callback opened = nullptr) {
    const std::shared_ptr<Model> model = UIScreenController::CreateSubScreen<Model>();
    if (model && fill) fill(*model);
    return detail::OpenScreen(TypeName<Model>(), model, options, std::move(opened));
}
// By its stem, for names that come out of tables: OpenScreen("UIShop").
bool OpenScreen(std::string_view stem, const PerformOptions& options = {},
                UIScreenController::Callback opened = nullptr);

// Shows the popup of this content, filled by `fill`, and acts on its answer:
//     AskPopup<UIPopupItemBuyViewModel>([&](auto& popup) { popup.Goods = goods; },
//                                       [this](DialogResult result) { Buy(result); }).EndWith(Disposer());
// Whoever captures itself ends the subscription with itself, as here.
template <class Content>
Subscription AskPopup(const std::function<void(Content&)>& fill = nullptr,
                      std::function<void(DialogResult)> answer = nullptr) {
    const std::shared_ptr<Content> content = detail::PopupHost().CreateContent<Content>();
    if (fill) fill(*content);
    return detail::AskPopup(PopupNameOf<Content>(), content, std::move(answer));
}
// The same when a part of the answer lies in the content.
template <class Content>
Subscription AskPopup(const std::function<void(Content&)>& fill,
                      std::function<void(DialogResult, Content&)> answer) {
    const std::shared_ptr<Content> content = detail::PopupHost().CreateContent<Content>();
    if (fill) fill(*content);
    return detail::AskPopup(PopupNameOf<Content>(), content,
                            [content, answer = std::move(answer)](DialogResult result) {
                                if (answer) answer(result, *content);
                            });
}

// A question of the text tables or of a text key, with OK and Cancel: `agreed` runs on OK.
Subscription AskConfirm(int contentTextId, std::function<void()> agreed);
Subscription AskConfirm(std::string_view contentTextKey, std::function<void()> agreed);
// A notice with OK alone.
void ShowNotice(int contentTextId);
void ShowNotice(std::string_view contentTextKey);

}  // namespace VelmorGames
