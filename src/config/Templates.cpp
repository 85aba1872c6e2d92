/*
 * Completes table records with what the tables don't hold ready: localised names, heroes built
 * from monsters, and shop offers put together from several tables. Both DelayInit methods read
 * from or write to the ConfigManager singleton, so the records they look up have to be there by
 * then. A shop's own price and contents are simply OfferAt for level 0, copied into the record.
 */
#include "config/Templates.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include "config/ConfigManager.h"

namespace VelmorGames::Template {
namespace {

// A binary price is off by a hair; a decimal one has 15 digits.
double ToDecimal(double price) {
    char digits[32];
    // Printing 15 digits drops the binary tail and strtod takes the nearest double again:
    // 0.30000000000000004 prints as 0.3 and comes back as 0.3. Both calls use the same locale, so
    // they agree on the decimal point.
    std::snprintf(digits, sizeof(digits), "%.15g", price);
    return std::strtod(digits, nullptr);
}

}  // namespace

std::string HeroTemplateX::Name() const {
    return ConfigManager::Instance().Host().GetText(NameText);
}

std::string HeroTemplateX::Description() const {
    return ConfigManager::Instance().Host().GetText(BriefText);
}

// Copies column by column, as the monster and hero records are separate types. A column added to
// both tables has to be added here too, or heroes made from monsters keep its default.
void MonsterTemplateX::DelayInit() {
    auto hero = std::make_unique<HeroTemplateX>();
    hero->Id = Id;
    hero->Aka = Aka;
    hero->NameText = NameText;
    hero->AI = AI;
    hero->Elemental = Elemental;
    hero->Type = Type;
    hero->MonsterClass = MonsterClass;
    hero->DefaultClass = DefaultClass;
    hero->Profession = Profession;
    hero->PositioningTexts = PositioningTexts;
    hero->IsExpose = IsExpose;
    hero->Move = Move;
    hero->BriefText = BriefText;
    hero->Layer = Layer;
    hero->Block = Block;
    hero->Cost = Cost;
    hero->EnergyIncrease = EnergyIncrease;
    hero->EnergyLimit = EnergyLimit;
    hero->BaseHP = BaseHP;
    hero->GrowthHP = GrowthHP;
    hero->BaseAttack = BaseAttack;
    hero->GrowthAttack = GrowthAttack;
    hero->BaseDefence = BaseDefence;
    hero->GrowthDefence = GrowthDefence;
    hero->BaseMagicDefence = BaseMagicDefence;
    hero->GrowthMagicDefence = GrowthMagicDefence;
    hero->Range = Range;
    hero->AttackRateDisplay = AttackRateDisplay;
    hero->AttackRate = AttackRate;
    hero->CriticalRate = CriticalRate;
    hero->CriticalDefence = CriticalDefence;
    hero->CriticalDamage = CriticalDamage;
    hero->Dodge = Dodge;
    hero->MagicDodge = MagicDodge;
    hero->Hit = Hit;
    hero->ReliveTime = ReliveTime;
    hero->MoveSpeed = MoveSpeed;
    hero->Icon = Icon;
    hero->AssetPath = AssetPath;
    hero->Script = Script;
    hero->ActorType = ActorType;
    // The brief is optional: without one the hero's stays unset too, and Make creates it only when
    // there is something to copy.
    if (MonsterBrief) {
        auto& brief = hero->MonsterBrief.Make();
        brief.HP = MonsterBrief->HP;
        brief.Attack = MonsterBrief->Attack;
        brief.Defence = MonsterBrief->Defence;
        brief.MagicDefence = MonsterBrief->MagicDefence;
    }
    for (const auto& skill : Skills)
        hero->Skills.push_back({.SkillId = skill.SkillId, .Level = skill.Level});
    // Ownership goes to the registry here; hero is null afterwards.
    ConfigManager::Instance().AddHeroTemplate(std::move(hero));
}

const DuplicateTemplateX* ChapterTemplateX::GetFirstDuplicateTemplateX() const {
    for (const auto& [id, stage] : dictMission) {
        if (stage->Order == 1) return stage;
    }
    return nullptr;
}

DuplicateTemplateX::DuplicateTemplateX(DuplicateTemplate&& record) : DuplicateTemplate(std::move(record)) {
    // Notes among the designers.
    Description = nullptr;
    RecommendHeroes = nullptr;
}

ShopOffer ShopTemplateX::OfferAt(int32_t level) const {
    const ConfigManager& config = ConfigManager::Instance();
    const RecordList<GoodsTemplate> rows = config.GetGoodsTemplates(Id);
    if (rows.empty()) return {};

    // The first row is the fallback when no level fits, as for level 0, where no row can be both
    // at least 1 and at most 0.
    const GoodsTemplate* row = rows.front();
    for (const GoodsTemplate* candidate : rows) {
        // The last fitting row wins, so rows in ascending order give the nearest level. With
        // levels 1, 10 and 20, a player of level 15 gets the row for 10.
        if (candidate->Level >= 1 && candidate->Level <= level) row = candidate;
    }
    ShopOffer offer;
    offer.Price = ToDecimal(row->Price);
    for (int32_t content : {row->Content1, row->Content2, row->Content3, row->Content4, row->Content5}) {
        // Zero is an empty column and is skipped, a negative number adds a null for the player's
        // choice, and a positive number without a record is dropped. Columns 0, -1 and a known
        // content thus give two entries, the first of them null.
        const GoodsContentTemplate* found = content > 0 ? config.FindContentTemplate(content) : nullptr;
        if (content < 0 || found) offer.Contents.push_back(found);
    }
    offer.ContentsCustom = config.FindContentTemplateByGoodsId(row->GoodsId);

    // Only the first bonus sets the type; with no bonus it stays -1.
    if (!row->Bonuss.empty()) offer.BonusType = row->Bonuss.front().Type;
    for (const auto& bonus : row->Bonuss)
        offer.Bonus.push_back(config.FindContentTemplate(bonus.Param));
    return offer;
}

void ShopTemplateX::DelayInit() {
    // Assigns only the ShopOffer part, so the shop's own columns and its local price are left
    // alone.
    static_cast<ShopOffer&>(*this) = OfferAt(0);
    if (!ConfigManager::Instance().GetGoodsTemplates(Id).empty())
        PayId = ConfigManager::Instance().FindShopPayId(Id);
}

}  // namespace VelmorGames::Template
