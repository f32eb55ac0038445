// What programs ask of the group service, which does on all signs of a group what others do on one. Connect once, then
// call:
//
//     using namespace groupclient;
//
//     if (lxgsConnect(".") == 0) lxgsBlankSign(group);
//
// Every procedure gives 0 or an error; what fails on the way is told in platform/link/calls.h. What a group is to do
// fails with 2250 while it is not connected. 0 does not say that a sign obeyed, since commands go to the members in the
// background: ask lxgsGetFailedSigns afterwards.
//
// After the service has started, groups are connected again. Whoever asks or tells them something meanwhile waits for
// that, up to ten seconds.
//
// Groups are numbers of the grouping database. Texts in buffers have a closing zero.
#pragma once

#include "common/sign_groups.h"
#include "platform/link/calls.h"

namespace groupclient {

using namespace platform::parameters;

inline constexpr Error kErrorNotConnected = 2250;

inline platform::Binding GroupServiceBinding;
inline constexpr platform::Interface kGroupService{"lxgsrpc", 255, GroupServiceBinding};

#define CALL(...) ORVID_CALL(kGroupService, __VA_ARGS__)

CALL(0, lxgsPing, ());
CALL(1, lxgsTestService, (OutBytes & text));

// --- Groups. Connecting one takes seconds: its members are invited over the network.
CALL(2, lxgsConnectGroup, (Long group));
CALL(3, lxgsDisconnectGroup, (Long group));
CALL(4, lxgsIsGroupConnected, (Long group, Long& isConnected));

// All that this computer takes part in, one after another; `mode` is an LX_GROUP_MODE. `found` is 1, and -1 behind the
// last one. The names of this computer's signs in it have tabs between them; none are given where the room is too
// small.
CALL(5, lxgsGetConnectedGroupCount, (Long & count));
CALL(6, lxgsGetFirstConnectedGroupStatus, (Long & port, Long& group, Long& mode, OutBytes& signs, Long& found));
CALL(7, lxgsGetNextConnectedGroupStatus, (Long & port, Long& group, Long& mode, OutBytes& signs, Long& found));

// The signs of that kind on all computers, after some seconds: a line for each computer, with tabs between its address,
// its name and its signs.
CALL(8, lxgsEnumSigns, (Long rows, Long columns, Long color, OutBytes& computers));

// --- What the signs of a group do, as the procedures of libs/signclient/signclient.h have it; but rows and columns
// count from 1, and a window is moved where neither is 0. Files go by their names in a library: "News", "Intro.SQX".
CALL(9, lxgsBlankSign, (Long group));
CALL(10, lxgsStopSequence, (Long group));
CALL(11, lxgsDimSign, (Long group, Long mode, Long level));
CALL(12, lxgsPlaySequence, (Long group, Long mode, Long count, Text library, Text file));
CALL(13, lxgsSelectFrame, (Long group, Long frame));
CALL(14, lxgsPlaySchedule, (Long group, Text library, Text file));
CALL(15, lxgsEndSchedule, (Long group));
CALL(16, lxgsSetWindowState, (Long group, Long window, Long open, Long row, Long column));
CALL(17, lxgsSendRTD, (Long group, Long input, Bytes data, Long offset));

// --- Files. A list has a tab after each path.

// How the members' copies stand, after some seconds: a line for each, with tabs between its state (LxGroupFileState),
// the computer's name and address, the library and the file. Flag 1: the members have the file under the same path.
// `found` is 0 for a group that is not connected.
CALL(18, lxgsGetFileStatus, (Long group, Text files, Long flags, OutBytes& lines, Long& found));

// Flags: 1 also where the member's copy is as new, 2 to the same path. `slot` is where the files wait and what their
// progress is told under; it stays as it is when nothing is sent.
CALL(19, lxgsSendFile, (Long group, Text files, Long flags, InOut<Long> slot));
CALL(20, lxgsCancelSendFile, (Long group, Long slot, Long unused));

// A pipe, "\\.\pipe\…", out of which the caller reads the group's progress; -1 when it cannot be made. Group 0 is for
// what concerns all groups.
CALL(21, lxgsSetUpPipeMessaging, (Long group, Text name, Long& pipe));
CALL(22, lxgsClosePipeMessaging, (Long group, Long pipe));

// The clocks of all members, in universal time. Days of the week count from Sunday, 0.
CALL(23, lxgsSetSystemTime,
     (Long group, Short year, Short month, Short dayOfWeek, Short day, Short hour, Short minute, Short second,
      Short milliseconds));

// --- The grouping database. A search gives one member after another, as a tag_LX_GRP_MEMBER_DATA, and 87 behind the
// last one: the members themselves, or all signs, those of nested groups in their place. Groups end with -1.
CALL(24, lxgsFindMemberOpen, (Long group, Long& search));  // 0 when it fails
CALL(25, lxgsFindNextSignMember, (Long search, OutBytes& member));
CALL(26, lxgsFindNextMember, (Long search, OutBytes& member));
CALL(27, lxgsFindMemberClose, (Long search));
CALL(28, lxgsGetFirstGroupID, (Long & group));
CALL(29, lxgsGetNextGroupID, (Long & group));

CALL(30, lxgsClearGroupLogMMF, ());

// The signs of a connected group that did not do what they were told last, or are not there. Waits up to so long for
// their answers. A line for each, with tabs between its status (of kGroupStatusTexts; 4 where nobody answers, 7 where
// nobody did at that time), its name, its computer's name and the status as a text.
CALL(31, lxgsGetFailedSigns, (Long group, Long milliseconds, OutBytes& signs));

#undef CALL

// A process is connected to one computer at a time; "." is this one. 0 when the service answers.
inline Error lxgsConnect(Text server) {
    GroupServiceBinding.Bind(server, kGroupService);
    return lxgsPing();
}

inline void lxgsDisconnect() {
    GroupServiceBinding.Release();
}

}  // namespace groupclient
