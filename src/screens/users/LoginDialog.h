#pragma once

class TAppDatabase;
struct Credentials;

/// Lets the user change the credentials, and choose the base where the database has several. It checks
/// nothing itself. False, with the credentials as they were, when he cancels.
bool LoginDialog(TAppDatabase &database, Credentials &credentials);
