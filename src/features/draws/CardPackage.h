#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/mvvm/ViewModel.h"
#include "platform/rx/Property.h"
#include "protocol/draws_tasks.h"
#include "tables/items.h"

namespace VelmorGames {

// How far a call has come: what the bag on the table does, from the call to the end of the reveal.
enum class SummonStep {
    Failed = -1,  // nobody comes
    Opened = 0,   // the reveal is open and the server is being asked
    First = 1,    // the first tile comes out
    Next = 2,     // each tile after it
    Closed = 3,   // the reveal has gone
    Skipped = 4,  // the player has turned the rest at once
};

// What the player has when he calls.
struct CallPurse {
    int64_t m_items = 0;  // of those that pay for the package
    int64_t m_crystals = 0;
    bool m_isBagFull = false;  // no room for heroes
};

// A bag of heroes on offer: its row of the tables, its prices, and what its panel can be told. The draw
// screen makes one for each.
class UICardpackageViewModel : public ViewModel {
    VELMOR_CLASS(UICardpackageViewModel);
    using ViewModel::ViewModel;
    using LotteryType = Protocol::C2SHeroLotteryReq::LotteryType;

    struct CostItem {
        int ItemId = 0;  // of the bag; 0 for crystals
        int OnePrice = 0, TenPrice = 0;
        std::string CostAtlasName, CostSpriteName;

        int PriceOf(bool isTen) const { return isTen ? TenPrice : OnePrice; }
    };
    // What comes of a call. Where a Call or a Question follows, m_type is what the server is asked for.
    struct Answer {
        enum class Kind { Call, Question, NotEnough, BagFull };
        Kind m_kind;
        LotteryType m_type{};
    };

    Command<UICardpackageViewModel*> PointCmd;  // the player picks this one
    Command<UICardpackageViewModel*> OneDrawCmd, TenDrawCmd;
    Command<UICardpackageViewModel*> RefreshCmd;  // other professions, please
    Command<UICardpackageViewModel*> InfoCmd;
    Command<SummonStep> PlayAnimCmd;

    // Follows the row with the prices already there.
    Property<const Template::CardPackageTemplate*> PackageTemplateProperty;
    const Template::CardPackageTemplate* PackageTemplate() const { return PackageTemplateProperty.Value(); }
    void SetPackageTemplate(const Template::CardPackageTemplate* row);

    std::optional<CostItem> DrawItemCost;     // without it nobody can call
    std::optional<CostItem> DrawCrystalCost;  // where crystals may take the item's place

    static CallPurse Purse(const UICardpackageViewModel& package);  // of the player
    // The price that counts: crystals once the items fall short, where they are taken.
    const CostItem& CostOf(bool isTen, const CallPurse& purse) const;
    // Items never ask; of the calls for crystals only that of ten does.
    Answer AnswerTo(bool isTen, const CallPurse& purse) const;

private:
    void SetCostData(const Template::CardPackageTemplate& row);
};

}  // namespace VelmorGames
