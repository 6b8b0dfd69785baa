#include "platform/Translation.h"

#include <QApplication>
#include <QMainWindow>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    installTranslations();
    QMainWindow window;
    window.show();
    return QApplication::exec();
}
