/*
 * Turns coded sign text into a rich document and back, and keeps the lines on the screen the same
 * as on the sign. SetCodedText fills the document; on each change the layout calls Wraps to learn
 * where lines begin, and GetCodedText writes those breaks into the text as line feeds. Both get
 * the breaks from TextLayout::Wrap with the same width. Pieces that are copied carry their fonts
 * in a format of the pad's own, beside plain text for others.
 */
#include "apps/designer/text/text_pad.h"

#include <QKeyEvent>
#include <QMimeData>
#include <QTextDocumentFragment>
#include <algorithm>
#include <cstring>

#include "apps/designer/text/wrapped_layout.h"
#include "platform/window/formats.h"
#include "platform/window/qt_text.h"

namespace designer {
namespace {

constexpr char kFormat[] = "LxCodedText";  // the fonts, then the text
constexpr size_t kFontBytes = sizeof(CLxTextEdit::Fonts);

constexpr int kWidth = 640;  // that the lines of small signs are enlarged to, on an unscaled screen
constexpr int kMostZoom = 2;

// A sign of 128 columns would give 5 and is held to 2, one of 512 gives 1, and one wider than 640
// gives 0, which is raised to 1. The inner max keeps a width of zero from dividing.
int ZoomFor(int columns) {
    return std::clamp(kWidth / std::max(columns, 1), 1, kMostZoom);
}

}  // namespace

TextPad::TextPad(BulbSize sign) : m_columns(sign.width), m_rich(ZoomFor(sign.width)) {
    auto* document = new QTextDocument(this);
    const QSize page = QSize(sign.width, sign.height) * ZoomFor(sign.width);
    // Wraps needs m_columns and m_rich. Both are initialised before this body, so the layout may
    // call it from here on.
    document->setDocumentLayout(new WrappedLayout(*document, page, [this] { return Wraps(); }));
    setDocument(document);
}

void TextPad::SetCodedText(const CodedText& coded) {
    m_rich.SetStandardFont(coded.fonts[0]);
    clear();
    QTextCursor cursor(document());
    m_rich.Insert(cursor, coded);
    // Otherwise undo could take away the text that the pad was opened with.
    document()->clearUndoRedoStacks();
    moveCursor(QTextCursor::Start);
    // An empty document has no letter to hold the format, so it is handed to the pad for the first
    // one typed.
    if (document()->isEmpty()) setCurrentCharFormat(cursor.charFormat());
}

CodedText TextPad::GetCodedText() const {
    CodedText coded = m_rich.Read(*document());
    std::vector<TextLayout::Break> breaks = TextLayout::Wrap(coded.text, coded.fonts, m_columns);
    // From the last break to the first, so that a replacement doesn't shift the places still to
    // come. With "AB /cr01CD" and a break from 2 to 8, the blank goes, the code stays, and the
    // text becomes "AB\n/cr01CD".
    std::ranges::reverse(breaks);
    for (const auto& [end, next] : breaks) {
        std::string codes = coded.text.substr(end, next - end);  // are for the next line
        std::erase(codes, ' ');                                  // the line feed stands for them
        coded.text.replace(end, next - end, '\n' + codes);
    }
    return coded;
}

std::vector<int> TextPad::Wraps() const {
    const CodedText coded = m_rich.Read(*document());
    std::vector<int> places;
    size_t at = 0;
    int place = 0;
    for (const TextLayout::Break& line : TextLayout::Wrap(coded.text, coded.fonts, m_columns)) {
        while (at < line.next) {
            const bool isLineEnd = coded.text[at] == '\n';
            const TextToken token = ReadToken(coded.text, at);
            at = token.end;
            // Turns places in the coded text into places in the document, where codes take no room
            // but a line end counts as one. In "/fn00AB CD" a line that begins at 8 is at place 3.
            place += isLineEnd || token.character != 0;
        }
        places.push_back(place);
    }
    return places;
}

void TextPad::ChangeFont(const std::function<void(platform::FontRecord&)>& change) {
    QTextCursor cursor = textCursor();
    m_rich.ChangeFont(cursor, change);
    // The cursor is a copy; without a selection the new font would be lost with it.
    if (!cursor.hasSelection()) setCurrentCharFormat(cursor.charFormat());
    currentCharFormatChanged(currentCharFormat());
}

// Shift+Enter would make a line end of another kind.
void TextPad::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return QTextEdit::keyPressEvent(event);
    textCursor().insertBlock();
    ensureCursorVisible();
}

QMimeData* TextPad::createMimeDataFromSelection() const {
    const CodedText coded = m_rich.Read(textCursor());
    std::string bytes(reinterpret_cast<const char*>(coded.fonts.data()), kFontBytes);
    bytes += coded.text;
    auto* data = new QMimeData;
    data->setText(textCursor().selection().toPlainText());
    platform::AddFormat(*data, kFormat, bytes);
    return data;
}

bool TextPad::canInsertFromMimeData(const QMimeData* data) const {
    // Enough for the pad's own pieces too, as they always carry plain text as well.
    return data->hasText();
}

void TextPad::insertFromMimeData(const QMimeData* data) {
    QTextCursor cursor = textCursor();
    const std::string bytes = platform::ReadFormat(data, kFormat).value_or("");
    // Anything that is missing or no longer than the fonts alone is taken as plain text.
    if (bytes.size() > kFontBytes) {
        CodedText coded;
        std::memcpy(coded.fonts.data(), bytes.data(), kFontBytes);
        coded.text = bytes.substr(kFontBytes);
        cursor.removeSelectedText();
        m_rich.Insert(cursor, coded);
    } else {
        cursor.insertText(data->text().replace(QChar::LineSeparator, QLatin1Char('\n')));
    }
    ensureCursorVisible();
}

}  // namespace designer
