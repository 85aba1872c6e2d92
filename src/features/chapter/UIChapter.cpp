#include "features/chapter/UIChapter.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "config/ConfigManager.h"
#include "features/chapter/UIPopupMissionInfos.h"
#include "features/lineup/UILineupViewModel.h"
#include "framework/mvvm/JsonStream.h"
#include "framework/services/LanguageManager.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip CHEST_REFUSED[] = {
    {0, 101000129}, {2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}, {4, "UI_MSG_NO_COMPLETE"}};
constexpr int RAID = static_cast<int>(MissionTypeEnum::Pounce);

// --- How a map is laid out, from its lower edge up, in cells of one size
constexpr float CELL = 180;
constexpr int COLUMNS = 6;
constexpr int STAGES_IN_ROW = 3;
constexpr float ROOM_BELOW = 260, ROOM_ABOVE = 420;

constexpr float HOP_DELAY = 0.7f, HOP_SECONDS = 0.5f, HOP_HEIGHT = 130;

// The chapters' cloths, each with its second cell.
struct Cloth {
    uint32_t m_light, m_dark;
};
constexpr std::array<Cloth, 6> CLOTHS{{{0x32768A, 0x2B6A7E},
                                       {0x4C7D57, 0x43704D},
                                       {0x7A66A4, 0x6C5A94},
                                       {0x8A4A64, 0x7B4058},
                                       {0x5F7285, 0x536577},
                                       {0x4A5E9C, 0x40538C}}};

// To the right, up, to the left, up.
Vec2 PlaceOf(int index) {
    const int row = index / STAGES_IN_ROW, step = index % STAGES_IN_ROW;
    const int column = row % 2 == 0 ? step : STAGES_IN_ROW - 1 - step;
    return {(static_cast<float>(column) - 1) * 2 * CELL, ROOM_BELOW + static_cast<float>(row) * 2 * CELL};
}

}  // namespace

// --- View model

void UIChapterViewModel::Read(ISerializerStream& stream) {
    UIScreenViewModel::Read(stream);
    ChapterId = stream.DeserializeInt("ChapterId");
    PieceAt = stream.DeserializeInt("PieceAt");
}
void UIChapterViewModel::Write(ISerializerStream& stream) const {
    UIScreenViewModel::Write(stream);
    stream.SerializeInt("ChapterId", ChapterId);
    stream.SerializeInt("PieceAt", PieceAt);
}

// --- Controller

void UIChapterController::Wire(UIChapterViewModel& model) {
    model.NextId = std::exchange(Me::Instance()->PVE.NextDuplicateId, 0);
    model.PickChapterRewardCmd.Subscribe([this](int index) { OnPickChapterReward(index); }).EndWith(model.Bindings());
    // A chest whose answer was lost is open by then.
    WhenReconnected(model, [&model] { model.SetDirty(); });
}
void UIChapterController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    UIChapterViewModel& model = *Model();
    // The next stage may lie in the next chapter.
    if (const auto* const next = ConfigManager::Instance().FindDuplicateTemplate(model.NextId)) model.ChapterId = next->Chapter;
    if (!model.ChapterId) model.ChapterId = Me::Instance()->GetCurrentChapterId();
    model.SetDirty();
}
void UIChapterController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenController::OnGetToForeground(viewModel);
    if (viewModel) viewModel->SetDirty();
}

void UIChapterController::CenterToDuplicateOrder(int order) {
    if (const auto model = Model()) model->ToDuplicateOrderPerproty.Set(order);
}
Vec3 UIChapterController::GetDuplicateWorldPosition(int duplicateId) const {
    const auto* const view = dynamic_cast<const UIChapterView*>(GetBindView());
    const MissionIdView* const mission = view ? view->FindMission(duplicateId) : nullptr;
    return mission ? mission->Object()->ToWorld({}) : Vec3{};
}

void UIChapterController::OnPickChapterReward(int index) {
    const int chapterId = Model()->ChapterId;
    Ask(Network::NetChapterReward(chapterId, index), CHEST_REFUSED, [this, index](const auto& reply) {
        if (const auto model = Model()) {
            model->RefreshRewardProperty.Set(index);
            model->SetDirty();
        }
        if (!reply.Changes.empty()) ShowPopupBonus(Item::CreateAll(reply.Changes));
    });
}

// --- View

void UIChapterView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Link("textChapterName", textChapterName)
        .Link("scrollRect", scrollRect)
        .Link("land", land)
        .Link("fields", fields)
        .Link("lanes", lanes)
        .Link("piece", piece)
        .Link("tile", tile)
        .Link("imgPiece", imgPiece)
        .Template("cell", cell)
        .Template("lane", lane)
        .Template("mission", mission)
        .Link("rewardBar", rewardBar);
}

void UIChapterView::Bind() {
    UIScreenView::Bind();
    m_laidChapter = 0;
    rewardBar->OnPick = [this](int index) { Model()->PickChapterRewardCmd.Execute(index); };
    Model()->ToDuplicateOrderPerproty.Subscribe([this](int order) { DoRollScroll(order); }).EndWith(Bindings());
}

void UIChapterView::Refresh() {
    UIScreenView::Refresh();
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(Model()->ChapterId);
    if (!chapter) return;
    if (m_laidChapter != chapter->ID) {
        LayMap(*chapter);
        rewardBar->SetChapter(chapter->ID);
    }
    for (MissionIdView* const view : m_missions.Views()) view->UpdateMyself();
    rewardBar->UpdateData();
    PlacePiece();
}

void UIChapterView::LayMap(const Template::ChapterTemplateX& chapter) {
    m_laidChapter = chapter.ID;
    LabelTextX::SetTextValue(textChapterName, LanguageManager::GetText(chapter.ChapterNameText));

    std::vector<const Stage*> stages;
    for (const auto& [id, stage] : chapter.dictMission) {
        if (stage->Type != RAID) stages.push_back(stage);
    }
    const int count = static_cast<int>(stages.size());
    // A short one still covers the screen.
    const float height = std::max(PlaceOf(std::max(count - 1, 0)).y + ROOM_ABOVE, scrollRect->Object()->Rect()->Size().y);
    land->Rect()->SetSize({land->Rect()->Size().x, height});

    const Cloth cloth = CLOTHS[static_cast<size_t>(chapter.ID) % CLOTHS.size()];
    std::vector<int> cells(static_cast<size_t>(std::ceil(height / CELL)) * COLUMNS);
    for (size_t i = 0; i < cells.size(); ++i) cells[i] = static_cast<int>(i);
    m_cells.Fill(cell.Get(), fields.Get(), cells, [cloth](platform::Image& image, int i) {
        const int column = i % COLUMNS, row = i / COLUMNS;
        image.SetColour(Colour::Hex((column + row) % 2 ? cloth.m_dark : cloth.m_light));
        image.Object()->Rect()->SetAnchoredPosition(
            {(static_cast<float>(column) - (COLUMNS - 1) / 2.0f) * CELL, (static_cast<float>(row) + 0.5f) * CELL});
    });

    m_missions.Fill(mission.Get(), land.Get(), stages, [this](MissionIdView& view, const Stage* stage) {
        view.SetData(*stage, [this](const Stage& clicked) { MissionOnClick(clicked); });
    });
    const std::vector<MissionIdView*> missions = m_missions.Views();
    for (int i = 0; i < count; ++i) missions[static_cast<size_t>(i)]->Object()->Rect()->SetAnchoredPosition(PlaceOf(i));

    std::vector<int> ways;
    for (int i = 1; i < count; ++i) ways.push_back(i);
    m_lanes.Fill(lane.Get(), lanes.Get(), ways, [&missions](platform::Image& image, int i) {
        const Vec2 from = PlaceOf(i - 1), to = PlaceOf(i);
        UiRect* const rect = image.Object()->Rect();
        const Vec2 way{std::abs(to.x - from.x), std::abs(to.y - from.y)};
        const float width = rect->Size().y;
        rect->SetSize({way.x + width, way.y + width});
        rect->SetAnchoredPosition((from + to) / 2);
        missions[static_cast<size_t>(i)]->SetLane(&image);
    });
    piece->MoveLast();
}

// The player's piece stands at the furthest stage. From the last one it hops there, once the map can be seen.
void UIChapterView::PlacePiece() {
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(Model()->ChapterId);
    const PVELevel* const level = chapter ? chapter->GetLastOpenLevel() : nullptr;
    MissionIdView* const current = level ? FindMission(level->DuplicateId) : nullptr;
    piece->SetActive(current != nullptr);
    if (!current) return;
    ShowTexture(imgPiece, Me::Instance()->HeadIcon());
    const int lastId = std::exchange(Model()->PieceAt, level->DuplicateId);
    if (lastId == level->DuplicateId && piece->Rect()->AnchoredPosition() != Vec2{}) return;  // there, or on its way
    const auto placeOf = [](const MissionIdView& mission) { return mission.Object()->Rect()->AnchoredPosition(); };
    const MissionIdView* const last = FindMission(lastId);
    piece->Rect()->SetAnchoredPosition(placeOf(last ? *last : *current));
    if (!last || last == current) return;
    Tween::To(piece.Get(), TweenProperty::Position, placeOf(*current), HOP_SECONDS).SetEase(Ease::InOutSine).SetDelay(HOP_DELAY);
    const Vec2 ground = tile->Rect()->AnchoredPosition();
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
    constexpr size_t STAGES_IN_SIGHT = 4;
    UIChapterViewModel& model = *Model();
    const std::vector<MissionIdView*> missions = m_missions.Views();
    size_t last = 0;
    for (size_t i = 0; i < missions.size(); ++i) {
        if (ProgressOf(*missions[i]->GetStage()).state != Stage::State::kLock) last = i;
    }
    if (model.ToDuplicateOrderPerproty.Value() > 0) {
        DoRollScroll(model.ToDuplicateOrderPerproty.Value());
    } else if (last >= STAGES_IN_SIGHT) {
        scrollRect->CenterOnChild(missions[last]->Object());
    }
    if (const auto* const next = ConfigManager::Instance().FindDuplicateTemplateXById(std::exchange(model.NextId, 0)))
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
    AskPopup<UIPopupMissionInfosViewModel>([&stage](UIPopupMissionInfosViewModel& popup) {
        popup.duplicateTemplateX = &stage;
        popup.action = [&stage](bool isAutoFight) { OpenLineupView(stage, isAutoFight); };
    });
}

void UIChapterView::OpenLineupView(const Stage& stage, bool isAutoFight) {
    enum ChapterType { SUPPLIES = 3, PLACEMENT = 4 };
    Me::Instance()->PVE.CurrentDuplicateId = stage.ID;
    const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(stage.Chapter);
    const int type = chapter ? chapter->Type : 0;
    OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
        lineup.IsAutoFight = isAutoFight;
        lineup.BattleMode = type == SUPPLIES    ? BattleMode::PVEResource
                            : type == PLACEMENT ? BattleMode::PVPNormal
                                                : BattleMode::PVENormal;
    });
}

}  // namespace VelmorGames
