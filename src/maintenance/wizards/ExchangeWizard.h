#pragma once

#include "maintenance/exchange/SavedFormats.h"
#include "screens/windows/WizardDialog.h"

class QLabel;
class QListWidget;
class QProgressBar;
class TECheckBox;
class TEEdit;
class TEFileSaveEdit;
class TEImageEdit;
class TEPickEdit;
class TERadioManager;

/// What the wizards of the import and the export share: the choice of a table, of its fields, of separator
/// and quote, the saved formats and the progress of the run. Each gives the controls for a page to take.
class TfrmExchangeWizard : public TfrmWizard {
protected:
    /// The texts that each wizard has for itself.
    struct Texts {
        TextId caption;
        TextId fieldsOfTable;
        TextId noQuote;
        TextId loadAgain;
        TextId formatSaved;
    };
    TfrmExchangeWizard(Exchange exchange, const Texts &texts);

    Form::Item tableList();
    /// For leaving that page: false while no table is selected. Another one than before starts all afresh.
    bool takeSelectedTable();
    TTableIO &table() const { return *table_; }
    virtual void tableChanged() = 0;
    /// Its caption as part of a file's name.
    QString tableFileName() const;

    Form::Item tableLabel();
    /// Its values are the names of columns.
    Form::Item fieldList();
    void addOfferedFields();
    QString captionOf(const QString &field) const;

    /// `changed` runs for the user's changes only.
    Form::Item delimiterControls(const std::function<void()> &changed);
    QString separator() const;
    QString quote() const;
    void setDelimiters(const QString &separator, const QString &quote);

    Form::Item formatList();
    QString chosenFormat() const;
    bool userWantsFormatAgain() const;
    Form::Item formatSaveControls();
    /// An empty name stands for the usual one of the table.
    void proposeFormatName(const QString &name = {});
    /// If that is ticked; asks before it replaces one. A failure is shown and stops nothing.
    void SaveFormat(const std::function<void(const QString &path)> &save);

    Form::Item runControls(const QString &invitation);
    void showRunning(bool running);
    /// Moves the bar and lets Cancel be pressed; false when it was.
    bool showProgress(int row, int total);

    TEImageEdit *cboFields = nullptr;
    QLabel *lblProgress = nullptr;

private:
    void delimitersEdited();

    const Exchange exchange_;
    const Texts texts_;
    TTablesIO TablesIO;
    TTableIO *table_ = nullptr;
    std::function<void()> delimitersChanged_;
    bool settingDelimiters_ = false;

    QListWidget *lvwTables = nullptr;
    QLabel *lblTable = nullptr;
    TERadioManager *radSeparator = nullptr;
    TEEdit *edtAutre = nullptr;
    TEImageEdit *cboFieldDelimiter = nullptr;
    TEPickEdit *cboFormatFile = nullptr;
    TECheckBox *chkSaveFormat = nullptr;
    TEFileSaveEdit *edtFormatFileSave = nullptr;
    QLabel *lblTerminer = nullptr;
    QProgressBar *progressBar_ = nullptr;
};
