#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"

namespace platform {
class Camera;
}

namespace VelmorGames {

class Model;
using ON_MODEL_OBJECT_LOADED = std::function<void(Model&)>;

// Lends display models their objects. It loads one at a time and keeps some for the next model of the same hero.
class ModelPrefabCache : public Component {
    VELMOR_CLASS(ModelPrefabCache);

    static constexpr size_t MAX_CACHE_SIZE = 10;

    // Made when there is none.
    static ModelPrefabCache* Instance();
    static ModelPrefabCache* Find() { return s_modelobjectCache; }  // null when nobody has needed one

    Link<platform::Camera> modelCamera;

    // Calls back once the model has its object, which may be at once; never when it was given up before. With an
    // anchor, a place on the canvas, it stands at that height. Always true.
    bool LoadObject(Model& model, UiRect* anchor, ON_MODEL_OBJECT_LOADED callback);
    // Gives the object back, or gives up the wish for it.
    void FreeObject(Model& model);
    void ShowModel(Model& model, UiRect* anchor, ON_MODEL_OBJECT_LOADED callback);
    void HideModel(Model& model);

    // Loads what the waiting models would need, in their place.
    void LoadAll();
    bool IsAllLoaded() const { return m_loadingList.empty(); }
    void ClearLoadingList() { m_loadingList.clear(); }
    void ClearCache();
    void VisibleRoot() { SetRootVisible(true); }
    void HideRoot() { SetRootVisible(false); }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    struct CachedObject {
        Ref<SceneObject> m_Object;
        uint32_t m_nUseTime = 0;
        std::string Name;  // the hero's id
    };
    struct LoadInfo {
        Ref<VelmorGames::Model> Model;
        Ref<UiRect> Anchor;
        ON_MODEL_OBJECT_LOADED Callback;
    };
    void OnLoaded(int heroId, SceneObject* object);
    void OnPreloaded(const std::string& path, SceneObject* object);
    void Lend(SceneObject& object, const LoadInfo& info);
    void DropOne();
    void SetRootVisible(bool isVisible);

    static ModelPrefabCache* s_modelobjectCache;
    const DebugLogger m_logger{"ModelPrefabCache"};
    std::vector<CachedObject> m_actorObjects;  // most recently used first
    std::deque<LoadInfo> m_loadingList;
    std::optional<LoadInfo> m_loading;
    int m_interval = 200;  // ms between the starts of two loads
    int m_time = 0;
    std::set<std::string> m_mapLoad;  // addresses that are loaded ahead
};

}  // namespace VelmorGames
