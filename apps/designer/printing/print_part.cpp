/*
 * Carries out the view's commands for printing, preview and printer setup. Pages gives the
 * platform two functions that share a list of pages: the one that counts lays the frames out and
 * fills the list, and the one that draws takes a page from it, so counting must come first. Both
 * read the options and the range from members, which the dialog pages change.
 */
#include "apps/designer/printing/print_part.h"

#include <memory>

#include "apps/designer/areas/bulb_image.h"
#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/fields/sample_fields.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

namespace {

// Smaller ones cannot be told apart on a screen. There they run into each other, or thin lines would be lost.
constexpr double kSmallestBulb = kTwipsPerInch / 72.0;

Paper PaperIn(const QPaintDevice& printer) {
    // The second value is the twips in one dot of the printer: at 600 dots an inch, 1440 / 600 =
    // 2.4.
    return {PageInTwips(printer), static_cast<double>(kTwipsPerInch) / printer.logicalDpiX()};
}

std::vector<std::byte> WithSamples(const SLxBulbLayout& sign, const CLxDataFrame& frame,
                                   const std::vector<std::byte>& bulbs) {
    std::string dataPath;
    CLxRegistry::GetDataPath(dataPath);
    SampleFields samples(sign, dataPath);
    samples.Draw(frame, bulbs, {0, 0, static_cast<int>(sign.columns), static_cast<int>(sign.rows)});
    // Copied out, because the picture belongs to samples, which ends here.
    return {samples.Picture().begin(), samples.Picture().end()};
}

std::vector<std::byte> Inverted(const SLxBulbLayout& sign, const std::vector<std::byte>& bulbs) {
    FramePicture picture(sign);
    picture.Load(bulbs.data());
    CLxInvertRect invert;
    // Uses the designer's own tool for inverting a rectangle, pulled from one corner of the sign
    // to the other so that it covers every bulb.
    invert.StartAt({0, 0});
    invert.ExtendTo({static_cast<int>(sign.columns), static_cast<int>(sign.rows)});
    invert.Draw(picture);
    const auto* inverted = static_cast<const std::byte*>(picture.Shown().bulbs);
    return {inverted, inverted + sign.size};
}

void DrawGrid(QPainter& painter, const QRectF& picture, const SLxBulbLayout& sign) {
    const double side = picture.width() / sign.columns;
    painter.setPen(QPen(QColor(64, 64, 64), side / 16));
    // Starts at 1 and so draws only between bulbs: three columns get two lines, and the outer edge
    // gets none.
    for (uint32_t column = 1; column < sign.columns; ++column) {
        const double x = picture.left() + column * side;
        painter.drawLine(QPointF(x, picture.top()), QPointF(x, picture.bottom()));
    }
    for (uint32_t row = 1; row < sign.rows; ++row) {
        const double y = picture.top() + row * side;
        painter.drawLine(QPointF(picture.left(), y), QPointF(picture.right(), y));
    }
}

}  // namespace

PrintPart::PrintPart(CLxeditView& view) : ViewPart(view) {
    view.Handle(kPrint, [this] { Print(); });
    view.Handle(kPrintPreview, [this] {
        // Ends an edit in progress first, since the pages are made from the sequence.
        m_view.FinishEdit();
        // The preview shows all frames, whatever range was last chosen for printing.
        m_range = {};
        ShowPrintPreview(&m_view, Pages());
    });
    view.Handle(kPrintSetup, [this] { SetUpPrinter(&m_view, [this] { return new PrintOptionsPage(m_options); }); });
}

void PrintPart::Print() {
    m_view.FinishEdit();
    const int count = m_view.Sequence().FrameCount();
    // Each printing starts from All again, with the current frame and the whole sequence filled in
    // for those who choose another kind.
    m_range = {PrintRange::All, m_view.CurrentFrame(), 1, count};
    platform::Print(&m_view, Pages(), [this, count] { return new PrintOptionsPage(m_options, m_range, count); });
}

Printout PrintPart::Pages() {
    // Shared by both functions, which are still in use after this method has returned. They also
    // hold this, so the part must outlive the printout.
    auto pages = std::make_shared<std::vector<PrintedPage>>();
    const auto countPages = [this, pages](const QPrinter& printer) {
        *pages = LayOutFrames(m_view.Sequence(), m_options, m_range, PaperIn(printer));
        if (pages->empty()) Warn("Print Error. Attempt to put too many frames on this paper size");
        return static_cast<int>(pages->size());
    };
    const auto drawPage = [this, pages](QPainter& painter, int page) {
        const Paper paper = PaperIn(*painter.device());
        // Pages are numbered from 1, the list from 0.
        for (const PrintedItem& item : (*pages)[static_cast<size_t>(page - 1)]) Draw(painter, item, paper);
    };
    return {m_view.Sequence().Path(), countPages, drawPage};
}

void PrintPart::Draw(QPainter& painter, const PrintedItem& item, const Paper& paper) {
    if (!item.frame) {
        painter.setFont(FontOf(item.style, paper));
        painter.setPen(Qt::black);
        // Cuts off what goes beyond the place, such as the lines of a long description past the
        // fourth.
        painter.setClipRect(item.place);
        painter.drawText(item.place, Qt::TextWordWrap, ToQt(item.text));
        painter.setClipping(false);
        return;
    }
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    std::vector<std::byte> bulbs = m_view.Sequence().Bulbs(item.frame);
    if (const auto* data = dynamic_cast<const CLxDataFrame*>(m_view.Sequence().Frame(item.frame)))
        bulbs = WithSamples(sign, *data, bulbs);
    // Comes after the samples are drawn, so that they are inverted with the rest.
    if (m_options.isInverted) bulbs = Inverted(sign, bulbs);
    // The place has a border of one bulb on each side: for 80 columns it is 82 bulbs wide, and the
    // picture is what remains inside.
    const double bulb = item.place.width() / (sign.columns + 2);
    const QRectF picture = item.place.adjusted(bulb, bulb, -bulb, -bulb);
    // Black goes under everything and stays visible only as the border, since the picture covers
    // the rest.
    painter.fillRect(item.place, Qt::black);
    painter.setRenderHint(QPainter::LosslessImageRendering);  // lit bulbs would get a glow in PDF files
    // Smooths only bulbs below 1440 / 72 = 20 twips; larger ones keep sharp edges.
    painter.setRenderHint(QPainter::SmoothPixmapTransform, bulb < kSmallestBulb);
    painter.drawImage(picture, ImageOf({sign, bulbs.data()}));
    if (m_options.hasGrid) DrawGrid(painter, picture, sign);
}

}  // namespace designer
