#pragma once

#include <string_view>

namespace VelmorGames {

// What is drawn over what, before any order counts.
enum class SortingLayer {
    Background = -1,  // behind the scene's own signs
    Default = 0,
    UI = 1,  // the screens
    Popups = 10,
    Overlays = 20,  // blocker, tips, loading
};

// By the names that views and templates use; an unknown one is Default.
constexpr int SortingLayerOf(std::string_view name) {
    constexpr struct {
        std::string_view m_name;
        SortingLayer m_layer;
    } LAYERS[] = {
        {"Background", SortingLayer::Background},
        {"UI", SortingLayer::UI},
        {"Popups", SortingLayer::Popups},
        {"Overlays", SortingLayer::Overlays},
    };
    for (const auto& layer : LAYERS) {
        if (layer.m_name == name) return static_cast<int>(layer.m_layer);
    }
    return static_cast<int>(SortingLayer::Default);
}

// A component below a view that has a place in the drawing order of its own, such as an effect's.
class ISortingOrder {
public:
    virtual ~ISortingOrder() = default;
    virtual void AddSortingOrder(int order) = 0;
};

}  // namespace VelmorGames
