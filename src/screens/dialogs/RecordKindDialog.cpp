#include "screens/dialogs/RecordKindDialog.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/panels/PlainControls.h"
#include "widgets/editing/EditKeys.h"

#include <QKeyEvent>

TfrmChoiceForInsert::TfrmChoiceForInsert(QString caption, QList<Kind> kinds)
    : caption_(std::move(caption)), kinds_(std::move(kinds))
{
}

int TfrmChoiceForInsert::ask(const QString &caption, const QList<Kind> &kinds, int proposed)
{
    const auto dialog = ::create<TfrmChoiceForInsert>(caption, kinds);
    dialog->SetChoice(kinds.value(0).kind);
    dialog->SetChoice(proposed);
    return dialog->ShowModal() == mrOk ? dialog->GetChoice() : -1;
}

void TfrmChoiceForInsert::CreateControls()
{
    QList<Form::Choice> values;
    for (const auto &[caption, kind] : std::as_const(kinds_))
        values << Form::Choice{QString::number(kind), caption};
    addContent(Form::choices({}, values).into(choice_));
    for (TERadioButton *button : choice_->Buttons())
        button->installEventFilter(this);
    addOkCancel();
    btnOk->setText("Aceptar");
    btnCancel->setText("Anular");
}

int TfrmChoiceForInsert::GetChoice() const
{
    return convertValue<int>(choice_->Value()).value_or(-1);
}

void TfrmChoiceForInsert::SetChoice(int kind)
{
    if (std::ranges::find(kinds_, kind, &Kind::kind) != kinds_.end())
        choice_->SetValue(QString::number(kind));
}

bool TfrmChoiceForInsert::eventFilter(QObject *watched, QEvent *event)
{
    const bool confirms =
        event->type() == QEvent::MouseButtonDblClick ||
        (event->type() == QEvent::KeyPress && IsPlainEnter(static_cast<QKeyEvent &>(*event)));
    if (!confirms)
        return TfrmDialog::eventFilter(watched, event);
    accept();
    return true;
}
