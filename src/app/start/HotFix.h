#pragma once

#include "codec/Codec.h"

namespace VelmorGames {

// Loads the publisher's corrections, the texts with the label "Hotfix". Returns at once; start-up goes on
// without them.
//
//     patch: [signature:64][body]       signed by the key that "Config.json" names
void DoFix();

// The body of a patch that this key has signed; empty for any other.
Codec::ByteView VerifiedPatch(Codec::ByteView patch, Codec::ByteView publicKey);

}  // namespace VelmorGames
