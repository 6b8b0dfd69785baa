#pragma once

#include <QPixmap>
#include <QWidget>

/// Shows while the program starts, for three seconds at most. A click, Escape or Space hides it, and so does
/// any dialog, which it would otherwise cover.
class TfrmDSplash : public QWidget {
public:
    /// `pictureFile` takes the place of the product's picture when it can be read.
    explicit TfrmDSplash(const QString &pictureFile);

    void showAtOnce();

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap picture_;
};
