/*
 * Lists the story's chapters as rows on a map and opens the one that is tapped. A tap goes from
 * the row to the view, which puts the chapter's id into the model and executes its command; the
 * controller then makes it the player's current chapter and opens the chapter screen. Which row
 * counts as selected is worked out from Me when a row is filled, so the rows must be refreshed
 * after the current chapter changes.
 */
#include "app/lobby/map/UIMap.h"

#include <algorithm>

#include "features/chapter/UIChapter.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- Controller

void UIMapController::Wire(UIMapViewModel& model) {
    model.ChapterCollection.AddRange(Me::Instance()->PVE.GetPVEChapterList());
    model.OpenChapterCmd.Subscribe([](const UIMapViewModel* map) { OpenChapter(*map); })
        .EndWith(model.Bindings());
}

// The id must be in the model before this runs. The lambda holds the model by reference, so it may
// be run only while that model lives.
void UIMapController::OpenChapter(const UIMapViewModel& model) {
    Me::Instance()->SetCurrentChapterId(model.CurrentChapterId);
    OpenScreen<UIChapterViewModel>(
        [&model](UIChapterViewModel& chapter) { chapter.ChapterId = model.CurrentChapterId; });
}

// Zero also comes back when the map is open but has no row for the chapter, so a caller can't tell
// that from a row that stands at the origin.
Vec3 UIMapController::GetChapterWorldPostion(int chapterId) const {
    const auto* const view = dynamic_cast<const UIMapView*>(GetBindView());
    return view ? view->GetItemPosition(chapterId) : Vec3{};
}

// --- A chapter

void UIMapChapterComponent::Describe(Description& d) {
    VELMOR_LINKS(d, imgBanner, imgGary, objTag, objSelected, objLocked, lands, textTitle, textProgress,
                 textCurStar, textMaxStar, textUnlockTips);
    d.Field("colorUnder", colorUnder).Field("colorOver", colorOver);
    d.Handler("OnClick", &UIMapChapterComponent::OnClick);
}

int UIMapChapterComponent::ChapterId() const {
    return m_chapter ? m_chapter->ChapterId : 0;
}

bool UIMapChapterComponent::IsSelected() const {
    return m_chapter && m_chapter->ChapterId == Me::Instance()->GetCurrentChapterId();
}

void UIMapChapterComponent::Refresh() {
    if (m_chapter) SetData(*m_chapter, IsSelected());
}

// Keeps the chapter's address and no copy, because Refresh fills the row from it again. The
// chapter must outlive the row or the next SetData.
void UIMapChapterComponent::SetData(PVEChapter& chapter, bool selected) {
    m_chapter = &chapter;
    LabelTextX::SetLanguageText(textTitle, chapter.ChapterNameText());

    // Only the selected chapter tells its progress; the others get an empty text, which also wipes
    // what the row said while it was selected.
    const PVELevel* const last = selected ? chapter.GetLastOpenLevel() : nullptr;
    textProgress->SetText(last ? LanguageManager::GetText("TEXT_MAP_CHAPTER_PROGRESS", last->Tip()) : "");
    const PVEChapter* const previous = chapter.GetPrevChapter();
    // The number in the tip is the id's last two digits: 1203 gives 3. A chapter without a
    // predecessor has no tip.
    textUnlockTips->SetText(
        previous ? LanguageManager::GetText("TEXT_MAP_CHAPTER_OPEN_TIPS", previous->ChapterId % 100) : "");

    LabelTextX::SetNumber(textCurStar, chapter.Stars());
    textCurStar->SetColour(chapter.Stars() >= chapter.MaxStars() ? colorOver : colorUnder);
    LabelTextX::SetNumber(textMaxStar, chapter.MaxStars());

    ShowChild(lands.Get(), static_cast<size_t>(chapter.ChapterId));
    objTag->SetActive(chapter.IsPast());
    objSelected->SetActive(selected);
    objLocked->SetActive(!chapter.IsOpened());
    // The second picture is loaded for locked chapters alone; an open one leaves it as it was.
    if (!chapter.IsOpened()) ShowTexture(imgGary, chapter.BannerAddress());
    ShowTexture(imgBanner, chapter.BannerAddress());
}

// A tap on a locked chapter, or on a row that has no data yet, does nothing.
void UIMapChapterComponent::OnClick() {
    if (!m_chapter || !m_chapter->IsOpened()) return;
    if (auto* const map = dynamic_cast<UIMapView*>(View())) map->SetCurrentChapter(*m_chapter);
}

// --- View

void UIMapView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Template("item", item).Link("scrollRect", scrollRect);
}

void UIMapView::Bind() {
    UIScreenView::Bind();
    m_items.Follow(item.Get(), scrollRect->Content()->Object(), Model()->ChapterCollection,
                   [](UIMapChapterComponent& row, PVEChapter* chapter) {
                       // Compares the id from the collection, since IsSelected would still look at
                       // the chapter the row had before, or at none.
                       row.SetData(*chapter, chapter->ChapterId == Me::Instance()->GetCurrentChapterId());
                   });
}

// Needs the model and the scroll content, so the base class unbinds last. Clearing the collection
// drops pointers and deletes no chapter.
void UIMapView::Unbind() {
    m_items.Clear();
    scrollRect->Content()->SetAnchoredPosition({});
    if (UIMapViewModel* const model = Model()) model->ChapterCollection.Clear();
    UIScreenView::Unbind();
}

void UIMapView::RefreshItems() {
    for (UIMapChapterComponent* const chapter : m_items.Views())
        chapter->Refresh();
}

// The order matters: the command's subscriber reads the id from the model, and the rows compare
// themselves with the current chapter that this subscriber sets.
void UIMapView::SetCurrentChapter(const PVEChapter& chapter) {
    UIMapViewModel* const model = Model();
    model->CurrentChapterId = chapter.ChapterId;
    model->OpenChapterCmd.Execute(model);
    RefreshItems();
}

// A row without data reports id 0, so real chapters need other ids to be found reliably.
Vec3 UIMapView::GetItemPosition(int chapterId) const {
    const std::vector<UIMapChapterComponent*> chapters = m_items.Views();
    const auto it = std::ranges::find(chapters, chapterId, &UIMapChapterComponent::ChapterId);
    return it == chapters.end() ? Vec3{} : (*it)->Object()->Position();
}

void UIMapView::DoArrange() {
    UIScreenView::DoArrange();
    const std::vector<UIMapChapterComponent*> chapters = m_items.Views();
    // If no row is the current chapter, the list stays where it is.
    const auto current = std::ranges::find_if(chapters, &UIMapChapterComponent::IsSelected);
    if (current != chapters.end()) scrollRect->CenterOnChild((*current)->Object());
}

void UIMapView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    // Stars, locks and the current chapter may have changed while another screen was in front.
    RefreshItems();
}

}  // namespace VelmorGames
