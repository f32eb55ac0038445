/*
 * Lists scanners through SANE, opens one, and turns its passes over the paper into a bitmap with
 * 24 bits. Opening reads the modes, the resolutions and the size of the glass, from which the
 * usual settings are chosen. A scan applies the settings, reads pass after pass and puts each into
 * the same picture, until the device says that it was the last. One lock surrounds the calls into
 * the library, except for stopping, which has to get through while a scan holds it. The library is
 * started for the first user and ended after the last.
 */
#include "platform/camera/scanner.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <mutex>
#include <utility>

#include <pthread.h>
#include <sane/sane.h>
#include <sane/saneopts.h>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/picture/picture_file.h"

// Drivers of scanners ask that their threads can be stopped at any moment, and stop them with the memory of the whole
// process locked. They find this in the place of the system's function: threads end where they wait.
extern "C" int pthread_setcanceltype(int /*type*/, int* former) {
    // The caller is told that it succeeded, with deferred as the former type, but nothing changes.
    if (former) *former = PTHREAD_CANCEL_DEFERRED;
    return 0;
}

namespace platform {
namespace {

constexpr double kMillimetersPerInch = 25.4;
// In rising order, like the sorted lists of the devices, because the usual resolution is found by
// a binary search.
constexpr int kUsualResolutions[] = {50, 75, 100, 150, 200, 300, 400, 600, 1200};
constexpr int kWantedResolution = 150;

// The library serves one thread at a time, and only while somebody has one of these.
class Library {
public:
    Library() {
        const std::lock_guard guard(lock);
        // Only the first user starts the library. If that fails, those who come while it is still
        // in use find it not ready, and the next attempt is made once nobody is left.
        if (users++ == 0) isReady = sane_init(nullptr, nullptr) == SANE_STATUS_GOOD;
    }
    ~Library() {
        const std::lock_guard guard(lock);
        if (--users == 0 && isReady) sane_exit();
    }
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    // Recursive, because opening a device holds it while the new Device makes a Library of its
    // own, which locks again.
    static inline std::recursive_mutex lock;
    static inline bool isReady = false;

private:
    static inline int users = 0;
};

std::string TextOf(SANE_Status status) {
    return FromUtf8(sane_strstatus(status));
}

// Numbers are whole ones or in 1/65536.
double NumberOf(const SANE_Option_Descriptor& option, SANE_Word word) {
    // As a fixed number, 9830400 is 150.
    return option.type == SANE_TYPE_FIXED ? SANE_UNFIX(word) : word;
}

struct Range {
    double least = 0;
    double most = 0;
};
Range RangeOf(const SANE_Option_Descriptor& option) {
    if (option.constraint_type == SANE_CONSTRAINT_RANGE)
        return {NumberOf(option, option.constraint.range->min), NumberOf(option, option.constraint.range->max)};
    // Without a range both ends are 0, which the callers take as unknown.
    return {};
}

std::vector<int> ResolutionsOf(const SANE_Option_Descriptor& option) {
    std::vector<int> offered;
    if (option.constraint_type == SANE_CONSTRAINT_WORD_LIST) {
        const SANE_Word* words = option.constraint.word_list;
        // The first word is the number of those that follow.
        for (int i = 1; i <= words[0]; ++i) offered.push_back(static_cast<int>(NumberOf(option, words[i])));
        std::ranges::sort(offered);
        return offered;
    }
    const Range range = RangeOf(option);
    // From a range of 75 to 600 come 75, 100, 150, 200, 300, 400 and 600. If none of the usual
    // ones fits, its upper end is offered alone; an unknown range offers nothing.
    for (const int usual : kUsualResolutions)
        if (usual >= range.least && usual <= range.most) offered.push_back(usual);
    if (offered.empty() && range.most > 0) offered.push_back(static_cast<int>(range.most));
    return offered;
}

// One pass over the paper: all colours, or one of them.
struct Pass {
    SANE_Parameters layout = {};
    std::vector<uint8_t> bytes;
};

constexpr char kTooLarge[] = "The picture would be too large. Choose a smaller area or a lower resolution.";

int64_t MostLines(const SANE_Parameters& layout) {
    const int64_t width = layout.pixels_per_line;
    // Keeps to the limit for all pixels and to the one for a side, whichever is reached first. A
    // width of 0 or less allows no lines.
    return width > 0 ? std::min<int64_t>(kMaxPicturePixels / width, kMaxPictureSide) : 0;
}
// An unknown number of lines, -1, passes here; Read then counts the bytes as they come.
bool IsTooLarge(const SANE_Parameters& layout) {
    return layout.pixels_per_line > kMaxPictureSide || layout.lines > MostLines(layout);
}

// The level of a sample, 0 to 255. Single bits are ink.
uint8_t LevelAt(const Pass& pass, int line, int sample) {
    const uint8_t* row = &pass.bytes[static_cast<size_t>(line) * static_cast<size_t>(pass.layout.bytes_per_line)];
    // The leftmost sample is the highest bit of its byte: sample 10 is in byte 1, shifted down by
    // 5.
    if (pass.layout.depth == 1) return row[sample / 8] >> (7 - sample % 8) & 1 ? 0 : 255;
    // The upper half is enough for 8 bits.
    if (pass.layout.depth == 16) return static_cast<uint8_t>(Load16(row + 2 * sample) >> 8);
    return row[sample];
}

void Put(const Pass& pass, Bitmap& picture) {
    // Counts whole lines only. Read has refused layouts with less than one byte in a line, so this
    // can divide.
    const int got = static_cast<int>(pass.bytes.size()) / pass.layout.bytes_per_line;
    // The first pass decides the size, and later ones fill in their colour. If the device did not
    // know the number of lines, it is what has arrived.
    if (picture.IsEmpty())
        picture = Bitmap(pass.layout.pixels_per_line, pass.layout.lines > 0 ? pass.layout.lines : got, 24);
    if (picture.IsEmpty()) return;
    const Pixels to = picture;
    const int lines = std::min(to.height, got);
    const bool isColored = pass.layout.format == SANE_FRAME_RGB;
    // No more than the lines hold, whatever the device says.
    const int bits = pass.layout.depth == 1 || pass.layout.depth == 16 ? pass.layout.depth : 8;
    // A line of 300 bytes with 8 bits a sample holds 300 samples, which are 100 pixels in colour
    // or 300 in gray.
    const int64_t samples = int64_t{pass.layout.bytes_per_line} * 8 / bits;
    const int width = static_cast<int>(std::min<int64_t>(to.width, samples / (isColored ? 3 : 1)));
    for (int y = 0; y < lines; ++y) {
        uint8_t* pixel = to.Row(y);
        for (int x = 0; x < width; ++x, pixel += 3) {
            if (pass.layout.format >= SANE_FRAME_RED) {  // then green, then blue
                // The bitmap has blue first. Red, green and blue are numbered one after another,
                // so the difference is 2 for red, 1 for green and 0 for blue.
                pixel[SANE_FRAME_BLUE - pass.layout.format] = LevelAt(pass, y, x);
                continue;
            }
            // Gray puts the same sample into all three.
            for (int color = 0; color < 3; ++color) pixel[2 - color] = LevelAt(pass, y, isColored ? 3 * x + color : x);
        }
    }
}

}  // namespace

std::vector<ScannerInfo> FindScanners() {
    const Library library;
    const std::lock_guard guard(Library::lock);
    std::vector<ScannerInfo> found;
    const SANE_Device** devices = nullptr;
    // SANE_FALSE asks for devices on the network, too.
    if (!Library::isReady || sane_get_devices(&devices, SANE_FALSE) != SANE_STATUS_GOOD) return found;
    for (; devices && *devices; ++devices) {
        const SANE_Device& device = **devices;
        // The name is kept byte for byte, because opening needs it exactly so; only the text for
        // people is converted.
        found.push_back({device.name, FromUtf8(std::string(device.vendor) + " " + device.model + " " + device.type)});
    }
    return found;
}

// --- A device that is open

class Scanner::Device {
public:
    explicit Device(SANE_Handle handle) : m_handle(handle) {}
    ~Device() {
        const std::lock_guard guard(Library::lock);
        // The member m_library is destroyed after this, so the library cannot end while the handle
        // is open.
        sane_close(m_handle);
    }
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    SANE_Handle Handle() const { return m_handle; }

    struct Option {
        SANE_Int number = 0;
        const SANE_Option_Descriptor* description = nullptr;  // good until an option is set

        explicit operator bool() const { return description; }
    };
    // One that a program can set now.
    Option Find(std::string_view name) const {
        SANE_Int count = 0;
        // Option 0 holds the number of options, itself included. If it cannot be read, the count
        // stays 0 and nothing is found.
        sane_control_option(m_handle, 0, SANE_ACTION_GET_VALUE, &count, nullptr);
        for (SANE_Int i = 1; i < count; ++i) {
            const SANE_Option_Descriptor* option = sane_get_option_descriptor(m_handle, i);
            if (option && option->name && option->name == name && SANE_OPTION_IS_ACTIVE(option->cap) &&
                SANE_OPTION_IS_SETTABLE(option->cap))
                return {i, option};
        }
        return {};
    }

    void Set(std::string_view name, double value) const {
        const Option option = Find(name);
        // An option that the device lacks, or that is a list of several words, is passed over
        // without an error.
        if (!option || option.description->size != sizeof(SANE_Word)) return;
        SANE_Word word =
            option.description->type == SANE_TYPE_FIXED ? SANE_FIX(value) : static_cast<SANE_Word>(std::lround(value));
        sane_control_option(m_handle, option.number, SANE_ACTION_SET_VALUE, &word, nullptr);
    }

    void Set(std::string_view name, const std::string& value) const {
        const Option option = Find(name);
        if (!option || option.description->type != SANE_TYPE_STRING) return;
        // As large as the option says, since the driver may use all of it, and filled with zeros,
        // which end the text.
        std::vector<char> text(std::max(static_cast<size_t>(option.description->size), value.size() + 1));
        std::ranges::copy(value, text.begin());
        sane_control_option(m_handle, option.number, SANE_ACTION_SET_VALUE, text.data(), nullptr);
    }

    // Some count in pixels.
    void SetPlace(std::string_view name, double millimeters, int resolution) const {
        const Option option = Find(name);
        // 215.9 millimeters at a resolution of 150 are 8.5 inches, or 1275 pixels.
        if (option && option.description->unit == SANE_UNIT_PIXEL) millimeters *= resolution / kMillimetersPerInch;
        Set(name, millimeters);
    }

    // The mode first, since others depend on it.
    void Apply(const ScanSettings& settings) const {
        if (!settings.mode.empty()) Set(SANE_NAME_SCAN_MODE, settings.mode);
        Set(SANE_NAME_BIT_DEPTH, 8);
        if (settings.resolution) Set(SANE_NAME_SCAN_RESOLUTION, settings.resolution);
        const ScanArea& area = settings.area;
        // Without an area the device keeps the one it has.
        if (area.width <= 0 || area.height <= 0) return;
        SetPlace(SANE_NAME_SCAN_TL_X, area.left, settings.resolution);
        SetPlace(SANE_NAME_SCAN_TL_Y, area.top, settings.resolution);
        SetPlace(SANE_NAME_SCAN_BR_X, area.left + area.width, settings.resolution);
        SetPlace(SANE_NAME_SCAN_BR_Y, area.top + area.height, settings.resolution);
    }

    SANE_Status Read(Pass& pass, const std::function<bool(int percent)>& goOn) const {
        SANE_Status status = sane_start(m_handle);
        // Asked again after the start, because only then is the layout certain.
        if (status == SANE_STATUS_GOOD) status = sane_get_parameters(m_handle, &pass.layout);
        if (status != SANE_STATUS_GOOD) return status;
        const int64_t perLine = pass.layout.bytes_per_line, lines = pass.layout.lines;  // -1 when nobody knows yet
        if (perLine < 1 || IsTooLarge(pass.layout)) return SANE_STATUS_NO_MEM;
        std::vector<uint8_t> part(size_t{1} << 16);
        for (SANE_Int got = 0;;) {
            status = sane_read(m_handle, part.data(), static_cast<SANE_Int>(part.size()), &got);
            if (status != SANE_STATUS_GOOD) break;
            pass.bytes.insert(pass.bytes.end(), part.begin(), part.begin() + got);
            const auto done = static_cast<int64_t>(pass.bytes.size());
            // Catches devices that did not know their number of lines, or send more than they
            // said.
            if (done > perLine * MostLines(pass.layout)) return SANE_STATUS_NO_MEM;
            // 250000 bytes of 500 lines with 1000 bytes each are 50. With an unknown height it
            // stays at 0, but goOn is still called and can end the scan.
            const int64_t percent = lines > 0 ? std::min<int64_t>(100, done * 100 / (perLine * lines)) : 0;
            if (!goOn(static_cast<int>(percent)) || isStopped) return SANE_STATUS_CANCELLED;
        }
        if (status != SANE_STATUS_EOF) return status;
        return isStopped ? SANE_STATUS_CANCELLED : SANE_STATUS_GOOD;  // some end a stopped scan as if it was whole
    }

    // Set by Stop, which may run on another thread and does not take the lock.
    std::atomic<bool> isStopped = false;

private:
    Library m_library;
    SANE_Handle m_handle;
};

std::unique_ptr<Scanner> Scanner::Open(const std::string& device, std::string& problem) {
    // Keeps the library running until the Device holds it for itself.
    const Library library;
    const std::lock_guard guard(Library::lock);
    SANE_Handle handle = nullptr;
    const SANE_Status status = Library::isReady ? sane_open(device.c_str(), &handle) : SANE_STATUS_UNSUPPORTED;
    if (status == SANE_STATUS_GOOD) return std::unique_ptr<Scanner>(new Scanner(std::make_unique<Device>(handle)));
    problem = TextOf(status);
    return nullptr;
}

Scanner::Scanner(std::unique_ptr<Device> device) : m_device(std::move(device)) {
    if (const auto mode = m_device->Find(SANE_NAME_SCAN_MODE);
        mode && mode.description->constraint_type == SANE_CONSTRAINT_STRING_LIST) {
        // A null pointer ends the list.
        for (const SANE_String_Const* name = mode.description->constraint.string_list; *name; ++name)
            m_modes.emplace_back(*name);
    }
    if (const auto resolution = m_device->Find(SANE_NAME_SCAN_RESOLUTION))
        m_resolutions = ResolutionsOf(*resolution.description);
    const auto right = m_device->Find(SANE_NAME_SCAN_BR_X), bottom = m_device->Find(SANE_NAME_SCAN_BR_Y);
    // Other units say nothing about the size in millimeters, and the glass then keeps its initial
    // values.
    if (right && bottom && right.description->unit == SANE_UNIT_MM) {
        m_glass.width = RangeOf(*right.description).most;
        m_glass.height = RangeOf(*bottom.description).most;
    }
}

Scanner::~Scanner() = default;

ScanSettings Scanner::Usual() const {
    ScanSettings settings{.area = m_glass};
    const auto isColored = [](const std::string& mode) { return FindNoCase(mode, "color") != std::string::npos; };
    const auto colored = std::ranges::find_if(m_modes, isColored);
    // The first mode with "color" in its name, in capitals or not, or else the last in the list.
    if (!m_modes.empty()) settings.mode = colored == m_modes.end() ? m_modes.back() : *colored;
    // The lowest resolution that is at least 150, or else the highest: 200 from 75, 200 and 300,
    // but 100 from 75 and 100.
    const auto sharp = std::ranges::lower_bound(m_resolutions, kWantedResolution);
    if (!m_resolutions.empty()) settings.resolution = sharp == m_resolutions.end() ? m_resolutions.back() : *sharp;
    return settings;
}

std::optional<Bitmap> Scanner::Scan(const ScanSettings& settings, const std::function<bool(int percent)>& goOn,
                                    std::string& problem) {
    problem.clear();
    const std::lock_guard guard(Library::lock);
    // A stop that was meant for an earlier scan must not end this one.
    m_device->isStopped = false;
    m_device->Apply(settings);
    // What the device expects is good enough to begin with; what it says once it has begun counts.
    if (SANE_Parameters expected;
        sane_get_parameters(m_device->Handle(), &expected) == SANE_STATUS_GOOD && IsTooLarge(expected)) {
        problem = kTooLarge;
        return {};
    }
    Bitmap picture;
    SANE_Status status = SANE_STATUS_GOOD;
    // Colours may come in one pass or in three; the device marks the last one.
    for (Pass pass; !pass.layout.last_frame && status == SANE_STATUS_GOOD;) {
        // Each pass begins empty, or its lines would be counted together with those of the one
        // before.
        pass = {};
        status = m_device->Read(pass, goOn);
        if (status == SANE_STATUS_GOOD) Put(pass, picture);
    }
    // Needed after a complete scan, too: it is how the library is told that no more passes will be
    // read.
    sane_cancel(m_device->Handle());
    if (status == SANE_STATUS_GOOD && !picture.IsEmpty()) return picture;
    if (status == SANE_STATUS_GOOD) problem = "The scanner gave no picture.";
    if (status == SANE_STATUS_NO_MEM) problem = kTooLarge;
    // A cancelled scan gives neither a picture nor a problem, by which the caller can tell it from
    // a failure.
    if (problem.empty() && status != SANE_STATUS_CANCELLED) problem = TextOf(status);
    return {};
}

// Does not lock, since Scan holds the lock to its end and this would wait for just the scan it
// should stop. The flag comes first, so that a read ended by the cancelling already finds it set.
void Scanner::Stop() {
    m_device->isStopped = true;
    sane_cancel(m_device->Handle());
}

}  // namespace platform
