// The way of every program to the group service of this computer, which does on all signs of a group what CLxCmnSS does
// on one. It tells no reasons: operations succeed or fail.
#pragma once

#include <ctime>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/groupclient/groupclient.h"

// How a file stands on one computer of a group.
struct tag_LX_GRP_FILE_STATUS {
    uint32_t state = 0;  // LxGroupFileState
    std::string machine;
    std::string address;
    std::string library;
    std::string file;
    std::string refusal = {};  // why the computer did not take it
};

// One that is not there, or did not do what its group was told last.
struct FailedGroupSign {
    std::string name;
    std::string machine;
    bool isMissing = false;
    std::string reason = {};

    bool operator==(const FailedGroupSign&) const = default;
};

// A process has one connection, which any number of threads may use at once. Some operations take seconds; windows ask
// through libs/asking/ask_service.h.
class CLxCmnGS {
public:
    using Text = std::string_view;
    using Texts = std::vector<std::string>;

    CLxCmnGS() = default;
    CLxCmnGS(const CLxCmnGS&) = delete;
    CLxCmnGS& operator=(const CLxCmnGS&) = delete;

    static bool ConnectService();
    static bool IsConnected();
    static void DisconnectService();
    bool TestService(std::string& text);

// An operation that has the parameters of its procedure, see libs/groupclient/groupclient.h.
#define OPERATION(name, procedure)                                         \
    template <class... A>                                                  \
    bool name(A&&... arguments) {                                          \
        return Ask(groupclient::procedure, std::forward<A>(arguments)...); \
    }

    // --- Groups that this computer takes part in
    OPERATION(ConnectGroup, lxgsConnectGroup)
    OPERATION(DisconnectGroup, lxgsDisconnectGroup)
    bool IsGroupConnected(int32_t group);
    int32_t GetConnectedGroupCount();
    // False behind the last one. All callers share one position.
    bool GetFirstConnectedGroupStatus(int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs);
    bool GetNextConnectedGroupStatus(int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs);

    // A line for each computer that has signs of that kind; false when none has. ParseMachineListing takes it apart and
    // adds the signs to the list.
    bool GetAvailableSignList(int32_t rows, int32_t columns, tag_LX_SIGN_COLOR color, Texts& lines);
    static void ParseMachineListing(Text line, std::string& machine, std::string& address, Texts& signs);

    // --- What the signs of a group do
    OPERATION(BlankSign, lxgsBlankSign)
    OPERATION(StopSequence, lxgsStopSequence)
    OPERATION(DimSign, lxgsDimSign)
    OPERATION(PlaySequence, lxgsPlaySequence)
    OPERATION(SelectFrame, lxgsSelectFrame)
    OPERATION(PlaySchedule, lxgsPlaySchedule)
    OPERATION(EndSchedule, lxgsEndSchedule)
    OPERATION(SetWindowState, lxgsSetWindowState)
    OPERATION(SendRTD, lxgsSendRTD)
    [[nodiscard]] bool SetSystemTime(int32_t group, const std::tm& universal, int milliseconds);

    // Waits up to so long for what the signs answer to the last command.
    bool GetFailedSigns(int32_t group, int32_t milliseconds, std::vector<FailedGroupSign>& signs);

    // --- Files. Flags as lxgsGetFileStatus and lxgsSendFile have them. A group that is not connected has no records.
    bool GetFileStatus(int32_t group, const Texts& files, int32_t flags, std::vector<tag_LX_GRP_FILE_STATUS>& records);
    int32_t SendFile(int32_t group, const Texts& files, int32_t flags);  // the slot to cancel it by; -1 when it fails
    [[nodiscard]] bool CancelSendFile(int32_t group, int32_t slot);

    // A pipe of that name, "\\.\pipe\…", tells the progress of the group. 0 when there is none.
    int32_t SetUpPipeMessaging(int32_t group, Text name);
    OPERATION(ClosePipeMessaging, lxgsClosePipeMessaging)

    // --- The grouping database of the service. False behind the last group or member.
    bool GetFirstGroupID(int32_t& group);
    bool GetNextGroupID(int32_t& group);
    int32_t FindMemberOpen(int32_t group);  // 0 when it fails
    bool FindNextMember(int32_t search, tag_LX_GRP_MEMBER_DATA& member);
    bool FindNextSignMember(int32_t search, tag_LX_GRP_MEMBER_DATA& member);  // also those of nested groups
    OPERATION(FindMemberClose, lxgsFindMemberClose)

    OPERATION(ClearGroupLogMMF, lxgsClearGroupLogMMF)

#undef OPERATION

private:
    template <class Procedure>
    static bool AskStatus(const Procedure& procedure, int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs);

    // Connects where nobody has, or where another thread has just disconnected.
    template <class Procedure, class... A>
    static bool Ask(const Procedure& procedure, A&&... arguments) {
        platform::Error error = procedure(arguments...);
        if (error == platform::kRpcInvalidBinding && ConnectService()) error = procedure(arguments...);
        return error == 0;
    }
};
