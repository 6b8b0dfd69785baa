#include "main_window/Program.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "screens/dialogs/DialogPrompts.h"
#include "screens/frame/Application.h"
#include "widgets/Look.h"

int main(int argc, char **argv)
{
    const Application application(argc, argv);
    QGuiApplication::setDesktopFileName("tarvos");
    DialogPrompts dialogs;
    installPrompts(&dialogs);

    int exitCode = ExitFailed;
    guarded([&] {
        applyLook();
        if (!openTextLibrary())
            throw Error("Falta el fichero de textos Tarvos.DLR. Vuelva a instalar el programa.");
        installTranslations();
        registerProgram();
        exitCode = RunApplication(QCoreApplication::arguments().mid(1));
    });
    installPrompts(nullptr);
    return exitCode;
}
