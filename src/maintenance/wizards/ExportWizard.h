#pragma once

#include "foundation/rights/ProductRights.h"
#include "maintenance/exchange/Export.h"
#include "maintenance/wizards/ExchangeWizard.h"

class SampleGrid;

/// The wizard that gathers an `ExportFormat`, shows how the file will begin, and writes it.
class TfrmWeExport : public TfrmExchangeWizard {
public:
    static constexpr int RightsType = Right::Export;
    static constexpr int HelpContext = 480;

    TfrmWeExport();
    QString GetCaption() const override;

protected:
    void CreateControls() override;
    void tableChanged() override;

private:
    void addFieldsPage();
    void addLayoutPage();

    ExportFormat format() const;
    WizardPage *nextPage(WizardPage *proposed);
    WizardPage *leaveFormatPage();
    bool hasFieldsAndRows() const;
    void proposeExtension();
    void LoadFormat();

    void setFields(const QStringList &fields, int chosen);
    void RedrawPreview();
    void DoExport();

    ExportSample sample_;
    QStringList fields_;
    QString loadedFormat_;

    WizardPage *PageTable = nullptr;
    WizardPage *PageFichier = nullptr;
    WizardPage *PageListField = nullptr;
    WizardPage *PageTypeFichier = nullptr;
    WizardPage *PageFileName = nullptr;
    SampleGrid *TreelistFields = nullptr;
    TEImageEdit *cboRecordSeparator = nullptr;
    TECheckBox *chkListFields = nullptr;
    SampleGrid *TreeListPreview = nullptr;
    TEFileSaveEdit *edtFileName = nullptr;
};

/// Always true.
bool ShowExportWizard();
