// What keys and the wheel do in every window, where that isn't what Qt has them do.
#pragma once

namespace platform {

// - Shift+F10 opens the context menu, as the menu key does.
// - The second half of a double click does nothing where the first one has put another window or control.
// - What was clicked or typed for a menu or a dialog that has closed meanwhile reaches no window behind it.
// - Enter, Escape and the keys that cut and paste act once, however long they are held. Only Enter in a text goes on.
// - A button that repeats while it is held stops when a dialog opens, and a slider once it is let go of there.
// - Who is typing answers no message that comes up meanwhile before he has paused.
// - The first arrow selects the first row of a list in which none is selected.
// - Times and dates are typed as people write them: "08:30" as well as "0830".
// - Decimal numbers are typed with a point or a comma, whatever the desktop's language.
// - What is pasted into a field of one line is one line, with its accents on their letters.
// - Alt with a letter that no command has types nothing.
// - The wheel scrolls. It changes a page, a choice, a number or a time only where the person is at work already, and
//   takes nobody there.
void TakeInputRules();

}  // namespace platform
