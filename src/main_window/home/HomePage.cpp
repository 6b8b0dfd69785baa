#include "main_window/home/HomePage.h"

#include "foundation/company/Database.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "widgets/AfterPicture.h"

#include <QElapsedTimer>
#include <QGridLayout>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr TextId LoadingBlocks{145};
constexpr qint64 PatienceInMilliseconds = 500;

} // namespace

void TfrmNHomePage::CreateControls()
{
    QPalette colours = pnlBody->palette();
    colours.setColor(QPalette::Window, Qt::white);
    pnlBody->setPalette(colours);
    pnlBody->setAutoFillBackground(true);

    RegisterBlocks();
    placeBlocks();
    (new AfterPicture(*pnlBody, [this] { loadInTurns(); }))->request();
}

void TfrmNHomePage::placeBlocks()
{
    const int gap = fontMetrics().height() * 2 / 3;
    auto *grid = new QGridLayout;
    grid->setContentsMargins(gap / 2, gap / 2, gap / 2, gap / 2);
    grid->setSpacing(gap);
    for (const THPRegBlock &entry : blocks_) {
        const auto [column, row, fullWidth] = entry.place;
        entry.cell->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        grid->addWidget(entry.cell, row, fullWidth ? 0 : column, 1, fullWidth ? -1 : 1);
        grid->setColumnStretch(column, 1);
        grid->setRowStretch(row, 1);
    }
    bodyLayout().addLayout(grid, 1);
}

QSize TfrmNHomePage::sizeHint() const
{
    return QSize(64, 48) * fontMetrics().height();
}

// Loading

void TfrmNHomePage::Refresh()
{
    for (const THPRegBlock &entry : blocks_) {
        if (entry.Block)
            entry.Block->Clear();
    }
    next_ = 0;
    spent_ = 0;
    SetTitleText(windowTitle());
    const BusyCursor busy;
    loadBlocks(true);
}

void TfrmNHomePage::loadInTurns()
{
    if (!isOpen() || !isLoading())
        return;
    loadBlocks(false);
    QTimer::singleShot(0, this, [this] { whenFree(this, [this] { loadInTurns(); }); });
}

void TfrmNHomePage::loadBlocks(bool all)
{
    const Uninterrupted nothingElseReads;
    const ProgressScope progress;
    QElapsedTimer running;
    running.start();
    const auto isSlow = [&] { return spent_ + running.elapsed() > PatienceInMilliseconds; };
    const auto tellIfSlow = [&] {
        const auto done = qint64(next_), count = qint64(blocks_.size());
        if (isSlow())
            progress.show({FormatText(LoadingBlocks, done + 1, count), done, count});
    };

    Connection &connection = GetAppDatabase().GetConnection();
    connection.setCancelCheck([&] { return tellIfSlow(), false; });
    const auto forget = qScopeGuard([&] { connection.setCancelCheck({}); });
    try {
        for (bool more = true; more && isLoading(); more = all || isSlow()) {
            tellIfSlow();
            load(blocks_[next_]);
            ++next_;
        }
    } catch (...) {
        next_ = blocks_.size();
        throw;
    }
    spent_ += running.elapsed();
    // It may stay open all day, and only a refresh reads again.
    if (!isLoading())
        SetTitleText(Format(tr("%s (chiffres du %s)"), windowTitle(), formatDateTime(now(), "ddddd hh:nn")));
}

void TfrmNHomePage::load(THPRegBlock &entry)
{
    if (!entry.Block) {
        entry.Block = entry.make();
        QWidget &content = entry.Block->CreateControls(*entry.cell);
        content.setObjectName(entry.name);
        arrangeTabOrder();
        // Only the focus that the page itself still holds is handed on.
        if (window()->focusWidget() == this)
            content.setFocus();
    }
    entry.Block->Load();
}
