#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battle/flow/BattleSide.h"
#include "battle/level/Spawner.h"

namespace VelmorGames {

class Player;

// One of the two sides of an arena battle: a whole tower defence of its own, against the same waves as the other's.
// The arena's player owns both and steps them; whoever ends first decides.
//
// Each side has an automatic player (PVPFieldAuto.cpp), which puts heroes on the cells of a table and casts what is
// ready. It goes by the same cost, limit and queue as a person.
class PVPField : public BattleSide {
public:
    static constexpr int MOST_COST = 100;
    static constexpr int HERO_LIMIT = 6;

    // A cell that the automatic player wants to fill, and with whom.
    struct AiRule {
        platform::Int2 Pos;
        std::vector<int> Orders;  // professions, the most wanted first
        Ref<Actor> Hero;          // whom it put there; none while it is free
    };

    // `arena` lends its scene; may be null. The token is the seed: both sides have the same luck.
    PVPField(VelmorGames::BattleMode mode, std::string battleToken, IBattlePlayer* arena);
    ~PVPField() override;

    bool Initialize();
    void OnGameStart(int time, int delta);
    // One fixed step. True on the step that reports the side's end.
    bool OnGamePlaying(int time, int delta);
    void OnGameStop(int time, int delta);
    // For effects alone: everything else goes by fixed steps.
    void OnFrame(int time, int delta);

    void SetPlayer(std::shared_ptr<Player> player) { m_player = std::move(player); }
    const std::shared_ptr<Player>& GetPlayer() const { return m_player; }
    bool IsFlipped() const { return m_flipped; }
    void SetFlipped(bool isFlipped) { m_flipped = isFlipped; }
    int HeroLimit() const;
    void SetHeroLimit(int limit);
    void SetCostGrowSpeed(float speed);
    void SetTotalCost(float cost) override;
    using BattleSide::SetCrystalHealth;
    int HeroCount() const { return GetPutOnHeroCount(); }

    // For the lineup of this side, whoever plays it. Null as the spawner says, and without one.
    template <class Info>
    Hero* SpawnHero(const Info& info) {
        Spawner* const spawner = GetHeroSpawner();
        return spawner ? spawner->SpawnHero(info, ActorRace::Red) : nullptr;
    }
    // What happens on this side alone.
    template <class T>
    void Publish(const T& event) {
        m_messageBroker.Publish(event);
    }
    template <class T>
    platform::Observable<T> OnRecive() {
        return m_messageBroker.Receive<T>();
    }

    // --- The automatic player
    bool IsAuto() const { return m_auto; }
    // Heroes who stand on its cells already count as its own.
    void SetAuto(bool isAuto);
    platform::Int2 GetZonePos(int n) const;
    const std::vector<AiRule>& AiRules() const { return m_aiRules; }

    // --- The battle's answers
    uint32_t FrameSeq() const override { return m_frameCount; }
    IBattleScene* GetBindScene() override;
    bool SetAutoMode(bool isAuto) override;
    void TakeOver() override { SetAuto(false); }
    void QuitBattle() override;
    void AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) override;
    platform::MessageBroker& Events() override { return m_messageBroker; }

private:
    static constexpr int DECISION_TIME = 3000, FIRST_DECISION_TIME = 5000;  // ms

    void OnActorDied(ActorDiedEvent& event) override;
    void OnDeployed(Actor& actor, platform::Int2 cell) override;
    void OnWithdrawn(Actor& actor, platform::Int2 cell) override;
    void TellHeroCount();

    void BuildRules();
    void DoDecision(int delta);
    bool TryPutOnHero();
    bool TryAutoPutOn(Actor& hero, platform::Int2 cell);
    void TryUseAbilities();
    bool IsUserDragging();

    const VelmorGames::BattleMode m_mode;
    const std::string m_battleToken;
    IBattlePlayer* const m_arena;
    platform::MessageBroker m_messageBroker;
    std::shared_ptr<Player> m_player;
    uint32_t m_frameCount = 0;
    bool m_auto = false;
    bool m_flipped = false;
    int m_decisionLeft = 0;  // ms
    std::vector<AiRule> m_aiRules;
};

}  // namespace VelmorGames
