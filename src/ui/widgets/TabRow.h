#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "config/Templates.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Subscription.h"
#include "platform/template/Description.h"

namespace platform {
class Toggle;
}

namespace VelmorGames {

// One of a TabRow, from "UI/Widgets/Tab". While its function is locked, a tap tells what is missing.
class Tab : public Component, public IPointerClick {
    VELMOR_CLASS(Tab);
    void SetFunction(Template::UnlockFunctionType function);
    bool IsLocked() const { return m_isLocked; }

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override { d.Link("objLock", objLock, Optional); }

private:
    void CheckLock();

    Link<SceneObject> objLock;
    Template::UnlockFunctionType m_function{};
    bool m_isLocked = false;
};

// Tabs side by side, from "UI/Widgets/TabRow". The template gives them their texts and red dots:
//
//     <Object name="tabs" from="UI/Widgets/TabRow">
//       <Object name="tabDaily" from="UI/Widgets/Tab"><Toggle key="UI_TASK_DAILY" on="true"/></Object> …
//
// and the view says what they stand for:
//
//     tabs->Bind<TaskType>({{TaskType::Daily, "tabDaily"}, {TaskType::Main, "tabMain",
//     UnlockFunctionType::Maze}},
//                          [this](TaskType type) { Model()->TypeProperty.Set(type); });
//     tabs->Choose(Model()->TypeProperty.Value());
class TabRow : public Component {
    VELMOR_CLASS(TabRow);

    template <class Type>
    struct Entry {
        Type m_type;
        std::string_view m_object;                  // the tab's name
        Template::UnlockFunctionType m_function{};  // None: open from the start
    };
    // `chosen` hears of the player's choice alone, once for each.
    template <class Type>
    void Bind(std::initializer_list<Entry<Type>> tabs, std::function<void(Type)> chosen) {
        Clear();
        for (const Entry<Type>& tab : tabs)
            Add(static_cast<int>(tab.m_type), tab.m_object, tab.m_function);
        m_chosen = [chosen = std::move(chosen)](int type) { chosen(static_cast<Type>(type)); };
    }
    // Without a word to anybody.
    template <class Type>
    void Choose(Type type) {
        ChooseTab(static_cast<int>(type));
    }
    template <class Type>
    void SetShown(Type type, bool isShown) {
        ShowTab(static_cast<int>(type), isShown);
    }

private:
    struct Choice {
        int m_type;
        Ref<platform::Toggle> m_toggle;
    };
    void Clear();
    void Add(int type, std::string_view object, Template::UnlockFunctionType function);
    void ChooseTab(int type);
    void ShowTab(int type, bool isShown);
    platform::Toggle* Find(int type) const;

    std::vector<Choice> m_tabs;
    int m_type = -1;
    std::function<void(int)> m_chosen;
    platform::Disposer m_listening;
};

}  // namespace VelmorGames
