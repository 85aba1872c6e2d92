#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/ui/ScrollView.h"
#include "session/model/FormationTeamsInfo.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

// A saved team as a row of heroes.
class UIFormationTeamItem : public Component {
    VELMOR_CLASS(UIFormationTeamItem);
    using Cards = std::vector<std::shared_ptr<Card>>;

    std::function<void(UIFormationTeamItem&)> OnClick;

    void SetData(Cards cards, int teamId);
    void SetLocked(bool isLocked);
    void SetChecked(bool isChecked);
    // Says when the team has more entries than `number` seats; 0 is for any.
    void CheckLineup(int number);
    // Null where a hero has gone.
    const Cards& Data() const { return m_data; }
    int TeamId() const { return m_teamId; }

    void OnRowClick();
    void Describe(Description& d) override;

private:
    Link<platform::Label> textTeamId, textNumber;
    Link<platform::Image> imgTeamId;
    Link<UICardIconComponent> cardIcon;
    Link<SceneObject> objGrid, objLocked, objOut, objSelected, objEmpty;
    Colour numberOutColor = Colour::Hex(0xFF9460);
    RowList<UICardIconComponent> cardIcons;
    Cards m_data;
    int m_teamId = 0;
};

// The player's saved teams. Without OnSelectClick a tap opens a team to be edited.
class UIFormationTeamComponent : public ViewComponent {
    VELMOR_CLASS(UIFormationTeamComponent);
    using Cards = UIFormationTeamItem::Cards;
    using Team = std::shared_ptr<FormationTeamsInfo::FormationTeam>;

    // --- To be set before BindDatas
    std::function<void(const Cards&)> OnSelectClick;
    bool OnlyHave = false;  // leaves out empty teams, but for one that can be filled
    int LineupNumber = 0;   // seats for a team; 0 is for any

    void BindDatas();
    // Saves them as a new team, unless there is no place left or the same heroes are a team already.
    static void TryAddNewFormation(Cards cards);
    // From the top, with nobody chosen.
    void ResetView();

    static std::vector<Team> TeamsToShow(const FormationTeamsInfo& teams, bool onlyHave);

    void Bind(IViewBase& view) override;
    void Describe(Description& d) override;

private:
    void OnItemClick(UIFormationTeamItem& row);

    Link<ScrollView> scroll;
    Link<SceneObject> objRoot;
    Link<UIFormationTeamItem> objItem;
    RowList<UIFormationTeamItem> views;
    Subscription m_changed;
    int m_checkedTeam = -1;
    bool m_isFilled = false;
};

}  // namespace VelmorGames
