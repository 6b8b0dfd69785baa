#include "widgets/MainButton.h"

#include <QApplication>

namespace {

QColor mixed(const QColor &colour, const QColor &ground, double share)
{
    const auto part = [share](int of, int with) { return qRound(of * share + with * (1 - share)); };
    return QColor(part(colour.red(), ground.red()), part(colour.green(), ground.green()),
                  part(colour.blue(), ground.blue()));
}

} // namespace

QPalette mainButtonPalette()
{
    const QPalette usual = QApplication::palette();
    const QColor accent = usual.color(QPalette::Active, QPalette::Highlight);
    const QColor window = usual.color(QPalette::Active, QPalette::Window);

    QPalette palette;
    for (const auto group : {QPalette::Active, QPalette::Inactive}) {
        palette.setColor(group, QPalette::Button, accent);
        palette.setColor(group, QPalette::ButtonText, Qt::white);
    }
    // It stays the main one while there is nothing to do.
    palette.setColor(QPalette::Disabled, QPalette::Button, mixed(accent, window, 0.15));
    palette.setColor(QPalette::Disabled, QPalette::ButtonText, mixed(accent, window, 0.55));
    return palette;
}
