/*
 * Gives unit abilities small helpers for telling sides apart, finding an action, picking an actor
 * and reading a hit out of an event, and fills the ability registry with names that need no class
 * of their own. RegisterPlainAbilities hands lists of names to AddPlain, which stores under each
 * name a factory for one general class, so the list a name stands in decides how its skill
 * behaves. The helpers keep no state between calls, and the ones that search answer null when
 * nothing fits.
 */
#include "battle/abilities/units/UnitAbilities.h"

#include "battle/behaviours/ActorTools.h"

#include "framework/util/URandom.h"

namespace VelmorGames {

// Both property checks matter: an actor without properties reports the race Unknown, and comparing
// that with a real race would make it everybody's enemy.
bool IsEnemyByRace(const Actor* master, const Actor& target) {
    return master && master->GetActorProperty() && target.GetActorProperty() &&
           master->GetActorRace() != target.GetActorRace();
}
bool IsStruckByRace(const Actor* master, const Actor& target) {
    return IsEnemyByRace(master, target) && !IsInHand(target);
}
// The first match in table order wins, and later actions with the same trigger time are not
// reached. The pointer leads into the level template itself, so it is good only as long as that
// template.
const Ability::Action* FindTriggered(const Ability& ability) {
    if (!ability.GetSkillLevelTemplate()) return nullptr;
    for (const Ability::Action& action : ability.GetSkillLevelTemplate()->Actions) {
        if (static_cast<TriggerTime>(action.TriggerTime) == TriggerTime::WaitingForTrigger) return &action;
    }
    return nullptr;
}
// The braces choose the vector's iterator-range constructor. Order, duplicates and null entries
// carry over one to one.
std::vector<Ref<Actor>> RefsOf(const std::vector<Actor*>& actors) {
    return {actors.begin(), actors.end()};
}
// An empty list leaves before Range is called, so no number is drawn and the upper bound cannot
// become -1. With three actors the bounds passed are 0 and 2.
Actor* PickOne(const std::vector<Actor*>& actors, URandom* random) {
    if (actors.empty() || !random) return nullptr;
    return actors[static_cast<size_t>(random->Range(0, static_cast<int>(actors.size()) - 1))];
}
// Each of the four events has its own Damage field, hence one cast for each. The pointer is the
// one the event carries; for hits it leads to a local of Actor::Hurt, so it must not be kept after
// the handler returns.
const Damage* DamageOf(const ActorEventBase& event) {
    if (const auto* e = dynamic_cast<const ActorPreBeHurtEvent*>(&event)) return e->Damage;
    if (const auto* e = dynamic_cast<const ActorPostBeHurtEvent*>(&event)) return e->Damage;
    if (const auto* e = dynamic_cast<const ActorPreHurtTargetEvent*>(&event)) return e->Damage;
    if (const auto* e = dynamic_cast<const ActorPostHurtTargetEvent*>(&event)) return e->Damage;
    return nullptr;
}

namespace {
template <class T>
void AddPlain(std::initializer_list<const char*> names) {
    for (const char* const name : names) {
        // T is fixed when the template is instantiated, so the lambda captures nothing. T needs a
        // constructor taking the uid and the skill template.
        AbilityClasses().Add(name, [](uint32_t uid, const Template::SkillTemplate& skill) {
            return std::make_unique<T>(uid, skill);
        });
    }
}
}  // namespace

// Names that only choose how a skill is carried out.
void RegisterPlainAbilities() {
    AddPlain<AbilityActive>({"ALaBoMoNv_Active",     "AMiYa_Active",
                             "Anissa_Active",        "DianZiYanJuJiShou_Active",
                             "EYuZhanShi_Active",    "GeDouWa_Active",
                             "Hardees_Active",       "HeiWuShi_Active",
                             "HuiHou_Active",        "HuoPaoJiQiRen_Active",
                             "JiXieTeJing_Active",   "JiXieWuShi_Active",
                             "JiXieXiong_Active",    "JiXieZhaoHuanShi_Active",
                             "JingSuTianShi_Active", "Kojiro_Active",
                             "Lizardfolk_Active",    "MaoTouFaShi_Active",
                             "MuShi_Active",         "NiaoTouRenShen_Active",
                             "Odin_Active",          "ShiXueSha_Active",
                             "TianHuo_Active",       "TieQuanShaoNv_Active",
                             "XiaoEMo_Active",       "XiaoTianShi_Active",
                             "XingXing_Active",      "XiuNv_Active",
                             "YunXing_Active",       "ZhiZhuNvWang_Active"});
    // The ending of a name decides nothing. BossKuangShuQiShi_Attack_01 is built here as a near
    // attack, while its Attack_02 stands in the far list below.
    AddPlain<AbilityNearAttack>({"Anissa_Attack_01",
                                 "BaiSong_Attack_01",
                                 "BossKuangShuQiShi_Attack_01",
                                 "BossSiZuJiQiRen_Attack_01",
                                 "EYuZhanShi_Attack",
                                 "Hardees_Attack",
                                 "HeiWuShi_Attack_01",
                                 "JiXieTeJing_Attack_01",
                                 "JiXieXiong_Attack_01",
                                 "Joan_Attack_01",
                                 "Joan_Attack_02",
                                 "Priest_Attack",
                                 "ShiXueSha_Attack_01",
                                 "ShiXueSha_Attack_02",
                                 "Skull_Attack",
                                 "SunWuKong_Attack_01",
                                 "Wolf_Attack",
                                 "XingXing_Attack_01",
                                 "YiXing_Attack_01",
                                 "YiXing_Attack_02"});
    AddPlain<AbilityFarAttack>({"BossKuangShuQiShi_Attack_02", "BossSiZuJiQiRen_Attack_02",
                                "HuoPaoJiQiRen_Attack_01", "JingSuTianShi_Attack_01",
                                "JingSuTianShi_Attack_02", "Kojiro_Attack_01", "MaoTouFaShi_Attack_01",
                                "NiaoTouRenShen_Attack_01", "Odin_Attack"});
    // These are called attacks but build AbilityHeal: Anissa_Attack_01 strikes, Anissa_Attack_02
    // heals.
    AddPlain<AbilityHeal>({"Anissa_Attack_02", "JiXieZhaoHuanShi_Attack_01", "JiXieZhaoHuanShi_Attack_02",
                           "MuShi_Attack_01", "XiaoTianShi_Attack_01", "XiaoTianShi_Attack_02"});
    // The strings are lookup keys, so their uneven spelling has to stay: Odin_Passive1 and
    // Kojiro_Passive_01 follow different patterns, and a tidied name would no longer be found
    // under its old key.
    AddPlain<AbilityPassive>({"ALaBoMoNv_Passive_01",
                              "Anissa_Passive_01",
                              "BaiSong_Passive_01",
                              "BaiSong_Passive_02",
                              "BossKuangShuQiShi_Passive_02",
                              "Hardees_Passive1",
                              "Hardees_Passive2",
                              "HuiHou_Passive_01",
                              "HuoPaoJiQiRen_Passive_01",
                              "HuoPaoJiQiRen_Passive_02",
                              "JiXieTeJing_Passive_01",
                              "JiXieWuShi_Passive_01",
                              "JiXieXiong_Passive_01",
                              "Kojiro_Passive_01",
                              "Lizardfolk_Passive_01",
                              "NiaoTouRenShen_Passive_01",
                              "Odin_Passive1",
                              "Odin_Passive2",
                              "Relic_Base",
                              "Relic_Health",
                              "SunWuKong_Passive_01",
                              "TianHuo_Passive_01",
                              "TieQuanShaoNv_Passive_01",
                              "XiaoEMo_Passive_01",
                              "XiuNv_Passive_01",
                              "YunXing_Passive_01"});
}

}  // namespace VelmorGames
