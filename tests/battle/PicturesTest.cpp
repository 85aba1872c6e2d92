/*
 * Checks what is seen of a battle: models, dropped items, bars and materials, and that none of it
 * changes the battle itself. LateAssets stands in for the real loader and holds back each model
 * until Deliver is called, so a test decides when pictures arrive and what happens if their owner
 * is gone by then. The battle moves on by lab.Run and the pictures by the platform's own clock,
 * and several tests advance just one of the two. Models come either from LateAssets, from a piece
 * made by hand, or from a content loader set up for the cache test.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorHud.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/Model.h"
#include "battle/behaviours/TeleportNode.h"
#include "battle/effects/EffectDropBase.h"
#include "platform/content/Content.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Slider.h"
#include "session/model/Card.h"

namespace VelmorGames {
namespace {

// Gives everybody a model, some steps after it was asked for.
class LateAssets : public IBattleAssets {
public:
    Subscription Instantiate(std::string_view address, SceneObject* parent,
                             std::function<void(SceneObject*)> done) override {
        // The listener sits in a signal of its own, so whoever asked can withdraw by dropping the
        // subscription, and the wish can be kept without knowing that.
        auto wish = std::make_shared<Signal<SceneObject*>>();
        const Subscription subscription = wish->Subscribe(std::move(done));
        // The address is copied, since a string_view may point to text that is gone by the time of
        // Deliver.
        m_wishes.push_back({std::string(address), parent, std::move(wish)});
        return subscription;
    }
    void Release(SceneObject* object) override { object->Destroy(); }
    void Preload(std::string_view /*address*/) override {}
    uint32_t PlaySound(std::string_view /*bank*/, std::string_view /*sound*/) override { return 0; }
    void StopSound(uint32_t /*playingId*/) override {}
    void ShowDamage(Actor&, Actor*, const Damage&, float) override {}
    void ShowHeal(Actor&, Actor*, const Heal&, float) override {}
    void ShowEnergy(Actor&, int) override {}
    std::unique_ptr<ActorHud> MakeHud(Actor&) override { return nullptr; }

    void Deliver() {
        // The list is taken out before the loop. A callback may ask for another model, and that
        // wish goes into the fresh list for the next Deliver instead of changing the one being
        // walked.
        for (const Wish& wish : std::exchange(m_wishes, {})) {
            // Nobody is waiting any more, so no object is made and none is counted.
            if (!wish.m_done->HasListeners()) continue;
            wish.m_done->Raise(SceneObject::Create(wish.m_address, wish.m_parent.Get()));
            ++m_count;
        }
    }
    int m_count = 0;

private:
    struct Wish {
        std::string m_address;
        // The parent may be destroyed while the wish waits, so it is not held by a bare pointer.
        Ref<SceneObject> m_parent;
        std::shared_ptr<Signal<SceneObject*>> m_done;
    };
    std::vector<Wish> m_wishes;
};

TEST(PicturesTest, ADropIsSeenUntilItEnds) {
    const test::TestPlatform platform;
    LateAssets assets;
    // The temporary ends with this statement and takes its subscription along, which is why one
    // picture is delivered below and not two.
    EffectDropBase(assets, "gold", {}).SpawnEffectObj();  // gone before its picture comes
    EffectDropBase drop(assets, "gold", {1, 2, 3});
    int ends = 0;
    drop.onEffectEnd.Subscribe([&](EffectDropBase&) { ++ends; }).ForGood();
    // An end without any picture must still be announced. It is the first of the two ends counted
    // below.
    drop.OnEffectEnd();
    drop.SpawnEffectObj();
    assets.Deliver();
    EXPECT_EQ(assets.m_count, 1);
    // The object can be found by this name because LateAssets names what it creates after the
    // address.
    SceneObject* const gold = platform.Find("gold");
    ASSERT_TRUE(gold);
    EXPECT_EQ(gold->Position(), (Vec3{1, 2, 3}));
    drop.OnEffectEnd();
    EXPECT_FALSE(gold->IsActive());
    EXPECT_EQ(ends, 2);
}

TEST(PicturesTest, ABattleComesOutTheSameWithThem) {
    std::vector<uint32_t> sums[2];
    for (const bool hasPictures : {false, true}) {
        // Declared before the lab and so destroyed after it: the effect manager is given a bare
        // pointer to it.
        const auto assets = std::make_shared<LateAssets>();
        BattleLab lab("> . . . . . x\n . . . . . . .\n . . . . . . .");
        if (hasPictures) {
            ActorManager& manager = *lab.m_player.GetActorManager();
            manager.GetContext()->Set<IBattleAssets>(std::string(IBattleAssets::NAME), assets);
            // Actors look the assets up in the context, while the effect manager has to be given
            // them separately.
            manager.GetEffectManager()->SetAssets(assets.get());
        }
        Hero* const hero = lab.Place("Leandro", {3, 1});
        Teach(*hero, {.m_script = "AbilityFarAttack", .m_range = 16, .m_bulletSpeed = 5});
        for (int second = 0; second < 20; ++second) {
            // Seven creeps in all, at seconds 0, 3, 6 and so on to 18. The odd ones, 3, 9 and 15,
            // are fliers.
            if (second % 3 == 0) Teach(*lab.Send(second % 2 ? "Flutter" : "Snicker"));
            lab.Run(1);
            // Models come up to a second after they were asked for, in the middle of the fight. In
            // the round without pictures nothing was asked for, so this does nothing.
            assets->Deliver();
            lab.m_platform.Step();
            // One sum for each second, so a failure also shows when the two battles first went
            // apart.
            sums[hasPictures].push_back(lab.Checksum());
        }
        // Guards the comparison itself: without it the sums would also agree if no picture had
        // ever come.
        EXPECT_EQ(assets->m_count > 10, hasPictures);
    }
    EXPECT_EQ(sums[0], sums[1]);
}

TEST(PicturesTest, ActorsOutliveTheStage) {
    BattleLab lab("> . . . . . x\n . . . . . . .");
    const Hero* hero = nullptr;
    {
        LateAssets assets;
        lab.m_player.SetStage(&assets, nullptr);
        hero = lab.Place("Leandro", {3, 1});
        EXPECT_EQ(hero->GetAssets(), &assets);
        // The stage holds a bare pointer to assets, so it is taken back before the scope ends. The
        // hero stays in the battle and must no longer hand that pointer out.
        lab.m_player.SetStage(nullptr, nullptr);
    }
    EXPECT_EQ(hero->GetAssets(), nullptr);
}

TEST(PicturesTest, MonstersLeaveAHeroInSight) {
    const auto assets = std::make_shared<LateAssets>();
    BattleLab lab("> . . . . . x\n . . . . . . .");
    lab.m_player.GetActorManager()->GetContext()->Set<IBattleAssets>(std::string(IBattleAssets::NAME),
                                                                     assets);
    const Hero* const hero = lab.Place("Leandro", {3, 1});
    Creep* const monster = lab.Send("Snicker");
    lab.Run(1);
    // The appearance is moved about below, so the monster needs its model first.
    assets->Deliver();
    ActorAppearance& seen = *monster->GetActorAppearance();
    const struct {
        const char* m_what;
        float m_z, m_yaw;
        bool m_goesRound;
    } cases[] = {{"behind him", 0.5f, 180, false},
                 {"past him", -0.3f, 180, true},
                 {"coming from the side", 0, 90, false}};
    for (const auto& [what, z, yaw, goesRound] : cases) {
        // Placed relative to the hero, so z is the distance between them: 0.5 leaves the picture
        // pushed to greater z, while -0.3 pushes it sideways by more than 0.4.
        monster->SetPosition(hero->GetPosition() + Vec3{0, 0, z});
        monster->SetRotation(0, yaw, 0);
        // The appearance learns the new place and direction here, then gets a full second in one
        // update to shift the picture.
        monster->SyncAppearance();
        seen.OnUpdate(0, 1000);
        // Aside is the shift of the picture alone. Its sign in x is left open, as going round on
        // either side is fine.
        EXPECT_EQ(std::abs(seen.Aside().x) > 0.4f, goesRound) << what;
        EXPECT_EQ(seen.Aside().z > 0, !goesRound) << what;
    }
}

TEST(PicturesTest, AFallenHeroIsSeenAgainWhenItComesBack) {
    const auto assets = std::make_shared<LateAssets>();
    BattleLab lab("> . . . . . x\n . . . . . . .");
    lab.m_player.GetActorManager()->GetContext()->Set<IBattleAssets>(std::string(IBattleAssets::NAME),
                                                                     assets);
    Hero* const hero = lab.Place("Leandro", {3, 1});
    auto* const piece = SceneObject::Create("piece");
    // Added before the piece is handed over, so that it is there when the hero takes the piece as
    // its model.
    const auto* const animator = piece->Add<platform::Animator>();
    hero->OnObjectLoaded(piece);
    lab.Run(1);
    hero->Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f}, {});
    // Nothing runs between the blow and this check, so the animator must be told at once.
    EXPECT_GT(animator->Value("IsDeath"), 0);
    // ReviveTime is in seconds; the tenth on top keeps the check from falling on the very moment
    // of revival.
    lab.Run(static_cast<float>(hero->GetActorProperty()->GetFinalProperty(PropertyType::ReviveTime)) + 0.1f);
    EXPECT_FALSE(hero->IsActorDied());
    EXPECT_EQ(animator->Value("IsDeath"), 0);
}

TEST(PicturesTest, WhoeverTeleportsIsGoneUntilItArrivesOrStays) {
    const auto assets = std::make_shared<LateAssets>();
    BattleLab lab("> . . . . . x\n . . . . . . .");
    lab.m_player.GetActorManager()->GetContext()->Set<IBattleAssets>(std::string(IBattleAssets::NAME),
                                                                     assets);
    Creep* const monster = lab.Send("Snicker");
    lab.Run(0.1f);
    assets->Deliver();
    const SceneObject& piece = *monster->GetActorObject();
    // Asking takes time: each call runs the platform for 0.7 s, enough for the shrinking or
    // growing to finish. The node does not move on with it, as its time comes from OnUpdate alone.
    const auto isSeenAt = [&](const Vec3& place) {
        lab.m_platform.Run(0.7f);
        return piece.LocalScale() == Vec3{1, 1, 1} && piece.Position() == place;
    };
    const Vec3 start = monster->GetPosition(), target{4.5f, 0, 1.5f};
    TeleportNode node(monster, nullptr);
    node.StartTeleport(target, 1000);
    EXPECT_FALSE(isSeenAt(start));
    EXPECT_LT(piece.LocalScale().x, 0.1f);
    node.OnUpdate(0, 1000);
    // The first update uses up the waiting time, the jump comes with the one after it.
    node.OnUpdate(0, 50);
    EXPECT_TRUE(isSeenAt(target));
    node.StartTeleport(start, 1000);
    EXPECT_FALSE(isSeenAt(target));
    // The monster was already shrunk when the teleport was broken, so breaking must bring its
    // picture back where it still stands.
    node.Break(BreakType::Passive, 0);
    EXPECT_TRUE(isSeenAt(target)) << "else it would walk on unseen";
}

TEST(PicturesTest, AMaterialComesOverTheModelsOwnAndGoes) {
    constexpr const char* MASK = "Custom/ActorMask";
    const test::TestPlatform platform;
    auto* const renderer = SceneObject::Create("model")->Add<platform::MeshRenderer>();
    const auto own = renderer->Materials();
    // An unknown name gives an empty result, not a substitute material.
    EXPECT_FALSE(ActorAppearance::AddShader(renderer, "nobody knows it"));
    const auto added = ActorAppearance::AddShader(renderer, MASK);
    ASSERT_TRUE(added);
    // It goes behind the model's own materials, so those keep their places and the list is as
    // before once it is removed.
    EXPECT_EQ(renderer->Materials().back(), added);
    ActorAppearance::RemoveShader(renderer, MASK);
    EXPECT_EQ(renderer->Materials(), own);
}

TEST(PicturesTest, AnActionBarFollowsItsActorUntilItDies) {
    BattleLab lab("> . . x");
    Creep& creep = *lab.Send("Gourd");
    SceneObject* const canvas = SceneObject::Create("canvas");
    auto* const rect = canvas->GetOrAdd<platform::UiRect>();
    SceneObject* const object = SceneObject::Create("bar", canvas);
    object->GetOrAdd<platform::UiRect>();
    ActorAtb atb(&creep);
    atb.SetBar(object->Add<platform::ProgressBar>(), rect);
    atb.Start();
    // No camera exists yet, so there is no place on the screen for the bar and it stays hidden.
    creep.SetPosition(0.5f, 0, 0.5f);
    EXPECT_FALSE(object->IsActiveSelf()) << "nobody looks";

    auto* const eye = SceneObject::Create("eye");
    eye->Add<platform::Camera>();
    eye->SetPosition({0, 0, -5});
    atb.SetVisible(true);
    // The same place again: the bar is brought up to date when its actor is moved, and this time
    // there is a camera.
    creep.SetPosition(0.5f, 0, 0.5f);
    const auto before = object->Rect()->AnchoredPosition();
    creep.SetPosition(1.5f, 0, 0.5f);
    EXPECT_GT(object->Rect()->AnchoredPosition().x, before.x);
    EXPECT_TRUE(object->IsActiveSelf());
    // Called by hand, so the creep itself is still alive and it is the message that hides the bar.
    atb.OnMasterDied(nullptr);
    EXPECT_FALSE(object->IsActiveSelf());
    atb.Stop();
}

TEST(PicturesTest, DisplayModelsTakeOverEachOthersObjects) {
    BattleLab lab("> . . x");
    platform::Content::StandIn<SceneObject>("", [](const std::string& address) {
        // The deleter destroys the scene object at once when the last owner lets go, since a plain
        // delete would be the wrong way to end it.
        const std::shared_ptr<SceneObject> piece(SceneObject::CreateTemplate(address),
                                                 [](SceneObject* o) { o->DestroyNow(); });
        piece->Add<platform::MeshRenderer>();
        return piece;
    });
    std::vector<const Model*> loaded;
    const auto show = [&](int heroId) {
        Model* const model = lab.m_player.SpawnModel(Card::CreateFromTemplate(heroId));
        model->LoadObject([&](const Model& done) { loaded.push_back(&done); });
        return model;
    };
    const int leandro = BattleLab::IdOf("Leandro");
    Model* const first = show(leandro);
    Model* const second = show(leandro);
    // Given up before its turn, so its callback must never come, even after the other two are
    // served.
    show(leandro)->FreeObject();
    lab.m_platform.Run(0.3f);
    EXPECT_THAT(loaded, testing::ElementsAre(first)) << "one at a time";
    lab.m_platform.Run(0.5f);
    EXPECT_THAT(loaded, testing::ElementsAre(first, second)) << "the third was given up";

    SceneObject* const object = first->GetActorObject();
    // Display models have an appearance of their own kind, and SetTransparent is called on that.
    auto* const look = dynamic_cast<ModelAppearance*>(first->GetActorAppearance());
    const auto* const mesh = object->Get<platform::MeshRenderer>();
    const auto own = mesh->Materials();
    look->SetTransparent(true);
    EXPECT_EQ(mesh->Materials().front()->GetShader()->Name(), "Actor/Transparent");
    // The materials the model came with must return, not copies that merely look alike to the
    // shader check above.
    look->SetTransparent(false);
    EXPECT_EQ(mesh->Materials(), own);

    first->Recycle();
    // Recycling is carried out as the battle runs, so the object is put away only after this.
    lab.Run(0.1f);
    EXPECT_FALSE(object->IsActive());
    // No platform time passes between the request and the check: the object comes straight from
    // the cache, the very same one, and is switched on again.
    EXPECT_EQ(show(leandro)->GetActorObject(), object);
    EXPECT_TRUE(object->IsActive());

    for (const auto& [id, name] : BattleLab::Heroes()) {
        Model* const model = show(id);
        // Long enough for one load to finish, so each hero's object exists before its model is
        // recycled into the cache.
        lab.m_platform.Run(0.3f);
        model->Recycle();
        lab.Run(0.1f);
    }
    // Every hero was put away in turn, yet the cache must not grow beyond its limit. The check
    // needs enough heroes to fill it.
    EXPECT_EQ(ModelPrefabCache::Instance()->Object()->ChildCount(),
              static_cast<int>(ModelPrefabCache::MAX_CACHE_SIZE));
}

}  // namespace
}  // namespace VelmorGames
