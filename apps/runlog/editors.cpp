/*
 * Describes each editable table of the log as data: its SQL fragments, its message texts and the
 * controls of its form. Code that edits records gets one of these descriptions by EditorKind and
 * needs no knowledge of the single tables. The billed conditions take a list of keys in place of
 * %s and select the rows of [Event] that the records with these keys help to bill.
 */
#include "apps/runlog/editors.h"

#include <cstddef>

namespace runlog {

// The table is built at the first call and lives until the program ends, so callers may keep the
// reference.
const LogEditor& GetEditor(EditorKind kind) {
    using enum FieldKind;
    // The entries must stand in the order of EditorKind, which serves as the index. Control
    // numbers start at 1001 again in each entry and are unique within one form alone. The billed
    // conditions follow the way from a play to its price: for rate 7, they find the files of that
    // rate's customer and the time slots with its rate code, and take the plays that have both. A
    // change to these links in the billing query has to be made here, too.
    static const std::array<LogEditor, kEditorCount> editors = {{
        {.title = "Add/Edit Customers",
         .table = "Customer",
         .key = "Cust Acct",
         .order = "[Cust Name]",
         .incomplete = "[Cust Name] IS NULL",
         .mainColumn = "Cust Name",
         .mainField = "[Cust Name]",
         .billed = "[FID] IN (SELECT [FID] FROM [File] WHERE [Cust Acct] IN (%s))",
         .lost = "customer",
         .billedColumns = {},
         .fields = {{1001, "Cust. &Acct:", "Cust Acct", Key},
                    {1002, "Cust. &Name:", "Cust Name", Text, 50},
                    {1003, "Address Line &1:", "Address Line 1", Text, 50},
                    {1004, "Address Line &2:", "Address Line 2", Text, 50},
                    {1005, "&City:", "City", Text, 50},
                    {1006, "&State:", "State", Text, 2},
                    {1007, "&Zip:", "ZIP", Text, 12}}},
        {.title = "Associate Files With Customers",
         .table = "File",
         .key = "FID",
         .order = "[Filename]",
         .incomplete = "[Filename] = 'default'",
         .mainColumn = "Filename",
         .mainField = "[File Name]",
         .billed = "[FID] IN (%s)",
         .lost = "name and customer",
         .billedColumns = {"Cust Acct"},
         .fields = {{1001, "&File ID:", "FID", Key},
                    {1002, "File &Name:", "Filename", Text, 255},
                    {1003, "&Customer:", "Cust Acct", Customer}}},
        {.title = "Edit Rates",
         .table = "Rates",
         .key = "RID",
         .order =
             "(SELECT [Cust Name] FROM [Customer] WHERE [Customer].[Cust Acct] = [Rates].[Cust Acct]), [Rate Code]",
         .incomplete = "[Rate Code] IS NULL",
         .mainColumn = "Rate Code",
         .mainField = "[Rate Code]",
         .billed = "([FID], [TID]) IN (SELECT [FID], [TID] FROM [Rates], [File], [Time Slot] WHERE [RID] IN (%s) AND "
                   "[File].[Cust Acct] = [Rates].[Cust Acct] AND [Time Slot].[Rate Code] = [Rates].[Rate Code])",
         .lost = "price",
         .billedColumns = {"Cust Acct", "Rate Code", "Price"},
         .fields = {{1001, "&Customer:", "Cust Acct", Customer},
                    {1002, "&Rate Code:", "Rate Code", Text, 10},
                    {1003, "&Price:            $", "Price", Price, 12}}},
        {.title = "Edit Time Slots",
         .table = "Time Slot",
         .key = "TID",
         .order = "(SELECT [Sign Name] FROM [Sign] WHERE [Sign].[SID] = [Time Slot].[SID]), [Start]",
         .incomplete = "[SID] = 0",
         .mainColumn = "SID",
         .mainField = "[SID]",
         .billed = "[TID] IN (%s)",
         .lost = "sign and price",
         .billedColumns = {"SID", "Rate Code"},
         .fields = {{1001, "Time S&lot ID:", "TID", Key},
                    {1002, "&Sign:", "SID", Sign},
                    {1003, "Start Ti&me:", "Start", Time},
                    {1004, "&End Time:", "End", Time},
                    {1005, "&Rate Code:", "Rate Code", RateCode},
                    {1006, "A&ctive", "Active", Flag},
                    {1007, "S&un", "Sun", Flag},
                    {1008, "Mo&n", "Mon", Flag},
                    {1009, "&Tue", "Tue", Flag},
                    {1010, "&Wed", "Wed", Flag},
                    {1011, "T&hu", "Thu", Flag},
                    {1012, "&Fri", "Fri", Flag},
                    {1013, "S&at", "Sat", Flag}}},
    }};
    // operator[] doesn't check its index, so kind must be one of the four enumerators.
    return editors[static_cast<size_t>(kind)];
}

}  // namespace runlog
