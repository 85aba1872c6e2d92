/*
 * Paints two reference sheets directly, without scene objects: pictures by address with captions,
 * and named styles in their states. Both paint the "night" background first, because what is
 * painted later covers it. Positions come from a running index, with the remainder as column and
 * the quotient as row, so a name added in the middle of a list moves all that follow.
 */
#include <string>

#include "gallery/Scenes.h"
#include "look/Art.h"
#include "look/Cards.h"
#include "platform/render/Style.h"

namespace gallery {

using namespace platform;
using namespace look;

void PaintArt(const Sheet& sheet) {
    sheet.Part(sheet.At(0, 0, 1080, 1920), "night");
    // These 56 addresses fill eight rows of seven. The sheet has room for ten such rows with their
    // captions.
    const char* const addresses[] = {
        "CardAtlas/dise_0",
        "CardAtlas/dise_1",
        "CardAtlas/dise_5",
        "CardAtlas/dise_11",
        "ItemFrameAtlas/kuang_zhuangbei_3",
        "ItemFrameAtlas/kuang_daoju",
        "CardAtlas/star",
        "CardAtlas/star_di",
        "small_profession/zhiye_0",
        "small_profession/zhiye_1",
        "small_profession/zhiye_2",
        "small_profession/zhiye_3",
        "small_profession/zhiye_4",
        "small_profession/zhiye_5",
        "small_profession/zhiye_6",
        "small_profession/zhiye_41",
        "small_faction/zhenying_0",
        "small_faction/zhenying_1",
        "small_faction/zhenying_2",
        "small_faction/zhenying_5",
        "small_faction/zhenying_book_3",
        "CardAtlas/zhenying0_4",
        "CommonAtlas/icon_jingbi",
        "CommonAtlas/icon_zuanshi",
        "CommonAtlas/icon_arena_coin",
        "CommonAtlas/icon_602012",
        "CommonAtlas/button_1_0",
        "CommonAtlas/button_2",
        "CommonAtlas/biaoqian_1",
        "CommonAtlas/tiaojian_di_2",
        "CommonAtlas/touxiangkuang_bian",
        "range_atlas/range_2",
        "UI/Thumbs/Hero/lion",
        "UI/Thumbs/Hero/fire-bowl",
        "UI/Thumbs/Monster/evil-bat",
        "UI/Thumbs/Item/two-coins",
        "UI/Thumbs/Item/hourglass",
        "UI/Thumbs/Item/601008.png",
        "UI/Thumbs/Equip/broadsword_big",
        "UI/Thumbs/Skill/healing",
        "UI/Thumbs/Buff/PvpBuffIcon_3.png",
        "UI/Thumbs/Shop/gift",
        "UI/Thumbs/ShareHeroes/share_101001.png",
        "UI/Professions/targeted",
        "UI/Elements/gears",
        "UI/Quality/golden_plus",
        "Guide/Image/yindao_1.png",
        "status/good/muscle-up",
        "status/bad/snail",
        "text/2",
        "Somewhere/btnMailBox_new",
        "Somewhere/img_dragon_head",
        "Somewhere/xqzw",
        "Somewhere/bg_library",
        "pack_atlas/tab_weapon",
        "mission_atlas/daily_quest",
    };
    int i = 0;
    for (const char* address : addresses) {
        // Index 9 is column 2 of row 1, so left = 30 + 2 * 148 = 326 and top = 30 + 190 = 220.
        const float left = 30 + static_cast<float>(i % 7) * 148, top = 30 + static_cast<float>(i / 7) * 190;
        Art::For(address)->Paint(sheet.Paint(), sheet.At(left, top, 130, 130));
        const std::string name(address);
        // The caption is the part after the last slash. Without a slash, rfind gives npos, adding
        // 1 wraps to 0, and the whole name is used.
        PaintCaption(sheet.Paint(), sheet.At(left - 6, top + 134, 142, 30), name.substr(name.rfind('/') + 1),
                     22, palette::QUIET);
        ++i;
    }
}

void PaintStyles(const Sheet& sheet) {
    sheet.Part(sheet.At(0, 0, 1080, 1920), "night");
    const char* const names[] = {
        "button.primary", "button.secondary", "button.danger", "button.plain", "tab", "nav", "toggle", "row",
        "input"};
    const char* const states[] = {"normal", "highlighted", "pressed", "selected", "disabled"};
    // top runs on into the second block: nine rows of 130 bring it from 60 to 1230. The five rows
    // of parts then end at 1230 + 4 * 140 + 116 = 1906, so the 1920 of the sheet leave no room for
    // another row.
    float top = 60;
    for (const char* name : names) {
        // The index is also cast to LookState, so the order of the state names must follow that
        // enum, or captions and looks disagree.
        for (int state = 0; state < 5; ++state) {
            const float left = 30 + static_cast<float>(state) * 206;
            // A toggle is drawn as a square of 80 without a caption.
            const bool isSquare = std::string_view(name) == "toggle";
            sheet.Part(sheet.At(left, top, isSquare ? 80 : 190, isSquare ? 80 : 100), name,
                       isSquare ? "" : states[state], 30, LookState(state));
        }
        top += 130;
    }
    const char* const parts[] = {"panel",     "panel.small", "panel.inner", "row.selected", "well",
                                 "slot",      "toast",       "tooltip",     "rack",         "tag",
                                 "capsule",   "sign",        "dot",         "coin.honey",   "coin.energy",
                                 "coin.gems", "coin.dark",   "bar",         "bar.life",     "bar.monster"};
    int i = 0;
    for (const char* name : parts) {
        const float left = 30 + static_cast<float>(i % 4) * 258, y = top + static_cast<float>(i / 4) * 140;
        // Coins and the dot are squares of 90 with a short "7" in place of their name, bars are 36
        // high, and everything else is 236 by 116.
        const bool isRound = std::string_view(name).starts_with("coin") || std::string_view(name) == "dot";
        const bool isBar = std::string_view(name).starts_with("bar");
        sheet.Part(sheet.At(left, y, isRound ? 90 : 236,
                            isBar     ? 36
                            : isRound ? 90
                                      : 116),
                   name, isRound ? "7" : name, 28);
        ++i;
    }
}

}  // namespace gallery
