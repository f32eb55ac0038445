#include "apps/designer/properties/raw_edit.h"

#include <QFontDatabase>
#include <QKeyEvent>
#include <QMimeData>

#include "platform/window/controls.h"

namespace designer {
namespace {

// Where Unicode has its pictures of the codes below the blank, and of the last one below 128.
constexpr char16_t kPictures = 0x2400, kDeletePicture = 0x2421;
constexpr char16_t kDelete = 0x7F;

QString WithPictures(QString text) {
    for (QChar& character : text) {
        if (character < u' ') character = QChar(kPictures + character.unicode());
        if (character == kDelete) character = kDeletePicture;
    }
    return text;
}

QString WithCodes(QString text) {
    for (QChar& character : text) {
        if (character >= kPictures && character.unicode() < kPictures + u' ')
            character = QChar(character.unicode() - kPictures);
        if (character == kDeletePicture) character = kDelete;
    }
    return text;
}

}  // namespace

CLxRawCharEdit::CLxRawCharEdit(int number) {
    platform::SetNumber(*this, number);
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
}

void CLxRawCharEdit::SetBytes(std::string_view bytes) {
    setPlainText(WithPictures(platform::ToQt(bytes)));
}

std::string CLxRawCharEdit::Bytes() const {
    return platform::FromQt(WithCodes(toPlainText()));
}

void CLxRawCharEdit::keyPressEvent(QKeyEvent* event) {
    const QString typed = event->text();
    const int key = event->key();
    if (typed.isEmpty() || typed[0] == u'\0' || key == Qt::Key_Delete || key == Qt::Key_Escape ||
        key == Qt::Key_Backtab)
        return QPlainTextEdit::keyPressEvent(event);
    insertPlainText(WithPictures(typed));
    event->accept();
}

void CLxRawCharEdit::insertFromMimeData(const QMimeData* data) {
    insertPlainText(WithPictures(data->text()));
}

QMimeData* CLxRawCharEdit::createMimeDataFromSelection() const {
    auto* data = new QMimeData;
    data->setText(WithCodes(textCursor().selectedText()));
    return data;
}

}  // namespace designer
