#pragma once

#include "screens/windows/RecordForm.h"

class Bar;
class ColumnConfigs;
class Doubts;
class RowNode;
class TEdxBarDockControl;
class TEdxTreeList;
class TreeColumn;
class TVyNodePce;
class TVyPce;
class TVyTreeListPce;

/// The base of the record forms of documents: a page with a header, the lines with their commands, and a
/// footer. It computes nothing: every change goes through the document.
///
/// A subclass declares header and footer and arranges the standard columns. What is enabled is worked out
/// anew after each load, in `SetupAfterLoad`.
class TfrmNDFPce : public TfrmNDForm {
public:
    TfrmNDFPce();
    ~TfrmNDFPce() override;

    TVyPce &document() const;

    bool IsEditingInPlace() const override;
    bool KeyDown(QKeyEvent &key) override;
    QSize sizeHint() const override;

    // The rest of the interface, which nothing in the program calls.

    /// Lets the user pick in the list of a record screen, modally and without editing, for `caller`.
    static void OpenPickModal(WindowId caller, WindowId &picker, int recordId, int filterId = -1,
                              const QVariant &key = nullValue());

protected:
    /// A command of a tree list's menu and tool bar.
    struct ListCommand {
        const char *name = nullptr; ///< none: a separator
        TextId caption = {};
        const char *shortcut = "";
        int picture = -1;
        std::function<void()> execute = {};
        std::function<bool()> enabled = {}; ///< none: always
    };
    struct ShownWidth {
        TreeColumn *column; ///< null is passed over
        int width;
    };

    // The three parts of the first page
    virtual Form::Item declareHeader() = 0;
    /// The base gives the lines.
    virtual Form::Item declareBody();
    virtual Form::Item declareFooter() { return {}; }

    virtual void SetStandardColumns() = 0;
    virtual void AddBuiltInConfigs(ColumnConfigs &) {}
    /// After a load and after the start of a new document.
    virtual void SetupAfterLoad();
    virtual void LookupArticle();

    TVyTreeListPce &lines() const;
    /// Whether the lines may no longer change.
    bool isLocked() const;
    /// The user may only look at it.
    bool isReadOnly() const;
    /// Shows these alone, in this order; in debug mode the others too.
    void showColumns(const QList<ShownWidth> &shown);
    /// `view` under a tool bar of the commands, which are also its menu.
    QWidget *listPanel(TEdxTreeList &view, const QList<ListCommand> &commands);
    void focusLines();
    void commitEditors();
    /// Adds what somebody has probably left unfinished, and is about to save.
    virtual void addDoubts(Doubts &doubts);

    QString titleOfRecord() const override;
    TFormProperties *createFormProperties() override;
    void CreateControls() override;
    void DataChanged() override;
    bool DoPost() override;
    bool PostData() override;
    void SetFlat(bool flat) override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;
    void NavigatorClosed(WindowId window) override;
    QStringList GetPrintParamNames() const override { return {"DocDu", "DocAu", "DateDu", "DateAu"}; }
    QVariantList GetPrintParamValues() const override;

    QWidget *tabDetail = nullptr;
    QWidget *edtNumDoc = nullptr;

private:
    void toggleFullScreen();

    // LineCommands.cpp
    QList<ListCommand> lineCommands();
    void connectLines();
    void createColumnConfigs(QMenu &menu);
    bool passToEditor(const char *slot) const;
    void copyLines();
    void cutLines();
    void pasteLines();
    void saveLineAsArticle();
    void articleButtonClicked(int index);
    void takeArticles(const QVariantList &keys);

    QWidget *pnlEntete = nullptr;
    QWidget *pnlPied = nullptr;
    TEdxTreeList *linesView_ = nullptr; ///< null in a form that shows no lines
    Bar *formattingBar_ = nullptr;
    std::unique_ptr<ColumnConfigs> columnConfigs_;
    /// After a scanned bar code, Enter leads to the next one; false when there was none.
    bool goOnScanning();

    WindowId articlePicker_ = WindowId::None;
    RowNode *oddLine_ = nullptr; ///< to which the user goes back, instead of saving
    bool fullScreen_ = false;
    bool maximizedBefore_ = false;
};
