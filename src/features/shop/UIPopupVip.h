#pragma once

#include <optional>
#include <vector>

#include "platform/input/Pointer.h"
#include "platform/ui/Label.h"
#include "ui/core/GainScreens.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/UICardIconComponent.h"

namespace platform {
class Button;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

namespace Template {
struct VIPLevelTemplate;
}

// What a VIP level brings, as one line.
struct VipPrivilege {
    enum class RuleStatus { None, Change, New };
    RuleStatus Status = RuleStatus::None;  // against the level before
    std::string LanKey;
    std::string Value;  // "+15%"
};
// What is new comes first, then what is more than before. What level 0 has as well isn't told.
std::vector<VipPrivilege> PrivilegesOf(const Template::VIPLevelTemplate& level);

// A VIP level's gifts and privileges.
class UIVipInfoComponent : public Component {
    VELMOR_CLASS(UIVipInfoComponent);

    // Null shows nothing.
    void SetData(const Template::VIPLevelTemplate* level);
    void Describe(Description& d) override;

    Colour colorNew{1, 1, 1, 1}, colorNormal{1, 1, 1, 1};

private:
    void BindRewards(const Template::VIPLevelTemplate& level);

    float itemScale = 0.8f;
    std::string spNew, spNormal;  // signs before a line
    Link<platform::Label> txtPrivilege, txtRule;
    Link<ItemView> objItemPrefab;
    Link<UICardIconComponent> objCardPrefab;
    Link<platform::ScrollView> scrollRectRewards, scrollRectRules;
    RowList<platform::Label> m_rules;
    RowList<ItemView> m_items;
    RowList<UICardIconComponent> m_cards;
};

class UIPopupVipViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupVipViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupVipInfo";
    std::optional<std::vector<int32_t>>
        PickedIds;            // levels whose gifts the player has; not before the server's word
    int CurrentVipLevel = 0;  // that is shown
};

// Level by level, from the player's own on; each reached one has gifts to be collected once.
class UIPopupVipView : public UIPopupViewBase<UIPopupVipViewModel> {
    VELMOR_CLASS(UIPopupVipView);

    void PickRewardClick();
    void OnNext() { Turn(1); }
    void OnPrevious() { Turn(-1); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void Turn(int levels);
    void LoadPicked();
    void RefreshButton();

    Link<platform::Label> txtTitle, txtAfterLevel;
    Link<platform::Button> btnGet, btnNext, btnPrevious;
    Link<UIVipInfoComponent> vipInfo;
};

// A new level: a moment of light, then on with a tap anywhere.
class UIPopupVipLevelupView : public UIPopupViewBase<UIPopupVipLevelupViewModel>, public IPointerClick {
    VELMOR_CLASS(UIPopupVipLevelupView);

    void OnPointerClick(const PointerEvent&) override { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textConstClickSpace, textPrevLevel, textCurLevel, textPrevLevelName,
        textCurLevelName;
    Link<UIVipInfoComponent> vipInfo;
};

}  // namespace VelmorGames
