#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "platform/ui/ScrollView.h"

namespace VelmorGames {

class VerticalAdaptiveItem;

enum class Alignment { Top, Bottom };
std::span<const platform::EnumName<Alignment>> EnumNames(Alignment);

// A column of cells of different heights, newest at the bottom, as a chat has them. It begins with the last
// `m_childStepCount` items; older ones come each time the player has scrolled to the top. Aligned to the top
// it keeps its items and shows none.
//
//     m_list->Init([](SceneObject* cell, const std::shared_ptr<void>& item) { … });
//     m_list->BindDatas(messages);
class VerticalAdaptiveScrollRect : public Component {
    VELMOR_CLASS(VerticalAdaptiveScrollRect);

    struct RectItemViewModel {
        std::shared_ptr<void> Model;
        Vec2 Size;          // (0, height) once it was measured
        Vec2 LocalPostion;  // of the cell
        Ref<SceneObject> RectTrans;
    };
    using ItemPtr = std::shared_ptr<RectItemViewModel>;
    using FillCell = std::function<void(SceneObject* cell, const std::shared_ptr<void>& model)>;

    void Init(FillCell callback) { m_onItemUpdate = std::move(callback); }
    template <class T>
    void BindDatas(const std::vector<std::shared_ptr<T>>& models) {
        const size_t first = m_data.size();
        for (const std::shared_ptr<T>& model : models)
            Append(model);
        ShowAppended(first);
    }
    // One more at the end, which is scrolled to.
    void Add(std::shared_ptr<void> model);
    void Clear();

    const std::vector<ItemPtr>& Items() const { return m_data; }
    ScrollView* Scroll() const { return m_ScrollRect; }
    float VerticalNormalizedPosition() const;  // 0 is the bottom
    void SetVerticalNormalizedPosition(float position);

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnStarted() override;

private:
    void Append(std::shared_ptr<void> model);
    void ShowAppended(size_t first);
    void LoadAlignmentBottomChildItems();
    void AddChild(size_t index, std::function<void()> callback);
    void OnMeasured(const std::function<void()>& callback);
    void ResetChildPositions();
    void UpdateRectsize();
    void WrapContent();

    Link<VerticalAdaptiveItem> m_PrefabItem;
    Link<ScrollView> m_ScrollRect;  // optional: else that of its own object
    Alignment m_Alignment = Alignment::Bottom;
    int m_childStepCount = 20;
    float m_PaddingTop = 0, m_Padding = 0;
    bool cullContent = true;  // not used
    FillCell m_onItemUpdate;

    std::vector<ItemPtr> m_data;
    size_t m_topDataIndex = 0;  // the oldest item that has a cell
    int m_loads = 0;            // another number after each Clear
    int loadChildCount = 0;     // cells that are being measured
    bool inited = false;        // has started: items get their cells at once
    bool m_beginsAtEnd = true;  // the next cells are the first
};

// A cell that tells how high it is. Cells with other measures than their layout's derive from it.
class VerticalAdaptiveItem : public ViewComponent {
    VELMOR_CLASS(VerticalAdaptiveItem);

    using Model = VerticalAdaptiveScrollRect::RectItemViewModel;

    void BindData(std::shared_ptr<Model> model) { m_model = std::move(model); }
    const std::shared_ptr<Model>& RectItemViewModel() const { return m_model; }
    // One frame later, with the model's Size set.
    virtual void GetHeightAsync(std::function<void(VerticalAdaptiveItem&)> callback);
    virtual float GetHeight();

private:
    std::shared_ptr<Model> m_model;
};

}  // namespace VelmorGames
