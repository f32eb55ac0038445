// The questions behind the lines of a download list: where it goes, and what is to be done there. They give false when
// the person cancelled, and leave everything as it was then.
#pragma once

#include <QWidget>

#include "libs/datafile/download_list.h"

bool ChooseService(QWidget* parent, DownloadList& list);
bool EditDownloadCommand(QWidget* parent, const DownloadList& list, DownloadCommand& command);
