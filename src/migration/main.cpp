#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "migration/wizard/MigrationWizard.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "screens/dialogs/DialogPrompts.h"
#include "widgets/Look.h"

#include <QApplication>

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    QGuiApplication::setDesktopFileName("tarvos-migration");
    DialogPrompts dialogs;
    installPrompts(&dialogs);

    const bool ran = guarded([] {
        applyLook();
        if (!openTextLibrary())
            throw Error("Falta el fichero de textos Tarvos.DLR. Vuelva a instalar el programa.");
        installTranslations();
        QApplication::setWindowIcon(loadResIcon(PictureName::Application));
        TfrmMain window(findIgnoringCase(withExtension(programFile(), ".INI")),
                        QCoreApplication::arguments().mid(1));
        QApplication::setApplicationDisplayName(window.windowTitle());
        if (!window.hasEnded())
            window.exec();
    });
    installPrompts(nullptr);
    return ran ? EXIT_SUCCESS : EXIT_FAILURE;
}
