/*
 * Makes the list and widget classes known to the platform as component types, so that templates
 * can name them. RegisterWidgets keeps no state of its own and takes no decisions: one call runs
 * straight down the list and hands each class to RegisterComponent. A class is given as a template
 * argument, so its full definition has to come from one of the includes above. A new widget
 * therefore needs its header among the includes and a line in the function.
 */
#include "ui/widgets/RegisterWidgets.h"

#include "framework/RegisterFramework.h"
#include "ui/lists/ScrollViews.h"
#include "ui/lists/UIPoolComponent.h"
#include "ui/lists/UISlidingButton.h"
#include "ui/lists/VerticalAdaptiveScrollRect.h"
#include "ui/widgets/BoardCloth.h"
#include "ui/widgets/CardSigns.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LampTable.h"
#include "ui/widgets/PlayerWidgets.h"
#include "ui/widgets/PropertyComponent.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/Sample.h"
#include "ui/widgets/SmallWidgets.h"
#include "ui/widgets/TabRow.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UICardList.h"
#include "ui/widgets/UICurrency.h"
#include "ui/widgets/UIFilterControl.h"
#include "ui/widgets/UIFunction.h"
#include "ui/widgets/UIListGoodsView.h"
#include "ui/widgets/UINewNotice.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

void RegisterWidgets() {
    RegisterComponent<UIPoolComponent>();
    RegisterComponent<VerticalAdaptiveScrollRect>();
    RegisterComponent<VerticalAdaptiveItem>();
    RegisterComponent<UIScrollRect>();
    RegisterComponent<PageScrollView>();
    RegisterComponent<UISlidingButton>();
    RegisterComponent<UISlidingGroup>();

    RegisterComponent<UICardItemView>();
    RegisterComponent<UICardIconComponent>();
    RegisterComponent<UICardList>();
    RegisterComponent<UICardListItem>();
    RegisterComponent<UICardEquipView>();
    RegisterComponent<UICardProfessionComponent>();
    RegisterComponent<UICardCampComponent>();
    RegisterComponent<UIItemIconComponent>();
    RegisterComponent<UIArtifactIconComponent>();
    RegisterComponent<UIItemTinyComponent>();
    RegisterComponent<UIItemQualityComponent>();
    RegisterComponent<UIItemProfessionComponent>();
    RegisterComponent<UIItemFactionComponent>();
    RegisterComponent<ItemView>();
    RegisterComponent<UIItemView>();
    RegisterComponent<UIListGoodsView>();

    RegisterComponent<BoardCloth>();
    RegisterComponent<NightTable>();
    RegisterComponent<LampTable>();
    RegisterComponent<LampLight>();

    RegisterComponent<UICurrency>();
    // The derived class below needs its own line, since RegisterComponent is given one exact type
    // at a time and PropertyComponent does not stand for PropertyCountdownComponent.
    RegisterComponent<PropertyComponent>();
    RegisterComponent<PropertyCountdownComponent>();
    RegisterComponent<UIFilterControl>();
    RegisterComponent<UIFunction>();
    RegisterComponent<UINewNotice>();
    RegisterComponent<UINewNoticeComponent>();
    RegisterComponent<UIPlayerAvatarComponent>();
    RegisterComponent<UIProgressorGroup>();
    RegisterComponent<UISetBGPositon>();
    RegisterComponent<UIUpdateTimerUTC>();
    RegisterComponent<RewardRow>();
    // TabRow finds its tabs as named objects and works without a Tab on them, so the two are
    // separate components with a line each.
    RegisterComponent<Tab>();
    RegisterComponent<TabRow>();
    RegisterComponent<Sample>();
}

}  // namespace VelmorGames
