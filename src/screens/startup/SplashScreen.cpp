#include "screens/startup/SplashScreen.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "screens/startup/Banner.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QTimer>
#include <QWindow>

namespace {

constexpr std::chrono::seconds LongestShowing{3};
constexpr std::chrono::milliseconds LongestWait{50};
constexpr QRect TitlePlace{51, 81, 490, 35};
constexpr QRect VersionPlace{51, 115, 480, 25};
constexpr QColor VersionColor{158, 179, 217};

bool dismisses(const QEvent &event)
{
    if (event.type() != QEvent::KeyPress)
        return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::WindowBlocked;
    const int key = static_cast<const QKeyEvent &>(event).key();
    return key == Qt::Key_Escape || key == Qt::Key_Space;
}

} // namespace

TfrmDSplash::TfrmDSplash(const QString &pictureFile)
    : QWidget(nullptr, Qt::SplashScreen | Qt::WindowStaysOnTopHint), picture_(pictureFile)
{
    if (picture_.isNull())
        picture_ = loadResPixmap(PictureName::Splash256);
    setFixedSize(picture_.deviceIndependentSize().toSize());
    move(screen()->availableGeometry().center() - rect().center());
    QTimer::singleShot(LongestShowing, this, &QWidget::hide);
}

void TfrmDSplash::showAtOnce()
{
    show();
    // Nothing is painted until the window system has shown the window, and no event loop runs yet.
    const QDeadlineTimer patience(LongestWait);
    do {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    } while (isVisible() && !windowHandle()->isExposed() && !patience.hasExpired());
}

bool TfrmDSplash::event(QEvent *event)
{
    if (dismisses(*event))
        hide();
    return QWidget::event(event);
}

void TfrmDSplash::paintEvent(QPaintEvent *)
{
    const QString &title = GetAppVars().SplashText;
    QPainter painter(this);
    painter.drawPixmap(0, 0, picture_);
    painter.setFont(productTitleFont(title.size() > 40 ? 26 : 36));
    painter.setPen(ProductTitleColor);
    painter.drawText(TitlePlace, Qt::AlignVCenter, title);
    painter.setFont(productTitleFont(24));
    painter.setPen(VersionColor);
    painter.drawText(VersionPlace, Qt::AlignVCenter, versionWithBuild());
}
