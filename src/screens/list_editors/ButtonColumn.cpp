#include "screens/list_editors/ButtonColumn.h"

#include "controls/commands/SpeedButtons.h"

#include <QBoxLayout>

Form::Item buttonColumn(const QList<QAction *> &actions)
{
    auto *column = new QWidget;
    auto *layout = new QVBoxLayout(column);
    layout->setContentsMargins({});
    for (QAction *action : actions) {
        auto *button = new TESpeedButton(*action);
        button->SetMargin(Form::spacing(*column));
        button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        layout->addWidget(button);
    }
    layout->addStretch();
    return Form::control(column).wide().stretch(0);
}
