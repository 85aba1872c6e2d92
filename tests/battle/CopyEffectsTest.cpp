/*
 * Checks two effects that make copies: one repeats a part on a timer, the other leaves ghosts
 * behind a moving model. The tests clone an effect from markup, step the clock and follow the
 * copies from their making through fading and reuse to their end.
 */
#include "battle/effects/CopyEffects.h"

#include <gmock/gmock.h>

#include "platform/graphics/Material.h"
#include "platform/template/Templates.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class CopyEffects : public testing::Test {
protected:
    CopyEffects() { RegisterCopyEffects(); }
    // The markup must have a single root, whose clone is returned. The member keeps the parsed
    // template alive meanwhile.
    SceneObject* Show(const char* parts) {
        m_content = platform::Templates::Parse("Effects/Test", parts);
        return Clone(m_content.get(), nullptr);
    }

    test::TestPlatform m_platform;
    std::shared_ptr<SceneObject> m_content;
};

TEST_F(CopyEffects, PartsComeOneAfterAnother) {
    SceneObject* const effect = Show(R"(<Object name="effect">
        <XNcAttachPrefab m_AttachPrefab="spark" m_fDelayTime="0.2" m_fRepeatTime="0.3" m_nRepeatCount="2"/>
        <Object name="spark"/></Object>)");
    std::vector<SceneObject*> made;
    auto* const maker = effect->Get<XNcAttachPrefab>();
    // Subscribed before the first step, so that no copy is missed.
    maker->OnCreateAttachObject.Subscribe([&](SceneObject* copy) { made.push_back(copy); })
        .EndWith(maker->Disposer());
    std::string counts;
    for (int i = 0; i < 9; ++i) {
        counts += std::to_string(made.size());
        m_platform.Step(100);
    }
    // Counted before each step, so the places stand for 0.0 s, 0.1 s and so on: the first copy
    // comes at 0.2 s and the second 0.3 s later, at 0.5 s. After two there are no more.
    EXPECT_EQ("001112222", counts);
    // The part itself only serves as the pattern and is switched off, while its copies are active.
    EXPECT_FALSE(effect->Child(0)->IsActive());
    EXPECT_TRUE(made[1]->IsActive());
    EXPECT_EQ(effect, made[1]->Parent());
}

TEST_F(CopyEffects, GhostsStayBehindWhoMoves) {
    SceneObject* const hero = Show(
        R"(<Object name="hero" pos="1,0,0"><XNcShadowSpanwer/><Object name="body"><MeshRenderer/></Object></Object>)");
    hero->Child(0)->Get<platform::MeshRenderer>()->SetModel(std::make_shared<platform::Model>());
    // Looks through all drawables afresh on each call, because ghosts come and go between the
    // checks.
    const auto ghosts = [] {
        std::vector<const platform::MeshRenderer*> all;
        for (const platform::Drawable* const drawable : platform::Drawable::All()) {
            if (drawable->Object()->Get<XNCShadowItem>())
                all.push_back(drawable->Object()->Get<platform::MeshRenderer>());
        }
        return all;
    };
    m_platform.Run(0.5f);
    EXPECT_TRUE(ghosts().empty()) << "it stands";
    for (int i = 0; i < 10; ++i) {
        hero->SetPosition(hero->Position() + Vec3{1, 0, 0});
        m_platform.Step(50);
    }
    // Ten moves in half a second leave five ghosts, one for every 0.1 s. The first stands at 2,
    // where the hero was after its first move from 1.
    ASSERT_EQ(5u, ghosts().size());
    EXPECT_EQ((Vec3{2, 0, 0}), ghosts()[0]->Object()->Position());
    // The later ghost has had less time to fade.
    EXPECT_GT(ghosts()[4]->Materials()[0]->Float("_Alpha"), ghosts()[2]->Materials()[0]->Float("_Alpha"));

    // They are used again, and go with whom they belong to.
    const Ref<SceneObject> first(ghosts()[0]->Object());
    m_platform.Run(2.5f);
    EXPECT_TRUE(ghosts().empty());
    hero->SetPosition({});
    m_platform.Step();
    ASSERT_EQ(1u, ghosts().size());
    EXPECT_EQ(first.Get(), ghosts()[0]->Object());
    hero->Destroy();
    m_platform.Run(2.5f);
    EXPECT_FALSE(first);
}

}  // namespace
}  // namespace VelmorGames
