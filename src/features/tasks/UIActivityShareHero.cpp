/*
 * Two activity pages about sharing a hero. The first asks the server for the sharing event, shows
 * the hero it gives, and lets its button either collect him through the board's PickCmd or open
 * the screen for drawing cards. The second fills a card with the player, a hero, his skills and a
 * QR code, waits for the model and images, reads the card from the screen and hands it to the SDK
 * as a JPEG. Both share the board's view model, found by ActivityPage::Board, and stop binding
 * without it.
 */
#include "features/tasks/UIActivityShareHero.h"

#include "codec/Base64.h"
#include "config/ConfigManager.h"
#include "features/cards/SkillViews.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/graphics/Screen.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/ui/Image.h"
#include "session/model/Card.h"
#include "session/model/Me.h"
#include "session/model/Skill.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

constexpr auto SHARING = Protocol::OperateTypeEnum::ShareEvent;
constexpr int POINTS = 5;  // a condition
constexpr int PICTURE_WIDTH = 720, PICTURE_HEIGHT = 1280, PICTURE_QUALITY = 50;
// The time between two looks, the shortest wait before the picture is taken, and the longest.
constexpr float LOOK_SECONDS = 0.1f, LEAST_SECONDS = 0.3f, MOST_SECONDS = 5;

}  // namespace

// --- The event

void UIActivityShareHeroComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    m_hero.Describe(d);
    VELMOR_LINKS(d, textButtonText, textRules, timerEvent, cardModel);
    VELMOR_HANDLERS(d, OnConfirmClick);
}

void UIActivityShareHeroComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    // A state to start from until the answer comes, so that nothing of an earlier binding is left.
    canPick = false;
    m_hero.Show(nullptr);
    LabelTextX::SetTextValue(textRules, "");
    LabelTextX::SetLanguageText(textButtonText, LanguageManager::BUTTON_COLLECT);
    timerEvent->SetText(LanguageManager::GetText("UI_ACTIVITY_LABEL_EVENT_UNLIMITED_TIME"));
    // The board executes NetRespCmd once the reward is collected, or turns out to have been
    // collected before; either way the popup is done.
    Board()
        ->NetRespCmd.Subscribe([this] { Board()->CloseCmd.Execute(DialogResult::OK); })
        .EndWith(Bindings());
    Look(*Board(), Network::NetActivityInfo(SHARING),
         [self = Ref<UIActivityShareHeroComponent>(this)](const auto& reply) {
             // The page may be gone by the time the answer comes, hence the check of self. Without
             // items there is no event to show, and the page stays as cleared above.
             if (!self || reply.Items.empty()) return;
             const auto& event = reply.Items.front();
             // The board sends this id with the pick, so it has to be there before canPick lets
             // the button collect.
             self->Board()->TaskItemId = event.Id;
             self->GetActivityInfo(ConfigManager::Instance().FindActivityTemplate(event.Id));
             // With a finish value of 3, a current value of 3 or 4 allows collecting; with 2 the
             // button leads to drawing cards.
             self->canPick = event.CurrentValue >= event.FinishValue;
             LabelTextX::SetLanguageText(self->textButtonText, self->canPick ? LanguageManager::BUTTON_COLLECT
                                                                             : LanguageManager::BUTTON_GO);
         });
}

void UIActivityShareHeroComponent::GetActivityInfo(const Template::ActivityTemplate* row) {
    // The first reward's id is taken as a card's. Without a row, a reward or a card, the sign and
    // the model are cleared and the rules stay empty, as Bind left them.
    const std::shared_ptr<Card> hero =
        row && !row->Rewards.empty() ? Card::CreateFromTemplate(row->Rewards.front().Id) : nullptr;
    m_hero.Show(hero.get());
    cardModel->SetData(hero);
    if (!hero) return;
    // A row without a condition gets the plain rules, with 0 as their number.
    const bool countsPoints = row->FinishCondition && row->FinishCondition->Type == POINTS;
    LabelTextX::SetTextKey(
        textRules,
        countsPoints ? "UI_ACTIVITY_LABEL_EVENT_SHARE_RULES_POINT" : "UI_ACTIVITY_LABEL_EVENT_SHARE_RULES",
        row->FinishCondition ? row->FinishCondition->Param : 0, hero->Name());
}

void UIActivityShareHeroComponent::OnConfirmClick() {
    // Doesn't close the page itself: that follows through NetRespCmd when the server has answered.
    if (canPick) return Board()->PickCmd.Execute(SHARING);
    OpenScreen("UIDrawCard");
    OnCloseClick();
}

// --- The picture

void UIActivityShareHeroCaptureComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    m_hero.Describe(d);
    VELMOR_LINKS(d, card, textProfession, textPlayerName, textPlayerId, imgFaction, imgProfession,
                 imgHeroModel, imgQrCode, cardModel, avatarComponent);
    d.Field("skillItemViewList", skillItemViewList).Field("sptQrCodes", sptQrCodes);
    VELMOR_HANDLERS(d, CaptureByUI);
}

void UIActivityShareHeroCaptureComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    // Hidden until SetHeroInfo has a hero to put there, so that no leftover image gets into the
    // picture.
    SetShown(imgHeroModel, false);
    // The second code of the list is used; with fewer than two, the image stays as the template
    // has it.
    if (sptQrCodes.size() > 1) imgQrCode->Show(sptQrCodes[1]);
    // Has to precede OnAutoClose, whose looks judge the loads started here and the card put on the
    // board.
    SetHeroInfo();
    OnAutoClose();
}

void UIActivityShareHeroCaptureComponent::SetHeroInfo() {
    const Me& me = *Me::Instance();
    avatarComponent->SetHead(me.HeadIconId);
    LabelTextX::SetPlayerText(textPlayerName, me.RoleName);
    LabelTextX::SetNumber(textPlayerId, me.PlayerInfo->SerialNumber);

    const std::shared_ptr<Card> hero = Card::CreateFromTemplate(Board()->ShareHeroId);
    m_hero.Show(hero.get());
    Board()->ReactivePropertyCard.SetAndNotify(hero);  // his model follows
    SetShown(imgFaction, hero != nullptr);
    SetShown(imgProfession, hero != nullptr);
    LabelTextX::SetTextValue(textProfession, "");
    BindSkills(hero ? hero->Template() : nullptr);
    if (!hero) return;
    ShowSprite(imgFaction, "small_faction", Format("zhenying_book_{0}", hero->Template()->Elemental));
    ShowSprite(imgProfession, "card_detail_atlas", Format("zhiye_A_{0}", hero->Template()->Profession));
    if (const auto* const profession = ConfigManager::Instance().FindProfessionTemplate(hero->Profession()))
        LabelTextX::SetLanguageText(textProfession, profession->NameText);
    SetShown(imgHeroModel, true);
    // An image that the board already holds spares the loading. Otherwise the file is named after
    // the hero: id 1201 gives share_1201.png.
    if (Board()->ShareHeroImage) {
        imgHeroModel->SetSprite(Board()->ShareHeroImage);
    } else {
        ShowTexture(imgHeroModel, Format("UI/Thumbs/ShareHeroes/share_{0}.png", Board()->ShareHeroId));
    }
}

// At their best. The attack, which comes first, isn't among them.
void UIActivityShareHeroCaptureComponent::BindSkills(const Template::HeroTemplateX* hero) {
    for (size_t i = 0; i < skillItemViewList.size(); ++i) {
        SkillItemView& place = *skillItemViewList[i];
        // Place i takes skill i + 1. A hero with four skills fills places 0 to 2 with skills 1 to
        // 3; at place 3, 4 >= 4 holds and the place is emptied.
        if (!hero || i + 1 >= hero->Skills.size()) {
            place.SetData(nullptr);
            continue;
        }
        const int id = hero->Skills[i + 1].SkillId;
        const auto skill =
            std::make_shared<Skill>(id, ConfigManager::Instance().FindSKillMaxLevel(id), false);
        if (skill->Template() && !skill->Template()->Icon.empty()) place.SetData(skill, nullptr, true);
    }
}

// Everything that loads is there, or has failed.
bool UIActivityShareHeroCaptureComponent::IsComplete() const {
    // Without a card there is no model to wait for. A model that doesn't come keeps this false,
    // and then MOST_SECONDS ends the wait.
    const bool isModelThere = !Board()->ReactivePropertyCard.Value() || cardModel->Model();
    return isModelThere && !imgHeroModel->IsLoading() && !imgQrCode->IsLoading();
}

// Looks every 0.1 seconds. The first two looks fall short of LEAST_SECONDS and return even when
// everything is loaded. From then on the picture is taken as soon as IsComplete holds, and after
// about five seconds with whatever is there.
void UIActivityShareHeroCaptureComponent::OnAutoClose() {
    m_waited = 0;
    m_wait = Every(this, LOOK_SECONDS, [this] {
        m_waited += LOOK_SECONDS;
        if (m_waited < LEAST_SECONDS || (!IsComplete() && m_waited < MOST_SECONDS)) return;
        // Ended first, so that no further look can take a second picture.
        m_wait.End();
        CaptureScreenByCam();
    });
    m_wait.EndWith(Bindings());
}

void UIActivityShareHeroCaptureComponent::CaptureScreenByCam() {
    // The card has to be on the screen while it is read, so the page closes only afterwards. An
    // empty bitmap goes on unscaled, for Share to report.
    const platform::Bitmap screen = platform::ReadScreen(card->Rect()->ScreenRect());
    Share(screen.IsEmpty() ? screen : screen.Resized(PICTURE_WIDTH, PICTURE_HEIGHT));
    OnCloseClick();
}
void UIActivityShareHeroCaptureComponent::CaptureByUI() {
    // Put off by one frame and tied to the bindings, so it doesn't outlive them.
    AfterFrames(this, 1, [this] {
        Share(platform::ReadScreen(Object()->Rect()->ScreenRect()));
        OnCloseClick();
    }).EndWith(Bindings());
}

// An empty picture or an SdkError ends in a prompt, and the callers close the page all the same.
// Other exceptions go on to the caller.
void UIActivityShareHeroCaptureComponent::Share(const platform::Bitmap& picture) const {
    if (picture.IsEmpty()) return ShowPrompt(LanguageManager::MSG_ERROR);
    try {
        InterfaceSDK::ShareTo(Codec::ToBase64(platform::EncodeJpeg(picture, PICTURE_QUALITY)),
                              Board()->SharePlatform);
    } catch (const platform::SdkError&) {
        ShowPrompt(LanguageManager::MSG_ERROR);
    }
}

}  // namespace VelmorGames
