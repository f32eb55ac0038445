/*
 * Reads and writes the values of a settings key on a named machine by two calls. The client
 * functions bind to that machine and pass the values as one run of bytes, and SettingsServer
 * answers from Hive::Machine on its side. Both ends share Pack and Unpack, so a change of the
 * layout must reach both.
 */
#include "platform/link/settings_calls.h"

#include "platform/base/bytes.h"

namespace platform {

namespace {

using namespace parameters;

Binding g_binding;  // each call has one of its own
constexpr Interface kSettingsService{"settings", 253, g_binding};

ORVID_CALL(kSettingsService, 0, ReadKey, (Text path, OutBytes& values, Texts& subKeys), kErrorFileNotFound);
ORVID_CALL(kSettingsService, 1, WriteKey, (Text path, Bytes values));

// Of each value: u32 type, u32 length of the name, the name, u32 length of the data, the data.
std::string Pack(std::span<const Setting> values) {
    ByteWriter bytes;
    for (const Setting& value : values) {
        // A value with the name "Address" and 9 bytes of data takes 4 + 4 + 7 + 4 + 9 = 28 bytes.
        bytes.Write(static_cast<uint32_t>(value.type));
        for (const std::string* text : {&value.name, &value.data}) {
            bytes.Write(static_cast<uint32_t>(text->size()));
            bytes.Bytes(*text);
        }
    }
    return bytes.Take();
}

// No bytes at all are a valid empty list. On false `values` may already hold some entries, so
// callers must heed the result.
bool Unpack(std::string_view bytes, std::vector<Setting>& values) {
    ByteReader reader(bytes);
    while (reader.Ok() && reader.Left() > 0) {
        Setting value;
        value.type = static_cast<SettingType>(reader.Read<uint32_t>());
        for (std::string* text : {&value.name, &value.data}) *text = reader.Bytes(reader.Read<uint32_t>());
        values.push_back(std::move(value));
    }
    return reader.Ok();
}

}  // namespace

Error ReadKeyOf(std::string_view machine, std::string_view path, KeyContents& contents) {
    Binding binding;
    binding.Bind(machine, kSettingsService);
    OutBytes values;
    // Cleared before the call, so that a failure leaves nothing of an earlier key.
    contents = {};
    if (const Error error = ReadKey(binding, path, values, contents.subKeys)) return error;
    return Unpack(values.All(), contents.values) ? 0 : kRpcBadStubData;
}

Error WriteKeyOf(std::string_view machine, std::string_view path, std::span<const Setting> values) {
    Binding binding;
    binding.Bind(machine, kSettingsService);
    return WriteKey(binding, path, Pack(values));
}

SettingsServer::SettingsServer() : m_calls(kSettingsService) {
    m_calls.Answer(ReadKey, [](Text path, OutBytes& values, Texts& subKeys) {
        const auto key = SettingsKey::Open(Hive::Machine, path);
        if (!key) return false;
        subKeys = key->SubKeys();
        return values.SetBytes(Pack(key->Values()));
    });
    m_calls.Answer(WriteKey, [](Text path, Bytes bytes) -> Error {
        std::vector<Setting> values;
        // All is unpacked before anything is written, so a damaged request changes no setting.
        if (!Unpack(bytes, values)) return kRpcBadStubData;
        return WriteSettings(Hive::Machine, path, values);
    });
}

}  // namespace platform
