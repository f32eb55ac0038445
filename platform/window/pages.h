// Pages behind tabs: those of a property sheet, or of a page that has pages of its own. A page is made when it is first
// shown, and only pages that were made hear of OK.
//
// A page saves its values when it is left, so that others can go by them. Cancel gives back what they were.
#pragma once

#include <QTabWidget>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/window/data_exchange.h"
#include "platform/window/layout.h"

namespace platform {

// Ctrl+Tab leads to the next page, with Shift to the one before. Tabs know these keys, too, but only while they have
// the focus, and a combo box would take them for text.
void TurnPagesWithKeys(QWidget& window, const std::function<void(int step)>& turn);

// Lays out its contents and binds its values as a dialog does.
class Page : public QWidget, public DataExchange {
public:
    explicit Page(int number) : DataExchange(static_cast<QWidget&>(*this)), m_number(number) {}

    int Number() const { return m_number; }
    void SetContents(QLayout* contents);

    virtual void Enter() { ShowData(); }         // each time it comes to the front
    virtual bool Leave() { return SaveData(); }  // before it goes to the back and before OK; false keeps it in front
    virtual void Accept() {}                     // OK or Apply, after Leave of the page in front
    virtual void Cancel() {}                     // after the values are what they were

protected:
    void SetModified();  // lets Apply be pressed, as every change in a control with a value does by itself

    void DataChanged() override;

private:
    friend class Pages;

    bool IsEntering() const;  // it, or a page around it

    int m_number;
    bool m_isEntering = false;
};

class Pages {
public:
    using MakePage = std::function<Page*()>;

    virtual ~Pages() = default;

    // The first page is in front unless SetActive names another before they are shown.
    int AddPage(std::string_view title, MakePage make) { return InsertPage(PageCount(), title, std::move(make)); }
    int InsertPage(int index, std::string_view title, MakePage make);  // gives the index
    // What the page has saved since the last Apply becomes what it was.
    void RemovePage(int index);
    int PageCount() const { return m_tabs->count(); }
    // The next page that can be shown takes the place of a page in front; false when there is none.
    bool EnablePage(int index, bool enable);

    Page* PageAt(int index) const;  // null until it was made
    Page* ActivePage() const { return PageAt(ActiveIndex()); }
    int ActiveIndex() const { return m_active; }
    bool SetActive(int index);  // false when the page in front refuses to be left

protected:
    Pages();

    QTabWidget* Tabs() const { return m_tabs; }
    void HideTabs();  // something else leads from page to page

    void KeepAllValues();  // for Cancel
    void ShowPages();
    void Show(int index);  // without asking the page in front
    bool LeavePages();
    void AcceptPages();
    void CancelPages();

    virtual void TabChosen(int index) { SetActive(index); }
    virtual void PageShown() {}

private:
    std::vector<Page*> MadePages() const;  // in the order of the tabs
    static void TakeBack(Page* page);      // what it has saved

    QTabWidget* m_tabs;
    std::vector<MakePage> m_makers;
    std::vector<Page*> m_kept;  // in the order in which they were made
    int m_active = -1;
};

// A page with pages of its own: Tabs() stands among its contents. They are left, accepted and cancelled before it.
class TabbedPage : public Page, public Pages {
public:
    using Page::Page;
};

}  // namespace platform
