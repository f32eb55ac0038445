// The picture of a sign, enlarged: one lamp is a square of some pixels of the screen.
#pragma once

#include <QAbstractScrollArea>
#include <QImage>
#include <functional>

#include "platform/picture/bitmap.h"

class CLxMntrView : public QAbstractScrollArea {
public:
    explicit CLxMntrView(std::function<void()> doubleClicked);

    void SetSignSize(QSize sign);                      // in lamps; the picture goes when it changes
    void SetPicture(const platform::Bitmap& picture);  // an empty one is none
    void SetZoom(int zoom);                            // 0 shows every second lamp
    void SetGrid(bool hasGrid);                        // dark lines between the lamps, where there is room for them
    void SetBackground(const QColor& color);

    QSize ImageSize() const;

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    QRect ImagePlace() const;  // in the viewport
    void Resized();
    void DrawGrid(QPainter& painter, const QRect& image, const QRect& visible) const;

    std::function<void()> m_doubleClicked;
    QSize m_sign;
    QImage m_picture;
    int m_zoom = 2;
    bool m_hasGrid = false;
    QColor m_background = Qt::white;
};
