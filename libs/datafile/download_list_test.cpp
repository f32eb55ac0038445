/*
 * Checks the writer's exact text and that the reader restores an equal list, then gives the reader
 * text that the writer wouldn't produce.
 */
#include "libs/datafile/download_list.h"

#include <gtest/gtest.h>

TEST(DownloadLists, AreTextThatComesBack) {
    const DownloadList list{"Arena",
                            "Phone to Arena",
                            {{.path = "C:\\Orvid\\A.SQX", .server = "D:\\Data", .option = "NEWER"},
                             {true, "Main", "C:\\Orvid\\Week.SDX", "D:\\Data", "DON'T CHECK"}}};
    const std::string text =
        "SERVICE\tArena\tPhone to Arena\n"
        "SEND\tC:\\Orvid\\A.SQX\tD:\\Data\tNEWER\n"
        "START SCHEDULE\tMain\tC:\\Orvid\\Week.SDX\tD:\\Data\tDON'T CHECK\n";
    EXPECT_EQ(WriteDownloadList(list), text);
    EXPECT_EQ(ReadDownloadList(text), list);
    // Also covers CR LF, a last line without an end, and the unknown WAIT, which adds no command.
    EXPECT_EQ(ReadDownloadList("SERVICE\tArena\r\nSEND\tA\r\nWAIT\t5\r\nSEND\tB\tC\tALWAYS"),
              (DownloadList{"Arena", "", {{.path = "A"}, {.path = "B", .server = "C", .option = "ALWAYS"}}}))
        << "a short line doesn't take fields of the next one";
    // Commands without a SERVICE line before them make no list.
    EXPECT_EQ(ReadDownloadList("SEND\tA\tB\tALWAYS\n"), std::nullopt);
    EXPECT_EQ(ReadDownloadList(""), std::nullopt);
}
