#include "platform/content/Content.h"

#include "Outside.h"
#include "platform/content/Catalogue.h"
#include "platform/graphics/Sprite.h"
#include "platform/routine/Routine.h"

using namespace platform;

namespace {

struct Ability {
    std::string m_name;
    int m_power = 1;
    // Ties the fields to their names in the JSON, as in {"name":"Fire","power":3}.
    void Describe(Description& d) { d.Field("name", m_name).Field("power", m_power); }
};

class ContentTest : public Outside {
protected:
    // Runs until it is done; the frames that it took.
    template <class T>
    int Await(const T& load) {
        int frames = 0;
        // Gives up after 100 frames, so a load that doesn't end fails its test instead of hanging
        // it.
        while (!load.IsDone() && frames < 100)
            Step(), ++frames;
        return frames;
    }
    ContentOperation Do(const ContentOperation& operation) {
        Await(operation);
        return operation;
    }
    // Offers a file and rewrites the catalogue to list everything published so far. Size and hash
    // come from these bytes, so a test that lets the server answer with others gets a download
    // that doesn't match. The key goes into the JSON as it is and must hold no quote or backslash.
    void Publish(const std::string& key, const std::string& bytes) {
        const std::string entry = "{\"key\":\"" + key + "\",\"file\":\"v2/" + key +
                                  "\",\"size\":" + std::to_string(bytes.size()) + ",\"sha256\":\"" +
                                  Sha256Hex(bytes) + "\"}";
        m_assets += (m_assets.empty() ? "" : ",") + entry;
        m_http->On("http://cdn/v2/" + EscapeUrl(key), bytes);
        m_http->On("http://cdn/catalogue.json", "{\"assets\":[" + m_assets + "]}");
    }

    std::string m_assets;
};

}  // namespace

TEST_F(ContentTest, LoadsLaterAndSharesWhatItLoaded) {
    Ship("Data/Fire.json", R"({"name":"Fire","power":3})");
    const LoadHandle<Ability> load = Content::Load<Ability>("Data/Fire");
    EXPECT_FALSE(load.IsDone());
    EXPECT_EQ(Await(load), 1);
    ASSERT_TRUE(load.Succeeded());
    EXPECT_EQ(load.Result()->m_power, 3);

    // The ending may be given or left out.
    LoadHandle<Ability> again = Content::Load<Ability>("Data/Fire.json");
    const LoadHandle<Ability> same = Content::Load<Ability>("Data/Fire");
    Run(1);
    // The same object, not merely an equal one.
    EXPECT_EQ(same.Result(), load.Result());
    const std::shared_ptr<const Ability> kept = again.Result();
    // The second Release does nothing more; the handle gives up its own hold only once.
    again.Release();
    again.Release();
    EXPECT_FALSE(again.IsValid());
    EXPECT_EQ(again.Result(), nullptr);
    EXPECT_EQ(kept->m_name, "Fire") << "who keeps an asset has it";
}

TEST_F(ContentTest, TellsOwnersThatAreStillThere) {
    ContentScript::Add("a.txt", "text");
    SceneObject* const object = SceneObject::Create("object");
    std::vector<std::string> calls;
    const auto note = [&](const char* what) {
        return [&calls, what](auto& load) { calls.push_back(what + load.Result()->Text()); };
    };
    LoadHandle<TextAsset> load = Content::Load<TextAsset>("a");
    load.Then(object, note("gone "));
    load.Then(Owner::Program(), note("here "));
    // Nobody keeps this handle, yet its callback must come, and it comes for a failure too.
    Content::Load<TextAsset>("missing").Then(Owner::Program(), [&](auto& failed) {
        calls.push_back(failed.Succeeded() || failed.Result() ? "?" : "failed");
    });
    // Gone before the frame in which the load ends, so its callback must not run.
    object->Destroy();
    Run(1);
    // The load is already done, but the callback still waits for the next frame instead of running
    // inside Then.
    load.Then(Owner::Program(), note("late "));
    EXPECT_EQ(calls, (std::vector<std::string>{"here text", "failed"}));
    Run(1);
    EXPECT_EQ(calls.back(), "late text");
}

TEST_F(ContentTest, RefusesAddressesThatAreNone) {
    Ship("a.txt", "inside");
    // The file really exists, so a failed load shows that the address was refused and not that
    // nothing was found.
    std::ofstream(m_folder + "/secret.txt") << "outside";
    for (const std::string& address :
         {std::string("../secret"), m_folder + "/secret.txt", std::string("a/../../secret"), std::string()}) {
        const LoadHandle<TextAsset> load = Content::Load<TextAsset>(address);
        Run(1);
        EXPECT_FALSE(load.Succeeded()) << address;
        EXPECT_EQ(load.Result(), nullptr) << address;
    }
    EXPECT_EQ(Content::BuiltIn("../secret"), std::nullopt);
    EXPECT_EQ(Content::BuiltIn("a"), "inside");
    // One error for each of the four loads; the refused BuiltIn adds none.
    EXPECT_EQ(m_log.Lines(LogKind::Error).size(), 4u);
}

TEST_F(ContentTest, StandInsFillGapsAndDamageIsAFailure) {
    Content::StandIn<Ability>("Abilities/", [](const std::string& address) {
        return address.ends_with("none") ? nullptr : std::make_shared<Ability>(Ability{address, 9});
    });
    ContentScript::Add("Abilities/broken.json", "{");
    const LoadHandle<Ability> made = Content::Load<Ability>("Abilities/x"),
                              none = Content::Load<Ability>("Abilities/none"),
                              broken = Content::Load<Ability>("Abilities/broken");
    const LoadHandle<Sprite> sprite = Content::Load<Sprite>("UI/Thumbs/anything");
    Run(1);
    EXPECT_EQ(made.Result()->m_power, 9);
    EXPECT_TRUE(none.IsDone() && !none.Succeeded());
    EXPECT_TRUE(broken.IsDone() && !broken.Succeeded());
    EXPECT_TRUE(sprite.Succeeded() && sprite.Result());
}

TEST_F(ContentTest, LoadsAllOfALabelInOrder) {
    // A line gives a label and the start of the addresses that belong to it.
    Ship("labels.txt", "# remark\nTables Tables/\n");
    // Shipped out of order, so the order of arrival below must come from sorting.
    for (const char* const name : {"Waves", "Chapters", "Stages"})
        Ship("Tables/" + std::string(name) + ".bytes", name);
    Ship("Tables/note.md", "of another type");
    std::string arrived;
    const LoadAllHandle<TextAsset> all =
        Content::LoadAll<TextAsset>("Tables", [&](const auto& asset) { arrived += asset->Name() + " "; });
    // A label that nobody has defined gives an empty success, not a failure.
    const LoadAllHandle<TextAsset> none = Content::LoadAll<TextAsset>("Hotfix");
    Run(1);
    EXPECT_EQ(arrived, "Chapters Stages Waves ");
    EXPECT_EQ(all.Results().size(), 3u);
    EXPECT_TRUE(none.Succeeded() && none.Results().empty());
}

TEST_F(ContentTest, ClonesUnderAParentThatIsStillThere) {
    Content::StandIn<SceneObject>("UI/", [](const std::string& address) {
        // The deleter takes the template down with DestroyNow, since plain delete isn't the way a
        // scene object ends.
        return std::shared_ptr<SceneObject>(SceneObject::CreateTemplate(address),
                                            [](SceneObject* o) { o->DestroyNow(); });
    });
    SceneObject* const parent = SceneObject::Create("parent");
    SceneObject* const leaving = SceneObject::Create("leaving");
    // Ends at 1 only if the first clone hangs under its parent and the callback of the lost one
    // stays silent.
    int called = 0;
    const CloneHandle clone = Content::CloneAsync("UI/Row", parent),
                      lost = Content::CloneAsync("UI/Row", leaving);
    clone.Then(Owner::Program(),
               [&](CloneHandle& load) { called += load.Result() == parent->Child(0) ? 1 : 100; });
    lost.Then(Owner::Program(), [&](CloneHandle&) { called += 10; });
    // Both clones were asked for before their parent goes; the lost one must end without a result.
    leaving->Destroy();
    Run(2);
    EXPECT_EQ(called, 1);
    EXPECT_TRUE(lost.IsDone() && !lost.IsValid());
    Content::ReleaseClone(clone.Result());
    EXPECT_EQ(parent->ChildCount(), 0);
}

TEST_F(ContentTest, ScriptsHoldAndReorderLoads) {
    ContentScript::Add("a.txt", "a");
    ContentScript::Add("b.txt", "b");
    // Keeps "a" back for any number of frames, so that "b" can finish first although it was asked
    // for later.
    ContentScript::Hold("a");
    const LoadHandle<TextAsset> a = Content::Load<TextAsset>("a"), b = Content::Load<TextAsset>("b");
    Run(5);
    EXPECT_TRUE(!a.IsDone() && b.IsDone());
    ContentScript::Let("a");
    Run(1);
    EXPECT_TRUE(a.Succeeded());
}

TEST_F(ContentTest, UpdatesOnlyWhenEverythingHasArrived) {
    Ship("old.txt", "shipped");
    Ship("same.txt", "unchanged");
    Publish("old.txt", "newer");
    Publish("same.txt", "unchanged");
    Publish("new file.txt", "added");
    // As long as "newer", so the size agrees and only the hash can tell that the bytes are wrong.
    m_http->On("http://cdn/v2/old.txt", "worse");
    Content::SetUpdateAddress("http://cdn/");

    EXPECT_TRUE(Do(Content::Initialise()).Succeeded());
    const ContentOperation check = Do(Content::CheckForUpdates());
    ASSERT_EQ(check.Catalogues().size(), 1u) << check.Error();
    const std::vector<std::string> keys = Content::Keys();
    EXPECT_EQ(keys, (std::vector<std::string>{"new file.txt", "old.txt", "same.txt"}));
    // Five bytes each for old.txt and the new file; same.txt has the hash of its shipped copy and
    // costs nothing.
    EXPECT_EQ(Do(Content::DownloadSize(keys)).Size(), 10) << "what is shipped already isn't loaded";

    EXPECT_FALSE(Do(Content::Download(keys)).Succeeded()) << "wrong bytes";
    // Refused while a file is missing, and the load after it still gets the shipped text. Old and
    // new files must not be mixed.
    EXPECT_FALSE(Do(Content::UpdateCatalogues(check.Catalogues())).Succeeded());
    const LoadHandle<TextAsset> before = Content::Load<TextAsset>("old");
    Run(1);
    EXPECT_EQ(before.Result()->Text(), "shipped");

    m_http->On("http://cdn/v2/old.txt", "newer");
    // Only old.txt is left: the new file arrived intact in the failed download and was kept.
    EXPECT_EQ(Do(Content::DownloadSize(keys)).Size(), 5) << "goes on where it stopped";
    EXPECT_TRUE(Do(Content::Download(keys)).Succeeded());
    EXPECT_TRUE(Do(Content::UpdateCatalogues(check.Catalogues())).Succeeded());
    EXPECT_TRUE(Do(Content::CheckForUpdates()).Catalogues().empty());

    // A restart, to see that the switch to the new catalogue was stored and not just held in
    // memory.
    Platform::Stop();
    Start();
    const LoadHandle<TextAsset> after = Content::Load<TextAsset>("old"),
                                added = Content::Load<TextAsset>("new file");
    Run(1);
    EXPECT_EQ(after.Result()->Text(), "newer") << "also after a restart";
    EXPECT_EQ(added.Result()->Text(), "added");

    EXPECT_TRUE(Do(Content::ClearCache()).Succeeded());
    // The handle to the newer text is still held, yet a new load must not share it once the cache
    // is cleared.
    const LoadHandle<TextAsset> cleared = Content::Load<TextAsset>("old");
    Run(1);
    EXPECT_EQ(cleared.Result()->Text(), "shipped");
}

// Else the game would never start again.
TEST_F(ContentTest, AnUpdateThatDamagesASceneGivesWayToTheShippedFiles) {
    Ship("Scenes/first.xml", R"(<Object name="first"><Object name="shipped"/></Object>)");
    // The hash is taken from the broken text itself, so download and update succeed and the damage
    // shows only when the scene is read.
    Publish("Scenes/first.xml", "<");
    // Publish answers under the escaped key; this adds the address with its slash as it stands.
    m_http->On("http://cdn/v2/Scenes/first.xml", "<");
    Content::SetUpdateAddress("http://cdn/");
    const ContentOperation check = Do(Content::CheckForUpdates());
    EXPECT_TRUE(Do(Content::Download(Content::Keys())).Succeeded());
    ASSERT_TRUE(Do(Content::UpdateCatalogues(check.Catalogues())).Succeeded());
    const SceneOperation load = Scenes::Load("first");
    Await(load);
    EXPECT_TRUE(load.Succeeded());
    // Only the shipped scene has this object, so finding it proves which file was used.
    EXPECT_TRUE(Scenes::FindPath("shipped"));
}
