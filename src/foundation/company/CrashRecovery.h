#pragma once

class TAppDatabase;

/// For a company that is being opened, before the log-in: when programs have left locks or sessions in it and
/// have provably ended, tells the user and, if he agrees, removes them as the repair wizard would. The proof
/// is that the database file can be had exclusively, so nothing happens on a server or while anybody else is
/// in. A computer that had only lost its link looks the same as one that died; its late saves are refused
/// (`TAppObjDB::unchangedCondition`). The administrator's session alone, which keeps him out of nothing but
/// an upgrade, is ended without a question.
void offerCrashRecovery(TAppDatabase &database);
