#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/kernel/SceneManager.h"
#include "framework/services/AssetManager.h"
#include "framework/services/InputManager.h"
#include "platform/object/Scenes.h"
#include "support/TestPlatform.h"

namespace VelmorGames {

// A kernel in a first scene made by hand, and other scenes out of functions.
//
//     KernelFixture game;
//     game.Add<ClockService>();
//     game.m_scenes["SC_Lobby"] = [](SceneObject* root) { root->Add<LobbyScene>(); };
//     game.Boot();
class KernelFixture {
public:
    KernelFixture() {
        m_kernel = SceneObject::Create("Kernel");
        m_kernel->Add<GameKernel>();
        Scenes::UseBuilder([this](const std::string& address, std::function<void(SceneObject*)> done) {
            Post(Owner::Program(),
                 [this, address, done] { Build(address.substr(sizeof("Scenes/") - 1), done); });
        });
    }
    ~KernelFixture() { Scenes::UseBuilder(nullptr); }

    // A service or a loader under the kernel, each on an object of its own.
    template <class T>
    T* Add() {
        return SceneObject::Create("", m_kernel)->Add<T>();
    }
    // Until the kernel's clock starts.
    void Boot() {
        bool isReady = false;
        const Subscription ready = GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
            [&](const auto&) { isReady = true; });
        m_platform.RunUntil([&] { return isReady; });
        Subscription(ready).End();
    }
    void Step(int ms = 20) { m_platform.Step(ms); }
    template <class F>
    bool RunUntil(F&& condition) {
        return m_platform.RunUntil(condition);
    }

    // A scene that isn't here can't be loaded; one that is held stays loading until it is let.
    std::map<std::string, std::function<void(SceneObject* root)>> m_scenes;
    std::string m_held;
    std::function<void()> m_letHeld;

private:
    void Build(const std::string& name, const std::function<void(SceneObject*)>& done) {
        if (name == std::exchange(m_held, "")) {
            m_letHeld = [this, name, done] { Build(name, done); };
            return;
        }
        const auto scene = m_scenes.find(name);
        if (scene == m_scenes.end()) return done(nullptr);
        SceneObject* const content = SceneObject::CreateTemplate(name);
        scene->second(SceneObject::Create("Root", content));
        done(content);
        content->DestroyNow();
    }

    struct ForgetAtLast {
        ~ForgetAtLast() { GameKernel::Forget(); }
    } m_forget;

public:
    test::TestPlatform m_platform;
    SceneObject* m_kernel = nullptr;
};

}  // namespace VelmorGames
