// Shows the fields of a page, or of a dialog, and lets a person fill them in.
#pragma once

#include <QWidget>
#include <functional>
#include <vector>

#include "libs/cmdpages/wizard_page.h"
#include "platform/window/data_exchange.h"

class FieldForm : public QWidget, public platform::DataExchange {
public:
    struct Events {
        std::function<void()> hasOtherFields = {};   // the page has; they need a new form
        std::function<void()> isOpened = {};         // the button was pressed that opens a dialog
        std::function<void()> isDoubleClicked = {};  // an option was
    };

    FieldForm(CLxCmnPPCmdWizard& page, Events events);

    // Takes what was entered. When something is wrong with it a message says so, and the person can mend it.
    bool Save(const std::function<CLxCmnPPCmdWizard::Fault()>& check);

    // Controls by the place of their field. Each option of Buttons has one.
    static int NumberOf(size_t field) { return 1001 + static_cast<int>(field); }
    static int NumberOf(size_t field, size_t option) { return NumberOf(field) * 100 + static_cast<int>(option); }

protected:
    void DataChanged() override;

private:
    struct Shown {
        QWidget* label = nullptr;
        QWidget* control = nullptr;  // null when the field is hidden
    };

    QLayout* MakeRows();
    QWidget* MakeControl(size_t place);
    QWidget* MakeNumber(const Field& field, int number);
    QWidget* MakeLevel(const Field& field, int number);
    QWidget* MakeButtons(const Field& field, size_t place);
    void BindField(size_t place);

    void Take(size_t place);  // what the control holds just now, right or not
    void Refresh();           // what depends on it

    CLxCmnPPCmdWizard& m_page;
    const Events m_events;
    std::vector<Shown> m_shown;
};
