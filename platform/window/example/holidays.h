// The example of platform/window/README.md: a program that keeps a list of holidays.
#pragma once

#include <QTreeWidget>
#include <string>

#include "platform/window/main_window.h"
#include "platform/window/printing.h"

struct Holiday {
    std::string name = "New Year";
    int month = 1;
    int day = 1;
    bool isDark = false;
};

// What is printed around them.
struct PageTexts {
    std::string above = "Our holidays";
    std::string below = "Signs stay dark on these days.";
};

// False, and nothing changed, when the person cancels.
bool EditHoliday(Holiday& holiday, QWidget* parent);
bool EditTexts(PageTexts& texts, QWidget* parent);

class HolidayWindow : public platform::MainWindow {
public:
    enum Command { kAdd = 101, kEdit, kDelete, kTexts, kSetUp, kPreview, kPrint, kExit };
    static constexpr int kList = 1033;

    HolidayWindow();

private:
    void Add();
    void Edit();
    void Show(QTreeWidgetItem& row, const Holiday& holiday);

    platform::Printout Pages() const;

    QTreeWidget* m_list;
    PageTexts m_texts;
};
