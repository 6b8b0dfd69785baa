#pragma once

#include "foundation/lists/ListTemplate.h"
#include "screens/list_editors/FieldPicker.h"

class TECheckBox;
class TEImageEdit;
class TESpinEdit;

/// Composes a column set: the fields that a list shows, the looks and part of each, and the list's options.
/// The keys of the master table always stay in it, hidden unless they are picked.
class TfrmDPropColumn : public FieldPicker {
public:
    static constexpr int HelpContext = 25;

    explicit TfrmDPropColumn(const DefinitionRequest &request);

protected:
    void CreateControls() override;
    bool CanAccept() override;

    AppObj::TNamedCollection &fields() override { return columnSet_.Columns(); }
    QStringList pickedPaths() override;
    void addField(const QString &path) override;
    void removeField(const QString &path) override;
    void removeAllFields() override;
    void showProperties() override;
    bool isGreyed(const QString &path) const override;

private:
    Form::Item declareProperties();
    Form::Item declareOptions();
    void connectProperties();
    void showOptions();
    void takeStandardColumns();

    TListTemplate columnSet_;
    bool showing_ = false;

    QWidget *grpProperty = nullptr;
    TESpinEdit *sedPropWidth = nullptr;
    TESpinEdit *sedPropGroupIndex = nullptr;
    TEImageEdit *cboPropSummary = nullptr;
    TEImageEdit *cboPropOrder = nullptr;
    TEImageEdit *cboPropFixed = nullptr;
    TECheckBox *chkPropItalic = nullptr;
    TECheckBox *chkPropBold = nullptr;
    TECheckBox *chkPropPreview = nullptr;

    TESpinEdit *sedOptPreviewLines = nullptr;
    TESpinEdit *sedOptDefaultRowHeight = nullptr;
    TECheckBox *chkOptShowSummaryFooter = nullptr;
    TECheckBox *chkOptShowRowFooter = nullptr;
};

/// `mrOk` when a column set has been saved.
TModalResult EditColumnSet(const DefinitionRequest &request);
