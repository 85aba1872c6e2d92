#pragma once

#include <memory>
#include <span>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/rx/Collection.h"
#include "platform/template/Description.h"
#include "platform/ui/ScrollView.h"

namespace VelmorGames {

enum class ArrangeType {
    Horizontal,  // rows from left to right, row under row
    Vertical,    // columns from top to bottom, column after column
};
std::span<const platform::EnumName<ArrangeType>> EnumNames(ArrangeType);

// What all recycling lists have in common, whatever they show: see UIWrapList below.
//
//     <Object name="list" size="900,1200">
//       <UICardList cell_x="220" cell_y="290" ConstraintCount="4"/>
//       <Object name="m_PrefabItem" from="UI/Widgets/UICardListItem"/>
//     </Object>
class AnyWrapList : public ViewComponent {
public:
    // In the order in which they were made, hidden ones too.
    std::vector<SceneObject*> mChild() const;
    // The cell at the place of that item, or null when that is out of reach.
    SceneObject* GetTransformFormIndex(int dataIndex) const;
    // The item whose place the cell has; -1 for an object that is no cell.
    int getRealIndex(const SceneObject* cell) const;

    // Puts cells where the view has been scrolled to.
    void Refresh() { WrapContent(); }
    // Destroys the cells and leaves the items.
    void Clear();
    void CheckListEmpty();
    // Scrolling recycles cells from now on. Happens by itself once the list's view has come on screen.
    void Prepare();
    // Leaves the collection alone from now on. Cells stay.
    virtual void Dispose();
    ScrollView* Scroll() const { return mScroll; }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

protected:
    // Fills a cell for the item `realIndex`. Overrides call this one first, which names the cell. `index` is
    // the cell's place in mChild, or -1 when its item was replaced.
    virtual void UpdateItem(SceneObject* item, int index, int realIndex);
    virtual int Count() const = 0;

    void Begin();
    void Follow(Subscription subscription) { m_subscriptions.Add(std::move(subscription)); }
    void AddItem(int index);
    void ReplaceItem(int index);
    void RemoveItem(int index);
    void ResetItems();

    // The template of a cell.
    virtual void DescribeCell(Description& d) { d.Template("m_PrefabItem", m_PrefabItem); }
    virtual SceneObject* CellTemplate() const { return m_PrefabItem.Get(); }

    int cell_x = 100, cell_y = 100;  // from one cell to the next
    ArrangeType arrangeType = ArrangeType::Horizontal;
    int ConstraintCount = 1;     // cells in a row (Horizontal) or column (Vertical)
    Link<ScrollView> mScroll;    // optional: else that of the list's own object, which may add one
    Link<SceneObject> objEmpty;  // optional: shown while there is nothing

private:
    Link<SceneObject> m_PrefabItem;
    struct Cell {
        Ref<SceneObject> m_object;
        int m_index = 0;  // of the item at its place
    };

    void InitValue();
    void Measure();
    void WrapContent();
    void UpdateRectsize();
    void PutInPlace(const Cell& cell) const;
    void RenumberCells();  // from the first item on
    void Fill(size_t cell, int index);
    int Nearest(int index, float start) const;
    float ScrolledBy() const;  // what of the content lies before the view

    std::vector<Cell> m_cells;
    platform::Disposer m_subscriptions;
    Subscription m_scrolling;
    Vec2 SR_size;           // of the viewport
    float m_wrappedAt = 0;  // where the cells are for
    int child_max = 0;      // one screenful of cells and a line more
    bool bScroll = false;
};

// A grid of cells for a collection of any length, which has cells for what is in sight alone and fills them
// anew as they are scrolled. It follows what happens to the collection.
//
//     class UIFriendList : public UIWrapList<UIFriendItemViewModel, UIFriendItem> {
//         VELMOR_CLASS(UIFriendList);
//     };
//     m_list->Bind(Model()->Friends);
//
// Each cell has a view of that class, which is bound to its item; override Show to do more. Without a second
// class the list fills its cells in UpdateItem.
template <class T, class View = void>
class UIWrapList;

template <class T>
class UIWrapList<T, void> : public AnyWrapList {
public:
    using Items = Collection<std::shared_ptr<T>>;

    // The collection lives at least as long as the view model that the view is bound to. Another one takes
    // its place.
    void Bind(const Items& datas) {
        Clear();
        Dispose();
        m_items = &datas;
        Begin();
        m_added =
            datas.Added.Subscribe([this](int index, const auto& value) { OnCollectionAdd(index, value); });
        Follow(m_added);
        Follow(datas.Replaced.Subscribe([this](int index, const auto& old, const auto& value) {
            OnCollectionReplace(index, old, value);
        }));
        Follow(datas.Removed.Subscribe(
            [this](int index, const auto& value) { OnCollectionRemove(index, value); }));
        Follow(datas.Reset.Subscribe([this] { OnCollectionReset(); }));
        for (int i = 0; i < datas.Count(); ++i)
            OnCollectionAdd(i, datas[i]);
    }
    void Bind(IViewBase& view) override { AnyWrapList::Bind(view); }

    // Null while there is none, and once it is gone.
    const Items* dataList() const { return m_items && !m_added.IsEnded() ? m_items : nullptr; }
    const std::shared_ptr<T>& Item(int realIndex) const { return (*m_items)[realIndex]; }

protected:
    virtual void OnCollectionAdd(int index, const std::shared_ptr<T>& /*value*/) { AddItem(index); }
    virtual void OnCollectionReplace(int index, const std::shared_ptr<T>& /*old*/,
                                     const std::shared_ptr<T>& /*value*/) {
        ReplaceItem(index);
    }
    virtual void OnCollectionRemove(int index, const std::shared_ptr<T>& /*value*/) { RemoveItem(index); }
    virtual void OnCollectionReset() { ResetItems(); }
    int Count() const override { return dataList() ? m_items->Count() : 0; }

private:
    const Items* m_items = nullptr;
    Subscription m_added;  // ends with the collection
};

template <class T, class View>
class UIWrapList : public UIWrapList<T> {
protected:
    virtual void Show(View& cell, const std::shared_ptr<T>& item) {
        if constexpr (requires { cell.SetViewModelObject(item); }) cell.SetViewModelObject(item);
    }
    void UpdateItem(SceneObject* item, int index, int realIndex) override {
        UIWrapList<T>::UpdateItem(item, index, realIndex);
        if (View* const cell = item->Get<View>()) Show(*cell, this->Item(realIndex));
    }

    void DescribeCell(Description& d) override { d.Template("m_PrefabItem", m_PrefabItem); }
    SceneObject* CellTemplate() const override { return m_PrefabItem ? m_PrefabItem->Object() : nullptr; }

private:
    Link<View> m_PrefabItem;
};

}  // namespace VelmorGames
