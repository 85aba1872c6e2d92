#pragma once

#include <functional>
#include <memory>

#include "ui/widgets/UICardItemViewModel.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// What the features of card growth know of a hero's better chances. They register themselves in the
// container: without them nobody is told of any.
class ICardAdvice {
public:
    virtual ~ICardAdvice() = default;
    virtual bool HasBetterEquip(const Card& card) const = 0;
    virtual bool CheckEnhanceable(const Artifact& artifact) const = 0;
};

// A hero's icon in lineups, lists, rewards and popups: smaller than the tile, without name.
class UICardIconComponent : public UIItemIconComponent, public IItemCell {
    VELMOR_CLASS(UICardIconComponent);

    std::function<void(UICardIconComponent&)> OnIconClicked;

    // The player's card of the model's id, or without one the model's own.
    void SetData(std::shared_ptr<UICardItemViewModel> cardVm);
    // Null clears the icon.
    void SetData(std::shared_ptr<Card> card);
    // The card as it is given, though the player's own of that id may have changed.
    void SetData(std::shared_ptr<Card> card, std::shared_ptr<UICardItemViewModel> cardVm);
    const std::shared_ptr<UICardItemViewModel>& GetCardModel() const { return m_cardModel; }
    // The drawn card, or else that of the model.
    std::shared_ptr<Card> GetData() const;
    void ShowItem(const std::shared_ptr<Item>& item) override;

    // The red dot says that the hero could wear something better.
    void CheckHotDot();
    void SetGray(bool isGray);

    void OnClick() override;
    void OnDataBind() override;
    void OnDataUnbind() override;
    void Describe(Description& d) override;

private:
    bool CouldWearBetter() const;

    // All optional.
    Link<platform::Image> imgProfession, imgFaction;
    Link<SceneObject> objFactionMask, objCardInfo;
    Link<platform::Label> textLevel, textName;
    Colour m_gray = Colour::Hex(0x9A958A);
    std::shared_ptr<UICardItemViewModel> m_cardModel;
    std::shared_ptr<Card> m_card;
};

}  // namespace VelmorGames
