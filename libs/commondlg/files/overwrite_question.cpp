/*
 * Builds a question with Yes, No and a check box, and tells through IsForAll whether the answer is
 * meant for the remaining files too.
 */
#include "libs/commondlg/files/overwrite_question.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QStyle>

using namespace platform;

OverwriteQuestion::OverwriteQuestion(int number, std::string_view title, int forAll, std::string_view question,
                                     QWidget* parent)
    : Dialog(number, title, parent), m_forAll(forAll) {
    auto* icon = new QLabel;
    const int side = style()->pixelMetric(QStyle::PM_MessageBoxIconSize);
    icon->setPixmap(style()->standardIcon(QStyle::SP_MessageBoxQuestion).pixmap(side));
    // Yes and No carry the numbers of OK and Cancel, so a caller tells them apart as in any other
    // dialog.
    SetContents(Column({Row({icon, {Make<QLabel>(0, question), 1}}), Make<QCheckBox>(forAll, "&Apply to all files")}),
                {{kOk.number, "&Yes"}, {kCancel.number, "&No"}});
    Control<QPushButton>(kCancel.number)->setDefault(true);  // Enter replaces nothing
}

bool OverwriteQuestion::IsForAll() const {
    return Control<QCheckBox>(m_forAll)->isChecked();
}
