#include "apps/viewers/previewer/prevu_view.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/transitions/effects.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/program.h"

namespace previewer {

using platform::Format;
using platform::Profile;

namespace {

constexpr int kRequestPeriod = 50;
constexpr int kStartDelay = 750;  // so that a sequence is seen before it plays
constexpr int kPresetZoom = 2;

}  // namespace

CLxPrevuView::CLxPrevuView(QWidget* parent)
    : BulbView(parent),
      m_preview(
          m_liveData, [this] { ShowPlayed(); }, [this] { StopPreview(); }),
      m_skipsFrames(Profile().GetNumber("Settings", "SkipFrames", 0) != 0),
      m_monoColor(Profile().GetNumber("Preferences", "MonoColor", 0)),
      m_start([this] { StartPreview(); }),
      m_requestTimer([this] { CheckPreviewRequest(); }) {
    SetMonoColor(m_monoColor);
    m_requestTimer.Start(kRequestPeriod);
}

CLxPrevuView::~CLxPrevuView() = default;

// --- What is shown

void CLxPrevuView::OpenFile(const std::string& path) {
    m_requests.SetFile(path);
    OpenDocument(path);
}

void CLxPrevuView::CheckPreviewRequest() {
    if (const auto file = m_requests.NewFile()) {
        if (window()->isMinimized()) window()->showNormal();
        OpenDocument(*file);
        window()->activateWindow();
    } else if (m_document.WasSavedAnew()) {
        OpenDocument(m_document.Path());
    }
    // Also before it plays, so that the answer is there in time.
    if (m_requests.Choice(static_cast<uint32_t>(m_document.FrameCount())) != m_choice && IsPlaying()) StartPreview();
}

void CLxPrevuView::OpenDocument(const std::string& path) {
    m_start.Stop();
    m_preview.End();
    Clear();
    m_document.Open(path);
    InitialUpdate();
}

void CLxPrevuView::InitialUpdate() {
    const tag_LX_SOS_FRM* start = m_document.SosData();
    if (!start) {
        Q_EMIT Changed();
        return;
    }
    const int zoom = Profile().GetNumber("ZoomMode", SignType(), kPresetZoom);
    SetSign(start->rows, start->columns, ToSignColor(start->color));
    SetZoom(zoom ? std::clamp(zoom, 1, kMostZoom) : kPresetZoom);
    SetScrollToImage();
    ShowFrame(1);
    m_start.StartOnce(kStartDelay);
}

std::string CLxPrevuView::SignType() {
    const tag_LX_SOS_FRM& start = *m_document.SosData();
    return CLxFiles().BuildSign(start.rows, start.columns, ToSignColor(start.color), ToPixelTech(start.pixelTech));
}

void CLxPrevuView::ShowFrame(int number) {
    m_stillFrame = number;
    if (const std::vector<std::byte> picture = m_document.File().Picture(number); !picture.empty()) {
        Show(picture);
    } else {
        ShowText("Non-Graphic Frame");
    }
    Q_EMIT Changed();
}

// --- Playing

void CLxPrevuView::StartPreview() {
    if (!HasSign()) return;
    m_start.Stop();
    m_choice = m_requests.Choice(static_cast<uint32_t>(m_document.FrameCount()));
    m_preview.Begin(m_document.File(), m_document.Path(), CLxPreviewEngine::Passes::Endless,
                    m_choice.isSelected ? std::optional<FrameRange>({m_choice.frame, m_choice.frame}) : std::nullopt);
    if (m_choice.isSelected && m_choice.frame == 0) return ShowPlayed();  // the sign is dark, too
    m_preview.Go(m_skipsFrames);
}

void CLxPrevuView::ShowPlayed() {
    Show(m_preview.Picture());
    Q_EMIT Changed();
}

void CLxPrevuView::StopPreview() {
    m_start.Stop();
    m_preview.End();
    if (HasSign()) ShowFrame(m_document.File().ThumbnailFrame());
}

void CLxPrevuView::SetSkipFrames(bool skips) {
    m_skipsFrames = skips;
    Profile().SetNumber("Settings", "SkipFrames", skips);
}

// --- How it is shown

void CLxPrevuView::ChooseMonoColor(int32_t color) {
    m_monoColor = color;
    Profile().SetNumber("Preferences", "MonoColor", color);
    SetMonoColor(color);
    if (IsPlaying())
        Show(m_preview.Picture());
    else if (HasSign())
        ShowFrame(m_stillFrame);
}

void CLxPrevuView::ZoomBy(int step) {
    SetZoom(std::clamp(Zoom() + step, 1, kMostZoom));
    Profile().SetNumber("ZoomMode", SignType(), Zoom());
    SetScrollToImage();
}

void CLxPrevuView::SetScrollToImage() {
    if (HasSign()) FitWindow(Fit::GrowOrShrink);
}

// --- What is told about it

std::string CLxPrevuView::Title() const {
    return std::string(platform::FileName(Path())) + (IsPlaying() ? m_preview.Title() : "");
}

std::array<std::string, 4> CLxPrevuView::Status() {
    if (!HasSign()) return {};
    const int count = m_document.FrameCount();
    if (!IsPlaying()) return {Format("Frame: %d of %d  --Thumbnail Frame", m_stillFrame, count)};
    const CLxPreviewEngine::Place& shown = m_preview.Shown();
    std::array<std::string, 4> texts{Format("Frame: %u of %u  %s", shown.frame,
                                            shown.included.empty() ? static_cast<uint32_t>(count) : shown.frameCount,
                                            m_choice.isSelected ? "--Sel Frame" : "--Continuous")};
    if (shown.frame) TransDescribeFrame(&shown.header, &texts[1], &texts[2], &texts[3]);
    return texts;
}

}  // namespace previewer
