#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"

namespace VelmorGames {

struct LevelArea;

// How a level looks, and what can stand on its cells. A file of content/levels/Themes for each, with the templates of
// its pieces beside it.
struct LevelTheme {
    struct ObjectLink {
        std::string Name;
        std::shared_ptr<platform::SceneObject> Prefab;  // null where the piece has gone
    };
    // A scene in which levels of this theme can be laid out.
    struct SceneLink {
        std::string Name;
        int Width = 0, Height = 0;

        void Describe(platform::Description& d);
    };
    // What grows where nobody walks or stands, on so many of 100 cells.
    struct Growth {
        std::string Prefab;
        int AtSides = 0;  // in the outer columns
        int Inside = 0;
        bool IsTall = false;  // never right before a cell that is played on, where it would hide somebody

        void Describe(platform::Description& d);
    };

    std::string Name;
    std::string AssetPath;  // its own address
    std::string Base;       // the address of a theme whose items this one has as well
    std::string SceneRoot;
    std::vector<SceneLink> Scenes;
    platform::Colour Cloth;
    std::vector<ObjectLink> Items;
    std::vector<Growth> Scenery;  // without any, that of its base

    void Describe(platform::Description& d);
    // The template of this name, which is what documents call it. Null for one that it doesn't have.
    platform::SceneObject* Find(std::string_view name) const;
    // The cells that a piece takes when it is put on this one, and all between them.
    static LevelArea RoomOf(const platform::SceneObject& piece, platform::Int2 cell);
    // What the templates carry of one kind, in their order; only those that fit the condition, if there is one.
    template <class T>
    std::vector<T*> GetPrefabList(const std::function<bool(const T&)>& condition = nullptr) const {
        std::vector<T*> found;
        for (const ObjectLink& item : Items) {
            T* const part = item.Prefab ? item.Prefab->template Get<T>() : nullptr;
            if (part && (!condition || condition(*part))) found.push_back(part);
        }
        return found;
    }
    // Null, with a line in the log, when there is no such theme or its file is broken.
    static std::shared_ptr<const LevelTheme> Load(const std::string& address);
};

}  // namespace VelmorGames
