#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/GameComponent.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// One notice of the operator.
struct BulletinEntry {
    std::string Title, Content;
    bool operator==(const BulletinEntry&) const = default;
};

// The entries of each bulletin in the platform SDK's list {"bulletins": [{"message": "title#content&…"}]}.
// An entry without a content is passed over. Throws FormatError for anything else than such a list.
std::vector<std::vector<BulletinEntry>> ReadBulletins(std::string_view json);

class UIBulletinItemView : public GameComponent {
    VELMOR_CLASS(UIBulletinItemView);

    void SetTitle(std::string title);  // on one line
    void SetContent(const std::string& content);

    void Describe(Description& d) override;

private:
    Link<platform::Label> lblTitle, lblContent;
};

}  // namespace VelmorGames
