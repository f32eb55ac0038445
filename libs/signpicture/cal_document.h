// The corrections of one face's lamps while they are edited, and the file that they come from.
//
// The file is held only while it is read or written, since the sign service reads it whenever it starts. What was there
// before stays: corrections of an opened file, of one that somebody else has changed meanwhile, or of another face go
// to a new revision.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/calibration_edit.h"

// How new files are called.
struct FaceOfSign {
    std::string sign;
    int face = 1;  // 1 to 8
    std::string folder = {};
    std::string language = "English";
};

class CLxCalDocument {
public:
    // Each gives up what was edited before.
    void Begin(uint32_t rows, uint32_t columns);                        // without corrections, and without a file yet
    bool New(const FaceOfSign& face, uint32_t rows, uint32_t columns);  // the same with its file
    // Where the sign had another size when the file was made, the lamps that it has still got, from the upper left one
    // on, keep their corrections. That is a change of the file.
    bool Open(std::string_view path, uint32_t rows, uint32_t columns);
    void Close();

    // What people have to know of a file right after Open, behind its path; empty when it fits the sign.
    std::string_view Trouble() const;
    static constexpr std::string_view kUnreadable = "\ncannot be read, or is cut off.";

    // The last time makes the file read-only, so that its corrections stay what they are. After a failure nothing has
    // changed, on the disk neither.
    [[nodiscard]] bool Save(const FaceOfSign& face, bool isLastTime = false);

    bool IsLoaded() const { return m_file.has_value(); }
    bool IsModified() const { return m_isModified; }
    const std::string& GetPath() const { return m_path; }  // empty without a file

    // It was saved here for this face and in its folder before, so it is saved in its place again.
    bool IsOwn(const FaceOfSign& face) const;

    uint32_t GetRows() const { return m_file ? m_file->GetRows() : 0; }
    uint32_t GetCols() const { return m_file ? m_file->GetCols() : 0; }

    // For each lamp, row by row; as signs are sent them. IsModified does not tell of what is changed here.
    std::span<PixelCorrection> GetData();
    std::span<const std::byte> GetBytes() const;

    // Areas end with the sign. All are false, and change nothing, where none of it is left, and without a file.
    bool GetAreaTopLeft(const BulbRect& area, PixelCorrection& value) const;
    bool GetAreaAverage(const BulbRect& area, PixelCorrection& value) const;
    bool SetAreaValue(const BulbRect& area, PixelCorrection value);
    bool SwapAreas(const BulbRect& first, const BulbRect& second);  // of the same size, beside each other
    bool CopyArea(const BulbRect& from, std::span<const BulbRect> to);
    bool ReloadArea(const BulbRect& area);  // as it was in the file

    struct Offset {
        int red = 0;
        int green = 0;
        int blue = 0;
    };
    // Each lamp stops at its limits; `isClipped` tells whether one did.
    bool OffsetArea(const BulbRect& area, const Offset& offset, bool& isClipped);

private:
    BulbRect OnSign(const BulbRect& area) const;
    bool Change(bool hasChanged);
    [[nodiscard]] bool Write(const std::string& path);
    bool IsUnchangedOnDisk() const;

    std::optional<CLxFileCalibrationEx> m_file;
    std::string m_path;
    std::vector<std::byte> m_loaded;              // the corrections as they were in the file
    std::optional<platform::FileInfo> m_written;  // the file as this document left it; none for one that was opened
    int m_writtenFace = 0;
    bool m_isModified = false;
};
