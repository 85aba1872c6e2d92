/*
 * Opens, closes and looks up scenes, whose list and current one live in detail::Runtime. Load
 * gives the installed builder an address and a callback that creates the scene and brings the
 * content in; Unload posts the destruction of the roots and the removal from the list. Both return
 * at once with a SceneOperation whose state the later work shares and fills in. Load can only
 * succeed once UseBuilder has been called.
 */
#include "platform/object/Scenes.h"

#include <algorithm>

#include "platform/log/Log.h"
#include "platform/object/Runtime.h"
#include "platform/rx/Timers.h"

namespace platform {
namespace {

Scenes::Builder& TheBuilder() {
    static Scenes::Builder builder;
    return builder;
}

void Fail(SceneOperation::State& state, std::string error) {
    state.m_isDone = true;
    state.m_error = std::move(error);
    Log::Error(state.m_error);
}

}  // namespace

void Scenes::UseBuilder(Builder builder) {
    TheBuilder() = std::move(builder);
}

SceneOperation Scenes::Load(const std::string& name) {
    const SceneOperation operation;
    const std::shared_ptr<SceneOperation::State> state = operation.m_state;
    // Holds the state by value, so it outlives an operation that the caller has dropped.
    const auto build = [state, name](SceneObject* content) {
        if (!content) return Fail(*state, "Scene '" + name + "' couldn't be loaded.");
        detail::Runtime& runtime = detail::Runtime::Get();
        Scene* const scene = Create(name);
        // Current while the copies come in, as new root objects go there. Create has already made
        // a first scene current, so `before` is then the scene itself.
        Scene* const before = std::exchange(runtime.m_currentScene, scene);
        runtime.BringCopies(content->Children());
        // Goes back only if nothing chose another current scene meanwhile.
        if (runtime.m_currentScene == scene && before) runtime.m_currentScene = before;
        runtime.m_sceneLoadedAt = runtime.m_scaled;
        state->m_progress = 1;
        state->m_isDone = state->m_hasSucceeded = true;
    };
    if (TheBuilder()) {
        TheBuilder()("Scenes/" + name, build);
    } else {
        Post(Owner::Program(), [build] { build(nullptr); });
    }
    return operation;
}

SceneOperation Scenes::Unload(const std::string& name) {
    const SceneOperation operation;
    Post(Owner::Program(), [state = operation.m_state, name] {
        Scene* const scene = Find(name);
        if (!scene) return Fail(*state, "Scene '" + name + "' isn't open.");
        // A copy, since Destroy takes roots out of the scene's own list.
        const std::vector<SceneObject*> roots = scene->Roots();
        for (SceneObject* root : roots)
            root->Destroy();
        detail::Runtime& runtime = detail::Runtime::Get();
        // The list owns the scene, so this frees it; below, `scene` serves only as an address to
        // compare.
        std::erase_if(runtime.m_scenes, [&](const auto& s) { return s.get() == scene; });
        if (runtime.m_currentScene == scene) {
            runtime.m_currentScene = runtime.m_scenes.empty() ? nullptr : runtime.m_scenes.front().get();
        }
        state->m_progress = 1;
        state->m_isDone = state->m_hasSucceeded = true;
    });
    return operation;
}

Scene* Scenes::Find(std::string_view name) {
    const auto& scenes = detail::Runtime::Get().m_scenes;
    // Create appends, so the walk from the back meets the newest first. The kept scene isn't in
    // this list and can't be unloaded.
    const auto it =
        std::find_if(scenes.rbegin(), scenes.rend(), [&](const auto& s) { return s->Name() == name; });
    return it == scenes.rend() ? nullptr : it->get();
}

Scene* Scenes::Current() {
    return detail::Runtime::Get().m_currentScene;
}

void Scenes::SetCurrent(Scene* scene) {
    detail::Runtime::Get().m_currentScene = scene;
}

std::vector<Scene*> Scenes::All() {
    detail::Runtime& runtime = detail::Runtime::Get();
    std::vector<Scene*> all;
    for (const auto& scene : runtime.m_scenes)
        all.push_back(scene.get());
    // Last, so searches reach kept objects after those of open scenes.
    all.push_back(&runtime.m_kept);
    return all;
}

Scene* Scenes::Create(const std::string& name) {
    detail::Runtime& runtime = detail::Runtime::Get();
    runtime.m_scenes.push_back(std::make_unique<Scene>(name));
    if (!runtime.m_currentScene) runtime.m_currentScene = runtime.m_scenes.back().get();
    return runtime.m_scenes.back().get();
}

SceneObject* Scenes::FindPath(std::string_view path) {
    const size_t slash = path.find('/');
    for (const Scene* scene : All()) {
        for (const SceneObject* root : scene->Roots()) {
            // "Shop/list/buy" needs a root "Shop" and then looks for "list/buy" below it. A root
            // without a match doesn't end the search.
            if (root->Name() != path.substr(0, slash) || !root->IsActiveSelf()) continue;
            SceneObject* const found =
                root->FindPath(slash == std::string_view::npos ? std::string_view() : path.substr(slash + 1));
            // The walk down passes through inactive objects, hence this check.
            if (found && found->IsActive()) return found;
        }
    }
    return nullptr;
}

void Scenes::KeepAcrossScenes(SceneObject* object) {
    if (object->IsDestroyed()) return;
    // Made a root first, which may run hooks; only then can it change from its scene's list to the
    // kept one.
    object->SetParent(nullptr);
    if (object->IsDestroyed() || object->m_parent) return;  // as its own hooks wanted it
    object->Detach();
    object->Attach(nullptr, &detail::Runtime::Get().m_kept);
}

}  // namespace platform
