// The tables of the run-time log that people edit, and what they see of them.
#pragma once

#include <array>
#include <vector>

namespace runlog {

enum class FieldKind {
    Key,       // that the row got when it was added
    Text,      //
    Customer,  // one of a list, by its key; so is a sign
    Sign,
    RateCode,  // one of a list, by its text
    Price,     // in dollars
    Time,      // of day
    Flag,
};

struct LogField {
    int number;  // of the control
    const char* label;
    const char* column;
    FieldKind kind;
    int length = 255;  // of a text
};

struct LogEditor {
    const char* title;
    const char* table;
    const char* key;         // the column of its keys
    const char* order;       // in which the records are gone through
    const char* incomplete;  // which records are: they have been added, and the field that matters is still empty
    const char* mainColumn;  // that of this field
    const char* mainField;   // and its name in messages
    const char* billed;      // the rows of [Event] whose bills need the records with these keys
    const char* lost;        // what they lack there without them
    const char* twice;       // is told where there is such a record already
    std::vector<const char*> unique;         // what no two records have alike, as plays are billed by it
    std::vector<const char*> billedColumns;  // that decide who pays for these plays, and how much
    std::vector<LogField> fields;
};

enum class EditorKind { Customers, Files, Rates, TimeSlots };
inline constexpr int kEditorCount = 4;

const LogEditor& GetEditor(EditorKind kind);

}  // namespace runlog
