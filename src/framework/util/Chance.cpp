/*
 * Draws chances from one generator kept in a lazily made global context, and makes random keys
 * from the platform's secure source instead, so keys neither use nor disturb the generator's
 * sequence.
 */
#include "framework/util/Chance.h"

#include <algorithm>
#include <string_view>

#include "platform/app/Application.h"

namespace VelmorGames::Utility {

std::shared_ptr<SystemContext>& GlobalContext() {
    static std::shared_ptr<SystemContext> context;
    return context;
}

URandom& GetRandom() {
    std::shared_ptr<SystemContext>& context = GlobalContext();
    if (!context) context = std::make_shared<SystemContext>();
    // Checked on every call, so a context that was replaced from outside also gets its generator.
    if (!context->Get<URandom>()) context->Set(std::make_shared<URandom>());
    return *context->Get<URandom>();
}

bool CheckProbability(float probability, float& randNum) {
    randNum = 0;
    return probability >= 1 || GetRandom().Chance(probability, randNum);
}

std::string GenerateKey(int length) {
    constexpr std::string_view ALPHABET = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";
    // Bytes beyond the last whole round of the alphabet would favour its beginning.
    constexpr size_t LIMIT = 256 / ALPHABET.size() * ALPHABET.size();
    std::string key;
    const size_t wanted = static_cast<size_t>(std::max(length, 0));
    // The alphabet has 62 characters, so LIMIT is 248 and bytes 248 to 255 are dropped. Each
    // further round asks only for what is still lacking.
    while (key.size() < wanted) {
        for (const uint8_t byte : platform::SecureRandom(wanted - key.size())) {
            if (byte < LIMIT) key += ALPHABET[byte % ALPHABET.size()];
        }
    }
    return key;
}

}  // namespace VelmorGames::Utility
