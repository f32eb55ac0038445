// Rows, columns and forms, nested so that the code of a dialog reads as the dialog looks:
//
//     Column({Form({{"&Columns:", Make<SpinBox>(1083)}, {"&Rows:", Make<SpinBox>(1084)}}),
//             Group("Colour", Row({Make<QRadioButton>(1090, "&Red"), Make<QRadioButton>(1091, "&Green"), Stretch()}))})
#pragma once

#include <QBoxLayout>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QWidget>
#include <initializer_list>
#include <string_view>

namespace platform {

// What a layout holds: a control, another layout, or room that grows.
struct LayoutItem {
    LayoutItem(QWidget* widget, int stretch = 0) : widget(widget), stretch(stretch) {}
    LayoutItem(QLayout* layout, int stretch = 0) : layout(layout), stretch(stretch) {}
    explicit LayoutItem(int stretch) : stretch(stretch) {}

    QWidget* widget = nullptr;
    QLayout* layout = nullptr;
    int stretch = 0;  // its share of the room to spare
};

inline LayoutItem Stretch(int stretch = 1) {
    return LayoutItem(stretch);
}

QHBoxLayout* Row(std::initializer_list<LayoutItem> items);
QVBoxLayout* Column(std::initializer_list<LayoutItem> items);

// Labels with their fields. A label's mnemonic leads to its field; without a label a field takes the whole row.
struct FormRow {
    std::string_view label;
    LayoutItem field;
};
QFormLayout* Form(std::initializer_list<FormRow> rows);

// Controls in columns of equal rows; null leaves a place free.
QGridLayout* Grid(std::initializer_list<std::initializer_list<QWidget*>> rows);

QGroupBox* Group(std::string_view title, QLayout* contents);

// While it is hidden, so that nothing moves that somebody is about to click.
void KeepRoom(QWidget& widget, bool keeps = true);

}  // namespace platform
