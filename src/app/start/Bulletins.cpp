/*
 * Turns the SDK's bulletin list into titles and contents, and shows one such entry in a row of the
 * entry screen.
 */
#include "app/start/Bulletins.h"

#include "framework/util/Split.h"
#include "platform/data/JsonValue.h"
#include "platform/template/Description.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"

namespace VelmorGames {

std::vector<std::vector<BulletinEntry>> ReadBulletins(std::string_view json) {
    const platform::JsonValue list = platform::JsonValue::Parse(json);
    if (!list["bulletins"].IsArray()) throw platform::FormatError("Not contains node bulletins.");
    std::vector<std::vector<BulletinEntry>> bulletins;
    for (const platform::JsonValue& bulletin : list["bulletins"].Items()) {
        std::vector<BulletinEntry>& entries = bulletins.emplace_back();
        // "A#x&B&C#y#z" gives the entries A with x and C with y: B has no content, and pieces
        // after the second are dropped. A bulletin without usable entries stays in the result as
        // an empty list.
        for (const std::string& part : Split(bulletin["message"].AsText(), '&')) {
            const std::vector<std::string> pieces = Split(part, '#');
            if (pieces.size() >= 2) entries.push_back({pieces[0], pieces[1]});
        }
    }
    return bulletins;
}

void UIBulletinItemView::Describe(Description& d) {
    VELMOR_LINKS(d, lblTitle, lblContent);
}

void UIBulletinItemView::SetTitle(std::string title) {
    // Breaks are removed, not replaced, so words parted by nothing but a break run together.
    std::erase_if(title, [](char c) { return c == '\n' || c == '\r'; });
    lblTitle->SetText(title);
}

void UIBulletinItemView::SetContent(const std::string& content) {
    lblContent->SetText(content);
}

}  // namespace VelmorGames
