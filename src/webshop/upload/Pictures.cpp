#include "webshop/upload/Pictures.h"

#include "business/company/Parameters.h"
#include "business/records/WebShopLog.h"
#include "foundation/company/Database.h"
#include "foundation/tools/TextTools.h"
#include "platform/files/Files.h"

#include <QFileInfo>

namespace {

void require(bool logged)
{
    if (!logged)
        throw Error(GetAppDatabase().LastErrorText());
}

} // namespace

ShopPicture ShopPicture::find(const QString &name)
{
    const QFileInfo file(findIgnoringCase(pathInside(GetAppParams().GetImagesFolder(), name)));
    if (!file.isFile())
        return {name};
    const QDateTime changed = file.lastModified();
    return {name, file.filePath(), wallTime(changed.date(), changed.time().addMSecs(-changed.time().msec())),
            file.size()};
}

void RescanPictures(const StepProgress &progress)
{
    const QList<QVariantList> sent = GetAppDatabase().rows(
        "SELECT wlID, wlDateImage, wlTailleImage FROM WebLog WHERE wlType=? AND wlTsf<>0", {int(wlPicture)});
    qint64 done = 0;
    for (const QVariantList &row : sent) {
        progress(done++, sent.size());
        const ShopPicture picture = ShopPicture::find(valueAs<QString>(row[0]));
        const bool same =
            picture.date == valueAs<QDateTime>(row[1]) && picture.size == valueAs<qint64>(row[2]);
        if (!picture.file.isEmpty() && !same)
            require(TWebLog{wlPicture, picture.name, WebLogUpdate}.Register());
    }
}

QList<ShopPicture> pendingPictures(int site, const StepProgress &progress)
{
    const QList<QVariantList> names =
        GetAppDatabase().rows("SELECT wlID FROM WebLog WHERE wlType=? AND wlSite=? AND wlTsf=0 ORDER BY wlID",
                              {int(wlPicture), site});
    QList<ShopPicture> pictures;
    for (const QVariantList &row : names) {
        progress(pictures.size(), names.size());
        pictures << ShopPicture::find(valueAs<QString>(row[0]));
    }
    return pictures;
}

void markTransferred(int site, const QList<ShopPicture> &pictures, const QDateTime &sendTime,
                     const StepProgress &progress)
{
    qint64 done = 0;
    for (const ShopPicture &picture : pictures) {
        progress(done++, pictures.size());
        const TWebLog entry{.LogType = wlPicture,
                            .ID = picture.name,
                            .DateImage = picture.date,
                            .TailleImage = int(picture.size),
                            .DateTSF = sendTime};
        require(entry.SetTransferred(site));
    }
}

QString pictureNameInShop(const QString &name)
{
    return FoldAccentsNoSpaces(withForwardSlashes(name).section('/', -1));
}
