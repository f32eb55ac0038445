#include "apps/runlog/editors.h"

#include <cstddef>

namespace runlog {

const LogEditor& GetEditor(EditorKind kind) {
    using enum FieldKind;
    static const std::array<LogEditor, kEditorCount> editors = {{
        {"Add/Edit Customers",
         "Customer",
         "Cust Acct",
         "[Cust Name]",
         "[Cust Name] IS NULL",
         "Cust Name",
         "[Cust Name]",
         "[FID] IN (SELECT [FID] FROM [File] WHERE [Cust Acct] IN (%s))",
         "customer",
         {},
         {{1001, "Cust. &Acct:", "Cust Acct", Key},
          {1002, "Cust. &Name:", "Cust Name", Text, 50},
          {1003, "Address Line &1:", "Address Line 1", Text, 50},
          {1004, "Address Line &2:", "Address Line 2", Text, 50},
          {1005, "&City:", "City", Text, 50},
          {1006, "&State:", "State", Text, 2},
          {1007, "&Zip:", "ZIP", Text, 12}}},
        {"Associate Files With Customers",
         "File",
         "FID",
         "[Filename]",
         "[Filename] = 'default'",
         "Filename",
         "[File Name]",
         "[FID] IN (%s)",
         "name and customer",
         {"Cust Acct"},
         {{1001, "&File ID:", "FID", Key},
          {1002, "File &Name:", "Filename", Text, 255},
          {1003, "&Customer:", "Cust Acct", Customer}}},
        {"Edit Rates",
         "Rates",
         "RID",
         "(SELECT [Cust Name] FROM [Customer] WHERE [Customer].[Cust Acct] = [Rates].[Cust Acct]), [Rate Code]",
         "[Rate Code] IS NULL",
         "Rate Code",
         "[Rate Code]",
         "EXISTS (SELECT 1 FROM [Rates], [File], [Time Slot] WHERE [RID] IN (%s) AND [File].[FID] = [Event].[FID] AND "
         "[Time Slot].[TID] = [Event].[TID] AND [File].[Cust Acct] = [Rates].[Cust Acct] AND [Time Slot].[Rate Code] = "
         "[Rates].[Rate Code])",
         "price",
         {"Cust Acct", "Rate Code", "Price"},
         {{1001, "&Customer:", "Cust Acct", Customer},
          {1002, "&Rate Code:", "Rate Code", Text, 10},
          {1003, "&Price:            $", "Price", Price, 12}}},
        {"Edit Time Slots",
         "Time Slot",
         "TID",
         "(SELECT [Sign Name] FROM [Sign] WHERE [Sign].[SID] = [Time Slot].[SID]), [Start]",
         "[SID] = 0",
         "SID",
         "[SID]",
         "[TID] IN (%s)",
         "sign and price",
         {"SID", "Rate Code"},
         {{1001, "Time S&lot ID:", "TID", Key},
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
    return editors[static_cast<size_t>(kind)];
}

}  // namespace runlog
