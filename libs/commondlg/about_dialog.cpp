/*
 * Builds a dialog from three sources: the arguments of the constructor, texts in the machine's
 * settings, and the memory and disk space of the computer. Small helpers turn each value into a
 * string and wrap it in a numbered label, by which a control can be found later. The values are
 * read once, while the constructor runs, and do not change while the dialog is open. ShowAbout
 * fills in the version and runs the dialog until it is closed.
 */
#include "libs/commondlg/about_dialog.h"

#include <QApplication>
#include <QFrame>
#include <QLabel>

#include <unistd.h>

#include "common/version.h"
#include "libs/commondlg/link_static.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/store/settings.h"

using namespace platform;

namespace {

// A text that is not set comes back empty, which AddMaker takes as the sign to leave its control
// out.
std::string Maker(std::string_view what) {
    return ReadText(Hive::Machine, std::string(kProductKey) + "\\About", what).value_or("");
}

std::string MemoryText() {
    const auto pages = static_cast<unsigned long>(sysconf(_SC_PHYS_PAGES));
    // The page size is divided first, which keeps the product small: 2,000,000 pages of 4096 bytes
    // make 2,000,000 * 4 = 8,000,000 KB.
    return Format("%lu KB", pages * (static_cast<unsigned long>(sysconf(_SC_PAGESIZE)) / 1024));
}

std::string DiskText() {
    DiskSpace space;
    // GetDiskSpace returns nonzero when it fails, so `space` is read only after a zero.
    if (GetDiskSpace("C:\\", space)) return "Unavailable";
    return Format("%lu KB Free on %c:", static_cast<unsigned long>(space.FreeBytes() / 1024), 'C');
}

QLabel* Text(int number, std::string_view text) {
    auto* label = Make<QLabel>(number, text);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

void AddMaker(QVBoxLayout& column) {
    static constexpr std::pair<int, std::string_view> kTexts[] = {
        {1007, "Address"}, {1099, "Phone"}, {1006, "Legal Notice"}};
    static constexpr std::pair<int, std::string_view> kLinks[] = {
        {1278, "Sales Mail"}, {1279, "Support Mail"}, {1280, "Web Page"}};
    for (const auto& [number, name] : kTexts) {
        if (const std::string text = Maker(name); !text.empty()) column.addWidget(Text(number, text));
    }
    for (const auto& [number, name] : kLinks) {
        const std::string target = Maker(name);
        if (target.empty()) continue;
        auto* link = Make<CLxCmnLinkStatic>(number, target.substr(target.starts_with("mailto:") ? 7 : 0));
        link->SetLinkTarget(target);
        column.addWidget(link);
    }
}

}  // namespace

CLxCmnDlgAbout::CLxCmnDlgAbout(std::string_view product, int major, int minor, std::string_view extra, QWidget* parent)
    : Dialog(109, "About " + std::string(product), parent) {
    auto* name = Text(1097, product);
    QFont large = name->font();
    large.setPointSizeF(large.pointSizeF() * 1.6);
    large.setBold(true);
    name->setFont(large);

    auto* icon = new QLabel;
    icon->setPixmap(QApplication::windowIcon().pixmap(64));

    // The major number is padded with a space and the minor one with a zero, both in hexadecimal:
    // 5 and 0x10 make " 5.10", 5 and 2 make " 5.02".
    auto* column = Column({
        name,
        Row({new QLabel(ToQt("Version")), Text(1100, Format("%2x.%02x", major, minor)), Text(1108, extra), Stretch()}),
    });
    column->addSpacing(8);
    AddMaker(*column);
    column->addSpacing(8);
    column->addLayout(
        Form({{"Total Physical Memory", Text(1026, MemoryText())}, {"Free Disk Space", Text(1027, DiskText())}}));
    column->addStretch();

    auto* contents = Row({Column({icon, Stretch()}), column});
    // Index 1 lies between the icon's column and the texts.
    contents->insertSpacing(1, 10);
    SetContents(contents, {kOk});
}

void ShowAbout(std::string_view product, QWidget* parent) {
    CLxCmnDlgAbout(product, kVersionMajor, kVersionMinor, {}, parent).exec();
}
