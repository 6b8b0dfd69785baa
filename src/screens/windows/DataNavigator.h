#pragma once

#include "business/objects/TableObject.h"
#include "screens/windows/Navigator.h"

/// A navigator that owns one business object, of the class registered for its screen. It tells the other
/// windows of what it saves or deletes, and refreshes itself when they change what it shows.
class TfrmNData : public TfrmNavigator {
public:
    /// Made on first use; null when no class is registered.
    TAppObjData *GetDataObject();
    /// Null until it has been made.
    TAppObjData *dataObject() const { return dataObject_.get(); }
    bool HasDataObject() const { return dataObject_ != nullptr; }
    /// The object, which must exist and be a `T`.
    template <class T = TAppObjDB>
    T &objectAs() const
    {
        auto *object = dynamic_cast<T *>(dataObject());
        CHECK_INVARIANT(object);
        return *object;
    }

    /// Loads what the key names.
    virtual bool LoadData() { return true; }
    /// Fills the record of this window with a copy of that of `key`.
    bool CopyRecordFrom(const QVariant &key);
    void NotifyDataChanged() override;

protected:
    virtual const ObjDataClass *DataObjectClass() const;
    virtual const ObjDataClass *DataObjectClassFor(const QVariant & /*key*/) { return DataObjectClass(); }
    /// Replaces the object by one of the class for `key`, if there is such a class.
    TAppObjData *CreateDataObject(const QVariant &key);
    void FreeDataObject();

    virtual bool PostData();
    /// After a new record was started or a record loaded.
    virtual void InitNewRecord() {}
    virtual bool AfterCopyRecord(const QVariant & /*key*/) { return true; }
    /// The busy flags of the object have changed, as they do around each change and operation (see
    /// `OperationEnded`). Not called before the controls exist.
    virtual void DataChanged() {}
    /// Another window has saved or deleted. It comes once no transaction is open.
    virtual void WMDataChanged(const WM_DATACHANGED &message);
    void notifyDeleted(int formId, const QVariantList &keys);

    void opening() override;
    void BeforeCreateControls() override;
    void AfterCreate() override;
    void Released() override;
    void DoneData() override;
    bool DoDuplicate() override;

private:
    std::unique_ptr<TAppObjData> dataObject_;
};

/// The window's object when it is one of a table; otherwise, and for a null window, null.
TAppObjDB *GetNavigatorTableObject(TfrmNavigator *window);
