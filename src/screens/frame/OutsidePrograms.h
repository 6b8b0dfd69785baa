#pragma once

// The outside programs that the main window offers. None is needed, and none is waited for.

#include <QList>
#include <QString>

class QObject;

struct OutsideProgram {
    QString name;
    QString caption;
    QString file;
    int imageIndex = -1;
    bool isMakers = false; ///< otherwise it belongs to an office suite
};

QList<OutsideProgram> installedPrograms();
/// Empty when the desktop has none.
QString calculatorProgram();
/// A program, a document or a link. The user is told when it can't be opened.
void startProgram(const QString &file, const QString &parameters = {});

bool updaterIsUsed();
/// The user is told when there is no updater.
void runUpdater(const QString &parameters);
/// Lets the updater, if there is one, look for updates once, two minutes from now.
void scheduleUpdater(QObject &owner);
