// The example of platform/window/README.md: a program that edits files with holidays.
#pragma once

#include <string>
#include <vector>

#include "platform/window/document_window.h"
#include "platform/window/lists.h"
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

// A line for each: month, day, whether signs stay dark, and the name.
class HolidayFile : public platform::Document {
public:
    bool Open(const std::string& path) override;
    bool Save(const std::string& path) override;

    std::vector<Holiday> holidays;
};

class HolidayView : public platform::List<Holiday>, public platform::View {
public:
    static constexpr int kNumber = 1033;

    explicit HolidayView(HolidayFile& file);

private:
    void Changed();
    platform::Printout Pages() const;

    HolidayFile& m_file;
    PageTexts m_texts;
};

class HolidayWindow : public platform::SingleDocumentWindow {
public:
    enum Command { kAdd = 101, kEdit, kDelete, kTexts };

    HolidayWindow();
};
