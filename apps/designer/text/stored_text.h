// The texts of a sequence's text frames. While one is edited it is a CLxTextEdit; the frame keeps it with its fonts and
// colours, and beside the background the picture with the text on it, which signs show.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "apps/designer/drawing/text_edit.h"
#include "libs/datafile/text_frame.h"

namespace designer {

inline constexpr size_t kMostStoredText = 2048;  // characters, codes included

// With its fonts and colours, into a frame that is edited. False when it is too long.
bool WriteText(const CLxTextEdit& text, CLxTextFrame& frame);

class StoredTexts {
public:
    void SetSign(const SLxBulbLayout& sign) { m_sign = sign; }

    // Read when first asked for. It is edited in place.
    CLxTextEdit& Of(const CLxTextFrame& frame);

    void Replace(const CLxTextFrame& frame, std::unique_ptr<CLxTextEdit> text);
    void Forget(const CLxFrame* frame) { m_texts.erase(frame); }  // that is gone

    bool IsChanged(const CLxTextFrame& frame) const;

    // The text of a frame into a copy of it, with what is drawn below it now. `room` is one for pictures of this sign.
    // From whatever thread.
    void Store(const CLxTextFrame& frame, CLxTextFrame& copy, const std::vector<std::byte>& ground,
               FramePicture& room) const;

    // Onto a picture, in such a room. A text that nobody has changed keeps its lamps where a face of it is missing.
    void Draw(const CLxTextFrame& frame, std::byte* bulbs, FramePicture& room) const;

private:
    std::unique_ptr<CLxTextEdit> Read(const CLxTextFrame& frame) const;
    void LayLamps(const CLxTextFrame& frame, std::byte* bulbs) const;

    SLxBulbLayout m_sign;
    std::map<const CLxFrame*, std::unique_ptr<CLxTextEdit>> m_texts;  // those that somebody has looked at
};

}  // namespace designer
