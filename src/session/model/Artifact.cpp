/*
 * Ties an item to its artifact record and passes that record's first attribute to the card that
 * wears it. Update looks the record up again for a new id, and the texts, images and bonus follow
 * it. The wearer is held weakly, so a worn piece doesn't keep its card alive.
 */
#include "session/model/Artifact.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Card.h"

namespace VelmorGames {

Artifact::Artifact(int32_t id, int32_t localId) {
    LocalId = localId;
    Update(id);
}

Artifact::Artifact(const Template::ArtifactTemplate& record) : m_template(&record) {
    type = Type::kArtifact;
    Id = record.Id;
    LocalId = -1;
}

std::shared_ptr<Artifact> Artifact::Create(int32_t id) {
    const auto* const record = ConfigManager::Instance().FindArtifactTemplate(id);
    return record ? std::make_shared<Artifact>(*record) : nullptr;
}

void Artifact::Update(int32_t id) {
    Id = id;
    m_template = ConfigManager::Instance().FindArtifactTemplate(id);
}

void Artifact::Equip(const std::shared_ptr<Card>& card) {
    OwenCard = card;
    if (const auto bonus = FirstProperty()) card->AddPropertieValue(*bonus);
}

// The bonus is read from the current record here just as in Equip, so the two cancel out as long
// as the id is the same at both calls. A card that is already gone is skipped.
void Artifact::UnEquip() {
    const std::shared_ptr<Card> card = OwenCard.lock();
    const auto bonus = FirstProperty();
    if (card && bonus) card->SubPropertieValue(*bonus);
    OwenCard.reset();
}

std::string Artifact::Name() const {
    return m_template ? LanguageManager::GetText(m_template->NameText) : "";
}

std::string Artifact::Description() const {
    return m_template ? LanguageManager::GetText(m_template->DescriptionText) : "";
}

std::string Artifact::IconPath() const {
    return m_template ? "UI/Thumbs/Artifact/" + m_template->Icon + ".png" : "";
}

// Puts "_big" before the ending: "a.png" becomes "a_big.png". A name without ".png" comes back
// unchanged.
std::string Artifact::BigImage() const {
    std::string image = m_template ? std::string(m_template->Icon) : "";
    const size_t ending = image.find(".png");
    return ending == std::string::npos ? image : image.replace(ending, 4, "_big.png");
}

std::optional<CardPropertyAttribute> Artifact::FirstProperty() const {
    if (!m_template || m_template->Attributes.empty()) return std::nullopt;
    const auto& first = m_template->Attributes.front();
    return CardPropertyAttribute(first.Id, first.Type, first.Num);
}

}  // namespace VelmorGames
