#pragma once

#include "printing/window/PrintScreen.h"
#include "reports/designer/ModelEditor.h"
#include "screens/windows/Dialog.h"

class CodePage;
class DataPage;
class DesignPage;
class PreviewPage;
class QTabWidget;
struct FileDialog;

/// The window of the report designer: its four tabs, and the file of the model.
///
/// It writes files of one extension only, whichever was opened and whatever name is typed, and replaces none
/// that the user hasn't opened or agreed to. It asks before changes are lost, and holds nothing of the
/// database.
class TfrmReportDesigner : public TfrmDialog {
public:
    static constexpr TextId CaptionText{1214};
    static constexpr int HelpContext = 43;

    /// `editor` stays the caller's, and holds the model to begin with. `extension` has no dot.
    TfrmReportDesigner(ModelEditor &editor, QString extension, ModelLoader forPreview);

    ModelEditor &editor() const { return editor_; }
    /// Empty when nothing was saved.
    const QString &savedFile() const { return savedFile_; }

protected:
    void CreateControls() override;
    void closing() override;
    bool CanReject() override;
    void keyPressEvent(QKeyEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void createPages();
    void createCommands();
    void createMenus();
    void showTitle();
    void showFault(const QString &message);

    // Each is false when the user gave up.
    bool mayDropChanges();
    bool save();
    bool saveAs();
    void openOther();
    void write(const QString &path);
    QString withOwnExtension(const QString &path) const;
    FileDialog fileDialog(const QStringList &extensions) const;

    void restoreLayout();
    void storeLayout() const;

    ModelEditor &editor_;
    QString extension_;
    ModelLoader forPreview_;
    QString savedFile_;
    QString folder_; ///< of the last model that had a file
    QTabWidget *tabs_ = nullptr;
    DesignPage *design_ = nullptr;
    DataPage *data_ = nullptr;
    CodePage *code_ = nullptr;
    PreviewPage *preview_ = nullptr;
};
