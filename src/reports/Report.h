#pragma once

#include "reports/ReportEnvironment.h"
#include "reports/data/DataView.h"
#include "reports/model/Bands.h"

class ReportDevice;

/// A whole report model: paper, data views, bands and scripts.
///
/// In memory its scripts and charts name pipelines by display name and fields by alias; its text holds tokens
/// and field names instead, so that it doesn't depend on a language. Printing never changes it, whatever its
/// scripts do, and a model that is damaged or hostile ends with an error that names the place.
///
///     TEpReport report;
///     report.Pipelines = {&company, &criteria};
///     report.LoadFromFile(path);
///     for (ReportDataView *view : report.dataViews())
///         view->restrict({"PceVenEnt", "veNumero", ViewCriterion::Equal, number});
///     PdfDevice pdf(name);
///     report.Print(pdf);
class TEpReport : public BandedReport {
    Q_OBJECT
    Q_PROPERTY(int PaperWidth MEMBER PaperWidth)
    Q_PROPERTY(int PaperHeight MEMBER PaperHeight)
    Q_PROPERTY(int MarginLeft MEMBER MarginLeft)
    Q_PROPERTY(int MarginTop MEMBER MarginTop)
    Q_PROPERTY(int MarginRight MEMBER MarginRight)
    Q_PROPERTY(int MarginBottom MEMBER MarginBottom)
    Q_PROPERTY(int Columns MEMBER Columns)
    Q_PROPERTY(int ColumnPitch MEMBER ColumnPitch)
    Q_PROPERTY(QString OnEndPage MEMBER OnEndPage)
    Q_PROPERTY(int PageNo MEMBER PageNo STORED false)
    Q_PROPERTY(bool Continues MEMBER Continues STORED false)

public:
    TEpReport();

    int PaperWidth = 210'000;
    int PaperHeight = 297'000;
    int MarginLeft = 15'000;
    int MarginTop = 15'000;
    int MarginRight = 15'000;
    int MarginBottom = 15'000;
    int Columns = 1;     ///< for labels: so many details stand side by side
    int ColumnPitch = 0; ///< from one column to the next; 0 shares the width between the margins
    QString OnEndPage;   ///< runs before the page footer prints

    // For scripts.
    int PageNo = 0;         ///< within the current document
    bool Continues = false; ///< at the end of a page: it is full, and the same document goes on

    /// Those that the program offers, such as the company's data. They stay the caller's, and are set before
    /// a model is loaded.
    QList<const CallbackPipeline *> Pipelines;
    /// Set by the designer: a model that is loaded gets the aliases of this dictionary.
    const TroCustomDictionary *DesignerDictionary = nullptr;
    /// Where the model was loaded from or saved to.
    QString FileName;

    /// Replace the whole model. When they throw, it is empty, so nothing stale can be printed.
    void LoadFromFile(const QString &path);
    void loadText(const QString &text);
    void SaveToFile(const QString &path);
    QString saveText();

    QList<ReportDataView *> dataViews() const { return parts<ReportDataView>(); }
    /// The name of its file without folder and extension; without a file, its own.
    QString modelName() const;

    /// Gives all pages to `device` and finishes its job. Otherwise the job is abandoned and this throws:
    /// `EAbort` after `Cancel`, else an error that names the model and the place in it.
    void print(ReportDevice &device, ReportEnvironment environment);
    /// The same on the open company, and an error is shown to the user. True when the job is complete.
    bool Print(ReportDevice &device);

    /// Called after each page and during a slow one, with the pages laid out so far; the place to handle
    /// events.
    std::function<void(int pages)> OnProgress;
    /// For `OnProgress` and the device: ends the running job.
    void Cancel() { cancelled_ = true; }

    QString place() const override;
    bool canHold(const QObject &object) const override;

    // The rest of the interface, which nothing in the program calls.

    /// The files of the last job; none when it didn't complete.
    const QStringList &GetExportedFiles() const { return exportedFiles_; }
    void DeleteExportedFiles() const;

private:
    void clear();
    std::unique_ptr<TEpReport> copy() const;
    Error withModelName(const Error &error) const;

    QStringList exportedFiles_;
    bool printing_ = false;
    bool cancelled_ = false;
};

/// A component that the designer offers.
struct PaletteItem {
    QString page;
    int position = 0;
    QString className;
};

/// Makes the components and the general script functions known; only the first call does anything.
void RegisterReportItems();
const QList<PaletteItem> &reportPalette();

/// The full names of the models in a category's folder below the options' report folder: the user's own, then
/// those that were shipped, each in alphabetical order.
QStringList reportModelsIn(const QString &category);
