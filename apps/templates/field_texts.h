// Fields as they come and go outside templates: as text on the clipboard, and in files of fields.
//
//     " 1|Team|20|L|1|Lions|"              a line for each field, for Paste; the numbers are those of the list
//     "\t   1\tTeam    …\t  20\t  L\t    1"  the same in columns, for people
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "apps/templates/field_list.h"

namespace templates {

std::string RowText(const FieldList& fields, const std::vector<int>& rows);
std::string TableText(const FieldList& fields, const std::vector<int>& rows);

// What is incomplete is left out.
std::vector<Field> ReadRows(std::string_view text);

// The contents of an .rtd file, of at most 512 fields.
std::vector<Field> ReadFieldFile(std::string_view bytes);

// With ".itf" in the place of another extension; empty when that leaves no name.
std::string TemplatePath(std::string_view path);

}  // namespace templates
