#include "framework/services/AssetManager.h"

namespace VelmorGames {

void AssetCollector::SetReference(std::string_view assetPath, std::type_index type, AnyLoad load) {
    if (AssetCache* const cache = m_refMap.Find(assetPath)) cache->m_loads.Set(type, std::move(load));
}

void AssetCollector::Release(std::string_view assetPath) {
    AssetCache* const cache = m_refMap.Find(assetPath);
    if (cache && --cache->m_refCount <= 0) m_refMap.Remove(assetPath);
}

int AssetCollector::RefCount(std::string_view assetPath) const {
    const AssetCache* const cache = m_refMap.Find(assetPath);
    return cache ? cache->m_refCount : 0;
}

void AssetManager::InstantiateAsync(const std::string& assetPath, SceneObject* parent,
                                    InstantiateHandler callback) {
    Content::CloneAsync(assetPath, parent)
        .Then(this, [callback = std::move(callback)](const CloneHandle& load) {
            callback(load.Succeeded(), load.Result());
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
