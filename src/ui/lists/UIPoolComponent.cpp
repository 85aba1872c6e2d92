/*
 * Keeps one hidden object per name under a root object at the main camera. GetObj looks in the map
 * and clones on a miss, RecycleObj hides an object and files it by its name, and Release gives the
 * names back to the asset manager and destroys the root.
 */
#include "ui/lists/UIPoolComponent.h"

#include "framework/services/AssetManager.h"
#include "platform/graphics/Camera.h"

namespace VelmorGames {
namespace {

constexpr const char* ROOT_NAME = "CachePool";

}  // namespace

void UIPoolComponent::OnCreated() {
    Root();
    ViewComponent::OnCreated();
}

void UIPoolComponent::OnDestroyed() {
    if (!isReadPrePool) Release();
    ViewComponent::OnDestroyed();
}

void UIPoolComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    if (!isReadPrePool && !pool.IsEmpty()) Release();
}

void UIPoolComponent::Unbind(IViewBase& view) {
    ViewComponent::Unbind(view);
    Release();
}

SceneObject* UIPoolComponent::Root() {
    if (objCachaPool) return objCachaPool.Get();
    const Camera* const camera = Camera::Main();
    SceneObject* const parent = camera ? camera->Object() : nullptr;
    SceneObject* const present = isReadPrePool && parent ? parent->FindPath(ROOT_NAME) : nullptr;
    objCachaPool = present ? present : SceneObject::Create(ROOT_NAME, parent);
    // A root that is taken over may already hold objects; from here on they are found by name.
    for (SceneObject* const child : objCachaPool->Children())
        pool.Set(child->Name(), child);
    return objCachaPool.Get();
}

void UIPoolComponent::Release() {
    if (!objCachaPool) return;
    // Before the root is destroyed, as the names of its children are the addresses to give back.
    if (AssetManager* const assets = AssetManager::Instance()) {
        for (const SceneObject* const child : objCachaPool->Children())
            assets->Release(child->Name());
    }
    objCachaPool->Destroy();
    pool.Clear();
}

SceneObject* UIPoolComponent::GetObj(const std::string& path, SceneObject* original) {
    if (const Ref<SceneObject>* const pooled = pool.Find(path); pooled && *pooled) return pooled->Get();
    if (!original) return nullptr;
    SceneObject* const object = Clone(original, Root());
    // RecycleObj files it under its name, so the name has to be set first.
    object->SetName(path.empty() ? original->Name() : path);
    RecycleObj(object);
    return object;
}

void UIPoolComponent::RecycleObj(SceneObject* obj) {
    if (!obj) return;
    obj->SetParent(Root(), Keep::Local);
    obj->SetActive(false);
    pool.Set(obj->Name(), obj);
}

}  // namespace VelmorGames
