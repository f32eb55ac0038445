// What a sign shows, in a window: each bulb as a square of the screen, with scroll bars where there are more than fit.
//
//     m_view.SetSign(rows, columns, color);
//     m_view.SetZoom(4);
//     m_view.FitWindow(BulbView::Fit::GrowOrShrink);
//     m_view.Show(bulbs);  // for every picture
#pragma once

#include <QAbstractScrollArea>
#include <QColor>
#include <QImage>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "common/sign_types.h"
#include "platform/picture/bitmap.h"

class BulbView : public QAbstractScrollArea {
public:
    static constexpr int kMostZoom = 16;

    explicit BulbView(QWidget* parent = nullptr);

    // The sign that pictures come for, dark until the first. Without a sign there are only the surroundings.
    void SetSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);
    void Clear() { SetSign(0, 0, LX_MONO1); }
    bool HasSign() const { return !m_image.isNull(); }

    // False, and the view stays as it is, for bulbs of another sign. `changed` are columns and rows in which they
    // differ from the picture on show; nothing else is converted and painted.
    bool Show(std::span<const std::byte> bulbs) { return Show(bulbs, m_image.rect()); }
    bool Show(std::span<const std::byte> bulbs, const QRect& changed);
    void ShowText(std::string_view text);  // on white, in place of a picture

    // See BulbMonoColor. It holds for all views of the program, and for pictures that are shown from then on.
    void SetMonoColor(int32_t color);

    // The sides of a bulb in pixels of an unscaled screen; 0 is half a pixel.
    void SetZoom(int zoom);
    void SetZoom(int zoom, QPoint still);  // what lies at this place of the viewport stays there
    int Zoom() const { return m_zoom; }
    // As large as the view has room for all of the sign, now and after each change of its size. Where there are more
    // bulbs than pixels they run into each other.
    void ShowWhole();
    // Lines between the bulbs, where there is room for them. Black ones cannot be seen around dark bulbs.
    void SetGrid(bool hasGrid, const QColor& color = Qt::black);
    void SetSurroundings(const QColor& color);

    QSize PictureSize() const;  // on the screen
    QImage Picture() const;     // as it is shown, a pixel for each bulb

    QPoint BulbAt(QPoint place) const;        // column and row, the nearest ones for a place beside the picture
    QRect PlaceOf(const QRect& bulbs) const;  // in the viewport
    QPoint Origin() const;                    // of the picture, in the viewport
    double SideOfBulb() const;                // in pixels of an unscaled screen

    // Gives the window that the view is in, which may lie within another one, the size at which the picture fills the
    // view, as far as the screen has room for it. One that may only shrink grows all the same until the view has
    // `least`, if the picture needs that. A window that is maximised stays so.
    enum class Fit { ShrinkOnly, GrowOrShrink };
    void FitWindow(Fit fit, QSize least = {});

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    int PixelsOfBulb() const;  // its side, on the screen as it is
    void PlaceScrollBars();

    tag_LX_SIGN_COLOR m_color = LX_MONO1;
    int32_t m_monoColor = 0;
    QImage m_image;              // a pixel for each bulb
    platform::Bitmap m_picture;  // what was converted last; its memory serves again
    QString m_text;
    int m_zoom = 2;
    double m_smallestSide = 0.5;  // of a bulb, for the zoom 0
    bool m_isWhole = false;
    bool m_hasGrid = false;
    QColor m_gridColor;
    QColor m_surroundings;
};

// For painters, with 32 bits for a pixel.
QImage ToImage(const platform::Bitmap& picture);
