/*
 * Shows one popup or overlay by its short name, filled with made-up contents. ShowPopupPage
 * activates the view manager and runs the matching entry of POPUPS. Most entries call the manager
 * at once, while those for tips wait a little before they ask for them.
 */
#include <functional>
#include <string>

#include "config/Kinds.h"
#include "gallery/Scenes.h"
#include "platform/render/Style.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Image.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"
#include "ui/core/Screens.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupCrystalCost.h"
#include "ui/popups/UIPopupReward.h"

// What lies over the screens: "popup.confirm", "popup.reward" and so on.
namespace gallery {

using namespace VelmorGames;

namespace {

// Every third gain is a hero, the others are stacks of shrinking size. Gains(4) gives stacks of
// 24000 and 12000, hero 101001 and a stack of 6000. Gains(11) holds three heroes and eight stacks,
// which uses each entry of both arrays.
std::vector<std::shared_ptr<Item>> Gains(int count) {
    constexpr int THINGS[] = {GameDefines::GOOD_ITEM_ID, GameDefines::CRYSTAL_ITEM_ID, 602003, 604011};
    constexpr int HEROES[] = {101001, 103002, 105009};
    std::vector<std::shared_ptr<Item>> gains;
    for (int i = 0; i < count; ++i) {
        if (i % 3 == 2) {
            gains.push_back(Card::CreateFromTemplate(HEROES[i / 3 % 3]));
        } else {
            gains.push_back(std::make_shared<PackItem>(THINGS[i % 4], 24'000 / (i + 1), -1));
        }
    }
    return gains;
}

// The name is what follows "popup." in the page name; the function gets the manager that
// ShowPopupPage has activated.
struct Popup {
    std::string_view m_name;
    std::function<void(UIViewManager&)> m_show;
};

const Popup POPUPS[] = {
    {"confirm",
     [](auto& views) {
         views.ShowConfirm("Sell these heroes?", "Three heroes leave the inn and take their gear along.",
                           false);
     }},
    {"notice", [](auto&) { ShowNotice("UI_PURCHASE_MSG_OVERTIME"); }},
    {"cost", [](auto& views) { views.ShowBuyPopup(60, "UI_SPIRITUALLINK_LABEL_SLOT_COOLDOWN_REFRESH"); }},
    {"help", [](auto& views) { views.ShowPopupHelp(101000079, 101000129); }},
    {"item", [](auto& views) { views.ShowPopupItem(602003, 12); }},
    {"equip", [](auto& views) { views.ShowPopupItem(Equip::Create(330732)); }},
    {"reward", [](auto& views) { views.ShowPopupBonus(Gains(4), false); }},
    {"rewards", [](auto& views) { views.ShowPopupBonus(Gains(11), false); }},
    {"level",
     [](auto& views) {
         views.OpenTeamLevelUpDlg(std::make_shared<UIActionManager::ParamTeamLevelUp>(11, 12));
     }},
    {"tips",
     [](auto& views) {
         // It is gone before the picture is taken unless it comes late.
         After(&views, 1, [&views] { views.LocalizeTips("UI_PURCHASE_MSG_NOT_OPEN", true); });
     }},
    {"waiting", [](auto& views) { views.ShowNetWaitting(true); }},
    {"loading",
     [](auto& views) {
         views.ShowLoading();
         // Set after ShowLoading, so that the picture shows a bar partly filled.
         views.SetProgress(0.62f);
     }},
    {"itemtips",
     [](auto& views) {
         // Item tips take an object to belong to, so a slot is put on the main canvas first. That
         // canvas must exist by now.
         SceneObject* const item = SceneObject::CreateUi("item", UIMainCanvas::MainCanvas()->Object());
         item->Rect()->SetAnchoredPosition({200, 300});
         item->Add<Image>()->SetStyle("slot");
         // The item is captured as a plain pointer and has to live until the two frames have
         // passed.
         AfterFrames(item, 2, [&views, item] { views.ShowItemTips(602003, item); });
     }},
};

}  // namespace

void ShowPopupPage(std::string_view name) {
    UIViewManager& views = *UIViewManager::Instance();
    views.SetIsActive(true);
    for (const Popup& popup : POPUPS) {
        // Names are compared without the prefix: "reward" matches, "popup.reward" does not. An
        // unknown name shows nothing and reports no error, and two entries of the same name would
        // both run.
        if (popup.m_name == name) popup.m_show(views);
    }
}

}  // namespace gallery
