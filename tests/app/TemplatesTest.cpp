#include <algorithm>

#include "app/Visit.h"
#include "platform/content/Content.h"
#include "platform/template/Templates.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class TemplatesTest : public Visit {};

// What is misspelt is told with its file and line. Some templates were drawn before their code: only the
// classes that nobody has written yet, and links to them, may be missing there.
TEST_F(TemplatesTest, FitTheirClasses) {
    EnterVillage();
    int count = 0;
    for (const std::string& key : platform::Content::Keys()) {
        if (!key.starts_with("UI/")) continue;
        m_platform.Log.Clear();
        const auto shown = platform::Templates::Parse("all", "<Object from='" + key + "' active='false'/>");
        ASSERT_TRUE(shown) << key;
        platform::Clone(shown.get(), nullptr)->Destroy();
        m_platform.Run(0);
        ++count;
        std::vector<std::string> warnings = m_platform.Log.Lines(LogKind::Warning);
        const auto isOfClass = [](const std::string& line) {
            return line.find("there is no class") != std::string::npos;
        };
        const auto isOfLink = [](const std::string& line) {
            return line.find("finds nothing for its link") != std::string::npos;
        };
        if (std::erase_if(warnings, isOfClass) > 0) std::erase_if(warnings, isOfLink);
        EXPECT_THAT(warnings, IsEmpty()) << key;
        EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty()) << key;
    }
    EXPECT_GT(count, 50);
}

}  // namespace
}  // namespace VelmorGames
