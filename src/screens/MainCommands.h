#pragma once

// What the main window's menus run, apart from screens and reports, which are found by their numbers.
// The room that holds a wizard or a dialog fills its place in its registration:
//
//     mainCommands().importData = ShowImportWizard;

#include <QList>
#include <QString>

#include <functional>

struct MainCommands {
    using Run = std::function<void()>;

    /// True when the new company is open in `GetAppDatabase()`.
    std::function<bool()> newFile;
    /// Of that company file, which may be open or have just been closed.
    std::function<void(const QString &fileName)> backup;
    Run restore;
    Run copyFile;
    Run deleteFile;
    Run fileProperties;
    Run repair;
    Run purge;
    Run archive;
    Run importData;
    Run exportData;

    Run options;
    Run userFields;
    Run reportDesigner;
    Run customerMailing;
    Run restocking;
    Run customerHistory;
    Run supplierHistory;
    Run sendToWebShop;
    Run receiveWebOrders;

    /// Run in order when the company has closed, whoever closed it.
    QList<Run> afterCompanyClosed;
    /// Run in order when the user fields have been saved, for whatever has cached the dictionary.
    QList<Run> afterUserFieldsChanged;
};

inline MainCommands &mainCommands()
{
    static MainCommands commands;
    return commands;
}
