#pragma once

#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "ui/widgets/CardKinds.h"

// Small parts of a view, each with one picture that follows from the view's model.
namespace VelmorGames {

std::span<const platform::EnumName<CardProfession>> EnumNames(CardProfession);
std::span<const platform::EnumName<CardElemental>> EnumNames(CardElemental);

// Pictures by profession or faction, as the template lists them. Without a picture for the value the
// component's object is hidden.
template <class Kind>
class UICardSignComponent : public ViewComponent {
public:
    struct SpriteInfo {
        Kind elemental{};
        std::string sprite;  // a content address
        void Describe(Description& d) { d.Field("elemental", elemental).Field("sprite", sprite); }
    };
    void Describe(Description& d) override { d.Field("sprites", sprites).Link("m_component", m_component); }

protected:
    void Show(Kind kind);

private:
    std::vector<SpriteInfo> sprites;
    Link<platform::Image> m_component;
};

class UICardProfessionComponent : public UICardSignComponent<CardProfession> {
    VELMOR_CLASS(UICardProfessionComponent);
    void SetCardProfession(CardProfession profession) { Show(profession); }
    void Bind(IViewBase& view) override;
};
class UICardCampComponent : public UICardSignComponent<CardElemental> {
    VELMOR_CLASS(UICardCampComponent);
    void SetElemental(CardElemental elemental) { Show(elemental); }
    void Bind(IViewBase& view) override;
};

// A sprite of "CardAtlas" by the name that derived ones give. An empty name leaves the picture as it is.
class UIItemTinyComponent : public ViewComponent {
    VELMOR_CLASS(UIItemTinyComponent);

    virtual std::string GetSpriteName(const ViewModel& /*viewModel*/) const { return ""; }
    void Bind(IViewBase& view) override;
    void Describe(Description& d) override {
        d.Field("atlasName", atlasName).Link("m_component", m_component, Optional);
    }

private:
    std::string atlasName;  // not used
    Link<platform::Image> m_component;
};
class UIItemQualityComponent : public UIItemTinyComponent {
    VELMOR_CLASS(UIItemQualityComponent);
    std::string GetSpriteName(const ViewModel& viewModel) const override;
};
class UIItemProfessionComponent : public UIItemTinyComponent {
    VELMOR_CLASS(UIItemProfessionComponent);
    std::string GetSpriteName(const ViewModel& viewModel) const override;
};
class UIItemFactionComponent : public UIItemTinyComponent {
    VELMOR_CLASS(UIItemFactionComponent);
    std::string GetSpriteName(const ViewModel& viewModel) const override;
    void Describe(Description& d) override {
        UIItemTinyComponent::Describe(d);
        d.Field("jointName", jointName);
    }

private:
    std::string jointName;  // which set of signs: "_book"
};

}  // namespace VelmorGames
