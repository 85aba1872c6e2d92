/*
 * Shows one chapter as a scrolling map and leads from a tapped stage to its popup and on to the
 * lineup. The controller settles the model's ChapterId and takes over a waiting NextId. Refresh
 * then lays the map if the chapter has changed, and updates the stages, table, chests and the
 * player's piece. Chest taps run the other way, through PickChapterRewardCmd to the controller,
 * whose reply marks the model dirty. PieceAt is kept in the saved model, so the piece can hop from
 * its old stage when the map is shown again.
 */
#include "features/chapter/UIChapter.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/chapter/UIPopupMissionInfos.h"
#include "features/draws/UIGetBonus.h"
#include "features/lineup/UIFormation.h"
#include "framework/mvvm/JsonStream.h"
#include "framework/services/LanguageManager.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip CHEST_REFUSED[] = {
    {2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}, {4, "UI_MSG_NO_COMPLETE"}};

constexpr float ROOM_ABOVE = 420;  // the last stage

constexpr float HOP_DELAY = 0.7f, HOP_SECONDS = 0.5f, HOP_HEIGHT = 130;

// The chapters' cloths.
constexpr std::array<uint32_t, 6> CLOTHS{0x32768A, 0x4C7D57, 0x7A66A4, 0x8A4A64, 0x5F7285, 0x4A5E9C};

}  // namespace

// --- View model

void UIChapterViewModel::Read(ISerializerStream& stream) {
    UIScreenViewModel::Read(stream);
    ChapterId = stream.DeserializeInt("ChapterId");
    PieceAt = stream.DeserializeInt("PieceAt");
}
// NextId is left out: it is a request for one time, not a part of the screen's lasting state.
void UIChapterViewModel::Write(ISerializerStream& stream) const {
    UIScreenViewModel::Write(stream);
    stream.SerializeInt("ChapterId", ChapterId);
    stream.SerializeInt("PieceAt", PieceAt);
}

// --- Controller

void UIChapterController::Wire(UIChapterViewModel& model) {
    // Taken out of the player's data, not copied, so that the next map doesn't open the same stage
    // again.
    model.NextId = std::exchange(Me::Instance()->PVE.NextDuplicateId, 0);
    model.PickChapterRewardCmd.Subscribe([this](int index) { OnPickChapterReward(index); })
        .EndWith(model.Bindings());
    // A chest whose answer was lost is open by then.
    WhenReconnected(model, [&model] { model.SetDirty(); });
}
void UIChapterController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    UIChapterViewModel& model = *Model();
    // The next stage may lie in the next chapter.
    if (const auto* const next = ConfigManager::Instance().FindDuplicateTemplate(model.NextId))
        model.ChapterId = next->Chapter;
    // The chapter of NextId comes first, then one that the model already had; only at 0 does the
    // player's current chapter step in.
    if (!model.ChapterId) model.ChapterId = Me::Instance()->GetCurrentChapterId();
    model.SetDirty();
}
void UIChapterController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenController::OnGetToForeground(viewModel);
    if (viewModel) viewModel->SetDirty();
}

// The order goes through the model, so DoArrange still finds one that was given before the view
// was arranged.
void UIChapterController::CenterToDuplicateOrder(int order) {
    if (const auto model = Model()) model->ToDuplicateOrderPerproty.SetAndNotify(order);
}
Vec3 UIChapterController::GetDuplicateWorldPosition(int duplicateId) const {
    const auto* const view = dynamic_cast<const UIChapterView*>(GetBindView());
    const MissionIdView* const mission = view ? view->FindMission(duplicateId) : nullptr;
    return mission ? mission->Object()->ToWorld({}) : Vec3{};
}

void UIChapterController::OnPickChapterReward(int index) {
    const int chapterId = Model()->ChapterId;
    Ask(Network::NetChapterReward(chapterId, index), CHEST_REFUSED, [this, index](const auto& reply) {
        // The model is asked for again, since the screen may have closed by the time of the reply.
        // The bonus is shown even without it.
        if (const auto model = Model()) {
            model->RefreshRewardProperty.Set(index);
            model->SetDirty();
        }
        ShowBonus(Item::CreateAll(reply.Changes));
    });
}

// --- View

void UIChapterView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textChapterName, scrollRect, land, table, lanes, piece, tile, imgPiece, rewardBar);
    d.Template("lane", lane).Template("mission", mission);
    VELMOR_HANDLERS(d, OpenFarmationView);
}

void UIChapterView::Bind() {
    UIScreenView::Bind();
    // 0 matches no laid chapter, so the first Refresh after binding lays the map even if the
    // chapter is the same.
    m_laidChapter = 0;
    m_duplicateTemplate = nullptr;
    rewardBar->OnPick = [this](int index) { Model()->PickChapterRewardCmd.Execute(index); };
    Model()
        ->ToDuplicateOrderPerproty.Subscribe([this](int order) { DoRollScroll(order); })
        .EndWith(Bindings());
}

void UIChapterView::Refresh() {
    UIScreenView::Refresh();
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(Model()->ChapterId);
    if (!chapter) return;
    if (m_laidChapter != chapter->ID) {
        LayMap(*chapter);
        rewardBar->SetChapter(chapter->ID);
    }
    // Must be read before PlacePiece, which holds the hop back while the loading view is up.
    m_isCovered = UIViewManager::Instance()->IsLoading();
    const std::vector<MissionIdView*> missions = m_missions.Views();
    for (MissionIdView* const view : missions)
        view->UpdateMyself();
    table->Show({.stages = static_cast<int>(missions.size()),
                 .current = FurthestStage(),
                 .cloth = Colour::Hex(CLOTHS[static_cast<size_t>(chapter->ID) % CLOTHS.size()])});
    rewardBar->UpdateData();
    PlacePiece();
}

void UIChapterView::LayMap(const Template::ChapterTemplateX& chapter) {
    m_laidChapter = chapter.ID;
    LabelTextX::SetTextValue(textChapterName, LanguageManager::GetText(chapter.ChapterNameText));

    // Stages of type Pounce get no place. Places count only the stages kept here, and
    // FurthestStage returns an index into the same list.
    std::vector<const Stage*> stages;
    for (const auto& [id, stage] : chapter.dictMission) {
        if (stage->Type != MissionTypeEnum::Pounce) stages.push_back(stage);
    }
    const int count = static_cast<int>(stages.size());
    // An empty chapter is measured as if it had one stage, as max keeps the index from becoming
    // -1.
    m_mapHeight = ChapterTable::PlaceOf(std::max(count - 1, 0)).y + ROOM_ABOVE;
    CoverScreen();

    // Filled before the lanes, since each Way points at the view it leads to. The loop below
    // relies on view i standing for stages[i].
    m_missions.Fill(mission.Get(), land.Get(), stages, [this](MissionIdView& view, const Stage* stage) {
        view.SetData(*stage, [this](const Stage& clicked) { MissionOnClick(clicked); });
    });
    const std::vector<MissionIdView*> missions = m_missions.Views();
    struct Way {
        MissionIdView* m_to;
        Vec2 m_start, m_end;
    };
    std::vector<Way> ways;
    for (int i = 0; i < count; ++i) {
        MissionIdView* const view = missions[static_cast<size_t>(i)];
        const Vec2 place = ChapterTable::PlaceOf(i);
        view->Object()->Rect()->SetAnchoredPosition(place);
        if (i == 0) continue;
        // Across first, then on.
        const Vec2 last = ChapterTable::PlaceOf(i - 1), corner{place.x, last.y};
        // From (0, 100) to (200, 300) the corner is (200, 100): one leg across, one up. Stages in
        // the same row or column need a single leg.
        if (corner != last) ways.push_back({view, last, corner});
        if (corner != place) ways.push_back({view, corner, place});
    }
    const float width = lane->Object()->Rect()->Size().y;
    m_lanes.Fill(lane.Get(), lanes.Get(), ways, [width](platform::Image& image, const Way& way) {
        UiRect* const rect = image.Object()->Rect();
        // With a width of 40, the leg across in that example becomes 240 by 40 and lies at (100,
        // 100). The added width lets two legs overlap at their corner.
        rect->SetSize(
            {std::abs(way.m_end.x - way.m_start.x) + width, std::abs(way.m_end.y - way.m_start.y) + width});
        rect->SetAnchoredPosition((way.m_start + way.m_end) / 2);
        way.m_to->AddLane(&image);
    });
    piece->MoveLast();
}

void UIChapterView::OnLateUpdate() {
    UIScreenView::OnLateUpdate();
    CoverScreen();
    // The Refresh that follows finds the loading view gone and clears m_isCovered, so this stops
    // by itself and the waiting hop can start.
    if (m_isCovered && !UIViewManager::Instance()->IsLoading()) MarkStale();
}

// A short map, too, whatever shape the window gets.
void UIChapterView::CoverScreen() {
    const Vec2 size{land->Rect()->Size().x, std::max(m_mapHeight, scrollRect->Object()->Rect()->Size().y)};
    // Runs on each late update, so the size is set only when it differs.
    if (land->Rect()->Size() != size) land->Rect()->SetSize(size);
}

// Searches from the end for a stage that isn't locked. With stages 0 to 2 open out of five, rend()
// - last is 3, so the index is 2. An empty map and one with all stages locked give 0 as well.
int UIChapterView::FurthestStage() const {
    const std::vector<MissionIdView*> missions = m_missions.Views();
    const auto last = std::find_if(missions.rbegin(), missions.rend(), [](const MissionIdView* mission) {
        return ProgressOf(*mission->GetStage()).state != Stage::State::kLock;
    });
    return last == missions.rend() ? 0 : static_cast<int>(missions.rend() - last) - 1;
}

// The player's piece stands at the furthest stage. From the last one it hops there, once the map can be seen.
void UIChapterView::PlacePiece() {
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(Model()->ChapterId);
    const PVELevel* const level = chapter ? chapter->GetLastOpenLevel() : nullptr;
    MissionIdView* const current = level ? FindMission(level->DuplicateId) : nullptr;
    piece->SetActive(current != nullptr);
    if (!current) return;
    ShowTexture(imgPiece, Me::Instance()->HeadIcon());
    // The old stage is read before PieceAt moves on. While the map is covered PieceAt stays, so a
    // later Refresh still knows where the hop begins.
    const int lastId = Model()->PieceAt;
    if (!m_isCovered) Model()->PieceAt = level->DuplicateId;
    // Without this, a Refresh in mid-hop would put the piece back. A position of zero counts as
    // not placed yet.
    if (lastId == level->DuplicateId && piece->Rect()->AnchoredPosition() != Vec2{})
        return;  // there, or on its way
    const auto placeOf = [](const MissionIdView& mission) {
        return mission.Object()->Rect()->AnchoredPosition();
    };
    // If the old stage isn't on this map, the piece stands at the current one at once, without a
    // hop.
    const MissionIdView* const last = FindMission(lastId);
    piece->Rect()->SetAnchoredPosition(placeOf(last ? *last : *current));
    if (!last || last == current || m_isCovered) return;
    Tween::To(piece.Get(), TweenProperty::Position, placeOf(*current), HOP_SECONDS)
        .SetEase(Ease::InOutSine)
        .SetDelay(HOP_DELAY);
    const Vec2 ground = tile->Rect()->AnchoredPosition();
    // The tile rises by 130 in 0.25 s and sinks back in another 0.25 s, as long as the piece takes
    // to slide across.
    Tween::To(tile.Get(), TweenProperty::Position, ground + Vec2{0, HOP_HEIGHT}, HOP_SECONDS / 2)
        .SetEase(Ease::OutQuad)
        .SetDelay(HOP_DELAY)
        .SetLoops(2, platform::LoopKind::BackAndForth);
}

MissionIdView* UIChapterView::FindMission(int duplicateId) const {
    const std::vector<MissionIdView*> missions = m_missions.Views();
    const auto it = std::ranges::find(missions, duplicateId, &MissionIdView::DuplicateId);
    return it == missions.end() ? nullptr : *it;
}

void UIChapterView::DoArrange() {
    UIScreenView::DoArrange();
    constexpr int STAGES_IN_SIGHT = 4;
    UIChapterViewModel& model = *Model();
    const int last = FurthestStage();
    // A given order wins over centring. An index of 4 or more also means that the list has at
    // least five views, so the lookup below is within range.
    if (model.ToDuplicateOrderPerproty.Value() > 0) {
        DoRollScroll(model.ToDuplicateOrderPerproty.Value());
    } else if (last >= STAGES_IN_SIGHT) {
        scrollRect->CenterOnChild(m_missions.Views()[static_cast<size_t>(last)]->Object());
    }
    // Emptying NextId keeps a second arranging from opening the popup again.
    if (const auto* const next =
            ConfigManager::Instance().FindDuplicateTemplateXById(std::exchange(model.NextId, 0)))
        MissionOnClick(*next);
}

void UIChapterView::DoRollScroll(int order) {
    if (order != 1 && order != 2) return;
    scrollRect->SetVerticalPosition(order == 1 ? 1.0f : 0.0f);
}

void UIChapterView::OnPointerClick(const platform::PointerEvent& /*event*/) {
    rewardBar->ClosePopupRewards();
}

// --- The way on

void UIChapterView::MissionOnClick(const Stage& stage) {
    rewardBar->ClosePopupRewards();
    m_duplicateTemplate = &stage;
    // Both functions refer to the stage itself, so its template must stay loaded while the popup
    // is open. OpenLineupView is static, so the popup's action needs no pointer to this view.
    AskPopup<UIPopupMissionInfosViewModel>([&stage](UIPopupMissionInfosViewModel& popup) {
        popup.duplicateTemplateX = &stage;
        popup.action = [&stage](bool isAutoFight) { OpenLineupView<UILineupViewModel>(stage, isAutoFight); };
    });
}

void UIChapterView::OpenFarmationView(bool isAutoFight) {
    if (m_duplicateTemplate) OpenLineupView<UIFormationViewModel>(*m_duplicateTemplate, isAutoFight);
}

template <class Lineup>
void UIChapterView::OpenLineupView(const Stage& stage, bool isAutoFight) {
    // Set before the lineup opens, so that the screen can already find its stage there.
    Me::Instance()->PVE.CurrentDuplicateId = stage.ID;
    const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(stage.Chapter);
    // The chapter's type, not the stage's, picks the battle mode below.
    const int type = chapter ? chapter->Type : 0;
    OpenScreen<Lineup>([&](Lineup& lineup) {
        lineup.IsAutoFight = isAutoFight;
        lineup.BattleMode = type == ChapterType::Supplies      ? BattleMode::PVEResource
                            : type == ChapterType::ArenaLadder ? BattleMode::PVPNormal
                                                               : BattleMode::PVENormal;
    });
}

}  // namespace VelmorGames
