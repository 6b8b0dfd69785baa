#pragma once

#include "screens/windows/WizardDialog.h"
#include "tests/screens/Desk.h"

#include <QApplication>
#include <QPushButton>

/// Somebody who goes through a wizard by keyboard.
struct WizardUser : Desk {
    Wizard &wizard() const { return front<TfrmWizard>().wizard(); }
    QString page() const { return wizard().ActivePage()->objectName(); }

    /// Gives the page on which he is then.
    QString push(WizardButton button)
    {
        picture(front<TfrmWizard>().GetCaption().section(' ', -1) + '-' + page());
        if (const QStringList hidden = outOfReach(front<TfrmWizard>()); !hidden.isEmpty())
            throw Error(page() + ": " + hidden.join(", "));
        wizard().button(button).setFocus();
        press(Qt::Key_Space);
        return QApplication::activeModalWidget() ? page() : QString();
    }
    QString next() { return push(WizardButton::Next); }
    void finish() { push(WizardButton::Finish); }
    void toggle(const QString &name)
    {
        focus(name);
        press(Qt::Key_Space);
    }
};
