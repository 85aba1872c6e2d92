/*
 * Plays the naming of a new player against a scripted server and counts the requests that leave.
 * The screen is built by hand, then name and button are worked as a player would, and the replies
 * decide whether it stays open.
 */
#include <gtest/gtest.h>

#include "framework/services/AssetManager.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/TextInput.h"
#include "session/SessionGame.h"
#include "ui/RegisterScreens.h"
#include "ui/core/UICreateRoleView.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

using Result = Protocol::S2CRegNewUserAck_ResultTypeCode;

TEST(CreateRole, AsksUntilTheServerTakesTheName) {
    SessionGame game;
    RegisterScreenFramework();
    RegisterScreenControllers(GameKernel::Container());
    GameKernel::Container().Resolve<UIMessageBoxController>()->Setup();
    game.m_game.Add<AssetManager>();
    const UIViewManager* const views = game.m_game.Add<UIViewManager>();
    game.Login();

    SceneObject* const screen = SceneObject::CreateUi("role", nullptr);
    // The view needs its links filled before the first frame runs.
    Templates::FillLinks(screen->Add<UICreateRoleView>());
    game.Frame();
    TextInput* const name = screen->FirstInChildren<TextInput>(true);
    Button* const ok = screen->FirstInChildren<Button>(true);
    const auto count = [&] { return game.m_net.CountSent<Protocol::C2SRegNewUserReq>(); };
    const auto click = [&] {
        ok->Clicked.Raise();
        game.Frame();
    };

    click();
    EXPECT_EQ(count(), 0) << "without a name";
    name->SetText("Mar");
    // Leaving the field with a name of three letters must not send anything either.
    name->Leave();
    EXPECT_EQ(count(), 0) << "not finished yet";
    name->SetText("Marlow");
    click();
    EXPECT_EQ(count(), 1);
    // A name that is taken brings a popup and leaves the screen open, so it can be asked again.
    game.Receive(Protocol::S2CRegNewUserAck{.Result = Result::NameAlreadyUsed});
    EXPECT_TRUE(views->HasPopup());
    EXPECT_TRUE(screen->IsActive());
    // The same name is sent again; this time the server accepts it, which closes the screen and
    // writes one log entry.
    click();
    game.Receive(Protocol::S2CRegNewUserAck{.Result = Result::Success});
    EXPECT_FALSE(screen->IsActive());
    EXPECT_EQ(game.m_game.m_platform.Sdk.CountOf("uploadCustomLog"), 1);
}

}  // namespace
}  // namespace VelmorGames
