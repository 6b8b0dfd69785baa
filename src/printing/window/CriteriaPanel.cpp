#include "printing/window/CriteriaPanel.h"

#include "controls/panels/Bevel.h"
#include "controls/panels/PlainControls.h"
#include "screens/builder/FormBuilder.h"

#include <QGridLayout>

namespace {

enum Column { LeftCaption, LeftControl, RightCaption, RightControl, Rest, Columns };

} // namespace

CriteriaPanel::CriteriaPanel(QWidget *parent) : QWidget(parent), grid_(new QGridLayout)
{
    const int margin = Form::margin(*this);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(margin, margin, margin, margin);
    column->addLayout(grid_);
    column->addStretch();
    grid_->setSpacing(Form::spacing(*this));
    grid_->setColumnStretch(Rest, 1);
}

void CriteriaPanel::addSeparator(const QString &caption)
{
    if (row_ >= 0)
        grid_->setRowMinimumHeight(++row_, Form::spacing(*this));
    grid_->addWidget(groupHeading(caption, *this), ++row_, 0, 1, Columns);
}

void CriteriaPanel::addWide(QWidget *control)
{
    grid_->addWidget(control, ++row_, 0, 1, Columns);
    chain(control);
}

void CriteriaPanel::addOnTop(QWidget *control)
{
    static_cast<QBoxLayout *>(layout())->insertWidget(0, control);
    chain(control);
}

void CriteriaPanel::addLeft(const QString &caption, QWidget *control, QWidget *beside)
{
    ++row_;
    place(caption, control, LeftCaption);
    if (beside) {
        grid_->addWidget(beside, row_, RightCaption, 1, Columns - RightCaption);
        chain(beside);
    }
}

void CriteriaPanel::addRight(const QString &caption, QWidget *control)
{
    place(caption, control, RightCaption);
}

void CriteriaPanel::addLong(const QString &caption, QWidget *control)
{
    ++row_;
    place(caption, control, LeftCaption, Columns - LeftControl);
}

void CriteriaPanel::addPair(QWidget *left, QWidget *right)
{
    grid_->addWidget(left, ++row_, LeftCaption, 1, RightCaption);
    grid_->addWidget(right, row_, RightCaption, 1, Columns - RightCaption);
    chain(left);
    chain(right);
}

void CriteriaPanel::place(const QString &caption, QWidget *control, int column, int span)
{
    auto *label = new TELabel(caption);
    grid_->addWidget(label, row_, column);
    grid_->addWidget(control, row_, column + 1, 1, span);
    label->SetFocusControl(control);
    chain(control);
}

void CriteriaPanel::chain(QWidget *control)
{
    if (control->focusPolicy() == Qt::NoFocus)
        return;
    if (last_)
        setTabOrder(last_, control);
    last_ = control;
}
