/*
 * Counts references to content paths, copies loaded templates into the scene and publishes scene
 * requests. A collector entry holds one count and a load per type, so content is kept while its
 * path is counted. InstantiateAsync goes straight to Content and adds no reference here; its
 * copies go back through ReleaseInstance.
 */
#include "framework/services/AssetManager.h"

namespace VelmorGames {

void AssetCollector::SetReference(std::string_view assetPath, std::type_index type, AnyLoad load) {
    if (AssetCache* const cache = m_refMap.Find(assetPath)) cache->m_loads.Set(type, std::move(load));
}

void AssetCollector::Release(std::string_view assetPath) {
    AssetCache* const cache = m_refMap.Find(assetPath);
    // With two references the first call leaves 1; the second reaches 0 and drops the loads of all
    // types.
    if (cache && --cache->m_refCount <= 0) m_refMap.Remove(assetPath);
}

int AssetCollector::RefCount(std::string_view assetPath) const {
    const AssetCache* const cache = m_refMap.Find(assetPath);
    return cache ? cache->m_refCount : 0;
}

void AssetManager::InstantiateAsync(const std::string& assetPath, SceneObject* parent,
                                    InstantiateHandler callback) {
    // hasParent tells a parent that went away during the load, which is a failure, from none asked
    // for.
    Content::Load<SceneObject>(assetPath).Then(
        this, [hasParent = parent != nullptr, parent = Ref<SceneObject>(parent),
               callback = std::move(callback)](const LoadHandle<SceneObject>& load) {
            const bool canBePlaced = load.Succeeded() && (parent || !hasParent);
            callback(canBePlaced, canBePlaced ? platform::Clone(load.Result(), parent.Get()) : nullptr);
        });
}

void AssetManager::ReleaseInstance(SceneObject* instance) {
    if (instance) Content::ReleaseClone(instance);
}

void AssetManager::AsyncLoadScene(IGamePlayer* gamePlayer, SceneCallback callback) {
    LoadSceneCommand command;
    command.Settings = gamePlayer->Settings();
    command.SceneName = command.Settings->Name;
    command.GamePlayer = gamePlayer;
    command.Callback = std::move(callback);
    Publish(command);
}

}  // namespace VelmorGames
