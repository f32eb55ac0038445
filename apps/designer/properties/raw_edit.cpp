#include "apps/designer/properties/raw_edit.h"

#include <QFontDatabase>
#include <QKeyEvent>
#include <QMimeData>
#include <string_view>

#include "platform/window/controls.h"

namespace designer {
namespace {

// What terminals show for the codes 1 to 31, but for three of their signs, which are characters of the suite's own code
// page; and for 127.
constexpr std::u16string_view kSigns =
    u"\u263A\u263B\u2665\u2666\u2663\u2660\u25E6\u25D8\u25CB\u25D9\u2642\u2640\u266A\u266B\u263C\u25BA"
    u"\u25C4\u2195\u203C\u25AA\u25AB\u25AC\u21A8\u2191\u2193\u2192\u2190\u221F\u2194\u25B2\u25BC\u2302";
constexpr char16_t kDelete = 0x7F;
static_assert(kSigns.size() == u' ');

QString WithSigns(QString text) {
    for (QChar& character : text) {
        const char16_t code = character.unicode();
        if (code > 0 && code < u' ') character = kSigns[code - 1u];
        if (code == kDelete) character = kSigns.back();
    }
    return text;
}

QString WithCodes(QString text) {
    for (QChar& character : text) {
        const size_t sign = kSigns.find(character.unicode());
        if (sign != kSigns.npos) character = sign + 1 < kSigns.size() ? static_cast<char16_t>(sign + 1) : kDelete;
    }
    return text;
}

}  // namespace

CLxRawCharEdit::CLxRawCharEdit(int number) {
    platform::SetNumber(*this, number);
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    setWordWrapMode(QTextOption::WrapAnywhere);  // to look for words in endless ones takes endless time
}

void CLxRawCharEdit::SetBytes(std::string_view bytes) {
    setPlainText(WithSigns(platform::ToQt(bytes)));
}

std::string CLxRawCharEdit::Bytes() const {
    return platform::FromQt(WithCodes(document()->toRawText()));  // the plain text has a space for each byte A0
}

bool CLxRawCharEdit::HasUnknownLetters() const {
    return WithSigns(platform::ToQt(Bytes())) != document()->toRawText();
}

void CLxRawCharEdit::keyPressEvent(QKeyEvent* event) {
    const QString typed = event->text();
    const int key = event->key();
    if (typed.isEmpty() || typed[0] == u'\0' || key == Qt::Key_Delete || key == Qt::Key_Escape ||
        key == Qt::Key_Backtab)
        return QPlainTextEdit::keyPressEvent(event);
    insertPlainText(WithSigns(typed));
    event->accept();
}

void CLxRawCharEdit::insertFromMimeData(const QMimeData* data) {
    insertPlainText(WithSigns(data->text()));
}

QMimeData* CLxRawCharEdit::createMimeDataFromSelection() const {
    auto* data = new QMimeData;
    data->setText(WithCodes(textCursor().selectedText()));
    return data;
}

}  // namespace designer
