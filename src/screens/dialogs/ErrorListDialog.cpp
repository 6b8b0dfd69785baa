#include "screens/dialogs/ErrorListDialog.h"

#include "controls/panels/PlainControls.h"
#include "foundation/installation/PictureLibrary.h"
#include "widgets/Look.h"

#include <QLabel>
#include <QStyledItemDelegate>

namespace {

int pictureOf(TAppErrorKind kind)
{
    return kind == ekError     ? Picture::MsgError
           : kind == ekWarning ? Picture::MsgWarning
                               : Picture::MsgInformation;
}

/// Makes each item as high as its text, wrapped to the width of the list.
class WrappingDelegate : public QStyledItemDelegate {
public:
    explicit WrappingDelegate(QListWidget &list) : QStyledItemDelegate(&list), list_(list) {}

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const int width = list_.viewport()->width(), padding = Form::spacing(list_);
        const QRect room(0, 0, width - option.decorationSize.width() - 3 * padding, 0);
        const QRect text = option.fontMetrics.boundingRect(room, Qt::TextWordWrap | Qt::TextExpandTabs,
                                                           index.data().toString());
        return {width, std::max(text.height(), option.decorationSize.height()) + padding};
    }

private:
    const QListWidget &list_;
};

} // namespace

void TfrmDErrorDialog::CreateControls()
{
    setWindowTitle(tr("Avertissement"));
    addContent(Form::make({}, list_).named("lstErrors"));
    addContent(Form::make({}, advice_));
    advice_->setText(tr("« OK » continue malgré tout ; « Annuler » permet de corriger."));
    list_->setIconSize(QSize(1, 1) * fontMetrics().height());
    list_->setWordWrap(true);
    list_->setTextElideMode(Qt::ElideNone);
    list_->setResizeMode(QListView::Adjust);
    list_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list_->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    list_->setItemDelegate(new WrappingDelegate(*list_));
    connect(list_, &QListWidget::doubleClicked, this, [this] { btnOk->isHidden() ? reject() : accept(); });
    addOkCancel();
}

void TfrmDErrorDialog::SetErrors(const TAppErrors &errors)
{
    hasErrors_ = errors.HasErrors();
    list_->clear();
    for (const TAppError &error : errors)
        new QListWidgetItem(pictureIcon(pictureOf(error.Kind)), error.Description, list_);
    list_->setCurrentRow(0);
}

int TfrmDErrorDialog::SelectedIndex() const
{
    return list_->currentRow();
}

TModalResult TfrmDErrorDialog::ShowModal()
{
    const bool offersOk = OkOnly || !hasErrors_;
    btnOk->setVisible(offersOk);
    btnCancel->setVisible(!OkOnly);
    advice_->setVisible(offersOk && !OkOnly);
    (offersOk ? btnOk : btnCancel)->setDefault(true);
    return TfrmDialog::ShowModal();
}

QSize TfrmDErrorDialog::sizeHint() const
{
    constexpr int Characters = 76, FewestLines = 8, MostLines = 18;
    const QSize line = editSize(*this, Characters);
    return {line.width(), line.height() * std::clamp(4 + list_->count() * 3 / 2, FewestLines, MostLines)};
}
