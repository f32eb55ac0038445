/*
 * Checks words with Hunspell behind the SpellChecker interface. MakeSpellChecker picks the files
 * by language, and Dictionary converts words to the dictionary's encoding, and suggestions back
 * from it. Hunspell keeps added words only as long as its object lives, so learnt ones are also
 * stored in the profile and added again by each new Dictionary.
 */
#include "apps/designer/text/spell_checker.h"

#include <QLocale>
#include <filesystem>

#include <hunspell/hunspell.hxx>

#include "platform/base/text.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"

namespace designer {
namespace {

constexpr char kDictionaries[] = "/usr/share/hunspell/";

// Words that the person has added, each on a line.
constexpr char kSection[] = "Spelling", kWords[] = "Words";

class Dictionary : public SpellChecker {
public:
    explicit Dictionary(const std::string& path) : m_words((path + ".aff").c_str(), (path + ".dic").c_str()) {
        // Has to be known before the first word is added, because Encoded depends on it.
        m_isUtf8 = platform::EqualNoCase(m_words.get_dict_encoding(), "UTF-8");
        const std::string learnt = platform::Profile().GetText(kSection, kWords);
        for (std::string_view word : platform::SplitLines(learnt)) m_words.add(Encoded(std::string(word)));
    }

    bool Knows(const std::string& word) override { return m_words.spell(Encoded(word)); }

    std::vector<std::string> SuggestionsFor(const std::string& word) override {
        std::vector<std::string> suggestions = m_words.suggest(Encoded(word));
        if (m_isUtf8)
            for (std::string& suggestion : suggestions) suggestion = platform::FromUtf8(suggestion);
        return suggestions;
    }

    void Learn(const std::string& word) override {
        m_words.add(Encoded(word));
        // The profile gets the word unconverted, so the list also fits a dictionary with another
        // encoding. The line break at the end is what the constructor splits at.
        platform::Profile().SetText(kSection, kWords, platform::Profile().GetText(kSection, kWords) + word + "\n");
    }

private:
    // Dictionaries with a byte for each letter have the suite's own bytes, as far as words go.
    std::string Encoded(const std::string& word) const { return m_isUtf8 ? platform::ToUtf8(word) : word; }

    Hunspell m_words;
    bool m_isUtf8 = false;
};

}  // namespace

std::unique_ptr<SpellChecker> MakeSpellChecker() {
    // QLocale gives names such as de_DE, and the files are looked for under the same names.
    for (const std::string& language : {platform::FromQt(QLocale::system().name()), std::string("en_US")}) {
        const std::string path = kDictionaries + language;
        if (std::filesystem::exists(path + ".dic")) return std::make_unique<Dictionary>(path);
    }
    return nullptr;
}

}  // namespace designer
