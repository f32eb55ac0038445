/*
 * Fills a list with the signs that services report, and holds the one that is chosen. ShowSigns
 * rebuilds the list on entry and whenever the search has news, and finds the old choice again by
 * m_service and m_name. A choice goes through ChooseSign and LoadSign, which asks the service for
 * the setup, to TakeSign, which makes the canvas and holds the sign. LetGo undoes this but keeps
 * service and name, so that Enter can take up the same sign again.
 */
#include "apps/shell/diagnostics/sign_test_page.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/signs/sign_rows.h"
#include "libs/commondlg/suite_programs.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

// addItem keeps its user data under Qt::UserRole, so the service must have that role; the sign
// lies in the next one.
enum { kServiceOfRow = Qt::UserRole, kSignOfRow };

}  // namespace

QLayout* SignTestPage::SignControls() {
    auto* signs = Make<QComboBox>(kSign);
    signs->setModel(new SignRows(signs));
    signs->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    signs->setMinimumContentsLength(20);
    // The signal comes for changes by code too, so whoever sets the row without meaning a choice
    // blocks it first.
    connect(signs, &QComboBox::currentIndexChanged, this, [this] { ChooseSign(); });
    auto* monitor = Make<QPushButton>(kMonitor, "&Monitor");
    connect(monitor, &QPushButton::clicked, this, [this] { ShowMonitor(m_monitor); });
    auto* trouble = Make<QLabel>(kTrouble);
    trouble->setWordWrap(true);
    return Column({Form({{"&Sign:", Row({{signs, 1}, monitor})}, {"Sign Type:", Make<QLabel>(kSignType)}}), trouble});
}

void SignTestPage::Enter() {
    Page::Enter();
    LetGo();
    m_isInFront = true;
    m_search.Start();
    ShowSigns();
}

bool SignTestPage::Leave() {
    // The person is asked before the base page, and the sign is let go only when both agree.
    if (!MayChangeSign() || !Page::Leave()) return false;
    m_isInFront = false;
    LetGo();
    return true;
}

// Services answer one after another.
void SignTestPage::ShowSigns() {
    // The search may report while another page is in front; going on would load the sign and hold
    // it again.
    if (!m_isInFront) return;
    auto* signs = Control<QComboBox>(kSign);
    // Clearing the list and adding the first row both change the current row, which would run
    // ChooseSign and let go of the sign.
    const QSignalBlocker quiet(signs);
    signs->clear();
    const auto add = [&](const std::string& text, const std::string& service, const std::string& sign) {
        signs->addItem(ToQt(text), ToQt(service));
        signs->setItemData(signs->count() - 1, ToQt(sign), kSignOfRow);
    };
    for (const ServiceSigns& service : m_search.Found().local) {
        const bool isHere = CLxCmnSS::MachineOf(service.service) == ".";
        if (m_signs == Signs::OfThisComputer && !isHere) continue;
        if (isHere && service.isKnown && !service.signs)
            Control<QLabel>(kTrouble)->setText(ToQt("The sign service of this computer does not answer."));
        // A service gets a row of its own with an empty sign name, by which ChooseSign tells it
        // from a sign.
        if (m_signs == Signs::OfAllServices) add(service.service, service.service, "");
        std::vector<std::string> names = service.signs.value_or(std::vector<std::string>());
        std::ranges::sort(names, [](const auto& a, const auto& b) { return CompareNoCase(a, b) < 0; });
        // The indent is only in the text; the bare name goes into the row's data, where RowOfSign
        // compares it.
        for (const std::string& name : names)
            add(m_signs == Signs::OfAllServices ? "    " + name : name, service.service, name);
    }
    signs->setCurrentIndex(RowOfSign());
    // The signal is blocked, so loading is started here. A sign already held, or a question still
    // open, keeps further news from asking again.
    if (!m_held && signs->currentIndex() >= 0 && !AwaitsService(this, m_service)) LoadSign();
}

// Gives -1 without a name, so that the row of a service, whose sign is empty too, is not taken for
// the choice.
int SignTestPage::RowOfSign() const {
    const auto* signs = Control<QComboBox>(kSign);
    for (int row = 0; row < signs->count(); ++row)
        if (!m_name.empty() && FromQt(signs->itemData(row, kServiceOfRow).toString()) == m_service &&
            EqualNoCase(FromQt(signs->itemData(row, kSignOfRow).toString()), m_name))
            return row;
    return -1;
}

void SignTestPage::ChooseSign() {
    auto* signs = Control<QComboBox>(kSign);
    if (!MayChangeSign()) {
        const QSignalBlocker quiet(signs);
        signs->setCurrentIndex(RowOfSign());
        return;
    }
    // This comes before the new names are stored: SignChanged then finds no sign held, while
    // SignName() still gives the former one.
    LetGo();
    m_service = FromQt(signs->currentData(kServiceOfRow).toString());
    m_name = FromQt(signs->currentData(kSignOfRow).toString());
    if (m_name.empty())
        Control<QLabel>(kSignType)->setText(ToQt("Service:   " + m_service));
    else
        LoadSign();
}

void SignTestPage::LoadSign() {
    m_choice.Change();
    AskService(
        m_choice, m_service,
        [name = m_name](CLxCmnSS& service, SignSetup& setup) { return service.GetSignConfig(name, setup); },
        [this](const SignSetup& setup) { TakeSign(setup); },
        [this](const std::string&) {
            // Without a name RowOfSign finds nothing, so the next news of the search does not load
            // the missing sign again.
            m_name.clear();
            {
                const QSignalBlocker quiet(Control<QComboBox>(kSign));
                Control<QComboBox>(kSign)->setCurrentIndex(-1);  // so that it can be chosen again
            }
            Ask({"The sign could not be found!", "Error loading sign", PromptIcon::Warning});
        });
}

void SignTestPage::TakeSign(const SignSetup& setup) {
    m_setup = setup;
    CLxRegistry::SetSignControlCurrent(IsOfThisComputer() ? "." : m_service, m_name);
    Control<QLabel>(kSignType)->setText(ToQt(SizeAndKind(setup)));
    m_canvas = SignCanvas(static_cast<uint32_t>(setup.rows), static_cast<uint32_t>(setup.columns), setup.color);
    m_held.emplace(m_service, m_name, [this, post = Post(m_choice)](const HeldSign::News& news) {
        post([this, news] {
            Control<QLabel>(kTrouble)->setText(ToQt(news.Trouble()));
            SignTold(news);
        });
    });
    // The sign is made dark before SignChanged, which promises derived pages a dark one.
    m_held->Blank();
    SignChanged();
}

void SignTestPage::LetGo() {
    m_choice.Change();
    m_held.reset();
    m_canvas = {};
    m_setup = {};
    for (const int label : {kSignType, kTrouble}) Control<QLabel>(label)->clear();
    SignChanged();
}

}  // namespace shell
