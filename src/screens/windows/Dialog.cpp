#include "screens/windows/Dialog.h"

#include "business/objects/BusinessObject.h"
#include "controls/panels/PlainControls.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/Navigator.h"
#include "screens/windows/RefusedEntries.h"
#include "widgets/Look.h"
#include "widgets/MainButton.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QBoxLayout>
#include <QShortcut>

namespace {
constexpr TextId CancelCaption{38};
constexpr TextId OkCaption{39};
} // namespace

void TfrmDialog::opening()
{
    ScreenWindow::opening();
    setWindowTitle(GetCaption());
    onMessage<WM_PRINTACTIVE>([this](auto &) {
        if (isActiveWindow() && GetPrintFormId() != Screen::None)
            openPrintScreen(pmNone);
    });
    CreateControls();
    if (scrollsBody())
        static_cast<QBoxLayout *>(layout())->insertWidget(1, new ContentBox(pnlBody), 1);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *focused) {
        if (isAncestorOf(focused))
            scrollIntoView(*focused);
    });
    if (TAppObjData *object = FormHandles().DataObject())
        object->RefreshControls();
}

TModalResult TfrmDialog::ShowModal()
{
    if (!CheckUserRight(rightsType(), RightBit::Access, false))
        return mrNone;

    // It is only lent to its parent: the caller owns it.
    const bool lent = !parentWidget();
    if (lent)
        setParent(dialogParent(), windowFlags());
    if (!testAttribute(Qt::WA_Resized))
        takeRoom();
    const PlainCursor cursor;
    const int result = exec();
    // When it closes together with its last question, the desktop may leave the keyboard with neither.
    if (const QWidget *parent = parentWidget(); parent && parent->isVisible())
        parent->window()->activateWindow();
    if (lent)
        setParent(nullptr, windowFlags());
    return result == Accepted ? mrOk : mrCancel;
}

/// Left to itself, a window takes at most two thirds of the screen.
void TfrmDialog::takeRoom()
{
    const QSize room = roomOn(*screen()).size();
    QSize size = sizeHint().boundedTo(room);
    if (hasHeightForWidth())
        size.setHeight(std::min(heightForWidth(size.width()), room.height()));
    resize(size);
}

void TfrmDialog::accept()
{
    guarded([this] {
        if (keepsTyping([this] { commitFocusedControl(); }) &&
            confirmRefusals(*this, tr("Continuer ainsi ?")) && CanAccept())
            QDialog::accept();
    });
}

void TfrmDialog::reject()
{
    guarded([this] {
        if (CanReject())
            QDialog::reject();
    });
}

QSize TfrmDialog::sizeHint() const
{
    constexpr int LeastCharacters = 48;
    return QDialog::sizeHint().expandedTo(editSize(*this, LeastCharacters));
}

TEButton *TfrmDialog::addButton(const QString &caption, std::function<void()> click)
{
    auto *button = new TEButton(caption, this);
    button->setAutoDefault(true);
    button->OnClick = [click = std::move(click)](QObject *) { click(); };
    buttonsLayout().addWidget(button);
    return button;
}

void TfrmDialog::addOkCancel()
{
    btnOk = addButton(LoadText(OkCaption), [this] { accept(); });
    btnOk->setObjectName("btnOk");
    btnOk->setDefault(true);
    btnOk->setPalette(mainButtonPalette());
    // Enter in a field only moves on, so the key that accepts a form accepts a dialog too.
    connect(new QShortcut(Qt::Key_F8, btnOk), &QShortcut::activated, btnOk, &QAbstractButton::click);
    btnCancel = addButton(LoadText(CancelCaption), [this] { reject(); });
    btnCancel->setObjectName("btnCancel");
    letPassEntries(*btnCancel);
}

void TfrmDialog::reusePicker(TfrmNavigator &picker, const OpenRequest &request)
{
    picker.CallerData = request.callerData;
    picker.SetFilterId(request.filterId);
}

void TfrmDialog::showEvent(QShowEvent *event)
{
    ScreenWindow::showEvent(event);
    if (event->spontaneous())
        return;
    arrangeTabOrder();
    if (ActiveControl)
        focusControl(*ActiveControl);
    else if (!focusFirstField(*pnlBody) && btnOk)
        btnOk->setFocus();
}
