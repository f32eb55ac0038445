// Printing. What is to be printed says how many pages it has and draws each; printers, PDF files and the preview all
// take their pages from there.
//
//     const Printout printout{"Holidays", [&](const QPrinter& printer) { return CountPages(PageInTwips(printer)); },
//                             [&](QPainter& painter, int page) { DrawHolidays(painter, page); }};
//     Print(this, printout);
#pragma once

#include <QFont>
#include <QPainter>
#include <QPrinter>
#include <QWidget>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class Page;  // of pages.h

inline constexpr int kTwipsPerInch = 1440;

struct Printout {
    std::string title;
    std::function<int(const QPrinter&)> countPages;  // on the paper of that printer
    std::function<void(QPainter&, int page)>
        drawPage;  // from 1 on; in twips from the left top of what can be printed on
};

// Choices of the program's own, which are saved when the person agrees. The page's window title is shown above them.
using MakePrintOptions = std::function<Page*()>;

// On a printer's whole page.
void DrawPage(const Printout& printout, QPainter& painter, int page);

// False when it was cancelled, and when it failed, which a message has said.
bool Print(QWidget* parent, const Printout& printout, const MakePrintOptions& makeOptions = {});
void ShowPrintPreview(QWidget* parent, const Printout& printout);
// The printer and the paper that printing begins with until the program ends.
bool SetUpPrinter(QWidget* parent, const MakePrintOptions& makeOptions = {});

// Lines in a font of fixed pitch, with the number of the page below them. Long ones go on in the next.
Printout TextPages(std::string title, std::vector<std::string> lines);

// The same lines, none longer than that many characters; divided between words where they can be.
std::vector<std::string> WrapLines(const std::vector<std::string>& lines, size_t length);

QSize PageInTwips(const QPaintDevice& paper);
// Height and width of the characters in twips; a width of 0 is the natural one.
QFont PrintFont(std::string_view face, int height, int weight = QFont::Normal, int width = 0);

// Gives tests a printer, in place of the one that the person would choose. Gives back the former hook.
using PrinterHook = std::function<std::unique_ptr<QPrinter>()>;
PrinterHook SetPrinterHook(PrinterHook hook);

}  // namespace platform
