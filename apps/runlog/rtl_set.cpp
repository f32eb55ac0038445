/*
 * Walks the records of one table, which m_editor describes, and writes the columns that a person
 * changed along with the keys that follow from them. Open comes first; MoveTo, ReadAgain and
 * FindIncomplete then set the current record of m_rows, on which saving, checking and Delete act.
 * SaveRecord runs FindTwin, Edit and Update in this order, while HaveOthersChanged and
 * BilledOtherwise compare changes with a fresh read of the stored record. Add keeps its key in
 * m_added, by which Incomplete recognises the record later.
 */
#include "apps/runlog/rtl_set.h"

#include <algorithm>

#include "libs/runlog/runlog.h"
#include "libs/runlog/time_slots.h"
#include "platform/base/text.h"
#include "platform/store/query.h"

namespace runlog {

using namespace platform;

namespace {

constexpr char kNewFile[] = "default";           // the name of a file's record until it gets one
// Comes to 864,000,000, as keys advance by 10,000 a second; Incomplete tells the age of a record
// by it.
constexpr int64_t kDay = 24 * 60 * 60 * 10'000;  // between two new keys

}  // namespace

CLxRTLSet::CLxRTLSet(Database& database, EditorKind kind)
    : m_database(database), m_kind(kind), m_editor(GetEditor(kind)), m_rows(database) {}

Error CLxRTLSet::Open() {
    return m_rows.Open(m_editor.table, {}, {}, m_editor.order);
}

Error CLxRTLSet::MoveTo(size_t position) {
    m_goal = position;
    // Positions count from 1, rows from 0. With 5 records, 3 goes to row 2, 0 is taken as 1, and 5
    // or 9 goes to the last.
    if (position < Count()) {
        m_rows.MoveTo(std::max<size_t>(position, 1) - 1);
        if (!m_rows.AtEnd() || m_rows.Failure()) return m_rows.Failure();
    }
    m_rows.MoveLast();  // also when others have deleted all behind it
    return m_rows.Failure();
}

// Follows the current record by its key, since a requery may shift positions. When the key is
// gone, the position counts: if just the third of five was deleted, the former fourth becomes
// current.
Error CLxRTLSet::ReadAgain() {
    const size_t position = Position() ? Position() : m_goal;
    const DbValue key = m_rows.Get(m_editor.key);
    RecordSet all(m_database);
    Error error = all.Open(m_editor.table);
    if (!error && !m_rows.HasSameRows(all)) {
        error = m_rows.Requery();
        if (m_rows.FindFirst(Format("[%s] = ?", m_editor.key), {key})) return 0;
    }
    return error ? error : MoveTo(std::max<size_t>(position, 1));
}

void CLxRTLSet::Edit(const Changes& changes) {
    m_rows.Edit();
    for (const auto& [column, value] : changes) {
        // Has to be read before Set overwrites it: a main column that was null or 0 until now
        // leads to a new key below.
        const DbValue former = m_rows.Get(column);
        const bool isNew = former == DbValue() || former == DbValue(int64_t{0});
        const bool isEmpty = value == DbValue(std::string());
        const bool isMain = EqualNoCase(column, m_editor.mainColumn);
        const bool isName = isMain && m_kind == EditorKind::Files;
        m_rows.Set(column, !isEmpty ? value : isName ? DbValue(kNewFile) : DbValue());
        // The signs of all computers will count its plays under this key.
        if (isName && !isEmpty && !BilledPlays(Which::Current)) m_rows.Set("FID", KeyOf(std::get<std::string>(value)));
        // Copies of the log may have the empty record, too: somebody there deletes it, or makes another one of it.
        if (isMain && !isName && isNew) m_rows.Set(m_editor.key, NewKey());
    }
}

// Looks for another record with the same values in all unique columns. One that isn't among the
// changes counts with its stored value, so a change to half of a pair is checked together with the
// other half. Filter and values grow in step, as each ? takes the next value.
Error CLxRTLSet::FindTwin(const Changes& changes) {
    RecordSet now(m_database), others(m_database);
    ReadStored(now);
    std::string filter = Format("[%s] <> ?", m_editor.key);
    std::vector<DbValue> values = {m_rows.Get(m_editor.key)};
    bool isChanged = false;
    for (const char* column : m_editor.unique) {
        const auto change = std::ranges::find_if(changes, [&](auto& one) { return EqualNoCase(one.first, column); });
        filter += Format(" AND [%s] = ?", column);
        values.push_back(change == changes.end() ? now.Get(column) : change->second);
        isChanged |= change != changes.end();
    }
    if (!isChanged) return 0;
    const Error error = others.Open(m_editor.table, filter, std::move(values));
    return error || others.AtEnd() ? error : kErrorAlreadyExists;
}

Error CLxRTLSet::SaveRecord(const Changes& changes) {
    if (changes.empty()) return 0;
    // Comes before Edit, so that a twin leaves the record untouched.
    if (const Error error = FindTwin(changes)) return error;
    Edit(changes);
    const Error error = m_rows.Update();
    if (error) m_rows.Edit();  // from here on it is as it is stored
    return error;
}

void CLxRTLSet::ReadStored(RecordSet& now) {
    std::ignore = now.Open(m_editor.table, Format("[%s] = ?", m_editor.key), {m_rows.Get(m_editor.key)});
}

bool CLxRTLSet::HaveOthersChanged(const Changes& changes) {
    RecordSet now(m_database);
    ReadStored(now);
    // A record that others have deleted isn't reported as changed.
    if (now.AtEnd()) return false;
    return std::ranges::any_of(changes, [&](const auto& change) {
        const DbValue value = now.Get(change.first);
        // Compares what is stored now, what was read and what was entered. Read 5, stored 7,
        // entered 8 is a conflict; entered 7 is none, as both made the same change.
        return value != Get(change.first) && value != change.second;
    });
}

// What had no customer yet gets one without further ado. A price of 0 is a price: plays were free.
int64_t CLxRTLSet::BilledOtherwise(const Changes& changes) {
    RecordSet now(m_database);
    ReadStored(now);
    const auto isBilled = [&](const auto& change) {
        const auto isSame = [&](const char* column) { return EqualNoCase(column, change.first); };
        // Variants are equal only if they hold the same type, so a price of 0.0 isn't taken for
        // the integer 0. A change from customer 12 to 15 counts, one from null to 15 doesn't.
        const DbValue former = now.Get(change.first), unbilled[] = {{}, int64_t{0}, change.second};
        return std::ranges::any_of(m_editor.billedColumns, isSame) && !std::ranges::count(unbilled, former);
    };
    return std::ranges::any_of(changes, isBilled) ? BilledPlays(Which::Current) : 0;
}

bool CLxRTLSet::IsIdle(const Changes& changes) {
    if (m_kind != EditorKind::TimeSlots) return false;
    // The changes go into the edit buffer first, since Active, SID and TID may be among them. No
    // Update follows, so nothing is stored.
    Edit(changes);
    TimeSlots slots;
    const bool isActive = m_rows.GetNumber("Active") && !slots.Read(m_database, m_rows.GetNumber("SID"));
    slots.Put(m_rows);
    const bool isIdle = isActive && !slots.IsUsed(m_rows.GetNumber("TID"));
    m_rows.Edit();  // it is as it is stored again
    return isIdle;
}

// Others may be completing theirs. Those of a day ago are left of tools that were ended.
std::string CLxRTLSet::Incomplete() const {
    const char* const key = m_editor.key;
    // The parentheses keep the OR within the AND; without them every record older than a day would
    // match, complete or not. m_added is 0 until Add has run.
    return Format("%s AND ([%s] = %lld OR [%s] < %lld)", m_editor.incomplete, key, static_cast<long long>(m_added), key,
                  static_cast<long long>(NewKey() - kDay));
}

int CLxRTLSet::FindIncomplete() {
    return m_rows.FindFirst(Incomplete()) ? static_cast<int>(Position()) : -1;
}

int64_t CLxRTLSet::BilledPlays(Which records) {
    // The pattern in billed gets either a subselect of all keys or a single key as text, so its %s
    // has to stand where both fit.
    const std::string keys = records == Which::All ? Format("SELECT [%s] FROM [%s]", m_editor.key, m_editor.table)
                                                   : m_rows.GetText(m_editor.key);
    Query plays(m_database, "SELECT sum([Count]) FROM [Event] WHERE " + Format(m_editor.billed, keys.c_str()));
    return plays.Next() ? NumberOf(plays.Get(0)) : 0;
}

Error CLxRTLSet::Add() {
    // Kept so that the new record, which is stored while still incomplete, can be found at once
    // and not just after a day.
    m_added = NewKey();
    m_rows.AddNew();
    m_rows.Set(m_editor.key, m_added);
    if (m_kind == EditorKind::Files) m_rows.Set("Filename", kNewFile);
    return m_rows.Update();
}

Error CLxRTLSet::Delete() {
    return Count() ? m_rows.Delete() : 0;
}

Error CLxRTLSet::DeleteAll() {
    // Bypasses m_rows, which therefore has to be queried again.
    const Error error = m_database.Run(Format("DELETE FROM [%s]", m_editor.table));
    return error ? error : m_rows.Requery();
}

Error CLxRTLSet::DeleteIncomplete() {
    // Doesn't query m_rows again, so a caller that goes on with the records needs ReadAgain first.
    return m_database.Run(Format("DELETE FROM [%s] WHERE %s", m_editor.table, Incomplete().c_str()));
}

}  // namespace runlog
