#include "screens/windows/DataNavigator.h"

#include "business/objects/ObjectRegistry.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/LookupHandles.h"

const ObjDataClass *TfrmNData::DataObjectClass() const
{
    return FindObjDataClass(GetFormId());
}

TAppObjData *TfrmNData::GetDataObject()
{
    return dataObject_ ? dataObject() : CreateDataObject(nullValue());
}

TAppObjData *TfrmNData::CreateDataObject(const QVariant &key)
{
    const ObjDataClass *type = DataObjectClassFor(key);
    if (!type)
        return dataObject();

    dataObject_ = type->create(this);
    dataObject_->OnFlagsChange = [this](TAppObjData &) {
        if (isCreated())
            DataChanged();
    };
    dataObject_->setOption(ooSilent, false);
    dataObject_->SetReadOnly(!userMay(RightBit::Modify));
    FormHandles().SetDataObject(dataObject());
    return dataObject();
}

void TfrmNData::FreeDataObject()
{
    FormHandles().SetDataObject(nullptr);
    dataObject_.reset();
}

void TfrmNData::opening()
{
    TfrmNavigator::opening();
    onMessage<WM_DATACHANGED>([this](const WM_DATACHANGED &message) {
        if (!isCreated() || message.sender == Handle())
            return;
        whenFree(this, [this, message] {
            if (isOpen())
                WMDataChanged(message);
        });
    });
}

void TfrmNData::BeforeCreateControls()
{
    TfrmNavigator::BeforeCreateControls();
    if (dataObject_)
        dataObject_->DisableControls();
}

void TfrmNData::AfterCreate()
{
    TfrmNavigator::AfterCreate();
    if (dataObject_)
        dataObject_->EnableControls(true);
}

void TfrmNData::Released()
{
    if (dataObject_) {
        dataObject_->OnFlagsChange = dataObject_->OnStateChange = nullptr;
        dataObject_->OnChange = nullptr;
        dataObject_->DisableControls();
        dataObject_->Cancel();
    }
    TfrmNavigator::Released();
}

void TfrmNData::DoneData()
{
    FreeDataObject();
    TfrmNavigator::DoneData();
}

bool TfrmNData::PostData()
{
    return dataObject_ && dataObject_->Post();
}

bool TfrmNData::CopyRecordFrom(const QVariant &key)
{
    TAppObjData *object = GetDataObject();
    return object && LoadObjectByType(object->navigatorType(), key, *object) && AfterCopyRecord(key);
}

bool TfrmNData::DoDuplicate()
{
    const auto copy = [key = GetKey()](TfrmNavigator &window) {
        auto *form = dynamic_cast<TfrmNData *>(&window);
        if (!form || !form->CopyRecordFrom(key))
            throw EAbort();
    };
    const int formId = GetRecordFormId() == Screen::None ? GetFormId() : GetRecordFormId();
    return dataObject_ && openScreen(formId, {.append = true, .prepare = copy});
}

void TfrmNData::NotifyDataChanged()
{
    SendMessageToAllForms(WM_DATACHANGED{Handle(), GetFormId()});
}

void TfrmNData::notifyDeleted(int formId, const QVariantList &keys)
{
    SendMessageToAllForms(RecordsDeleted{Handle(), formId, keys});
    SendMessageToAllForms(WM_DATACHANGED{Handle(), formId});
}

void TfrmNData::WMDataChanged(const WM_DATACHANGED &message)
{
    const auto *sender = dynamic_cast<TfrmNavigator *>(FindFormByHandle(message.sender));
    const bool sameRecord = message.dataType == GetFormId() && sender && sameKey(sender->GetKey(), GetKey());
    if (sameRecord || message.dataType == GetRecordFormId())
        Refresh();
}

TAppObjDB *GetNavigatorTableObject(TfrmNavigator *window)
{
    auto *data = dynamic_cast<TfrmNData *>(window);
    return data ? dynamic_cast<TAppObjDB *>(data->GetDataObject()) : nullptr;
}
