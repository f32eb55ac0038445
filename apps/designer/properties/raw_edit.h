// An editor for bytes. Every key that gives a character adds it, Enter and Tab among them; Delete, the arrows and the
// mouse edit. Control codes show as small signs.
#pragma once

#include <QPlainTextEdit>
#include <string>
#include <string_view>

namespace designer {

class CLxRawCharEdit : public QPlainTextEdit {
public:
    explicit CLxRawCharEdit(int number);

    void SetBytes(std::string_view bytes);
    std::string Bytes() const;
    bool HasUnknownLetters() const;  // that are no byte

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override { return !next && QAbstractScrollArea::focusNextPrevChild(next); }
    void insertFromMimeData(const QMimeData* data) override;
    QMimeData* createMimeDataFromSelection() const override;
};

}  // namespace designer
