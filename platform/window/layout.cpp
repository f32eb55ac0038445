/*
 * Builds Qt layouts from braced lists, so that calls can be nested like the controls they place.
 * Row and Column share Fill, while Form uses FirstControl to connect labels with fields. The
 * results have no parent yet: the layout or widget that takes them in becomes their owner.
 */
#include "platform/window/layout.h"

#include <QLabel>

#include "platform/window/qt_text.h"

namespace platform {
namespace {

template <class Box>
Box* Fill(std::initializer_list<LayoutItem> items) {
    auto* box = new Box;
    for (const LayoutItem& item : items) {
        // An item made from a null pointer ends as stretch, too.
        if (item.widget) {
            box->addWidget(item.widget, item.stretch);
        } else if (item.layout) {
            box->addLayout(item.layout, item.stretch);
        } else {
            box->addStretch(item.stretch);
        }
    }
    return box;
}

// The control that a label's mnemonic leads to.
QWidget* FirstControl(const LayoutItem& item) {
    // A plain label takes no focus and is passed over, so the search goes on to the control after
    // it.
    if (item.widget) return item.widget->focusPolicy() == Qt::NoFocus ? nullptr : item.widget;
    for (int i = 0; item.layout && i < item.layout->count(); ++i) {
        QLayoutItem* inner = item.layout->itemAt(i);
        // Stretches and spacings are neither widget nor layout.
        if (!inner->widget() && !inner->layout()) continue;
        LayoutItem next = inner->widget() ? LayoutItem(inner->widget()) : LayoutItem(inner->layout());
        if (QWidget* control = FirstControl(next)) return control;
    }
    return nullptr;
}

}  // namespace

QHBoxLayout* Row(std::initializer_list<LayoutItem> items) {
    return Fill<QHBoxLayout>(items);
}

QVBoxLayout* Column(std::initializer_list<LayoutItem> items) {
    return Fill<QVBoxLayout>(items);
}

QFormLayout* Form(std::initializer_list<FormRow> rows) {
    auto* form = new QFormLayout;
    for (const FormRow& row : rows) {
        // Generic because addRow has separate overloads for widgets and layouts.
        auto add = [&](auto* field) {
            if (row.label.empty()) return form->addRow(field);
            auto* label = new QLabel(ToQt(row.label));
            // Without a control that takes the focus the buddy is null, and the mnemonic leads
            // nowhere.
            label->setBuddy(FirstControl(row.field));
            form->addRow(label, field);
        };
        row.field.widget ? add(row.field.widget) : add(row.field.layout);
    }
    return form;
}

QGridLayout* Grid(std::initializer_list<std::initializer_list<QWidget*>> rows) {
    auto* grid = new QGridLayout;
    int row = 0;
    for (const auto& widgets : rows) {
        int column = 0;
        for (QWidget* widget : widgets) {
            if (widget) grid->addWidget(widget, row, column);
            // Counts for null as well: in {a, null, b} b stands in column 2.
            ++column;
        }
        ++row;
    }
    return grid;
}

QGroupBox* Group(std::string_view title, QLayout* contents) {
    auto* group = new QGroupBox(ToQt(title));
    group->setLayout(contents);
    return group;
}

void KeepRoom(QWidget& widget, bool keeps) {
    // A copy, which has to be set again to take effect.
    QSizePolicy policy = widget.sizePolicy();
    policy.setRetainSizeWhenHidden(keeps);
    widget.setSizePolicy(policy);
}

}  // namespace platform
