#pragma once

#include <functional>

#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// Offers more places for heroes. Answers Yes when the player wants and can pay them.
class UIPopupPackAddViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupPackAddViewModel);
    int BuyCount = 1;  // which purchase this is: each has its own price
};

class UIPopupPackAddView : public UIPopupViewBase<UIPopupPackAddViewModel> {
    VELMOR_CLASS(UIPopupPackAddView);

    // On a screen, without a popup's frame: `action` runs when the player agrees.
    void SetData(std::function<void()> action, int buyCount);
    void Open() { Object()->SetActive(true); }

    void Sure();
    void Cancel();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowPrice(int buyCount);

    Link<platform::Label> textHaveMaterial, textCost;
    std::function<void()> m_action;
    int m_price = 0;
};

}  // namespace VelmorGames
