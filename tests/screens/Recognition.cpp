// Whether a user recognises the commands that he is offered.

#include "controls/commands/SpeedButtons.h"
#include "platform/files/IniFile.h"
#include "tests/screens/Desk.h"
#include "widgets/HelpContext.h"
#include "widgets/panels/Wizard.h"

#include <QPainter>
#include <QTabBar>
#include <QToolButton>

namespace {

/// Where a greyed picture leaves its mark on white paper.
QList<bool> marksOf(const QIcon &icon)
{
    constexpr int Side = 16, Paper = 225;
    QImage image(Side, Side, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    icon.paint(&painter, image.rect(), Qt::AlignCenter, QIcon::Disabled);
    painter.end();
    QList<bool> marks;
    for (int place = 0; place < Side * Side; ++place)
        marks << (qGray(image.pixel(place % Side, place / Side)) < Paper);
    return marks;
}

bool lookAlike(const QIcon &one, const QIcon &other)
{
    const QList<bool> first = marksOf(one), second = marksOf(other);
    int either = 0, both = 0;
    for (qsizetype place = 0; place < first.size(); ++place) {
        either += first[place] || second[place];
        both += first[place] && second[place];
    }
    return 4 * both > 3 * either;
}

} // namespace

QStringList unexplained(const QWidget &window)
{
    QStringList found;
    for (const QAbstractButton *button : window.findChildren<QAbstractButton *>()) {
        const bool isTool =
            qobject_cast<const QToolButton *>(button) ||
            (qobject_cast<const TESpeedButton *>(button) && !qobject_cast<const TEOfficeHeaderBar *>(button));
        // The arrows that a tab bar shows when it is too narrow are the style's own.
        if (isTool && !button->isHidden() && button->toolTip().isEmpty() &&
            !qobject_cast<const QTabBar *>(button->parent()))
            found << QString("the button %1 of %2 has no hint")
                         .arg(button->objectName() + button->text(), button->parent()->objectName());
    }
    // The help of the program itself: a test's own installation has none.
    const IniFile help = IniFile::load(QCoreApplication::applicationDirPath() + "/Help/contents.ini");
    for (const QWidget *widget : window.findChildren<QWidget *>()) {
        if (dynamic_cast<const WizardPage *>(widget) &&
            help.value("contexts", QString::number(helpContextOf(widget))).isEmpty())
            found << widget->objectName() + " has no page in the help";
    }
    return found;
}

QStringList lookalikes(const QList<QAction *> &commands)
{
    QStringList found;
    const QAction *previous = nullptr;
    for (const QAction *command : commands) {
        if (command->icon().isNull() || !command->isVisible())
            continue;
        if (previous && lookAlike(previous->icon(), command->icon()))
            found << previous->text() + " looks like " + command->text();
        previous = command;
    }
    return found;
}
