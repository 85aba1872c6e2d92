#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "session/model/CardProperty.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
class LocalImage;
class UiRect;
}  // namespace platform

// What the screens about a hero are made of.
namespace VelmorGames {

class Card;

// Shows a panel that goes again with a tap.
void OpenPanel(SceneObject* panel);

// Who a hero is: name, element, quality and stars.
class TopQualityView : public Component {
    VELMOR_CLASS(TopQualityView);

    void SetData(const Card& card);
    void Describe(Description& d) override;

private:
    Link<platform::Label> textName, textFaction, textQuality, textLocal;
    Link<platform::Image> imgFaction, imgBottomBar, imgQuality;
    std::vector<Link<SceneObject>> stars;
};

// What a step costs of one currency.
struct MaterialCost {
    int64_t Needed = 0;
    int64_t Owned = 0;
};

class UICardMaterialView : public Component {
    VELMOR_CLASS(UICardMaterialView);

    void SetMaterialCountText(int64_t needed, int64_t owned) const;
    // The same, and hidden when nothing is needed.
    void Show(const MaterialCost& cost) const;
    void Describe(Description& d) override;

private:
    Link<platform::Label> textNeedCount, textCurCount;
};

// One property of a hero in the popup below.
class UICardAttrItemView : public Component {
    VELMOR_CLASS(UICardAttrItemView);

    void SetData(PropertyType type, const std::string& value) const;
    void Describe(Description& d) override;

private:
    Link<platform::Label> textAttr, textAttrName;
};

// All properties of a hero, over his screen.
class UICardAttrView : public Component {
    VELMOR_CLASS(UICardAttrView);

    // Those that the tables want to be shown, in their order.
    static std::vector<const Template::AttributeTemplate*> ShownAttributes();
    static std::string ValueOf(const Card& card, PropertyType type);

    void SetDataAndOpen(const Card& card, const std::vector<const Template::AttributeTemplate*>& attributes,
                        std::function<void()> closed = nullptr);
    void Open() { OpenPanel(Object()); }
    void Close();
    void Describe(Description& d) override;

private:
    Link<platform::UiRect> imgDi, imgNeiDi1, imgNeiDiRoot;
    Link<UICardAttrItemView> item;
    Link<platform::Label> textConstTitle;
    RowList<UICardAttrItemView> m_rows;
    std::function<void()> m_closed;
};

// The four numbers that levels raise, in the order in which screens show them.
inline constexpr PropertyType GROWING[] = {PropertyType::Hp, PropertyType::Attack, PropertyType::Defence,
                                           PropertyType::MagicDefence};
std::vector<int64_t> GrowingValues(const Card& card);

// What a hero has gained while he is being trained. Goes by itself.
class IntensifyAttrItemsView : public Component {
    VELMOR_CLASS(IntensifyAttrItemsView);

    static constexpr float SECONDS = 2;

    // Shows what has risen, in the order of GROWING.
    void SetData(const std::vector<int64_t>& current, const std::vector<int64_t>& previous);
    // The same for two states of a hero; this stays until it is closed.
    void SetData(const Card& current, const Card& previous);
    void Close() { Object()->SetActive(false); }
    void Describe(Description& d) override;

private:
    bool Show(const std::vector<int64_t>& current, const std::vector<int64_t>& previous);

    Link<platform::UiRect> imgDI;
    std::vector<Link<SceneObject>> objList;
    std::vector<Link<platform::Label>> textList;
    Subscription m_closing;
};

// What most screens about a hero show of him: signs, numbers and words.
struct CardNumbers {
    Link<platform::Label> textLevel, textPower, textHp, textAttack, textDefense, textSpecDefense;

    void Describe(Description& d);
    // Of the mind link, where that lends a level.
    void Show(const Card& card) const;
};
struct CardSigns {
    Link<platform::Label> textProfession, textFaction, textFeature;
    Link<platform::Image> imgProfession, imgRange, spriteQulityBg;
    Link<platform::LocalImage> qualityLocalImage;

    void Describe(Description& d);
    void Show(const Card& card) const;
};

}  // namespace VelmorGames
