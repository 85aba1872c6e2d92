#pragma once

#include <string>
#include <string_view>

namespace VelmorGames {

class ISerializerStream;

// What writes its state into a stream as named values and reads it back.
class IUFSerializable {
public:
    virtual ~IUFSerializable() = default;
    virtual std::string_view ClassName() const = 0;
    virtual const std::string& Identifier() const = 0;
    virtual void Read(ISerializerStream& stream) = 0;
    virtual void Write(ISerializerStream& stream) const = 0;
};

}  // namespace VelmorGames
