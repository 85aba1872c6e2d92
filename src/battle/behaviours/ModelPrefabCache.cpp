/*
 * Lends hero objects to models and keeps returned ones for reuse. A request is served at once from
 * an idle entry of the same hero, or else queued; OnUpdate starts one clone at a time, and
 * OnLoaded stores and lends the result. An entry's use count tells lent from idle, and the list
 * runs from most to least recently added or lent, so eviction searches from the back. Freeing a
 * model also withdraws its requests.
 */
#include "battle/behaviours/ModelPrefabCache.h"

#include <algorithm>

#include "battle/behaviours/Model.h"
#include "framework/util/GameObjectX.h"
#include "platform/content/Content.h"
#include "platform/graphics/Camera.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"

namespace VelmorGames {

namespace {
constexpr int MODEL_LAYER = 24;
constexpr float MODEL_DEPTH = 5;  // from its camera
}  // namespace

ModelPrefabCache* ModelPrefabCache::s_modelobjectCache = nullptr;

ModelPrefabCache* ModelPrefabCache::Instance() {
    // Adding the component is expected to run OnCreated, which sets the pointer returned below.
    if (!s_modelobjectCache) SceneObject::Create("ModelPrefabCache")->Add<ModelPrefabCache>();
    return s_modelobjectCache;
}
void ModelPrefabCache::Describe(Description& d) {
    d.Link("modelCamera", modelCamera, Optional);
}
void ModelPrefabCache::OnCreated() {
    s_modelobjectCache = this;
    platform::Scenes::KeepAcrossScenes(Object());
}
void ModelPrefabCache::OnDestroyed() {
    if (s_modelobjectCache == this) s_modelobjectCache = nullptr;
}

bool ModelPrefabCache::LoadObject(Model& model, UiRect* anchor, ON_MODEL_OBJECT_LOADED callback) {
    // Gives back the old object and cancels older requests, so a model has at most one of either.
    FreeObject(model);
    const LoadInfo info{&model, anchor, std::move(callback)};
    const auto it = std::find_if(m_actorObjects.begin(), m_actorObjects.end(),
                                 [name = std::to_string(model.GetConfigId())](const CachedObject& cached) {
                                     return cached.m_nUseTime == 0 && cached.m_Object && cached.Name == name;
                                 });
    if (it == m_actorObjects.end()) {
        m_loadingList.push_back(info);
        return true;
    }
    it->m_nUseTime = 1;
    // The reference is taken before the rotation, because afterwards the iterator points at
    // another entry: with A, B, C and a hit on C the order becomes C, A, B.
    SceneObject& object = *it->m_Object;
    std::rotate(m_actorObjects.begin(), it, it + 1);
    object.SetActive(true);
    Lend(object, info);
    return true;
}

void ModelPrefabCache::Lend(SceneObject& object, const LoadInfo& info) {
    Model& model = *info.Model;
    model.SetObject(&object);
    model.OnObjectLoaded(&object);
    if (info.Anchor && modelCamera) {
        const Vec3 point = info.Anchor->Object()->Position();
        // Only the height follows the anchor; x and z stay the model's own.
        Vec3 place = model.GetPosition();
        place.y = modelCamera->ScreenToWorld({point.x, point.y}, MODEL_DEPTH).y;
        model.SetPosition(place);
        model.SyncPosition();
    }
    // Called last, when the model has its object and its place.
    if (info.Callback) info.Callback(model);
}

void ModelPrefabCache::FreeObject(Model& model) {
    std::erase_if(m_loadingList, [&](const LoadInfo& info) { return info.Model == &model; });
    // A clone under way isn't called back. It merely loses its model, and OnLoaded then stores the
    // object as idle.
    if (m_loading && m_loading->Model == &model) m_loading->Model = nullptr;
    SceneObject* const object = model.GetActorObject();
    const auto it =
        std::find_if(m_actorObjects.begin(), m_actorObjects.end(), [=](const CachedObject& cached) {
            return object && cached.m_Object == object && cached.m_nUseTime > 0;
        });
    if (it == m_actorObjects.end()) return;
    model.SetObject(nullptr);
    if (--it->m_nUseTime > 0) return;
    // The object is kept, not released: it goes back under the cache, inactive, until a request
    // for the same hero wakes it.
    object->SetParent(Object(), Keep::Local);
    object->SetActive(false);
}

void ModelPrefabCache::OnUpdate() {
    if (m_loadingList.empty()) return;
    m_time += static_cast<int>(platform::Time::Delta().MsDown());
    // The time adds up only while requests wait, and a new clone needs both the interval to have
    // passed and the last one to be finished.
    if (m_time < m_interval || m_loading) return;
    m_loading = std::move(m_loadingList.front());
    m_loadingList.pop_front();
    const Template::HeroTemplate* const hero =
        m_loading->Model ? m_loading->Model->GetActorTemplate() : nullptr;
    if (!hero) {
        // The model has gone, so the slot is freed. The time isn't set back, and the next request
        // can start on the next tick.
        m_loading.reset();
        return;
    }
    m_time = 0;
    platform::Content::CloneAsync(hero->AssetPath, Object())
        .Then(this,
              [this, id = hero->Id](const platform::CloneHandle& clone) { OnLoaded(id, clone.Result()); });
}

void ModelPrefabCache::OnLoaded(int heroId, SceneObject* object) {
    // Emptied before the result is checked, since a failed load that left it set would hold up the
    // queue for good. On failure the request's callback isn't called.
    const LoadInfo info = std::exchange(m_loading, std::nullopt).value();
    if (!object) return;
    object->SetLayerDeep(MODEL_LAYER);
    object->SetName(Format("Model_{0}", heroId));
    const bool isWanted = info.Model.Get() != nullptr;
    object->SetActive(isWanted);
    m_actorObjects.insert(m_actorObjects.begin(), {object, isWanted ? 1u : 0u, std::to_string(heroId)});
    if (isWanted) Lend(*object, info);
    if (m_actorObjects.size() > MAX_CACHE_SIZE) DropOne();
}
void ModelPrefabCache::DropOne() {
    // Searched from the back for the longest unused entry. Lent objects are never dropped, so the
    // list can exceed MAX_CACHE_SIZE while all are in use.
    const auto it = std::find_if(m_actorObjects.rbegin(), m_actorObjects.rend(),
                                 [](const CachedObject& cached) { return cached.m_nUseTime == 0; });
    if (it == m_actorObjects.rend()) return;
    platform::Content::ReleaseClone(it->m_Object.Get());
    // A reverse iterator's base is one element further on, so it is advanced first: for B in A, B,
    // C the base is C, and after next it is B.
    m_actorObjects.erase(std::next(it).base());
    platform::Content::Trim();
}

void ModelPrefabCache::LoadAll() {
    for (const LoadInfo& info : std::exchange(m_loadingList, {})) {
        if (!info.Model) continue;
        const std::string& path = info.Model->GetActorTemplate()->AssetPath;
        // Several requests for one path start a single clone; OnPreloaded takes the path out
        // again, even after a failure.
        if (!m_mapLoad.insert(path).second) continue;
        platform::Content::CloneAsync(path, Object())
            .Then(this,
                  [this, path](const platform::CloneHandle& clone) { OnPreloaded(path, clone.Result()); });
    }
}
void ModelPrefabCache::OnPreloaded(const std::string& path, SceneObject* object) {
    m_mapLoad.erase(path);
    if (!object) {
        m_logger.ErrorFormat("Load object[{0}] from bundle[{1}] failed!\r\n", path, path);
        return;
    }
    object->SetName(path);
    object->SetLayerDeep(MODEL_LAYER);
    object->SetActive(false);
    m_actorObjects.insert(m_actorObjects.begin(), {object, 0, {}});
}

void ModelPrefabCache::ClearCache() {
    m_loadingList.clear();
    for (const CachedObject& cached : std::exchange(m_actorObjects, {})) {
        platform::Content::ReleaseClone(cached.m_Object.Get());
    }
    platform::Content::Trim();
}

void ModelPrefabCache::ShowModel(Model& model, UiRect* anchor, ON_MODEL_OBJECT_LOADED callback) {
    // The object may arrive only ticks later, while the camera is switched on at once.
    LoadObject(model, anchor, std::move(callback));
    GameObjectX::SetVisibility(modelCamera.Get(), true);
}
void ModelPrefabCache::HideModel(Model& model) {
    GameObjectX::SetVisibility(modelCamera.Get(), false);
    model.Recycle();
}
void ModelPrefabCache::SetRootVisible(bool isVisible) {
    Object()->SetActive(isVisible);
    GameObjectX::SetVisibility(modelCamera.Get(), isVisible);
}

}  // namespace VelmorGames
