// The commands of the run-time log tool, beside the standard ones.
#pragma once

namespace runlog {

enum CommandNumber {
    kStandardToolbar = 32771,
    kDatabaseToolbar,
    kToolsToolbar,
    kCustomers,  // the editors are in the order of EditorKind
    kFiles,
    kRates,
    kTimeSlots,
    kBilling,
    kCompact,
    kRepair,
    kSynchronize,
    kMakeReplica,
    kFirstRecord,
    kPreviousRecord,
    kNextRecord,
    kLastRecord,
    kAddRecord,
    kDeleteRecord,
    kDeleteAll,
    kCloseAll,
};

}  // namespace runlog
