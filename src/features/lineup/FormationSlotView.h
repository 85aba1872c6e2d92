#pragma once

#include <functional>
#include <memory>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Card;

// One seat of a lineup, with the hero who sits there. A tap makes him stand up, where the screen lets him.
class FormationSlotView : public Component, public platform::IPointerClick {
    VELMOR_CLASS(FormationSlotView);

    using Action = std::function<void(FormationSlotView&)>;

    // Without an action the seat doesn't react.
    void Init(int index, Action action);
    void SetNoneState();
    // Null empties the seat. Somebody new arrives with an effect.
    void SetData(const std::shared_ptr<Card>& hero);
    int Index() const { return m_index; }
    const std::shared_ptr<Card>& GetCard() const { return card; }

    void OnPointerClick(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    void PlayArrival();

    Link<platform::Image> imgDi, imgProfession, rawImageRole;
    Link<SceneObject> objAdvanced, objAdd;
    Link<platform::Label> textLevel;
    std::shared_ptr<Card> card;
    Action m_action;
    int m_index = 0;
};

}  // namespace VelmorGames
