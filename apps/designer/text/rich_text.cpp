/*
 * Turns coded texts into Qt documents and back. Insert reads the codes token by token and keeps
 * what they mean in the format of each character: the whole FontRecord, the spacing codes and the
 * colour's slot as user properties, beside a Qt font that serves only for display. Read walks
 * through the fragments of a selection, and CodeWriter puts a code wherever the looks differ from
 * those of the letter before. Slot numbers of fonts are not kept in documents; Read gives them out
 * anew from 1 on.
 */
#include "apps/designer/text/rich_text.h"

#include <QTextBlock>
#include <algorithm>
#include <cstring>
#include <iterator>

#include "platform/window/fonts.h"
#include "platform/window/qt_text.h"

namespace designer {
namespace {

using platform::FontRecord;

// Of a character's format, beside what Qt shows of them.
constexpr int kFont = QTextFormat::UserProperty;         // the bytes of a FontRecord
constexpr int kSpacing = QTextFormat::UserProperty + 1;  // the codes that hold there, in this order
constexpr int kColor = QTextFormat::UserProperty + 2;    // the number of its slot

// The order fixes where each code stands in the kSpacing bytes: LineSpacing, at index 2, begins at
// byte 10.
constexpr TextPart kSpacings[] = {TextPart::CharSpacing, TextPart::WordSpacing, TextPart::LineSpacing,
                                  TextPart::InternalLeading};
// A slash, two letters and two digits, as in /ct51. SpacingOf, SetSpacing and Insert count on each
// spacing code having this length.
constexpr int kCodeLength = 5;

// The state before any spacing code. Insert and CodeWriter both start from it, so a text without
// such codes comes back without them.
QByteArray NoSpacing() {
    std::string codes;
    for (const TextPart part : kSpacings) codes += CodeFor(part, part == TextPart::InternalLeading ? 50 : 49);
    return QByteArray::fromStdString(codes);
}

QByteArray SpacingOf(const QTextCharFormat& format) {
    return format.hasProperty(kSpacing) ? format.property(kSpacing).toByteArray() : NoSpacing();
}

Qt::Alignment AlignmentOf(int justification) {
    return justification == 2 ? Qt::AlignHCenter : justification == 3 ? Qt::AlignRight : Qt::AlignLeft;
}

// An alignment that is neither centred nor right, such as justified, counts as left.
int JustificationOf(const QTextBlock& block) {
    const Qt::Alignment alignment = block.blockFormat().alignment();
    return alignment & Qt::AlignHCenter ? 2 : alignment & Qt::AlignRight ? 3 : 1;
}

// Writes characters with the codes that their looks need.
class CodeWriter {
public:
    CodeWriter(const RichText& rich, const FontRecord& standard) : m_rich(rich) {
        m_coded.fonts[0] = standard;
        // These codes match the first values of m_slot, m_justification and m_color. If one is
        // changed alone, the first letter may lack a code that it needs.
        m_coded.text = CodeFor(TextPart::Font, 0) + CodeFor(TextPart::Justification, 1) + CodeFor(TextPart::Color, 0);
    }

    void Put(QChar character, const QTextCharFormat& format, int justification) {
        SetFont(m_rich.FontOf(format));
        SetSpacing(SpacingOf(format));
        SetColor(format.intProperty(kColor));
        // A line's justification is known at its first letter and is written before it, so
        // "one/tj03" comes back as "/tj03one". A line without letters writes none.
        if (justification != m_justification) m_coded.text += CodeFor(TextPart::Justification, justification);
        m_justification = justification;
        const std::string letter = platform::FromQt(QString(character));
        // A single slash would begin a code, so a slash in the text is written twice.
        m_coded.text += letter == "/" ? "//" : letter;
    }

    // The height of an empty line is that of its font.
    void EndLine(bool isEmpty, const QTextCharFormat& format) {
        if (isEmpty) SetFont(m_rich.FontOf(format));
        SetSpacing(SpacingOf(format));
        m_coded.text += '\n';
    }

    const CodedText& Coded() const { return m_coded; }

private:
    // When all slots are taken, an equal font's does, too; without one the text goes on as it was.
    void SetFont(const FontRecord& font) {
        // Slot 0 never counts as a match. The first letter thus takes slot 1 even in the standard
        // font, and "plain" becomes "/fn01plain".
        if (m_slot > 0 && m_coded.fonts[m_slot] == font) return;
        auto& fonts = m_coded.fonts;
        // While slots are left, each change of font takes a new one, without a look for an equal
        // font: a, b and a again take 1, 2 and 3.
        size_t slot = m_last + 1;
        if (slot == fonts.size()) {
            // The search leaves out slot 0, which stays for the standard font.
            slot = static_cast<size_t>(std::find(fonts.begin() + 1, fonts.end(), font) - fonts.begin());
            if (slot == fonts.size()) return;
        } else {
            fonts[m_last = slot] = font;
        }
        m_slot = slot;
        m_coded.text += CodeFor(TextPart::Font, static_cast<int>(slot));
    }

    void SetSpacing(const QByteArray& spacing) {
        // Compares code by code, so that a change of word spacing alone writes five characters and
        // not all twenty.
        for (int at = 0; at < spacing.size(); at += kCodeLength)
            if (const QByteArray code = spacing.mid(at, kCodeLength); code != m_spacing.mid(at, kCodeLength))
                m_coded.text += code.toStdString();
        m_spacing = spacing;
    }

    void SetColor(int color) {
        if (color != m_color) m_coded.text += CodeFor(TextPart::Color, color);
        m_color = color;
    }

    const RichText& m_rich;
    CodedText m_coded;
    size_t m_slot = 0;
    size_t m_last = 0;  // that was taken
    QByteArray m_spacing = NoSpacing();
    int m_justification = 1;
    int m_color = 0;
};

}  // namespace

FontRecord RichText::FontOf(const QTextCharFormat& format) const {
    const QByteArray bytes = format.property(kFont).toByteArray();
    FontRecord font = m_standard;
    // A format without a record, such as that of text from elsewhere, has no bytes here and gets
    // the standard font. The bytes are copied because a QByteArray promises no alignment for a
    // FontRecord.
    if (bytes.size() == sizeof font) std::memcpy(&font, bytes.constData(), sizeof font);
    return font;
}

void RichText::SetFont(QTextCharFormat& format, const FontRecord& font) const {
    FontRecord shown = font;
    // Only the shown copy is enlarged, from the height that the font really measures. The property
    // gets the record as it came, so the zoom never finds its way into a text that is read back.
    shown.height = platform::Font(font, platform::Faces::Installed).Metrics().height * m_zoom;
    format.setFont(platform::ToQt(shown));
    format.setProperty(kFont, QByteArray(reinterpret_cast<const char*>(&font), sizeof font));
}

void RichText::ChangeFont(QTextCursor& cursor, const std::function<void(FontRecord&)>& change) const {
    const auto changed = [&](QTextCharFormat format) {
        FontRecord font = FontOf(format);
        change(font);
        SetFont(format, font);
        return format;
    };
    // Without a selection no letter changes, only the format for what is typed next.
    if (!cursor.hasSelection()) return cursor.setCharFormat(changed(cursor.charFormat()));
    const int first = cursor.selectionStart(), end = cursor.selectionEnd();
    QTextCursor at(cursor.document());
    // One edit block makes one step of undo, however many letters change.
    at.beginEditBlock();
    // Letter by letter, since each may have another font and the change may touch only one field
    // of it. With place and place + 1 as its ends, the cursor gives the format of just that
    // letter.
    for (int place = first; place < end; ++place) {
        at.setPosition(place);
        at.setPosition(place + 1, QTextCursor::KeepAnchor);
        at.setCharFormat(changed(at.charFormat()));
    }
    at.endEditBlock();
}

void RichText::DropColors(QTextDocument& document) {
    QTextCursor all(&document);
    all.select(QTextCursor::Document);
    QTextCharFormat first;
    first.setProperty(kColor, 0);
    // Merging replaces this one property and leaves font and spacing as they are.
    all.mergeCharFormat(first);
}

void RichText::Insert(QTextCursor& cursor, const CodedText& coded) const {
    QTextCharFormat format = cursor.charFormat();
    QByteArray spacing = NoSpacing();
    const auto take = [&](const TextToken& token) {
        // The number is looked up in the slots of the inserted text, which need not agree with
        // those of the text around it.
        if (token.part == TextPart::Font) SetFont(format, coded.fonts[static_cast<size_t>(token.number)]);
        if (token.part == TextPart::Color) format.setProperty(kColor, token.number);
        const auto* part = std::find(std::begin(kSpacings), std::end(kSpacings), token.part);
        if (part == std::end(kSpacings)) return;
        // Overwrites one code in its place: WordSpacing, at index 1, takes bytes 5 to 9, and the
        // other three stay.
        spacing.replace((part - kSpacings) * kCodeLength, kCodeLength,
                        QByteArray::fromStdString(CodeFor(token.part, token.number)));
        format.setProperty(kSpacing, spacing);
    };
    SetFont(format, coded.fonts[0]);
    format.setProperty(kSpacing, spacing);
    format.setProperty(kColor, 0);

    cursor.beginEditBlock();
    // Asked before the first insertion, after which the document may no longer be empty.
    const bool isAll = cursor.document()->isEmpty();
    int justification = 1;
    const std::string_view text = coded.text;
    // The bound includes the size, so that an empty text still has one line and a last line break
    // is followed by an empty one. "a\n" has lines at 0 and 2, and 3 ends the loop.
    for (size_t first = 0; first <= text.size();) {
        const size_t end = std::min(text.find('\n', first), text.size());
        const std::string_view line = text.substr(first, end - first);
        std::string run;
        const auto putRun = [&] {
            if (!run.empty()) cursor.insertText(platform::ToQt(run), format);
            run.clear();
        };
        for (size_t at = 0; at < line.size();) {
            const TextToken token = ReadToken(line, at);
            at = token.end;
            // The last valid code in a line holds for the whole line and for the lines after it.
            // Other numbers change nothing.
            if (token.part == TextPart::Justification && token.number >= 1 && token.number <= 3)
                justification = token.number;
            if (token.character != 0 && token.character != '\r') {
                run += token.character;
            } else {
                // Letters gathered so far have the format from before this code, so they go in
                // before take changes it. A carriage return comes here too and is not inserted.
                putRun();
                take(token);
            }
        }
        putRun();
        QTextBlockFormat block;
        block.setAlignment(AlignmentOf(justification));
        if (first > 0 || isAll) cursor.mergeBlockFormat(block);  // a piece stands as the line that it comes to
        if (end < text.size()) cursor.insertBlock(block, format);
        first = end + 1;
    }
    // What is typed next follows the last codes, even where no letter came after them.
    cursor.setCharFormat(format);
    cursor.endEditBlock();
}

CodedText RichText::Read(const QTextCursor& selection) const {
    CodeWriter writer(*this, m_standard);
    const int first = selection.selectionStart(), end = selection.selectionEnd();
    // A block that begins exactly at the end still counts: the selection then holds the line break
    // before it.
    for (QTextBlock block = selection.document()->findBlock(first); block.isValid() && block.position() <= end;
         block = block.next()) {
        if (block.position() > first) {
            const QTextBlock former = block.previous();
            // Qt keeps the format of a line break with the block after it. It is the format that
            // Insert gave to insertBlock, with all codes of the former line. A length of 1 is the
            // break alone, so that line was empty.
            writer.EndLine(former.length() == 1, block.charFormat());
        }
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextFragment run = part.fragment();
            const QString letters = run.text();
            const QTextCharFormat format = run.charFormat();
            // A fragment can reach beyond the selection at both ends, so each letter's place is
            // checked.
            for (int i = 0; i < run.length(); ++i)
                if (const int place = run.position() + i; first <= place && place < end)
                    writer.Put(letters[i], format, JustificationOf(block));
        }
    }
    return writer.Coded();
}

CodedText RichText::Read(QTextDocument& document) const {
    QTextCursor all(&document);
    all.select(QTextCursor::Document);
    return Read(all);
}

}  // namespace designer
