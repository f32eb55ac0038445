/*
 * Answers a request for help with a small popup beside a control, or with a page in the help
 * window. HelpKeys sees F1, What's This clicks and clicks on the popup's link. For the first two,
 * Explain settles which widget is meant and looks for a sentence, first in its tips and then in
 * the pages. When it finds none, or the link is clicked, OpenHelp hands the topic of the
 * surrounding dialog to the hook if one is set, else to the one shared window.
 */
#include "platform/window/help.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPointer>
#include <QWhatsThis>
#include <utility>

#include "platform/base/prompt.h"
#include "platform/window/controls.h"
#include "platform/window/dialog.h"
#include "platform/window/help_window.h"
#include "platform/window/key_table.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

HelpHook g_hook;

// Reads the folder at the first call only, so later changes to the files show after a restart. A
// folder without pages gives an empty map, which ShowPage reports.
const HelpPages& Pages() {
    static const HelpPages pages = ReadHelpPages(HelpFolder());
    return pages;
}

QString NameOf(const HelpTopic& topic) {
    return topic.page.isEmpty() ? QFileInfo(QCoreApplication::applicationFilePath()).fileName() : topic.page;
}

// Changes a copy, so the pages that SentenceOn searches stay as they were read.
HelpPages PagesWithKeys(const QString& ownPage) {
    HelpPages pages = Pages();
    HelpPage& own = pages[ownPage];
    if (const QString keys = KeyTable(); !keys.isEmpty()) {
        own.text += QStringLiteral("\n## Keys\n\n") + keys;
        // Has to come last, as its heading does in the text: SetAnchors pairs headings with
        // sections by their order.
        own.sections.push_back({2, QStringLiteral("Keys"), QStringLiteral("keys"), {}, {}, {}});
    }
    return pages;
}

void ShowPage(const HelpTopic& topic) {
    // The window deletes itself when it is closed. The pointer then turns null, and the next call
    // makes a new window.
    static QPointer<HelpWindow> window;
    const QString page = NameOf(topic), ownPage = NameOf({});
    // Checked before the window is used, as its map lookups would add an empty page for an unknown
    // name.
    if (!Pages().contains(page) || !Pages().contains(ownPage)) {
        Ask({"The help file cannot be opened:\n" + FromQt(HelpFolder() + u'/' + page + QStringLiteral(".md")), "",
             PromptIcon::Warning});
        return;
    }
    if (!window) window = new HelpWindow(PagesWithKeys(ownPage), HelpFolder(), ownPage);
    window->Open(page, topic.dialog);
}

// The dialog that the widget belongs to, or that a message over it does.
const Dialog* DialogOf(const QWidget* widget) {
    while (widget && !dynamic_cast<const Dialog*>(widget)) widget = widget->parentWidget();
    return dynamic_cast<const Dialog*>(widget);
}

HelpTopic TopicOf(const QWidget& widget) {
    const Dialog* dialog = DialogOf(&widget);
    return dialog ? dialog->GetHelpTopic() : HelpTopic{};
}

// The control that a person means who points at this widget: a label stands for its field, the inside of a control for
// the control.
QWidget& ControlAt(QWidget& widget) {
    if (auto* label = qobject_cast<QLabel*>(&widget); label && !NumberOf(*label)) {
        if (label->buddy()) return *label->buddy();
        // The focus chain is a ring, so the search ends at the label itself when nothing else
        // takes the Tab key.
        QWidget* next = label->nextInFocusChain();
        while (next != label && !(next->focusPolicy() & Qt::TabFocus)) next = next->nextInFocusChain();
        return *next;
    }
    // Climbs to the nearest widget with a number. If the window is reached first, the widget
    // pointed at is kept.
    QWidget* control = &widget;
    while (!NumberOf(*control) && !control->isWindow()) control = control->parentWidget();
    return control->isWindow() ? widget : *control;
}

QString LabelOf(const QWidget& control) {
    if (const auto* button = qobject_cast<const QAbstractButton*>(&control)) return button->text();
    if (const auto* group = qobject_cast<const QGroupBox*>(&control)) return group->title();
    for (const auto* label : control.window()->findChildren<QLabel*>())
        if (label->buddy() == &control) return label->text();
    return {};
}

// Its tip, unless that only repeats its text; what the help says of it, or of the group it stands in.
QString SentenceOn(const QWidget& control) {
    const QString tip = control.statusTip().isEmpty() ? control.toolTip() : control.statusTip();
    // Compared as plain labels: for a button "&Silent", the tip "Silent" counts as a repeat, since
    // both become "silent".
    if (!tip.isEmpty() && PlainLabel(tip) != PlainLabel(LabelOf(control))) return tip;
    const HelpTopic topic = TopicOf(control);
    const auto page = Pages().find(NameOf(topic));
    const HelpSection* section = page == Pages().end() ? nullptr : page->second.About(topic.dialog);
    for (const QWidget* part = &control; section && part && !part->isWindow(); part = part->parentWidget()) {
        const auto found = section->controls.find(PlainLabel(LabelOf(*part)));
        if (found != section->controls.end()) return found->second;
    }
    return {};
}

class HelpKeys : public QObject {
public:
    using QObject::QObject;

private:
    // A key comes here once no control has taken it.
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* widget = qobject_cast<QWidget*>(object);
        if (!widget) return false;
        switch (event->type()) {
            case QEvent::KeyPress: {
                const auto& key = static_cast<QKeyEvent&>(*event);
                // Qt offers a key that a widget ignores to its parents in turn. Acting only at the
                // window leaves F1 to any control that uses it.
                if (key.key() != Qt::Key_F1 || !widget->isWindow() || widget->windowType() == Qt::Popup) return false;
                key.modifiers() & Qt::ShiftModifier ? ExplainNextClick()
                                                    : Explain(widget->focusWidget() ? *widget->focusWidget() : *widget);
                return true;
            }
            case QEvent::QueryWhatsThis:
                return true;  // everything can be asked about
            case QEvent::WhatsThis:
                QWhatsThis::leaveWhatsThisMode();
                Explain(*widget);
                return true;
            // The link's target isn't read: the click comes to the widget that was given to
            // showText, and its dialog decides the topic.
            case QEvent::WhatsThisClicked:
                QWhatsThis::hideText();
                OpenHelp(TopicOf(*widget));
                return true;
            default:
                return false;
        }
    }
};

}  // namespace

void OpenHelp(const HelpTopic& topic) {
    g_hook ? g_hook(topic) : ShowPage(topic);
}

void Explain(QWidget& control) {
    QWidget& meant = ControlAt(control);
    QString sentence = SentenceOn(meant);
    if (sentence.isEmpty()) return OpenHelp(TopicOf(meant));
    sentence[0] = sentence[0].toUpper();
    // Escaping comes before the line breaks, or their tags would be shown as text: "a < b", a new
    // line and "c" give "a &lt; b<br>c".
    const QString lines = sentence.trimmed().toHtmlEscaped().replace(u'\n', QStringLiteral("<br>"));
    const QString text = QStringLiteral("<p>%1</p><p><a href='more'>More</a></p>").arg(lines);
    QWhatsThis::showText(meant.mapToGlobal(QPoint(0, meant.height())), text, &meant);
}

void ExplainNextClick() {
    QWhatsThis::enterWhatsThisMode();
}

void TakeHelpKeys() {
    qApp->installEventFilter(new HelpKeys(qApp));
}

// Found from the place of the program: one in /opt/bin has its help in /opt/share/orvid/help.
QString HelpFolder() {
    return QDir::cleanPath(QCoreApplication::applicationDirPath() + QStringLiteral("/../share/orvid/help"));
}

// An empty hook brings ShowPage back. Passing in the returned one restores what was there before.
HelpHook SetHelpHook(HelpHook hook) {
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
