#pragma once

#include "foundation/rights/ProductRights.h"
#include "maintenance/exchange/ImportFile.h"
#include "maintenance/wizards/ExchangeWizard.h"

class SampleGrid;
class TEFileOpenEdit;
class TEFixedFileImport;

/// The wizard that gathers an `ImportFormat` and runs the import. The layout is what its controls say; the
/// fields stay mapped as long as the lines are cut the same way.
class TfrmWeImport : public TfrmExchangeWizard {
public:
    static constexpr int RightsType = Right::Import;
    static constexpr int HelpContext = 470;

    TfrmWeImport();
    QString GetCaption() const override;

protected:
    void CreateControls() override;
    void tableChanged() override;

private:
    void addFilePages();
    void addKindPage();
    void addColumnPages();

    QString fileName() const;
    /// Opened again when it has changed.
    ImportFile &file();
    TextLayout textLayout() const;
    int sampleSize() const;

    WizardPage *nextPage(WizardPage *proposed);
    WizardPage *priorPage(WizardPage *proposed) const;
    WizardPage *leaveFilePage();
    WizardPage *leaveKindPage();
    WizardPage *enterMapPage();
    WizardPage *LoadFormat();

    /// Forgets what was chosen for another file, and analyses this one.
    bool startOnFile();
    bool analyseFile();
    QString describe(const TextLayout &guess) const;
    void blockKindPage(bool blocked);
    void showFirstLines();
    void detectDelimiters();
    void showDelimitedSample();
    void showFixedSample();
    void showMapping();
    void mapChosenColumn();
    /// Asks when no column has the records' codes, as in a supplier's list with his own references.
    bool userWantsNewRecords(ImportFile &source);
    void DoImport();

    std::unique_ptr<ImportFile> file_;
    QString analysedFile_;
    QString loadedFormat_;
    std::optional<bool> preparedFixed_; ///< the kind for which separator or markers have been proposed
    ImportFormat mapping_;              ///< the fields, and the layout that they were chosen for
    struct {
        int from = -1, by = -1;
    } taken_; ///< the column that lost its field to the chosen one
    int greyedLines_ = 0;

    WizardPage *PageTable = nullptr;
    WizardPage *PageFichier = nullptr;
    WizardPage *PageTypeFichier = nullptr;
    WizardPage *PageFixed = nullptr;
    WizardPage *PageDelimited = nullptr;
    WizardPage *PageMapField = nullptr;
    WizardPage *PageSaveFormat = nullptr;
    TEFileOpenEdit *edtFileName = nullptr;
    QLabel *lblTypeAPriori = nullptr;
    QWidget *kindControls_ = nullptr;
    TERadioManager *radKind = nullptr;
    TEEdit *edtFirstLine = nullptr;
    TEEdit *edtNbExemple = nullptr;
    TECheckBox *chkDosFile = nullptr;
    SampleGrid *TreeListExemple = nullptr;
    TEFixedFileImport *AFixedFileImport = nullptr;
    SampleGrid *TreeListDelimited = nullptr;
    SampleGrid *TreeListFields = nullptr;
};

/// Always true.
bool ShowImportWizard();
