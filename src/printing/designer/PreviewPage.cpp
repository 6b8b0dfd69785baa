#include "printing/designer/PreviewPage.h"

#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "printing/window/PagePreview.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLabel>
#include <QScopedValueRollback>

namespace {
constexpr int MillisecondsBetweenEvents = 50;
}

PreviewPage::PreviewPage(ModelEditor &editor, ModelLoader loader)
    : DesignerPage(editor), loader_(std::move(loader)), viewer_(new TEpViewer),
      actions_(new TEActionList(this))
{
    QBoxLayout &column = plainColumn(*this);
    createToolRow(addToolRow(column));

    faultBar_ = new QWidget;
    QBoxLayout &faultRow = addToolRow(plainColumn(*faultBar_));
    faultRow.addWidget(fault_ = makeFaultLabel("previewFault"), 1);
    addToolButtons(faultRow,
                   {InitAction(*actions_, {"actShowFault", tr("Aller à l'erreur"), Picture::ItemCur,
                                           [this] { OnShowFault(fault_->text()); }})},
                   true);
    column.addWidget(faultBar_);
    faultBar_->hide();

    viewer_->setObjectName("viewer");
    column.addWidget(viewer_, 1);
    setFocusProxy(viewer_);
    connect(viewer_, &TEpViewer::changed, this, [this] { showState(); });
}

void PreviewPage::createToolRow(QBoxLayout &row)
{
    const auto add = [this](const char *name, const QString &caption, int picture,
                            std::function<void()> execute) {
        return InitAction(*actions_, {name, caption, picture, std::move(execute),
                                      enabledWhen([this] { return viewer_->PageCount() > 0; })});
    };
    const auto zoomBy = [this](int step) {
        return [this, step] { viewer_->SetZoomPercentage(viewer_->ZoomPercentage() + step); };
    };
    const auto turnBy = [this](int step) {
        return [this, step] { viewer_->GotoPage(viewer_->PageNumber() + step); };
    };
    addToolButtons(row,
                   {add("actEntirePage", tr("Page entière"), Picture::PrnEntirePage,
                        [this] { viewer_->SetZoom(TEpViewer::WholePage); }),
                    add("actPageWidth", tr("Largeur de page"), Picture::PrnPageWidth,
                        [this] { viewer_->SetZoom(TEpViewer::PageWidth); }),
                    add("actZoomOut", tr("Zoom arrière"), Picture::ZoomOut, zoomBy(-TEpViewer::ZoomStep)),
                    add("actZoomIn", tr("Zoom avant"), Picture::ZoomIn, zoomBy(TEpViewer::ZoomStep))});
    addToolButtons(row, {add("actFirst", tr("Premier"), Picture::DbFirst, [this] { viewer_->GotoPage(1); }),
                         add("actPrior", tr("Précédent"), Picture::DbPrior, turnBy(-1)),
                         add("actNext", tr("Suivant"), Picture::DbNext, turnBy(1)),
                         add("actLast", tr("Dernier"), Picture::DbLast,
                             [this] { viewer_->GotoPage(viewer_->PageCount()); })});
    position_ = new QLabel;
    position_->setObjectName("position");
    row.addWidget(position_, 1);
    addToolButtons(row,
                   {InitAction(*actions_, {"actCancel", tr("Annuler"), Picture::Cancel, [this] { cancel(); },
                                           enabledWhen([this] { return running_; })})},
                   true);
}

void PreviewPage::cancel()
{
    isWanted_ = false;
    if (printing_)
        printing_->Cancel();
}

void PreviewPage::refresh()
{
    cancel();
    isWanted_ = true;
    // The tab is painted first, and a run that is under way gets the time to end.
    QMetaObject::invokeMethod(
        this, [this] { run(); }, Qt::QueuedConnection);
}

void PreviewPage::hideEvent(QHideEvent *)
{
    cancel();
}

void PreviewPage::run()
{
    if (running_)
        return;
    while (std::exchange(isWanted_, false)) {
        const QScopedValueRollback running(running_, true);
        faultBar_->hide();
        fault_->clear();
        isComplete_ = false;
        viewer_->Reset();
        try {
            print();
            isComplete_ = true;
        } catch (const EAbort &) {
            // The user cancelled; the pages so far stay.
        } catch (...) {
            fault_->setText(currentErrorText());
            faultBar_->show();
        }
    }
    showState();
}

void PreviewPage::print()
{
    const BusyCursor cursor;
    // Loading takes names as they are shown too, so they needn't be turned into their stored form and back.
    TEpReport &report = loader_(editor.text());
    const QScopedValueRollback<TEpReport *> printing(printing_, &report);
    const QScopedValueRollback named(report.FileName, editor.fileName());
    QElapsedTimer pause;
    pause.start();
    const QScopedValueRollback<std::function<void(int)>> progress(report.OnProgress, [&](int) {
        if (pause.elapsed() < MillisecondsBetweenEvents)
            return;
        actions_->Update();
        QCoreApplication::processEvents();
        pause.restart();
    });
    report.print(viewer_->pages(), ReportEnvironment::ofOpenCompany());
}

void PreviewPage::showState()
{
    const QString position = Format(tr("Page %s sur %s"), viewer_->PageNumber(), viewer_->PageCount());
    position_->setText(viewer_->PageCount() == 0 ? QString()
                       : isComplete_ || running_ ? position
                                                 : Format(tr("%s (aperçu incomplet)"), position));
}
