// Which words are spelt right, by the dictionary of the person's language or, where there is none, of American English.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace designer {

class SpellChecker {
public:
    virtual ~SpellChecker() = default;
    virtual bool Knows(const std::string& word) = 0;
    virtual std::vector<std::string> SuggestionsFor(const std::string& word) = 0;  // the best first
    virtual void Learn(const std::string& word) = 0;                               // for good
};

std::unique_ptr<SpellChecker> MakeSpellChecker();  // null without a dictionary

}  // namespace designer
