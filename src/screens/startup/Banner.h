#pragma once

#include <QIcon>
#include <QWidget>

/// The picture at the head of the welcome screen and the about box, with a title beside the product's mark.
class Banner : public QWidget {
public:
    /// `pictureFile`, a reseller's, takes the place of the library's picture when it can be read.
    explicit Banner(const QString &libraryPicture, const QString &pictureFile = {});

    void setTitle(const QString &title);
    QSize sizeHint() const override { return size_; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QIcon picture_;
    QSize size_;
    QString title_;
};

inline constexpr QColor ProductTitleColor{0, 50, 109};
QFont productTitleFont(int height);
/// "1.2.0 (build 14)"
QString versionWithBuild();
