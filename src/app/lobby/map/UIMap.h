#pragma once

#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class PVEChapter;

// The story's chapters, one below the other. One that is chosen becomes the player's current chapter and opens.
class UIMapViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UIMapViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<PVEChapter*> ChapterCollection;
    Command<UIMapViewModel*> OpenChapterCmd;
    int CurrentChapterId = 0;  // chosen on the map
};

class UIMapController : public UIScreenControllerOf<UIMapViewModel> {
    VELMOR_CLASS(UIMapController);
    UIMapController() { m_isSlidePanel = true; }

    // For guides: of the chapter on the open map, else zero.
    Vec3 GetChapterWorldPostion(int chapterId) const;
    // The map shows the player's chapter by itself, so there is nothing to be rolled to.
    void DoRollMap(bool /*top*/) {}

    void Wire(UIMapViewModel& model) override;

private:
    static void OpenChapter(const UIMapViewModel& model);
};

class UIMapView;

// A chapter's row on the map.
class UIMapChapterComponent : public ViewComponent {
    VELMOR_CLASS(UIMapChapterComponent);

    void SetData(PVEChapter& chapter, bool selected);
    void Refresh();
    bool IsSelected() const;
    // Which one is chosen is told with the data.
    void SetSelected() {}
    int ChapterId() const;

    void OnClick();
    void Describe(Description& d) override;

private:
    Link<platform::Image> imgBanner, imgGary;
    Link<SceneObject> objTag, objSelected, objLocked;
    Link<SceneObject> lands;  // one child for each kind of country
    Link<platform::Label> textTitle, textProgress, textCurStar, textMaxStar, textUnlockTips;
    Colour colorUnder, colorOver;  // of the stars: some are missing, all are there
    PVEChapter* m_chapter = nullptr;
};

class UIMapView : public UIScreenView<UIMapViewModel> {
    VELMOR_CLASS(UIMapView);
    UIMapView() { m_sortingLayerName = "Background"; }

    void SetCurrentChapter(const PVEChapter& chapter);
    Vec3 GetItemPosition(int chapterId) const;

    void OnGetToForeground() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;
    void DoArrange() override;

private:
    void RefreshItems();

    Link<UIMapChapterComponent> item;
    Link<UIScrollRect> scrollRect;
    RowList<UIMapChapterComponent> m_items;
};

}  // namespace VelmorGames
