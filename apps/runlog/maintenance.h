// What can be done to the files of databases: replicas are made and made alike, closed ones are compacted and mended.
// Each asks for the files, works with progress, and tells how it went.
#pragma once

#include <QWidget>
#include <string>

namespace runlog {

void MakeReplicaOf(const std::string& database, QWidget* parent);
void SynchronizeWithReplica(const std::string& database, QWidget* parent);

void CompactDatabase(QWidget* parent);
void RepairDatabase(QWidget* parent);

}  // namespace runlog
