/*
 * Turns the parameters of a call into the bytes of a message and back. Write and Read walk a list
 * of arguments in its order and skip those that do not travel the given way. The message itself
 * tells neither names nor kinds, so both sides must use equal lists. Write only appends; what the
 * message held before stays in front.
 */
#include "platform/link/marshal.h"

#include <algorithm>

namespace platform {
namespace {

constexpr size_t kMostTexts = 0xFFFF;

// The type of `value` sets how many bytes go out, in the order of this machine's memory. Sizes are
// therefore cast first, to the width that Read takes.
template <class T>
void Append(std::string& message, T value) {
    message.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void AppendBytes(std::string& message, std::string_view bytes) {
    Append(message, static_cast<uint32_t>(bytes.size()));
    message += bytes;
}

// A text ends at its first zero, whatever lies behind it.
void AppendText(std::string& message, std::string_view text) {
    AppendBytes(message, text.substr(0, text.find('\0')));
    message += '\0';
}

// "abc" comes as the length 3, three bytes and a zero: 8 bytes in all. A zero inside the text is
// refused, since AppendText cuts there. `ok` is only ever set to false, so one bad text fails the
// whole message.
std::string_view ReadText(ByteReader& message, bool& ok) {
    std::string_view text = message.Bytes(message.Read<uint32_t>());
    if (text.find('\0') != text.npos || message.Read<char>() != '\0') ok = false;
    return text;
}

bool Travels(const Argument& argument, Marshal::Way way) {
    return way == Marshal::There ? argument.goes : argument.returns;
}

}  // namespace

void Marshal::Write(Way way, std::span<const Argument> arguments, std::string& message) {
    for (const Argument& argument : arguments) {
        if (!Travels(argument, way)) continue;
        switch (argument.kind) {
            case Argument::InText:
                AppendText(message, *static_cast<const std::string_view*>(argument.at));
                break;
            case Argument::InBytes:
                AppendBytes(message, *static_cast<const Bytes*>(argument.at));
                break;
            case Argument::Number:
                message.append(static_cast<const char*>(argument.at), argument.size);
                break;
            case Argument::String:
                AppendText(message, *static_cast<const std::string*>(argument.at));
                break;
            case Argument::Buffer: {
                const auto& buffer = *static_cast<const OutBytes*>(argument.at);
                if (way == There)
                    Append(message, static_cast<uint32_t>(std::min(buffer.m_room, kLongestMessage)));
                else
                    AppendBytes(message, buffer.m_bytes);
                break;
            }
            case Argument::Strings: {
                const auto& texts = *static_cast<const std::vector<std::string>*>(argument.at);
                const size_t count = std::min(texts.size(), kMostTexts);
                Append(message, static_cast<uint16_t>(count));
                for (size_t i = 0; i < count; ++i) AppendText(message, texts[i]);
                break;
            }
        }
    }
}

bool Marshal::Read(Way way, std::span<const Argument> arguments, ByteReader& message) {
    bool ok = true;
    for (const Argument& argument : arguments) {
        if (!Travels(argument, way)) continue;
        switch (argument.kind) {
            case Argument::InText:
                *static_cast<std::string_view*>(argument.at) = ReadText(message, ok);
                break;
            case Argument::InBytes:
                *static_cast<Bytes*>(argument.at) = message.Bytes(message.Read<uint32_t>());
                break;
            case Argument::Number:
                if (std::string_view bytes = message.Bytes(argument.size); !bytes.empty())
                    std::memcpy(argument.at, bytes.data(), bytes.size());
                break;
            case Argument::String:
                *static_cast<std::string*>(argument.at) = ReadText(message, ok);
                break;
            case Argument::Buffer: {
                auto& buffer = *static_cast<OutBytes*>(argument.at);
                const uint32_t size = message.Read<uint32_t>();
                // The service gets a buffer with the caller's room. On the way back the bytes must
                // fit that room: 5 bytes for a room of 4 make SetBytes fail, and Read with it.
                if (way == There)
                    buffer.m_room = std::min<size_t>(size, kLongestMessage);
                else
                    ok &= buffer.SetBytes(message.Bytes(size));
                break;
            }
            case Argument::Strings: {
                auto& texts = *static_cast<std::vector<std::string>*>(argument.at);
                texts.clear();
                // The count comes from the message and may promise more than follows; the first
                // text that fails ends the loop.
                for (size_t count = message.Read<uint16_t>(); count && ok && message.Ok(); --count)
                    texts.emplace_back(ReadText(message, ok));
                break;
            }
        }
    }
    // Bytes left over mean that the two sides disagree about the parameters, so they fail the
    // message just as missing ones do.
    return ok && message.Ok() && message.Left() == 0;
}

}  // namespace platform
