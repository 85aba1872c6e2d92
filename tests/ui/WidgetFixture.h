/*
 * Brings up a small running game for a widget test and turns what a widget shows into short
 * strings. The constructor registers screens, boots the kernel, waits for tables and language,
 * then makes a fresh player and a 1080 by 1920 canvas. A test clones widgets onto that canvas with
 * Make, lets pictures arrive with Settle and reads the result with Of. Googletest builds a new
 * fixture for each test, so this whole start runs again each time.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "config/ConfigManager.h"
#include "config/service/ConfigService.h"
#include "framework/KernelFixture.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/graphics/Sprite.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/RegisterScreens.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

// The game's widgets with its own templates, tables and texts, and a player who owns nothing yet.
class WidgetTest : public testing::Test {
protected:
    static constexpr int64_t NOW = 1'700'000'000'000;
    static constexpr int LION = 103001;  // a hero of profession 3 and faction 4

    // `registerMore` makes the screens of a feature known.
    explicit WidgetTest(void (*registerMore)(GameContainer&) = nullptr) {
        RegisterScreenFramework();
        RegisterScreenControllers(GameKernel::Container());
        if (registerMore) registerMore(GameKernel::Container());
        m_game.Add<AssetManager>();
        m_game.Add<LanguageManager>();
        ConfigService* const config = m_game.Add<ConfigService>();
        m_views = m_game.Add<UIViewManager>();
        m_game.Add<UIActionManager>();
        m_game.Boot();
        bool areTablesThere = false;
        GameKernel::EventAggregator().Receive<ConfigLoadedEvent>().Subscribe(
            [&](const auto&) { areTablesThere = true; });
        // The subscription above has to stand before loading starts: an event sent earlier would
        // be missed, and RunUntil would wait in vain.
        config->Start(config->LoadAllConfigs());
        m_game.RunUntil([&] { return areTablesThere; });
        LanguageManager::Instance()->SetLanguage("English");
        m_game.RunUntil([] { return LanguageManager::IsEnglish(); });
        TimerUtil::SetServerTimeInfo(NOW, 0);
        // The player is one shared instance, so one that an earlier test may have left is dropped
        // before the new one is made.
        Me::Destroy();
        Me::Create();
        m_canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas->Add<Canvas>();
        m_canvas->Rect()->SetSize({1080, 1920});
    }
    ~WidgetTest() override {
        Me::Destroy();
        TimerUtil::Reset();
    }

    // By the name of its template.
    template <class T>
    T* Make(const std::string& name = std::string(TypeName<T>())) {
        // For ItemView and no argument this reads the template UI/Widgets/ItemView. T has to sit
        // on the root of that template, since it is fetched from the clone itself.
        const auto original = Templates::Parse("test", "<Object from='UI/Widgets/" + name + "'/>");
        return Clone(original, m_canvas)->template Get<T>();
    }
    // What is seen of a part: its sprite, its text, "+" for another thing, "-" when it is hidden.
    std::string Of(const Component* widget, std::string_view part) {
        const SceneObject* const object = FindPart(widget->Object(), part);
        if (!object) return "none";
        // The walk stops below the widget's own object, so a hidden widget still tells of its
        // parts. A hidden parent in between gives "-" even for a part that is active itself.
        for (const SceneObject* up = object; up != widget->Object(); up = up->Parent()) {
            if (!up->IsActiveSelf()) return "-";
        }
        // The label is asked before the image, so an empty text gives an empty string and not "+".
        if (const Label* const label = object->Get<Label>()) return label->Text();
        const Image* const image = object->Get<Image>();
        return image && image->GetSprite() ? image->GetSprite()->Name() : "+";
    }
    std::string Of(const Component* widget, std::initializer_list<std::string_view> parts) {
        // No space is put in while the result is still empty: "" followed by "4" gives "4".
        std::string all;
        for (const std::string_view part : parts)
            all += (all.empty() ? "" : " ") + Of(widget, part);
        return all;
    }
    // Until all pictures are there.
    void Settle() {
        // A fixed number of steps without a condition, so a picture that takes longer is not
        // waited for.
        for (int i = 0; i < 4; ++i)
            m_game.Step();
    }

    // Inactive ones too.
    static const SceneObject* FindPart(const SceneObject* object, std::string_view name) {
        // Depth first, beginning with the object itself; of two parts with one name the first in
        // tree order is found.
        if (object->Name() == name) return object;
        for (const SceneObject* const child : object->Children()) {
            if (const SceneObject* const found = FindPart(child, name)) return found;
        }
        return nullptr;
    }

    KernelFixture m_game;
    UIViewManager* m_views = nullptr;
    SceneObject* m_canvas = nullptr;
};

}  // namespace VelmorGames
