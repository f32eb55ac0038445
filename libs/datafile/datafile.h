// What others use of the data files.
#pragma once

#include "libs/datafile/calibration_edit.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/dir_watch_thread.h"
#include "libs/datafile/display_config.h"
#include "libs/datafile/display_group.h"
#include "libs/datafile/display_page.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/input_template.h"
#include "libs/datafile/interface_file.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/script_file.h"
#include "libs/datafile/sequence_file.h"
#include "libs/datafile/text_frame.h"
