#include "app/Visit.h"
#include "features/pvp/UIPVP.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class ArenaMenus : public Road {};

TEST_F(ArenaMenus, ShowsRanksAndRivals) {
    EnterVillage();
    OpenScreen<UIPVPViewModel>();
    WaitUntilShown("UIPVP/btnFight");
    m_platform.Tap("UIPVP/btnRewards");
    WaitUntilShown("UIPopupArenaRewards/btnOK");
    m_platform.Tap("UIPopupArenaRewards/btnOK");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnRecord");
    WaitUntilShown("UIPopupArenaRecord/btnClose");
    m_platform.Tap("UIPopupArenaRecord/btnClose");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnPosition");
    WaitUntilShown("UIPVPPositionBattle/btnBack");
    m_platform.Tap("UIPVPPositionBattle/btnFight");
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UIFormation/btnFight");
    m_platform.Tap("UIFormation/btnBack");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVPPositionBattle/btnBack");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnFight");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
