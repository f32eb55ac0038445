// What the operator of an interface page can choose from, and what a script still has to be told: two lists of rows, as
// the data source has sent them, and the fields of a request.
#pragma once

#include <QComboBox>
#include <QLabel>
#include <QToolButton>
#include <array>
#include <map>
#include <string>

#include "apps/display/field_strip.h"
#include "platform/window/commands.h"
#include "platform/window/list_pages.h"
#include "platform/window/lists.h"
#include "platform/window/window_timer.h"

namespace display {

class InterfaceBar : public QWidget {
public:
    enum Number {
        kFirstCaption = 1087,
        kFirstFiles = 1083,
        kFirstRows = 1080,
        kFirstNames = 1077,    // only the first column; 8 more for the other list
        kFirstDetails = 1078,  // the same
    };

    explicit InterfaceBar(platform::Commands& commands);

    // What was chosen stays. Lists that the source changes by itself wait while somebody is about to click on them.
    void ShowLists(std::string interface);

    // Shows what is missing, with what the selected row says of it.
    void AskForFields(const std::vector<std::string>& fields, const std::vector<std::string>& values);
    CLxDsplyFieldCtrl& Fields() { return *m_fields; }

private:
    // One of the two lists.
    struct Side {
        QLabel* caption = nullptr;
        QComboBox* files = nullptr;
        std::map<std::string, std::string> shown = {};  // the file of each interface, when it was shown last
        platform::List<CSelection>* rows = nullptr;
        platform::ListPages* pages = nullptr;  // around the rows
        bool showsDetails = true;
        QVBoxLayout* column = nullptr;
        std::vector<std::string> titles = {};
    };

    bool IsInUse();

    QLayout* MakeSide(int side);
    QToolButton* MakeLookButton(int side, bool isDetails);
    void FillRows(int side);
    void Choose(int side);
    void FillFields();

    std::string m_interface;
    std::array<Side, 2> m_sides;
    int m_chosen = 0;
    bool m_isFilling = false;
    QPoint m_pointer;
    platform::WindowTimer m_late{[this] { ShowLists(m_interface); }};
    CLxDsplyFieldCtrl* m_fields;
};

}  // namespace display
