// The jobs of a print screen: preview, paper, file and mail.

#include "printing/window/PrintScreen.h"

#include "controls/panels/PagesAndStatusBar.h"
#include "controls/pickers/FilePickers.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "platform/messages/ExportNotice.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "printing/output/MailDialog.h"
#include "printing/output/MailProgram.h"
#include "printing/output/PrinterDevice.h"
#include "printing/window/CriteriaPanel.h"
#include "printing/window/PagePreview.h"
#include "reports/script/ProductAdditions.h"
#include "screens/windows/RefusedEntries.h"
#include "widgets/editing/Refusals.h"

#include <QElapsedTimer>
#include <QPrinter>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

constexpr TextId NamelessJob{502};
constexpr TextId SaveTitle{511};

constexpr int MillisecondsBetweenEvents = 50;
constexpr int MillisecondsBeforeProgress = 500;

bool mayReplace(const QStringList &files)
{
    const QString first = QDir::toNativeSeparators(files.first());
    return confirm(files.size() == 1
                       ? Format(tr("Le fichier « %s » existe déjà. Voulez-vous le remplacer ?"), first)
                       : Format(tr("%d fichiers existent déjà, dont « %s ». Voulez-vous les remplacer ?"),
                                files.size(), first),
                   Answer::No);
}

/// Where the last export of this run went; at first a folder that the user will find again.
QString &exportFolder()
{
    static QString folder;
    for (const QString &candidate : {folder, GetSpecialFolder(SpecialFolder::Documents), QDir::homePath()})
        if (QFileInfo(candidate).isDir())
            return folder = candidate;
    return folder;
}

} // namespace

std::function<QString(const QString &, const ModelLoader &)> &modelDesigner()
{
    static std::function<QString(const QString &, const ModelLoader &)> designer;
    return designer;
}

bool TfrmNPrint::mayPrint(int rightsType)
{
    return rightsType == Right::None || CheckUserRight(rightsType, RightBit::Print, false);
}

QVariant TfrmNPrint::GetCompanyParamValue(const QString &name) const
{
    return GetParamText(name);
}

QVariant TfrmNPrint::GetPeriodParamValue(const QString &name) const
{
    if (!QStringList{"DateDu", "DateAu", "DateFinDu", "DateFinAu"}.contains(name, Qt::CaseInsensitive))
        return QString();
    return dayNumberOf(name);
}

QString TfrmNPrint::dayNumberOf(const QString &property) const
{
    const QVariant date = GetProperty(property);
    return QString::number(isEmpty(date) ? 0 : qint64(toDayNumber(valueAs<QDateTime>(date))));
}

bool TfrmNPrint::LoadModel()
{
    return guarded([this] {
        if (ModelFile().isEmpty())
            throw Error(Format(tr("Il n'y a aucun modèle d'impression dans le dossier « %s »."),
                               QDir::toNativeSeparators(JoinPath(GetReportPath(), Category))));
        settleLookups();
        report_.LoadFromFile(ModelFile());
        ApplyCriteria(nullptr);
        ApplySortChoice();
    });
}

/// Before paper or a file is made. A preview shows by itself what the criteria are.
bool TfrmNPrint::confirmCriteria()
{
    forgetRefusals(*tabApercu); // its zoom and page aren't printed
    return confirmRefusals(*this, tr("Continuer ainsi ?"));
}

bool TfrmNPrint::runJob(ReportDevice &device, bool previewing)
{
    if (busy_ || !(previewing || confirmCriteria()))
        return false;
    // The buttons are disabled meanwhile, which passes the focus on to the one that closes the screen.
    const QScopeGuard refocus([this, previewing, focused = QPointer(focusWidget())] {
        ActionList().Update();
        if (focused && !previewing)
            focused->setFocus();
    });
    const QScopedValueRollback busy(busy_, true);
    const BusyCursor cursor;
    if (!LoadModel())
        return false;
    const QScopeGuard taken([this] { RowsTaken(); });
    // Scripts read the criteria while events are handled, so these stay as they are.
    for (CriteriaPanel *panel : std::as_const(panels_))
        panel->setEnabled(false);
    const QScopeGuard enable([this] {
        for (CriteriaPanel *panel : std::as_const(panels_))
            panel->setEnabled(true);
    });

    std::optional<ProgressScope> progress;
    QElapsedTimer pause;
    pause.start();
    report_.OnProgress = [&](int pages) {
        RowsTaken();
        if (pause.elapsed() <
            (previewing || progress ? MillisecondsBetweenEvents : MillisecondsBeforeProgress))
            return;
        if (previewing) {
            ActionList().Update();
            QCoreApplication::processEvents();
        } else {
            if (!progress)
                progress.emplace();
            if (!progress->show({.text = Format(tr("Page %s"), pages), .canCancel = true}))
                report_.Cancel();
        }
        pause.restart();
    };
    const QScopeGuard forget([this] { report_.OnProgress = nullptr; });
    return report_.Print(device);
}

QString TfrmNPrint::jobName()
{
    settleLookups();
    // A dot would pass for an extension, and mail programs part attachments at commas.
    static const QRegularExpression unfit(R"([^\w -])", QRegularExpression::UseUnicodePropertiesOption);
    const QString name = QString(modelName() + ' ' + onlyRecord()).replace(unfit, "-").trimmed();
    return name.isEmpty() ? LoadText(NamelessJob) : name;
}

void TfrmNPrint::Preview()
{
    if (busy_)
        return;
    {
        const QScopedValueRollback quietly(busy_, true);
        pacMain->setCurrentWidget(tabApercu);
    }
    viewer_->Reset();
    viewer_->SetZoom(TEpViewer::WholePage);
    viewer_->setFocus();
    previewCurrent_ = runJob(viewer_->pages(), true);
    showViewerState();
}

bool TfrmNPrint::Print(bool force)
{
    if (busy_ || !(force || IsActive()))
        return false;
    const bool printed = printToPrinter();
    AfterPrint(printed);
    return printed;
}

bool TfrmNPrint::printToPrinter()
{
    if (!confirmCriteria())
        return false;
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(jobName());
    if (!printerChooser()(printer, this))
        return false;
    PrinterDevice device(printer);
    // A preview that was cancelled or failed holds only the beginning of the report.
    if (!onPreviewTab() || !previewCurrent_)
        return runJob(device, false);
    return guarded([&] {
        const BusyCursor cursor;
        for (int i = 0; i < viewer_->PageCount(); ++i)
            device.addPage(viewer_->pages().page(i));
        device.finish();
    });
}

void TfrmNPrint::SaveAs()
{
    if (!confirmCriteria())
        return;
    // The dialog gives a name without extension that of the chosen filter, and asks before it is replaced.
    const std::optional<QString> name = ExecuteFileDialog({.DefaultExt = Formats.value(0).Extension,
                                                           .Filter = Formats.GetFilter(),
                                                           .InitialDir = exportFolder(),
                                                           .Title = LoadText(SaveTitle),
                                                           .FileName = jobName(),
                                                           .Open = false});
    if (!name)
        return;
    exportFolder() = QFileInfo(*name).absolutePath();
    const TFormatDevice *format = Formats.FindByExtension(extensionOf(*name).mid(1));
    const QStringList files = ExportTo(*name, format ? format->Key : TFormatDevices::Archive, *name);
    if (!files.isEmpty())
        tellFileExported(files.first());
}

QStringList TfrmNPrint::ExportTo(QString fileName, const QString &formatKey, const QString &agreed)
{
    const TFormatDevice *format = Formats.FindByKey(formatKey);
    if (!format)
        format = Formats.FindByKey(TFormatDevices::Archive);
    CHECK_INVARIANT(format);
    if (extensionOf(fileName).isEmpty())
        fileName += '.' + format->Extension;

    const auto replaces = [agreed](QStringList existing) {
        existing.removeIf(
            [&](const QString &name) { return !agreed.isEmpty() && QFileInfo(name) == QFileInfo(agreed); });
        return existing.isEmpty() || mayReplace(existing);
    };
    const std::unique_ptr<ReportDevice> device = format->makeDevice(fileName);
    // The names of pictures depend on the number of pages.
    if (auto *pictures = dynamic_cast<PictureDevice *>(device.get()))
        pictures->OnReplace = replaces;
    else if (QFile::exists(fileName) && !replaces({fileName}))
        return {};
    return runJob(*device, false) ? device->files() : QStringList();
}

void TfrmNPrint::SendByMail(const QStringList &to, const QStringList &cc, const QStringList &bcc)
{
    if (!confirmCriteria())
        return;
    const auto dialog = ::create<TfrmMailInfo>(*cboModeles, Formats, mailFormat_, selectionInWords());
    if (dialog->ShowModal() != mrOk)
        return;
    SelectModel(dialog->ModelFile());
    mailFormat_ = dialog->FormatKey();

    TEMapi &sender = GetMapiSender();
    const QStringList files = ExportTo(JoinPath(sender.newAttachmentFolder(), jobName()), mailFormat_);
    if (!files.isEmpty())
        sender.SendMail({.to = to, .cc = cc, .bcc = bcc, .attachments = files});
}

void TfrmNPrint::Design()
{
    settleLookups();
    const QString saved = modelDesigner()(ModelFile(), [this](const QString &text) -> TEpReport & {
        report_.loadText(text);
        ApplyCriteria(nullptr);
        ApplySortChoice();
        return report_;
    });
    cboModeles->BuildList();
    SelectModel(saved);
    criterionEdited(nullptr);
}
