// The base of every dialog. A dialog names itself, lays out its contents and binds its values; see README.md.
#pragma once

#include <QDialog>
#include <QDialogButtonBox>
#include <QToolButton>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "platform/window/data_exchange.h"
#include "platform/window/help.h"
#include "platform/window/layout.h"
#include "platform/window/placement.h"

namespace platform {

struct DialogButton {
    int number;
    std::string_view text;
};

inline constexpr DialogButton kOk{1, "OK"};
inline constexpr DialogButton kCancel{2, "Cancel"};
inline constexpr DialogButton kClose{2, "Close"};
inline constexpr DialogButton kHelp{9, "&Help"};

// Lets the person click what is to be explained, since title bars may have no such button. Dialogs with SetContents
// have it; others put it among their buttons.
QToolButton* MakeQuestionMark();

class Dialog : public QDialog, public DataExchange {
public:
    Dialog(int number, std::string_view title, QWidget* parent = nullptr);
    ~Dialog() override;

    int Number() const { return m_number; }

    // Help for the dialog as a whole.
    void DefaultWinHelp();

    int exec() override;

    // Reads the data and closes the dialog; it stays open when something in it doesn't do.
    void accept() override;

    void setVisible(bool visible) override;

    // Contents with the buttons below them. OK accepts, Cancel rejects, Help opens the help, others do what OnClick
    // says. Enter presses the first one.
    void SetContents(QLayout* contents, std::initializer_list<DialogButton> buttons = {kOk, kCancel});

    // Reopens where the user left it, and as large where size helps. Its place is stored under its title, or under a
    // name of its own when another dialog has that title, too.
    void RememberPlace(Restore what = Restore::Place) { m_remembers = what; }
    void RememberPlaceAs(std::string_view name) { m_place = name; }

    // A click of the right button on a control shows its help.
    void EnableRightClickHelp(bool enable) { m_rightClickHelp = enable; }

    QPushButton* AddButton(const DialogButton& button);  // to the row of buttons

    // Dialogs that programs share have a page of their own in the help.
    void SetHelpPage(const QString& page) { m_helpPage = page; }
    HelpTopic GetHelpTopic() const { return {m_helpPage, HelpNumber()}; }

protected:
    virtual int HelpNumber() const { return m_number; }

    void showEvent(QShowEvent* event) override;  // shows the data
    void hideEvent(QHideEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    void KeepPlace();

    int m_number;
    std::string m_place;
    QDialogButtonBox* m_buttons = nullptr;
    QString m_helpPage;
    bool m_rightClickHelp = false;
    std::optional<Restore> m_remembers;
};

}  // namespace platform
