/*
 * Shows how many stars a chapter has brought in, fills a bar with them and sets out the chests
 * that they open. SetChapter counts the stars and then builds one view model per bonus record; a
 * later UpdateData counts again and pushes the outcome into the same models. A chest's view
 * redraws when its reached or opened flag changes. Clicks run the other way, from the chest's view
 * to the bar, which asks for the reward through OnPick, shows what is inside, or says that the
 * chest is locked.
 */
#include "features/chapter/ChapterRewards.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/popups/RewardTips.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

// --- A chest

void UIChapterRewardItemView::Describe(Description& d) {
    VELMOR_LINKS(d, txtStarNumber, iconNormal, iconFinish, iconGet, objLocked, particleaCtrl);
    VELMOR_HANDLERS(d, OnClick);
}
void UIChapterRewardItemView::Bind() {
    SampleView::Bind();
    UIChapterRewardItemViewModel& chest = *Model();
    // Only the last chest can be locked, for as long as the raids are closed. Show reads this, so
    // it is settled before the subscriptions; raids that open later are noticed at the next Bind.
    chest.IsLocked = chest.IsEnd && !Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::Raid);
    LabelTextX::SetNumber(txtStarNumber, chest.Star);
    const auto show = [this](bool) { Show(); };
    chest.IsOpenedProperty.Subscribe(show).EndWith(Bindings());
    chest.IsReachedProperty.Subscribe(show).EndWith(Bindings());
}
void UIChapterRewardItemView::Show() {
    const UIChapterRewardItemViewModel& chest = *Model();
    const bool isOpened = chest.IsOpenedProperty.Value();
    objLocked->SetActive(chest.IsLocked && !isOpened);
    // One of these three pictures shows at a time: opened goes before last, and last before plain.
    iconGet->SetActive(isOpened);
    iconNormal->SetActive(!isOpened && !chest.IsEnd);
    iconFinish->SetActive(!isOpened && chest.IsEnd);
    // The same three conditions under which a click asks for the reward.
    particleaCtrl->SetActive(!isOpened && !chest.IsLocked && chest.IsReachedProperty.Value());
}
void UIChapterRewardItemView::OnClick() {
    if (OnItemClicked) OnItemClicked(*this);
}

// --- The bar

void UIChapterRewardBarComponent::Describe(Description& d) {
    VELMOR_LINKS(d, txtTotalStar, pgStar, objBar, objBonusRoot, tips);
    d.Template("itemBonus", itemBonus);
}

void UIChapterRewardBarComponent::SetChapter(int chapterId) {
    m_chapterId = chapterId;
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(chapterId);
    objBar->SetActive(chapter && !chapter->Bonuss.empty());
    ClosePopupRewards();
    // Must come before BindTreasureBox, which compares currentHaveStar with each new chest and
    // would otherwise use the previous chapter's count.
    UpdateData();
    BindTreasureBox();
}

void UIChapterRewardBarComponent::UpdateData() {
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(m_chapterId);
    if (!chapter) return;
    currentHaveStar = 0;
    for (const auto& [id, stage] : chapter->dictMission)
        currentHaveStar += ProgressOf(*stage).star;
    LabelTextX::SetNumber(txtTotalStar, currentHaveStar);
    std::vector<int> thresholds;
    for (const auto& chest : chapter->Bonuss)
        thresholds.push_back(chest.Star);
    pgStar->SetFill(FillOf(currentHaveStar, thresholds));
    for (UIChapterRewardItemView* const chest : awardStages.Views()) {
        UIChapterRewardItemViewModel& model = *chest->Model();
        model.IsReachedProperty.Set(currentHaveStar >= model.Star);
        model.IsOpenedProperty.Set(IsRewardPicked(model.Index));
    }
}

// Takes the stars' share of the highest threshold, but places the chests at even steps, whatever
// they cost. With 22 stars and thresholds 10, 25 and 30 the ratio is 0.73, past the second place
// at 0.67; as 25 isn't reached, the fill falls back to 0.9 * 0.67 = 0.6.
float UIChapterRewardBarComponent::FillOf(int stars, const std::vector<int>& thresholds) {
    const int most = thresholds.empty() ? 0 : *std::ranges::max_element(thresholds);
    // Also keeps the division below from a zero.
    if (most <= 0) return 0;
    const float ratio = static_cast<float>(stars) / static_cast<float>(most);
    const float count = static_cast<float>(thresholds.size());
    float fill = ratio;
    for (size_t i = 0; i < thresholds.size(); ++i) {
        const float place = static_cast<float>(i + 1) / count;
        if (stars < thresholds[i] && ratio > place) fill = 0.9f * place;
    }
    // More stars than the highest threshold give a ratio above 1.
    return std::min(fill, 1.0f);
}

void UIChapterRewardBarComponent::BindTreasureBox() {
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(m_chapterId);
    awardStages.Clear();
    if (!chapter) return;
    std::vector<std::shared_ptr<UIChapterRewardItemViewModel>> chests;
    for (const auto& record : chapter->Bonuss) {
        const auto chest = std::make_shared<UIChapterRewardItemViewModel>();
        // The place in Bonuss is the chest's identity, both for IsRewardPicked and for OnPick, so
        // the order of the records matters.
        chest->Index = static_cast<int>(chests.size());
        chest->Star = record.Star;
        // The chest isn't in the list yet: of three records, the third finds 2 + 1 == 3.
        chest->IsEnd = chests.size() + 1 == chapter->Bonuss.size();
        chest->Rewards.emplace_back().SetGoods(record);
        chest->IsReachedProperty.Set(currentHaveStar >= record.Star);
        chest->IsOpenedProperty.Set(IsRewardPicked(chest->Index));
        chests.push_back(chest);
    }
    awardStages.Fill(itemBonus.Get(), objBonusRoot.Get(), chests,
                     [this](UIChapterRewardItemView& view, const auto& chest) {
                         view.OnItemClicked = [this](UIChapterRewardItemView& clicked) {
                             OnItemClicked(clicked);
                         };
                         view.SetViewModelObject(chest);
                     });
}

bool UIChapterRewardBarComponent::IsRewardPicked(int index) const {
    const auto* const picked = Me::Instance()->PVE.ChapterRewardInfo.Find(m_chapterId);
    // A chapter without an entry has had nothing picked.
    return picked && std::ranges::count(*picked, index) > 0;
}

void UIChapterRewardBarComponent::OnItemClicked(UIChapterRewardItemView& view) {
    const UIChapterRewardItemViewModel& chest = *view.Model();
    ClosePopupRewards();
    // Tested before the stars, so a locked chest gives the hint even when it is reached.
    if (chest.IsLocked) return ShowPrompt(HintSign::Locked, "UI_TEXT_CHAPTER_REWARD_LOCK");
    if (chest.IsReachedProperty.Value() && !chest.IsOpenedProperty.Value()) {
        // The chest isn't marked as opened here; that follows when UpdateData finds its index
        // among the picked ones.
        if (OnPick) OnPick(chest.Index);
        return;
    }
    tips->SetData(chest.Rewards, LanguageManager::GetText("UI_CHAPTER_CHEST_TITLE", chest.Star),
                  view.Object());
    tips->Show();
}
void UIChapterRewardBarComponent::ClosePopupRewards() {
    tips->OnHideClick();
}

}  // namespace VelmorGames
