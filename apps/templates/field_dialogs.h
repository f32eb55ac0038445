// What the editor asks about fields, and tells of them.
#pragma once

#include <QWidget>
#include <string>
#include <vector>

#include "apps/templates/field_list.h"

namespace templates {

// False when the person cancelled.
bool EditField(Field& field, int number, QWidget* parent);

// A text for cells of one column; empty when the person cancelled.
std::string AskForCell(int column, const std::string& text, QWidget* parent);

// Says which fields bear the name of another one, if any do.
void TellDuplicates(const CLxFileInputTemplate& file, const std::string& title, QWidget* parent);

}  // namespace templates
