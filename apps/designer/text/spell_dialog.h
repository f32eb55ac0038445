// Goes through a text and shows the words that a dictionary lacks, each selected in the text.
#pragma once

#include <QTextEdit>

#include "apps/designer/text/spell_checker.h"

namespace designer {

// False when the person has ended it on the way.
bool CheckSpelling(QTextEdit& text, SpellChecker& words);

}  // namespace designer
