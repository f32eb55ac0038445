#include "platform/window/property_sheet.h"

#include <QPushButton>
#include <QShowEvent>
#include <QSignalBlocker>

namespace platform {

void Page::SetContents(QLayout* contents) {
    delete layout();
    setLayout(contents);
}

void Page::SetModified() {
    Sheet().SetModified(true);
}

PropertySheet& Page::Sheet() const {
    return dynamic_cast<PropertySheet&>(*window());
}

PropertySheet::PropertySheet(int number, std::string_view title, QWidget* parent,
                             std::initializer_list<DialogButton> buttons)
    : Dialog(number, title, parent), m_tabs(new QTabWidget) {
    SetContents(Column({m_tabs}), buttons);
    if (FindControl(*this, kApply.number)) {
        SetModified(false);
        OnClick(kApply.number, [this] { ApplyPages(); });
    }
    connect(m_tabs, &QTabWidget::currentChanged, this, [this](int index) {
        if (m_active < 0 || index == m_active) return;
        const QSignalBlocker quiet(m_tabs);
        m_tabs->setCurrentIndex(m_active);  // until the page in front agrees
        SetActive(index);
    });
}

int PropertySheet::AddPage(std::string_view title, MakePage make) {
    m_makers.push_back(std::move(make));
    auto* place = new QWidget;
    auto* layout = new QVBoxLayout(place);
    layout->setContentsMargins({});
    return m_tabs->addTab(place, ToQt(title));
}

void PropertySheet::RemovePage(int index) {
    const QSignalBlocker quiet(m_tabs);
    QWidget* place = m_tabs->widget(index);
    m_tabs->removeTab(index);
    delete place;
    m_makers.erase(m_makers.begin() + index);
    if (m_active < 0 || index > m_active) return;
    const bool wasActive = index == std::exchange(m_active, m_active - 1);
    if (wasActive && PageCount() > 0) Show(std::max(m_active, 0));
}

Page* PropertySheet::PageAt(int index) const {
    const QWidget* place = m_tabs->widget(index);
    return place && place->layout()->count() ? static_cast<Page*>(place->layout()->itemAt(0)->widget()) : nullptr;
}

std::vector<Page*> PropertySheet::MadePages() const {
    std::vector<Page*> pages;
    for (int i = 0; i < PageCount(); ++i) {
        if (Page* page = PageAt(i)) pages.push_back(page);
    }
    return pages;
}

bool PropertySheet::SetActive(int index) {
    if (m_active < 0) {  // not shown yet
        m_tabs->setCurrentIndex(index);
        return true;
    }
    if (index != m_active) {
        if (Page* page = ActivePage(); page && !page->Leave()) return false;
        Show(index);
    }
    return true;
}

void PropertySheet::Show(int index) {
    const QSignalBlocker quiet(m_tabs);
    m_active = index;
    if (!PageAt(index)) m_tabs->widget(index)->layout()->addWidget(m_makers[static_cast<size_t>(index)]());
    PageAt(index)->Enter();
    m_tabs->setCurrentIndex(index);
}

void PropertySheet::showEvent(QShowEvent* event) {
    if (!event->spontaneous() && PageCount() > 0) Show(m_tabs->currentIndex());
    Dialog::showEvent(event);
}

void PropertySheet::SetModified(bool modified) {
    if (auto* apply = FindControl(*this, kApply.number)) apply->setEnabled(modified);
}

bool PropertySheet::ApplyPages() {
    if (Page* page = ActivePage(); page && !page->Leave()) return false;
    for (Page* page : MadePages()) page->Accept();
    SetModified(false);
    return true;
}

void PropertySheet::accept() {
    if (ApplyPages()) Dialog::accept();
}

void PropertySheet::reject() {
    for (Page* page : MadePages()) page->Cancel();
    Dialog::reject();
}

int PropertySheet::HelpNumber() const {
    const Page* page = ActivePage();
    return page ? page->Number() : Dialog::HelpNumber();
}

}  // namespace platform
