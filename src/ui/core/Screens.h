#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "ui/core/InputBlocker.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/core/UIScreenController.h"

// Screens and popups in one call each.
namespace VelmorGames {

namespace Protocol {
struct PlayerSummaryInfoProto;
}
class Card;
class Equip;
class PackItem;

namespace detail {
bool HasScreen(std::string_view controllerName);
void RevokeToTargetScreen(std::string_view controllerName, std::function<void()> callback,
                          const RevokeOptions& options);
bool OpenScreen(std::string_view viewModelType, std::shared_ptr<UIScreenViewModel> viewModel,
                const PerformOptions& options, UIScreenController::Callback opened);
Subscription AskPopup(std::string popupName, std::shared_ptr<UIMessageBoxContentViewModel> content,
                      std::function<void(DialogResult)> answer);
}  // namespace detail

// Opens the screen of this view model over the present one, filled by `fill`:
//     OpenScreen<UIShopViewModel>([&](UIShopViewModel& shop) { shop.TabProperty.Set(3); });
// False when it is on top already, or when there is no such screen yet, which a tip tells the player.
template <class Model>
bool OpenScreen(const std::function<void(Model&)>& fill = nullptr, const PerformOptions& options = {},
                UIScreenController::Callback opened = nullptr) {
    const std::shared_ptr<Model> model = UIScreenController::CreateSubScreen<Model>();
    if (model && fill) fill(*model);
    return detail::OpenScreen(TypeName<Model>(), model, options, std::move(opened));
}
// By its stem, for names that come out of tables: OpenScreen("UIShop"). `viewModel` is one that is ready.
bool OpenScreen(std::string_view stem, const PerformOptions& options = {},
                UIScreenController::Callback opened = nullptr,
                std::shared_ptr<UIScreenViewModel> viewModel = nullptr);

// Shows the popup of this content, filled by `fill`, and acts on its answer:
//     AskPopup<UIPopupItemBuyViewModel>([&](auto& popup) { popup.Goods = goods; },
//                                       [this](DialogResult result) { Buy(result); }).EndWith(Disposer());
// Whoever captures itself ends the subscription with itself, as here.
template <class Content>
Subscription AskPopup(const std::function<void(Content&)>& fill = nullptr,
                      std::function<void(DialogResult)> answer = nullptr) {
    const std::shared_ptr<Content> content = UIMessageBoxController::Current().CreateContent<Content>();
    if (fill) fill(*content);
    return detail::AskPopup(PopupNameOf<Content>(), content, std::move(answer));
}
// The same when a part of the answer lies in the content.
template <class Content>
Subscription AskPopup(const std::function<void(Content&)>& fill,
                      std::function<void(DialogResult, Content&)> answer) {
    const std::shared_ptr<Content> content = UIMessageBoxController::Current().CreateContent<Content>();
    if (fill) fill(*content);
    return detail::AskPopup(PopupNameOf<Content>(), content,
                            [content, answer = std::move(answer)](DialogResult result) {
                                if (answer) answer(result, *content);
                            });
}

// By its name, for whoever can't know its content's class. The player hears when it isn't there yet.
Subscription OpenPopup(const std::string& popupName, std::function<void(DialogResult)> answer = nullptr);
// Answers the popup of that content in the player's place, if it is open.
void AnswerPopup(const UIMessageBoxContentViewModel& content, DialogResult answer);

// A question of the text tables or of a text key, with OK and Cancel: `agreed` runs on OK.
Subscription AskConfirm(int contentTextId, std::function<void()> agreed);
Subscription AskConfirm(std::string_view contentTextKey, std::function<void()> agreed);
// The same with a price in crystals.
Subscription AskToPay(int crystals, std::string_view contentTextKey, std::function<void()> agreed,
                      const std::string& extraText = "");
// A notice with OK alone; `afterwards` runs once it has closed.
void ShowNotice(int contentTextId, std::function<void()> afterwards = nullptr);
void ShowNotice(std::string_view contentTextKey, std::function<void()> afterwards = nullptr);

// What an item or a piece of equipment is, in a popup.
void ShowPopupItem(const std::shared_ptr<PackItem>& item);
void ShowPopupItem(const std::shared_ptr<Equip>& equip);
// One hero in full, on a screen of its own. `owner` is the player who has the card; null for one's own.
void ShowCard(const std::shared_ptr<Card>& card, std::function<void()> opened = nullptr,
              std::shared_ptr<Protocol::PlayerSummaryInfoProto> owner = nullptr);

// --- All that are open

// By the controller: HasScreen<UIShopController>().
template <class Controller>
bool HasScreen() {
    return detail::HasScreen(TypeName<Controller>());
}
// Whether something is asked or told in a popup.
bool HasPopup();
// Closes the screens above that one, or opens it when it isn't there.
template <class Controller>
void RevokeToTargetScreen(std::function<void()> callback = nullptr, const RevokeOptions& options = {}) {
    detail::RevokeToTargetScreen(TypeName<Controller>(), std::move(callback), options);
}
// Closes all, one after another.
void RevokeToBottom(std::function<void()> callback = nullptr, const RevokeOptions& options = {});

// No touch reaches the game while the block lives.
InputBlock BlockInput();
bool IsInputBlocked();
// The same for this long.
void BlockInputFor(float seconds);
// Nobody hears of a double tap's second one.
void EndDoubleTap();
// In a controller's Wire: the popups that are open make room for this screen, and return when its view model
// ends.
void HidePopup(const UIScreenViewModel& screen);

}  // namespace VelmorGames
