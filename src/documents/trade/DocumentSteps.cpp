#include "documents/trade/DocumentSteps.h"

int typeOfRole(const TVyPce &document, DocRole role)
{
    return findDocumentKind(document.GetFamily(), role)->type;
}

std::unique_ptr<TVyPceAchVte> lockDocument(int type, const QVariant &key, bool silent)
{
    std::unique_ptr<TVyPce> document = TVyPce::LoadPce(type, key, {.silent = silent});
    if (!dynamic_cast<TVyPceAchVte *>(document.get()))
        return nullptr;
    document->KindFlags |= kfNoChronologyCheck;
    return std::unique_ptr<TVyPceAchVte>(static_cast<TVyPceAchVte *>(document.release()));
}

void require(bool done, const TAppObjData &object, const QString &what)
{
    if (done)
        return;
    QStringList reasons{what, object.hasOption(ooSilent) ? object.GetErrors().text() : QString()};
    reasons.removeAll(QString());
    throw Error(reasons.join('\n'));
}

void postTarget(TVyPceAchVte &target)
{
    require(target.Post(), target, LoadText(TargetNotSaved));
}
