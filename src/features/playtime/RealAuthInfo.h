#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/app/Application.h"

namespace VelmorGames {

enum class AuthAgeRangeEnum { None = 0, Infant = 1, Junior = 2, Nonage = 3, Adult = 4 };

// Who holds the account, and what they have played and spent. Name and identity number never reach a log, and
// the store only enciphered.
struct RealAuthInfo {
    bool IsGuestAccount = false;
    std::string Name;
    std::string IdCard;  // empty: nobody has said who they are
    // Of the local count
    int GameTime = 0;                         // minutes played today
    int64_t LastEnterGameTime = 0;            // Unix ms
    int64_t UnVerificationEnterGameTime = 0;  // since when an unknown guest has tried the game
    // Of the server
    int Age = 0;
    AuthAgeRangeEnum AgeRange = AuthAgeRangeEnum::None;
    int DaliyCharge = 0, MonthCharge = 0;
    int DaliyTime = 0;  // ms
    bool IsHoliday = false;

    // "name,number,minutes,entered,tried,Adult,False": for the store alone.
    std::string ToString() const;
    // Damaged numbers read as 0. The age is worked out anew.
    static RealAuthInfo FromString(std::string_view text, const platform::DateTime& today);
    // For logs, without name and number.
    std::string FormatOutput() const;

    // How long minors may play a day.
    static float GetUnderAgeOnlineBaseHours(bool isHoliday, bool enableDebugMode);
};

// What can be told from a name and a Chinese identity number: 18 characters, or 15 in its older form.
struct IdentityRules {
    static AuthAgeRangeEnum AgeRangeOf(int age);
    // None for a number without a birthday.
    static AuthAgeRangeEnum AgeRangeOf(std::string_view id, const platform::DateTime& today);
    static bool IsChinese(std::string_view name);
    static bool CheckId(std::string_view id);
};

// Keeps such a text under that key, enciphered with a key of its own.
void SaveLocalData(const std::string& key, const std::string& text);
// One that was still written plainly is read as it is. Empty when there is none.
std::string LoadLocalData(const std::string& key);

}  // namespace VelmorGames
