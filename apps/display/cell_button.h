// A cell of a page: a button in colours of its own, with a caption as large as has room.
#pragma once

#include <QAbstractButton>

#include "apps/display/page_cells.h"

namespace display {

class CLxDsplyCellButton : public QAbstractButton {
public:
    explicit CLxDsplyCellButton(QWidget* parent = nullptr);

    void SetColors(const CellColors& colors);
    void SetValid(bool isValid);  // one that the sign cannot do is hatched
    bool IsValid() const { return m_isValid; }

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    CellColors ColorsNow() const;

    CellColors m_colors;
    bool m_isValid = true;
};

}  // namespace display
