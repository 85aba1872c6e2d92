/*
 * Loads the texts labelled "Hotfix" and checks each against the configured public key. A body that
 * passes reaches Install, which merely logs its size, so no patch changes the program. DoFix
 * returns before the loading is done, and the rest runs in its callback.
 */
#include "app/start/HotFix.h"

#include "app/start/StartConfig.h"
#include "codec/Base64.h"
#include "codec/Signature.h"
#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "platform/time/Time.h"

namespace VelmorGames {
namespace {

const DebugLogger s_logger{"HotFix"};

Codec::Bytes PublicKey() {
    try {
        return Codec::FromBase64(StartConfig::Read().PatchKey);
    } catch (const Codec::CodecError&) {
        // An unreadable key becomes an empty one, so the exception doesn't escape into the loading
        // callback.
        return {};
    }
}

// Where a machine for patches would take over. This program has none and never runs code from outside.
void Install(Codec::ByteView body) {
    s_logger.WarningFormat("Patches aren't supported, {0} bytes are left out.", body.size());
}

void Load(const platform::TextAsset& asset, Codec::ByteView publicKey) {
    s_logger.LogFormat("Begin patch {0}", asset.Name());
    const int64_t begin = Time::Real().MsDown();
    const std::string& bytes = asset.Bytes();
    const Codec::ByteView body =
        VerifiedPatch({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, publicKey);
    // Empty stands for a patch that is too short as well as for a wrong signature.
    if (body.empty()) return s_logger.ErrorFormat("The signature of patch {0} is wrong.", asset.Name());
    Install(body);
    s_logger.LogFormat("End patch, using {0} ms.", Time::Real().MsDown() - begin);
}

}  // namespace

Codec::ByteView VerifiedPatch(Codec::ByteView patch, Codec::ByteView publicKey) {
    // A patch of exactly 64 bytes has a signature but no body and is rejected; one of 100 bytes
    // leaves a body of 36. The result is a view into the patch, which must outlive it.
    if (patch.size() <= Codec::SIGNATURE_BYTES) return {};
    const Codec::ByteView body = patch.subspan(Codec::SIGNATURE_BYTES);
    return Codec::IsSigned(body, patch.first(Codec::SIGNATURE_BYTES), publicKey) ? body : Codec::ByteView();
}

void DoFix() {
    const auto patches = platform::Content::LoadAll<platform::TextAsset>("Hotfix");
    patches.Then(platform::Owner::Program(), [](const auto& load) {
        if (!load.Succeeded()) return s_logger.Error("error.");
        const Codec::Bytes publicKey = PublicKey();
        for (const auto& patch : load.Results())
            Load(*patch, publicKey);
    });
}

}  // namespace VelmorGames
