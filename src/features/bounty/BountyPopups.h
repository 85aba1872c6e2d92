/*
 * Declares the views and view models of two bounty popups. In the first the player offers own
 * heroes to friends: the popup's model holds one row model per place, and a row's view passes a
 * tap on, with its model and the wish to add or remove, through OnClickCmd. The second sets a
 * bounty level beside what comes after it and shows the progress towards that; the board fills its
 * model before it opens.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/bounty/BountyParts.h"
#include "platform/ui/LocalImage.h"
#include "protocol/mate_groups.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Label;
class ProgressBar;
}  // namespace platform

namespace VelmorGames {

// --- Own heroes whom friends may take along

class UIBountyForeignHeroItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIBountyForeignHeroItemViewModel);
    enum class OperateEnum { add = 0, remove = 1 };

    std::string Status() const;  // rests, or helps a friend

    // Both -1 and 0 stand for a free place, so test for below 1 and not for the default alone.
    Property<int> HeroIndexProperty{-1};    // below 1 while the place is free
    std::vector<std::string> UsePlayerIds;  // friends who have taken the hero along
    // Carries the row's own model, so one handler can serve several rows and still know which was
    // tapped.
    Command<UIBountyForeignHeroItemViewModel*, OperateEnum> OnClickCmd;
};

class UIBountyForeignHeroItemView : public SampleView<UIBountyForeignHeroItemViewModel> {
    VELMOR_CLASS(UIBountyForeignHeroItemView);
    // Changes nothing itself: the row looks different only once a subscriber has changed the
    // model.
    void OnAddClick() {
        Model()->OnClickCmd.Execute(Model(), UIBountyForeignHeroItemViewModel::OperateEnum::add);
    }
    void OnRemoveClick() {
        Model()->OnClickCmd.Execute(Model(), UIBountyForeignHeroItemViewModel::OperateEnum::remove);
    }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UiRect> objHeroInit;
    Link<SceneObject> objHeroRoot, objEmpty, objInfo;
    Link<platform::LocalImage> imgQuality;
    Link<platform::Label> textName, textMessage;
    RowList<UiRect> m_hero;
};

// Has a model for each place and not for each offered hero, so a free place is a row too, one
// whose HeroIndexProperty is below 1.
class UIPopupBountyForeignHeroViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupBountyForeignHeroViewModel);
    using Place = std::shared_ptr<UIBountyForeignHeroItemViewModel>;

    static int MaxCount();
    int CurrentCount() const;
    bool IsOffered(int heroIndex) const;
    // As many places as there may be, whatever the server knows.
    void SetInfos(const std::vector<Protocol::AidHeroInfoProto>& infos);

    Collection<Place> ForeignTaskCollection;
};

class UIPopupBountyForeignHeroView : public UIPopupViewBase<UIPopupBountyForeignHeroViewModel> {
    VELMOR_CLASS(UIPopupBountyForeignHeroView);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    using Row = UIBountyForeignHeroItemViewModel;
    void GetForeignInfo();
    void OnHeroClicked(Row& row, Row::OperateEnum what);
    // Takes the row as a shared pointer, where OnHeroClicked has a plain reference, so a copy held
    // by a later callback keeps the model alive.
    void SetForeignHero(const std::shared_ptr<Row>& row, int heroIndex, bool isRemove);

    Link<SceneObject> rows;
    Link<UIBountyForeignHeroItemView> objForeignHero;
    Link<platform::Label> textCanSetHeroes;
    RowList<UIBountyForeignHeroItemView> m_rows;
};

// --- What the next bounty level brings, and what is missing for it

class UIPopupBountyLevelExplanationViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupBountyLevelExplanationViewModel);
    // The board passes at least 1, so a level that hasn't arrived yet appears as the first.
    int BountyLevel = 1;
    int PersonalFinishNum = 0, TeamFinishNum = 0;  // towards the next one
};

class UIPopupBountyLevelExplanationView : public UIPopupViewBase<UIPopupBountyLevelExplanationViewModel> {
    VELMOR_CLASS(UIPopupBountyLevelExplanationView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    using Level = Template::BountyLevelTemplate;
    // Gets the signs and their parent as arguments, so that the same code can serve both m_before
    // and m_after.
    void SetAcceptableQuality(const Level* level, RowList<platform::LocalImage>& signs, SceneObject* parent);

    Link<platform::Label> textBeforeLevel, textAfterLevel, textPersonal, textPersonalNums, textTeam,
        textTeamNums;
    Link<platform::LocalImage> objQuality;
    Link<SceneObject> objBefore, objAfter, after, arrow, objTaskItemPersonal, objTaskItemTeam;
    Link<platform::ProgressBar> sldPersonal, sldTeam;
    RowList<platform::LocalImage> m_before, m_after;
};

}  // namespace VelmorGames
