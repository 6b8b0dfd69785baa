#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "printing/output/FormatDevices.h"
#include "printing/window/CriteriaDeclarations.h"
#include "reports/Report.h"
#include "screens/windows/Navigator.h"
#include "screens/windows/SelectedRecords.h"

#include <list>

class CriteriaPanel;
class IEDataControl;
class TEButtonEdit;
class TECheckBox;
class TEComboBoxReport;
class TECurrencyEdit;
class TEDateEdit;
class TEImageEdit;
class TELabel;
class TEPageControl;
class TEPickDateList;
class TEpViewer;
class TFilterPredicates;
class QStatusBar;

class TFormPropertiesNP : public TFormProperties {
    Q_OBJECT
    TEXT_SETTING(ReportName)
    SETTING(bool, UseModeleFromRecord, false)
    TEXT_SETTING(MailFormat)

public:
    using TFormProperties::TFormProperties;
};

/// Where the look-up edit of a criterion finds its records.
struct CriterionLookup {
    int listId = -1;
    QString table;
    QString keyField;
    QString field;        ///< what the edit holds
    QString captionField; ///< shown beside it; empty: nothing
    int option = -1;      ///< the tab on which the list opens
    int formId = -1;      ///< of the record, where it isn't the list's own
};

struct CriterionRange {
    TEButtonEdit *from = nullptr;
    TEButtonEdit *to = nullptr;
};

/// The window through which every report is previewed, printed, saved and mailed.
///
/// Each of these loads the model afresh and applies the criteria as they stand; when either fails the user is
/// told and nothing is produced. It runs one job at a time, during which it handles events and doesn't close.
/// A subclass names its category folder and declares its criteria.
class TfrmNPrint : public TfrmNavigator {
public:
    static constexpr int WindowImage = Picture::FilePrint;
    static constexpr int HelpContext = 40;
    /// For the `static bool CanOpen()` of a subclass that has a rights type.
    static bool mayPrint(int rightsType);

    TfrmNPrint();
    ~TfrmNPrint() override;

    // The criteria by name, whatever its case. One without a control reads as Empty and ignores what it is
    // given.
    QVariant GetProperty(const QString &name) const;
    void SetProperty(const QString &name, const QVariant &value);
    /// Puts all criteria back to how the screen opened and sets these; one empty name stands for both key
    /// properties. Without any names, what the user has set himself stays. False after a value was refused,
    /// which is shown.
    bool SetProperties(const QStringList &names, const QVariantList &values);

    // Invalid when empty, and without such a period.
    QDate DateDu() const { return valueAs<QDate>(GetProperty("DateDu")); }
    QDate DateAu() const { return valueAs<QDate>(GetProperty("DateAu")); }
    QDate DateFinDu() const { return valueAs<QDate>(GetProperty("DateFinDu")); }
    QDate DateFinAu() const { return valueAs<QDate>(GetProperty("DateFinAu")); }
    /// One of `Period::Code`, for the period.
    void SetPeriodCode(int code);

    /// The full name of the chosen model; empty when the folder has none.
    QString ModelFile() const;
    void SelectModel(const QString &fileName);
    void SetPrintMode(TPrintMode mode) override;

    void Preview();
    bool Print(bool force) override;
    void SaveAs();
    /// A name without extension gets that of the format. The user is asked before a file is replaced, unless
    /// it is `agreed`. Gives the files; none when he declined or the job failed.
    QStringList ExportTo(QString fileName, const QString &formatKey, const QString &agreed = {});
    void SendByMail(const QStringList &to = {}, const QStringList &cc = {}, const QStringList &bcc = {});
    TEpViewer &Viewer() const { return *viewer_; }

    bool CanClose() const override { return !busy_; }
    bool CanPrint() const override;
    bool CanGoFirst() const override { return CanGoPriorPage(); }
    bool CanGoLast() const override { return CanGoNextPage(); }
    bool CanGoNextPage() const override;
    bool CanGoPriorPage() const override;
    void GoFirst() override;
    void GoLast() override;
    void GoNext() override { GoNextPage(); }
    void GoNextPage() override;
    void GoPrior() override { GoPriorPage(); }
    void GoPriorPage() override;
    void CancelEdit() override { report_.Cancel(); }
    bool KeyDown(QKeyEvent &key) override;
    void LoadFormProperties() override;
    void SaveFormProperties() override;

protected:
    // For subclasses to fill

    /// Sets `Category`, `KeyFromProperty` and `KeyToProperty`.
    virtual void InitCategory();
    /// Adds to `SortOrders`.
    virtual void FillSortOrders() {}
    /// Adds to `Criteria` and `Tabs`.
    virtual void DefineCriteria() {}
    virtual void BuildCriteria();
    /// Builds the controls of a kind that is no period.
    virtual void AddCriterion(const TOptionsParam &) {}
    /// To that view; without one, to all of the model.
    virtual void ApplyCriteria(ReportDataView *view);
    /// `control` is null when it was the model.
    virtual void CriterionChanged(QObject * /*control*/) {}
    /// False after the user has been told why not.
    virtual bool LoadModel();
    /// After `LoadModel` has succeeded, as soon as the job no longer reads the company; it may come again.
    virtual void RowsTaken() {}
    virtual void AfterPrint(bool /*printed*/) {}
    virtual void RegisterFormats() { Formats = TFormatDevices::standard(); }
    /// Whether it offers the sort choice.
    virtual bool HasPropertyTab() const { return true; }
    virtual bool CanSendMail() const { return true; }
    virtual bool CanDesign() const;
    virtual int GetRightsId() const { return Right::None; }
    virtual QString GetReportPath() const;
    virtual QString GetSettingsFileName() const;
    /// The number or code of the only record that the criteria leave, if they do.
    virtual QString onlyRecord() const { return {}; }
    virtual QVariant GetCompanyParamValue(const QString &name) const;
    virtual QVariant GetPeriodParamValue(const QString &name) const;

    QString Category;
    QString KeyFromProperty;
    QString KeyToProperty;
    QStringList SortOrders; ///< each like "PceVenEnt.veDate;PceVenEnt.veNumero;"; empty: the model's own
    TOptionsParams Criteria;
    TRegTabs Tabs;
    TFormatDevices Formats;

    // Building criteria (PrintCriteria.cpp). Each control reports its changes by itself.

    /// Makes the tab when it isn't there.
    CriteriaPanel &GetTabPanel(const QString &tab = PropertyTab);
    void AddSeparator(const QString &caption, const QString &tab = PropertyTab);
    TECheckBox *AddCheckBox(const QString &caption, bool checked, const QString &tab = PropertyTab);
    TEImageEdit *AddImageEdit(const QString &caption, const QString &tab = PropertyTab);
    /// `column` 2 puts it beside the edit before it.
    TEButtonEdit *AddLookupEdit(int column, const QString &caption, const CriterionLookup &lookup,
                                const QString &tab = PropertyTab);
    CriterionRange AddLookupRange(bool sameRow, const QString &caption, const CriterionLookup &lookup,
                                  const QString &suffix, const QString &tab = PropertyTab);
    void AddPeriod(const QString &tab = PropertyTab, const QString &caption = {});
    void AddEndPeriod(const QString &tab = PropertyTab, const QString &caption = {});
    void AddSortChoice(const QString &tab = PropertyTab);
    void criterionEdited(QObject *control);

    struct Property {
        std::function<QVariant()> read;
        std::function<void(const QVariant &)> write; ///< none: it is only read
        QVariant initial;
        std::function<void()> reset; ///< of one that is only read, and that the user can change
    };
    void publish(const QString &name, Property property);
    /// The control takes the name too, unless it has one.
    void publish(const QString &name, QWidget *control);
    /// As models get a date: `NoDate` when it is empty, 0 without its control.
    QString dayNumberOf(const QString &property) const;

    // Applying criteria (PrintSelection.cpp)

    /// A blank value adds nothing; one that doesn't suit its column throws.
    void AddCriterionValue(const QString &table, const QString &field, const QVariant &value,
                           ViewCriterion::Test test, ReportDataView *view, bool masterOnly = false);
    void AddRangeValues(const TOptionsParam &criterion, const QVariant &from, const QVariant &to,
                        ReportDataView *view);
    void ApplySortChoice();
    /// The records to which the print is limited, in words; empty when it isn't.
    QString selectionInWords() const;

    bool UseFilterPredicates = false; ///< each criterion also goes to `FilterPredicates`
    bool UseWhereText = false;        ///< criteria and order go to the two texts instead of the model
    QString WhereText;
    QString OrderByText;
    TFilterPredicates &FilterPredicates();

    TEpReport &Report() { return report_; }
    /// Adds a button under the screen's own or, when it is `foremost`, between them and the model.
    void addCommand(QAction &action, bool foremost = false);

    TFormProperties *createFormProperties() override { return new TFormPropertiesNP(this); }
    void CreateControls() override;
    void closeEvent(QCloseEvent *event) override;
    void focusFirst() override;

private:
    struct LookupEdit {
        TEButtonEdit *edit;
        CriterionLookup lookup;
        TELabel *caption = nullptr;
        TEButtonEdit *to = nullptr; ///< of a range that it begins
        bool unsettled = false;
    };

    // PrintScreenWindow.cpp
    void createActions();
    QWidget *createSystemPanel();
    QWidget *createPreviewTab();
    void fillModels();
    void tabChanged();
    void showViewerState();
    bool onPreviewTab() const;
    TFormPropertiesNP &settings() const { return static_cast<TFormPropertiesNP &>(FormProperties()); }

    // PrintCriteria.cpp
    TEPickDateList *addPeriodGroup(const QString &tab, const QString &caption, const QString &name);
    void settleLookup(LookupEdit &lookup);
    void settleLookups();
    void addSelectionBox();
    void rememberInitialValues();

    // PrintSelection.cpp
    QList<ReportDataView *> viewsOf(ReportDataView *view) const;
    void addBaseFilter(ReportDataView *view);
    void addSelection(ReportDataView *view);

    // PrintScreen.cpp
    bool confirmCriteria();
    bool runJob(ReportDevice &device, bool previewing);
    bool printToPrinter();
    QString modelName() const;
    /// "Factura FA00000012": fit for the name of a file, without extension.
    QString jobName();
    void Design();

    CallbackPipeline companyPipeline_;
    CallbackPipeline periodPipeline_;
    TEpReport report_;
    std::unique_ptr<TFilterPredicates> predicates_;
    QHash<QString, Property> properties_; ///< by name in lower case
    QHash<QString, CriteriaPanel *> panels_;
    std::list<LookupEdit> lookups_;
    SelectedRecords selection_;
    TECheckBox *onlySelected_ = nullptr; ///< hidden while there is no selection
    QString mailFormat_;
    bool isPreset_ = false; ///< by another window
    bool settingValue_ = false;
    bool busy_ = false;
    bool previewCurrent_ = false;

    TEPageControl *pacMain = nullptr;
    QWidget *tabApercu = nullptr;
    QWidget *pnlSystem = nullptr;
    TEComboBoxReport *cboModeles = nullptr;
    TECurrencyEdit *cuePage = nullptr;
    TECurrencyEdit *cueZoom = nullptr;
    QStatusBar *StatusBar = nullptr;
    TEpViewer *viewer_ = nullptr;
    TEPickDateList *periodPicker_ = nullptr;
    TEImageEdit *sortChoice_ = nullptr;
    TECheckBox *sortDescending_ = nullptr;
};

/// Gives the report that prints the text of a model with a screen's pipelines and criteria.
using ModelLoader = std::function<TEpReport &(const QString &modelText)>;

/// Opens a model in the designer and returns when that has closed, with the file that was saved last, if any.
/// "Modify the model" is hidden while there is none.
std::function<QString(const QString &modelFile, const ModelLoader &forPreview)> &modelDesigner();

// The rest of the interface, which nothing in the program calls.

/// Empty for an empty date.
QString DateToCriterionText(QDate date);
