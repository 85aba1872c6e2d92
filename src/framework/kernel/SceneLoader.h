#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>

#include "framework/kernel/GamePlayer.h"
#include "framework/kernel/Scene.h"

namespace VelmorGames {

// How a loader tells how far it is: 0 to 1, and what it is doing.
using ProgressDelegate = std::function<void(float progress, const std::string& message)>;

// Prepares the content of a mode's scene, and takes it apart again before the scene goes.
class ISceneLoader {
public:
    virtual ~ISceneLoader() = default;
    virtual std::type_index SceneType() const = 0;
    virtual std::type_index PlayerType() const = 0;
    // Null for a player type that can't be made, such as an interface.
    virtual std::unique_ptr<IGamePlayer> CreatePlayer() const = 0;

    // Throw std::bad_cast when scene or player are of another type than the loader's.
    virtual Routine Load(IScene* scene, IGamePlayer* player, ProgressDelegate progressDelegate) = 0;
    virtual Routine Unload(IScene* scene, IGamePlayer* player, ProgressDelegate progressDelegate) = 0;
};

// Base of the loaders, components under the kernel. The game manager makes one player for each.
template <class TScene, class TPlayer>
class SceneLoader : public Component, public ISceneLoader {
public:
    std::type_index SceneType() const override { return typeid(TScene); }
    std::type_index PlayerType() const override { return typeid(TPlayer); }
    std::unique_ptr<IGamePlayer> CreatePlayer() const override {
        if constexpr (std::is_default_constructible_v<TPlayer>) {
            return std::make_unique<TPlayer>();
        } else {
            return nullptr;
        }
    }

    Routine Load(IScene* scene, IGamePlayer* player, ProgressDelegate progressDelegate) override {
        return LoadScene(Cast<TScene>(scene), Cast<TPlayer>(player), std::move(progressDelegate));
    }
    Routine Unload(IScene* scene, IGamePlayer* player, ProgressDelegate progressDelegate) override {
        return UnloadScene(Cast<TScene>(scene), Cast<TPlayer>(player), std::move(progressDelegate));
    }

protected:
    virtual Routine LoadScene(TScene* scene, TPlayer* player, ProgressDelegate progressDelegate) = 0;
    virtual Routine UnloadScene(TScene* scene, TPlayer* player, ProgressDelegate progressDelegate) = 0;

private:
    template <class To, class From>
    static To* Cast(From* from) {
        return from ? &dynamic_cast<To&>(*from) : nullptr;
    }
};

// For scenes that need no preparation.
class DefaultSceneLoader : public SceneLoader<IScene, IGamePlayer> {
    VELMOR_CLASS(DefaultSceneLoader);

protected:
    Routine LoadScene(IScene*, IGamePlayer*, ProgressDelegate) override { return {}; }
    Routine UnloadScene(IScene*, IGamePlayer*, ProgressDelegate) override { return {}; }
};

}  // namespace VelmorGames
