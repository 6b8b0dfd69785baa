#pragma once

#include <QPoint>
#include <QString>

#include <functional>

class QWidget;

/// Presses the left button in one widget and lets it go over another. `onTheWay` runs just before that.
void dragMouse(QWidget &from, QPoint start, QWidget &to, QPoint end,
               const std::function<void()> &onTheWay = {});

/// Leaves a picture beside the test program, for people to look at.
void keepPicture(QWidget &widget, const QString &name);
