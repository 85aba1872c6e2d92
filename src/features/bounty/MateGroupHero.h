#pragma once

#include <functional>
#include <memory>
#include <string>

#include "features/bounty/BountyRules.h"
#include "session/model/MateGroupInfo.h"
#include "ui/core/UIMessageBoxController.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UICardIconComponent;

// A hero of a bond: in a seat, or among those who could take it.
class UIMateGroupHeroItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIMateGroupHeroItemViewModel);
    enum class TypeEnum { Slot = 0, List = 1 };

    UIMateGroupHeroItemViewModel() = default;
    // Whoever sits there, or without anybody whom the seat is for.
    UIMateGroupHeroItemViewModel(int groupId, const MateGroupItemHeroSlot& slot);
    // Who could take it. Whoever has it is marked.
    UIMateGroupHeroItemViewModel(std::shared_ptr<VelmorGames::Card> card, int groupId,
                                 const MateGroupItemHeroSlot& slot);

    int HeroId() const { return Slot.HeroId; }
    bool IsMine() const { return Card && !IsFriendsHero(*Card); }

    TypeEnum Type = TypeEnum::Slot;
    std::shared_ptr<VelmorGames::Card> Card;  // null for a hero that the tables don't have
    int GroupId = 0;
    MateGroupItemHeroSlot Slot;
    // To whom the hero belongs.
    std::string PlayerName;
    Protocol::GenderEnum Gender = Protocol::GenderEnum::Other;

    Command<UIMateGroupHeroItemViewModel*> SlotCmd;
    Property<bool> IsSelectedProperty;
};

class UIMateGroupHeroItemView : public SampleView<UIMateGroupHeroItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIMateGroupHeroItemView);
    std::function<void(UIMateGroupHeroItemViewModel&)> OnItemClicked;  // of one in a list

    void OnPointerClick(const PointerEvent& event) override;
    void Refresh() override;
    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    void Bind() override;

private:
    void OnClick();
    void ShowOwner();

    Link<UICardIconComponent> iconCardComponent;
    Link<SceneObject> objHotPoint;  // optional, as is what tells of the owner
    Link<platform::Label> textPlayerName;
    Link<platform::Image> imgGender;
};

}  // namespace VelmorGames
