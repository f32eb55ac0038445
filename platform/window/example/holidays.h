// The example of platform/window/README.md: a program that keeps a list of holidays.
#pragma once

#include <string>

#include "platform/window/lists.h"
#include "platform/window/main_window.h"

struct Holiday {
    std::string name = "New Year";
    int month = 1;
    int day = 1;
    bool isDark = false;
};

// False, and nothing changed, when the person cancels.
bool EditHoliday(Holiday& holiday, QWidget* parent);

class HolidayWindow : public platform::MainWindow {
public:
    enum Command { kAdd = 101, kEdit, kDelete, kExit };
    static constexpr int kList = 1033;

    HolidayWindow();

private:
    void Add();
    void Edit();

    platform::List<Holiday>* m_list;
};
