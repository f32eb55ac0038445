// How pages will look on paper. Only the page on show is drawn, so that thousands of them take no more memory than one.
#pragma once

#include <QDialog>
#include <functional>

#include "platform/window/printing.h"

class QAction;
class QLabel;
class QPrintPreviewWidget;

namespace platform {

class SpinBox;

class PrintPreview : public QDialog {
public:
    // The paper may be turned in it. `print` prints what is shown; its questions belong to this window.
    using PrintFrom = std::function<void(QWidget* parent)>;
    PrintPreview(QPrinter& printer, const Printout& printout, PrintFrom print, QWidget* parent);

    void Show(int page);  // the nearest that there is
    int PageCount() const { return m_count; }

private:
    void AddTools(PrintFrom print);
    void CountPages(const QPrinter& printer);
    void Turn(QPageLayout::Orientation orientation);
    void Draw(QPrinter& printer);

    const Printout& m_printout;
    QPrintPreviewWidget* m_paper;
    SpinBox* m_number;
    QLabel* m_of;
    QAction *m_first, *m_previous, *m_next, *m_last, *m_portrait, *m_landscape;
    int m_page = 1;
    int m_count = 0;
    bool m_isCounted = false;  // for the paper as it is
};

}  // namespace platform
