/*
 * Gives the rest of the game its shared constants, all settled at compile time, so that code
 * running before main may read them too. Being inline, each has one definition however many files
 * include the header. The names of scenes, effects and stored values are plain const char*: ==
 * between two of them compares addresses, so compare them as std::string or string_view. A changed
 * value reaches only the code that is built again.
 */
#pragma once

#include <cstdint>

#include "platform/math/Colour.h"

// Numbers and names that the whole game shares. The ids of items stand in config/Kinds.h.
namespace VelmorGames::GameDefines {

// Layers of scene objects
inline constexpr int LAYER_DEFAULT = 0;
// These numbers count layers and aren't bits, as 16 to 21 in a row show. A mask needs a shift:
// layer 5 gives 1 << 5 = 32, while 5 itself, binary 101, would pick layers 0 and 2.
inline constexpr int LAYER_TRANSPARENTFX = 1;
inline constexpr int LAYER_IGNORE_RAYCAST = 2;
inline constexpr int LAYER_WATER = 4;
inline constexpr int LAYER_UI = 5;
inline constexpr int LAYER_TERRAIN = 8;
inline constexpr int LAYER_LOGIC_GROUND = 16;
inline constexpr int LAYER_LOGIC_COLLIDER = 17;
inline constexpr int LAYER_LOGIC_PICKABLE_AND_OUTLINE = 18;
inline constexpr int LAYER_LOGIC_PICKABLE_ONLY = 19;
inline constexpr int LAYER_LOGIC_ONLY = 20;
inline constexpr int LAYER_MONSTER = 21;
inline constexpr int LAYER_MODEL_SHOW = 24;
inline constexpr int LAYER_POST_PROCESSING = 31;

// Keys of the store; players' stored values hang on their spelling
inline constexpr const char* PREFS_GAME_QUALITY = "PrefsGameQuality";
inline constexpr const char* PREFS_SOUND_EFFECT = "PrefsSoundEffect";
inline constexpr const char* PREFS_SOUND_MUSIC = "PrefsSoundMuisc";
inline constexpr const char* PREFS_PLAYER_AUTO_MODE = "PrefsAutoMode";
inline constexpr const char* PREFS_PLAYER_BATTLE_SPEED = "PrefsPlaySpeed";
inline constexpr const char* PREFS_CHATS = "PrefsChats";

// Scenes
inline constexpr const char* SCENE_START = "SC_Start";
inline constexpr const char* SCENE_LOADING = "SC_Loading";
// Scenes::Load takes a scene by its name, so a renamed scene needs its new name here, and the
// compiler can't tell when the two differ.
inline constexpr const char* SCENE_LOBBY = "SC_Lobby";
inline constexpr const char* SCENE_UNLOAD = "SC_Unload";
inline constexpr const char* SCENE_ENTER = "SC_Enter";
inline constexpr const char* SCENE_PVP = "SC_Arena_7x11";

// Content, sound events, texts
inline constexpr const char* ATLAS_ADDRESS_ABILITY_USE_RANGE = "range_atlas";
inline constexpr const char* ATLAS_PACK_ABILITY_USE_RANGE = "pack_atlas";
inline constexpr const char* COMBAT_BGM = "Play_Battle";
inline constexpr const char* LOBBY_BGM = "Play_Lobby";
inline constexpr int TEXT_CLICK_CLOSE = 101000112;
inline constexpr const char* UI_EFFECT_GET_MONEY_PATH = "Effect/prefab/GetMoneyEffect.prefab";
inline constexpr const char* UI_EFFECT_GET_DIAMOND_PATH = "Effect/prefab/GetDiamondEffect.prefab";
inline constexpr const char* UI_EFFECT_ADVANCED_TIP_PATH = "Effect/prefab/AdvancedTipEffect.prefab";
inline constexpr const char* UI_EFFECT_ADVANCED_SUCCESS_PATH =
    "Effect/prefab/AdvancedSuccessEffectWithRole.prefab";
inline constexpr const char* UI_EFFECT_UNLOCK_MISSION_PATH = "Effect/prefab/UnlockMissionEffect.prefab";
inline constexpr const char* UI_EFFECT_UNLOCK_SKILL_PATH = "Effect/prefab/UnlockHeroSkillEffect.prefab";
inline constexpr const char* UI_EFFECT_FORMATION_CLICK_PATH = "Effect/prefab/FormationClickEffect.prefab";

// Time, screen, battle
inline constexpr int64_t HOUR_OF_MILLISECONDS = 3'600'000;
// 24 times the hour above. Keep both 64-bit: 25 days are 2'160'000'000 ms, more than the
// 2'147'483'647 that a 32-bit int can hold.
inline constexpr int64_t DAY_OF_MS = 86'400'000;
inline constexpr float COLLISION_TEST_RADIUS = 0.1f;
inline constexpr int SCREEN_WIDTH = 1080;
// With the width of 1080 these heights span ratios from 1920 / 1080, about 1.78, to 2160 / 1080 =
// 2.
inline constexpr int SCREEN_MIN_HEIGHT = 1920;
inline constexpr int SCREEN_MAX_HEIGHT = 2160;
inline constexpr float SCREEN_SAFE_AREA_RATIO = 0.92f;
inline constexpr float SCREEN_SAFE_MAX_RATIO = 2.16f;
inline constexpr int EQUIP_LEVEL_UP_GOLD_RATE = 100;
inline constexpr int MIND_LINK_ORIGIN_HEROES_COUNT = 6;
inline constexpr platform::Colour COST_LESS_COLOR = platform::Colour::Hex(0xFD655A);
inline constexpr bool IS_CAMP_COLOUR_ENABLE = false;

// Rows of the effect table
inline constexpr int EFFECT_CFGID_BIRTH01 = 1011;
inline constexpr int EFFECT_CFGID_BIRTH02 = 1012;
inline constexpr int EFFECT_CFGID_DEATH_HERO = 1015;
inline constexpr int EFFECT_CFGID_DEATH_MONSTER = 1016;
inline constexpr int EFFECT_CFGID_GO01 = 1017;
// Rows are named by number, so a row that gets another number in the table needs it here too.
inline constexpr int EFFECT_CFGID_ATTACK_UP = 100004;
inline constexpr int EFFECT_CFGID_DEFENCE_UP = 100005;
inline constexpr int EFFECT_CFGID_ATTACK_SPEED_UP = 100006;
inline constexpr int EFFECT_CFGID_POSION = 100007;

}  // namespace VelmorGames::GameDefines
