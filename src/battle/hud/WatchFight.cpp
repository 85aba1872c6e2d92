#include "battle/hud/WatchFight.h"

#include <utility>

#include "battle/arena/PVPPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "battle/report/BattleReport.h"
#include "config/ConfigManager.h"
#include "framework/util/Format.h"
#include "session/model/Player.h"
#include "ui/core/Tips.h"

namespace VelmorGames {
namespace {

constexpr int ARENA_STAGE = 540111;

// Other players' games sent them: a damaged one is as good as none.
bool CanBeRead(const std::vector<uint8_t>& report) {
    try {
        return BattleReport::Decompress(report) != nullptr;
    } catch (const Codec::CodecError&) {
        return false;
    }
}

}  // namespace

void WatchFight(RecordedFight fight) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const design = config.FindDuplicateDesignTemplate(ARENA_STAGE);
    if (!design) return ShowTip(Format("找不到关卡[{0}]配置文件，请先导出", ARENA_STAGE));
    const auto take = [](auto& report) {
        return report && CanBeRead(*report) ? std::move(*report) : std::vector<uint8_t>();
    };
    std::vector<uint8_t> first = take(fight.Player1ReportData), second = take(fight.Player2ReportData);
    if (first.empty()) {
        std::swap(first, second);
        std::swap(fight.Player1, fight.Player2);
    }
    if (first.empty()) return ShowPrompt("TEXT_MSG_BATTLE_REPLAY_NOT_EXIST");

    const auto settings = std::make_shared<PVPSettings>();
    settings->BattleMode = BattleMode::PVPNormal;
    settings->DuplicateId = ARENA_STAGE;
    settings->Name = "SC_Arena_7x11";
    settings->LevelDesignPath = design->DesignName;
    settings->Template = config.FindDuplicateTemplate(ARENA_STAGE);
    settings->IsChallenge = true;
    settings->WatchPlayerId = fight.WatchPlayerId;
    settings->Player1 = fight.Player1;
    settings->Player1ReportData = std::move(first);
    if (!second.empty()) settings->Player2 = fight.Player2;
    settings->Player2ReportData = std::move(second);
    OpenBattle<PVPPlayer>(settings);
}

}  // namespace VelmorGames
