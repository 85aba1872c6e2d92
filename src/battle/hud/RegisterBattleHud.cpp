#include "battle/hud/RegisterBattleHud.h"

#include "battle/RegisterBattle.h"
#include "battle/effects/ClipEffects.h"
#include "battle/effects/CopyEffects.h"
#include "battle/effects/NumberEffects.h"
#include "battle/effects/SheetEffects.h"
#include "battle/effects/SmallEffects.h"
#include "battle/hud/BattleStage.h"
#include "battle/hud/CameraManager.h"
#include "battle/hud/CostCollector.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/PVEScene.h"
#include "battle/hud/PVPScene.h"
#include "battle/hud/PromptManager.h"
#include "battle/hud/RecordLoader.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardEnergy.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/hud/UIGameExtras.h"
#include "battle/hud/UIGameFinished.h"
#include "battle/hud/UIGameFinishedPanels.h"
#include "platform/content/Content.h"
#include "platform/template/Classes.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

namespace {
// The deleter destroys the template at once through DestroyNow instead of a plain delete, so
// whoever drops the last shared_ptr ends the scene object too.
std::shared_ptr<SceneObject> NewTemplate(const char* name) {
    return {SceneObject::CreateTemplate(name), [](SceneObject* gone) { gone->DestroyNow(); }};
}
}  // namespace

void RegisterBattleHud() {
    // The battle's own classes and the effects are registered from here, so one call covers them
    // together with the HUD.
    RegisterBattle();
    RegisterSmallEffects();
    RegisterSheetEffects();
    RegisterCopyEffects();
    RegisterClipEffects();
    RegisterNumberEffects();
    RegisterComponent<PVEScene>();
    RegisterComponent<PVELoader>();
    RegisterComponent<PVPScene>();
    RegisterComponent<PVPLoader>();
    RegisterComponent<RecordLoader>();
    RegisterComponent<BattleStage>();
    RegisterComponent<FieldView>();
    RegisterComponent<RangeView>();
    RegisterComponent<CameraProxy>();
    RegisterComponent<PromptManager>();
    RegisterComponent<HandCardFace>();
    // Templates must ask for this class as "CostFlight"; the name is given by hand because the
    // usual one would clash.
    platform::Classes::Add<CollectionEffect>("CostFlight");  // marbles have one of that name
    RegisterComponent<CostCollector>();
    RegisterComponent<UIGameCardEnergy>();
    RegisterComponent<UIGameCardView>();
    RegisterComponent<UIGamePropView>();
    RegisterComponent<UIGameCardDashboardComponent>();
    RegisterComponent<UIGameCardDescriptionComponent>();
    RegisterComponent<UIBattleSpeedButton>();
    RegisterGameFinishedPanels();

    // The pieces bring their own shadows.
    platform::Content::StandIn<SceneObject>("FX/Common/",
                                            [](const std::string&) { return NewTemplate("Shadow"); });
}

// Each line ties one controller to the view it drives. A new battle screen needs its pair here as
// well as a registration for the components its template names.
void RegisterBattleControllers(GameContainer& container) {
    RegisterScreen<UIGameController, UIGameView>(container);
    RegisterScreen<UIGameBossWarningController, UIGameBossWarningView>(container);
    RegisterScreen<UIGameFinishedController, UIGameFinishedView>(container);
}

}  // namespace VelmorGames
