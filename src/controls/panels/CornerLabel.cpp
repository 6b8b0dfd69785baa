#include "controls/panels/CornerLabel.h"

#include <QPainter>
#include <QTabBar>

CornerLabel::CornerLabel(QTabWidget &pages) : pages_(pages)
{
    setMargin(4);
    pages.setCornerWidget(this);
}

void CornerLabel::put(const QString &text, bool bold)
{
    setText(text);
    setToolTip(text);
    QFont font;
    font.setBold(bold);
    setFont(font);
}

QSize CornerLabel::sizeHint() const
{
    const int room = std::max(0, pages_.width() - pages_.tabBar()->sizeHint().width());
    return TELabel::sizeHint().boundedTo({room, QWIDGETSIZE_MAX});
}

void CornerLabel::paintEvent(QPaintEvent *)
{
    const QRect room = rect().adjusted(margin(), 0, -margin(), 0);
    QPainter(this).drawText(room, Qt::AlignVCenter,
                            fontMetrics().elidedText(text(), Qt::ElideRight, room.width() + margin()));
}
