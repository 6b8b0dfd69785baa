#pragma once

#include "screens/WindowMessages.h"
#include "screens/builder/LookupSpec.h"

#include <QPointer>

#include <list>

class ScreenWindow;
class TAppObjData;
class TAppObjField;

/// One look-up control of a window.
struct TFormHandle : LookupSpec {
    QPointer<QWidget> Control;
    WindowId PickerHandle = WindowId::None; ///< the window that is open to pick for it

    int GetListId(LookupPurpose purpose) const;

private:
    friend class TFormHandles;
    int shownReading_ = 0; ///< of the rows in its drop-down; 0 while it holds only its current value
};

/// Binds the look-up controls of one window to their lists and record forms, and writes back what is picked.
///
/// A drop-down reads its rows when it opens, and until then only the description of its value. Those that
/// show the same columns share one reading; opening one of them again reads anew.
class TFormHandles : public QObject {
public:
    explicit TFormHandles(ScreenWindow &window) : window_(window) {}

    TAppObjData *DataObject() const;
    void SetDataObject(TAppObjData *object);

    /// Does nothing for a control without look-up buttons.
    void AddHandle(QWidget *control, const LookupSpec &spec);
    /// Both give null when there is none.
    TFormHandle *FindByControl(const QObject *control);
    TFormHandle *FindByPicker(WindowId picker);
    auto begin() { return handles_.begin(); }
    auto end() { return handles_.end(); }

    void ForgetPicker(WindowId picker);
    /// Dropped when the record can't be edited.
    void ReceiveSelection(WindowId picker, const TFormSelect &selection);
    /// The records of that screen have changed.
    void forgetRows(int formId);
    void FillList(QWidget *control);

private:
    struct SharedRows {
        int reading = 0;
        QList<std::pair<QString, QString>> rows; ///< key and description
    };

    void ButtonClick(TFormHandle &handle, int buttonIndex);
    void pick(TFormHandle &handle);
    void ValueNew(TFormHandle &handle);
    void openRecord(const TFormHandle &handle);
    QVariant keyInControl(const TFormHandle &handle) const;
    void describeValue(TFormHandle &handle);
    QString descriptionOf(const TFormHandle &handle, const QVariant &key) const;
    TAppObjField *targetField(const TFormHandle &handle) const;
    TAppObjField *linkedField(const TFormHandle &handle) const;

    ScreenWindow &window_;
    QPointer<QObject> object_;
    std::list<TFormHandle> handles_;
    QHash<QString, SharedRows> rows_;
    int readings_ = 0;
};
