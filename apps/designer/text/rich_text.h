// Texts with codes (drawing/text_codes.h) as documents that people edit like a letter, and back. Faces, sizes, styles
// and alignment can be changed there. Spacing and colours stay as they are, though nobody sees them.
#pragma once

#include <QTextCharFormat>
#include <QTextCursor>
#include <QTextDocument>
#include <functional>
#include <string>

#include "apps/designer/drawing/text_edit.h"

namespace designer {

struct CodedText {
    std::string text;
    CLxTextEdit::Fonts fonts;
};

// Letters of signs are a few bulbs high. Documents show them so many times as large.
class RichText {
public:
    explicit RichText(int zoom) : m_zoom(zoom) {}

    void SetStandardFont(const platform::FontRecord& font) { m_standard = font; }  // slot 0 of texts
    platform::FontRecord FontOf(const QTextCharFormat& format) const;
    void SetFont(QTextCharFormat& format, const platform::FontRecord& font) const;

    // Gives what is selected, or what is typed next, another font.
    void ChangeFont(QTextCursor& cursor, const std::function<void(platform::FontRecord&)>& change) const;

    // All of it has the text's first colour from now on.
    static void DropColors(QTextDocument& document);

    void Insert(QTextCursor& cursor, const CodedText& coded) const;

    CodedText Read(const QTextCursor& selection) const;  // fonts take slots from 1 on
    CodedText Read(QTextDocument& document) const;

private:
    const int m_zoom;
    platform::FontRecord m_standard;
};

}  // namespace designer
