#pragma once

#include "screens/builder/FormBuilder.h"

class QAction;

/// A button for each action, all of one width, one under the other and as far up as they can be.
Form::Item buttonColumn(const QList<QAction *> &actions);
