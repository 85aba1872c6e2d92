/*
 * Checks how encoded table bytes and parsed elements become records, and when the two hooks of a
 * record run. Loading calls Init on a record at once and queues its DelayInit in GeneratorConfig,
 * where InvokeDelayInitAction runs it later. Profession writes both hooks to s_calls, so one list
 * shows their order. The queue, the log and the file reader outlive a single test, so each test
 * depends on the clearing in the fixture.
 */
#include "config/GeneratorUtility.h"

#include <gtest/gtest.h>

#include <sstream>

#include "config/ConfigFiles.h"
#include "tables/global.h"
#include "tables/heroes.h"

using namespace VelmorGames;
using ConfigGenerator::GeneratorConfig;
using ConfigGenerator::GeneratorUtility;

namespace {

std::vector<std::string> s_calls;

// As the application derives its own from a table record; the interface comes first in memory.
struct Profession : ConfigGenerator::IDelayInit, Template::ProfessionTemplate {
    // Must still be 42 after a load: decoding fills the record base and leaves the members of the
    // derived class alone.
    int m_own = 42;

    void Init() { s_calls.push_back("init " + std::to_string(Id)); }
    void DelayInit() override {
        s_calls.push_back("delayed " + std::to_string(Id));
        // Lets one record fail on demand. Id 13 logs its call first and then throws; the Ids 1 to
        // 3 used elsewhere pass.
        if (Id == 13) throw std::runtime_error("unlucky");
    }
};

const Codec::Bytes TWO_ROWS = {0x0A, 0x08, 0x08, 0x01, 0x10, 0xAC, 0x02,
                               0x1A, 0x01, 0x61, 0x0A, 0x02, 0x08, 0x02};

class Tables : public testing::Test {
protected:
    Tables() {
        s_calls.clear();
        // Actions left queued by an earlier test, such as the three of the file test, would
        // otherwise be counted or run in the next one.
        GeneratorConfig::ReStarInvokeDelayInitAction();
    }
};

TEST_F(Tables, ReadInTheAssetsOrder) {
    const auto rows = GeneratorUtility::Load<Template::ProfessionTemplate>(TWO_ROWS);
    ASSERT_EQ(rows->size(), 2u);
    EXPECT_EQ(rows->at(0), (Template::ProfessionTemplate{.Id = 1, .NameText = 300, .Icon = "a"}));
    EXPECT_EQ(rows->at(1), Template::ProfessionTemplate{.Id = 2});

    // No bytes at all give a null result, while zero bytes give a list without rows, so a missing
    // table differs from an empty one.
    EXPECT_FALSE(GeneratorUtility::Load<Template::ProfessionTemplate>(std::nullopt));
    EXPECT_TRUE(GeneratorUtility::Load<Template::ProfessionTemplate>(Codec::ByteView())->empty());

    const Codec::Bytes global = Codec::Encode(Template::GlobalConfigTemplate{.MoveSpeedRate = 0.5});
    EXPECT_EQ(GeneratorUtility::LoadSingle<Template::GlobalConfigTemplate>(global)->MoveSpeedRate, 0.5);
}

TEST_F(Tables, FinishTheirRecordsOnceAllAreIn) {
    const auto first = GeneratorUtility::Load<Profession>(TWO_ROWS);
    const auto second = GeneratorUtility::LoadSingle<Profession>(Codec::Bytes{0x08, 0x03});
    EXPECT_EQ(first->at(0).NameText, 300);
    EXPECT_EQ(first->at(0).m_own, 42);
    // Both loads have ended and still no delayed call is logged.
    EXPECT_EQ(s_calls, (std::vector<std::string>{"init 1", "init 2", "init 3"}));

    s_calls.clear();
    // The second call adds nothing to the log: an action that has run is not run again.
    GeneratorConfig::InvokeDelayInitAction();
    GeneratorConfig::InvokeDelayInitAction();
    EXPECT_EQ(s_calls, (std::vector<std::string>{"delayed 1", "delayed 2", "delayed 3"}));
}

// "Rows:1,2" is <Rows><Row>1</Row><Row>2</Row></Rows>.
struct Element : ConfigGenerator::ConfigElement {
    std::string m_name, m_text;
    std::vector<Element> m_children;
    std::string GetAttribute(std::string_view name) const override { return name == "Id" ? m_text : ""; }
    std::string GetText() const override { return m_text; }
    // The pointers lead into m_children and hold only while this element lives and its list stays
    // unchanged.
    std::vector<const ConfigElement*> GetElements(std::string_view name) const override {
        std::vector<const ConfigElement*> found;
        for (const Element& child : m_children)
            if (child.m_name == name) found.push_back(&child);
        return found;
    }
    const ConfigElement* GetElement(std::string_view name) const override {
        const std::vector<const ConfigElement*> found = GetElements(name);
        return found.empty() ? nullptr : found[0];
    }
};
Element Row(const char* text) {
    Element row;
    row.m_name = "Row", row.m_text = text;
    return row;
}

TEST_F(Tables, CanBeReadFromFilesByTools) {
    struct Reader : ConfigGenerator::IConfigReader {
        std::unique_ptr<std::istream> Read(const std::string& name) override {
            const bool isThere = name == "Rows" || name == "ProfessionsConfig";
            return isThere ? std::make_unique<std::istringstream>() : nullptr;
        }
        // The stream's content is ignored; any name that Read accepts yields two Row children and
        // one named Professions.
        std::unique_ptr<ConfigGenerator::ConfigElement> Convert(std::istream&) override {
            auto root = std::make_unique<Element>();
            root->m_children = {Row("1"), Row("2"), Row("3")};
            root->m_children[2].m_name = "Professions";
            return root;
        }
    };
    using Files = ConfigGenerator::ConfigFiles;
    EXPECT_FALSE(Files::Load<Profession>("Rows", "Row")) << "no reader";
    Files::Reader = std::make_shared<Reader>();
    EXPECT_FALSE(Files::Load<Profession>("None", "Row"));
    EXPECT_EQ(Files::Load<Profession>("Rows", "Row")->size(), 2u);
    // Without names the load asks for ProfessionsConfig and its Professions elements, so only the
    // third child counts.
    EXPECT_EQ(Files::Load<Profession>()->size(), 1u) << "by its own name";
    Files::Reader = nullptr;
    // Two records from Rows and one from ProfessionsConfig; the failed loads queued nothing.
    EXPECT_EQ(GeneratorConfig::DelayInitAction->size(), 3u);

    Element rows, table;
    rows.m_name = "Rows", rows.m_children = {Row("7"), Row("")};
    table.m_children = {rows};
    // The empty text of the second row becomes 0 and keeps its place in the array.
    EXPECT_EQ(Files::GetArray<int32_t>(table, "Rows"), (std::vector<int32_t>{7, 0}));
    EXPECT_FALSE(Files::GetArray<std::string>(table, "Names"));
    EXPECT_EQ(Files::Get<double>(Row("1.5"), "Id"), 1.5);
    EXPECT_EQ(Files::Get<Profession>(table, "None"), nullptr);
}

TEST_F(Tables, LeaveNothingBehindWhenDamaged) {
    Codec::Bytes damaged = TWO_ROWS;
    damaged.back() = 0xFF;
    EXPECT_THROW(GeneratorUtility::Load<Profession>(damaged), Codec::CodecError);
    // The first row's bytes are unchanged, yet no action remains for it either after the throw.
    EXPECT_TRUE(GeneratorConfig::DelayInitAction->empty());

    const auto unlucky = GeneratorUtility::LoadSingle<Profession>(Codec::Bytes{0x08, 0x0D});
    EXPECT_THROW(GeneratorConfig::InvokeDelayInitAction(), std::runtime_error);
    EXPECT_EQ(GeneratorConfig::DelayInitAction->size(), 1u) << "still there";
}

}  // namespace
