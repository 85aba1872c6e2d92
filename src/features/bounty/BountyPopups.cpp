/*
 * Runs two popups: the heroes a player lends to friends, and what the next bounty level takes. The
 * first fetches its places from the server and builds a fixed number of them; a tap either
 * withdraws the hero or opens a selection, and a place changes only once the server has answered.
 * A reconnect fetches everything anew and replaces the place objects, which late answers have to
 * reckon with. The second is filled once from the level table when it is bound.
 */
#include "features/bounty/BountyPopups.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/draws/UIPopupSelectCard.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "platform/ui/Slider.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- A hero for friends

std::string UIBountyForeignHeroItemViewModel::Status() const {
    // Only the first borrower is named. One who is no longer among the friends leaves the name
    // blank.
    if (UsePlayerIds.empty()) return LanguageManager::GetText("UI_BOUNTY_MSG_FOREIGN_REST");
    const FriendsInfo::FriendPtr user = Me::Instance()->FriendsInfo.FindFriend(UsePlayerIds.front());
    return LanguageManager::GetText("UI_BOUNTY_MSG_HELP_PLAYER_PERFORM_TASK",
                                    user ? Label::Escape(user->SummaryInfo.Name) : "");
}

void UIBountyForeignHeroItemView::Describe(Description& d) {
    VELMOR_LINKS(d, objHeroRoot, objEmpty, objInfo, imgQuality, textName, textMessage);
    VELMOR_HANDLERS(d, OnAddClick, OnRemoveClick);
    d.Template("objHeroInit", objHeroInit);
}
void UIBountyForeignHeroItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->HeroIndexProperty);
}
void UIBountyForeignHeroItemView::Refresh() {
    // An index that belongs to no card, such as the -1 left by a removal, gives null and shows the
    // place as empty.
    const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(Model()->HeroIndexProperty.Value());
    objEmpty->SetActive(!card);
    objInfo->SetActive(card != nullptr);
    // Comes before the early return, because an empty list is what clears the tile of a hero just
    // removed.
    ShowHeroes(m_hero, objHeroInit.Get(), objHeroRoot.Get(), card ? Cards{card} : Cards());
    if (!card) return;
    textName->SetText(card->Name());
    textMessage->SetText(Model()->Status());
    imgQuality->SetKey(QualityImageKey(card->Quality()));
}

// --- All of them

int UIPopupBountyForeignHeroViewModel::MaxCount() {
    return ConfigManager::Global()->ForeignAidMax;
}
int UIPopupBountyForeignHeroViewModel::CurrentCount() const {
    // Only positive indices are heroes; a removed one stands at -1 and doesn't count.
    return static_cast<int>(std::ranges::count_if(
        ForeignTaskCollection, [](const Place& place) { return place->HeroIndexProperty.Value() > 0; }));
}
bool UIPopupBountyForeignHeroViewModel::IsOffered(int heroIndex) const {
    return std::ranges::any_of(ForeignTaskCollection, [=](const Place& place) {
        return place->HeroIndexProperty.Value() == heroIndex;
    });
}
void UIPopupBountyForeignHeroViewModel::SetInfos(const std::vector<Protocol::AidHeroInfoProto>& infos) {
    std::vector<Place> places;
    // Makes as many places as the constants allow, whatever the server sends. With a maximum of 5
    // and two infos there are two filled places and three empty ones; infos beyond the maximum are
    // left out. cmp_less compares the unsigned index with the signed maximum by value, so a
    // negative maximum gives no places.
    for (size_t i = 0; std::cmp_less(i, MaxCount()); ++i) {
        // This reference into the vector holds only until the next emplace_back, so it must not be
        // kept beyond one pass.
        const Place& place = places.emplace_back(std::make_shared<UIBountyForeignHeroItemViewModel>());
        // An info without a hero leaves its place empty but doesn't move the later ones up.
        if (i >= infos.size() || !infos[i].Hero) continue;
        place->UsePlayerIds = infos[i].UserdIds;
        place->HeroIndexProperty.Set(infos[i].Hero->HeroIndex);
    }
    ForeignTaskCollection.Clear();
    ForeignTaskCollection.AddRange(places);
}

void UIPopupBountyForeignHeroView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, rows, textCanSetHeroes);
    d.Template("objForeignHero", objForeignHero);
}
void UIPopupBountyForeignHeroView::Bind() {
    UIPopupViewBase::Bind();
    RefreshOn(Model()->ForeignTaskCollection);
    GetForeignInfo();
    // Whatever changed while the connection was gone is fetched again, which also replaces every
    // place.
    WhenReconnected(*Model(), [this] { GetForeignInfo(); });
}
void UIPopupBountyForeignHeroView::GetForeignInfo() {
    Look(*Model(), Network::GetMyAidInfo(), [this, &model = *Model()](const auto& reply) {
        model.SetInfos(reply.Infos);
        // SetInfos has just made new places, so the clicks have to be subscribed again after each
        // reply.
        for (const auto& place : model.ForeignTaskCollection)
            place->OnClickCmd
                .Subscribe([this](Row* row, Row::OperateEnum what) { OnHeroClicked(*row, what); })
                .EndWith(Bindings());
    });
}
void UIPopupBountyForeignHeroView::Refresh() {
    m_rows.Fill(objForeignHero.Get(), rows.Get(), Model()->ForeignTaskCollection.Items(),
                [](UIBountyForeignHeroItemView& view, const auto& place) { view.SetViewModelObject(place); });
    LabelTextX::SetTextKey(textCanSetHeroes, "UI_BOUNTY_LABEL_FOREIGN_SET_NUMBER",
                           Format("{0}/{1}", Model()->CurrentCount(), Model()->MaxCount()));
}

void UIPopupBountyForeignHeroView::OnHeroClicked(Row& row, Row::OperateEnum what) {
    // A shared pointer keeps the place alive through the popup and the request, even if a
    // reconnect drops it from the collection meanwhile.
    const std::shared_ptr<Row> place = std::static_pointer_cast<Row>(row.shared_from_this());
    if (what == Row::OperateEnum::remove) {
        // Removing from an empty place does nothing and sends nothing.
        if (const int hero = row.HeroIndexProperty.Value(); hero > 0) SetForeignHero(place, hero, true);
        return;
    }
    // The first function fills the popup before it is used, the second gets the player's answer;
    // any result but Yes changes nothing.
    AskPopup<UIPopupSelectCardViewModel>(
        [this](UIPopupSelectCardViewModel& popup) {
            // Heroes already on offer are left out, so that none can stand in two places.
            for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByRealLevel())
                if (!Model()->IsOffered(card->LocalId))
                    popup.CardList.Add(std::make_shared<UICardItemViewModel>(card));
        },
        [this, place](DialogResult result, const UIPopupSelectCardViewModel& popup) {
            if (result == DialogResult::Yes) SetForeignHero(place, popup.SelectedCard->LocalId, false);
        })
        .EndWith(Bindings());
}

void UIPopupBountyForeignHeroView::SetForeignHero(const std::shared_ptr<Row>& row, int heroIndex,
                                                  bool isRemove) {
    // For a removal, heroIndex is the hero to withdraw. The place is touched only in the reply, so
    // it keeps its old hero until then.
    Ask(Network::SetMyAidInfo(heroIndex, isRemove), {}, [this, row, heroIndex, isRemove](const auto&) {
        // After a lost connection there are new places.
        if (Model()->ForeignTaskCollection.IndexOf(row) < 0) return GetForeignInfo();
        // Has to come before the property is set, because the item view refreshes on that and
        // reads the status from these ids.
        row->UsePlayerIds.clear();  // nobody has taken a new one along
        row->HeroIndexProperty.Set(isRemove ? -1 : heroIndex);
        // The item view follows its own property, but the collection itself hasn't changed, so the
        // line with the number of heroes needs this to be redrawn.
        MarkStale();
    });
}

// --- The next level

void UIPopupBountyLevelExplanationView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textBeforeLevel, textAfterLevel, textPersonal, textPersonalNums, textTeam, textTeamNums,
                 objBefore, objAfter, after, arrow, objTaskItemPersonal, objTaskItemTeam, sldPersonal,
                 sldTeam);
    d.Template("objQuality", objQuality);
}

void UIPopupBountyLevelExplanationView::Bind() {
    UIPopupViewBase::Bind();
    const UIPopupBountyLevelExplanationViewModel& model = *Model();
    const Level* const present = ConfigManager::Instance().FindBountyLevelTemplate(model.BountyLevel);
    // Null at the highest level, which is how the rest of the method knows that there is nothing
    // to reach.
    const Level* const next = ConfigManager::Instance().FindBountyLevelTemplate(model.BountyLevel + 1);
    LabelTextX::SetTextKey(textBeforeLevel, "UI_LEVEL", model.BountyLevel);
    SetAcceptableQuality(present, m_before, objBefore.Get());
    SetAcceptableQuality(next, m_after, objAfter.Get());
    textAfterLevel->SetText(next ? LanguageManager::GetText("UI_LEVEL", next->Level) : "");
    for (SceneObject* const part : {after.Get(), arrow.Get(), objTaskItemPersonal.Get()})
        part->SetActive(next != nullptr);
    // Some levels ask for no team bounties; a condition of 0 hides that part.
    objTaskItemTeam->SetActive(next && next->TeamCondition > 0);
    // SetAcceptableQuality copes with a missing level, but everything below reads from next.
    if (!next) return;

    const std::string quality =
        LanguageManager::GetText(Format("UI_BOUNTY_TASK_QUALITY_{0}", HeroQualityOf(next->StarCondition)));
    const auto show = [&quality](platform::Label* text, const char* key, platform::Label* nums,
                                 platform::ProgressBar* bar, int finished, int needed) {
        LabelTextX::SetTextKey(text, key, quality, needed);
        LabelTextX::SetTextValue(nums, "{0}/{1}", finished, needed);
        // The casts keep the fraction: 3 of 4 gives 0.75, where whole numbers would give 0. A need
        // of 0, as for a level without team bounties, gives 0 instead of a division by zero.
        bar->SetValue(needed > 0 ? static_cast<float>(finished) / static_cast<float>(needed) : 0);
    };
    show(textPersonal, "UI_BOUNTY_LABEL_UPGRADE_PERSONAL_TASK_NUM", textPersonalNums, sldPersonal,
         model.PersonalFinishNum, next->PersonCondition);
    show(textTeam, "UI_BOUNTY_LABEL_UPGRADE_TEAM_TASK_NUM", textTeamNums, sldTeam, model.TeamFinishNum,
         next->TeamCondition);
}

void UIPopupBountyLevelExplanationView::SetAcceptableQuality(const Level* level,
                                                             RowList<platform::LocalImage>& signs,
                                                             SceneObject* parent) {
    std::vector<int> stars;
    // Without a level the loop runs over an empty list, so the signs are cleared. Drops with a
    // weight of 0 can't come up and are left out: weights of 50, 0 and 10 for stars 1, 2 and 3
    // leave signs for 1 and 3.
    for (const auto& drop : level ? level->Dropss : decltype(level->Dropss)())
        if (drop.Weight > 0) stars.push_back(drop.Star);
    signs.Fill(objQuality.Get(), parent, stars, [](platform::LocalImage& sign, int star) {
        sign.SetKey(QualityImageKey(HeroQualityOf(star)));
    });
}

}  // namespace VelmorGames
