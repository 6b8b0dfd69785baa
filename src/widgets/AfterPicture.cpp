#include "widgets/AfterPicture.h"

#include "platform/messages/Prompts.h"

#include <QEvent>
#include <QTimer>
#include <QWidget>

AfterPicture::AfterPicture(QWidget &widget, std::function<void()> work)
    : QObject(&widget), widget_(widget), work_(std::move(work))
{
    widget.installEventFilter(this);
}

void AfterPicture::request()
{
    requested_ = true;
    widget_.update();
}

bool AfterPicture::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Paint && std::exchange(requested_, false))
        QTimer::singleShot(0, this, [this] { whenFree(this, work_); });
    return false;
}
