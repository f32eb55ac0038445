#include "platform/window/property_sheet.h"

#include <QComboBox>
#include <QLineEdit>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"
#include "platform/window/wizard_sheet.h"

namespace platform {
namespace {

using testing::ElementsAre;

class NumberPage : public Page {
public:
    NumberPage(int& value, std::vector<int>& accepted) : Page(210), m_value(value), m_accepted(accepted) {
        SetContents(Column({Form({{"&Number of frames:", Make<SpinBox>(1001)}}), Stretch()}));
        Bind(1001, m_value, 1, 9);
    }
    void Accept() override { m_accepted.push_back(m_value); }

private:
    int& m_value;
    std::vector<int>& m_accepted;
};

struct Sheet {
    TestRoot root;
    Answers answers;
    int values[3] = {1, 2, 3};
    std::vector<int> accepted;

    void AddPages(PropertySheet& sheet, int count) {
        static constexpr std::string_view kTitles[] = {"General", "Advanced", "Thumbnail"};
        for (int i = 0; i < count; ++i) {
            sheet.AddPage(kTitles[i], [this, i] { return new NumberPage(values[i], accepted); });
        }
    }
};

TEST(PropertySheet, MakesPagesWhenTheyAreShownAndAsksOnlyThose) {
    Sheet pages;
    PropertySheet sheet(150, "Properties", nullptr, {kOk, kCancel, kApply});
    pages.AddPages(sheet, 3);
    sheet.show();
    EXPECT_TRUE(sheet.SetActive(2));
    EXPECT_FALSE(sheet.PageAt(1));
    SavePicture(sheet, "property_sheet");
    Type(*sheet.ActivePage(), 1001, "7");
    Click(sheet, 1);
    EXPECT_FALSE(sheet.isVisible());
    EXPECT_THAT(pages.accepted, ElementsAre(1, 7));
}

TEST(PropertySheet, StaysOnAPageThatRefusesToBeLeft) {
    Sheet pages;
    PropertySheet sheet(150, "Properties");
    pages.AddPages(sheet, 2);
    sheet.show();
    Type(*sheet.ActivePage(), 1001, "10");
    sheet.findChild<QTabWidget*>()->setCurrentIndex(1);
    EXPECT_EQ(sheet.ActiveIndex(), 0);
    EXPECT_EQ(sheet.findChild<QTabWidget*>()->currentIndex(), 0);
    EXPECT_THAT(pages.answers.Texts(), ElementsAre("Enter a whole number from 1 to 9."));
    Click(sheet, 1);
    EXPECT_TRUE(sheet.isVisible());
    Type(*sheet.ActivePage(), 1001, "9");
    sheet.findChild<QTabWidget*>()->setCurrentIndex(1);
    EXPECT_EQ(sheet.ActiveIndex(), 1);
    sheet.RemovePage(1);
    EXPECT_EQ(sheet.ActiveIndex(), 0);
    sheet.reject();
    EXPECT_TRUE(pages.accepted.empty());
}

class GrowingWizard : public WizardSheet {
public:
    explicit GrowingWizard(Sheet& pages) : WizardSheet(151, "New Command"), m_pages(pages) {
        m_pages.AddPages(*this, 1);
    }

private:
    void Advance(int from) override {
        if (from > 0) return;
        while (PageCount() > 1) RemovePage(1);
        m_pages.AddPages(*this, m_pages.values[0]);
    }

    Sheet& m_pages;
};

TEST(WizardSheet, ChangesThePagesThatFollow) {
    Sheet pages;
    GrowingWizard wizard(pages);
    wizard.show();
    Type(*wizard.ActivePage(), 1001, "2");
    Click(wizard, kNext.number);
    Click(wizard, kBack.number);
    Type(*wizard.ActivePage(), 1001, "1");
    Click(wizard, kNext.number);
    EXPECT_EQ(wizard.PageCount(), 2);
    SavePicture(wizard, "wizard");
    Type(*wizard.ActivePage(), 1001, "99");
    Click(wizard, kFinish.number);
    EXPECT_TRUE(wizard.isVisible());
    Type(*wizard.ActivePage(), 1001, "5");
    Click(wizard, kFinish.number);
    EXPECT_FALSE(wizard.isVisible());
    EXPECT_THAT(pages.accepted, ElementsAre(5, 5));
}

}  // namespace
}  // namespace platform
