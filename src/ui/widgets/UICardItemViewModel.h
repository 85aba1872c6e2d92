#pragma once

#include <memory>

#include "framework/mvvm/ViewModel.h"
#include "session/model/Card.h"
#include "ui/widgets/CardKinds.h"

namespace VelmorGames {

enum class CardLimitStatus {
    Normal = 0,
    DuplicateLimit = 1,
    BorrowMainLimit = 2,
    BorrowMazeLimit = 3,
    Other = 4
};
enum class CardStateEnum { None = 0, PerformingBountyTask = 1 };

// One hero in a list of heroes: the card, what filters ask, and the marks of its tile.
class UICardItemViewModel : public ViewModel,
                            public IItemProfessionalModel,
                            public IItemElementalModel,
                            public IItemQualityModel {
    VELMOR_CLASS(UICardItemViewModel);

    // `card` may be null.
    explicit UICardItemViewModel(std::shared_ptr<VelmorGames::Card> card = nullptr);
    UICardItemViewModel(MessageBroker& aggregator, std::shared_ptr<VelmorGames::Card> card);

    // Another card, or the same one after a change. Null keeps the numbers of the last one.
    void RefreshCard(std::shared_ptr<VelmorGames::Card> card);
    // Only its power.
    void Refresh();

    CardProfession GetProfession() const override { return static_cast<CardProfession>(Profession); }
    CardElemental GetItemElemental() const override;
    CardQuality GetItemQuality() const override { return static_cast<CardQuality>(Quality); }

    bool ShowNewNotice() const { return NewNoticeProperty.Value(); }
    void SetShowNewNotice(bool isNew) { NewNoticeProperty.Set(isNew); }

    Property<bool> IsLockProperty;   // can't be picked in this list
    Property<bool> IsLimitProperty;  // the same for good
    Property<bool> IsSelectedProperty;
    Property<bool> IsMaterialProperty;
    Property<bool> PlayEffectProperty;
    Property<bool> NewNoticeProperty;

    std::shared_ptr<VelmorGames::Card> Card;
    int TemplateID = 0;
    int CardLocalId = 0;
    int Faction = 0;  // numbers of the hero table
    int Profession = 0;
    bool isHaveCard = false;
    int Power = 0;
    int Quality = 0;
    int DefaultQuality = 0;
    CardLimitStatus LimitStatus = CardLimitStatus::Normal;
    bool IsGray = false;
    CardStateEnum ListState = CardStateEnum::None;
    bool IsSelected = false;
    bool NonuseSelectedProperty = false;  // the tile doesn't follow IsSelectedProperty
};

}  // namespace VelmorGames
