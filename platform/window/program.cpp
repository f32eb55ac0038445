#include "platform/window/program.h"

#include <QLabel>
#include <QPainter>
#include <QProxyStyle>
#include <QSocketNotifier>
#include <QStyleOptionHeader>
#include <QTreeView>
#include <clocale>
#include <cstdio>
#include <cstdlib>

#include "platform/base/root.h"
#include "platform/files/path.h"
#include "platform/link/calls.h"
#include "platform/store/settings.h"
#include "platform/time/blocking.h"
#include "platform/time/work.h"
#include "platform/window/help.h"
#include "platform/window/input_rules.h"
#include "platform/window/loop.h"
#include "platform/window/program_icon.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

std::string g_name = "Orvid";
std::string g_title = "Orvid";

constexpr int kLastCalls = 30;          // milliseconds after the last window has closed, for services to answer
constexpr int kLongestFarewell = 5000;  // for work on files

bool g_hasWindows = false;
bool g_isSessionOver = false;

// When a session is over, Qt closes all windows.
class SessionWatch : public QObject {
public:
    SessionWatch() : QObject(qApp) {
        connect(qApp, &QGuiApplication::commitDataRequest, this, [this] { m_wasAsked = true; });
        qApp->installEventFilter(this);
    }

private:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (object == qApp && event->type() == QEvent::Quit) g_isSessionOver = m_wasAsked;
        return false;
    }

    bool m_wasAsked = false;  // whether it may end
};

// When its display is gone, as with the session of somebody far away, Qt ends the process from within, and no window
// closes. Signs are let go all the same.
void EndWithoutWindows() {
    if (!g_hasWindows) return;
    EndWork();
    const EndOfCalls end;
    JoinWork(After(kLongestFarewell));
    std::fflush(nullptr);
    std::_Exit(EXIT_FAILURE);
}

// The desktop's own, with the cells of lists and trees less tight, and pressed buttons that can be told.
class Style : public QProxyStyle {
    static constexpr int kAside = 4;

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize room = QProxyStyle::sizeFromContents(type, option, size, widget);
        if (type == CT_HeaderSection) return room + QSize(2 * kAside, 4);
        if (type == CT_PushButton) return room.expandedTo({size.width() + 6 * kAside, 0});  // for long captions
        return type == CT_ItemViewItem ? room + QSize(0, 4) : room;
    }

    // Signs and files are shown by the names that they have: "<Bar>" and "Tom & Jerry" are no markup, in tips neither.
    using QProxyStyle::polish;
    void polish(QWidget* widget) override {
        if (auto* label = qobject_cast<QLabel*>(widget)) label->setTextFormat(Qt::PlainText);
        QProxyStyle::polish(widget);
    }

    // Dialogs have them without, and message boxes are to look alike.
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override {
        return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0 : QProxyStyle::styleHint(hint, option, widget, data);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* title = qstyleoption_cast<const QStyleOptionHeader*>(option);
        if (element != CE_HeaderLabel || !title) return QProxyStyle::drawControl(element, option, painter, widget);
        QStyleOptionHeader moved = *title;
        moved.rect.adjust(kAside, 0, -kAside, 0);
        QProxyStyle::drawControl(element, &moved, painter, widget);
    }

    // On dark desktops one that is pressed looks like any other.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        const bool isButton = element == PE_PanelButtonCommand || element == PE_PanelButtonTool;
        QColor veil = option->palette.color(QPalette::ButtonText);
        if (!isButton || !(option->state & (State_Sunken | State_On)) || veil.lightness() < 128) return;
        veil.setAlpha(60);
        painter->fillRect(option->rect.adjusted(1, 1, -1, -1), veil);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        const int size = QProxyStyle::pixelMetric(metric, option, widget);
        return metric == PM_FocusFrameHMargin && qobject_cast<const QTreeView*>(widget) ? size + kAside : size;
    }
};

}  // namespace

Program::Program(int& argc, char** argv, std::string_view name, std::string_view title) : m_application(argc, argv) {
    g_name = name;
    g_title = title;
    std::setlocale(LC_NUMERIC, "C");  // numbers in files and texts have a point, whatever the desktop's language
    QApplication::setStyle(new Style);
    QApplication::setWindowIcon(ProgramIcon());
    TakeHelpKeys();
    TakeInputRules();
    new SessionWatch;
    JoinLoopToClock();
    SetPromptHook(ShowMessageBox);
    EndAtSignals();
    { const EndOfCalls none; }  // what calls stand on is there until the next function has run
    std::atexit(EndWithoutWindows);
    g_hasWindows = true;
    if (const std::string refusal = RootRefusal(); !refusal.empty()) {
        Ask({refusal, {}, PromptIcon::Error});
        std::_Exit(EXIT_FAILURE);
    }
    for (const Hive hive : {Hive::Machine, Hive::User})  // or the computer would look like an empty one
        if (const std::string refusal = SettingsRefusal(hive); !refusal.empty()) Ask({refusal, {}, PromptIcon::Error});
}

// Windows let go of signs and keep their settings also when the person's session ends. Questions may be open already,
// before the program runs.
void Program::EndAtSignals() {
    auto* end = new QSocketNotifier(m_signals.Descriptor(), QSocketNotifier::Read, &m_application);
    QObject::connect(end, &QSocketNotifier::activated, [this, end] {
        end->setEnabled(false);
        m_isToEnd = true;
        QCoreApplication::exit();
    });
}

bool Program::IsSessionOver() {
    return g_isSessionOver;
}

int Program::Run() {
    if (!m_isToEnd) m_result = m_application.exec();
    m_endOfCalls = After(kLastCalls);
    return m_result;
}

Program::~Program() {
    g_hasWindows = false;
    FinishWork(m_endOfCalls);
    const EndOfCalls end;
    if (!FinishWork(After(kLongestFarewell))) {  // a share that doesn't answer
        std::fflush(nullptr);
        std::_Exit(m_result);
    }
    SetPromptHook({});
}

std::vector<std::string> Program::Files() {
    std::vector<std::string> files;
    for (const QString& argument : QCoreApplication::arguments().mid(1)) {
        if (argument.startsWith(u'-')) continue;
        // Other programs of the suite give its own form, shells and file managers that of the machine.
        const bool isStored = argument.contains(u'\\');
        const auto path = isStored ? std::nullopt : StoredPath(argument.toStdString());
        files.push_back(path.value_or(FromQt(argument)));
    }
    return files;
}

bool Program::IsToPrint() {
    return QCoreApplication::arguments().mid(1).contains(QStringLiteral("-print"));
}

ProgramSettings Profile() {
    return ProgramSettings(g_name);
}

std::string ProgramTitle() {
    return g_title;
}

}  // namespace platform
