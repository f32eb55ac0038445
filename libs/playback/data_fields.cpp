/*
 * Finds out what the fields of a data frame show at the moment (texts and pictures from inputs,
 * clocks, temperatures) and draws those that changed onto a picture. Begin takes over the fields
 * of a frame and has to come before DrawFields, which may then be called again and again. A pass
 * looks at every field, arranges the ones that are due, adds those that overlap them, restores the
 * background and draws. The State carries what a field showed and covered from one pass to the
 * next.
 */
#include "libs/playback/data_fields.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <vector>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/registry.h"
#include "libs/playback/field_canvas.h"
#include "libs/playback/field_picture.h"
#include "libs/playback/field_place.h"
#include "libs/playback/field_text.h"
#include "libs/playback/live_pictures.h"
#include "platform/base/text.h"

using platform::Color;
using platform::Rect;

namespace {

// Options of texts.
constexpr uint16_t kObeysAll = 1, kObeysFont = 2, kObeysBlink = 4, kBlinkFlags = 0xF000;

constexpr uint32_t kMaxCodes = 4;
// Offsets of 1500 minutes or more in either direction are ignored altogether, not cut to the
// limit; 1499 still counts.
constexpr int kMinutesOffsetLimit = 1500;

struct Field {
    tag_LX_DATA_FLD record{};
    // Points to the English names or into State::names, and is not owned.
    const platform::DateNames* names = &platform::EnglishDateNames();
    std::string sample;

    // What it shows. Codes in an input's data change the font and the blinking for good, the colour for once.
    size_t font = 0;
    Color levels;
    bool blinks = false;
    // True in the dark half of each second while the field blinks.
    bool isOff = false;
    std::string text;   // of a picture its path
    // -1 equals no reading, as these are unsigned, so the first one counts as a change.
    int64_t seen = -1;  // the second or the reading that it was made from

    // Tells a field whose text is empty from one that has had no text yet.
    bool isKnown = false;
    // Shared, so the picture shown last stays alive until another one takes its place.
    std::shared_ptr<const FieldPicture> picture;

    bool isDue = false;  // to be drawn
    FieldPlace place;
    TextLook look;
    Rect covered;  // when it was drawn last
};

// Stores the value and tells whether it was another one. Callers need the storing, so in a chain
// of || or && this has to stand where it is not skipped.
template <class T>
bool Change(T& value, const T& to) {
    if (value == to) return false;
    value = to;
    return true;
}

// The first text counts as a change even when it is empty and so equals the initial one.
bool SetText(Field& field, const std::string& text) {
    const bool isFirst = Change(field.isKnown, true);
    return Change(field.text, text) || isFirst;
}

// Codes hold two bits for each component, the low ones in the first byte.
Color ColorOfCodes(tag_LX_SIGN_COLOR color, char first, char second) {
    uint32_t high = 0;
    // Sets every second bit from the top one down. For a highest level of 255 that is 128 + 32 + 8
    // + 2 = 170, and low becomes 85, so the two bits of a component give 0, 85, 170 or 255. For a
    // highest level of 1, high is 1 and low is kept at 1.
    for (uint32_t part = (MaxLevel(color) + 1) / 2; part != 0; part /= 4) high |= part;
    const uint32_t low = std::max(1u, high / 2);
    const auto level = [&](int bit) {
        return static_cast<uint8_t>((first >> bit & 1 ? low : 0) | (second >> bit & 1 ? high : 0));
    };
    return {level(0), level(1), level(2), level(3)};
}

bool IsCode(char c) {
    return (c & 0x80) != 0;
}

bool IsSecondHalfOfSecond() {
    // Taken from the ticks and not from a field's own time, so all blinking fields go dark
    // together.
    return platform::Ticks() % platform::kTicksPerSecond >= platform::kTicksPerSecond / 2;
}

bool ShowsInput(const tag_LX_DATA_FLD& record) {
    // Items count from 1. An item of 0 would wrap around in item - 1u, and an input out of range
    // would index past the arrays of inputs.
    return record.input < kDataInputs && record.source.item != 0 && record.source.length != 0;
}

int64_t TimeOf(const tag_LX_DATA_FLD& record, int64_t now) {
    const int minutes = record.minutesOffset;
    const bool isMoved = record.offsetEnabled != 0 && std::abs(minutes) < kMinutesOffsetLimit;
    return isMoved ? now + minutes * 60 * platform::kTicksPerSecond : now;
}

}  // namespace

struct DataFields::State {
    State(LiveData& liveData, std::string_view folder, const SignSize& signSize, int patienceWithFiles)
        : live(liveData),
          dataPath(folder),
          sign(signSize),
          patience(patienceWithFiles),
          pictures(signSize),
          canvas(signSize) {
        // Up to this many fields can be due without an allocation in the middle of drawing.
        due.reserve(kMaxDataFields);
    }

    void Add(const tag_LX_DATA_FLD& record);
    const platform::DateNames& NamesOf(uint16_t language);

    // These find out what a field has to show; true when it is to be drawn.
    bool Look(Field& field, bool all);
    // With all, a field is to be drawn even if it shows the same as before. It still isn't drawn
    // when there is nothing to show.
    bool LookAtText(Field& field, bool all);
    bool LookAtPicture(Field& field, bool all);
    bool LookAtClock(Field& field, bool all);
    bool LookAtSensor(Field& field, bool all);

    bool ReadInput(const Field& field, uint32_t codes);
    void ObeyCodes(Field& field, std::string_view codes) const;
    void Arrange(Field& field) const;

    void AddNeighbours();
    void Draw(Field& field);

    LiveData& live;
    const std::string dataPath;
    const SignSize sign;
    const int patience;
    LivePictures pictures;
    FieldCanvas canvas;
    // Fields keep pointers to these names. A map leaves its elements in place when others are
    // added; a vector would move them.
    std::map<uint16_t, platform::DateNames> names;  // of the languages that fields had so far

    std::array<platform::Font, kDataFonts> fonts;
    // due points into this, so it must not grow or shrink during a pass.
    std::vector<Field> fields;
    std::vector<Field*> due;

    int64_t now = 0;
    // Marks the inputs whose change flags a pass may take.
    std::array<bool, kDataInputs> isInputShown{};
    std::array<bool, kDataInputs> inputChanged{};
    std::string data;  // of an input: codes, then a field's text
    uint32_t drawn = 0;
};

// --- A frame comes on

void DataFields::State::Add(const tag_LX_DATA_FLD& record) {
    Field& field = fields.emplace_back();
    field.record = record;
    field.font = FontOf(record);
    // The colour of the record holds until codes in the data say otherwise.
    field.levels = record.textColor;
    field.place.outline = OutlineOf(record);
    field.blinks = (record.kind == kInputText || record.kind == kInputPicture) && (record.options & kBlinkFlags) != 0;
    if (ShowsInput(record)) isInputShown[record.input] = true;
    if (record.kind == kDate) field.names = &NamesOf(record.language);
}

// The settings may have other names for a language than those that are known.
const platform::DateNames& DataFields::State::NamesOf(uint16_t language) {
    // The work below is done once for a language; later fields get the stored names.
    const auto [found, isNew] = names.try_emplace(language);
    if (!isNew) return found->second;
    found->second = platform::DateRegionOf(language).Names();

    std::vector<std::string> languages;
    CLxRegistry::GetLanguageList(languages);
    for (const std::string& name : languages) {
        // Starts from the names found so far, for the settings to change. If several entries have
        // the same id, the last one wins.
        DateLanguageSettings settings{.names = found->second};
        CLxRegistry::GetDateLanguageConfig(name, settings);
        if (settings.id == language) found->second = std::move(settings.names);
    }
    return found->second;
}

// --- What there is to show

bool DataFields::State::Look(Field& field, bool all) {
    switch (field.record.kind) {
        case kInputText:
            // The check comes first because LookAtText uses the input as an index.
            return ShowsInput(field.record) && LookAtText(field, all);
        case kTime:
        case kDate:
            return LookAtClock(field, all);
        case kTemperature:
            return LookAtSensor(field, all);
        case kInputPicture:
            return ShowsInput(field.record) && LookAtPicture(field, all);
        default:
            return false;
    }
}

// The codes that stand before a field's text, and the text.
bool DataFields::State::ReadInput(const Field& field, uint32_t codes) {
    // Reading starts in front of the text, at its codes. Item 10 with length 8 has 4 codes, so 12
    // bytes from offset 5 are asked for, the text itself beginning at offset 9.
    const uint32_t first = field.record.source.item - 1u;
    const uint32_t length = std::min<uint32_t>(field.record.source.length, kMaxFieldText);
    if (live.GetData(field.record.input, first - codes, codes + length, data)) return true;
    // Spaces stand in for the codes. Their high bit is clear, so a sample leaves font, colour and
    // blinking alone.
    data.assign(codes, ' ').append(field.sample, 0, length);
    return !field.sample.empty();
}

// Before the text stand, from its start on: two colour codes, a font code, a blink code.
void DataFields::State::ObeyCodes(Field& field, std::string_view codes) const {
    // Counts backwards from the text. A place in front of the data gives a zero, which is no code,
    // so items near the start of an input need no special case.
    const auto before = [&](size_t places) { return places <= codes.size() ? codes[codes.size() - places] : '\0'; };
    const uint16_t options = field.record.options;
    const char fontCode = before(3), blinkCode = before(4);
    // Goes back to the record's colour on each reading; font and blinking keep what the last code
    // set.
    field.levels = field.record.textColor;
    if ((options & kObeysAll) && IsCode(before(2)) && IsCode(before(1)))
        field.levels = ColorOfCodes(sign.color, before(2), before(1));
    // A font code of 0x82 chooses font 2. Numbers from kDataFonts on are passed over and leave the
    // font as it was.
    if ((options & (kObeysAll | kObeysFont)) && IsCode(fontCode) && (fontCode & 0x7F) < int{kDataFonts})
        field.font = fontCode & 0x7F;
    if ((options & (kObeysAll | kObeysBlink)) && IsCode(blinkCode)) field.blinks = (blinkCode & 3) != 0;
}

bool DataFields::State::LookAtText(Field& field, bool all) {
    bool isChanged = all;
    if (all || inputChanged[field.record.input]) {
        // Item 3 has two characters in front of it and so two codes, for the colour; item 1 has
        // none.
        const uint32_t codes = std::min<uint32_t>(field.record.source.item - 1u, kMaxCodes);
        // Without data or a sample the field keeps what it shows and isn't drawn.
        if (!ReadInput(field, codes)) return false;
        const Color levels = field.levels;
        const size_t font = field.font;
        ObeyCodes(field, std::string_view(data).substr(0, codes));
        data.erase(0, codes);
        // The same text in another colour or font has to be drawn anew as well. SetText stands
        // first so that it runs in any case.
        isChanged |= SetText(field, data) || field.levels != levels || field.font != font;
    }
    // The blink state has to be stored on every pass. With isChanged in front, the || would skip
    // that and the next pass would see a false change.
    return field.isKnown && (Change(field.isOff, field.blinks && IsSecondHalfOfSecond()) || isChanged);
}

// What is not known yet leaves the picture that was there.
bool DataFields::State::LookAtPicture(Field& field, bool all) {
    // Waiting for the file is allowed when the field is drawn afresh or its path is new. Passes in
    // between ask with no patience.
    bool isNamed = all;
    if (all || inputChanged[field.record.input]) {
        if (!ReadInput(field, 0)) return false;
        isNamed |= SetText(field, FieldPicturePath(dataPath, data));
    }
    if (!field.isKnown) return false;

    const auto picture =
        pictures.Look(field.text, PositionOf(field.record), PictureSizeOf(field.record), isNamed ? patience : 0);
    // An empty result is no change, so the old picture stays until a new one is there.
    const bool isChanged = picture && Change(field.picture, picture);
    if (!field.picture) return false;
    return Change(field.isOff, field.blinks && IsSecondHalfOfSecond()) || isChanged || all;
}

bool DataFields::State::LookAtClock(Field& field, bool all) {
    // Does nothing more until the next second begins. Change comes first so that seen is brought
    // up to date for all, too.
    if (!Change(field.seen, now / platform::kTicksPerSecond) && !all) return false;
    const std::tm time = platform::LocalTimeOf(TimeOf(field.record, now));
    // A format whose text stays the same for a minute is drawn once in that minute, although this
    // is worked out each second.
    return SetText(field, field.record.kind == kTime ? TimeFieldText(field.record.format, time)
                                                     : DateFieldText(field.record.format, time, *field.names,
                                                                     platform::DateRegionOf(field.record.language))) ||
           all;
}

bool DataFields::State::LookAtSensor(Field& field, bool all) {
    const uint32_t reading = live.GetTemperatureFreq(field.record.sensor);
    // The type is named because seen and reading have different ones, from which the compiler
    // could not deduce T.
    if (!Change<int64_t>(field.seen, reading) && !all) return false;
    return SetText(field, TemperatureFieldText(field.record.format, reading)) || all;
}

// --- Onto the picture

void DataFields::State::Arrange(Field& field) const {
    // A field gets here after Look found it due, so a picture field has its picture.
    if (field.record.kind == kInputPicture) {
        field.place.area = field.picture->area;
        return;
    }
    field.place.area = AreaOfText(field.record, fonts[field.font], field.text);
    field.look = LookOfText(field.record, fonts[field.font], field.text);
    // Replaces the colour in the look, since codes may have given the field another one than its
    // record.
    field.look.levels = field.levels;
}

// Whatever lies below or above a field that is drawn anew has to be drawn anew, too.
void DataFields::State::AddNeighbours() {
    // due grows while it is walked, so this goes by index. It also carries on: if A overlaps B and
    // B overlaps C, a change of A draws all three.
    for (size_t i = 0; i < due.size(); ++i) {
        // A text that became shorter still has to clear the area it had, so both the old and the
        // new one count.
        const Rect before = due[i]->covered, after = due[i]->place.Covered();
        for (Field& field : fields) {
            if (field.isDue || !(Overlap(field.covered, before) || Overlap(field.covered, after))) continue;
            // The neighbour keeps the place and look from when it was last arranged, as nothing
            // about it changed.
            field.isDue = true;
            due.push_back(&field);
        }
    }
}

void DataFields::State::Draw(Field& field) {
    if (field.isOff)
        canvas.DrawNothing(field.place);
    else if (field.record.kind == kInputPicture)
        canvas.Draw(field.place, *field.picture);
    else
        canvas.Draw(field.place, fonts[field.font], field.look);
    // Kept for the next pass, which restores this area and looks for neighbours in it.
    field.covered = field.place.Covered();
    ++drawn;
}

DataFields::DataFields(LiveData& live, std::string_view dataPath, const SignSize& sign, int patience)
    : m_state(std::make_unique<State>(live, dataPath, sign, patience)) {}

// Defined here, where State is complete, as the unique_ptr needs that to destroy it.
DataFields::~DataFields() = default;

void DataFields::Begin(const CLxDataFrame& frame) {
    // Everything known of the former frame's fields goes, including the areas they covered.
    m_state->fields.clear();
    m_state->isInputShown = {};
    const tag_LX_DATA_HDR* header = frame.DataHdr();
    // A frame without a header leaves no fields, and DrawFields then returns false.
    if (!header) return;
    for (size_t i = 0; i < kDataFonts; ++i) m_state->fonts[i] = platform::Font(header->fonts[i]);
    const int count = frame.GetNumFieldsUsed();
    m_state->fields.reserve(static_cast<size_t>(count));
    // Without samples the strings stay empty, and a field whose input has no data is not drawn.
    const bool showsSamples = m_state->live.ShowsSamples();
    for (int i = 0; i < count; ++i) {
        m_state->Add(header->fields[i]);
        if (showsSamples) m_state->fields.back().sample = frame.GetPtrToFieldSampleText(i);
    }
}

bool DataFields::DrawFields(std::span<std::byte> picture, std::span<const std::byte> background, bool all) {
    State& state = *m_state;
    const size_t size = state.sign.FrameBytes();
    if (state.fields.empty() || picture.size() < size) return false;

    // One time for the whole pass, so all clocks on the sign agree.
    state.now = state.live.Now();
    // Each flag is taken once, before the fields are looked at: several may show the same input,
    // and the first would clear the flag for the others. Flags of inputs that no field shows stay
    // untouched.
    for (uint32_t i = 0; i < kDataInputs; ++i)
        state.inputChanged[i] = state.isInputShown[i] && state.live.TestAndClearChange(i);
    state.due.clear();
    for (Field& field : state.fields) {
        field.isDue = state.Look(field, all);
        if (!field.isDue) continue;
        state.Arrange(field);
        state.due.push_back(&field);
    }
    if (state.due.empty()) return false;

    state.AddNeighbours();
    state.canvas.Begin(picture, background.size() < size ? std::span<const std::byte>() : background);
    // All areas are restored before the first field is drawn; otherwise restoring one could wipe
    // out a neighbour just drawn.
    for (const Field* field : state.due) state.canvas.Restore(field->covered, field->place.outline != 0);
    // Goes through fields and not due, which has the neighbours at its end. The order of the frame
    // keeps later fields on top.
    for (Field& field : state.fields) {
        if (field.isDue) state.Draw(field);
    }
    return true;
}

// Counts since this object was made, over all frames, and includes fields drawn dark while they
// blink.
uint32_t DataFields::FieldsDrawn() const {
    return m_state->drawn;
}
