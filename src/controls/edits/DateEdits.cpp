#include "controls/edits/DateEdits.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "widgets/editing/EditButtons.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Typing.h"

#include <QCalendarWidget>
#include <QPushButton>
#include <QTextCharFormat>
#include <QToolButton>

namespace {

constexpr TextId TodayCaption{5008};
constexpr TextId ClearCaption{5019};

/// An earlier year is a slip of the finger, and not every system can show it.
constexpr int FirstYear = 1601;
constexpr int SecondsPerDay = 24 * 60 * 60;

/// "050324" gives "05/03/24"; any text but four, six or eight digits stays as it is.
QString withSeparators(QString text)
{
    const qsizetype length = text.size();
    if ((length != 4 && length != 6 && length != 8) ||
        !std::ranges::all_of(text, [](QChar c) { return c.isDigit(); }))
        return text;
    const QChar separator = regional().dateSeparator;
    if (length > 4)
        text.insert(4, separator);
    return text.insert(2, separator);
}

/// The calendar's own pictures for the previous and the next month don't go with the program's.
void drawAsArrow(QToolButton *button, Qt::ArrowType arrow)
{
    if (!button)
        return;
    QPalette onHighlight;
    onHighlight.setColor(QPalette::WindowText, onHighlight.color(QPalette::HighlightedText));
    button->setPalette(onHighlight);
    button->setArrowType(arrow);
}

class Calendar : public QFrame {
public:
    Calendar(QDate date, std::function<void(QDate)> onChoice)
    {
        setFrameShape(StyledPanel);
        const auto choose = [this, onChoice](QDate chosen) {
            close();
            onChoice(chosen);
        };

        auto *days = new QCalendarWidget;
        days->setLocale(spanishRegional().locale);
        days->setFirstDayOfWeek(regional().locale.firstDayOfWeek());
        days->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        days->setMinimumDate({FirstYear, 1, 1});
        days->setSelectedDate(date.isValid() ? date : today());
        QTextCharFormat bold;
        bold.setFontWeight(QFont::Bold);
        days->setDateTextFormat(today(), bold);
        connect(days, &QCalendarWidget::clicked, this, choose);
        connect(days, &QCalendarWidget::activated, this, choose);
        setFocusProxy(days);
        drawAsArrow(days->findChild<QToolButton *>("qt_calendar_prevmonth"), Qt::LeftArrow);
        drawAsArrow(days->findChild<QToolButton *>("qt_calendar_nextmonth"), Qt::RightArrow);

        auto *foot = new QHBoxLayout;
        for (const auto &[caption, chosen] :
             {std::pair(TodayCaption, today()), std::pair(ClearCaption, QDate())}) {
            auto *button = new QPushButton(LoadText(caption));
            connect(button, &QPushButton::clicked, this, [choose, chosen] { choose(chosen); });
            foot->addWidget(button);
        }

        auto *column = new QVBoxLayout(this);
        const int margin = fontMetrics().height() / 4;
        column->setContentsMargins(margin, margin, margin, margin);
        column->addWidget(days);
        column->addLayout(foot);
    }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        auto *button = qobject_cast<QPushButton *>(focusWidget());
        if (event->key() == Qt::Key_Escape || event->key() == Qt::Key_F4)
            close();
        else if (button && IsPlainEnter(*event))
            button->click();
    }
};

} // namespace

TEDateEdit::TEDateEdit(QWidget *parent) : TECustomEdit(parent)
{
    setWidthInCharacters(10);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    selectOnEnteringClick(*this, *this);
    buttons().add(EditButtons::DropDown);
    buttons().widget(0).setToolTip(tr("Calendrier"));
    buttons().widget(0).setAccessibleName(tr("Calendrier"));
}

std::optional<QDate> TEDateEdit::dateIn(QString text) const
{
    const QChar separator = regional().dateSeparator;
    if (text.endsWith(separator))
        text.chop(1);
    const QString written = withSeparators(text);
    const QStringList parts = written.split(separator);
    std::optional<QDate> date;
    if (parts.size() == 2)
        date = Completion.complete(parts[0].toInt(), parts[1].toInt(), PeriodStart ? PeriodStart() : QDate());
    else if (text.size() <= 2)
        date = Completion.complete(text.toInt());
    else
        date = convertValue<QDate>(written);
    return date && date->isValid() && date->year() >= FirstYear ? date : std::nullopt;
}

QDateTime TEDateEdit::momentOf(const QString &text) const
{
    const QString typed = text.trimmed();
    if (typed == formatDate(moment_.date()))
        return moment_;
    if (typed.isEmpty())
        return {};
    const QDate date = dateIn(typed).value_or(DateOnError == deToday ? today() : moment_.date());
    return date == moment_.date() ? moment_ : wallTime(date);
}

QDate TEDateEdit::Date() const
{
    return current().date();
}

void TEDateEdit::SetDate(QDate date)
{
    take(wallTime(date), true);
}

QVariant TEDateEdit::GetValue()
{
    // A binder asks at the first key, when the text can't be a date yet.
    if (!isChanging())
        settle();
    return toValue(current());
}

void TEDateEdit::SetValue(const QVariant &value)
{
    const QDateTime moment = convertValue<QDateTime>(value).value_or(QDateTime());
    if (isChanging() && moment == momentOf(changedText()))
        showText(changedText());
    else
        take(moment, true);
}

bool TEDateEdit::refusesEntry()
{
    const QString typed = text().trimmed();
    if (typed.isEmpty() || typed == formatDate(moment_.date()) || dateIn(typed))
        return false;
    take(current(), false);
    if (hasFocus())
        selectAll();
    tellRefusal(*this, typed, Format(tr("La date %s n'existe pas."), typed));
    return true;
}

void TEDateEdit::settle()
{
    if (!refusesEntry())
        take(current(), false);
}

void TEDateEdit::take(const QDateTime &moment, bool notify)
{
    const QString shown = formatDate(moment.date());
    const bool newText = shown != text();
    const bool newDate = std::exchange(moment_, moment).date() != moment.date();
    showText(shown);
    if (notify && newText)
        DoChange();
    if (newDate)
        emit dateChanged(moment_.date());
}

QString TEDateEdit::translateKey(const QString &text) const
{
    if (text.front().isDigit())
        return text;
    return QStringView(u"/-., ").contains(text) ? QString(regional().dateSeparator) : QString();
}

void TEDateEdit::DropDown()
{
    if (isReadOnly())
        return;
    auto *calendar = new Calendar(Date(), [this](QDate date) {
        take(date == moment_.date() ? moment_ : wallTime(date), true);
        withdrawRefusal(*this);
        setModified(true);
        selectAll();
    });
    dropDown(calendar, *this);
    calendar->setFocus(Qt::PopupFocusReason);
}

TETimeEdit::TETimeEdit(QWidget *parent) : DataControl(parent)
{
    setTimeSpec(Qt::UTC);
    setDisplayFormat("HH:mm:ss");
    setWrapping(true);
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QTimeEdit::timeChanged, this, [this] { DoChange(); });
}

QVariant TETimeEdit::GetValue()
{
    return double(QTime(0, 0).secsTo(time())) / SecondsPerDay;
}

void TETimeEdit::SetValue(const QVariant &value)
{
    const auto moment = convertValue<QDateTime>(value);
    setTime(moment ? moment->time() : parseTime(shownText(value)).value_or(QTime(0, 0)));
}

void TETimeEdit::keyPressEvent(QKeyEvent *event)
{
    if (!HandleEnterAsTab(*this, *event))
        QTimeEdit::keyPressEvent(event);
}
