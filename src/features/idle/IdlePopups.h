#pragma once

#include <memory>
#include <vector>

#include "features/idle/IdleSummary.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "ui/core/UIPopupView.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

// What has come in, as a popup. Whoever opens it fills the list and collects when the answer is Yes.
class UIPopupHangingUpBonusViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupHangingUpBonusViewModel);
    std::vector<std::shared_ptr<PackItem>> packItemList;
    Command<> SetDataCommand;  // draws anew
};
class UIPopupHangingUpBonusView : public UIPopupViewBase<UIPopupHangingUpBonusViewModel> {
    VELMOR_CLASS(UIPopupHangingUpBonusView);

    void SetData();
    void Receive();
    void Close() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;
    void OnUpdate() override;

protected:
    void Bind() override;

private:
    IdleSummary m_summary;
};

// Two hours' worth at once: the first of the day for nothing, the next ones for gems.
class UIPopupFastRewardViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupFastRewardViewModel);
};
class UIPopupFastRewardView : public UIPopupViewBase<UIPopupFastRewardViewModel> {
    VELMOR_CLASS(UIPopupFastRewardView);

    void SetData();
    void FastGetBonus();
    void Close() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void StartTimer();

    Link<platform::Label> textNeedCount, textGemsCount, textConstTitle, textConstDesc, textConstResetTime,
        textConstNumDesc, textConstConfirmFree, textConstConfirm;
    Link<SceneObject> objNeedGems, btnFree, btnCancel, btnClose, imgConfirmActive, imgConfirmInActive;
    Link<platform::Button> btnConfirm;
    Link<UIUpdateTimerUTC> timer;  // optional
    int64_t lastRefreshTime = 0;
};

// A chest that looks fuller the longer nobody collects.
class UIHnagingUpRewardEffect : public Component {
    VELMOR_CLASS(UIHnagingUpRewardEffect);

    void OnHangUpStartTimeChanged(int64_t start);
    void Describe(Description& d) override;
    void OnStarted() override;

private:
    std::vector<Link<SceneObject>> objEffects;  // one for each stage
    int status = -1;
};

}  // namespace VelmorGames
