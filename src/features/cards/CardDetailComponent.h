#pragma once

#include <memory>
#include <vector>

#include "features/cards/CardPanels.h"
#include "features/cards/SkillViews.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class UIArtifactIconComponent;
class UICardEquipView;
class UICardModelComponent;

// What the page of an own hero and the panel of any hero have in common.
struct CardPage {
    Link<TopQualityView> topQualityView;
    Link<platform::Button> btnHelp;
    Link<UICardAttrView> cardAttrView;
    std::vector<Link<SkillItemView>> skillItemViewList;  // those of slot 1 and on
    CardNumbers Numbers;
    CardSigns Signs;

    void Describe(Description& d);
    // A finger on a skill explains it over `screen`.
    void ShowSkills(const std::shared_ptr<Card>& card, SceneObject* screen) const;
    // All his properties.
    void OpenHelpView(const Card& card) const;
};

// Everything about one hero, whoever has him, on the screens that show heroes in full. One whom nobody owns
// has all his skills, at their first level.
class CardDetailComponent : public Component {
    VELMOR_CLASS(CardDetailComponent);

    void SetData(std::shared_ptr<Card> card);
    const std::shared_ptr<Card>& Data() const { return m_card; }

    void OpenHelpView();
    void OnArtifactClicked(UIArtifactIconComponent& icon);

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void ShowGear();

    CardPage m_page;
    Link<platform::Label> textFeatureTitle;
    Link<UICardModelComponent> modelComponent;
    Link<SceneObject> objEquipRoot;
    std::vector<Link<UICardEquipView>> cardEquipViews;  // by slot, from 1 on
    Link<UIArtifactIconComponent> artifactIcon;
    std::shared_ptr<Card> m_card;
    std::shared_ptr<Card> m_pupil;  // has the skills that are shown of a hero whom nobody owns
};

}  // namespace VelmorGames
