// A group service that does what a test says, beside the grouping database of the test's own computer.
#pragma once

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "common/group_progress.h"
#include "libs/datafile/group_database.h"
#include "libs/groupclient/groupclient.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/link/pipe.h"
#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"

// Answers the calls of the group service from inside a test. Calls about groups and their members
// go to a real CLxFileGroup, while connections, failed signs, file states and the progress of a
// sending come from what the test has set. Blanking, playing, sending, cancelling and closing the
// pipe leave notes, which Take hands to the test. m_lock guards the database, the connections, the
// failed signs and the notes.
class ScriptedGroups : public platform::CallServer {
public:
    static constexpr uint32_t kSlot = 3;

    ScriptedGroups() : CallServer(groupclient::kGroupService) {
        using namespace groupclient;
        Answer(lxgsPing, [] {});
        Answer(lxgsEnumSigns,
               [this](Long rows, Long, Long, OutBytes& text) { return text.SetText(rows == 16 ? computers : ""); });
        Answer(lxgsGetFirstGroupID, [this](Long& group) { group = Database()->GetFirstGroupID(); });
        Answer(lxgsGetNextGroupID, [this](Long& group) { group = Database()->GetNextGroupID(); });
        Answer(lxgsFindMemberOpen,
               [this](Long group, Long& search) { search = static_cast<Long>(Database()->FindMemberOpen(group)); });
        // The handle of an open search travels as a Long and is turned back here. The answer is
        // false once no sign is left, and bytes are set only for a sign that was found.
        Answer(lxgsFindNextSignMember, [this](Long search, OutBytes& data) {
            tag_LX_GRP_MEMBER_DATA member;
            return Database()->FindNextSignMember(static_cast<uint32_t>(search), member) &&
                   data.SetBytes({&member, sizeof member});
        });
        Answer(lxgsFindMemberClose,
               [this](Long search) { Database()->FindMemberClose(static_cast<uint32_t>(search)); });

        Answer(lxgsIsGroupConnected, [this](Long group, Long& isConnected) {
            // Waits before it takes the lock, so a test that holds this answer back can still call
            // Take and SetFailedSigns.
            mayAnswer.Wait();
            platform::Guard guard(m_lock);
            isConnected = m_connected.contains(group);
        });
        Answer(lxgsConnectGroup, [this](Long group) {
            platform::Guard guard(m_lock);
            // A second connect of the same group fails, as insert finds it there already. With
            // canConnect off nothing is inserted.
            return canConnect && m_connected.insert(group).second;
        });
        Answer(lxgsGetFailedSigns, [this](Long, Long, OutBytes& lines) {
            platform::Guard guard(m_lock);
            return lines.SetText(m_failedSigns);
        });
        Answer(lxgsDisconnectGroup, [this](Long group) {
            platform::Guard guard(m_lock);
            m_connected.erase(group);
        });
        Answer(lxgsBlankSign, [this](Long group) { Note(platform::Format("blank %d", group)); });
        Answer(lxgsPlaySequence, [this](Long group, Long mode, Long count, Text library, Text file) {
            Note(platform::Format("play %d %d %d ", group, mode, count) + std::string(library) + " " +
                 std::string(file));
        });
        Answer(lxgsPlaySchedule, [this](Long group, Text library, Text file) {
            Note(platform::Format("schedule %d ", group) + std::string(library) + " " + std::string(file));
        });
        Answer(lxgsSetUpPipeMessaging, [this](Long, Text name, Long& pipe) {
            // Create returns an error, so a failure gives -1 and success 1.
            pipe = m_pipe.Create(name, platform::PipeKind::Message) ? -1 : 1;
        });
        Answer(lxgsClosePipeMessaging, [this](Long, Long) {
            m_reader.Close();
            Note("pipe closed");
        });
        Answer(lxgsSendFile, [this](Long, Text files, Long flags, InOut<Long> slot) {
            Note("send " + std::string(files) + std::to_string(flags));
            *slot = kSlot;
            // The progress is written before this call returns, so the caller can hear of a slot
            // that it has not been given yet. Without a reader within a second nothing is told.
            if (m_pipe.Accept(m_reader, nullptr, 1000)) return;
            for (const tag_LX_GRP_PIPE_MSG& told : progress) m_reader.Write(&told, sizeof told, nullptr, 1000);
            // Without a closing message at the end the pipe stays open and silent until
            // lxgsClosePipeMessaging.
            if (progress.empty() || progress.back().message != LX_GROUP_PIPE_CLOSES) return;
            platform::Sleep(200);  // heard first
            m_reader.Close();
        });
        Answer(lxgsCancelSendFile, [this](Long, Long slot, Long) { Note("cancel " + std::to_string(slot)); });
        Answer(lxgsGetFileStatus, [this](Long, Text files, Long, OutBytes& lines, Long& found) {
            found = 1;
            const std::string asked = platform::Upper(files);
            std::string states;
            // A line counts when its fifth field stands in the question between a backslash and a
            // tab. The question is put in capitals but the line is not, so that field has to be in
            // capitals: NEWS.TXT is found for news.txt.
            for (Text line : platform::Split(fileStates, "\n"))
                if (asked.find("\\" + std::string(platform::SplitFields(line, '\t')[4]) + "\t") != asked.npos)
                    states.append(line) += '\n';
            return lines.SetText(states);
        });
        // Comes last, so that the answers are in place before the first call.
        EXPECT_EQ(Start(), 0u);
    }

    std::vector<std::string> Take() {
        platform::Guard guard(m_lock);
        // Leaves the list empty, so the next Take has only what was noted since.
        return std::exchange(m_notes, {});
    }

    void SetFailedSigns(const std::string& lines) {  // as lxgsGetFailedSigns has them
        platform::Guard guard(m_lock);
        m_failedSigns = lines;
    }

    // Set before anybody asks.
    std::string computers;                      // with signs of 16 rows: a line for each, as lxgsEnumSigns has it
    std::string fileStates;                     // of all files that anybody may ask about
    std::vector<tag_LX_GRP_PIPE_MSG> progress;  // of what is sent
    bool canConnect = true;

    // Manual and set at first: calls pass until a test resets it, and then wait until it is set
    // again.
    platform::Event mayAnswer{platform::Event::Manual, true};  // whether a group is connected

private:
    // One call at a time.
    struct LockedDatabase {
        // Held as long as the object lives. In Database()->GetFirstGroupID() that is to the end of
        // the statement, so the lock covers the whole call.
        platform::Guard guard;
        CLxFileGroup& database;
        CLxFileGroup* operator->() const { return &database; }
    };
    LockedDatabase Database() { return {platform::Guard(m_lock), m_database}; }

    void Note(std::string what) {
        platform::Guard guard(m_lock);
        m_notes.push_back(std::move(what));
    }

    CLxFileGroup m_database;
    platform::PipeServer m_pipe;
    platform::Pipe m_reader;
    platform::Lock m_lock;
    std::set<int32_t> m_connected;
    std::string m_failedSigns;
    std::vector<std::string> m_notes;
};

// A group with a sign on each of the computers, "10.0.0.1" and so on.
inline int32_t AddTestGroup(const std::string& name, int computers, uint32_t rows = 16) {
    platform::MakeFolder("C:\\ORVID");
    CLxFileGroup database(false);
    int32_t group = -1;
    EXPECT_TRUE(database.AddGroup({name, rows, 80, LX_MONO1}, &group));
    for (int i = 1; i <= computers; ++i) {
        // For 2 computers: Sign1 on Tower1 and Sign2 on Tower2, both with the rows, columns and
        // color of the group.
        const std::string number = std::to_string(i);
        int32_t sign = 0;
        EXPECT_TRUE(
            database.AddSign({"Sign" + number, "Tower" + number, "10.0.0." + number, rows, 80, LX_MONO1}, &sign));
        EXPECT_TRUE(database.AddMember(group, sign, LX_MEMBER_SIGN));
    }
    return group;
}
