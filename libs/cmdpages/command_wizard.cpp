#include "libs/cmdpages/command_wizard.h"

#include <QLabel>
#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/cmdpages/field_form.h"
#include "libs/cmdpages/page_dialogs.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace {

constexpr int kPatience = 3000;  // milliseconds for a service whose signs are known anyway

// A page of the draft under its title. Its fields are laid out anew each time it is shown.
class PageWindow : public platform::Page {
public:
    PageWindow(CommandDraft& draft, int place, CLxCmnPSCmdWizard& wizard)
        : Page(wizard.Number()), m_draft(draft), m_place(place), m_wizard(wizard) {
        auto* title = new QLabel(platform::ToQt(draft.PageAt(place).m_strTitle));
        QFont font = title->font();
        font.setBold(true);
        font.setPointSizeF(font.pointSizeF() * 1.2);
        title->setFont(font);
        m_column = platform::Column({title});
        m_column->addSpacing(fontMetrics().height() / 2);
        SetContents(m_column);
    }

    void Enter() override {
        const bool isReady = !m_draft.NeedsSetup(m_place);
        if (isReady) m_draft.Enter(m_place);
        LayOut();
        m_form->setEnabled(isReady);
    }

    bool Leave() override {
        return m_form->Save([this] { return m_draft.Check(m_place); });
    }

private:
    CLxCmnPPCmdWizard& Fields() const { return m_draft.PageAt(m_place); }

    void LayOut() {
        if (m_form) {
            m_form->setParent(nullptr);
            m_form->deleteLater();  // it may be telling of a change right now
        }
        m_form = new FieldForm(Fields(), {
                                             .hasOtherFields = [this] { LayOutAgain(); },
                                             .isOpened = [this] { Open(); },
                                             .isDoubleClicked = [this] { m_wizard.accept(); },
                                         });
        m_column->addWidget(m_form, 1);
        m_form->show();  // at once, so that it can take the focus
    }

    void LayOutAgain() {
        const int focused = focusWidget() ? platform::NumberOf(*focusWidget()) : 0;
        LayOut();
        if (QWidget* control = platform::FindControl(*m_form, focused)) control->setFocus();
    }

    void Open() {
        OpenDialogOf(Fields(), m_draft, this);
        m_form->ShowData();
    }

    CommandDraft& m_draft;
    const int m_place;
    CLxCmnPSCmdWizard& m_wizard;
    QVBoxLayout* m_column;
    FieldForm* m_form = nullptr;
};

// What this computer knows of its own signs while their service is away.
std::optional<SignSetup> ConfiguredSetup(const std::string& service, const std::string& sign) {
    SignSettings stored;
    if (!platform::EqualNoCase(service, "Local") || !CLxRegistry::GetSignConfig(sign, stored)) return {};
    SignSetup setup;
    setup.rows = static_cast<int32_t>(stored.rows);
    setup.columns = static_cast<int32_t>(stored.columns);
    setup.color = stored.color;
    setup.pixelTech = stored.pixelTech;
    return setup;
}

}  // namespace

CLxCmnPSCmdWizard::CLxCmnPSCmdWizard(int number, std::string_view title, CommandDraft draft, QWidget* parent)
    : WizardSheet(number, title, parent), m_draft(std::move(draft)) {
    SetHelpPage(kSharedDialogs);
    AddPageOf(0);
    resize(480, 440);
}

void CLxCmnPSCmdWizard::AddPageOf(int place) {
    AddPage(m_draft.PageAt(place).m_strTitle, [=, this] { return new PageWindow(m_draft, place, *this); });
}

void CLxCmnPSCmdWizard::accept() {
    if (m_draft.NeedsSetup(ActiveIndex())) {
        m_goesOn = true;
    } else {
        WizardSheet::accept();
    }
}

void CLxCmnPSCmdWizard::Advance(int from) {
    while (from == 0 && PageCount() > 1) RemovePage(PageCount() - 1);
    m_draft.Leave(from);
    while (PageCount() < m_draft.PageCount()) AddPageOf(PageCount());
    if (m_draft.NeedsSetup(from + 1)) AskForSetup();
}

void CLxCmnPSCmdWizard::PageShown() {
    m_goesOn = false;
    WizardSheet::PageShown();
}

void CLxCmnPSCmdWizard::AskForSetup() {
    const std::string service = m_draft.m_strService, sign = m_draft.m_strSign;
    const auto configured = ConfiguredSetup(service, sign);
    const auto hear = [=, this](const std::optional<SignSetup>& setup) {
        if (service != m_draft.m_strService || sign != m_draft.m_strSign) return;  // another one was chosen meanwhile
        const bool isAwaited = m_draft.NeedsSetup(ActiveIndex());
        const bool goesOn = m_goesOn;
        m_draft.SetSetup(setup);
        if (isAwaited) Show(ActiveIndex());
        if (isAwaited && goesOn) accept();
    };
    AskService(
        this, service, [sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); }, hear,
        [=](const std::string&) { hear(configured); }, configured ? kPatience : 0);
}
