// What others use of the data files.
#pragma once

#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/sequence_file.h"
#include "libs/datafile/text_frame.h"
