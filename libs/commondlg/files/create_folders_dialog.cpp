/*
 * Asks for the size, color and pixel technology of a sign and makes its folder on the servers that
 * are checked. Shown reads the controls into a SignFolder, from which the label, the checks and
 * the making all work. A new color picks a pixel technology that fits it, while a new pixel
 * technology is tested against the color, with m_pixels as the one to go back to. The folders are
 * made in the background, and the dialog closes once that is done.
 */
#include "libs/commondlg/files/create_folders_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "libs/commondlg/signs/sign_controls.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/posted_calls.h"
#include "platform/window/spin_box.h"

using platform::Ask;
using platform::Make;
using platform::SpinBox;
using platform::ToQt;

namespace {

enum Control {
    kColors = 1014,
    kRows = 1015,
    kColumns = 1017,
    kPixels = 1021,
    kServers = 1022,
    kFolder = 1048,
    kPalette = 1267,
};

}  // namespace

CLxCmnDlgCreateSignFolders::CLxCmnDlgCreateSignFolders(QWidget* parent)
    : CLxCmnDlgDllBase(145, "Create New Sign Folders", parent) {
    auto* servers = Make<QListWidget>(kServers);
    std::vector<std::string> names;
    CLxRegistry::GetRegistryServers(names);
    // A single server is checked from the start; among several the person has to choose.
    const Qt::CheckState usual = names.size() == 1 ? Qt::Checked : Qt::Unchecked;
    for (const std::string& name : names) (new QListWidgetItem(ToQt(name), servers))->setCheckState(usual);

    SpinBox* rows = MakeRowsBox(kRows);
    SpinBox* columns = MakeColumnsBox(kColumns);
    QComboBox* colors = MakeColorBox(kColors);
    QComboBox* pixels = MakePixelBox(kPixels);
    auto* palette = Make<QCheckBox>(kPalette, "Create Palette &Folder");
    SetContents(platform::Form({
        {"&Rows:", rows},
        {"&Columns:", columns},
        {"Color &Technology:", colors},
        {"&Pixel Technology:", pixels},
        {"", palette},
        {"Folder:", Make<QLabel>(kFolder)},
        {"&Select Servers:", servers},
    }));
    Bind(kRows, m_rows, kLeastRows, kMostRows);
    Bind(kColumns, m_columns, kLeastColumns, kMostColumns);
    Check([this] {
        const auto faults = SizeFaults(Shown().rows, Shown().columns, 16);
        // Of several faults only the first is told.
        return faults.empty() || Refuse(kRows, faults[0]);
    });
    RoundWhenLeft(*this, kRows, kColumns);
    for (SpinBox* size : {rows, columns}) connect(size, &SpinBox::valueChanged, this, [this] { ShowFolder(); });
    connect(colors, &QComboBox::currentIndexChanged, this,
            [this] { ShowPixels(FittingPixels(Shown().color, Shown().pixelTech)); });
    connect(pixels, &QComboBox::currentIndexChanged, this, [this] { ChoosePixels(); });
    connect(palette, &QCheckBox::toggled, this, [this] {
        EnableControls();
        ShowFolder();
    });
    // Comes last, because it fills the controls that were made, bound and connected above.
    Initialize(8, 16, LX_MONO1, LX_INCANDESCENT, false);
}

void CLxCmnDlgCreateSignFolders::Initialize(int rows, int columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech,
                                            bool isFixed) {
    m_rows = rows;
    m_columns = columns;
    // The kind is fixed only if both values are ones that the lists can show. If one had to be
    // replaced, the person must be able to change it.
    m_isFixed = isFixed && color == ToSignColor(color) && pixelTech == ToPixelTech(pixelTech);
    ShowData();
    Control<QComboBox>(kColors)->setCurrentIndex(ToSignColor(color));
    // After the color, whose signal may have picked another pixel technology; this one has the
    // last word.
    ShowPixels(ToPixelTech(pixelTech));
    EnableControls();
}

SignFolder CLxCmnDlgCreateSignFolders::Shown() const {
    return {Control<SpinBox>(kRows)->value(), Control<SpinBox>(kColumns)->value(),
            ToSignColor(Control<QComboBox>(kColors)->currentIndex()),
            ToPixelTech(Control<QComboBox>(kPixels)->currentIndex() + 1), Control<QCheckBox>(kPalette)->isChecked()};
}

void CLxCmnDlgCreateSignFolders::ShowFolder() {
    Control<QLabel>(kFolder)->setText(ToQt(Shown().Name()));
}

void CLxCmnDlgCreateSignFolders::ShowPixels(tag_LX_PIXEL_TECH pixels) {
    // Kept before the list changes, because that can call ChoosePixels, which falls back on
    // m_pixels. Its own call back to here sets the same row, which raises no further signal, so
    // the two do not go round in circles.
    m_pixels = pixels;
    Control<QComboBox>(kPixels)->setCurrentIndex(pixels - 1);
    ShowFolder();
}

void CLxCmnDlgCreateSignFolders::ChoosePixels() {
    const SignFolder shown = Shown();
    if (!CLxFiles::IsColorAndPixelTechValid(shown.color, shown.pixelTech)) {
        Ask({platform::Format("%s pixel technology is not valid for %s color technology.",
                              kPixelTechNames[shown.pixelTech], kSignColorNames[shown.color])});
        // Puts the list back to the last technology that was kept, after the message.
        return ShowPixels(m_pixels);
    }
    ShowPixels(shown.pixelTech);
}

void CLxCmnDlgCreateSignFolders::EnableControls() {
    // A palette folder locks the size as well, while color and pixel technology stay open unless
    // the kind is fixed.
    for (int size : {kRows, kColumns}) Control<QWidget>(size)->setEnabled(!m_isFixed && !Shown().isPalette);
    for (int kind : {kColors, kPixels}) Control<QWidget>(kind)->setEnabled(!m_isFixed);
}

void CLxCmnDlgCreateSignFolders::accept() {
    if (!SaveData()) return;
    std::vector<std::string> servers;
    const auto* list = Control<QListWidget>(kServers);
    for (int i = 0; i < list->count(); ++i) {
        if (list->item(i)->checkState() == Qt::Checked) servers.push_back(platform::FromQt(list->item(i)->text()));
    }
    if (servers.empty()) {
        Ask({"No servers selected."});
        return;
    }
    // Off while the folders are being made, so that a second click does not start the work again.
    Control<QPushButton>(platform::kOk.number)->setEnabled(false);
    // Takes copies of the servers and the folder now, so the background work never touches the
    // controls.
    auto make = [servers, folder = Shown()] {
        std::vector<std::string> failures;
        for (const std::string& server : servers) failures.push_back(MakeSignFolder(server, folder));
        // An empty text stands for a folder that was made, so what remains are the failures. One
        // server's failure does not keep the others from being tried.
        std::erase(failures, "");
        return failures;
    };
    platform::InBackground(this, make, [this](const std::vector<std::string>& failures) {
        for (const std::string& failure : failures) Ask({failure});
        // Closes even after failures were told. The accept of this class would begin all over
        // again.
        QDialog::accept();
    });
}
