/*
 * Fills two maps from the message catalogue in the constructor, id to type and back, and only
 * looks things up in them afterwards.
 */
#include "codec/ProtoProvider.h"

namespace VelmorGames {

LibClientProtoProvider::LibClientProtoProvider() {
    for (const Codec::RecordType* type : Protocol::AllMessages()) {
        m_typesById.emplace(type->m_messageId, type);
        m_idsByType.emplace(type, type->m_messageId);
    }
}

const Codec::RecordType* LibClientProtoProvider::GetTypeById(int32_t id) const {
    const auto found = m_typesById.find(id);
    return found != m_typesById.end() ? found->second : nullptr;
}

int32_t LibClientProtoProvider::GetIdByType(const Codec::RecordType& type) const {
    // The key is the type's address, so a copy of a type isn't found.
    const auto found = m_idsByType.find(&type);
    return found != m_idsByType.end() ? found->second : 0;
}

}  // namespace VelmorGames
