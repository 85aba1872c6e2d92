#pragma once

#include <string>

#include "framework/PlatformNames.h"
#include "framework/mvvm/ViewBase.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class RewardRow;
class UIPlayerAvatarComponent;

// What last light was worth: monsters killed, the record, and the reward of the step that was reached.
class UIGameFinishedPVESurvivalComponent : public ViewComponent {
    VELMOR_CLASS(UIGameFinishedPVESurvivalComponent);

    // `record`: the most before this battle.
    void SetResult(int duplicateId, int wipeNumber, int record);
    void Describe(Description& d) override;

private:
    Link<platform::Label> textName, labelWipe, textWipe, textRecord, textEmpty;
    Link<RewardRow> objRewards;
};

// One of the two who met in the arena.
class UIGameFinishedPVPPlayerComponent : public ViewComponent {
    VELMOR_CLASS(UIGameFinishedPVPPlayerComponent);

    // Robots are called by ids of texts, between "|".
    void SetData(const std::string& name, int level, int headId, int score, int changed, bool isRobot);
    void Describe(Description& d) override;

private:
    Link<platform::Label> textPlayerName, textPlayerLevel, textHonorCurrent, textHonorChanged;
    Link<UIPlayerAvatarComponent> avatarComponent;
};

// Where the player stands in the arena now. A change is new minus old.
class UIGameFinishedPVPRankComponent : public ViewComponent {
    VELMOR_CLASS(UIGameFinishedPVPRankComponent);

    void SetRank(int current, int changed, bool isWin);
    // For a panel without the two players, who show their own.
    void SetHonor(int current, int changed);
    void Describe(Description& d) override;

private:
    Link<platform::Label> textRankCurrent, textRankChanged, textHonorCurrent, textHonorChanged;
};

void RegisterGameFinishedPanels();

}  // namespace VelmorGames
