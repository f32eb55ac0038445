/*
 * Makes pages on demand and leads from one to the next. The page in front must agree through
 * Leave() before SetActive() moves on; Show() then makes the new page if needed, keeps its values
 * for Cancel, fills it through Enter() and turns the tab. m_active holds the page in front, or -1
 * while none is; until the pages are shown, the tab widget remembers the choice. Pages within
 * pages take the same calls, passed down from the page around them.
 */
#include "platform/window/pages.h"

#include <QShortcut>
#include <QSignalBlocker>
#include <QTabBar>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/window/controls.h"
#include "platform/window/property_sheet.h"

namespace platform {
namespace {

Pages* PagesOf(Page* page) {
    return dynamic_cast<Pages*>(page);
}

}  // namespace

void TurnPagesWithKeys(QWidget& window, const std::function<void(int step)>& turn) {
    new QShortcut(Qt::CTRL | Qt::Key_Tab, &window, [=] { turn(1); });
    new QShortcut(Qt::CTRL | Qt::SHIFT | Qt::Key_Tab, &window, [=] { turn(-1); });
}

void Page::SetContents(QLayout* contents) {
    // setLayout() does nothing while the widget still has a layout.
    delete layout();
    setLayout(contents);
}

void Page::SetModified() {
    if (auto* sheet = dynamic_cast<PropertySheet*>(window())) sheet->SetModified(true);
}

void Page::DataChanged() {
    if (!IsEntering()) SetModified();
}

bool Page::IsEntering() const {
    for (const QWidget* outer = this; outer; outer = outer->parentWidget()) {
        const auto* page = dynamic_cast<const Page*>(outer);
        if (page && page->m_isEntering) return true;
    }
    return false;
}

Pages::Pages() : m_tabs(new QTabWidget) {
    QObject::connect(m_tabs, &QTabWidget::currentChanged, m_tabs, [this](int index) {
        if (m_active < 0 || index == m_active) return;
        const QSignalBlocker quiet(m_tabs);
        m_tabs->setCurrentIndex(m_active);  // until the page in front agrees
        TabChosen(index);
    });
}

// The Tab key would go to them all the same, and stay there.
void Pages::HideTabs() {
    m_tabs->tabBar()->hide();
    m_tabs->setFocusPolicy(Qt::NoFocus);
}

int Pages::InsertPage(int index, std::string_view title, MakePage make) {
    const QSignalBlocker quiet(m_tabs);
    m_makers.insert(m_makers.begin() + index, std::move(make));
    auto* place = new QWidget;
    auto* layout = new QVBoxLayout(place);
    layout->setContentsMargins({});
    m_tabs->insertTab(index, place, ToQt(title));
    if (m_active >= index) ++m_active;
    if (m_active < 0 && m_tabs->isVisible()) Show(index);
    return index;
}

void Pages::RemovePage(int index) {
    const QSignalBlocker quiet(m_tabs);
    if (Page* page = PageAt(index)) {
        TakeBack(page);
        std::erase(m_kept, page);
    }
    QWidget* place = m_tabs->widget(index);
    m_tabs->removeTab(index);
    delete place;
    m_makers.erase(m_makers.begin() + index);
    if (m_active < 0 || index > m_active) return;
    // Removing page 1 while 3 is in front leaves 2 as its number. Removing the one in front shows
    // the page before it, or for page 0 the one that moves up.
    const bool wasActive = index == std::exchange(m_active, m_active - 1);
    if (wasActive && PageCount() > 0) Show(std::max(m_active, 0));
}

void Pages::TakeBack(Page* page) {
    if (Pages* inner = PagesOf(page)) std::for_each(inner->m_kept.rbegin(), inner->m_kept.rend(), TakeBack);
    if (page->HasSaved()) page->RestoreValues();
}

bool Pages::EnablePage(int index, bool enable) {
    if (!enable && index == m_active) {
        int next = index;
        do {
            // With page 2 of three in front, 0 and then 1 are tried; back at 2 there is none to go
            // to. The move comes before the disabling, or Qt would turn the tab without asking the
            // page.
            next = (next + 1) % PageCount();
        } while (next != index && !m_tabs->isTabEnabled(next));
        if (next == index || !SetActive(next)) return false;
    }
    m_tabs->setTabEnabled(index, enable);
    return true;
}

Page* Pages::PageAt(int index) const {
    const QWidget* place = m_tabs->widget(index);
    // An empty layout means that the page was not made yet; an index of -1 has no place at all.
    return place && place->layout()->count() ? static_cast<Page*>(place->layout()->itemAt(0)->widget()) : nullptr;
}

std::vector<Page*> Pages::MadePages() const {
    std::vector<Page*> pages;
    for (int i = 0; i < PageCount(); ++i) {
        if (Page* page = PageAt(i)) pages.push_back(page);
    }
    return pages;
}

bool Pages::SetActive(int index) {
    if (m_active < 0) {  // not shown yet
        m_tabs->setCurrentIndex(index);
    } else if (index != m_active) {
        if (!LeavePages()) return false;
        Show(index);
    }
    return true;
}

void Pages::ShowPages() {
    if (PageCount() > 0) Show(m_tabs->currentIndex());
}

void Pages::Show(int index) {
    const QSignalBlocker quiet(m_tabs);
    m_active = index;
    Page* page = PageAt(index);
    if (!page) {
        page = m_makers[static_cast<size_t>(index)]();
        page->KeepValues();
        m_kept.push_back(page);
        m_tabs->widget(index)->layout()->addWidget(page);
        LeadTabKeyThrough(*page, *m_tabs->tabBar());
    }
    // Filling the controls is not a change by the user: DataChanged() passes it over while this is
    // set, also for pages within this one.
    page->m_isEntering = true;
    page->Enter();
    if (Pages* inner = PagesOf(page)) inner->ShowPages();
    page->m_isEntering = false;
    m_tabs->setCurrentIndex(index);
    PageShown();
    // An inner page leaves the focus to the page around it, which is still entering.
    if (!page->IsEntering() && !m_tabs->tabBar()->hasFocus()) FocusFirstControl(*page);
}

bool Pages::LeavePages() {
    Page* page = ActivePage();
    if (!page) return true;
    Pages* inner = PagesOf(page);
    return (!inner || inner->LeavePages()) && page->Leave();
}

void Pages::AcceptPages() {
    for (Page* page : MadePages()) {
        if (Pages* inner = PagesOf(page)) inner->AcceptPages();
        page->Accept();
    }
    KeepAllValues();
}

void Pages::CancelPages() {
    // Backwards, as pages may share a value: the first page keeps 1 and saves 2, a later one keeps
    // 2 and saves 3. Undoing the later one first ends at 1.
    std::for_each(m_kept.rbegin(), m_kept.rend(), [](Page* page) {
        if (Pages* inner = PagesOf(page)) inner->CancelPages();
        page->RestoreValues();
    });
    for (Page* page : MadePages()) page->Cancel();
}

void Pages::KeepAllValues() {
    for (Page* page : m_kept) {
        page->KeepValues();
        if (Pages* inner = PagesOf(page)) inner->KeepAllValues();
    }
}

}  // namespace platform
