#pragma once

#include <functional>
#include <vector>

#include "framework/PlatformNames.h"

namespace VelmorGames::Marble {

// Base of short-lived things that are copied from a template and remove themselves: balls, sparks, coins that
// fly to a counter. All that live are listed in one place, so that a scene can sweep them away at its end.
//
// Whoever copies one names the copy after its template, stores the template with SetOriginal and calls Add.
class ILiveContent : public Component {
public:
    // Initialises it and lists it.
    static void Add(ILiveContent* clone);
    // Off the list, and its object goes.
    void Kill();
    static void KillEverything();

    // The template; null for one that stands in the scene from the start.
    SceneObject* Original() const { return m_original.Get(); }
    void SetOriginal(SceneObject* original) { m_original = original; }
    // Copies of one template are equal, and so are a template and its copy.
    bool EqualContent(const ILiveContent* content) const;

    // The listed ones of class T, in order; only copies of `original`'s object, if given.
    template <class T>
    static std::vector<T*> GetAll(const std::function<bool(T&)>& condition = nullptr,
                                  const ILiveContent* original = nullptr) {
        std::vector<T*> found;
        for (const Ref<ILiveContent>& content : std::vector<Ref<ILiveContent>>(s_all)) {
            T* const wanted = dynamic_cast<T*>(content.Get());
            if (!wanted || (original && content->Original() != original->Object())) continue;
            if (!condition || condition(*wanted)) found.push_back(wanted);
        }
        return found;
    }
    template <class T>
    static int Count(const std::function<bool(T&)>& condition = nullptr,
                     const ILiveContent* original = nullptr) {
        return static_cast<int>(GetAll<T>(condition, original).size());
    }
    template <class T>
    static bool Contains(const std::function<bool(T&)>& condition = nullptr,
                         const ILiveContent* original = nullptr) {
        return !GetAll<T>(condition, original).empty();
    }

    virtual void Initialize() {}
    virtual void OnKill() {}

private:
    static std::vector<Ref<ILiveContent>> s_all;
    Ref<SceneObject> m_original;
};

}  // namespace VelmorGames::Marble
