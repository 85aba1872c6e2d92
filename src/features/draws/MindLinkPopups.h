#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "config/Templates.h"
#include "features/draws/MindLinkRules.h"
#include "platform/rx/Property.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
class RecyclingList;
}  // namespace platform

namespace VelmorGames {

class UIUpdateTimerUTC;

// A question that names its price and what the player has.
template <class Model>
class MindLinkPriceView : public UIPopupViewBase<Model> {
public:
    void Sure() {
        if (resourcesNotEnough) return VelmorGames::ShowPrompt(HintSign::Gems, "UI_MSG_NOT_ENOUGH");
        this->SetResult(DialogResult::Yes);
    }
    void Cancel() { this->SetResult(DialogResult::No); }
    void Describe(Description& d) override {
        VELMOR_LINKS(d, textCost, textHave);
        VELMOR_HANDLERS(d, Sure, Cancel);
    }

protected:
    Link<platform::Label> textCost, textHave;
    bool resourcesNotEnough = false;
};

// --- More seats: for mind crystals if they suffice, else for diamonds

class UIPopupMindLinkUnlockViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMindLinkUnlockViewModel);

    Property<bool> UseDiamondCountProperty;  // they pay, since mind crystals don't suffice
    int UnlockNum = 1;
    int MindLinkIndex = 0;                       // which seat; not shown
    int MindCrystal = 0, Diamond = 0;            // of more than one seat
    int MindCrystalCount = 0, DiamondCount = 0;  // purchases, counting the next one

    void SetPurchases(const MindLinkRules::Purchases& purchases);
    // All seats together; nothing in a currency that has no price for them.
    std::optional<int> MindCrystalPrice() const;
    std::optional<int> DiamondPrice() const;

private:
    std::optional<int> PriceOf(int purchase, int Template::MindlinkTemplate::* column, int ofMany) const;
};
// The same under the name by which the other screen of the mind link asks for it.
class UIPopupMindlinkUnlockViewModel : public UIPopupMindLinkUnlockViewModel {
    VELMOR_CLASS(UIPopupMindlinkUnlockViewModel);
};

class UIPopupMindLinkUnlockView : public MindLinkPriceView<UIPopupMindLinkUnlockViewModel> {
    VELMOR_CLASS(UIPopupMindLinkUnlockView);

protected:
    void Bind() override;
};

// --- The rest of a seat's cool-down

class UIPopupMindLinkRefreshCoolDownViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMindLinkRefreshCoolDownViewModel);
    int64_t CoolDownTime = 0;  // its end, in server time
};

class UIPopupMindLinkRefreshCoolDownView : public MindLinkPriceView<UIPopupMindLinkRefreshCoolDownViewModel> {
    VELMOR_CLASS(UIPopupMindLinkRefreshCoolDownView);

protected:
    void Bind() override;
};

// --- A hero leaves his seat

class UIPopupMindLinkOutHeroViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMindLinkOutHeroViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupMindlinkPutOut";
    std::shared_ptr<Card> SelectCard;
    int64_t CooldownTime = 0;
};

class UIPopupMindLinkOutHeroView : public UIPopupViewBase<UIPopupMindLinkOutHeroViewModel> {
    VELMOR_CLASS(UIPopupMindLinkOutHeroView);
    void Sure() { SetResult(DialogResult::Yes); }
    void Cancel() { SetResult(DialogResult::No); }
    // Counts down to the model's time in place of telling how long the seat will rest.
    void SetCountDown();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetCardData(SceneObject* place, bool isAfter);
    static void SetTime(UIUpdateTimerUTC& timer, int64_t time);

    Link<SceneObject> objBefore, objAfter, objHero;
    Link<UIUpdateTimerUTC> timerCooldown;
};

// A list of heroes with a title and three buttons, which nothing opens yet.
class UIMindLinkSelectListView : public Component {
    VELMOR_CLASS(UIMindLinkSelectListView);
    void Sure() {}
    void Cancel() {}
    void Close() {}
    void Describe(Description& d) override;

private:
    Link<platform::Label> textTitle;
    Link<platform::RecyclingList> loopScrollRect;
};

}  // namespace VelmorGames
