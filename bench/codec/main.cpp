/*
 * Sets the game's codec against stock protobuf, and its enciphering against bare OpenSSL calls.
 * One large player state is built and encoded once; those bytes feed both readers, and the message
 * that protobuf parses from them is what the stock writer writes. Both sides of each pair thus
 * work on the same content.
 */
#include <openssl/evp.h>

#include "bench/support/RatioBench.h"
#include "codec/AESSerialize.h"
#include "codec/Codec.h"
#include "protocol/account.h"
#include "protocol/account.pb.h"

using namespace VelmorGames;
using Protocol::PlayerAllInfoProto;

namespace {

// A player who has been at it for years.
PlayerAllInfoProto FullState() {
    PlayerAllInfoProto state{.PlayerId = "100200300", .Name = "Veteran of the Lanes"};
    Protocol::PlayerPropertyInfoProto property{.Level = 80, .VipLevel = 9, .Gold = 123456789012};
    property.RoleBuildTime = 1600000000000;
    state.PropertyBaseInfo = property;

    Protocol::PlayerHerosBagProto heroes{.MaxCount = 300};
    for (int i = 0; i < 300; ++i) {
        Protocol::PlayerHeroPropertyInfoProto values{.Id = 101000 + i, .Index = i};
        // One body fills all thirteen values through their addresses. Hero 2 gets a base of 1014
        // and an addition of 2 in each.
        for (auto* value :
             {&values.Hp, &values.Attack, &values.Defense, &values.AttackRate, &values.CriticalRate,
              &values.CriticalDamage, &values.CriticalDefence, &values.MagicDefence, &values.Range,
              &values.Hit, &values.Dodge, &values.MoveRate, &values.Block}) {
            *value = {{.BaseValue = 1000 + 7 * i, .AdditionValue = i, .Multiplier = 10000}};
        }
        values.Level = 1 + i % 120;
        values.ExpTotal = 5000 * i;
        values.CombatValue = 100 * i;
        Protocol::PlayerHeroInfoProto hero{.PropertyBaseInfo = values};
        for (int skill = 1; skill <= 4; ++skill)
            hero.Skills.push_back({.Id = 1000 * i + skill, .Level = skill});
        // Heroes carry zero to four pieces in turn, so empty lists are part of the state too; 300
        // heroes make 600 pieces.
        for (int slot = 0; slot < i % 5; ++slot)
            hero.Equips.push_back({.Id = 7000 + slot, .Index = slot});
        hero.Skin = {{.Index = 1, .Id = i}};
        heroes.HerosInfo.push_back(hero);
    }
    state.HerosBagInfo = heroes;

    Protocol::PlayerBagInfoProto bag{.MaxCount = 2000};
    for (int i = 0; i < 400; ++i)
        bag.Items.push_back({.Id = 601000 + i, .Index = i, .Number = 3 * i});
    for (int i = 0; i < 800; ++i) {
        // The remainder keeps the index within the 300 heroes above: 800 pieces give heroes 0 to
        // 199 three each and the others two.
        bag.EquipmentItems.push_back(
            {.Id = 701000 + i, .Index = i, .Exp = 50 * i, .Number = 1, .EquipHeroIndex = i % 300});
    }
    state.BagInfo = bag;
    return state;
}

void EncipherBare(const Codec::Bytes& plain, const Codec::CipherKey& key) {
    // CBC padding adds 1 to 16 bytes, so there must be room for one more block: 65536 bytes of
    // input become 65552.
    Codec::Bytes out(plain.size() + 16);
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    int written = 0, last = 0;
    EVP_EncryptInit_ex(context, EVP_aes_256_cbc(), nullptr, key.m_key, key.m_iv);
    EVP_EncryptUpdate(context, out.data(), &written, plain.data(), static_cast<int>(plain.size()));
    // The last block goes behind what the update has written, and only this call writes the
    // padding.
    EVP_EncryptFinal_ex(context, out.data() + written, &last);
    EVP_CIPHER_CTX_free(context);
    benchmark::DoNotOptimize(out.data());
}

template <class F>
bench::Measurement Each(F work) {
    // The work is copied into the measurement, but what it captured by reference is not: main's
    // locals must live until RunRatios() returns.
    return [work](benchmark::State& state) {
        for (auto _ : state)
            work();
    };
}

}  // namespace

int main(int argc, char** argv) {
    const PlayerAllInfoProto state = FullState();
    const Codec::Bytes bytes = Codec::Encode(state);
    protocol::PlayerAllInfoProto stock;
    // A partial parse doesn't insist on required fields. If it fails there is nothing to compare
    // with, so the program ends before it measures.
    if (!stock.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()))) return 1;

    bench::AddRatio("codec.read_player_state", 1.0,
                    Each([&] { benchmark::DoNotOptimize(Codec::Decode<PlayerAllInfoProto>(bytes)); }),
                    Each([&] {
                        // A new message each time, as Decode() also returns a new object; reusing
                        // one would spare protobuf its allocations.
                        protocol::PlayerAllInfoProto read;
                        read.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()));
                        benchmark::DoNotOptimize(read);
                    }));
    bench::AddRatio("codec.write_player_state", 1.0,
                    Each([&] { benchmark::DoNotOptimize(Codec::Encode(state)); }),
                    Each([&] { benchmark::DoNotOptimize(stock.SerializePartialAsString()); }));

    const Codec::Bytes message(64 << 10, 0x5A);
    const Codec::CipherKey key("0123456789ABCDEF0123456789ABCDEF", "0123456789ABCDEF");
    bench::AddRatio("codec.encipher_64k", 1.2,
                    Each([&] { benchmark::DoNotOptimize(AESSerialize::Encipher(message, key, 8)); }),
                    Each([&] { EncipherBare(message, key); }));
    return bench::RunRatios(argc, argv);
}
