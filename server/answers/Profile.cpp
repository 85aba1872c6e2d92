/*
 * Answers requests about the player's public profile and about the account. The setters check the
 * request first and write to m_player only when nothing speaks against it, so a refusal leaves the
 * old value in place. Rename is the one that can cost gems. Linking an account and entering a
 * coupon both end in SendGift, which remembers the reasons it has paid for in m_giftCodes. Several
 * of the other answers merely confirm and keep nothing.
 */
#include "protocol/profile.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/Utf8.h"
#include "protocol/formation.h"
#include "protocol/shop.h"
#include "server/Answers.h"
#include "server/Neighbours.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// Must stay in capitals and without spaces, because ApplyCoupon brings the typed text into that
// form before comparing. It is also the reason noted in m_giftCodes, so players who have used the
// old code can claim the gift again if this changes.
const std::string GIFT_CODE = "LANTERN";  // works once

// --- What others see of the player

S2CHeadIconSetAck SetHead(Game& game, const C2SHeadIconSetReq& request) {
    using Code = S2CHeadIconSetAck::ResultCode;
    // Only a hero who is in the player's archive can serve as the icon.
    if (!game.m_player.m_archive.contains(request.HeroId)) return {.Code = Code::NotHasRecord};
    game.m_player.m_headIcon = request.HeroId;
    return {.Code = Code::Success};
}

S2CPlayerGenderSetAck SetGender(Game& game, const C2SPlayerGenderSetReq& request) {
    using Code = S2CPlayerGenderSetAck::ResultCode;
    // The number comes from the client and may match no value of the enum, so it is looked up
    // there before it is kept.
    if (!GetEnumType(request.Gender).Find(int32_t(request.Gender))) return {.Code = Code::Error};
    game.m_player.m_gender = int32_t(request.Gender);
    return {.Code = Code::Success};
}

S2CRoleNameSetAck Rename(Game& game, const C2SRoleNameSetReq& request) {
    using Code = S2CRoleNameSetAck::ResultCode;
    PlayerState& player = game.m_player;
    if (!base::CanBeSeen(request.Name)) return {.Code = Code::Error};
    // This has to come before the payment, or a repeated request would cost a second rename.
    if (request.Name == player.m_name) return {.Code = Code::Success};  // asked again after a lost answer
    if (!game.IsNameShortEnough(request.Name)) return {.Code = Code::IsTooLong};
    if (HasNeighbour(game, request.Name)) return {.Code = Code::AlreadyUsed};
    Changes changes;
    // Free renames are used up first. The payment is the last thing that can fail, so nothing is
    // charged for a name that is refused, and the name changes only after it.
    if (player.m_freeRenames > 0) {
        --player.m_freeRenames;
    } else if (!game.Pay(GEMS, game.m_tables.m_global.ChangeNameCost, changes)) {
        return {.Code = Code::MoneyLess};
    }
    player.m_name = request.Name;
    return {.Code = Code::Success};
}

S2CRoleSignatureSetAck SetSignature(Game& game, const C2SRoleSignatureSetReq& request) {
    using Code = S2CRoleSignatureSetAck::ResultCode;
    const auto& limits = game.m_tables.m_global.RoleInfoLength;
    // Characters are counted, not bytes, so letters that take several bytes in UTF-8 count once.
    // The comparison takes care of the differing signs: a negative limit would not turn into a
    // huge one. Without limits in the tables a text of any length is taken.
    if (limits && std::cmp_greater(base::CountCharacters(request.Content), limits->Signature))
        return {.Code = Code::IsTooLong};
    game.m_player.m_signature = request.Content;
    return {.Code = Code::Success};
}

S2CFormationShowSetAck ShowHeroes(Game& game, const C2SFormationShowSetReq& request) {
    using Code = S2CFormationShowSetAck::ResultCode;
    if (!game.IsLineup(request.HeroIndexs)) return {.Code = Code::Error};
    game.m_player.m_shownHeroes = request.HeroIndexs;
    return {.Code = Code::Success};
}

S2CRandomNameAck ThinkOfName(Game& game, const C2SRandomNameReq&) {
    // Eight words by eight give 64 names, such as MistyOwl. The name is only a proposal: nothing
    // is stored, and whether a neighbour has it already is checked when it is really chosen.
    constexpr const char* FIRST[] = {"Quiet", "Merry", "Amber", "Misty", "Brave", "Late", "Silver", "Stray"};
    constexpr const char* SECOND[] = {"Fox",   "Owl",   "Lantern", "Badger",
                                      "Ferry", "Heron", "Bramble", "Kettle"};
    return {
        .Code = S2CRandomNameAck::ResultCode::Success,
        .Name = std::string(FIRST[game.Random(std::size(FIRST))]) + SECOND[game.Random(std::size(SECOND))]};
}

// --- The account. Nothing outside stands behind a local one.

S2CRealNameEventBindAck BindRealName(Game&, const C2SRealNameEventBindReq& request) {
    using Code = S2CRealNameEventBindAck::ResultCode;
    // Both fields must be filled in; their contents are neither examined nor kept.
    return {.Code = request.RealName.empty() || request.IdCard.empty() ? Code::FormatError : Code::Success};
}

// By letter, once for each reason.
bool SendGift(Game& game, const std::string& reason) {
    // False means that this reason has had its gift. The reason is noted in the player's state, so
    // the rule holds for as long as that list is kept.
    std::vector<std::string>& given = game.m_player.m_giftCodes;
    if (std::ranges::count(given, reason)) return false;
    given.push_back(reason);
    SendMail(game, MailItemProto::TypeEnum::SystemAward, 1,
             {{.Type = ItemType::Item, .Id = GEMS, .Count = 100}});
    return true;
}

S2CBindFacebookAck BindOtherAccount(Game& game, const C2SBindFacebookReq&) {
    using Code = S2CBindFacebookAck::ResultCode;
    // The gift comes once, so a second attempt to link an account is answered with Error.
    return {.Code = SendGift(game, "linked account") ? Code::Success : Code::Error};
}

S2CApplyCouponAck ApplyCoupon(Game& game, const C2SApplyCouponReq& request) {
    using Code = S2CApplyCouponAck::ResultCode;
    std::string code;  // as it is meant, however it was typed
    // " lan tern" becomes "LANTERN". The letters are taken as unsigned because isspace and toupper
    // are undefined for negative values, which bytes beyond ASCII can have as plain char.
    for (const unsigned char letter : request.Coupon)
        if (!std::isspace(letter)) code += char(std::toupper(letter));
    if (code != GIFT_CODE) return {.Code = Code::CouponNotExists};
    return {.Code = SendGift(game, GIFT_CODE) ? Code::Success : Code::CouponCanNotApply};
}

S2CRegisterDeviceTokenAck RegisterDevice(Game&, const C2SRegisterDeviceTokenReq&) {
    return {.Code = S2CRegisterDeviceTokenAck::ResultCode::Success};
}

S2CGameSaveAppraiseAck KeepOpinion(Game&, const C2SGameSaveAppraiseReq&) {
    return {.Code = S2CGameSaveAppraiseAck::ResultCode::Success};
}

S2CSettingMarkAck Mark(Game&, const C2SSettingMarkReq& request) {
    // The setting is sent back as it came and is not stored here.
    return {.Code = S2CSettingMarkAck::ResultCode::Success, .Id = request.Id, .IsOn = request.IsOn};
}

S2CGameNoticeAck TellNotices(Game&, const C2SGameNoticeReq&) {
    return {};
}

}  // namespace

std::vector<Answer> ProfileAnswers() {
    return {SetHead,     SetGender,    Rename,           SetSignature, ShowHeroes,
            ThinkOfName, BindRealName, BindOtherAccount, ApplyCoupon,  RegisterDevice,
            KeepOpinion, Mark,         TellNotices};
}

}  // namespace VelmorGames::LocalServer
