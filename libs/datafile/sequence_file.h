// A sequence: what one sign shows, as frames in order between a start and an end record.
//
//   "RIFF" "seqx"
//       "LIST" "INFO"  texts about the file
//       "lxhd"         tag_LX_RIFF_FILE_DATA
//       "sos "         tag_LX_SOS_FRM: the sign it is for
//       the frames, at most 5000: "grp ", "dat ", "txt ", "inc ", "cmd ", "snd ", "txd "
//       "end "         tag_LX_EOS_FRM
#pragma once

#include "common/bulb_layout.h"
#include "common/sign_types.h"
#include "libs/datafile/bulb_data.h"
#include "libs/datafile/frame.h"
#include "libs/datafile/riff_file.h"

class CLxSequenceFile : public CLxRiffFile {
public:
    static constexpr int kMaxFrames = 5000;

    // A file without a start record can be edited, but neither read nor saved.
    bool Open(std::string_view path, LxOpenFlags mode);
    bool OpenCreate(std::string_view path, uint16_t rows, uint16_t columns, tag_LX_SIGN_COLOR color,
                    tag_LX_PIXEL_TECH pixelTech);

    // Numbers the frames, works out the run time and saves.
    bool Update() override;

    tag_LX_SOS_FRM* SosData();  // null when there is none, and so is EosData
    tag_LX_EOS_FRM* EosData();
    SignSize Sign();  // that it is for; of no size without a start record

    int FrameCount();
    int ThumbnailFrame();  // that stands for the file; the first one where the chosen one is gone

    // From 1; 0 is the start record, the one after the last frame the end record. Null when there is no such frame,
    // also where a damaged file ends before its frame count. The file owns it; a cast to its class tells what it is.
    // A stored frame is packed and as long as its contents, in a file that is edited, too: there its header may be
    // changed at once, and everything else after one of the next two.
    CLxFrame* Frame(int number);

    // The same frame with all the room that an editor needs, or null. Its records may move in memory.
    CLxFrame* FrameToEdit(int number) { return MakeRoom(number, false); }  // its pictures stay packed
    // And with raw pictures; null as well where one is too damaged to be unpacked.
    CLxFrame* FrameToDraw(int number) { return MakeRoom(number, true); }

    // The raw picture of a frame; empty for one without.
    std::vector<std::byte> Picture(int number);
    // To call before the pictures of a frame that builds on others are unpacked in another way. It costs least when the
    // frame before was the last one.
    void UnpackBefore(int number);

    // Add an empty frame, or a copy of one that was made for the same sign, to be edited and drawn on at once. It gets
    // that number, or the last one when there is no such place. They give its number, -1 when it cannot be added, -2
    // when there are 5000 frames. Many frames take the way of frame_batch.h.
    int AddFrame(uint32_t kind, int number);
    int AddFrame(const CLxRiffChunk& source, int number);
    bool RemoveFrame(int number);

    uint32_t CalcRunTime();  // of one pass, in milliseconds; also numbers the frames of a file that is edited

    bool SetPreviewOnly(bool previewOnly);
    uint8_t IsPreviewOnly();  // 0 or 1; 255 without a start record

    std::unique_ptr<CLxRiffChunk> CreateChunk(uint32_t kind) override;

private:
    friend class FrameBatch;
    friend class FrameCopies;
    friend class LooseFrame;

    size_t MappingPageSize() override;
    int GetStartIndex();  // of the start record, -1 without; frame 1 is the object after it
    bool SizePictures();  // by the start record; false when that names a sign larger than any
    CLxFrame* MakeRoom(int number, bool unpacks);
    void SeparatePictures();
    int InsertKept(const std::vector<std::span<std::byte>>& frames, int number);
    void ReplaceKept(int number, std::span<std::byte> frame);
    template <class Frame>
    std::unique_ptr<CLxRiffChunk> CreatePictureFrame();
    template <class AddAt>
    int AddFrameAt(int number, AddAt add);

    SLxBulbCompInfo m_pictureSettings;
    SLxBulbCompInfo m_colorSettings;  // for the colours of text fields
};
