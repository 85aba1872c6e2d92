#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "framework/kernel/GamePlayer.h"
#include "framework/kernel/SceneEvents.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/DelegateX.h"
#include "framework/util/OrderedMap.h"
#include "platform/content/Content.h"

namespace VelmorGames {

template <class T>
using LoadObjectHandler =
    std::function<void(bool success, const std::string& assetPath, AssetPointer<T> result)>;
template <class T>
using LoadPackageHandler = std::function<void(bool success, const std::string& assetPath,
                                              const std::vector<AssetPointer<T>>& result)>;
using InstantiateHandler = std::function<void(bool success, SceneObject* result)>;

// Keeps what was loaded through the asset manager for as long as somebody counts on it.
class AssetCollector {
public:
    void AddReference(const std::string& assetPath) { ++m_refMap[assetPath].m_refCount; }
    // A newer load of the same type takes the older one's place. Too late, it is let go at once.
    void SetReference(std::string_view assetPath, std::type_index type, AnyLoad load);
    // Lets the content go with the last reference. Nothing happens for an unknown path.
    void Release(std::string_view assetPath);
    int RefCount(std::string_view assetPath) const;

private:
    struct AssetCache {
        int m_refCount = 0;
        OrderedMap<std::type_index, AnyLoad> m_loads;
    };
    OrderedMap<std::string, AssetCache> m_refMap;
};

// Loads content by address or label for the whole game; requests for the same thing share one load.
// Every load counts as a reference that Release gives back.
class AssetManager : public SystemServiceComponent<AssetManager> {
    VELMOR_CLASS(AssetManager);

    // Calls back in a later frame, after a failure too.
    template <class T>
    void LoadObjectAsync(const std::string& assetPath, LoadObjectHandler<T> handler) {
        StartObject<T>(assetPath, std::move(handler));
    }
    // The same to be awaited. Ends at once when it joined a load that was under way.
    template <class T>
    Routine LoadAssetAsync(std::string assetPath, LoadObjectHandler<T> handler) {
        const LoadHandle<T> load = StartObject<T>(assetPath, std::move(handler));
        if (load.IsValid()) co_await load;
    }
    // All assets under a label or address.
    template <class T>
    void LoadAssetsAsync(const std::string& assetPath, LoadPackageHandler<T> handler);

    // A copy of the template under `parent`.
    void InstantiateAsync(const std::string& assetPath, SceneObject* parent, InstantiateHandler callback);
    void ReleaseInstance(SceneObject* instance);
    void Release(std::string_view assetPath) { m_collector.Release(assetPath); }
    int GetTaskCount() const { return m_taskCount; }

    // Asks for the scene that the player's settings name.
    void AsyncLoadScene(IGamePlayer* gamePlayer, SceneCallback callback);

    const AssetCollector& Collector() const { return m_collector; }

private:
    // The callbacks that wait for a load under way, by address and type, in the order of asking.
    using TaskKey = std::pair<std::string, std::type_index>;
    struct TaskHash {
        size_t operator()(const TaskKey& key) const {
            return std::hash<std::string>()(key.first) ^ key.second.hash_code();
        }
    };
    using Tasks = std::unordered_map<TaskKey, std::shared_ptr<void>, TaskHash>;

    // True when such a load was under way already.
    template <class Handler>
    static bool Join(Tasks& tasks, const TaskKey& key, Handler handler) {
        std::shared_ptr<void>& task = tasks[key];
        const bool isUnderWay = task != nullptr;
        if (!isUnderWay) task = std::make_shared<std::vector<Handler>>();
        static_cast<std::vector<Handler>*>(task.get())->push_back(std::move(handler));
        return isUnderWay;
    }
    template <class Handler, class Result>
    static void Finish(Tasks& tasks, const TaskKey& key, bool success, const Result& result) {
        const auto task = tasks.extract(key);
        for (const Handler& handler : *static_cast<const std::vector<Handler>*>(task.mapped().get()))
            DelegateX::InvokeSafely(handler, success, key.first, result);
    }
    template <class T>
    LoadHandle<T> StartObject(const std::string& assetPath, LoadObjectHandler<T> handler);

    DebugLogger m_logger{"AssetManager"};
    AssetCollector m_collector;
    Tasks m_objectTask;
    Tasks m_packageTask;
    int m_taskCount = 0;
};

template <class T>
LoadHandle<T> AssetManager::StartObject(const std::string& assetPath, LoadObjectHandler<T> handler) {
    m_collector.AddReference(assetPath);
    const TaskKey key{assetPath, typeid(T)};
    if (Join(m_objectTask, key, std::move(handler))) return {};
    ++m_taskCount;
    const LoadHandle<T> load = Content::Load<T>(assetPath);
    load.Then(this, [this, key](const LoadHandle<T>& done) {
        const AssetPointer<T> result = done.Result();
        m_collector.SetReference(key.first, key.second, done);
        --m_taskCount;
        Finish<LoadObjectHandler<T>>(m_objectTask, key, result != nullptr, result);
    });
    return load;
}

template <class T>
void AssetManager::LoadAssetsAsync(const std::string& assetPath, LoadPackageHandler<T> handler) {
    m_collector.AddReference(assetPath);
    const TaskKey key{assetPath, typeid(T)};
    if (Join(m_packageTask, key, std::move(handler))) return;
    Content::LoadAll<T>(assetPath).Then(this, [this, key](const LoadAllHandle<T>& done) {
        const bool hasSucceeded = done.Succeeded();
        const std::vector<AssetPointer<T>> results = done.Results();
        m_collector.SetReference(key.first, typeid(std::vector<T*>), done);
        Finish<LoadPackageHandler<T>>(m_packageTask, key, hasSucceeded, results);
    });
}

}  // namespace VelmorGames
