#pragma once

#include <functional>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "platform/ui/ScrollView.h"

namespace VelmorGames {

// A scroll view that can bring one of the things in it to the middle.
class UIScrollRect : public ScrollView {
    VELMOR_CLASS(UIScrollRect);

    // As far as the content reaches.
    void CenterOnChild(SceneObject* child);
};

// Pages side by side, as wide as the pager: one for each child of its content. After a drag it glides to the
// nearest page.
class PageScrollView : public Component, public IBeginDrag, public IEndDrag {
    VELMOR_CLASS(PageScrollView);

    int PageCount() const { return static_cast<int>(posList.size()); }
    int currentPageIndex() const { return m_currentPageIndex; }  // -1 before the first
    std::function<void(int)> OnPageChanged;

    // At once; an index without page does nothing.
    void pageTo(int index);
    void SetPageIndex(int index);
    // Anew, when pages were added or taken away.
    void LayOut();

    void Describe(Description& d) override;
    void OnStarted() override;
    void OnUpdate() override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;

private:
    void GetIndex(int index);

    Link<UiRect> content;
    Link<SceneObject> toggleList;  // optional: a toggle for each page
    float smooting = 4;            // how fast it glides
    float sensitivity = 0;         // how far a drag is carried on
    std::vector<float> posList;    // of the pages, 0 to 1
    int m_currentPageIndex = -1;
    float targethorizontal = 0, startTime = 0, startDragHorizontal = 0;
    bool isDrag = false, stopMove = true;
};

}  // namespace VelmorGames
