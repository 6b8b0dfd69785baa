#include "documents/kinds/OrderDeliveries.h"

#include "documents/trade/DocumentSteps.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId NothingToDeliver{11610};

} // namespace

void TVyPceAchVteCommLivr::opening()
{
    TVyPceAchVteComm::opening();
    RecomputesStateOnWrite = true;
    DeliveryType = typeOfRole(*this, DocRole::DeliveryNote);
}

void TVyPceAchVteCommLivr::standForPlainOrder()
{
    WarnsWhenPartlyDelivered = createsDelivery_ = false;
}

bool TVyPceAchVteCommLivr::DoLoad()
{
    closes_ = false;
    return TVyPceAchVteComm::DoLoad();
}

void TVyPceAchVteCommLivr::InitQteALivrer(bool fill)
{
    if (!EnsureEditing(false))
        return;
    Lines().updating([&] {
        for (TVyNodePce *line : Lines().articleLines()) {
            line->SetQteALivrer(0);
            if (fill)
                line->SetQteALivrer(line->GetAsFloat(pl().QteRest));
        }
    });
}

void TVyPceAchVteCommLivr::SetSolder(bool close)
{
    if (close != closes_ && EnsureEditing(false))
        closes_ = close;
}

// The save

bool TVyPceAchVteCommLivr::DoValidate()
{
    TVyPceAchVteComm::DoValidate();
    if (!inEditOrInsert() || !createsDelivery_)
        return GetErrors().isEmpty();

    // Its stock is no longer kept, and a colleague may have finished it since it was opened.
    if (!IsStockActive())
        refuse(Format(::tr("La commande %s est déjà livrée ou soldée."), pe().Numero.text()));
    else if (!closes_ &&
             std::ranges::all_of(Lines().lines(), [](auto *line) { return line->QteALivrer() == 0; }))
        refuse(LoadText(NothingToDeliver));
    return GetErrors().isEmpty();
}

bool TVyPceAchVteCommLivr::DoWrite()
{
    created_.reset();
    auto restoreState =
        qScopeGuard([this, state = pe().Livree.value()] { guarded([&] { pe().Livree.set(state); }); });
    if (closes_)
        pe().Livree.set(QString(DeliveryState::Closed));
    if (!(createsDelivery_ && !closes_ ? CreerBL() : TVyPceAchVteComm::DoWrite()))
        return false;
    restoreState.dismiss();

    closes_ = false;
    for (TVyNodePce *line : Lines().articleLines())
        line->SetQteALivrer(0);
    return true;
}

/// The delivery and the order, or neither.
bool TVyPceAchVteCommLivr::CreerBL()
{
    GetErrors().clear();
    std::unique_ptr<TVyPceAchVte> delivery;
    const bool ready = succeeds([&] {
        delivery = CreateTarget({.targetType = DeliveryType,
                                 .date = DeliveryDate.isValid() ? DeliveryDate : today(),
                                 .mergeLines = MergeLines,
                                 .silent = hasOption(ooSilent)});
        // That its customer is blocked is asked before the save, not told after it.
        delivery->OnTiersNotice = [](auto &&) {};
        return delivery->confirmSave();
    });
    if (!ready)
        return reportErrors(), false;

    const BusyCursor busy;
    const auto write = [&] { return postTarget(*delivery), TVyPceAchVteComm::DoWrite(); };
    if (!transactAndReport([&] { return succeeds(write); }))
        return false;
    created_ = {delivery->key(), delivery->pe().Numero.text(), DeliveryType};
    return true;
}

void TVyPceAchVteCommLivr::WriteStockMove(TVyStock &stock, bool cancelAll, bool regenerateAll)
{
    TVyPceAchVteComm::WriteStockMove(stock, cancelAll || closes_, regenerateAll);
}

/// An order can have many deliveries, so only its invoice is linked to it.
void TVyPceAchVteCommLivr::FinishTransfer(TVyPceAchVte &target)
{
    postTarget(target);
    if (target.kind().is(DocRole::Invoice) && IsEtatLivre(pe().Livree.text())) {
        pe().Trans.set(true);
        pe().IDNext.set(target.key());
    }
    require(Post(), *this);
}
