#pragma once

#include "business/ControlBinding.h"

#include <QObject>
#include <QPointer>

#include <memory>
#include <vector>

class TAppObjData;
class TAppObjField;

/// Ties one control to one field, by its name. A link without a field, or whose control is no
/// `IEDataControl`, does nothing.
class TCtrlLink {
public:
    TCtrlLink(TAppObjData &object, QObject &control, QString fieldName);
    /// Gives the control its own change and exit events back.
    ~TCtrlLink();
    Q_DISABLE_COPY_MOVE(TCtrlLink)

    QObject *Control() const { return control_; }
    const QString &FieldName() const { return fieldName_; }
    TAppObjField *GetField() const;

    void RefreshControl() const;
    void ReadControl() const;

private:
    friend class TCtrlLinks;

    template <class Interface = IEDataControl>
    Interface *as() const
    {
        return dynamic_cast<Interface *>(control_.data());
    }
    void passFormats() const;

    TAppObjData &object_;
    QPointer<QObject> control_;
    QString fieldName_;
    NotifyEvent savedOnChange_;
    NotifyEvent savedOnExit_;
    QMetaObject::Connection watch_;
};

/// Binds the controls of a screen to the fields of a business object, both ways.
///
/// The object shows its values in the controls. The first change typed into one starts the edit, or is undone
/// when that is refused; the value reaches the field when the control is left, or at once for a selection
/// control. While a control is linked its change and exit events are the link's. A link ends with its
/// control.
class TCtrlLinks {
public:
    explicit TCtrlLinks(TAppObjData &object) : object_(object) {}
    ~TCtrlLinks() { Clear(); }
    Q_DISABLE_COPY_MOVE(TCtrlLinks)

    TAppObjData &GetObjData() const { return object_; }
    int Count() const { return int(links_.size()); }
    TCtrlLink &GetItem(int index) const { return *links_.at(size_t(index)); }

    /// Hands the control the field's case, length, formats and value list; it shows the value at the next
    /// refresh.
    TCtrlLink &AddLink(QObject *control, const QString &fieldName);
    /// The first link of the control, or null.
    TCtrlLink *FindLink(const QObject *control) const;
    void RemoveLinks(const QObject *control);
    void Clear();

    void ControlChange(QObject *sender);
    void ControlExit(QObject *sender);

private:
    friend class TAppObjData;

    /// Of one field, or of all.
    void refresh(const TAppObjField *field) const;
    void read() const;
    void removeIf(const std::function<bool(const TCtrlLink &)> &condition);
    void startEdit(IEDataControl &control, TAppObjField &field);

    TAppObjData &object_;
    std::vector<std::unique_ptr<TCtrlLink>> links_;
    std::function<void()> beforeRefresh_;
};

/// The pictures that linked value-list controls get; none until the product sets them.
ImageSource &valueListImages();
