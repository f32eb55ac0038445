/*
 * Shows one of several pages at a time, in one of two ways fixed by the constructor: a tab widget,
 * or a titled group around a stack that radio buttons switch. Whether m_tabs is set tells the
 * other methods which way applies. With radio buttons, pages are added first and tied to their
 * buttons by SetPageRadio afterwards.
 */
#include "libs/commondlg/tabbed_dialog.h"

#include <QRadioButton>

#include "platform/window/qt_text.h"

using platform::ToQt;

CLxCmnDlgTabbed::CLxCmnDlgTabbed(int number, std::string_view title, QWidget* parent, Choice choice)
    : CLxCmnDlgDllBase(number, title, parent) {
    if (choice == Choice::Tabs) {
        m_tabs = new QTabWidget(this);
        return;
    }
    m_pages = new QStackedWidget;
    // The empty page is number 0 of the stack and shows until a button is chosen. It shifts the
    // others by one: page 0 is at place 1 of the stack, but its caption is at 0 of m_captions.
    m_pages->addWidget(new QWidget);
    m_group = platform::Group("", platform::Column({m_pages}));
    m_group->setParent(this);
}

QWidget* CLxCmnDlgTabbed::PageArea() const {
    return m_tabs ? static_cast<QWidget*>(m_tabs) : m_group;
}

int CLxCmnDlgTabbed::AddPage(std::string_view caption, QLayout* controls) {
    auto* page = new QWidget;
    page->setLayout(controls);
    if (m_tabs) return m_tabs->addTab(page, ToQt(caption));
    m_captions.push_back(ToQt(caption));
    return m_pages->addWidget(page) - 1;
}

bool CLxCmnDlgTabbed::SetPageRadio(int page, int radioButton) {
    // The empty page is not counted: with two pages added the stack holds three, and only 0 and 1
    // pass. With tabs m_pages is null and the answer is false.
    if (!m_pages || page < 0 || page >= m_pages->count() - 1) return false;
    connect(Control<QRadioButton>(radioButton), &QRadioButton::toggled, this, [this, page](bool isChosen) {
        // The button that loses the choice is toggled as well and must not bring its page back.
        if (!isChosen) return;
        m_pages->setCurrentIndex(page + 1);
        m_group->setTitle(m_captions[static_cast<size_t>(page)]);
    });
    return true;
}
