#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/object/SceneObject.h"

namespace platform {

// A loaded scene: a list of root objects that go with it.
class Scene {
public:
    explicit Scene(std::string name) : m_name(std::move(name)) {}
    const std::string& Name() const { return m_name; }
    const std::vector<SceneObject*>& Roots() const { return m_roots; }

private:
    friend class SceneObject;
    friend class Scenes;
    friend class detail::Runtime;
    std::string m_name;
    std::vector<SceneObject*> m_roots;
};

// A load or unload under way. Awaitable in a routine.
struct SceneOperation {
    struct State {
        float m_progress = 0;
        bool m_isDone = false;
        bool m_hasSucceeded = false;
        std::string m_error;
    };
    std::shared_ptr<State> m_state = std::make_shared<State>();

    bool IsDone() const { return m_state->m_isDone; }
    bool Succeeded() const { return m_state->m_hasSucceeded; }
    float Progress() const { return m_state->m_progress; }
    const std::string& Error() const { return m_state->m_error; }
};

class Scenes {
public:
    // The template "Scenes/" + name, beside the open ones, done in a later frame.
    static SceneOperation Load(const std::string& name);
    // Its objects go at the end of a later frame. Fails for a scene that isn't open.
    static SceneOperation Unload(const std::string& name);

    static Scene* Find(std::string_view name);  // the newest of that name, or null
    static Scene* Current();                    // where new root objects go
    static void SetCurrent(Scene* scene);
    static std::vector<Scene*> All();
    // An empty scene, at once; becomes current when it is the first.
    static Scene* Create(const std::string& name);

    // "Root/child/child" among active roots of all scenes, by scene order.
    static SceneObject* FindPath(std::string_view path);
    // Components of active objects, by scene, then hierarchy order.
    template <class T>
    static std::vector<T*> FindAll();
    // Who turns a content address into a template whose children become the scene's roots.
    // Calls back in a later frame, with null for a failure.
    using Builder = std::function<void(const std::string& address, std::function<void(SceneObject*)>)>;
    static void UseBuilder(Builder builder);

    // Makes it a root that belongs to no scene and stays when scenes go.
    static void KeepAcrossScenes(SceneObject* object);
};

template <class T>
std::vector<T*> Scenes::FindAll() {
    std::vector<T*> all;
    for (const Scene* scene : All()) {
        for (const SceneObject* root : scene->Roots()) {
            const std::vector<T*> below = root->InChildren<T>();
            all.insert(all.end(), below.begin(), below.end());
        }
    }
    return all;
}

}  // namespace platform
