#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

namespace Protocol {
struct PlayerAllInfoProto_GuideInfoProto;
struct C2SDuplicateBattleBeginReq;
struct C2SDuplicateBattleEndReq;
}  // namespace Protocol

// The guide manager implements it.
class Guides : public Provided<Guides> {
public:
    virtual ~Guides() = default;

    // After every full state.
    virtual void Init(const Protocol::PlayerAllInfoProto_GuideInfoProto& /*info*/) {}
    virtual void RefreshGuideList(const std::vector<int32_t>& /*guideIds*/, bool /*isComplete*/) {}
    virtual void Shutdown() {}
    // While a guide leads through the idle rewards.
    virtual bool IsHangupGuide() const { return false; }

    // The player sees the lobby itself: one of its guides may begin, once the lobby is loaded.
    virtual void OnLobbyScene() {}
    bool LobbyLoaded = false;
};

namespace Template {
struct DuplicateTemplateX;
struct StoryTemplateExt;
}  // namespace Template

// What guides and stories wait for.
struct GuideNoticeEvent {
    enum NoticeType { None = 0, HeroPutOn = 1, UIClicked = 2 };
    NoticeType Notice = None;
};

// How a battle stands, for whoever decides whether one of its stories begins.
struct StoryBattle {
    int BattleTime = 0;  // ms
    int Delta = 0;
    std::vector<uint64_t> HeroIds;  // spawned, in order
    std::vector<uint64_t> MonsterIds;
    int KilledMonsters = 0;
    int HeroesOnField = 0;
    int State = 0;  // a BattleState
    const Template::DuplicateTemplateX* Duplicate = nullptr;
};

// The story manager implements it.
class Story : public Provided<Story> {
public:
    virtual ~Story() = default;

    // True when the story begins now. `passed`: it won't begin in this battle any more.
    virtual bool CheckStart(int32_t /*storyId*/, const StoryBattle& /*battle*/, bool& /*passed*/) {
        return false;
    }
    virtual bool StoryIsRunning() const { return false; }
    // Its step ends when the player puts somebody on the field, who has to be paid for.
    virtual bool IsHeroAwaited() const { return false; }
    // The step that is being told, or null.
    virtual const Template::StoryTemplateExt* CurStoryTemplate() const { return nullptr; }

    // True while a new player's first battle is unfinished. With `first` it has then started that battle.
    virtual bool CheckNewPlayer(bool /*first*/) { return false; }
    // The first battles of a new player, which lead on by themselves.
    virtual bool IsForceDuplicate(const Template::DuplicateTemplateX* /*stage*/) const { return false; }
    // Ends what is being told; with `force` its screen goes, too.
    virtual void StopCurStory(bool /*force*/) {}
    virtual void Shutdown() {}
};

// Begins battles without a lineup: a new player's first ones. The lobby's controller implements it.
class StoryBattles : public Provided<StoryBattles> {
public:
    virtual ~StoryBattles() = default;

    // `isFrist`: right after the login.
    virtual void BattleStart(const Protocol::C2SDuplicateBattleBeginReq& /*request*/, bool /*isFrist*/) {}
    // Reports one as won, whatever became of it. For developers.
    virtual void BattleEnd(const Protocol::C2SDuplicateBattleEndReq& /*request*/) {}
    // Of the last battle that began here; a report needs it.
    virtual std::string BattleToken() const { return {}; }
};

}  // namespace VelmorGames
