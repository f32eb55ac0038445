// How a script gets on: its lines, with what became of each.
#pragma once

#include <QListWidget>

#include "apps/display/script_runner.h"

namespace display {

class ScriptList : public QListWidget {
public:
    static constexpr int kNumber = 1022;

    ScriptList();

    void ShowEvent(const CLxScripting& script, ScriptEvent event, int line);

private:
    void Fill(const CLxScripting& script);
};

}  // namespace display
