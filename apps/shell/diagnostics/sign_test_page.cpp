#include "apps/shell/diagnostics/sign_test_page.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/commondlg/suite_programs.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"

namespace shell {

using namespace platform;

namespace {

constexpr char kThisComputer[] = ".";

}  // namespace

SignTestPage::SignTestPage(int number) : Page(number) {}

QLayout* SignTestPage::SignControls() {
    auto* signs = Make<QComboBox>(kSign);
    signs->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    signs->setMinimumContentsLength(20);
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
    if (ConfiguredServices().empty()) return;
    AskService(
        m_choice, kThisComputer,
        [](CLxCmnSS& service, std::vector<std::string>& names) { return service.GetSignList(names); },
        [this](const std::vector<std::string>& names) { ShowSigns(names); },
        [this](const std::string& failure) { Control<QLabel>(kTrouble)->setText(ToQt(failure)); });
}

bool SignTestPage::Leave() {
    if (!MayChangeSign() || !Page::Leave()) return false;
    LetGo();
    return true;
}

void SignTestPage::ShowSigns(const std::vector<std::string>& names) {
    auto* signs = Control<QComboBox>(kSign);
    const QSignalBlocker quiet(signs);
    signs->clear();
    for (const std::string& name : names) signs->addItem(ToQt(name));
    signs->model()->sort(0);
    signs->setCurrentIndex(m_name.empty() ? -1 : signs->findText(ToQt(m_name), Qt::MatchFixedString));
    if (signs->currentIndex() >= 0) LoadSign(m_name);
}

void SignTestPage::ChooseSign() {
    auto* signs = Control<QComboBox>(kSign);
    if (MayChangeSign()) return LoadSign(FromQt(signs->currentText()));
    const QSignalBlocker quiet(signs);
    signs->setCurrentIndex(signs->findText(ToQt(m_name), Qt::MatchFixedString));
}

void SignTestPage::LoadSign(const std::string& name) {
    LetGo();
    m_name = name;
    AskService(
        m_choice, kThisComputer,
        [name](CLxCmnSS& service, SignSetup& setup) { return service.GetSignConfig(name, setup); },
        [this](const SignSetup& setup) { TakeSign(setup); },
        [this](const std::string&) {
            m_name.clear();
            Ask({"The sign could not be found!", "Error loading sign", PromptIcon::Warning});
        });
}

void SignTestPage::TakeSign(const SignSetup& setup) {
    m_setup = setup;
    CLxRegistry::SetSignControlCurrent(kThisComputer, m_name);
    Control<QLabel>(kSignType)->setText(ToQt(SizeAndKind(setup)));
    m_canvas = SignCanvas(static_cast<uint32_t>(setup.rows), static_cast<uint32_t>(setup.columns), setup.color);
    m_held.emplace(kThisComputer, m_name, [this, post = Post(m_choice)](const HeldSign::News& news) {
        post([this, trouble = news.Trouble()] { Control<QLabel>(kTrouble)->setText(ToQt(trouble)); });
    });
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
