/*
 * Drives the game manager through opening, playing, replacing and closing modes, including the
 * ways in which this can go wrong. Three modes, A, B and C, are made from the same templates: a
 * scene, a player that writes down its steps, and a loader that can be told to be slow or to fail.
 * Opening a mode is a request that is carried out over the following frames, so the tests open,
 * step the kernel, and then look at the state, the loaded scenes and the journals. Switches and
 * counters of scenes and loaders are static and outlast a test, while the journal belongs to the
 * player object.
 */
#include <gmock/gmock.h>

#include "KernelFixture.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// --- Three modes. Each has a scene with a loader that needs a frame for its work.

template <char NAME>
class ModeScene : public Scene {
public:
    void OnGamePlayerStop() override {
        Scene::OnGamePlayerStop();
        ++s_stops;
    }
    // Static because the scene object is gone by the time a test reads the count. Each NAME has
    // its own counter.
    static inline int s_stops = 0;
};

// The journal shows which steps the manager called and in what order. The same player object
// serves every opening of its mode, so the journal grows until a test clears it.
template <char NAME>
class ModePlayer : public GamePlayer {
public:
    void OnActivate() override { Note("activate "); }
    void OnGameStart(int time, int delta) override {
        GamePlayer::OnGameStart(time, delta);
        Note("start ");
    }
    // Returning true tells the manager that the mode is over.
    bool OnGamePlaying(int time, int delta) override {
        GamePlayer::OnGamePlaying(time, delta);
        return m_isOver;
    }
    void OnGameStop(int time, int delta) override {
        GamePlayer::OnGameStop(time, delta);
        Note("stop ");
    }
    // Writes the step down before throwing, so a failed step is in the journal too. The text in
    // m_failsAt has to match exactly, including the blank at the end.
    void Note(const std::string& step) {
        m_journal += step;
        if (step == m_failsAt) throw std::runtime_error("can't " + step);
    }
    std::string m_journal, m_failsAt;
    bool m_isOver = false;
};

template <char NAME>
class ModeLoader : public SceneLoader<ModeScene<NAME>, ModePlayer<NAME>> {
public:
    // The failure comes after the first progress report and before the first wait. Each further
    // frame lowers m_framesToLoad, so a test can read from outside how far the loading has come.
    Routine LoadScene(ModeScene<NAME>* scene, ModePlayer<NAME>* player, ProgressDelegate progress) override {
        EXPECT_EQ(scene->GamePlayerObject(), player);
        progress(0.5f, "half");
        if (m_failsToLoad) throw std::runtime_error("can't be prepared");
        co_await NextFrame();
        for (; m_framesToLoad > 0; --m_framesToLoad)
            co_await NextFrame();
    }
    Routine UnloadScene(ModeScene<NAME>*, ModePlayer<NAME>*, ProgressDelegate) override {
        if (m_failsToUnload) throw std::runtime_error("can't be taken apart");
        // Makes this function a coroutine, so that the exception above is raised inside the
        // routine and reaches whoever runs it.
        co_return;
    }
    // Tests reach these through the type, without needing the loader object. Whoever sets one has
    // to set it back, or later tests will fail in the same way.
    static inline bool m_failsToLoad = false, m_failsToUnload = false;
    static inline int m_framesToLoad = 0;  // one by one
};

// Registers the managers and the three modes, then boots the kernel. It also remembers the player
// of the latest failed load, which is what tests wait for when a mode can't reach playing.
class Modes : public testing::Test {
protected:
    Modes() {
        m_game.Add<InputManager>();
        m_game.Add<AssetManager>();
        m_game.Add<SceneManager>();
        AddMode<'A'>();
        AddMode<'B'>();
        AddMode<'C'>();
        m_game.Boot();
        GameKernel::EventAggregator().Receive<GameLoadFailedEvent>().Subscribe(
            [this](const GameLoadFailedEvent& event) { m_failed = event.GamePlayer; });
    }

    template <char NAME>
    static std::string SceneOf() {
        return std::string("SC_") + NAME;
    }
    template <char NAME>
    void AddMode() {
        m_game.Add<ModeLoader<NAME>>();
        // Scenes are built on demand from this map. A test makes a scene missing by erasing its
        // entry.
        m_game.m_scenes[SceneOf<NAME>()] = [](SceneObject* root) { root->Add<ModeScene<NAME>>(); };
    }
    template <char NAME>
    void Open(bool hasScene = true) {
        const auto settings = std::make_shared<SceneSettings<ModePlayer<NAME>>>();
        settings->Name = SceneOf<NAME>();
        settings->SetNeedLoadSceneObject(hasScene);
        GameManager::Instance()->OpenPlayer<ModePlayer<NAME>>(settings);
    }
    template <char NAME>
    ModePlayer<NAME>* Player() {
        return GameManager::Instance()->GetPlayer<ModePlayer<NAME>>();
    }
    // Doesn't say which mode is playing. Right after Open the previous mode may still be, so tests
    // that replace a running mode step once before they wait for this.
    static bool IsPlaying() { return GameManager::Instance()->State() == GameState::Playing; }
    static std::vector<std::string> LoadedScenes() {
        std::vector<std::string> names;
        for (const IScene* scene : SceneManager::Instance()->LoadedScenes())
            names.push_back(scene->Name());
        return names;
    }

    KernelFixture m_game;
    IGamePlayer* m_failed = nullptr;
};

TEST_F(Modes, RunOneAtATime) {
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    EXPECT_EQ(Player<'A'>()->m_journal, "activate start ");
    const auto* const scene = GameManager::GetActiveScene<ModeScene<'A'>>();
    ASSERT_NE(scene, nullptr);
    EXPECT_TRUE(scene->IsActivate());
    EXPECT_EQ(Scenes::Current()->Name(), "SC_A");
    EXPECT_EQ(GameManager::GetActiveScene<ModeScene<'B'>>(), nullptr);

    // Static and possibly raised by earlier tests, so it starts from zero here.
    ModeScene<'A'>::s_stops = 0;
    Open<'B'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    EXPECT_EQ(ModeScene<'A'>::s_stops, 1) << "music ends with its scene";
    EXPECT_EQ(Player<'A'>()->m_journal, "activate start stop ");
    EXPECT_EQ(Player<'B'>()->m_journal, "activate start ");
    EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
    EXPECT_EQ(Scenes::Find("SC_A"), nullptr);

    // Over by itself, with nobody to follow; later the first one again.
    Player<'B'>()->m_isOver = true;
    m_game.RunUntil([] { return GameManager::Instance()->State() == GameState::Pengding; });
    EXPECT_EQ(GameManager::GetActivePlayer<ModePlayer<'B'>>(), nullptr);
    EXPECT_THAT(LoadedScenes(), IsEmpty());
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    // The journal continues the earlier one, which shows that the second opening got the same
    // player.
    EXPECT_EQ(Player<'A'>()->m_journal, "activate start stop activate start ");
}

// However the player gets there, the mode that was opened last ends up playing, alone.
TEST_F(Modes, EndInTheOneOpenedLast) {
    struct Case {
        const char* m_what;
        std::function<void()> m_open;  // the last one opens C
    };
    // Counts frames instead of waiting for a state, because the cases are meant to cut in at
    // arbitrary moments.
    const auto frames = [this](int count) {
        for (int i = 0; i < count; ++i)
            m_game.Step();
    };
    std::vector<Case> cases = {
        {"idle", [&] { Open<'C'>(); }},
        {"playing", [&] { Open<'A'>(), frames(20), Open<'C'>(); }},
        {"twice in one frame", [&] { Open<'A'>(), Open<'B'>(), Open<'C'>(); }},
        {"itself", [&] { Open<'C'>(), frames(20), Open<'C'>(); }},
        {"a mode without a scene", [&] { Open<'B'>(false), frames(20), Open<'C'>(); }},
    };
    // In every frame of loading, of playing, and of the way out.
    for (int wait = 1; wait < 12; ++wait) {
        // The lambdas run after this loop has ended, so wait has to be copied while the rest can
        // be referred to.
        cases.push_back({"while loading", [&, wait] { Open<'A'>(), frames(wait), Open<'C'>(); }});
        cases.push_back({"while unloading",
                         [&, wait] { Open<'A'>(), frames(20), Open<'B'>(), frames(wait), Open<'C'>(); }});
    }
    for (size_t i = 0; i < cases.size(); ++i) {
        // The number tells the wait apart, since the names repeat. From case 5 on, odd ones are
        // loading and even ones unloading, with a wait of (i - 5) / 2 + 1: case 12 is unloading
        // after 4 frames.
        SCOPED_TRACE(cases[i].m_what + std::string(", case ") + std::to_string(i));
        cases[i].m_open();
        frames(60);
        EXPECT_TRUE(IsPlaying());
        EXPECT_NE(GameManager::GetActivePlayer<ModePlayer<'C'>>(), nullptr);
        EXPECT_THAT(LoadedScenes(), ElementsAre("SC_C"));
        EXPECT_EQ(Scenes::Find("SC_A"), nullptr);
        EXPECT_EQ(Scenes::Find("SC_B"), nullptr);
        EXPECT_THAT(SceneManager::Instance()->ScenesQueue(), IsEmpty());
        // Ends C so that the next case starts with nothing open. The flag is taken back only after
        // the way out, or C would be over as soon as it was played again.
        Player<'C'>()->m_isOver = true;
        frames(20);
        Player<'C'>()->m_isOver = false;
    }
}

TEST_F(Modes, SurviveASceneThatIsMissingOrLate) {
    m_game.m_scenes.erase("SC_A");
    Open<'A'>();
    // A fixed number of frames, as waiting for play would not end here.
    for (int i = 0; i < 20; ++i)
        m_game.Step();
    EXPECT_EQ(m_failed, Player<'A'>()) << "so that the game can go elsewhere";
    EXPECT_THAT(SceneManager::Instance()->ScenesQueue(), IsEmpty())
        << "the next scene must not take its place";

    // Holds B's scene back until m_letHeld is called, which imitates a slow load.
    m_game.m_held = "SC_B";
    Open<'B'>();
    for (int i = 0; i < 20; ++i)
        m_game.Step();
    Open<'C'>();
    for (int i = 0; i < 20; ++i)
        m_game.Step();
    EXPECT_EQ(GameManager::Instance()->State(), GameState::Unloading) << "B's scene is still on its way";
    m_game.m_letHeld();
    m_game.RunUntil(IsPlaying);
    EXPECT_NE(GameManager::GetActivePlayer<ModePlayer<'C'>>(), nullptr);
    // B was activated but its scene came too late for a start, and it is stopped all the same.
    EXPECT_EQ(Player<'B'>()->m_journal, "activate stop ");

    // Left while its scene was on the way, and then there is none.
    m_game.m_held = "SC_B";
    Open<'B'>();
    // Waits until the held scene has been asked for. Erasing it earlier would test a scene that
    // was missing from the beginning, as above.
    m_game.RunUntil([this] { return m_game.m_held.empty(); });
    m_game.m_scenes.erase("SC_B");
    Open<'C'>();
    m_game.Step();
    m_game.m_letHeld();
    m_game.RunUntil(IsPlaying);
    EXPECT_NE(GameManager::GetActivePlayer<ModePlayer<'C'>>(), nullptr);
}

TEST_F(Modes, LeaveASceneThatCannotBePrepared) {
    ModeLoader<'A'>::m_failsToLoad = true;
    Open<'A'>();
    // The switch must stay on until the failure has been reported, because the loader reads it
    // some frames after Open.
    m_game.RunUntil([this] { return m_failed == Player<'A'>(); });
    ModeLoader<'A'>::m_failsToLoad = false;
    Open<'B'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
    EXPECT_EQ(Scenes::Find("SC_A"), nullptr);
    // One failure, one line in the log.
    EXPECT_EQ(m_game.m_platform.Log.Lines(LogKind::Exception).size(), 1u);
}

TEST_F(Modes, LeaveASceneThatSomebodyElseDestroyed) {
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    // Goes past the manager, which has to notice by itself that the scene has gone and still be
    // able to open B.
    Scenes::Unload("SC_A");
    m_game.Step();
    EXPECT_THAT(LoadedScenes(), IsEmpty());
    Open<'B'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
}

TEST_F(Modes, StopPreparingASceneThatSomebodyElseDestroyed) {
    ModeLoader<'A'>::m_framesToLoad = 100;
    Open<'A'>();
    // Lets the loader get from 100 down to 94, so that the scene is destroyed in the middle of its
    // work.
    m_game.RunUntil([] { return ModeLoader<'A'>::m_framesToLoad < 95; });
    Scenes::Unload("SC_A");
    m_game.RunUntil([this] { return m_failed == Player<'A'>(); });
    // Reads the count and clears it in one go. More than 90 left means that the loader stopped
    // within a few frames, and without the clearing the next opening would wait for the rest.
    EXPECT_GT(std::exchange(ModeLoader<'A'>::m_framesToLoad, 0), 90) << "the loader holds the scene";

    // The same again, and then something else.
    m_failed = nullptr;
    Open<'A'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    Open<'B'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
    EXPECT_EQ(m_failed, nullptr);
}

TEST_F(Modes, LeaveASceneThatCannotBeTakenApart) {
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    // Set after A has started and kept until B plays, because A is taken apart somewhere in
    // between.
    ModeLoader<'A'>::m_failsToUnload = true;
    Open<'B'>();
    m_game.Step();
    m_game.RunUntil(IsPlaying);
    ModeLoader<'A'>::m_failsToUnload = false;
    EXPECT_NE(GameManager::GetActivePlayer<ModePlayer<'B'>>(), nullptr);
    EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
}

// Lets each step of A throw in turn. The mode must still reach playing, give way to B, and have
// gone through all three steps exactly once.
TEST_F(Modes, GoOnWhenAStepFails) {
    for (const char* step : {"activate ", "start ", "stop "}) {
        SCOPED_TRACE(step);
        Player<'A'>()->m_journal.clear();
        Player<'A'>()->m_failsAt = step;
        Open<'A'>();
        m_game.Step();
        m_game.RunUntil(IsPlaying);
        EXPECT_THAT(LoadedScenes(), ElementsAre("SC_A"));
        Open<'B'>();
        m_game.Step();
        m_game.RunUntil(IsPlaying);
        EXPECT_NE(GameManager::GetActivePlayer<ModePlayer<'B'>>(), nullptr);
        EXPECT_THAT(LoadedScenes(), ElementsAre("SC_B"));
        EXPECT_EQ(Player<'A'>()->m_journal, "activate start stop ") << "no step twice";
    }
    // One exception for each of the three passes.
    EXPECT_EQ(m_game.m_platform.Log.Lines(LogKind::Exception).size(), 3u);
}

// The fixture doesn't register this player, so looking it up by type fails.
class Stranger : public GamePlayer {
    VELMOR_CLASS(Stranger);
};

TEST_F(Modes, KeepRunningWhenAnUnknownOneIsOpened) {
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    // The request is refused with an error in the log, and A stays where it was.
    GameManager::Instance()->OpenPlayer<Stranger>(std::make_shared<SceneSettings<Stranger>>());
    m_game.Step();
    EXPECT_TRUE(IsPlaying());
    EXPECT_THAT(m_game.m_platform.Log.Lines(LogKind::Error),
                ElementsAre("Can't find player by type [Stranger]"));

    // Handed over as an object, it needs no registration.
    const auto stranger = std::make_shared<Stranger>();
    GameManager::Instance()->SetActivePlayer(stranger, std::make_shared<SceneSettings<Stranger>>());
    m_game.RunUntil([&] { return GameManager::GetActivePlayer<Stranger>() == stranger.get(); });
    // Once handed over, the object can also be found by its type.
    EXPECT_EQ(GameManager::Instance()->GetPlayer<Stranger>(), stranger.get());
}

// --- Scenes without modes

TEST_F(Modes, ScenesTellHowFarTheyAre) {
    std::vector<std::string> events;
    GameKernel::EventAggregator().Receive<SceneLoaderEvent>().Subscribe([&](const SceneLoaderEvent& event) {
        // In the order of the enum, because the state is used as an index.
        constexpr const char* NAMES[] = {"BeginLoad",     "Loading",      "Update",
                                         "Loaded",        "Unloading",    "Unloaded",
                                         "Instantiating", "Instantiated", "Destructed"};
        // Writes the state, then the name if there is one, then a star if the event carries a
        // scene root. "Instantiating*" thus has a root but no name, and "Destructed SC_A" a name
        // but no root.
        events.push_back(NAMES[static_cast<int>(event.State)] + std::string(event.Name.empty() ? "" : " ") +
                         event.Name + (event.SceneRoot ? "*" : ""));
    });
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    Player<'A'>()->m_isOver = true;
    m_game.RunUntil([] { return GameManager::Instance()->State() == GameState::Pengding; });
    EXPECT_THAT(events, ElementsAre("BeginLoad SC_A", "Instantiating*", "Instantiated*", "Update SC_A*",
                                    "Loaded SC_A*", "Unloaded*", "Destructed SC_A"));
}

TEST_F(Modes, ScenesOpenedBesideTakeNobodysPlace) {
    // The first scene has no Scene component and the second has a plain one. That is why two
    // loaded scenes are awaited below, not three.
    m_game.m_scenes["SC_Unload"] = [](SceneObject*) {};
    m_game.m_scenes["SC_Extra"] = [](SceneObject* root) { root->Add<Scene>(); };
    SceneManager& scenes = *SceneManager::Instance();
    scenes.Start(GameKernel::InstantiateSceneAsyncAdditively("SC_Unload"));
    Open<'A'>();
    m_game.RunUntil(IsPlaying);
    EXPECT_NE(GameManager::GetActiveScene<ModeScene<'A'>>(), nullptr);

    // One that nobody asked for is called like the active scene and belongs to no player.
    scenes.Start(GameKernel::InstantiateSceneAsyncAdditively("SC_Extra"));
    m_game.RunUntil([&] { return scenes.LoadedScenes().size() == 2; });
    EXPECT_EQ(scenes.LoadedScenes()[1]->Name(), "SC_A");
    EXPECT_EQ(scenes.LoadedScenes()[1]->GamePlayerObject(), nullptr);
}

}  // namespace
}  // namespace VelmorGames
