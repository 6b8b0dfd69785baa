#include "controls/pickers/PeriodicityBox.h"

#include "business/objects/BusinessObject.h"
#include "business/objects/ControlLinks.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "documents/periodic/Periodicity.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "widgets/Look.h"

#include <QGridLayout>
#include <QLabel>

namespace {

constexpr TextId FrequencyCaption{3882};
constexpr TextId Heading{3902};
constexpr TextId DayCaption{3903};
constexpr TextId OfThe{3904};
constexpr TextId LastDateCaption{3905};
constexpr TextId NextDateCaption{3906};
constexpr TextId OnThe{3907};
constexpr TextId TimeCaption{3912};

/// The value of the radio buttons beside the monthly modes.
constexpr int EveryWeek = 0;

template <class Control>
Control *named(Control *control, const char *name)
{
    control->setObjectName(name);
    return control;
}

TERadioButton *addWay(TERadioManager &ways, int mode, const char *name)
{
    return named(
        ways.addChoice(QString::number(mode), LoadText(OnThe), static_cast<QWidget *>(ways.parent())), name);
}

} // namespace

TEPeriodiciteGroupBox *TEPeriodiciteGroupBox::CreateEx(QWidget *owner, TAppObjData &object, Options options)
{
    return new TEPeriodiciteGroupBox(owner, object, options);
}

QString TEPeriodiciteGroupBox::heading()
{
    return LoadText(Heading);
}

TEPeriodiciteGroupBox::TEPeriodiciteGroupBox(QWidget *owner, TAppObjData &object, Options options)
    : QWidget(owner), imePeriodicite(named(new TEImageEdit(this), "imePeriodicite")),
      tmeHeure(named(new TETimeEdit(this), "tmeHeure")),
      ramPeriodicite(named(new TERadioManager(this), "ramPeriodicite")),
      radHebdo(addWay(*ramPeriodicite, EveryWeek, "radHebdo")),
      imeJourSem1(named(new TEImageEdit(this), "imeJourSem1")),
      radTypeJour(addWay(*ramPeriodicite, TAppObjPeriodicite::ByWeekday, "radTypeJour")),
      imeTypeJour(named(new TEImageEdit(this), "imeTypeJour")),
      imeJourSem2(named(new TEImageEdit(this), "imeJourSem2")),
      imeMois1(named(new TEImageEdit(this), "imeMois1")),
      radNumJour(addWay(*ramPeriodicite, TAppObjPeriodicite::ByDayNumber, "radNumJour")),
      spnJour(named(new TESpinEdit(this), "spnJour")), imeMois2(named(new TEImageEdit(this), "imeMois2")),
      daeDerniere(named(new TEDateEdit(this), "daeDerniere")),
      daeProchaine(named(new TEDateEdit(this), "daeProchaine")),
      lblFrequence(new QLabel(LoadText(FrequencyCaption), this)),
      lblDerniere(new QLabel(LoadText(LastDateCaption), this)),
      lblProchaine(new QLabel(LoadText(NextDateCaption), this)), object_(object)
{
    ramPeriodicite->SetValue(QString::number(EveryWeek));
    spnJour->setRange(1, 31);
    // Like the lists beside it, it doesn't wait until it is left.
    connect(spnJour, &QSpinBox::valueChanged, this, guardedSlot([this] {
                if (mayChangeRecord() && !object_.isBusy(bfShowingControls))
                    object_.GetCtrlLinks().ControlExit(spnJour);
            }));
    // They stand in a sentence, which gives none of them a caption of its own.
    for (QWidget *box : QWidgetList{imeJourSem1, imeTypeJour, imeJourSem2, spnJour})
        box->setAccessibleName(LoadText(DayCaption));
    for (QWidget *box : {imeMois1, imeMois2})
        box->setAccessibleName(LoadText(FrequencyCaption));
    layOut(options);
}

void TEPeriodiciteGroupBox::layOut(Options options)
{
    enum Column { Caption, Way, Rank, Weekday, Of, Month, Rest };
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setColumnStretch(Rest, 1);
    int row = 0;
    const auto addRow = [&](QLabel *caption, QWidget *control, bool shown) {
        caption->setBuddy(control);
        if (!shown) {
            caption->hide();
            return control->hide();
        }
        grid->addWidget(caption, row, Caption);
        grid->addWidget(control, row++, Way, 1, 2);
    };
    const auto addDayRow = [&](const QWidgetList &fromWayOn) {
        for (int index = 0; index < fromWayOn.size(); ++index) {
            if (fromWayOn[index])
                grid->addWidget(fromWayOn[index], row, Way + index);
        }
        ++row;
    };
    const auto ofThe = [this] { return new QLabel(LoadText(OfThe), this); };

    addRow(lblFrequence, imePeriodicite, true);
    addRow(new QLabel(LoadText(TimeCaption), this), tmeHeure, options.testFlag(ShowTime));
    grid->addWidget(new QLabel(LoadText(DayCaption), this), row, Caption);
    addDayRow({radHebdo, imeJourSem1});
    addDayRow({radTypeJour, imeTypeJour, imeJourSem2, ofThe(), imeMois1});
    addDayRow({radNumJour, spnJour, nullptr, ofThe(), imeMois2});
    addRow(lblDerniere, daeDerniere, options.testFlag(ShowLastDate));
    addRow(lblProchaine, daeProchaine, options.testFlag(ShowNextDate));

    // The lists of months are refilled, and mustn't change their width then.
    constexpr int MonthWidth = 15;
    grid->setColumnMinimumWidth(Month, editSize(*this, MonthWidth).width());
}

TAppObjField *TEPeriodiciteGroupBox::fieldOf(const QObject *control) const
{
    const TCtrlLink *link = object_.GetCtrlLinks().FindLink(control);
    return link ? link->GetField() : nullptr;
}

bool TEPeriodiciteGroupBox::mayChangeRecord() const
{
    return object_.inEditOrInsert() && !object_.awaitsEdit() && !object_.isBusy(bfLoading | bfCancelling);
}

void TEPeriodiciteGroupBox::UpdateControls()
{
    const TAppObjField *frequencyField = fieldOf(imePeriodicite);
    TAppObjField *way = fieldOf(ramPeriodicite);
    if (!frequencyField || !way)
        return;
    const int frequency = frequencyField->GetAsInteger();
    const bool weekly = frequency == TAppObjPeriodicite::Weekly;
    const bool monthly = !weekly && frequency != TAppObjPeriodicite::Daily;

    if (mayChangeRecord() && (weekly || (monthly && way->GetAsInteger() == EveryWeek)))
        way->SetAsInteger(weekly ? EveryWeek : int(TAppObjPeriodicite::ByWeekday));
    if (monthly) {
        for (TEImageEdit *months : {imeMois1, imeMois2})
            FillMonths(*months, frequency == 1 ? 0 : 1, frequency == 1 ? 0 : frequency);
    }

    const auto enable = [](const QWidgetList &controls, bool enabled) {
        for (QWidget *control : controls)
            control->setEnabled(enabled);
    };
    enable({radHebdo, imeJourSem1}, weekly);
    enable({radTypeJour, radNumJour}, monthly);
    enable({imeTypeJour, imeJourSem2, imeMois1},
           monthly && way->GetAsInteger() == TAppObjPeriodicite::ByWeekday);
    enable({spnJour, imeMois2}, monthly && way->GetAsInteger() == TAppObjPeriodicite::ByDayNumber);
}

void TEPeriodiciteGroupBox::FillMonths(TEImageEdit &edit, int first, int last)
{
    TAppObjField *month = fieldOf(&edit);
    if (!month)
        return;
    const QStringList values = ListToStrings(month->Values), captions = ListToStrings(month->DisplayValues);
    edit.ClearItems();
    for (int index = std::max(first, 0); index <= last && index < std::min(values.size(), captions.size());
         ++index)
        edit.AddItem(values[index], captions[index]);
    if (mayChangeRecord() && edit.count() > 0 && !edit.Values().contains(month->GetAsString()))
        month->SetAsString(edit.Values().first());
}
