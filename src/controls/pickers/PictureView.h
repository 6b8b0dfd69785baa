#pragma once

#include "controls/DataControl.h"
#include "foundation/installation/Paths.h"

#include <QFrame>
#include <QImage>

/// The picture of a file in one folder, centred and reduced to fit. It is bound by the file's name.
///
/// The file is found whatever its case. One that is missing or unreadable is no error: its name is kept, and
/// shows under a red cross in place of any picture.
class TEPictureView : public DataControl<QFrame> {
    Q_OBJECT
public:
    explicit TEPictureView(QWidget *parent = nullptr);
    /// Makes the folder when it is missing.
    static TEPictureView *CreateInFolder(QWidget *parent, const QString &folder);

    /// A text about the picture; it goes when the name is emptied.
    QString Description;

    const QString &Folder() const { return folder_; }
    const QString &GetFileName() const { return fileName_; }
    /// Keeps the name without its folder. The same name again, in any case, loads nothing.
    void SetFileName(const QString &name);
    /// For a file that was written again under its name.
    void reload();
    const QImage &picture() const { return picture_; }
    bool loadFailed() const { return !fileName_.isEmpty() && picture_.isNull(); }

    QVariant GetValue() override { return fileName_; }
    void SetValue(const QVariant &value) override { SetFileName(shownText(value)); }

    QSize sizeHint() const override;

signals:
    /// Another picture shows, or none.
    void pictureChanged();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QString folder_;
    QString fileName_;
    QImage picture_;
    QImage fitted_;
    bool busy_ = false;
};

/// The picture in a file of any known format, turned as its camera says; null when it can't be read.
QImage readPicture(const QString &fileName);

/// Asks for a picture file and shows the one selected.
class TEOpenPictureDialog {
public:
    explicit TEOpenPictureDialog(QWidget *parent = nullptr) : parent_(parent) {}

    /// A file, or the folder to start in; then the file chosen.
    QString FileName;
    QString Title;

    bool Execute();

private:
    QWidget *parent_;
};

// The rest of the interface, which nothing in the program calls.

/// Asks under which name and in which format a picture is to be saved.
class TESavePictureDialog {
public:
    QString FileName;
    QString Title;

    bool Execute();
};
