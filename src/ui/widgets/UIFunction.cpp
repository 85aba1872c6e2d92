#include "ui/widgets/UIFunction.h"

#include <algorithm>
#include <iterator>

#include "config/ConfigManager.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using Function = Template::UnlockFunctionType;

struct PanelFunction {
    LobbyPanelType m_panel;
    Function m_function;
};
constexpr PanelFunction FUNCTIONS[] = {
    {LobbyPanelType::BD_DrawCard, Function::Lottery},
    {LobbyPanelType::BD_CardAdvanced, Function::HeroAdvance},
    {LobbyPanelType::BD_SpiritualLink, Function::MindLink},
    {LobbyPanelType::BD_VarietyStore, Function::ExchangeStone},
    {LobbyPanelType::BD_MateGroup, Function::MateGroup},
    {LobbyPanelType::BD_Bounty, Function::BountyTask},
    {LobbyPanelType::BD_HeroRetreat, Function::Carriage},
    {LobbyPanelType::BD_Maze, Function::Maze},
    {LobbyPanelType::BD_Survival, Function::Survival},
    {LobbyPanelType::BD_PVP, Function::Pvp},
    {LobbyPanelType::BD_Tower, Function::Tower},
};

}  // namespace

std::span<const platform::EnumName<LobbyPanelType>> EnumNames(LobbyPanelType) {
    using P = LobbyPanelType;
    static constexpr platform::EnumName<P> NAMES[] = {
        {P::None, "None"},
        {P::BD_DrawCard, "BD_DrawCard"},
        {P::BD_CardAdvanced, "BD_CardAdvanced"},
        {P::BD_SpiritualLink, "BD_SpiritualLink"},
        {P::BD_Robotized, "BD_Robotized"},
        {P::BD_VarietyStore, "BD_VarietyStore"},
        {P::BD_HonorWall, "BD_HonorWall"},
        {P::BD_MateGroup, "BD_MateGroup"},
        {P::BD_Bounty, "BD_Bounty"},
        {P::BD_HeroRetreat, "BD_HeroRetreat"},
        {P::BD_Lobby, "BD_Lobby"},
        {P::BD_Challenge, "BD_Challenge"},
        {P::BD_Map, "BD_Map"},
        {P::BD_HeroPack, "BD_HeroPack"},
        {P::BD_Shop, "BD_Shop"},
        {P::BD_Maze, "BD_Maze"},
        {P::BD_Survival, "BD_Survival"},
        {P::BD_PVP, "BD_PVP"},
        {P::BD_Tower, "BD_Tower"},
    };
    return NAMES;
}

void UIFunction::Describe(Description& d) {
    d.Field("panelType", panelType).Link("textName", textName, Optional);
    d.Link("objLock", objLock, Optional).Link("objHotdot", objHotdot, Optional);
    d.Handler("OnBuildClick", &UIFunction::OnBuildClick);
}

void UIFunction::OnStarted() {
    SetShown(objHotdot, false);
}

void UIFunction::SetStatus(bool enable) {
    m_enable = enable;
    SetShown(objLock, !enable);
    SetShown(objHotdot, enable);
}

std::string UIFunction::UnlockText(Function functionType) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const rule = config.FindFunctionTemplate(functionType);
    if (!rule) return "";
    const Me& me = *Me::Instance();
    if (me.Level() < rule->UnlockLevel)
        return LanguageManager::GetText("UI_LOCKED_PLAYER_LEVEL", rule->UnlockLevel);
    const auto* const stage =
        rule->UnlockStage > 0 ? config.FindDuplicateTemplate(rule->UnlockStage) : nullptr;
    if (stage && stage->state != Template::DuplicateTemplateX::State::kOpen)
        return LanguageManager::GetText("UI_LOCKED_PASS_DUPLICATE", stage->Tip);
    if (rule->UnlockTime <= 0) return "";
    int64_t openTime = 0;
    me.FunctionIsOpen(functionType, openTime);
    const std::string left = LabelTextX::RemainingTime(openTime - TimerUtil::CurDateTimeUnix());
    return left.empty() ? "" : LanguageManager::GetText("UI_LOCKED_OVER_TIME", left);
}

void UIFunction::ShowTips(Function functionType) {
    ShowTip(UnlockText(functionType));
}

void UIFunction::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    if (m_enable) {
        if (ILobbyPanels* const lobby = GameManager::GetActiveScene<ILobbyPanels>())
            lobby->OpenScreen(panelType);
        return;
    }
    const auto* const row =
        std::find_if(std::begin(FUNCTIONS), std::end(FUNCTIONS),
                     [this](const PanelFunction& known) { return known.m_panel == panelType; });
    if (row != std::end(FUNCTIONS)) ShowTips(row->m_function);
}

void UIFunction::OnBuildClick() {
    if (textName) m_logger.Log(textName->Text());
}

}  // namespace VelmorGames
