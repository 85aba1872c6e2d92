#pragma once

#include <string>

#include "platform/math/Colour.h"
#include "session/model/CardProperty.h"

// Quality, faction and profession: the numbers of tables and protocol, and what each looks like.
namespace VelmorGames {

// A set of bits: bit n stands for the faction n of the hero table.
enum class CardElemental { Neutral = 0, YiNeng = 2, ShengWu = 4, JiXie = 8, XinShen = 16, JiuShen = 32 };

enum class CardProfession {
    Monster = 0,
    Tank = 1,
    JinWei = 2,
    HuoLi = 3,
    JuJi = 4,
    ZhiYuan = 5,
    JianDao = 6,
    ShuFaShi = 31,
    HengFaShi = 32,
    ShuJuJi = 41,
    HengJuJi = 42,
};

// What view models tell of the thing that they show, for filters and marks.
class IItemQualityModel {
public:
    virtual ~IItemQualityModel() = default;
    virtual CardQuality GetItemQuality() const = 0;
};
class IItemProfessionalModel {
public:
    virtual ~IItemProfessionalModel() = default;
    virtual CardProfession GetProfession() const = 0;
};
class IItemElementalModel {
public:
    virtual ~IItemElementalModel() = default;
    virtual CardElemental GetItemElemental() const = 0;
};

// How a quality of heroes, equipment or items shows. Sprites are those of the atlases.
struct QualityLook {
    CardQuality m_quality;
    bool m_isAdvanced;
    const char* m_background;   // behind heroes, of "CardAtlas"; "" for White, which has none
    const char* m_frame;        // around equipment and items, of "ItemFrameAtlas"
    platform::Colour m_colour;  // for names and lines
};
// Of a quality beyond the known ones that of the nearest.
const QualityLook& LookOf(int quality);
inline const QualityLook& LookOf(CardQuality quality) {
    return LookOf(static_cast<int>(quality));
}
// Around items of the bag, whose class may be 0.
const char* ItemFrameOf(int itemClass);

// Signs of a hero's row in the tables: "zhiye_3" of "small_profession" and "zhenying_2" of "small_faction".
std::string ProfessionSprite(int profession);
std::string FactionSprite(int elemental);
// The faction's number in the hero table; 0 for none.
int FactionNumber(CardElemental elemental);

// Which heroes a list shows: by faction, profession or both; 0 lets all pass.
struct CardFilter {
    int m_faction = 0;
    int m_profession = 0;

    bool Matches(int faction, int profession) const;
    // Of a view model that tells neither, only an open filter lets it pass.
    template <class Model>
    bool Matches(const Model& model) const {
        const auto* const faction = dynamic_cast<const IItemElementalModel*>(&model);
        const auto* const profession = dynamic_cast<const IItemProfessionalModel*>(&model);
        return Matches(faction ? FactionNumber(faction->GetItemElemental()) : 0,
                       profession ? static_cast<int>(profession->GetProfession()) : 0);
    }
    bool operator==(const CardFilter&) const = default;
};

// Of the picture that names a quality, in the player's language.
std::string QualityImageKey(int quality);

}  // namespace VelmorGames
