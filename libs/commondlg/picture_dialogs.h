// Ask for the parameters of one step in which a picture is processed. The values that are set before are shown; after
// OK they are what the person has chosen, after Cancel as they were:
//
//     CLxCmnDlgLTRange contrast{.caption = "Contrast", .label = "Level:", .minimum = -100, .isEnabled = true};
//     if (contrast.DoGetRange(this)) ...
//
// A step that is not enabled is left out.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class QWidget;

// A number and, where there are choices, one of them.
struct CLxCmnDlgLTRange {
    std::string caption = "Enter value";
    std::string label = {};
    int value = 0;
    int minimum = 0;
    int maximum = 100;
    int lineStep = 1;
    int pageStep = 10;
    std::string choicesLabel = {};
    std::vector<std::string> choices = {};
    int choice = 0;
    bool isEnabled = false;
    bool canBeLeftOut = true;  // else there is no question whether it is enabled

    bool DoGetRange(QWidget* parent = nullptr);
};

struct CLxCmnDlgLTList {
    std::string caption = {};
    std::string label = {};
    std::vector<std::string> entries = {};
    int selection = 0;
    bool isEnabled = false;

    bool DoGetListItem(QWidget* parent = nullptr);
};

struct CLxCmnDlgLTGamma {
    double gamma = 0;  // 0.01 to 5
    bool isEnabled = false;

    bool DoGetGammaCorrection(QWidget* parent = nullptr);
};

struct CLxCmnDlgLTColorRes {
    enum Palette : int32_t { NoPalette = 0, Fixed = 1, Optimized = 2, Identity = 8 };

    int bitsPerPixel = 1;         // 1, 4, 8 or 24
    int32_t dithering = 0;        // 0 for none, 0x10000 to 0x70000 for the methods in the order of the dialog
    int32_t palette = NoPalette;  // pictures of 24 bits have neither

    bool DoGetColorRes(QWidget* parent = nullptr);
};
