/*
 * Works the example as a person would, by commands and dialogs, and checks the rows, the preview,
 * the file and the quotes in the README. What a dialog is to be told is set up with InNextDialog
 * before the command runs, because the command returns only when its dialog has closed.
 */
#include "platform/window/example/holidays.h"

#include <fstream>
#include <sstream>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/property_sheet.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

using namespace platform;

TEST(Holidays, AreAddedAndChanged) {
    TestRoot root;
    HolidayWindow window;
    window.show();
    EXPECT_FALSE(window.GetCommands().Run(HolidayWindow::kEdit)) << "there is nothing to change";

    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "Independence Day");
        Type(dialog, 1002, "7");
        Type(dialog, 1003, "4");
        SavePicture(dialog, "holiday");
        Click(dialog, 1);
    });
    window.GetCommands().Run(HolidayWindow::kAdd);

    auto* list = Control<HolidayView>(window, HolidayView::kNumber);
    ASSERT_EQ(list->RowCount(), 1);
    EXPECT_EQ(list->GetCellText(0, 0), "7/4");
    SavePicture(window, "holidays");

    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "Nothing");
        // Button 2 cancels, where 1 accepted above, so the name just typed must not reach the row.
        Click(dialog, 2);
    });
    window.GetCommands().Run(HolidayWindow::kEdit);
    EXPECT_EQ(list->Rows()[0].name, "Independence Day");
}

TEST(Holidays, ArePrintedWithTextsAroundThem) {
    TestRoot root;
    HolidayWindow window;
    InNextDialog([](QDialog& dialog) {
        // A cast to a reference throws if some other dialog comes up, instead of going on with a
        // null pointer.
        auto& sheet = dynamic_cast<PropertySheet&>(dialog);
        Type(*sheet.ActivePage(), 1001, "Dark days");
        SavePicture(dialog, "page_texts");
        Click(dialog, 1);
    });
    window.GetCommands().Run(HolidayWindow::kTexts);
    InNextDialog([](QDialog& dialog) {
        // The text typed in the sheet was kept by the view, and its upper text is also the title
        // of the printout.
        EXPECT_EQ(FromQt(dialog.windowTitle()), "Print Preview - Dark days");
        SavePicture(dialog, "holidays_preview");
    });
    window.GetCommands().Run(kPrintPreview);
}

TEST(Holidays, ComeBackFromTheirFile) {
    TestRoot root;
    HolidayFile saved;
    // The second holiday has no name, so its line ends right after the blank: "12 24 0 ". Its
    // `isDark` keeps the default, false.
    saved.holidays = {{"Labour Day", 5, 1, true}, {"", 12, 24}};
    ASSERT_TRUE(saved.Save("C:\\all.hol"));
    HolidayWindow window;
    ASSERT_TRUE(window.OpenDocument("C:\\all.hol"));
    const auto& holidays = static_cast<HolidayFile*>(window.ActiveDocument())->holidays;
    // An ASSERT, because the lines below index into the list.
    ASSERT_EQ(holidays.size(), 2u);
    EXPECT_EQ(holidays[0].name, "Labour Day");
    EXPECT_TRUE(holidays[0].isDark);
    EXPECT_EQ(holidays[1].day, 24);

    Answers answers;
    EXPECT_FALSE(window.OpenDocument("C:\\none.hol"));
    // A file that cannot be read leads to one message, not to a second from the window.
    EXPECT_EQ(answers.Texts().size(), 1u);
}

static std::string Read(const char* file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// What the README quotes is what compiles here.
TEST(Holidays, AreQuotedAsTheyAre) {
    const std::string readme = Read(WINDOW_FOLDER "/README.md");
    // The files are joined, so a quote may come from any one of them.
    std::string code;
    for (const char* file : {"holidays.cpp", "holidays_main.cpp", "holidays_test.cpp"}) {
        code += Read((std::string(WINDOW_FOLDER "/example/") + file).c_str());
    }
    int quotes = 0;
    for (size_t at = 0; (at = readme.find("```cpp\n", at)) != std::string::npos; ++quotes) {
        // The opening mark has 7 characters with its line end. If it stands at 100 and the closing
        // one at 150, the quote is the 43 characters from 107, and the next search starts at 150.
        const size_t begin = at + 7;
        at = readme.find("```", begin);
        const std::string quote = readme.substr(begin, at - begin);
        EXPECT_NE(code.find(quote), std::string::npos) << quote;
    }
    // A README that could not be read gives an empty text, and the loop would pass without having
    // compared anything.
    EXPECT_GT(quotes, 2);
}
