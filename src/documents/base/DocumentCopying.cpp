// Documents opened and made by code.

#include "business/objects/ObjectRegistry.h"
#include "documents/base/Document.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId SourceNotLoaded{11852};

std::unique_ptr<TVyPce> createDocument(int type, bool silent)
{
    const ObjDataClass *documentClass = findDocumentKind(type) ? FindObjDataClass(type) : nullptr;
    if (!documentClass)
        return nullptr;
    std::unique_ptr<TVyPce> document(static_cast<TVyPce *>(documentClass->create(nullptr).release()));
    document->setOption(ooSilent, silent);
    document->setOption(ooAutoLookups, false); // no form will show it
    return document;
}

std::unique_ptr<TVyPce> loadSource(const CopyRequest &request)
{
    std::unique_ptr<TVyPce> source = createDocument(request.sourceType, request.silent);
    if (source) {
        source->DocFlags |= dfOpenedByCode | dfCopySource;
        source->SetKeyValue(request.sourceKey);
    }
    if (!source || !source->Refresh()) {
        if (!request.silent)
            showError(LoadText(SourceNotLoaded));
        return nullptr;
    }
    source->DocFlags.setFlag(dfCopySource, false);
    return source;
}

void copyLines(const TVyPce &source, TVyPce &target, bool keepAmounts)
{
    const TVyNodePce *last = source.GetLastLine();
    TVyTreeListPce &lines = target.Lines();
    target.Prix().inOneCalculation([&] {
        lines.Clear();
        target.Recap().clear();
        for (int index = 0; last && index <= last->Index(); ++index)
            lines.CopyLineFrom(*source.Lines().Item(index), *lines.Add(),
                               {.keepAmounts = keepAmounts, .recompute = false});
    });
}

} // namespace

std::unique_ptr<TVyPce> TVyPce::CreatePceByType(int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    if (!kind || !kind->is(DocRole::Order))
        return createDocument(type, false);
    auto order = createDocument(findDocumentKind(kind->family, DocRole::OrderDelivery)->type, false);
    if (!order)
        return createDocument(type, false);
    order->standForPlainOrder();
    return order;
}

std::unique_ptr<TVyPce> TVyPce::LoadPce(int type, const QVariant &key, LoadPceOptions options)
{
    std::unique_ptr<TVyPce> document = CreatePceByType(type);
    if (!document)
        return nullptr;
    document->DocFlags.setFlag(dfBlankLines, false);
    document->DocFlags |= dfOpenedByCode;
    document->KindFlags |= kfNoCreditWarning;
    document->setOption(ooSilent, options.silent);
    document->SetKeyValue(key);

    document->setOption(ooLockRecord, false);
    const bool opened = (!options.lock || document->LockRecord()) && document->Refresh() && document->Edit();
    document->setOption(ooLockRecord);
    if (!opened) {
        document->UnlockRecord();
        return nullptr;
    }
    document->RemoveTrailingBlankLines();
    return document;
}

DocumentCopy TVyPce::CreateFromPce(const CopyRequest &request)
{
    DocumentCopy copy;
    if (!request.source)
        copy.ownedSource = loadSource(request);
    copy.source = request.source ? request.source : copy.ownedSource.get();
    if (copy.source && !request.target)
        copy.ownedTarget = createDocument(request.targetType, request.silent);
    copy.target = request.target ? request.target : copy.ownedTarget.get();
    if (!copy.source || !copy.target)
        return {};

    TVyPce &source = *copy.source, &target = *copy.target;
    const bool hadBlankLines = target.DocFlags.testFlag(dfBlankLines);
    const QScopedValueRollback copying(target.CopyInProgress, true);
    target.DocFlags.setFlag(dfBlankLines, false);
    if (!target.inEditOrInsert() && !target.Append()) {
        target.DocFlags.setFlag(dfBlankLines, hadBlankLines);
        return {};
    }
    target.KeepCopiedAmounts = request.keepAmounts;

    const auto updating = target.enter(CalcState::Updating);
    if (source.IsModified())
        source.WriteRecapTVA();
    target.takeHeaderOf(source, request.number);
    // Twice: the lines are labelled with the rates of the source, and copying them empties the recap.
    target.BuildRecapTVA();
    if (request.withLines) {
        copyLines(source, target, request.keepAmounts);
        target.BuildRecapTVA();
        target.DocFlags.setFlag(dfBlankLines, hadBlankLines);
    }
    target.FillTVAPickList();
    target.RefreshControls();
    return copy;
}

void TVyPce::takeHeaderOf(const TVyPce &source, const QString &number)
{
    const QList<const TAppObjField *> own{pe_.ID.get(), pe_.Numero.get(), pe_.Ordre.get(),
                                          FieldByName(EditCounterField)};
    updating([&] {
        for (const TAppObjField *field : source.GetFields()) {
            TAppObjField *same = FieldByName(field->GetFieldName());
            if (same && !own.contains(same))
                same->SetValue(field->Value());
        }
        if (pe_.Numero.text().isEmpty())
            pe_.Numero.set(number);
        pe_.Type.set(GetStoredType());
        pe_.Trans.set(false);
        pe_.TransCpta.set(false);
        pe_.CptaAvant.set(false);
        pe_.IDPrec.set(-1);
        pe_.IDNext.set(-1);
    });
}
