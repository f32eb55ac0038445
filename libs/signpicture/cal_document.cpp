/*
 * Holds the corrections of one face of a sign as a calibration file in memory, changes them by
 * areas and saves them as revisions in the folder of the face. New and Open both go through Begin,
 * which sets up m_file in the size of the sign. The area methods first cut their area to the sign
 * with OnSign, and those that change something report it to Change, which sets m_isModified; a
 * successful Save clears it. m_loaded keeps a copy of the corrections for ReloadArea to go back
 * to.
 */
#include "libs/signpicture/cal_document.h"

#include <algorithm>
#include <utility>

#include "common/bulb_layout.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

using platform::File;

namespace {

// The next revision of the face, as a file that nobody else gets; empty when there can be none.
std::string Reserve(const FaceOfSign& face) {
    // CreateNew fails when somebody else took the name first, and then the next one is tried.
    // Success leaves an empty file that keeps the name until Write fills it.
    for (;;) {
        const std::string name =
            CLxFileCalibration::CreateNewFileNameEx(face.sign, face.face, face.folder, face.language);
        const std::string path = platform::Join(face.folder, name);
        const platform::Error error = name.empty()
                                          ? platform::kErrorInvalidName
                                          : File().Open(path, platform::Access::ReadWrite, platform::Share::None,
                                                        platform::Disposition::CreateNew);
        if (error == 0) return path;
        if (error != platform::kErrorFileExists) return {};
    }
}

}  // namespace

// --- Files

void CLxCalDocument::Begin(uint32_t rows, uint32_t columns) {
    Close();
    m_file.emplace(rows, columns);
    // GetData and GetBytes take the rows as one run, so they are packed without gaps.
    m_file->InitializeDataBuffer({}, rows * PackedRowBytes(columns, 24));
}

bool CLxCalDocument::New(const FaceOfSign& face, uint32_t rows, uint32_t columns) {
    Begin(rows, columns);
    if (!Save(face)) m_file.reset();
    return IsLoaded();
}

bool CLxCalDocument::Open(std::string_view path, uint32_t rows, uint32_t columns) {
    Close();
    CLxFileCalibrationEx file(rows, columns);
    if (!file.Open(path, LxOpenRead) || !file.ReadFile() || file.IsCutOff()) return false;
    file.Close();
    Begin(rows, columns);
    // OnSign needs the size that Begin has set. A file of 10 columns for a sign of 8 gives 8, one
    // of 6 gives 6.
    const BulbRect common = OnSign({0, 0, static_cast<int>(file.GetCols()), static_cast<int>(file.GetRows())});
    std::vector<PixelCorrection> values(static_cast<size_t>(common.Width() * common.Height()));
    if (values.empty() || !file.GetAreaData(common, values)) return Close(), false;
    m_file->SetAreaData(common, values);
    // Taken from m_file, not from the file that was read, as ReloadArea looks it up by the size of
    // the sign.
    const auto data = m_file->GetPtrToFileData();
    m_loaded.assign(data.begin(), data.end());
    m_path = path;
    m_isModified = file.GetRows() != rows || file.GetCols() != columns;
    return true;
}

std::string_view CLxCalDocument::Trouble() const {
    if (!IsLoaded()) return kUnreadable;
    // Open sets this for a file of another size, but a change sets it too, so the answer is meant
    // for right after Open.
    if (!m_isModified) return {};
    return "\nwas made for a sign of another size.  Here, too, its corrections begin at the upper left lamp.";
}

void CLxCalDocument::Close() {
    m_file.reset();
    m_path.clear();
    m_loaded.clear();
    m_written.reset();
    m_isModified = false;
}

bool CLxCalDocument::Save(const FaceOfSign& face, bool isLastTime) {
    if (!IsLoaded()) return false;
    // Writes over a file only if this document wrote it for the same face and folder and its size
    // and time are still the same. IsOwn comes first because IsUnchangedOnDisk needs m_written. A
    // document just opened has none, so its first Save takes a new file.
    if (!IsOwn(face) || !IsUnchangedOnDisk() || !Write(m_path)) {
        const std::string path = Reserve(face);
        if (path.empty()) return false;
        if (!Write(path)) {
            // Otherwise the reserved file would remain as a revision.
            std::ignore = platform::Delete(path);
            return false;
        }
        m_path = path;
        m_writtenFace = face.face;
        // Saving over the same file does not come here, so ReloadArea goes back to when the
        // revision was begun.
        const auto data = m_file->GetPtrToFileData();
        m_loaded.assign(data.begin(), data.end());
    }
    if (isLastTime) CLxFileCalibration::SetReadOnly(m_path, true);
    m_isModified = false;
    return true;
}

bool CLxCalDocument::IsOwn(const FaceOfSign& face) const {
    return m_written && m_writtenFace == face.face &&
           platform::EqualNoCase(m_path, platform::Join(face.folder, platform::FileName(m_path)));
}

bool CLxCalDocument::Write(const std::string& path) {
    const bool isWritten = m_file->Open(path, LxOpenCreate) && m_file->WriteFile();
    m_file->Close();
    if (isWritten) std::ignore = platform::GetInfo(path, m_written.emplace());
    return isWritten;
}

bool CLxCalDocument::IsUnchangedOnDisk() const {
    platform::FileInfo now;
    return platform::GetInfo(m_path, now) == 0 && now.size == m_written->size && now.writeTime == m_written->writeTime;
}

// --- Corrections

std::span<PixelCorrection> CLxCalDocument::GetData() {
    if (!IsLoaded()) return {};
    return {reinterpret_cast<PixelCorrection*>(m_file->GetPtrToFileData().data()), size_t{GetRows()} * GetCols()};
}

std::span<const std::byte> CLxCalDocument::GetBytes() const {
    if (!IsLoaded()) return {};
    return std::as_const(*m_file).GetPtrToFileData().first(size_t{GetRows()} * GetCols() * sizeof(PixelCorrection));
}

BulbRect CLxCalDocument::OnSign(const BulbRect& area) const {
    return Common(area, {0, 0, static_cast<int>(GetCols()), static_cast<int>(GetRows())});
}

bool CLxCalDocument::Change(bool hasChanged) {
    m_isModified |= hasChanged;
    return hasChanged;
}

bool CLxCalDocument::GetAreaTopLeft(const BulbRect& area, PixelCorrection& value) const {
    const BulbRect part = OnSign(area);
    return !part.IsEmpty() && m_file->GetAreaTopLeftCalData(part, value);
}

bool CLxCalDocument::GetAreaAverage(const BulbRect& area, PixelCorrection& value) const {
    const BulbRect part = OnSign(area);
    return !part.IsEmpty() && m_file->GetAreaAvgCalData(part, value);
}

bool CLxCalDocument::SetAreaValue(const BulbRect& area, PixelCorrection value) {
    const BulbRect part = OnSign(area);
    return !part.IsEmpty() && Change(m_file->SetAreaCalData(part, value));
}

// In three parts, as one step holds no more than a correction does.
bool CLxCalDocument::OffsetArea(const BulbRect& area, const Offset& offset, bool& isClipped) {
    isClipped = false;
    const BulbRect part = OnSign(area);
    if (part.IsEmpty()) return false;
    Offset rest = offset;
    // Dividing what is left by the parts left loses nothing to rounding: -200 goes as -66, -67 and
    // -67. From -384 to 381 each step fits into int8_t.
    for (int parts = 3; parts > 0; --parts) {
        const auto take = [parts](int& whole) {
            const int step = whole / parts;
            whole -= step;
            return static_cast<int8_t>(step);
        };
        bool isStepClipped = false;
        m_file->OffsetAreaCalData(part, {take(rest.blue), take(rest.green), take(rest.red)}, &isStepClipped);
        isClipped |= isStepClipped;
    }
    return Change(true);
}

bool CLxCalDocument::SwapAreas(const BulbRect& first, const BulbRect& second) {
    const BulbRect a = OnSign(first), b = OnSign(second);
    // Sizes are compared after cutting, so an area that reaches beyond the sign may no longer
    // match. The second needs no check for emptiness, being as large as the first.
    if (a.IsEmpty() || a.Width() != b.Width() || a.Height() != b.Height()) return false;
    if (!Common(a, b).IsEmpty()) return false;  // what both have would be lost
    std::vector<PixelCorrection> ofA(static_cast<size_t>(a.Width() * a.Height())), ofB(ofA.size());
    m_file->GetAreaData(a, ofA);
    m_file->GetAreaData(b, ofB);
    return Change(m_file->SetAreaData(a, ofB) && m_file->SetAreaData(b, ofA));
}

// Areas of another shape get the corrections in the order of reading.
bool CLxCalDocument::CopyArea(const BulbRect& from, std::span<const BulbRect> to) {
    const BulbRect source = OnSign(from);
    if (source.IsEmpty()) return false;
    // The copy is made first, so a target may overlap the source. A target beyond the sign ends
    // the work, but those before it stay changed.
    std::vector<PixelCorrection> values(static_cast<size_t>(source.Width() * source.Height()));
    m_file->GetAreaData(source, values);
    return std::ranges::all_of(to, [&](const BulbRect& area) {
        const BulbRect part = OnSign(area);
        return !part.IsEmpty() && Change(m_file->SetAreaData(part, values));
    });
}

bool CLxCalDocument::ReloadArea(const BulbRect& area) {
    const BulbRect part = OnSign(area);
    if (part.IsEmpty()) return false;
    for (int row = part.top; row < part.bottom; ++row)
        for (int column = part.left; column < part.right; ++column) {
            PixelCorrection value;
            CLxFileCalibration::GetPixelData({column, row}, value, GetCols(), GetRows(), m_loaded);
            m_file->SetPixelCalData({column, row}, value);
        }
    // Counts as a change, since the file may have been saved again after m_loaded was taken.
    return Change(true);
}
