/*
 * Draws one stage of the chapter map from its template and the player's progress, and passes
 * clicks on. SetData stores the stage and the click action, and UpdateMyself then reads the
 * progress afresh and sets the picture, name, lanes, stars and raid mark. It can be called again
 * whenever progress changes, and does nothing before a stage is set. An unlock effect that is due
 * is started at the end of such an update.
 */
#include "features/chapter/MissionIdView.h"

#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/AssetManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/OneShotEffect.h"
#include "ui/core/Tips.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr const char* ATLAS = "mission_atlas";
// Images in imgStarList below this index are stars; what follows them stands for the raid.
constexpr size_t STARS = 3;
constexpr float BOSS_NAME_HEIGHT = 104;
using StageState = Template::DuplicateTemplateX::State;

}  // namespace

void MissionIdView::Describe(Description& d) {
    VELMOR_LINKS(d, img, objIsCur);
    VELMOR_HANDLERS(d, OnClick);
    d.Link("textName", textName, Optional).Field("imgStarList", imgStarList);
}

// The ending tells locked from open, so a locked boss gives "jiedian_3_B". For an unknown kind the
// result is empty, and UpdateMyself then leaves the picture as it was.
std::string MissionIdView::SpriteOf(int type, bool isLocked) {
    const std::string end = isLocked ? "_B" : "_A";
    switch (type) {
        case MissionTypeEnum::Normal:
            return "jiedian_1" + end;
        case MissionTypeEnum::Boss:
            return "jiedian_3" + end;
        case MissionTypeEnum::Teach:
            return "jiedian_2" + end;
        case MissionTypeEnum::Resource:
            return "jiedian_ziyuan" + end;
        default:
            return "";
    }
}

void MissionIdView::SetData(const Stage& stage, std::function<void(const Stage&)> clicked) {
    // Only the address is kept, so the stage must outlive this view or its next SetData.
    m_stage = &stage;
    // Lanes belong to the previous stage. New ones are added after this call, and get their
    // pictures at the next UpdateMyself.
    m_lanes.clear();
    m_action = std::move(clicked);
    UpdateMyself();
}

void MissionIdView::UpdateMyself() {
    if (!m_stage) return;
    const Stage& stage = *m_stage;
    const StageProgress& progress = ProgressOf(stage);
    const bool isLocked = progress.state == StageState::kLock;
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(stage.Chapter);
    // A chapter without progress, or without an open level, simply has no next stage.
    const PVELevel* const last = chapter ? chapter->GetLastOpenLevel() : nullptr;
    const bool isNext = last && last->DuplicateId == stage.ID;
    objIsCur->SetActive(isNext);
    img->SetColour(isNext ? Colour::Hex(0xFFD470) : Colour());
    if (textName) {
        textName->SetText(std::string(stage.Tip));
        // A boss covers his whole place: his name stands above it.
        const bool isBoss = stage.Type == MissionTypeEnum::Boss;
        textName->Object()->Rect()->SetAnchoredPosition({0, isBoss ? BOSS_NAME_HEIGHT : 0});
        textName->SetColour(isBoss     ? Colour::Hex(0xFFF3DC)
                            : isLocked ? Colour::Hex(0x8FA5AA)
                                       : Colour::Hex(0x3A2B22));
    }
    if (const std::string sprite = SpriteOf(stage.Type, isLocked); !sprite.empty())
        ShowSprite(img, ATLAS, sprite);
    const bool isOpen = progress.state == StageState::kOpen || progress.state == StageState::kUnLock;
    for (const Ref<platform::Image>& piece : m_lanes) {
        // In a state that is neither open nor locked, a lane keeps the picture it has.
        if (piece && (isOpen || isLocked)) ShowSprite(piece.Get(), ATLAS, isOpen ? "luxian_1" : "luxian_2");
    }

    for (size_t i = 0; i < imgStarList.size(); ++i) {
        platform::Image* const star = imgStarList[i].Get();
        if (i < STARS) {
            // With 2 stars, indexes 0 and 1 get "star_A" and index 2 gets "star_B". A locked stage
            // hides all three.
            ShowSprite(star, ATLAS, static_cast<int>(i) < progress.star ? "star_A" : "star_B");
            SetShown(star, !isLocked);
            continue;
        }
        const Stage* const raid = stage.TuxiDuplicateTemplate;
        // The raid's mark needs all three stars, a raid template and the raids' function; hasRaid
        // also guards the use of the raid pointer below.
        const bool hasRaid = progress.star >= static_cast<int>(STARS) && raid &&
                             Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::Raid);
        SetShown(star, hasRaid);
        if (hasRaid) ShowSprite(star, ATLAS, ProgressOf(*raid).star > 0 ? "star_tuxi_A" : "star_tuxi_B");
    }
    // While something is loading the flag stays set, so a later update can still play the effect.
    if (progress.isNeedUnlockEffect && !UIViewManager::Instance()->IsLoading()) PlayUnlockEffect();
}

void MissionIdView::PlayUnlockEffect() {
    // Cleared before the load begins, so that updates in the meantime don't start a second effect.
    // If the load yields no object, nothing plays and it isn't tried again.
    ProgressOf(*m_stage).isNeedUnlockEffect = false;
    AssetManager::Instance()->InstantiateAsync(
        GameDefines::UI_EFFECT_UNLOCK_MISSION_PATH, Object(), [](bool, SceneObject* effect) {
            if (IOneShotEffect* const shown = effect ? effect->Get<IOneShotEffect>() : nullptr)
                shown->PlayOnce();
        });
}

void MissionIdView::OnClick() {
    if (!m_stage) return;
    // Reads the progress at the moment of the click, not what was last drawn.
    if (ProgressOf(*m_stage).state == StageState::kLock)
        return ShowPrompt(HintSign::Locked, "UI_CHAPTER_STAGE_LOCKED_HINT");
    if (m_action) m_action(*m_stage);
}

}  // namespace VelmorGames
