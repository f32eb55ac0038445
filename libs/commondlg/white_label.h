// A label that can stand out from its dialog: black on white, whatever the colours of the desktop are.
#pragma once

#include <QLabel>

class CLxCmnStatic : public QLabel {
public:
    using QLabel::QLabel;

    void SetWhiteBack(bool isWhite) {
        setAutoFillBackground(isWhite);
        QPalette colors;
        if (isWhite) {
            colors.setColor(QPalette::Window, Qt::white);
            colors.setColor(QPalette::WindowText, Qt::black);
        }
        setPalette(colors);
    }
};
