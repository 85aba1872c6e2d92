/*
 * Turns a stored arena fight into the settings of a battle that replays it. Both reports are
 * unpacked first, a lone usable one is moved into the first place, and OpenBattle then starts a
 * PVPPlayer with the result. If the stage's design or both reports are missing, a message is shown
 * and no battle opens.
 */
#include "battle/hud/WatchFight.h"

#include <utility>

#include "battle/arena/PVPPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "battle/report/BattleReport.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/Format.h"
#include "session/model/Player.h"
#include "ui/core/Tips.h"

namespace VelmorGames {
namespace {

constexpr int ARENA_STAGE = 540111;

// Other players' games sent them: a damaged one is as good as none.
struct Recording {
    std::vector<uint8_t> m_data;
    std::shared_ptr<BattleReport> m_report;  // null without one

    explicit Recording(Codec::Optional<std::vector<uint8_t>>& sent) {
        if (!sent) return;
        try {
            // The bytes are moved out only after they have been unpacked, so m_data is filled just
            // when m_report is. A CodecError leaves both empty.
            m_report = BattleReport::Decompress(*sent);
        } catch (const Codec::CodecError&) {
            return;
        }
        if (m_report) m_data = std::move(*sent);
    }
};

}  // namespace

void WatchFight(RecordedFight fight) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const design = config.FindDuplicateDesignTemplate(ARENA_STAGE);
    if (!design) return ShowTip(Format("找不到关卡[{0}]配置文件，请先导出", ARENA_STAGE));
    Recording first(fight.Player1ReportData), second(fight.Player2ReportData);
    // From here on the first side has a report if there is one at all. The players are swapped
    // along with the reports so that each stays with its own; WatchPlayerId names a player, not a
    // side, and needs no change.
    if (!first.m_report) {
        std::swap(first, second);
        std::swap(fight.Player1, fight.Player2);
    }
    if (!first.m_report) return ShowPrompt("TEXT_MSG_BATTLE_REPLAY_NOT_EXIST");

    const auto settings = std::make_shared<PVPSettings>();
    settings->BattleMode = BattleMode::PVPNormal;
    settings->DuplicateId = ARENA_STAGE;
    settings->Name = GameDefines::SCENE_PVP;
    settings->LevelDesignPath = design->DesignName;
    settings->Template = config.FindDuplicateTemplate(ARENA_STAGE);
    settings->IsChallenge = true;
    settings->WatchPlayerId = fight.WatchPlayerId;
    settings->Player1 = fight.Player1;
    settings->Player1ReportData = std::move(first.m_data);
    settings->Player1Report = std::move(first.m_report);
    // Must come before m_report is moved away below, as the test would then fail. Without a second
    // report Player2 stays unset.
    if (second.m_report) settings->Player2 = fight.Player2;
    settings->Player2ReportData = std::move(second.m_data);
    settings->Player2Report = std::move(second.m_report);
    OpenBattle<PVPPlayer>(settings);
}

}  // namespace VelmorGames
