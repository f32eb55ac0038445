#include "libs/datafile/capture_file.h"

#include <concepts>
#include <tuple>

#include "platform/base/text.h"
#include "platform/files/file.h"

using platform::ArchiveReader;
using platform::ArchiveWriter;
using platform::Format;

namespace {

constexpr int32_t kVersion = 1;

// What lists hold as objects, each behind the name of its class.
template <class Item>
concept Object = requires {
    Item::kClassName;
};

void Write(ArchiveWriter& archive, std::integral auto number) {
    archive.Number(number);
}
void Write(ArchiveWriter& archive, const std::string& text) {
    archive.Text(text);
}
void Write(ArchiveWriter& archive, const CLxFileCRtdPort& port) {
    port.Serialize(archive);
}
template <class Value>
void Write(ArchiveWriter& archive, const std::vector<Value>& values) {
    archive.Count(static_cast<uint32_t>(values.size()));
    for (const Value& value : values) Write(archive, value);
}
template <Object Item>
void Write(ArchiveWriter& archive, const std::vector<Item>& items) {
    archive.Count(static_cast<uint32_t>(items.size()));
    for (const Item& item : items) {
        archive.BeginObject(Item::kClassName);
        item.Serialize(archive);
    }
}

template <class... Field>
void WriteObject(ArchiveWriter& archive, const std::tuple<Field&...>& fields) {
    archive.Number(kVersion);
    std::apply([&](auto&... field) { (Write(archive, field), ...); }, fields);
}

template <std::integral Number>
bool Read(ArchiveReader& archive, Number& number) {
    number = archive.Number<Number>();
    return archive.Ok();
}
bool Read(ArchiveReader& archive, std::string& text) {
    text = archive.Text();
    return archive.Ok();
}
bool Read(ArchiveReader& archive, CLxFileCRtdPort& port) {
    return port.Serialize(archive);
}
template <class Value>
bool Read(ArchiveReader& archive, std::vector<Value>& values) {
    values.resize(archive.Count());
    for (Value& value : values)
        if (!Read(archive, value)) return false;
    return archive.Ok();
}
template <Object Item>
bool Read(ArchiveReader& archive, std::vector<Item>& items) {
    items.clear();
    for (uint32_t left = archive.Count(); left > 0; --left)
        if (archive.BeginObject({Item::kClassName}).empty() || !items.emplace_back().Serialize(archive)) return false;
    return archive.Ok();
}

template <class... Field>
bool ReadFields(ArchiveReader& archive, const std::tuple<Field&...>& fields) {
    return std::apply([&](auto&... field) { return (Read(archive, field) && ...); }, fields);
}

// Nobody knows how long an object of another version is, so nothing behind it can be read either.
template <class... Field>
bool ReadObject(ArchiveReader& archive, const std::tuple<Field&...>& fields) {
    return archive.Number<int32_t>() == kVersion && ReadFields(archive, fields);
}

}  // namespace

template <class Port>
auto CLxFileCRtdPort::Fields(Port& port) {
    return std::tie(port.m_name, port.m_type, port.m_port, port.m_baud, port.m_databits, port.m_parity, port.m_ctsTrans,
                    port.m_dsrTrans, port.m_rlsdTrans, port.m_ringTrans);
}
void CLxFileCRtdPort::Serialize(ArchiveWriter& archive) const {
    WriteObject(archive, Fields(*this));
}
bool CLxFileCRtdPort::Serialize(ArchiveReader& archive) {
    return ReadObject(archive, Fields(*this));
}

std::string CLxFileCRtdPort::GetDescription() const {
    if (m_type == kSerial)
        return Format("%s - COM%d,%d,%d,%s", m_name.c_str(), m_port, m_baud, m_databits, m_parity.c_str());
    if (m_type == kIpxSocket) return Format("%s - IPX Socket - %d", m_name.c_str(), m_port);
    return {};
}

bool CLxFileCRtdPort::operator==(const CLxFileCRtdPort& other) const {
    if (m_type != other.m_type || m_port != other.m_port) return false;
    if (m_type == kIpxSocket) return true;
    return m_type == kSerial && m_baud == other.m_baud && m_databits == other.m_databits &&
           m_parity.substr(0, 1) == other.m_parity.substr(0, 1);
}

template <class Sync>
auto CLxFileCRtdSync::Fields(Sync& sync) {
    return std::tie(sync.m_type, sync.m_endLength, sync.m_offset, sync.m_rangeFirst, sync.m_rangeLast,
                    sync.m_indivBytes);
}
void CLxFileCRtdSync::Serialize(ArchiveWriter& archive) const {
    WriteObject(archive, Fields(*this));
}
bool CLxFileCRtdSync::Serialize(ArchiveReader& archive) {
    return ReadObject(archive, Fields(*this));
}

uint16_t CLxFileCRtdSync::GetIndivByte(int index) const {
    return ItemOr(m_indivBytes, index, 0xFFFF);
}

std::string CLxFileCRtdSync::GetDescription() const {
    switch (m_type) {
        case kStart:
            return "Start Char";
        case kEnd:
            return m_endLength > 0 ? Format("End Char  Len: %d", m_endLength) : "End Char";
        case kOffset:
            return Format("Sync Offset %d", m_offset);
        default:
            return {};
    }
}

template <class Command>
auto CLxFileCRtdCmd::Fields(Command& command) {
    return std::tie(command.m_command, command.m_params);
}
void CLxFileCRtdCmd::Serialize(ArchiveWriter& archive) const {
    WriteObject(archive, Fields(*this));
}
bool CLxFileCRtdCmd::Serialize(ArchiveReader& archive) {
    return ReadObject(archive, Fields(*this));
}

std::string CLxFileCRtdCmd::GetParam(int index) const {
    return ItemOr(m_params, index);
}

template <class Transmission>
auto CLxFileCRtdTrans::Fields(Transmission& transmission) {
    return std::tie(transmission.m_enabled, transmission.m_description, transmission.m_syncs, transmission.m_cmds);
}
void CLxFileCRtdTrans::Serialize(ArchiveWriter& archive) const {
    WriteObject(archive, Fields(*this));
}
bool CLxFileCRtdTrans::Serialize(ArchiveReader& archive) {
    return ReadObject(archive, Fields(*this));
}

template <class File>
auto CLxFileCRtd::Fields(File& file) {
    return std::tie(file.m_fileDescription, file.m_transmissions, file.m_outputs, file.m_input, file.m_maxTransLength);
}
void CLxFileCRtd::Serialize(ArchiveWriter& archive) const {
    WriteObject(archive, Fields(*this));
}
bool CLxFileCRtd::Serialize(ArchiveReader& archive) {
    return ReadObject(archive, Fields(*this));
}

void CLxFileCRtd::DeleteContents() {
    m_fileDescription.clear();
    RemoveAllTransmissions();
    RemoveAllOutputs();
}

bool CLxFileCRtd::ReadFile(std::string_view path) {
    m_path = path;
    DeleteContents();
    std::string bytes;
    if (platform::ReadWhole(m_path, bytes)) return false;
    ArchiveReader archive(bytes);
    CLxFileCRtd read = *this;
    if (!read.Serialize(archive)) return false;
    *this = std::move(read);
    return true;
}

bool CLxFileCRtd::WriteFile() const {
    ArchiveWriter archive;
    Serialize(archive);
    return platform::WriteWhole(m_path, archive.Data()) == 0;
}
