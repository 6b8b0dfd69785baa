#pragma once

#include <QFlags>
#include <QWidget>

class QLabel;
class TAppObjData;
class TAppObjField;
class TEDateEdit;
class TEImageEdit;
class TERadioButton;
class TERadioManager;
class TESpinEdit;
class TETimeEdit;

/// Edits a rule of recurrence: its frequency, and one of three ways to name the day, of which only those that
/// suit the frequency are enabled. Its owner links the controls to the fields of the object, and gives it a
/// heading.
///
/// While the record is being changed, the box keeps the way and the month in line with the frequency. It
/// never starts an edit.
class TEPeriodiciteGroupBox : public QWidget {
public:
    /// The rows that are hidden unless they are asked for.
    enum Option { ShowTime = 0x1, ShowNextDate = 0x2, ShowLastDate = 0x4 };
    using Options = QFlags<Option>;

    static TEPeriodiciteGroupBox *CreateEx(QWidget *owner, TAppObjData &object, Options options = {});
    static QString heading();

    /// After the frequency or the way to name the day may have changed.
    void UpdateControls();
    /// Offers those of the values of its field, by their positions.
    void FillMonths(TEImageEdit &edit, int first, int last);

    TEImageEdit *const imePeriodicite;
    TETimeEdit *const tmeHeure;
    TERadioManager *const ramPeriodicite;
    // Every week
    TERadioButton *const radHebdo;
    TEImageEdit *const imeJourSem1;
    // "The second Tuesday of the first month"
    TERadioButton *const radTypeJour;
    TEImageEdit *const imeTypeJour;
    TEImageEdit *const imeJourSem2;
    TEImageEdit *const imeMois1;
    // "The 15th of the first month"
    TERadioButton *const radNumJour;
    TESpinEdit *const spnJour;
    TEImageEdit *const imeMois2;

    TEDateEdit *const daeDerniere;
    TEDateEdit *const daeProchaine;
    QLabel *const lblFrequence;
    QLabel *const lblDerniere;
    QLabel *const lblProchaine;

private:
    TEPeriodiciteGroupBox(QWidget *owner, TAppObjData &object, Options options);

    void layOut(Options options);
    TAppObjField *fieldOf(const QObject *control) const;
    bool mayChangeRecord() const;

    TAppObjData &object_;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(TEPeriodiciteGroupBox::Options)
