#pragma once

#include <string>
#include <string_view>

#include "framework/mvvm/ViewBase.h"
#include "framework/util/OrderedMap.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// Keeps heavy objects, such as models of heroes, hidden below the main camera between two uses: one for each
// content address. They go with the view, and their content is given back.
class UIPoolComponent : public ViewComponent {
    VELMOR_CLASS(UIPoolComponent);

    // The object of that address, the same one for every caller. Else a copy of the template, which is pooled
    // from then on; null without one.
    SceneObject* GetObj(const std::string& path, SceneObject* original);
    bool IsInPool(std::string_view path) const { return pool.Contains(path); }
    // Back into the pool, hidden, in place of another of its name.
    void RecycleObj(SceneObject* obj);

    void Bind(IViewBase& view) override;
    void Unbind(IViewBase& view) override;
    void Describe(Description& d) override {
        d.Field("rootName", rootName).Field("isReadPrePool", isReadPrePool);
    }
    void OnCreated() override;
    void OnDestroyed() override;

private:
    SceneObject* Root();
    void Release();

    std::string rootName;
    bool isReadPrePool = false;  // goes on with the root that is there, and with what it holds
    Ref<SceneObject> objCachaPool;
    OrderedMap<std::string, Ref<SceneObject>> pool;
};

}  // namespace VelmorGames
