/*
 * Runs a lobby button that is either open or locked. SetStatus stores the state and switches the
 * marks; a left click then opens the panel or shows a tip with the reason for the lock. UnlockText
 * finds that reason by testing level, stage and opening time in this order, and reports the first
 * that stands in the way.
 */
#include "ui/widgets/UIFunction.h"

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

}  // namespace

void UIFunction::Describe(Description& d) {
    d.Field("panelType", panelType).Link("textName", textName, Optional);
    d.Link("objLock", objLock, Optional).Link("objHotdot", objHotdot, Optional);
    d.Handler("OnBuildClick", &UIFunction::OnBuildClick);
}

// The lock isn't touched here, so it looks as the template has it until SetStatus is called.
void UIFunction::OnStarted() {
    SetShown(objHotdot, m_enable);  // in a folded row it may have been told long before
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
    // A stage of 0 or less asks for none, and one that the tables don't know is passed over too.
    const auto* const stage =
        rule->UnlockStage > 0 ? config.FindDuplicateTemplate(rule->UnlockStage) : nullptr;
    if (stage && ProgressOf(*stage).state != Template::DuplicateTemplateX::State::kOpen)
        return LanguageManager::GetText("UI_LOCKED_PASS_DUPLICATE", stage->Tip);
    if (rule->UnlockTime <= 0) return "";
    int64_t openTime = 0;
    // Called for openTime; the returned answer isn't used.
    me.FunctionIsOpen(functionType, openTime);
    return OpensIn(openTime);
}

std::string UIFunction::OpensIn(int64_t time) {
    // For a time of 1000 and a clock at 940, 60 goes to RemainingTime.
    const std::string left = LabelTextX::RemainingTime(time - TimerUtil::CurDateTimeUnix());
    return left.empty() ? "" : LanguageManager::GetText("UI_LOCKED_OVER_TIME", left);
}

void UIFunction::ShowTips(Function functionType) {
    ShowTip(UnlockText(functionType), HintSign::Locked);
}

void UIFunction::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    if (m_enable) {
        // An enabled button returns even if the scene has no lobby, so it can't fall through to
        // the lock tip.
        if (ILobbyPanels* const lobby = GameManager::GetActiveScene<ILobbyPanels>())
            lobby->OpenScreen(panelType);
        return;
    }
    const Function function = LobbyPanelOf(panelType).Function;
    if (function != Function::None) ShowTips(function);
}

void UIFunction::OnBuildClick() {
    if (textName) m_logger.Log(textName->Text());
}

}  // namespace VelmorGames
