#include "platform/Translation.h"
#include "widgets/Look.h"

#include <QApplication>
#include <QMainWindow>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    installTranslations();
    applyLook();
    QMainWindow window;
    window.show();
    return QApplication::exec();
}
