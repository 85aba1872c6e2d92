#pragma once

#include <string>
#include <vector>

#include "features/tasks/UIPopupActivityBoard.h"
#include "platform/graphics/Bitmap.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {

class SkillItemView;
class UICardModelComponent;

// Whoever shows a hero to friends wins another one.
class UIActivityShareHeroComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityShareHeroComponent);

    // Collects him, or leads to where heroes are called.
    void OnConfirmClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void GetActivityInfo(const Template::ActivityTemplate* row);

    Link<Label> textButtonText, textRules;
    Link<UIUpdateTimerUTC> timerEvent;
    Link<UICardModelComponent> cardModel;
    HeroSign m_hero;
    bool canPick = false;
};

// The picture that goes to friends: a hero and his player. It is taken as soon as all of it is there, and
// then the page closes.
class UIActivityShareHeroCaptureComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityShareHeroCaptureComponent);

    // 720 x 1280, whatever the screen's size.
    void CaptureScreenByCam();
    // The page as it stands on the screen, in its own size. For a button of the template.
    void CaptureByUI();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetHeroInfo();
    void BindSkills(const Template::HeroTemplateX* hero);
    void OnAutoClose();
    bool IsComplete() const;
    void Share(const platform::Bitmap& picture) const;

    HeroSign m_hero;
    Link<SceneObject> card;
    Link<Label> textProfession, textPlayerName, textPlayerId;
    Link<platform::Image> imgFaction, imgProfession, imgHeroModel, imgQrCode;
    Link<UICardModelComponent> cardModel;
    Link<UIPlayerAvatarComponent> avatarComponent;
    std::vector<Link<SkillItemView>> skillItemViewList;
    std::vector<std::string> sptQrCodes;
    Subscription m_wait;
    float m_waited = 0;  // seconds
};

}  // namespace VelmorGames
