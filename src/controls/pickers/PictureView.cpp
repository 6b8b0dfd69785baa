#include "controls/pickers/PictureView.h"

#include "controls/edits/FolderDialog.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "widgets/WindowTools.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QGridLayout>
#include <QImageReader>
#include <QScopedValueRollback>
#include <QScrollArea>

namespace {

constexpr TextId FitToWindow{5020};

/// `picture` with at most the size of `room`, in the pixels of the screen that `widget` is on.
QImage fittedInto(const QImage &picture, QSize room, const QWidget &widget)
{
    const qreal ratio = widget.devicePixelRatioF();
    const QSize size = picture.size().scaled(room.boundedTo(picture.size()), Qt::KeepAspectRatio);
    QImage fitted =
        picture.scaled(size.expandedTo({1, 1}) * ratio, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    fitted.setDevicePixelRatio(ratio);
    return fitted;
}

/// Draws only what shows, so that a large zoom costs no memory.
class ZoomedPicture : public QWidget {
public:
    QImage picture;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(rect(), picture);
    }
};

/// The side panel of the open dialog.
class Preview : public QWidget {
public:
    Preview()
    {
        shown_->setChecked(true);
        zoom_->setAccessibleName(::tr("Zoom"));
        zoom_->addItem(LoadText(FitToWindow), 0);
        for (const int percent : {25, 50, 100, 200, 400})
            zoom_->addItem(QString("%1 %").arg(percent), percent);
        area_->setAccessibleName(shown_->text());
        area_->setAlignment(Qt::AlignCenter);
        area_->setWidget(view_);
        area_->setMinimumWidth(fontMetrics().height() * 16);

        auto *grid = new QGridLayout(this);
        grid->setContentsMargins({});
        grid->addWidget(shown_, 0, 0);
        grid->addWidget(zoom_, 0, 1);
        grid->addWidget(area_, 1, 0, 1, 2);
        connect(shown_, &QCheckBox::toggled, this, [this] { load(fileName_); });
        connect(zoom_, &QComboBox::currentIndexChanged, this, &Preview::applyZoom);
    }

    void load(const QString &fileName)
    {
        fileName_ = fileName;
        view_->picture = shown_->isChecked() ? readPicture(fileName) : QImage();
        applyZoom();
    }

protected:
    void resizeEvent(QResizeEvent *) override { applyZoom(); }

private:
    void applyZoom()
    {
        const QSize size = view_->picture.size();
        const int percent = zoom_->currentData().toInt();
        view_->resize(percent > 0
                          ? size * percent / 100
                          : size.scaled(area_->maximumViewportSize().boundedTo(size), Qt::KeepAspectRatio));
        view_->update();
    }

    QCheckBox *shown_ = new QCheckBox(::tr("Aperçu"));
    QComboBox *zoom_ = new QComboBox;
    QScrollArea *area_ = new QScrollArea;
    ZoomedPicture *view_ = new ZoomedPicture;
    QString fileName_;
};

QString readablePictures()
{
    QStringList patterns;
    for (const QByteArray &format : QImageReader::supportedImageFormats())
        patterns << "*." + QString::fromLatin1(format);
    return tr("Images") + " (" + patterns.join(' ') + ')';
}

} // namespace

QImage readPicture(const QString &fileName)
{
    QImageReader reader(fileName);
    reader.setAutoTransform(true);
    return QFileInfo(fileName).isFile() ? reader.read() : QImage();
}

TEPictureView::TEPictureView(QWidget *parent) : DataControl(parent)
{
    setFrameShape(StyledPanel);
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    setAccessibleName(tr("Image"));
}

TEPictureView *TEPictureView::CreateInFolder(QWidget *parent, const QString &folder)
{
    auto *view = new TEPictureView(parent);
    view->folder_ = QDir::cleanPath(withForwardSlashes(folder));
    if (!folder.isEmpty())
        ForceFolders(view->folder_);
    return view;
}

void TEPictureView::SetFileName(const QString &name)
{
    const QString namePart = fileNameOf(name);
    if (busy_ || namePart.compare(fileName_, Qt::CaseInsensitive) == 0)
        return;
    const QScopedValueRollback busy(busy_, true);
    fileName_ = namePart;
    if (fileName_.isEmpty())
        Description.clear();
    reload();
    DoChange();
}

void TEPictureView::reload()
{
    picture_ = fileName_.isEmpty() ? QImage() : readPicture(findIgnoringCase(JoinPath(folder_, fileName_)));
    fitted_ = {};
    setAccessibleDescription(fileName_);
    update();
    emit pictureChanged();
}

QSize TEPictureView::sizeHint() const
{
    return QSize(10, 8) * fontMetrics().height();
}

void TEPictureView::resizeEvent(QResizeEvent *)
{
    fitted_ = {};
}

void TEPictureView::paintEvent(QPaintEvent *event)
{
    QFrame::paintEvent(event);
    QPainter painter(this);
    if (loadFailed()) {
        QFont large = font();
        large.setPointSize(24);
        painter.setFont(large);
        painter.setPen(Qt::red);
        painter.drawText(contentsRect(), Qt::AlignCenter, "X");
        painter.setFont(font());
        painter.drawText(contentsRect(), Qt::AlignHCenter | Qt::AlignBottom | Qt::TextWordWrap, fileName_);
    } else if (!picture_.isNull()) {
        if (fitted_.isNull() || fitted_.devicePixelRatio() != devicePixelRatioF())
            fitted_ = fittedInto(picture_, contentsRect().size(), *this);
        const QSize size = fitted_.deviceIndependentSize().toSize();
        painter.drawImage(
            QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, contentsRect()).topLeft(), fitted_);
    }
}

bool TEOpenPictureDialog::Execute()
{
    const QString proposed = withForwardSlashes(FileName);
    const bool isFolder = namesFolder(proposed, true);

    // Only Qt's own dialog can take a panel.
    QFileDialog dialog(parent_);
    dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::HideNameFilterDetails);
    dialog.setWindowTitle(Title.isEmpty() ? tr("Ouvrir une image") : Title);
    dialog.setFileMode(QFileDialog::ExistingFile);
    dialog.setNameFilters({readablePictures(), tr("Tous les fichiers") + " (*)"});
    const QString folder = isFolder ? proposed : folderOf(proposed);
    dialog.setDirectory(folder.isEmpty() ? QDir::homePath() : folder);

    auto *preview = new Preview;
    if (auto *grid = qobject_cast<QGridLayout *>(dialog.layout()))
        grid->addWidget(preview, 0, grid->columnCount(), grid->rowCount(), 1);
    else
        dialog.layout()->addWidget(preview);
    widenFileDialog(dialog);
    dialog.resize(dialog.size() + QSize(preview->minimumSizeHint().width(), 0));
    QObject::connect(&dialog, &QFileDialog::currentChanged, preview, &Preview::load);
    if (!isFolder && !proposed.isEmpty()) {
        dialog.selectFile(fileNameOf(proposed));
        preview->load(proposed);
    }

    if (dialog.exec() != QDialog::Accepted)
        return false;
    FileName = dialog.selectedFiles().value(0);
    return true;
}

bool TESavePictureDialog::Execute()
{
    const auto chosen =
        ExecuteFileDialog({.DefaultExt = "jpg",
                           .Filter = "JPEG|*.jpg;*.jpeg|PNG|*.png|BMP|*.bmp|TIFF|*.tif;*.tiff",
                           .Title = Title,
                           .FileName = FileName,
                           .Open = false});
    FileName = chosen.value_or(FileName);
    return chosen.has_value();
}
