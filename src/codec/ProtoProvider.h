#pragma once

#include <map>

#include "codec/RecordType.h"
#include "protocol/MessageIds.h"

namespace VelmorGames {

// Limits of the protocol; the transport has its own.
struct ProtoConst {
    static constexpr int32_t MAX_PACKAGE_LENGTH = 262144;
    static constexpr int32_t SEND_MAX_BUFFER_SIZE = 4096;
};

// Which message travels under which id.
class IProtoProvider {
public:
    virtual ~IProtoProvider() = default;

    // Null when no message has this id.
    virtual const Codec::RecordType* GetTypeById(int32_t id) const = 0;
    // 0 when the type is no message of the table.
    virtual int32_t GetIdByType(const Codec::RecordType& type) const = 0;
};

// The whole catalogue, with a constant MsgId_<Name> for each message. Never changes.
class LibClientProtoProvider : public IProtoProvider, public Protocol::MessageIds {
public:
    LibClientProtoProvider();

    const Codec::RecordType* GetTypeById(int32_t id) const override;
    int32_t GetIdByType(const Codec::RecordType& type) const override;

    const std::map<int32_t, const Codec::RecordType*>& IDTypeMap() const { return m_typesById; }
    const std::map<const Codec::RecordType*, int32_t>& TypeIDMap() const { return m_idsByType; }

private:
    std::map<int32_t, const Codec::RecordType*> m_typesById;
    std::map<const Codec::RecordType*, int32_t> m_idsByType;
};

}  // namespace VelmorGames
