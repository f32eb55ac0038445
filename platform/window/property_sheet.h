// Dialogs of several pages. A page is made when it is first shown, and only pages that were made hear of OK.
#pragma once

#include <QTabWidget>
#include <functional>
#include <string_view>
#include <vector>

#include "platform/window/dialog.h"

namespace platform {

class PropertySheet;

// Lays out its contents and binds its values as a dialog does.
class Page : public QWidget, public DataExchange {
public:
    explicit Page(int number) : DataExchange(static_cast<QWidget&>(*this)), m_number(number) {}

    int Number() const { return m_number; }

    virtual void Enter() { ShowData(); }         // each time it comes to the front
    virtual bool Leave() { return SaveData(); }  // before it goes to the back and before OK; false keeps it in front
    virtual void Accept() {}                     // OK or Apply, after Leave of the page in front
    virtual void Cancel() {}

protected:
    void SetContents(QLayout* contents);
    void SetModified();  // lets Apply be pressed

    PropertySheet& Sheet() const;  // once it is on one

private:
    int m_number;
};

inline constexpr DialogButton kApply{0x3021, "&Apply"};

class PropertySheet : public Dialog {
public:
    PropertySheet(int number, std::string_view title, QWidget* parent = nullptr,
                  std::initializer_list<DialogButton> buttons = {kOk, kCancel});

    using MakePage = std::function<Page*()>;

    // The first page added is in front unless SetActive names another before the sheet is shown.
    int AddPage(std::string_view title, MakePage make);  // gives its index
    void RemovePage(int index);
    int PageCount() const { return m_tabs->count(); }
    void EnablePage(int index, bool enable) { m_tabs->setTabEnabled(index, enable); }

    Page* PageAt(int index) const;  // null until it was made
    Page* ActivePage() const { return PageAt(ActiveIndex()); }
    int ActiveIndex() const { return m_active; }
    bool SetActive(int index);  // false when the page in front refuses to be left

    void SetModified(bool modified);

    void accept() override;
    void reject() override;

protected:
    int HelpNumber() const override;  // the active page's
    void showEvent(QShowEvent* event) override;

    bool ApplyPages();     // false when the page in front refuses
    void Show(int index);  // without asking the page in front

    QTabWidget* m_tabs;

private:
    std::vector<Page*> MadePages() const;

    std::vector<MakePage> m_makers;
    int m_active = -1;
};

}  // namespace platform
