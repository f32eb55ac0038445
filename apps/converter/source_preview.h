// A file as the sign will show it: pictures as they are cut, frames of older sequences as bulbs. While files are
// converted, their frames go by here.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "apps/converter/engine/shown_source.h"
#include "libs/commondlg/pictures/pictures.h"

class QStackedWidget;

namespace converter {

class SourcePreview : public QWidget {
public:
    enum Number { kFrame = 1025, kFrameLabel = 1029 };

    // `choice` says how pictures are cut, and gets the one on show; `hasPicture` is told.
    SourcePreview(CaptureChoice& choice, std::function<void()> hasPicture);

    // Reads the file in the background. False when it is on show already, for such a sign.
    bool Show(const std::string& path, const SignSize& sign);
    void Forget();  // what it shows: the next file is read, whichever it is
    bool HasSource() const { return m_source != nullptr; }

    void BeginFrames(const SignSize& sign);  // of a conversion, in the place of the file
    void ShowFrame(const std::vector<std::byte>& bulbs) { m_bulbs->Show(bulbs); }

private:
    void LoadFrame(int number);
    void Take(const ShownSource::Frame& frame);

    CaptureChoice& m_choice;
    const std::function<void()> m_hasPicture;
    std::string m_path;
    std::shared_ptr<ShownSource> m_source;  // null until it was read
    NewestWork m_reading{this};
    QStackedWidget* m_views;
    FramePreview* m_picture;
    BulbView* m_bulbs;  // for what is bulbs already, and for texts
};

}  // namespace converter
