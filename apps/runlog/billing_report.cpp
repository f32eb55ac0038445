/*
 * Holds the billing report as text and puts it into a folder where it is missing or out of date.
 * Its query first sums the plays per month, file and time slot and reduces the prices to one per
 * customer and rate code, so that the joins don't multiply plays. Left joins keep plays whose
 * file, slot or customer is gone. Month names are cut from a string in steps of nine: month 3
 * starts at 9 * 3 - 8 = 19, which is March.
 */
#include <algorithm>

#include "apps/runlog/report.h"
#include "libs/runlog/runlog.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

namespace runlog {

namespace {

// A price is for one play. Where a customer has several for a rate, the highest holds. What nobody pays for is listed
// all the same.
constexpr char kText[] = R"(; The bills for what signs have played, by month and customer, the latest month first.
; Plays without a customer or a price are listed, too. Of a month whose first days have been purged the rest is billed.

[Report]
Title=Run-Time Log Billing
Group=Month, Account

[Above]
{Customer}
{Address Line 1}
{Address Line 2}
{Town}
Account {Account}
{Month}

[Columns]
File=File, 34
Sign=Sign, 18
Rate=Rate, 12
Plays=Plays, 10, number, total
Price=Price, 12, number
Amount=Amount, 14, money, total

[Query]
WITH Counted AS (
  SELECT substr([Date], 1, 7) AS Period, FID, TID, sum([Count]) AS Plays
  FROM [Event] GROUP BY Period, FID, TID),
Prices AS (
  SELECT [Cust Acct], [Rate Code], max(Price) AS Price
  FROM Rates GROUP BY [Cust Acct], [Rate Code]),
Billed AS (
  SELECT Period, Customer.[Cust Acct] AS Account, [File].FID AS FID, [Sign].[Sign Name] AS Sign, sum(Plays) AS Plays,
    Prices.Price AS Price, [Time Slot].[Rate Code] AS Rate
  FROM Counted
  LEFT JOIN [File] ON [File].FID = Counted.FID
  LEFT JOIN [Time Slot] ON [Time Slot].TID = Counted.TID
  LEFT JOIN [Sign] ON [Sign].SID = [Time Slot].SID
  LEFT JOIN Customer ON Customer.[Cust Acct] = [File].[Cust Acct]
  LEFT JOIN Prices ON Prices.[Cust Acct] = Customer.[Cust Acct] AND Prices.[Rate Code] = [Time Slot].[Rate Code]
  GROUP BY Period, Account, [File].FID, Sign, Rate)
SELECT
  trim(substr('January  February March    April    May      June     July     August   SeptemberOctober  November December ',
    9 * substr(Period, 6, 2) - 8, 9)) || ' ' || substr(Period, 1, 4) || coalesce((
    SELECT ', from day ' || ltrim(substr(Purged, 9), '0') || ' on' FROM s_Replica
    WHERE Purged BETWEEN Period || '-02' AND Period || '-31'), '') AS Month,
  Account, coalesce([Cust Name], 'Plays without a customer') AS Customer, [Address Line 1], [Address Line 2],
  trim(coalesce(City || ' ', '') || coalesce(State || ' ', '') || coalesce(ZIP, '')) AS Town,
  coalesce(replace([Filename], rtrim([Filename], replace([Filename], '\', '')), ''), 'deleted') AS File,
  Sign, Rate, Plays,
  CASE WHEN Price IS NULL THEN 'none' WHEN round(Price, 2) = Price THEN printf('%.2f', Price)
    ELSE printf('%.4f', Price) END AS Price,
  Plays * Price AS Amount
FROM Billed
LEFT JOIN Customer ON Customer.[Cust Acct] = Account
LEFT JOIN [File] ON [File].FID = Billed.FID
ORDER BY Period DESC, Account IS NULL, [Cust Name], Account, File, [Filename], Sign, Rate
)";

// The texts of former versions, by their KeyOf.
constexpr int64_t kFormerTexts[] = {0x4D038F5FF29F, 0x0E4B83C73EDF};

}  // namespace

// True means that a report is in place, whether it was there before or has just been written.
bool MakeBillingReport(const std::string& folder) {
    const std::string path = platform::Join(folder, kBillingReport);
    return platform::ReadInTime(path, [path] {
        std::string text;
        // A failed read needs no handling here, since the last step looks for itself whether there
        // is a file.
        std::ignore = platform::ReadWhole(path, text);
        // One of the report engine that the suite had before, which nothing here can run.
        const bool isOld = text.find('\0') != text.npos && !ReadReport(path);
        // The old file is kept under another name. Once it is moved, the path is free and the new
        // text is written below; if the move fails, the file stays and counts as present.
        if (isOld) std::ignore = platform::Move(path, path + ".old");
        // The whole content is compared by its key, so a report that somebody has changed doesn't
        // match and is left alone.
        const bool isFormer = std::ranges::count(kFormerTexts, KeyOf(text));
        // Writing is tried when the file is missing or has a former text, and the result then
        // depends on it.
        return (platform::MayExist(path) && !isFormer) || platform::WriteWhole(path, kText) == 0;
    });
}

}  // namespace runlog
