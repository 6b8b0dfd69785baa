#pragma once

class TAppDatabase;

/// For a company that is being opened, before the log-in: when programs of this computer left locks or
/// sessions in it and have provably ended, tells the user and, if he agrees, removes them as the repair
/// wizard would. The proof is that the database file can be had exclusively, so nothing happens on a server
/// or while anybody else is in. What other computers left stays for the wizard: one that lost its link for a
/// moment looks the same as one that died. The administrator's session alone, which keeps him out of nothing
/// but an upgrade, is ended without a question.
void offerCrashRecovery(TAppDatabase &database);
