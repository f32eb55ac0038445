/*
 * Takes sign paths apart, builds them again and rebases paths between files. ParsePath resets the
 * object, then fills its fields from the extension, the library folder and the sign folder, the
 * last by way of ParseSign; BuildPath goes the other way and checks its parts before it stores
 * them, the extension excepted. Conversions of colours and pixels store their result in the same
 * fields, so they change what BuildSign gives next. GetRelPath and GetFullPath work on text alone,
 * while GetMovedPath, which combines them, may also ask whether a file exists.
 */
#include "libs/datafile/file_names.h"

#include <algorithm>

#include "common/bulb_formats.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::EqualNoCase;
using platform::LeadingInt;

namespace {

constexpr struct {
    uint32_t kind;
    const char* extension;
} kKinds[] = {
    {CLxFiles::kSequence, "SQX"},
    {CLxFiles::kSchedule, "SDX"},
    {CLxFiles::kScript, "SCX"},
    {CLxFiles::kOldSequence, "SEQ"},
};

template <size_t kSize>
const char* NameIn(const std::array<const char*, kSize>& names, int value) {
    // A negative value or one past the table gives an empty name.
    return value >= 0 && value < static_cast<int>(kSize) ? names[value] : "";
}

// Other than FolderOf it gives "C:" for a file on a drive, so that a "\" can always follow.
std::string_view BeforeLastSeparator(std::string_view path) {
    const size_t at = path.rfind('\\');
    return at == path.npos ? std::string_view() : path.substr(0, at);
}

// "C:" or "\\server\share"
std::string_view DriveOf(std::string_view path) {
    if (!path.starts_with("\\\\")) return path.substr(0, 2);
    // In "\\north\data\x.SQX" the inner search finds the separator after "north" and the outer one
    // that after "data", which leaves "\\north\data".
    return path.substr(0, path.find('\\', path.find('\\', 2) + 1));
}

// The last folder that ends so, without its ending: "Default" for ".Lib". Without data when there is none.
std::string_view ComponentBefore(std::string_view path, std::string_view ending) {
    // Goes from the last name towards the first; a name without a separator before it isn't looked
    // at. The result is a view into `path`, which ParsePath relies on to find its position.
    for (size_t end = path.size(), separator; (separator = path.substr(0, end).rfind('\\')) != path.npos;
         end = separator) {
        const std::string_view name = path.substr(separator + 1, end - separator - 1);
        if (EqualNoCase(platform::ExtensionOf(name), ending)) return name.substr(0, name.size() - ending.size());
    }
    return {};
}

}  // namespace

std::string NameInLibrary(std::string_view name) {
    std::string allowed(name);
    const auto isForbidden = [](char c) {
        // Where char is signed, bytes from 0x80 up are negative and would count as control
        // characters without the cast.
        return static_cast<uint8_t>(c) < ' ' || kNotInLibraries.find(c) != kNotInLibraries.npos;
    };
    std::ranges::replace_if(allowed, isForbidden, '_');
    return allowed;
}

void CLxFiles::ParsePath(std::string_view path) {
    // Parts that the new path lacks would otherwise keep their former values. This empties the
    // object's own strings, so `path` must not view one of them.
    Initialize();
    m_path = path;
    if (const size_t dot = path.rfind('.'); dot != path.npos) {
        // At most three characters count, so ".Library" is looked up as "Lib" and gives no kind.
        ExtensionToFourcc(path.substr(dot + 1, 3));
        const size_t separator = path.rfind('\\', dot);
        if (separator != path.npos) m_file = path.substr(separator + 1, dot - separator - 1);
    }
    m_library = ComponentBefore(path, ".Lib");
    const std::string_view sign = ComponentBefore(path, ".Sign");
    if (sign.data()) {
        ParseSign(sign);
        // `sign` points into `path`, so the difference is its offset: 3 in "C:\7x16.Tri3.L.Sign",
        // and without the separator 2 characters remain, "C:".
        m_shareFolder = path.substr(0, sign.data() - path.data() - 1);
    }
}

void CLxFiles::ParseSign(std::string_view folder) {
    auto parts = platform::Split(folder, "xX.");
    if (parts.empty()) return;
    m_isPalette = EqualNoCase(parts[0], "Palette");
    // "16x80.Mono1.I" has its colour in part 2, but a palette has no columns, so there it is part
    // 1.
    size_t next = 1;
    if (m_isPalette) {
        m_rows = m_columns = 16;
    } else {
        m_rows = LeadingInt(parts[0]);
        if (parts.size() > next) m_columns = LeadingInt(parts[next++]);
    }
    // Both calls store what they find; for a part that is missing the former value stays.
    if (parts.size() > next) StringToColorTech(parts[next++]);
    if (parts.size() > next) StringToPixelTech(parts[next++]);
}

std::string CLxFiles::BuildSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech,
                                bool isPalette) {
    m_isPalette = isPalette;
    // A palette's given size is dropped: 96 by 160 is stored as 16 by 16.
    m_rows = isPalette ? 16 : rows;
    m_columns = isPalette ? 16 : columns;
    m_color = color;
    m_pixelTech = pixelTech;
    return BuildSign();
}

std::string CLxFiles::BuildSign() const {
    const std::string size = m_isPalette ? "Palette" : platform::Format("%ux%u", m_rows, m_columns);
    return size + "." + NameIn(kSignColorNames, m_color) + "." + NameIn(kPixelTechLetters, m_pixelTech);
}

std::string CLxFiles::BuildPath(std::string_view shareFolder, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                                tag_LX_PIXEL_TECH pixelTech, std::string_view library, std::string_view file,
                                std::string_view extension) {
    // After a refusal GetPath is empty and the extension is the new one, while the other fields
    // keep their former values.
    m_path.clear();
    m_extension = extension;
    const std::string libraryFolder = std::string(library) + ".Lib";
    const std::string fileName = std::string(file) + "." + m_extension;
    // LX_NO_COLOR passes and leaves its place in the folder's name empty, as in "8x80..I.Sign".
    if (shareFolder.empty() || library.empty() || file.empty() || extension.empty() || rows == 0 || columns == 0 ||
        color < LX_MONO1 || color > LX_NO_COLOR || pixelTech < 0 || pixelTech > LX_LED ||
        !platform::IsPlainFileName(libraryFolder) || !platform::IsPlainFileName(fileName)) {
        return {};
    }
    m_shareFolder = shareFolder;
    m_rows = rows;
    m_columns = columns;
    m_color = color;
    m_pixelTech = pixelTech;
    m_library = library;
    m_file = file;
    // BuildSign reads the fields, so they have to be set before this.
    m_path = m_shareFolder + "\\" + BuildSign() + ".Sign\\" + libraryFolder + "\\" + fileName;
    return m_path;
}

std::string CLxFiles::BuildPath(std::string_view shareFolder, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                                tag_LX_PIXEL_TECH pixelTech, std::string_view library, std::string_view file,
                                uint32_t kind) {
    // An unknown kind becomes an empty extension, which the other overload refuses.
    return BuildPath(shareFolder, rows, columns, color, pixelTech, library, file, FourccToExtension(kind));
}

std::string CLxFiles::GetAbbreviatedPath(int maximumLength) const {
    // A negative length would turn into a huge size_t, and everything would fit.
    const size_t room = std::max(maximumLength, 0);
    auto drive = platform::Split(m_shareFolder, "\\");
    const std::string end = m_library + "\\" + m_file;
    const std::string candidates[] = {
        m_path,
        m_shareFolder + "\\" + BuildSign() + "\\" + end,
        m_shareFolder + "\\...\\" + end,
        std::string(drive.empty() ? "" : drive[0]) + "\\...\\" + end,
        "...\\" + end,
        "...\\" + m_file,
    };
    // They go from most to least detail, so the first that fits is the one to show.
    for (const std::string& candidate : candidates) {
        if (candidate.size() <= room) return candidate;
    }
    return m_file.substr(0, room);
}

std::string CLxFiles::GetRelPath(std::string_view path, std::string_view baseFile) {
    // GetFullPath has the same limit of four characters, so a short path that is left alone here
    // is left alone there.
    if (path.size() < 4 || !EqualNoCase(DriveOf(path), DriveOf(baseFile))) return std::string(path);
    auto folders = platform::Split(BeforeLastSeparator(path), "\\");
    auto baseFolders = platform::Split(BeforeLastSeparator(baseFile), "\\");
    // From "C:\A\C\D" to "C:\A\B" the folders part after "A": C and D give "..\..\", then B gives
    // "B\".
    auto [down, up] = std::ranges::mismatch(folders, baseFolders, EqualNoCase);
    std::string relative;
    for (; up != baseFolders.end(); ++up) relative += "..\\";
    for (; down != folders.end(); ++down) relative.append(*down).append("\\");
    return relative.append(platform::FileName(path));
}

std::string CLxFiles::GetFullPath(std::string_view relativePath, std::string_view baseFile) {
    // The length is tested first, so there is a character at index 1.
    const bool isFull = relativePath.size() < 4 || relativePath[1] == ':' || relativePath.starts_with("\\\\");
    if (isFull) return std::string(relativePath);
    // Files that name each other in a circle come back to the same path.
    std::string path(BeforeLastSeparator(baseFile));
    // ".." cuts the last folder off and "." does nothing: from "C:\A\C\D", "..\..\B\x.SQX" goes by
    // "C:\A\C" and "C:\A" to "C:\A\B\x.SQX".
    for (std::string_view name : platform::Split(relativePath, "\\")) {
        if (name == "..")
            path.resize(BeforeLastSeparator(path).size());
        else if (name != ".")
            path.append(path.empty() ? "" : "\\").append(name);
    }
    return path;
}

std::string CLxFiles::GetMovedPath(std::string_view path, std::string_view formerBase, std::string_view newBase) {
    const std::string full = GetFullPath(path, formerBase);
    // GetFullPath returns a full path unchanged, so a difference shows that `path` was relative.
    const bool isRelative = full != path, isElsewhere = !EqualNoCase(DriveOf(formerBase), DriveOf(newBase));
    if (isRelative && isElsewhere && platform::Exists(GetFullPath(path, newBase))) return std::string(path);
    // On the same drive this is relative to the new place, otherwise the full path.
    return GetRelPath(full, newBase);
}

tag_LX_SIGN_COLOR CLxFiles::StringToColorTech(std::string_view name) {
    // The search ends at LX_MONO1 without comparing it, so an unknown name gives that colour as
    // well.
    int value = LX_NO_COLOR - 1;
    while (value > LX_MONO1 && !EqualNoCase(name, kSignColorNames[value])) --value;
    return IntToColorTech(value);
}

std::string CLxFiles::ColorTechToString(tag_LX_SIGN_COLOR color) {
    // Stored as it is, without the ToSignColor that IntToColorTech applies.
    m_color = color;
    return NameIn(kSignColorNames, color);
}

tag_LX_PIXEL_TECH CLxFiles::StringToPixelTech(std::string_view letter) {
    int value = LX_LED;
    while (value > LX_INCANDESCENT && !EqualNoCase(letter, kPixelTechLetters[value])) --value;
    return IntToPixelTech(value);
}

std::string CLxFiles::PixelTechToString(tag_LX_PIXEL_TECH pixelTech) {
    m_pixelTech = pixelTech;
    return NameIn(kPixelTechLetters, pixelTech);
}

std::string CLxFiles::FourccToExtension(uint32_t kind) {
    auto found = std::ranges::find(kKinds, kind, [](auto& entry) { return entry.kind; });
    // Kind and extension change together, so an unknown kind clears both.
    m_kind = found == std::end(kKinds) ? 0 : kind;
    m_extension = found == std::end(kKinds) ? "" : found->extension;
    return m_extension;
}

uint32_t CLxFiles::ExtensionToFourcc(std::string_view extension) {
    // The search is done before FourccToExtension changes m_extension, which `extension` may view.
    auto found = std::ranges::find(kKinds, extension, [](auto& entry) { return std::string_view(entry.extension); });
    FourccToExtension(found == std::end(kKinds) ? 0 : found->kind);
    return m_kind;
}

bool CLxFiles::IsColorAndPixelTechValid(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech) {
    // Comes before the switch because the other colours of kind Mono refuse reflective pixels.
    if (color == LX_MONO1) return true;
    switch (KindOf(color)) {
        case BulbKind::Mono:
            return pixelTech != LX_REFLECTIVE;
        case BulbKind::Quad:
            return pixelTech == LX_INCANDESCENT;
        case BulbKind::None:
            return false;
        default:
            return pixelTech == LX_LED;
    }
}

tag_LX_PIXEL_TECH CLxFiles::PixelTechFor(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech) {
    if (IsColorAndPixelTechValid(color, pixelTech)) return pixelTech;
    // Mono refuses only reflective pixels and the remaining kinds want LEDs, so LX_LED suits all
    // but Quad. For BulbKind::None nothing is valid, and LX_LED is returned all the same.
    return KindOf(color) == BulbKind::Quad ? LX_INCANDESCENT : LX_LED;
}

bool CLxFiles::FindFiles(std::vector<std::string>& names, std::string_view pattern, bool folders) {
    const auto found = platform::Find(pattern);
    // Has to come before the clear, so that `names` survives a pattern without matches. Matches of
    // the wrong sort still give true, with an empty list.
    if (found.empty()) return false;
    names.clear();
    for (const platform::FileInfo& entry : found) {
        if (IsFileValid(entry, folders)) names.push_back(entry.name);
    }
    std::ranges::sort(names, platform::LessNoCase());
    return true;
}

bool CLxFiles::IsFileValid(const platform::FileInfo& found, bool folders) {
    // The dot keeps out "." and ".." as well as folders such as ".hidden.Lib"; files may start
    // with one.
    return folders ? found.isFolder && !found.name.starts_with('.') : !found.isFolder;
}
