// A value that a wizard asks for: what the person sees of it, and the text that a command has for it. FieldForm shows
// fields in a window.
#pragma once

#include <climits>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct Field {
    enum Kind {
        Text,     // a line to type in
        Digits,   // the same for digits alone; may be empty
        Name,     // the same with texts to choose from
        Number,   // with arrows
        Level,    // a number on a slider
        Check,    // yes or no
        Choice,   // one of the options, in a list that drops down,
        List,     // in a list that lies open,
        Buttons,  // or with a button for each
        Shown,    // a text that only a dialog changes,
        Line,     // or that nobody does, with room for a long one
        Opener,   // a button that opens such a dialog
    };
    enum Place {
        Below,       // the field before it
        Beside,      // it; at the height of its first button,
        BesideLast,  // or of its last one
        NextColumn,
        NextPart,  // below all columns
    };
    struct Option {
        std::string shown;
        std::string said;  // in a command
    };
    struct Range {
        int low, high;
    };
    struct Acceleration {
        int seconds;  // that an arrow has been held
        int step;
    };

    Kind kind = Text;
    std::string label = {};  // on a check box and a button, before everything else
    std::string text = {};   // of options what a command says without a choice
    int number = 0;          // of options the chosen one, -1 for none
    bool isOn = false;
    std::vector<Option> options = {};
    bool takesBeginnings = false;  // a command may say the beginning of an option,
    bool takesOthers = false;      // or one that is not among them

    // What the person reads who chose or entered nothing, a number below 0, or too long a text; empty where that will
    // do.
    std::string missing = {};
    std::string negative = {};
    size_t longest = SIZE_MAX;  // without a message no more can be typed
    std::string tooLong = {};

    Range typed = {INT_MIN, INT_MAX};  // numbers that will do
    Range steps = {0, 1000};           // those that the arrows and the slider lead to
    std::vector<Acceleration> acceleration = {};
    int64_t (*step)(int64_t value, int64_t change) = nullptr;  // the next number in a way of its own
    int64_t (*tidy)(int64_t value) = nullptr;  // what becomes of a number when the person goes on to another field
    std::string lowEnd = {}, highEnd = {};     // of a slider
    std::string note = {};                     // behind the control

    std::string group = {};  // neighbours of the same group stand in a frame with this title
    Place place = Below;
    bool isShown = true;  // else no command has it, either
    bool isEnabled = true;
    bool mayMiss = false;  // in a command that is edited

    std::string Said() const;
    void Hear(std::string_view said);  // what is none of the options leaves the choice as it was

    bool HasOptions() const { return kind == Choice || kind == List || kind == Buttons; }
    bool IsText() const { return kind == Text || kind == Digits || kind == Name || kind == Shown || kind == Line; }
    int Find(std::string_view said) const;  // an option; -1 when there is none
    std::string Fault() const;              // what the person reads who cannot go on with it; empty when all is right
};

// Options that are shown as a command says them, and those that count.
std::vector<Field::Option> OptionsOf(std::vector<std::string> texts);
std::vector<Field::Option> CountedOptions(const char* format, int first, int last);  // "Input %d"
