/*
 * Lists the supply chapters and shows which of them are open today. Wire collects them from the
 * config into the model, and Refresh makes a row for each, with its name, its days and its
 * pictures. ResourceDays reads a chapter's day numbers both for the lock and for the text. A click
 * passes the row to the view's callback, which opens the chapter screen with that row's chapter.
 */
#include "features/modes/challenge/UIResourceChapter.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/chapter/UIChapter.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Split.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- Days

bool ResourceDays::IsOpenOn(const Template::ChapterTemplateX& chapter, Weekday day) {
    // Turns a day number, 1 for Saturday, into a Weekday, where Sunday is 0: 1 gives 6 % 7 = 6,
    // Saturday; 2 gives 7 % 7 = 0, Sunday; 4 gives 9 % 7 = 2, Tuesday. A chapter without
    // conditions is open every day.
    constexpr int FROM_SATURDAY = 5, DAYS = 7;
    return chapter.OpenConditions.empty() ||
           std::ranges::any_of(chapter.OpenConditions, [day](const auto& condition) {
               return (condition.Conditon + FROM_SATURDAY) % DAYS == static_cast<int>(day);
           });
}

std::string ResourceDays::Names(const Template::ChapterTemplateX& chapter) {
    const std::vector<std::string> names = Split(LanguageManager::GetText("TEXT_DAY_OF_WEEK"), '|');
    std::string days;
    for (const auto& condition : chapter.OpenConditions) {
        const int number = condition.Conditon;
        // Day numbers start at 1 and the names at index 0. A number without a name is left out.
        if (number >= 1 && number <= static_cast<int>(names.size()))
            days += names[static_cast<size_t>(number - 1)] + " ";
    }
    return days;
}

// --- Controller

void UIResourceChapterController::Wire(UIResourceChapterViewModel& model) {
    // Adds to the list without clearing it, so a model should be wired once. The pointers lead
    // into the config's templates, which must outlive the model.
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type == ChapterType::Supplies) model.ChapterCollection.push_back(chapter);
    }
}

// --- A chapter

void UIResourceChapterItem::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textLimit, btnEnter, objClosed, imgBackground, imgReward, lands);
    VELMOR_HANDLERS(d, OnClick_Enter);
}
void UIResourceChapterItem::SetData(const Template::ChapterTemplateX& chapter) {
    m_data = &chapter;
    const std::string title = LanguageManager::GetText(chapter.ChapterNameText);
    // Without a text for its name, chapter 5301 is titled "Chapter 5301".
    textTitle->SetText(title.empty() ? Format("Chapter {0}", chapter.ID) : title);
    const std::string days = ResourceDays::Names(chapter);
    textLimit->SetText(days.empty() ? LanguageManager::GetText("UI_RESOURCE_SEARCH_LABEL_NO_LIMIT")
                                    : LanguageManager::GetText("UI_RESOURCE_SEARCH_LABEL_LIMIT_OPEN", days));
    const bool isOpen =
        ResourceDays::IsOpenOn(chapter, static_cast<Weekday>(TimerUtil::CurDateTime().m_weekday));
    // Takes the text just put into the label, so the label has to be set first.
    btnEnter->SetInteractable(isOpen, textLimit->Text());
    objClosed->SetActive(!isOpen);
}
void UIResourceChapterItem::ShowLand(size_t index) {
    ShowChild(lands.Get(), index);
}
void UIResourceChapterItem::SetSprites(const std::string& background, const std::string& reward) {
    ShowTexture(imgBackground, background);
    ShowTexture(imgReward, reward);
}
void UIResourceChapterItem::OnClick_Enter() {
    if (onClick) onClick(*this);
}

// --- View

std::span<const platform::EnumName<UIResourceChapterView::ResourceChapterMode>> EnumNames(
    UIResourceChapterView::ResourceChapterMode) {
    using Mode = UIResourceChapterView::ResourceChapterMode;
    static constexpr platform::EnumName<Mode> NAMES[] = {{Mode::Gold, "Gold"},
                                                         {Mode::ExpHero, "ExpHero"},
                                                         {Mode::EquipmentIntensify, "EquipmentIntensify"},
                                                         {Mode::EquipmentAdvance, "EquipmentAdvance"}};
    return NAMES;
}

void UIResourceChapterView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, content);
    VELMOR_HANDLERS(d, ShowHelp);
    d.Field("chapters", chapters).Template("objItem", objItem);
}

void UIResourceChapterView::Bind() {
    UIScreenView::Bind();
    MarkStale();
    // Others are open tomorrow.
    Every(this, 1, [this, shown = TimerUtil::CurDateTime().m_weekday]() mutable {
        // The timer ticks each second, but the callback keeps the day it last saw and marks the
        // view stale only when that changes, as at midnight.
        const auto today = TimerUtil::CurDateTime().m_weekday;
        if (std::exchange(shown, today) != today) MarkStale();
    }).EndWith(Bindings());
}
void UIResourceChapterView::Refresh() {
    UIScreenView::Refresh();
    const auto show = [this](UIResourceChapterItem& item, const Template::ChapterTemplateX* chapter) {
        item.SetData(*chapter);
        item.onClick = [](UIResourceChapterItem& clicked) {
            OpenScreen<UIChapterViewModel>(
                [&](UIChapterViewModel& map) { map.ChapterId = clicked.ChapterId(); });
        };
        // Chapter numbers serve as modes, so 5302 looks for the ExpHero entry. Its place in the
        // list, not its number, chooses the land: 1 if it comes second. A chapter without an entry
        // gets the list's size as its index and keeps the pictures its row already has.
        const auto pictures =
            std::ranges::find(chapters, static_cast<ResourceChapterMode>(chapter->ID), &ChapterItem::mode);
        item.ShowLand(static_cast<size_t>(pictures - chapters.begin()));
        if (pictures != chapters.end()) item.SetSprites(pictures->sprBackground, pictures->sprReward);
    };
    itemViews.Fill(objItem.Get(), content.Get(), Model()->ChapterCollection, show);
}

}  // namespace VelmorGames
