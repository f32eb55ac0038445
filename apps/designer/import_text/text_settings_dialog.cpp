/*
 * Lets a person change how text is imported while the import goes on beside it. The controls are
 * bound to the members of the caller's settings, so input is written there, and the callback then
 * gets the values from before. Giving up takes the same way, with most values set back. The
 * settings stay the caller's and have to outlive the dialog.
 */
#include "apps/designer/import_text/text_settings_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>
#include <utility>

#include "apps/designer/drawing/text_codes.h"
#include "platform/window/spin_box.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kWordWrap = 2721, kClip = 2779, kFill = 2814, kOutline = 2815, kOutlineWidth = 2817;
constexpr int kAutoLines = 2806, kManualLines = 2807, kLines = 2808, kLineSpacing = 2767, kFrameType = 2839;

}  // namespace

CDlgImportTextSettings::CDlgImportTextSettings(TextImportSettings& settings, Changed changed, QWidget* parent)
    : CLxCmnDialog(5166, "Import Text Settings", parent), m_settings(settings), m_changed(std::move(changed)) {
    auto* types = Make<QComboBox>(kFrameType);
    types->addItems({QStringLiteral("Graphic Frame"), QStringLiteral("Text Frame")});
    SetContents(Column(
        {Form({{"Output Frame &Type:", types}, {"&Line Spacing:", Make<SpinBox>(kLineSpacing)}}),
         Group("Lines Per Frame", Row({Make<QRadioButton>(kAutoLines, "&Auto"),
                                       Make<QRadioButton>(kManualLines, "&Manual"), Make<SpinBox>(kLines), Stretch()})),
         Make<QCheckBox>(kWordWrap, "&Word Wrap"), Make<QCheckBox>(kClip, "&Clip Selected Text To Fit Frame"),
         Make<QCheckBox>(kFill, "&Use BG Color As Fill"),
         Row({Make<QCheckBox>(kOutline, "&Outline"), Stretch(), Form({{"Wi&dth:", Make<SpinBox>(kOutlineWidth)}})}),
         Stretch()}));

    const auto bind = [this](int number, int& value, int low, int high) {
        Control<SpinBox>(number)->setRange(low, high);  // each number counts as soon as it is typed
        Bind(number, value, low, high);
    };
    Bind(kFrameType, settings.output);
    // Both ends are shifted by the same offset, which leaves 100 values to choose from.
    bind(kLineSpacing, settings.lineSpacing, -kSpacingZero, 99 - kSpacingZero);
    BindChoice({kAutoLines, kManualLines}, settings.lineCount);
    bind(kLines, settings.lines, 1, 100);
    Bind(kWordWrap, settings.wrapsWords);
    Bind(kClip, settings.clipsSelection);
    Bind(kFill, settings.fillsGround);
    Bind(kOutline, settings.hasOutline);
    bind(kOutlineWidth, settings.outline, 1, 25);
    EnableWith(kManualLines, {kLines});
    EnableWith(kOutline, {kOutlineWidth});
}

void CDlgImportTextSettings::DataChanged() {
    // The copy has to come before SaveData, which writes into m_settings. Input that changes no
    // value calls nobody.
    const TextImportSettings former = m_settings;
    if (SaveData() && m_settings != former) m_changed(former);
}

void CDlgImportTextSettings::reject() {
    // m_former dates from the making of the dialog. Opened with 1 line and wrapping, then changed
    // to 3 lines without wrapping, the settings go back to 1 line but stay without wrapping.
    TextImportSettings restored = m_former;
    restored.wrapsWords = m_settings.wrapsWords;
    restored.output = m_settings.output;
    // m_settings is set back before the callback runs, so whoever reads it there finds the
    // restored values.
    if (const TextImportSettings former = std::exchange(m_settings, restored); former != restored) m_changed(former);
    CLxCmnDialog::reject();
}

}  // namespace designer
