// A picture with the area that becomes a frame. A person draws another one with the mouse, moves the one there is, or
// uses the arrow keys: 1 pixel, 4 with Ctrl; with Shift they change its size.
#pragma once

#include <QAbstractScrollArea>
#include <QImage>
#include <memory>
#include <optional>

#include "libs/commondlg/pictures/capture_choice.h"
#include "libs/commondlg/pictures/newest_work.h"
#include "platform/window/commands.h"

class SourceView : public QAbstractScrollArea {
public:
    explicit SourceView(CaptureChoice& choice, QWidget* parent = nullptr);

    // The commands that zoom, from the whole picture up to where each of its pixels is seen.
    void AddZoom(platform::Commands& commands);

    QPoint PlaceOf(platform::Point pixel) const;  // of its corner, in the viewport

    QSize sizeHint() const override { return {480, 320}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Follow();
    bool CanZoomIn() const;
    void SetZoom(int zoom);
    void PlaceScrollBars();
    void MakePicture();
    double Scale() const;  // pixels of an unscaled screen for one of the picture
    QSize PictureSize() const;
    QPoint Origin() const;
    QRectF PlaceOf(const platform::Rect& part) const;
    platform::Point PixelAt(QPointF place) const;
    void ShowCursor(QPointF place);

    struct Scaled;

    CaptureChoice& m_choice;
    std::shared_ptr<const platform::Bitmap> m_picture;
    int m_zoom = 0;
    std::shared_ptr<Scaled> m_scaled;
    QImage m_shown;  // the part of the picture that is seen, as bright as chosen
    platform::Rect m_shownPart;
    std::optional<CaptureDrag> m_drag;
    NewestWork m_work{this};
};
