/*
 * Keeps the keys of the rows that a filter matched, in their order, and reads a row when a move
 * reaches it. `Requery` fills the keys, `Move` walks along them and strikes out those whose rows
 * are gone, and `Update` and `Delete` write through the current key. The moves, the reads and the
 * edits share the state in `Rows`: the keys, the place among them, the row last read and the
 * values waiting for `Update`.
 */
#include "platform/store/record_set.h"

#include <algorithm>
#include <charconv>
#include <unordered_set>

#include <sqlite3.h>

#include "platform/base/text.h"
#include "platform/store/database.h"

namespace platform {
namespace {

// Null stays 0. Of a text the longest number at its beginning counts, so "7 up" gives 7, and "7.9"
// gives 7 as an integer but 7.9 as a double. Where none fits, `from_chars` leaves the 0 untouched.
template <class Number>
Number ReadNumber(const DbValue& value) {
    Number number = 0;
    if (auto integer = std::get_if<int64_t>(&value)) number = static_cast<Number>(*integer);
    if (auto real = std::get_if<double>(&value)) number = static_cast<Number>(*real);
    if (auto text = std::get_if<std::string>(&value)) {
        std::string_view digits = Trim(*text);
        std::from_chars(digits.data(), digits.data() + digits.size(), number);
    }
    return number;
}

}  // namespace

std::string TextOf(const DbValue& value) {
    if (const auto* number = std::get_if<int64_t>(&value)) return std::to_string(*number);
    // 15 digits hide the rounding of binary fractions: 0.1 comes out as 0.1, and 3.0 as 3.
    if (const auto* real = std::get_if<double>(&value)) return Format("%.15g", *real);
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : std::string();
}

int64_t NumberOf(const DbValue& value) {
    return ReadNumber<int64_t>(value);
}

double RealOf(const DbValue& value) {
    return ReadNumber<double>(value);
}

// An empty `row` means that there is no current row. `at` stays between -1 and `Count()`, and
// while `row` is filled, `keys[at]` is its key.
struct RecordSet::Rows {
    enum class Mode { Shows, Edits, Adds };

    explicit Rows(Database::Connection& database) : database(database) {}

    std::string Select(std::string_view what, std::string_view filter) const {
        std::string sql = "SELECT ";
        sql.append(what).append(" FROM ").append(table);
        if (!filter.empty()) sql.append(" WHERE (").append(filter).append(")");
        return sql;
    }

    // Goes to the row at `target`, or, when others have deleted it, to the next one that way.
    bool Move(int64_t target, int way) {
        // This is what drops waiting edits: `Update` refuses in this mode.
        mode = Mode::Shows;
        row.clear();
        failure = 0;
        // With three keys a target of 5 becomes 3 and one of -4 becomes -1; for both the loop is
        // passed over and no row is current.
        at = std::clamp<int64_t>(target, -1, Count());
        while (at >= 0 && at < Count()) {
            SqlRows rows = database.sql.Run(Select("*", "_rowid_ = ?"), keys[at]);
            if (rows.Next()) {
                if (std::ssize(columns) != rows.Columns()) ReadNames(rows);  // others have added one
                for (int i = 0; i < rows.Columns(); ++i) row.push_back(ValueOf(rows, i));
                return true;
            }
            // After a failure the key stays, since the row may well be there still.
            failure = database.Note(rows.Failure());
            if (failure) break;
            // The next key slides into this place, so going forward needs no step. Going back
            // does: when the last of three rows is gone, `at` goes from 2 to 1.
            keys.erase(keys.begin() + at);
            if (way < 0) --at;
        }
        return false;
    }

    void ReadNames(const SqlRows& rows) {
        columns.clear();
        for (int i = 0; i < rows.Columns(); ++i) columns.push_back(rows.Name(i));
    }

    int64_t Count() const { return static_cast<int64_t>(keys.size()); }

    DbValue Get(std::string_view name) const {
        // Values not yet written come first. An edited row falls back on what was read, a new one
        // on null, since `row` still holds the row that was current before.
        if (mode != Mode::Shows)
            for (auto& [column, value] : edits)
                if (EqualNoCase(column, PlainName(name))) return value;
        for (size_t i = 0; i < row.size() && mode != Mode::Adds; ++i)
            if (EqualNoCase(columns[i], PlainName(name))) return row[i];
        return {};
    }

    Database::Connection& database;
    std::string table, filter, order;
    std::vector<DbValue> values;
    std::vector<std::string> columns;

    std::vector<int64_t> keys;
    int64_t at = 0;            // -1 before the first row; without a current row, that of the next one
    std::vector<DbValue> row;  // the current one, or empty
    Error failure = 0;

    Mode mode = Mode::Shows;
    std::vector<std::pair<std::string, DbValue>> edits;
};

RecordSet::RecordSet(Database& database) : m_rows(std::make_unique<Rows>(*database.m_connection)) {}
RecordSet::~RecordSet() = default;

Error RecordSet::Open(std::string_view table, std::string_view filter, std::vector<DbValue> values,
                      std::string_view order) {
    m_rows->table = QuotedName(table);
    m_rows->filter = filter;
    m_rows->values = std::move(values);
    m_rows->order = order;
    return Requery();
}

Error RecordSet::Requery() {
    Rows& rows = *m_rows;
    rows.keys.clear();
    rows.columns.clear();
    {
        // The key comes last, so rows that are equal in the wanted order come as they were added.
        std::string order = rows.order.empty() ? "_rowid_" : rows.order + ", _rowid_";
        SqlRows keys = rows.database.Start(rows.Select("_rowid_", rows.filter) + " ORDER BY " + order, rows.values);
        while (keys.Next()) rows.keys.push_back(keys.Number(0));
        if (Error error = rows.database.Note(keys.Failure())) {
            rows.keys.clear();
            MoveFirst();
            return error;
        }
    }
    {
        // The names come from the statement, not from a row, so an empty table has columns as
        // well.
        SqlRows any = rows.database.sql.Run(rows.Select("*", "_rowid_ = ?"), 0);
        any.Next();  // a kept statement learns only then that the table has changed
        rows.ReadNames(any);
    }
    MoveFirst();
    return Failure();
}

size_t RecordSet::Count() const {
    return m_rows->keys.size();
}

bool RecordSet::HasSameRows(const RecordSet& other) const {
    // Sorted copies, so neither set loses its own order. Only keys are compared, not what the rows
    // hold.
    std::vector<int64_t> own = m_rows->keys, others = other.m_rows->keys;
    std::ranges::sort(own);
    std::ranges::sort(others);
    return own == others;
}

std::vector<std::string> RecordSet::Columns() const {
    return m_rows->columns;
}

bool RecordSet::AtEnd() const {
    return m_rows->row.empty();
}

bool RecordSet::MoveFirst() {
    return m_rows->Move(0, 1);
}

bool RecordSet::MoveNext() {
    // After `Delete`, or a move that failed, `at` already is the place to go to. When the row at 1
    // of a, b, c was deleted, c now stands at 1, and a step to 2 would miss it.
    return m_rows->Move(AtEnd() && m_rows->at >= 0 ? m_rows->at : m_rows->at + 1, 1);
}

bool RecordSet::MoveLast() {
    return m_rows->Move(m_rows->Count() - 1, -1);
}

bool RecordSet::MoveTo(size_t row) {
    // Limited before the cast, so that a huge number can't turn negative and end before the first
    // row.
    return m_rows->Move(static_cast<int64_t>(std::min(row, Count())), 1);
}

size_t RecordSet::Position() const {
    return AtEnd() ? Count() : static_cast<size_t>(m_rows->at);
}

// Asks the whole table for matching keys, then takes the first of them in this set's own order:
// with keys 5, 2, 9 and matches 9 and 2 it goes to 2. Rows added since `Requery` are not found.
bool RecordSet::FindFirst(std::string_view filter, const std::vector<DbValue>& values) {
    std::unordered_set<int64_t> found;
    {
        SqlRows keys = m_rows->database.Start(m_rows->Select("_rowid_", filter), values);
        while (keys.Next()) found.insert(keys.Number(0));
        m_rows->failure = m_rows->database.Note(keys.Failure());
    }
    auto isFound = [&](int64_t key) { return found.contains(key); };
    auto first = std::find_if(m_rows->keys.begin(), m_rows->keys.end(), isFound);
    return !Failure() && first != m_rows->keys.end() && m_rows->Move(first - m_rows->keys.begin(), 1);
}

Error RecordSet::Failure() const {
    return m_rows->failure;
}

DbValue RecordSet::Get(std::string_view column) const {
    return m_rows->Get(column);
}

std::string RecordSet::GetText(std::string_view column) const {
    return TextOf(Get(column));
}

int64_t RecordSet::GetNumber(std::string_view column) const {
    return NumberOf(Get(column));
}

void RecordSet::AddNew() {
    m_rows->mode = Rows::Mode::Adds;
    m_rows->edits.clear();
}

void RecordSet::Edit() {
    m_rows->mode = Rows::Mode::Edits;
    m_rows->edits.clear();
}

void RecordSet::Set(std::string_view column, DbValue value) {
    // A column set twice keeps the later value, whichever case or brackets its name came in.
    std::erase_if(m_rows->edits, [&](auto& edit) { return EqualNoCase(edit.first, PlainName(column)); });
    m_rows->edits.emplace_back(PlainName(column), std::move(value));
}

Error RecordSet::Update() {
    Rows& rows = *m_rows;
    bool adds = rows.mode == Rows::Mode::Adds;
    if (!adds && (rows.mode == Rows::Mode::Shows || AtEnd())) return rows.database.Note(kErrorNoMoreItems);

    std::string names, marks;
    std::vector<DbValue> values;
    for (auto& [column, value] : rows.edits) {
        names.append(names.empty() ? "" : ", ").append(QuotedName(column)).append(adds ? "" : " = ?");
        marks += marks.empty() ? "?" : ", ?";
        values.push_back(value);
    }
    std::string sql;
    if (adds) {
        sql = "INSERT INTO " + rows.table +
              (names.empty() ? " DEFAULT VALUES" : " (" + names + ") VALUES (" + marks + ")");
    } else {
        // Without a change the row is still to be there.
        sql = "UPDATE " + rows.table + " SET " + (names.empty() ? "_rowid_ = _rowid_" : names) + " WHERE _rowid_ = ?";
        values.emplace_back(rows.keys[rows.at]);
    }
    {
        // An edit may change the key itself when a column stands for it, so the key is read back.
        // No row coming back means that the row is gone.
        SqlRows written = rows.database.Start(sql + " RETURNING _rowid_", values);
        bool found = written.Next();
        int64_t key = found ? written.Number(0) : 0;
        Error error = written.Finish();
        if (!error && !found) error = kErrorNoMoreItems;
        // Returns before anything in `rows` changes, which keeps the mode and the values for
        // another `Update`.
        if (error) return rows.database.Note(error);
        // The new key goes to the end, whatever the filter and order say, until the next
        // `Requery`.
        if (adds) rows.at = rows.Count(), rows.keys.push_back(key);
        rows.keys[rows.at] = key;
    }
    // Reads the row back with its defaults and as it was stored, and ends the editing.
    rows.Move(rows.at, 1);
    return Failure();
}

Error RecordSet::Delete() {
    Rows& rows = *m_rows;
    if (AtEnd()) return rows.database.Note(kErrorNoMoreItems);
    DbValue key = rows.keys[rows.at];
    if (Error error = rows.database.Run("DELETE FROM " + rows.table + " WHERE _rowid_ = ?", {&key, 1})) return error;
    // `at` stays, and now means the row behind the deleted one.
    rows.keys.erase(rows.keys.begin() + rows.at);
    rows.row.clear();
    rows.mode = Rows::Mode::Shows;
    return 0;
}

}  // namespace platform
