// The records of one table, gone through and edited one at a time. Others may change the table meanwhile: only what
// people have changed is written.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "apps/runlog/editors.h"
#include "platform/store/record_set.h"

namespace runlog {

class CLxRTLSet {
public:
    // `database` must live longer.
    CLxRTLSet(platform::Database& database, EditorKind kind);

    platform::Error Open();
    size_t Count() const { return m_rows.Count(); }
    size_t Position() const { return m_rows.AtEnd() ? 0 : m_rows.Position() + 1; }  // from 1; 0 without a record
    platform::DbValue Get(const char* column) const { return m_rows.Get(column); }

    platform::Error MoveTo(size_t position);  // the nearest that there is
    platform::Error ReadAgain();              // the current one, which others may have changed, and which there are

    // Writes these columns of the current record. An emptied text is no text at all.
    using Changes = std::vector<std::pair<const char*, platform::DbValue>>;
    platform::Error SaveRecord(const Changes& changes);
    bool HaveOthersChanged(const Changes& changes);   // one of these columns, since it was read
    int64_t BilledOtherwise(const Changes& changes);  // how many plays of the past will be
    bool IsIdle(const Changes& changes);              // a time slot that counts no play then, though it is active

    // Goes to the first record that was added here and never completed; its position, or -1 where there is none.
    int FindIncomplete();

    enum class Which { Current, All };
    int64_t BilledPlays(Which records);  // that need them

    platform::Error Add();  // and goes to the new record, the last one
    platform::Error Delete();
    platform::Error DeleteAll();
    platform::Error DeleteIncomplete();

private:
    void ReadStored(platform::RecordSet& now);  // the current one, which others may have changed
    void Edit(const Changes& changes);
    platform::Error FindTwin(const Changes& changes);  // 183 when there is one
    std::string Incomplete() const;

    platform::Database& m_database;
    const EditorKind m_kind;
    const LogEditor& m_editor;
    platform::RecordSet m_rows;
    int64_t m_added = 0;  // the key of the last one
    size_t m_goal = 1;    // of the last move, which may have failed
};

}  // namespace runlog
