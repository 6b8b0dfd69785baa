#pragma once

#include "controls/edits/ListEdits.h"

class QFileInfo;

enum TFileAttr {
    ftReadOnly = 1,
    ftHidden = 2,
    ftSystem = 4,
    ftVolumeID = 8, ///< no file has it
    ftDirectory = 16,
    ftArchive = 32, ///< every plain file has it
    ftNormal = 64
};
Q_DECLARE_FLAGS(TFileType, TFileAttr)
Q_DECLARE_OPERATORS_FOR_FLAGS(TFileType)

/// The files of a folder, mask after mask and by name. Its value is a full path.
///
/// The list is built when it is shown, when a setting changes from then on, and by `BuildList`; a value
/// that is then no longer in it is emptied.
class TEComboBoxFile : public TEImageEdit {
    Q_OBJECT
public:
    explicit TEComboBoxFile(QWidget *parent = nullptr);

    /// Delete and Backspace empty the value.
    bool AllowClearKey = true;

    /// Empty: the current folder.
    const QString &Directory() const { return directory_; }
    void SetDirectory(const QString &directory) { change(directory_, directory); }
    /// Several are separated by ";".
    const QString &Mask() const { return mask_; }
    void SetMask(const QString &mask) { change(mask_, mask); }

    /// The folder of the path becomes `Directory`; a name with "*" or "?" becomes `Mask`.
    void SetValue(const QVariant &value) override;
    void BuildList();

    // The rest of the interface, which nothing in the program calls.

    TFileType FileType() const { return fileType_; }
    void SetFileType(TFileType type) { change(fileType_, type); }
    bool ShowExtension() const { return showExtension_; }
    void SetShowExtension(bool show) { change(showExtension_, show); }
    bool AddEmptyLineFirst() const { return emptyLineFirst_; }
    void SetAddEmptyLineFirst(bool add) { change(emptyLineFirst_, add); }

protected:
    virtual int pictureOf(const QString &path) const;
    virtual QString captionOf(const QFileInfo &file) const;

    void showEvent(QShowEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    template <class T>
    void change(T &setting, const T &value)
    {
        if (std::exchange(setting, value) != value && built_)
            BuildList();
    }
    void listFiles();
    QString listed(const QString &path) const;

    QString directory_;
    QString mask_ = "*.*";
    TFileType fileType_ = ftNormal;
    bool showExtension_ = false;
    bool emptyLineFirst_ = false;
    bool built_ = false;
};

/// The report models of a category: the user's own first, then those that were shipped. Of two with one name,
/// the caption tells which one was shipped.
class TEComboBoxReport : public TEComboBoxFile {
    Q_OBJECT
public:
    explicit TEComboBoxReport(QWidget *parent = nullptr);

    const QString &ExtensionStd() const { return extensionStd_; }
    void SetExtensionStd(const QString &extension);
    const QString &ExtensionSys() const { return extensionSys_; }
    void SetExtensionSys(const QString &extension);
    const QString &ReportPath() const { return reportPath_; }
    void SetReportPath(const QString &path);
    const QString &Category() const { return category_; }
    void SetCategory(const QString &category);

    /// Without a path, the chosen model.
    bool IsSystemReport(const QString &path = {}) const;

protected:
    int pictureOf(const QString &path) const override;
    QString captionOf(const QFileInfo &file) const override;

private:
    void updateMask();

    QString extensionStd_;
    QString extensionSys_;
    QString reportPath_;
    QString category_;
};
