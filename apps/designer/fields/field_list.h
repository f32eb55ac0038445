// The list of a data frame's fields: what is inserted, deleted or duplicated moves all that follow, with their names
// and sample texts. Fields count from 0.
#pragma once

#include <string>
#include <vector>

#include "libs/datafile/data_frame.h"

namespace designer {

// A field with all that the frame keeps for it.
struct DataField {
    tag_LX_DATA_FLD record{};
    std::string name;
    std::string sample;
};
DataField GetField(const CLxDataFrame& frame, int field);
void SetField(CLxDataFrame& frame, int field, const DataField& value);

// Whether one of the last fields is in use, which so many new ones would push out of the list.
bool WouldLoseFields(const CLxDataFrame& frame, int added);

void InsertField(CLxDataFrame& frame, int field);                        // one that is not in use yet
void DeleteFields(CLxDataFrame& frame, const std::vector<int>& fields);  // in rising order

// The copies come after the last of the fields, or to the front where there is no room. Gives the first copy.
int DuplicateFields(CLxDataFrame& frame, const std::vector<int>& fields);

}  // namespace designer
