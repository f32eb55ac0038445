// The groups of signs that this computer knows. A group has signs and other groups as its members; what is done to a
// group is done to every sign in it.
//
// The database is one file, shared by all programs and services:
//
//     [Sign]        SignID, Name, Machine, Address, Rows, Columns, ColorTech
//     [Group]       GroupID, Name, Rows, Columns, ColorTech
//     [MemberJoin]  GroupID, ID and Type of the member: each at most once in a group
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/sign_groups.h"
#include "platform/store/record_set.h"

// The way of one thread to the database. The file is open only while an operation lasts, so that it can be copied and
// replaced under programs that run for weeks. What fails is told to people through the prompt hook, before the result
// says so.
class CLxFileGroup {
public:
    struct SignInfo {
        std::string name;
        std::string machine;  // whose sign service has the sign
        std::string address;  // of the machine, as "10.0.0.7"
        uint32_t rows = 0;
        uint32_t columns = 0;
        tag_LX_SIGN_COLOR color = LX_MONO1;
    };
    struct GroupInfo {
        std::string name;
        uint32_t rows = 0;  // of all its signs
        uint32_t columns = 0;
        tag_LX_SIGN_COLOR color = LX_MONO1;
    };

    explicit CLxFileGroup(bool readOnly = true, bool exclusive = false) { OpenDatabase(readOnly, exclusive); }

    // A database that is not there is made, also for reading. An exclusive one stays open until it is closed. Every
    // operation opens a closed one again.
    bool OpenDatabase(bool readOnly, bool exclusive);
    bool CloseDatabase();  // false when it was not open
    bool IsOpen();

    // They add without looking for the like. Numbers are never used again.
    [[nodiscard]] bool AddSign(const SignInfo& sign, int32_t* id = nullptr);
    [[nodiscard]] bool AddGroup(const GroupInfo& group, int32_t* id = nullptr);
    // False when it is a member already, or when the group would contain itself.
    [[nodiscard]] bool AddMember(int32_t group, int32_t member, LxMemberType type);

    // With its memberships it also leaves the groups that it is in. A deleted group's own members stay recorded.
    [[nodiscard]] bool DeleteSign(int32_t sign, bool alsoMemberships);
    [[nodiscard]] bool DeleteGroup(int32_t group, bool alsoMemberships);
    // Takes it out of one group: of this one, or of the first that it is in.
    [[nodiscard]] bool DeleteMember(int32_t group, int32_t member, LxMemberType type, bool anyGroup = false);

    // All groups, in the order in which they were added; -1 behind the last one.
    int32_t GetFirstGroupID();
    int32_t GetNextGroupID();

    // Texts compare without regard to case. Nothing is written when there is no such sign or group.
    bool GetSignInfo(const SignInfo& sign, int32_t& id);
    bool GetSignInfo(int32_t id, SignInfo& sign);
    bool GetGroupInfo(const GroupInfo& group, int32_t& id);
    bool GetGroupInfo(int32_t id, GroupInfo& group);
    bool IsValidGroupName(std::string_view name);  // no group has it

    // False for a group that the database never had: it may be an empty one, in the place of one whose disk comes
    // later.
    bool WasGroupDeleted(int32_t id);

    // Walks through the members that a group had when it was reached: each on its own, or the signs alone, those of
    // nested groups in their place, down to ten levels. False at the end, and also for a member that was deleted
    // without its memberships.
    uint32_t FindMemberOpen(int32_t group);  // 0 when it fails
    bool FindNextMember(uint32_t search, tag_LX_GRP_MEMBER_DATA& member);
    bool FindNextSignMember(uint32_t search, tag_LX_GRP_MEMBER_DATA& member);
    bool FindMemberClose(uint32_t search);

    // As long as it exists the file stays open: a folder of another computer takes its time for each opening.
    class Reading {
    public:
        explicit Reading(CLxFileGroup& file) : m_file(file) { file.m_isBeingRead = true; }
        ~Reading() {
            m_file.m_isBeingRead = false;
            if (!m_file.m_isExclusive) m_file.m_database.Close();
        }
        Reading(const Reading&) = delete;
        Reading& operator=(const Reading&) = delete;

    private:
        CLxFileGroup& m_file;
    };

    // Whether its folder does, which may lie on another computer. Windows ask before they open it.
    static bool Answers();

    // In place. They wait a moment for those who are using the database, and give up when it stays in use.
    static bool CompactGroupDatabase();
    static bool RepairGroupDatabase();

    // What the path of a sign's folder, or of a library in it, tells: "C:\Orvid\Data\16x80.Tri3.I.Sign\News.Lib".
    static bool ParseLxSignString(std::string_view path, uint32_t& rows, uint32_t& columns, tag_LX_SIGN_COLOR& color);

private:
    class Operation;
    struct Member {
        tag_LX_GRP_MEMBER_DATA data;
        bool isThere;  // and not deleted without its memberships
    };
    using Members = std::deque<Member>;  // those that are still to come
    struct Search {
        std::vector<Members> groups = {};  // that it is in, outermost first
        size_t nestedCount = 0;            // members that it has found in nested ones
    };

    bool Delete(int32_t id, LxMemberType type, bool alsoMemberships);
    static bool TakeMember(Members& members, tag_LX_GRP_MEMBER_DATA& member);

    platform::Database m_database;
    bool m_isReadOnly = true;
    bool m_isExclusive = false;
    bool m_isBeingRead = false;
    bool m_isOpen = false;  // for the caller; the file itself may be closed

    int32_t m_lastGroup = 0;  // that GetNextGroupID gave
    std::map<uint32_t, Search> m_searches;
    uint32_t m_lastSearch = 0;
};
