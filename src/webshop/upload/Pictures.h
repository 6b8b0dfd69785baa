#pragma once

// The articles' pictures, which the web log knows by the names of their files. A file is found whatever the
// case of its name; a name that leads out of the company's folder of pictures has no file. Failures throw.

#include "webshop/Sites.h"

#include <QDateTime>

/// A picture as it is at one moment.
struct ShopPicture {
    QString name;      ///< as the log has it
    QString file = {}; ///< empty when there is none
    QDateTime date = {};
    qint64 size = 0;

    static ShopPicture find(const QString &name);
};

/// Makes those pending whose file is no longer the one that was sent. A missing file is no change.
void RescanPictures(const StepProgress &progress);
QList<ShopPicture> pendingPictures(int site, const StepProgress &progress);
/// Inside the caller's transaction. A file that has changed since `pendingPictures` is seen by the next scan.
void markTransferred(int site, const QList<ShopPicture> &pictures, const QDateTime &sendTime,
                     const StepProgress &progress);

/// Without folder, accents and blanks.
QString pictureNameInShop(const QString &name);
