/*
 * Tests printing at three depths. Most tests write a small sequence file, open it as a document
 * and look at the pages from LayOutFrames, which need no printer. One builds a frame in memory and
 * compares the text that FieldReport makes of it. The last opens the main window, runs the print
 * command and has the result written to a PDF, so layout, drawing and printing work together
 * there. Frame numbers count from 1 throughout.
 */
#include <QPrinter>
#include <cstdlib>

#include <gmock/gmock.h>

#include "apps/designer/designer_testing.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/printing/field_report.h"
#include "apps/designer/printing/frame_pages.h"
#include "common/record_text.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/picture/raster.h"
#include "platform/window/printing.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;

class FramePrinting : public DesignerTest {
protected:
    // The kinds of its frames, and whatever is still to be done with the file.
    std::string Save(const std::vector<uint32_t>& kinds, const std::function<void(CLxSequenceFile&)>& finish = {}) {
        // The name is fixed, so a test that calls this in a loop gets the same path each time. The
        // document of one case has gone out of scope before the next case writes its file.
        const std::string path = PathFor("16x80.RGB16M.L");
        CLxSequenceFile file;
        EXPECT_TRUE(file.OpenCreate(path, 16, 80, LX_RGB16M, LX_LED));
        for (const uint32_t kind : kinds) {
            // An include frame is filled with two names, one plain and one with a folder, and has
            // its field 1 switched off. The continue keeps the same kind from being added a second
            // time below.
            if (kind == FourCC("inc ")) {
                AddIncludes(file, {"Other.SQX", "..\\Fair.Lib\\Ferris Wheel.SQX"}).EnableField(1, false);
                continue;
            }
            file.AddFrame(kind, -1);
        }
        // Runs when all frames exist, so it can reach each of them by number, and before Update,
        // so that what it changes is in the file when the document opens it.
        if (finish) finish(file);
        EXPECT_TRUE(file.Update()) << file.GetPtrToErrorString();
        return path;
    }
    static void AddClocks(CLxDataFrame& frame, int count) {
        frame.SetFrameDefaults();
        for (int i = 0; i < count; ++i) {
            tag_LX_DATA_FLD& field = frame.DataHdr()->fields[i];
            field.kind = 2;
            field.format = 10;
            field.row = field.column = field.font = 1;
            field.textColor = Color{0, 128, 255, 0};
        }
    }

    const EditorSettings m_settings;
    // 8 by 10.5 inches. The height is multiplied before it is halved, so whole-number division
    // doesn't drop the half inch.
    const Paper m_letter{{8 * kTwipsPerInch, 21 * kTwipsPerInch / 2}, 1.2};
};

TEST_F(FramePrinting, PutsFramesOnPages) {
    constexpr uint32_t g = FourCC("grp "), d = FourCC("dat "), inc = FourCC("inc "), c = FourCC("cmd ");
    // In pages a bar parts two pages. {g, d, g} at two per page gives "1|2+|3": the data frame has
    // a picture and a table, so it gets a page of its own. Without its text it is a picture like
    // the others, "1 2|3". An include frame has no number, just the plus, and vanishes when its
    // text is off. A range from 4 to 2 is expected to be read as 2 to 4.
    const struct {
        std::vector<uint32_t> kinds;
        PrintOptions options;
        PrintRange range;
        const char* pages;  // the frames on each; + for those of which there is more to read than pictures
    } cases[] = {
        {{g, g, g, g, g, g, g}, {.perPage = 3}, {}, "1 2 3|4 5 6|7"},
        {{g, g, g, g, g, g, g, g, g}, {.skips = true, .every = 2, .perPage = 10}, {}, "1 3 5 7 9"},
        {{g, inc, g, g}, {.perPage = 3}, {}, "1|+|3 4"},
        {{g, inc, g, g}, {.hasIncludeText = false, .perPage = 3}, {}, "1 3 4"},
        {{g, d, g}, {.perPage = 2}, {}, "1|2+|3"},
        {{g, d, g}, {.hasDataText = false, .perPage = 2}, {}, "1 2|3"},
        {{g, g, g, g}, {.perPage = 2}, {.kind = PrintRange::FromTo, .first = 4, .last = 2}, "2 3|4"},
        {{g, g, g}, {}, {.kind = PrintRange::Thumbnail}, "1"},
        {{g, c, g}, {}, {.kind = PrintRange::OneFrame, .frame = 2}, "+"},
    };
    for (const auto& each : cases) {
        CLxeditDoc document(m_settings);
        ASSERT_TRUE(document.Open(Save(each.kinds)));
        std::string pages;
        for (const PrintedPage& page : LayOutFrames(document, each.options, each.range, m_letter)) {
            std::string frames;
            bool hasMore = false;
            for (const PrintedItem& item : page) {
                // A frame number of 0 marks an item that isn't a frame's picture, such as a line
                // of text, so it adds nothing to the list.
                if (item.frame) frames += (frames.empty() ? "" : " ") + std::to_string(item.frame);
                // Table lines and texts that begin with these words count as something to read.
                // However many a page has, it gets one plus.
                hasMore |= item.style == PrintStyle::TableLine || item.text.starts_with("Enabled") ||
                           item.text.starts_with("Command");
                EXPECT_LE(item.place.bottom(), m_letter.size.height());
                EXPECT_LE(item.place.right(), m_letter.size.width());
            }
            pages += (pages.empty() ? "" : "|") + frames + (hasMore ? "+" : "");
        }
        EXPECT_EQ(pages, each.pages);
    }
}

// 200 fields can't fit on one page. Each leaves one line with the name of its format, so a count
// of exactly 200 shows that no line is lost or printed twice where a page ends.
TEST_F(FramePrinting, LongTablesGoOnWithTheirHeading) {
    CLxeditDoc document(m_settings);
    ASSERT_TRUE(document.Open(Save(
        {FourCC("dat ")}, [](CLxSequenceFile& file) { AddClocks(dynamic_cast<CLxDataFrame&>(*file.Frame(1)), 200); })));
    const auto pages = LayOutFrames(document, {}, {}, m_letter);
    ASSERT_GE(pages.size(), 3u);
    int lines = 0;
    for (const PrintedPage& page : pages) {
        lines += static_cast<int>(std::ranges::count_if(
            page, [](const auto& item) { return item.text.find("HH:MM:SS 24 Hour") != std::string::npos; }));
        // The first page is exempt, since the heading has to be repeated just where the table goes
        // on.
        EXPECT_TRUE(&page == &pages.front() || page.front().text.starts_with("\nTime"));
    }
    EXPECT_EQ(lines, 200);
}

// The list of 55 commands ends somewhere down a page, and the pictures have to go below it or on a
// new page. The command frame itself gives no picture, so two are expected from three frames.
TEST_F(FramePrinting, PicturesAfterALongListStayOnThePaper) {
    CLxeditDoc document(m_settings);
    ASSERT_TRUE(document.Open(Save({FourCC("cmd "), FourCC("grp "), FourCC("grp ")}, [](CLxSequenceFile& file) {
        auto& frame = dynamic_cast<CLxCmdFrame&>(*file.Frame(1));
        // A negative result means that the command was not taken. The list would then be shorter
        // than this test needs.
        for (int i = 0; i < 55; ++i) EXPECT_GE(frame.AddCommand("BlankSign Local THIS"), 0);
    })));
    int pictures = 0;
    for (const PrintedPage& page : LayOutFrames(document, {.perPage = 3}, {}, m_letter)) {
        for (const PrintedItem& item : page) {
            pictures += item.frame != 0;
            EXPECT_LE(item.place.bottom(), m_letter.size.height());
        }
    }
    EXPECT_EQ(pictures, 2);
}

TEST_F(FramePrinting, TellsAllAboutFields) {
    DateLanguageSettings german;
    german.id = 0x407;
    // The date field below carries the same id, 0x407, and this entry is where the "German"
    // expected in its line comes from.
    CLxRegistry::SetDateLanguageConfig("German", german);
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate("C:\\A.SQX", 16, 80, LX_RGB16M, LX_LED));
    auto& frame = AddFrame<CLxDataFrame>(file, "dat ");
    FontRecord font;
    SetFieldText(font.face, "Lx Fixed");
    frame.DataHdr()->fonts[0] = font;
    tag_LX_DATA_FLD* fields = frame.DataHdr()->fields;
    // Index 3 is left out, so the fields in use have a gap between them. The report must count 5
    // and still print each field's own number, which is its index plus one.
    for (const uint16_t i : {0, 1, 2, 4, 5}) {
        fields[i].row = fields[i].column = 3;
        fields[i].font = 1;
        fields[i].textColor = Color{1, 2, 3, 4};
    }
    fields[0].kind = 4;
    fields[0].format = 4;
    fields[1].kind = 1;
    fields[1].source = {7, 5};
    fields[1].overlay = 2;
    fields[1].options = 1;
    fields[1].justification = 3;
    frame.SetFieldDescription(1, "Visitors of today");
    frame.SetFieldSampleText(1, "12345");
    fields[2].kind = 5;
    fields[2].overlay = 99;
    fields[4].kind = 3;
    fields[4].format = 6;
    fields[4].language = 0x407;
    fields[5].kind = 2;
    fields[5].format = 5;
    fields[5].offsetEnabled = 1;
    fields[5].minutesOffset = -90;

    const auto report = FieldReport(frame);
    // One entry for the heading and the fonts, then four tables. The fields of kinds 1 and 5 share
    // the first table, which is why it has two lines; time, date and temperature have one each.
    ASSERT_EQ(report.size(), 5u);
    EXPECT_EQ(report[0].lines.front(), "Number of active Fields: 5");
    EXPECT_THAT(report[0].lines[1], testing::StartsWith("Field Font List: 1: Lx Fixed "));
    // The name is cut to ten characters, "Visitors o". The colour is stored as blue 1, green 2,
    // red 3 and 4, and printed with red first: 003 002 001 004.
    EXPECT_THAT(report[1].lines,
                testing::ElementsAre("   2     3     3    1   Outline2     7    5      5      RTD       1   Right   "
                                     "Visitors o   003 002 001 004   000 000 000 000   12345 ",
                                     "   3     3     3    1              0    0      0                1           "
                                     "Field Name   003 002 001 004   000 000 000 000   Sample Text"));
    EXPECT_THAT(report[2].lines.at(0), testing::HasSubstr("24 Hr : Min         Enable     -90 "));
    EXPECT_THAT(report[3].lines.at(0), testing::HasSubstr("Month Abrev        Disable       0        German "));
    // The literal is split because a hexadecimal escape takes in all hex digits that follow, and
    // the F would become part of it.
    EXPECT_THAT(report[4].lines.at(0), testing::HasSubstr("+FF\xB0"
                                                          "F "));
}

TEST_F(FramePrinting, PrintsWhatWindowsShow) {
    const std::string path = Save({FourCC("grp "), FourCC("inc "), FourCC("dat "), FourCC("txd "), FourCC("grp ")},
                                  [](CLxSequenceFile& file) {
                                      file.SetKeywordsString("fair, summer");
                                      file.SetCommentsString("What the sign at the gate tells in the evening.");
                                      for (const int number : {1, 5}) {
                                          auto& frame = dynamic_cast<CLxGphFrame&>(*file.Frame(number));
                                          // Fills 1280 bytes from byte 160 in frame 1 and from
                                          // byte 800 in frame 5, so the two pictures can be told
                                          // apart on paper.
                                          for (size_t i = 0; i < 16 * 10 * 8; ++i)
                                              frame.BulbData()[i + 160 * static_cast<size_t>(number)] = std::byte{0xF0};
                                      }
                                      AddClocks(dynamic_cast<CLxDataFrame&>(*file.Frame(3)), 60);
                                  });
    CMainFrame window;
    window.show();
    ASSERT_TRUE(window.OpenDocument(path));
    // With the variable set, the PDF goes to the folder it names, where one can look at it.
    // Otherwise it goes to the folder of the test.
    const char* kept = std::getenv("ORVID_PICTURES");
    const auto pdf = (kept ? std::filesystem::path(kept) : m_root.Folder()) / "frames.pdf";
    // The hook supplies a printer that writes to a file. It refers to the local pdf, so the former
    // hook must be back in place before this test ends.
    const auto former = SetPrinterHook([&] {
        auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        printer->setOutputFileName(QString::fromStdString(pdf.string()));
        return printer;
    });
    EXPECT_TRUE(window.GetCommands().Run(kPrint));
    SetPrinterHook(former);
    // Tells that a good deal was drawn, not that it was the right thing; the tests above look
    // after that.
    EXPECT_GT(std::filesystem::file_size(pdf), 10'000u);
    EXPECT_FALSE(window.ActiveDocument()->IsModified());
}

}  // namespace
}  // namespace designer
