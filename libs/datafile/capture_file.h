// A capture file (CPX) tells the capture service how to make commands of the bytes that arrive at a port: which
// transmissions it recognises, and what each of them does. It is an object archive; every object begins with a version,
// which is 1, and has its fields in the order in which they are declared here.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/item_list.h"
#include "platform/store/archive.h"

// Adds a copy before that item, or at the end for a negative index. Gives its index; -1 when there is no such item.
template <class Item>
int AddCopy(std::vector<Item>& items, int index, const Item& source) {
    return index < static_cast<int>(items.size()) ? AddItem(items, index, source) : -1;
}

// Where bytes come from or go to.
class CLxFileCRtdPort {
public:
    static constexpr char kClassName[] = "CLxFileCRtdPort";
    enum { kNone = -1, kSerial = 0, kIpxSocket = 1 };

    const std::string& GetName() const { return m_name; }
    int GetType() const { return m_type; }
    int GetPort() const { return m_port; }  // the number of the COM port or of the IPX socket
    int GetBaud() const { return m_baud; }
    int GetDatabits() const { return m_databits; }
    const std::string& GetParity() const { return m_parity; }  // only its first letter counts: N, E or O
    // The transmission that runs when a line of the input changes, or -1.
    int GetCTSTrans() const { return m_ctsTrans; }
    int GetDSRTrans() const { return m_dsrTrans; }
    int GetRLSDTrans() const { return m_rlsdTrans; }
    int GetRINGTrans() const { return m_ringTrans; }

    void SetName(std::string_view name) { m_name = name; }
    void SetType(int type) { m_type = type; }
    void SetPort(int port) { m_port = port; }
    void SetBaud(int baud) { m_baud = baud; }
    void SetDatabits(int databits) { m_databits = databits; }
    void SetParity(std::string_view parity) { m_parity = parity; }
    void SetCTSTrans(int transmission) { m_ctsTrans = transmission; }
    void SetDSRTrans(int transmission) { m_dsrTrans = transmission; }
    void SetRLSDTrans(int transmission) { m_rlsdTrans = transmission; }
    void SetRINGTrans(int transmission) { m_ringTrans = transmission; }

    std::string GetDescription() const;  // "Scores - COM1,9600,8,N"; empty without a type

    // The same COM port with the same settings, or the same socket. What has no type equals nothing, not even itself.
    bool operator==(const CLxFileCRtdPort& other) const;

    void Serialize(platform::ArchiveWriter& archive) const;
    bool Serialize(platform::ArchiveReader& archive);

private:
    template <class Port>
    static auto Fields(Port& port);

    std::string m_name;
    int32_t m_type = kNone;
    int32_t m_port = 0;
    int32_t m_baud = 0;
    int32_t m_databits = 8;
    std::string m_parity = "N";
    int32_t m_ctsTrans = -1;
    int32_t m_dsrTrans = -1;
    int32_t m_rlsdTrans = -1;
    int32_t m_ringTrans = -1;
};

// A rule by which a transmission is recognised: its first byte, its last byte or length, or a byte in between. A byte
// fits when it lies in the range or is one of the single values.
class CLxFileCRtdSync {
public:
    static constexpr char kClassName[] = "CLxFileCRtdSync";
    enum { kStart = 0, kEnd = 1, kOffset = 2 };

    int GetType() const { return m_type; }
    int GetEndLength() const { return m_endLength; }  // also ends a transmission; none below 1
    int GetOffset() const { return m_offset; }        // from 0
    int GetRangeFirst() const { return m_rangeFirst; }
    int GetRangeLast() const { return m_rangeLast; }
    int GetIndivByteCount() const { return static_cast<int>(m_indivBytes.size()); }
    uint16_t GetIndivByte(int index) const;  // 0xFFFF when there is none

    void SetType(int type) { m_type = type; }
    void SetEndLength(int length) { m_endLength = length; }
    void SetOffset(int offset) { m_offset = offset; }
    void SetRangeFirst(int first) { m_rangeFirst = first; }
    void SetRangeLast(int last) { m_rangeLast = last; }

    std::string GetDescription() const;  // "Sync Offset 3"

    void Serialize(platform::ArchiveWriter& archive) const;
    bool Serialize(platform::ArchiveReader& archive);

private:
    template <class Sync>
    static auto Fields(Sync& sync);

    int32_t m_type = kOffset;
    int32_t m_endLength = 0;
    int32_t m_offset = 1;
    int32_t m_rangeFirst = 0;
    int32_t m_rangeLast = 0;

public:
    std::vector<uint16_t> m_indivBytes;
};

// What is done when a transmission was recognised.
class CLxFileCRtdCmd {
public:
    static constexpr char kClassName[] = "CLxFileCRtdCmd";

    int GetCommand() const { return m_command; }
    int GetParamsCount() const { return static_cast<int>(m_params.size()); }
    std::string GetParam(int index) const;  // empty when there is none

    void SetCommand(int command) { m_command = command; }

    void Serialize(platform::ArchiveWriter& archive) const;
    bool Serialize(platform::ArchiveReader& archive);

private:
    template <class Command>
    static auto Fields(Command& command);

    int32_t m_command = -1;

public:
    std::vector<std::string> m_params;
};

class CLxFileCRtdTrans {
public:
    static constexpr char kClassName[] = "CLxFileCRtdTrans";

    bool GetEnabled() const { return m_enabled != 0; }
    const std::string& GetDescription() const { return m_description; }
    void SetEnabled(bool enabled) { m_enabled = enabled; }
    void SetDescription(std::string_view description) { m_description = description; }

    int GetSyncCount() const { return static_cast<int>(m_syncs.size()); }
    const CLxFileCRtdSync* GetSyncPtr(int index) const { return ItemAt(m_syncs, index); }
    CLxFileCRtdSync* GetSyncPtr(int index) { return ItemAt(m_syncs, index); }
    int AddSync(int index, const CLxFileCRtdSync& source = {}) { return AddCopy(m_syncs, index, source); }
    bool RemoveSync(int index) { return RemoveItem(m_syncs, index); }
    void RemoveAllSyncs() { m_syncs.clear(); }

    int GetCmdCount() const { return static_cast<int>(m_cmds.size()); }
    const CLxFileCRtdCmd* GetCmdPtr(int index) const { return ItemAt(m_cmds, index); }
    CLxFileCRtdCmd* GetCmdPtr(int index) { return ItemAt(m_cmds, index); }
    int AddCmd(int index, const CLxFileCRtdCmd& source = {}) { return AddCopy(m_cmds, index, source); }
    bool RemoveCmd(int index) { return RemoveItem(m_cmds, index); }
    void RemoveAllCmds() { m_cmds.clear(); }

    void Serialize(platform::ArchiveWriter& archive) const;
    bool Serialize(platform::ArchiveReader& archive);

private:
    template <class Transmission>
    static auto Fields(Transmission& transmission);

    int32_t m_enabled = 1;
    std::string m_description;
    std::vector<CLxFileCRtdSync> m_syncs;
    std::vector<CLxFileCRtdCmd> m_cmds;
};

class CLxFileCRtd {
public:
    const std::string& GetPath() const { return m_path; }
    const std::string& GetFileDescription() const { return m_fileDescription; }
    int GetMaxTransLength() const { return m_maxTransLength; }  // in bytes, while the end is not found
    void SetFileDescription(std::string_view description) { m_fileDescription = description; }
    void SetMaxTransLength(int length) { m_maxTransLength = length; }

    int GetTransCount() const { return static_cast<int>(m_transmissions.size()); }
    const CLxFileCRtdTrans* GetTransPtr(int index) const { return ItemAt(m_transmissions, index); }
    CLxFileCRtdTrans* GetTransPtr(int index) { return ItemAt(m_transmissions, index); }
    int AddTrans(int index, const CLxFileCRtdTrans& source = {}) { return AddCopy(m_transmissions, index, source); }
    bool RemoveTrans(int index) { return RemoveItem(m_transmissions, index); }
    void RemoveAllTransmissions() { m_transmissions.clear(); }

    const CLxFileCRtdPort* GetInputPtr() const { return &m_input; }
    CLxFileCRtdPort* GetInputPtr() { return &m_input; }

    int GetOutputCount() const { return static_cast<int>(m_outputs.size()); }
    const CLxFileCRtdPort* GetOutputPtr(int index) const { return ItemAt(m_outputs, index); }
    CLxFileCRtdPort* GetOutputPtr(int index) { return ItemAt(m_outputs, index); }
    int AddOutput(int index, const CLxFileCRtdPort& source = {}) { return AddCopy(m_outputs, index, source); }
    bool RemoveOutput(int index) { return RemoveItem(m_outputs, index); }
    void RemoveAllOutputs() { m_outputs.clear(); }

    void DeleteContents();  // the description, the transmissions and the outputs

    // The path is kept for WriteFile. A file that cannot be read, is damaged or of another version leaves the contents
    // deleted.
    bool ReadFile(std::string_view path);
    [[nodiscard]] bool WriteFile() const;

    void Serialize(platform::ArchiveWriter& archive) const;
    bool Serialize(platform::ArchiveReader& archive);

private:
    template <class File>
    static auto Fields(File& file);

    std::string m_path;  // not in the file
    std::string m_fileDescription;
    std::vector<CLxFileCRtdTrans> m_transmissions;
    std::vector<CLxFileCRtdPort> m_outputs;
    CLxFileCRtdPort m_input;
    int32_t m_maxTransLength = 0;
};
