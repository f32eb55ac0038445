// Where the text of a frame is edited like a letter. Its lines are as wide as the sign.
#pragma once

#include <QTextEdit>
#include <functional>
#include <vector>

#include "apps/designer/text/rich_text.h"

namespace designer {

class TextPad : public QTextEdit {
public:
    explicit TextPad(BulbSize sign);

    void SetCodedText(const CodedText& coded);
    void DropColors() { RichText::DropColors(*document()); }
    CodedText GetCodedText() const;  // a line feed ends each line that ends on the screen

    platform::FontRecord GetFont() const { return m_rich.FontOf(currentCharFormat()); }  // at the cursor
    void ChangeFont(const std::function<void(platform::FontRecord&)>& change);

protected:
    void keyPressEvent(QKeyEvent* event) override;

    // Pieces keep their looks within the pad; what comes from elsewhere takes on those of its new place.
    QMimeData* createMimeDataFromSelection() const override;
    bool canInsertFromMimeData(const QMimeData* data) const override;
    void insertFromMimeData(const QMimeData* data) override;

private:
    std::vector<int> Wraps() const;

    const int m_columns;
    RichText m_rich;
};

}  // namespace designer
