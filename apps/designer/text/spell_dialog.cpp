/*
 * A dialog that leads through the unknown words of a text. FindNext does the search: it starts at
 * m_next, leaves the word in m_found, selects it in the text and fills the controls. Each button
 * deals with that word and then calls GoOn, which searches on and accepts the dialog when nothing
 * is left. CheckSpelling makes the first search itself, so the dialog does not open for a text
 * without unknown words.
 */
#include "apps/designer/text/spell_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRegularExpression>
#include <set>

#include "libs/commondlg/cmn_dialog.h"

namespace designer {
namespace {

using platform::FromQt;
using platform::Make;
using platform::ToQt;

constexpr int kDialog = 2918;
constexpr int kUnknown = 1000, kWord = 1001, kSuggestions = 1002, kChange = 1003, kIgnore = 1004, kIgnoreAll = 1005,
              kAdd = 1006;

class SpellDialog : public CLxCmnDialog {
public:
    SpellDialog(QTextEdit& text, SpellChecker& words)
        : CLxCmnDialog(kDialog, "Spell Check", text.window()), m_text(text), m_words(words) {
        auto* suggestions = Make<QListWidget>(kSuggestions);
        auto* buttons = platform::Column({Make<QPushButton>(kChange, "&Change"), Make<QPushButton>(kIgnore, "&Ignore"),
                                          Make<QPushButton>(kIgnoreAll, "I&gnore All"), Make<QPushButton>(kAdd, "&Add"),
                                          platform::Stretch()});
        auto* word = platform::Form({{"Not known:", Make<QLabel>(kUnknown)},
                                     {"Change &to:", Make<QLineEdit>(kWord)},
                                     {"&Suggestions:", suggestions}});
        SetContents(platform::Row({{word, 1}, buttons}), {platform::kClose});

        connect(suggestions, &QListWidget::currentTextChanged, this, [this](const QString& chosen) {
            // Clearing the list reports an empty text, which must not wipe the field.
            if (!chosen.isEmpty()) Control<QLineEdit>(kWord)->setText(chosen);
        });
        connect(suggestions, &QListWidget::itemDoubleClicked, this, [this] { Change(); });
        OnClick(kChange, [this] { Change(); });
        OnClick(kIgnore, [this] { GoOn(); });
        OnClick(kIgnoreAll, [this] {
            // Holds for this exact spelling, capitals included, and as long as the dialog lives.
            // Ignore passes over the one place only.
            m_ignored.insert(Word());
            GoOn();
        });
        OnClick(kAdd, [this] {
            m_words.Learn(Word());
            GoOn();
        });
        Control<QPushButton>(kChange)->setDefault(true);
        move(text.window()->frameGeometry().bottomLeft());  // the text stays in sight
    }

    // To the next word that is not known; false after the last one.
    bool FindNext() {
        // An apostrophe belongs to a word only between letters or digits: "don't" is one word,
        // while quotation marks around a word stay outside. Digits are part of the form so that
        // "3rd" is found whole and then skipped, instead of "rd" being checked.
        static const QRegularExpression form(QStringLiteral("[\\p{L}\\p{N}]+(['\u2019][\\p{L}\\p{N}]+)*"));
        static const QRegularExpression digit(QStringLiteral("\\d"));
        for (m_found = m_text.document()->find(form, m_next); !m_found.isNull();
             m_found = m_text.document()->find(form, m_next)) {
            // Moves on before the word is judged; otherwise a known word would be found again
            // without end.
            m_next = m_found.selectionEnd();
            if (m_found.selectedText().contains(digit) || m_ignored.contains(Word()) || m_words.Knows(Word())) continue;
            m_text.setTextCursor(m_found);
            Control<QLabel>(kUnknown)->setText(m_found.selectedText());
            auto* suggestions = Control<QListWidget>(kSuggestions);
            suggestions->clear();
            for (const std::string& word : m_words.SuggestionsFor(Word())) suggestions->addItem(ToQt(word));
            // Without a suggestion the field starts with the word itself, ready to be corrected by
            // hand.
            Control<QLineEdit>(kWord)->setText(suggestions->count() ? suggestions->item(0)->text()
                                                                    : m_found.selectedText());
            platform::FocusAndSelect(*Control<QLineEdit>(kWord));
            return true;
        }
        return false;
    }

private:
    std::string Word() const { return FromQt(m_found.selectedText()); }

    void Change() {
        const QString word = Control<QLineEdit>(kWord)->text();
        // The search goes on behind the new word, which is thus not checked itself. This is worked
        // out before insertText, which takes away the selection: a word at 10 that becomes one of
        // 4 letters gives 14.
        m_next = m_found.selectionStart() + static_cast<int>(word.size());
        // The format goes along because it carries more than Qt shows, such as the properties that
        // RichText keeps in it.
        m_found.insertText(word, m_found.charFormat());
        GoOn();
    }

    void GoOn() {
        if (!FindNext()) accept();
    }

    QTextEdit& m_text;
    SpellChecker& m_words;
    std::set<std::string> m_ignored;
    QTextCursor m_found;
    int m_next = 0;
};

}  // namespace

bool CheckSpelling(QTextEdit& text, SpellChecker& words) {
    SpellDialog dialog(text, words);
    // After a successful first search the controls are already filled when the dialog opens.
    // Closing it early does not accept it, and the result is false.
    return !dialog.FindNext() || dialog.exec() == QDialog::Accepted;
}

}  // namespace designer
