// Writes the shipped models below the folder that it is given, and removes those that no longer ship.

#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "reports/Report.h"

#include <QCoreApplication>
#include <QDirIterator>

namespace {

QString write(const ShippedModel &model, const QDir &root)
{
    const PrintScreenRow *screen = findPrintScreen(model.screen);
    const QString category = screen ? screen->category() : model.category;
    CHECK_INVARIANT(!category.isEmpty() && root.mkpath(category));
    TEpReport report;
    report.setObjectName("Informe");
    model.describe(report);

    // A model that hasn't changed keeps its time, by which the program knows the user's copy to be current.
    const QString path = root.filePath(category + '/' + model.name + ".rtm");
    const QByteArray text = report.saveText().toUtf8();
    if (!QFile::exists(path) || readFile(path) != text)
        writeFile(path, text);
    return path;
}

} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    try {
        CHECK_INVARIANT(argc == 2 && openTextLibrary());
        const QDir root(QCoreApplication::arguments().last());
        QStringList written;
        for (const auto family :
             {documentModels, planningModels, thirdPartyModels, accountModels, paymentModels, journalModels,
              statisticsModels, articleModels, referenceModels, accountingModels})
            for (const ShippedModel &model : family())
                written << write(model, root);
        for (QDirIterator files(root.path(), {"*.rtm"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();)
            if (const QString path = files.next(); !written.contains(path))
                QFile::remove(path);
    } catch (const Error &error) {
        qCritical("%s", error.what());
        return 1;
    }
}
