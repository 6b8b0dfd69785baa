#include "record_screens/third_parties/KindList.h"

#include "foundation/tools/TextTools.h"
#include "screens/dialogs/RecordKindDialog.h"

const KindList::Kind *KindList::kindOf(const QString &typeCode) const
{
    const auto found = std::ranges::find(kinds().kinds, typeCode, &Kind::typeCode);
    return found == kinds().kinds.end() ? nullptr : &*found;
}

const KindList::Kind *KindList::kindOfRow() const
{
    return kindOf(valueAs<QString>(currentValue(kinds().typeColumn)));
}

const KindList::Kind *KindList::kindOfTab() const
{
    const int index = GetFilterId() - 1;
    return index >= 0 && index < kinds().kinds.size() ? &kinds().kinds[index] : nullptr;
}

int KindList::GetRecordFormId() const
{
    const Kind *kind = kindOfTab() ? kindOfTab() : kindOfRow();
    return (kind ? *kind : kinds().kinds.first()).formId;
}

int KindList::GetPrintFormId() const
{
    return kindOfTab() ? kindOfTab()->formId : kinds().reportOfAll;
}

void KindList::InitData()
{
    TfrmNDList::InitData();
    int filterId = 0;
    for (const Kind &kind : kinds().kinds)
        addFilterTab(++filterId, LoadText(kind.tab), kinds().typeColumn, kind.typeCode);
}

bool KindList::DoAppend()
{
    const QStringList captions = ListToStrings(GetDataObject()->field(kinds().typeColumn).DisplayValues);
    QList<TfrmChoiceForInsert::Kind> choices;
    for (const Kind &kind : kinds().kinds)
        choices.append({captions.value(choices.size()), kind.formId});
    const int formId = TfrmChoiceForInsert::ask(LoadText(kinds().question), choices, GetRecordFormId());
    return formId != Screen::None && appendRecord(formId);
}

void KindList::WMDataChanged(const WM_DATACHANGED &message)
{
    if (std::ranges::count(kinds().kinds, message.dataType, &Kind::formId) > 0)
        refreshWhenSeen();
}
