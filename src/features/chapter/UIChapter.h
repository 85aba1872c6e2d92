#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "features/chapter/ChapterRewards.h"
#include "features/chapter/ChapterTable.h"
#include "features/chapter/MissionIdView.h"
#include "platform/input/Pointer.h"
#include "platform/ui/Image.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"

namespace VelmorGames {

// The map of one chapter. Without a chapter it shows the one that the player has reached.
class UIChapterViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIChapterViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    int ChapterId = 0;
    int NextId = 0;                          // a stage whose popup opens by itself
    int PieceAt = 0;                         // the stage where the player's piece stood last
    Command<int> PickChapterRewardCmd;       // with the chest's place
    Property<int> RefreshRewardProperty;     // the chest that was opened last
    Property<int> ToDuplicateOrderPerproty;  // 1 scrolls to the top, 2 to the bottom

    void Read(ISerializerStream& stream) override;
    void Write(ISerializerStream& stream) const override;
};

class UIChapterController : public UIScreenControllerOf<UIChapterViewModel> {
    VELMOR_CLASS(UIChapterController);

    // For guides.
    void CenterToDuplicateOrder(int order);
    Vec3 GetDuplicateWorldPosition(int duplicateId) const;  // zero for a stage that isn't there

    void Wire(UIChapterViewModel& model) override;
    void SetData(ViewModel* viewModel) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;

private:
    void OnPickChapterReward(int index);
};

// The stages lie along a lane that winds upwards. The light ends where the player has got to.
class UIChapterView : public UIScreenView<UIChapterViewModel>, public platform::IPointerClick {
    VELMOR_CLASS(UIChapterView);
    using Stage = Template::DuplicateTemplateX;

    void MissionOnClick(const Stage& stage);
    // The stage that was tapped last, with the smaller lineup of the arena's places.
    void OpenFarmationView(bool isAutoFight);
    MissionIdView* FindMission(int duplicateId) const;
    void Refresh() override;
    void OnLateUpdate() override;
    void OnPointerClick(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void LayMap(const Template::ChapterTemplateX& chapter);
    void CoverScreen();
    int FurthestStage() const;  // its place on the map
    void PlacePiece();
    void DoRollScroll(int order);
    template <class Lineup>
    static void OpenLineupView(const Stage& stage, bool isAutoFight);

    Link<platform::Label> textChapterName;
    Link<UIScrollRect> scrollRect;
    Link<SceneObject> land, lanes, piece, tile;
    Link<ChapterTable> table;
    Link<platform::Image> lane, imgPiece;
    Link<MissionIdView> mission;
    Link<UIChapterRewardBarComponent> rewardBar;
    RowList<platform::Image> m_lanes;
    RowList<MissionIdView> m_missions;
    int m_laidChapter = 0;
    bool m_isCovered = false;                    // by the loading view: what happens on the map waits
    float m_mapHeight = 0;                       // which its stages need
    const Stage* m_duplicateTemplate = nullptr;  // tapped last
};

}  // namespace VelmorGames
