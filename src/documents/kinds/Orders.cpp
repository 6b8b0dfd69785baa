#include "documents/kinds/Orders.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeLines.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId PartlyDelivered{11071};

/// What a line is to deliver now counts at once as delivered, and no longer as remaining.
class TVyNodePceVteComm : public TVyNodePce {
public:
    using TVyNodePce::TVyNodePce;

    void SetQteALivrer(double quantity) override
    {
        if (quantity == QteALivrer())
            return;
        TVyNodePce::SetQteALivrer(quantity);
        store(GetPce()->pl().QteLivre, TVyPceAchVteComm::roundedUp(Loaded.delivered + quantity, *this));
        GetPce()->AfterLineCalc(*this);
    }
};

class TVyTreeListPceAchVteComm : public TVyTreeListPceAchVte {
public:
    using TVyTreeListPceAchVte::TVyTreeListPceAchVte;

protected:
    std::unique_ptr<RowNode> CreateNode() override { return std::make_unique<TVyNodePceVteComm>(*this); }
};

} // namespace

const RowListClass &TVyPceAchVteComm::GetTreeListClass() const
{
    return classOf<TVyTreeListPceAchVteComm>();
}

bool TVyPceAchVteComm::InitNewRecord()
{
    if (!TVyPceAchVte::InitNewRecord())
        return false;
    pe().Livree.set(QString(DeliveryState::Nothing));
    return true;
}

bool TVyPceAchVteComm::DoLoad()
{
    if (!TVyPceAchVte::DoLoad())
        return false;
    const QString state = pe().Livree.text();
    if (IsEtatLivre(state))
        makeReadOnly();
    if (state != DeliveryState::Partly)
        return true;

    Acomptes().ReadOnly = true;
    const bool byUser = !hasOption(ooSilent) && !DocFlags.testFlag(dfCopySource) && !isBusy(bfDeleting);
    if (WarnsWhenPartlyDelivered && byUser)
        showInformation(LoadText(PartlyDelivered));
    return true;
}

bool TVyPceAchVteComm::DoValidate()
{
    TVyPceAchVte::DoValidate();
    if (inEditOrInsert()) {
        for (const auto &[article, delivered] : deliveredWithoutLine(*this).asKeyValueRange())
            refuse(Format(::tr("L'article %s doit garder une ligne dans la commande, qui en a déjà %g de "
                               "livrés. Pour ne plus rien en attendre, ramenez sa quantité à ce chiffre."),
                          article.isEmpty() ? ::tr("sans code") : article, delivered));
    }
    return GetErrors().isEmpty();
}

bool TVyPceAchVteComm::DoWrite()
{
    passOnDelivered(*this);
    // Cut down to what has been delivered, an order expects nothing more, until it grows again.
    const auto isDelivered = [this](auto *line) { return line->GetAsFloat(pl().QteLivre) != 0; };
    if (RecomputesStateOnWrite ||
        (!pe().Trans.isOn() && std::ranges::any_of(Lines().articleLines(), isDelivered)))
        pe().Livree.set(GetEtatLivraison());
    return TVyPceAchVte::DoWrite();
}

bool TVyPceAchVteComm::IsLigneLivree(const TVyNodePce &line) const
{
    return std::abs(line.GetAsFloat(pl().QteLivre)) >= std::abs(line.GetAsFloat(pl().Qte));
}

bool TVyPceAchVteComm::isDeliveredInExcess(const TradeSide &side, int order)
{
    return !StoredDocuments(side)
                .lineRows("vlID", "veID=? AND ABS(vlQteLivre)>ABS(COALESCE(vlQte,0))", {order})
                .isEmpty();
}

double TVyPceAchVteComm::roundedUp(double quantity, const TVyNodePce &line)
{
    return roundQuantityUp(quantity, line.QteDecimals());
}

void TVyPceAchVteComm::AfterLineCalc(TVyNodePce &line)
{
    const double remaining = line.GetAsFloat(pl().Qte) - line.GetAsFloat(pl().QteLivre);
    line.store(pl().QteRest, IsLigneLivree(line) ? nullValue() : toValue(roundedUp(remaining, line)));
}

QString TVyPceAchVteComm::GetEtatLivraison() const
{
    using namespace DeliveryState;
    if (pe().Livree.text() == Closed || valueAs<QString>(pe().Livree.loaded()) == Closed)
        return Closed;
    if (!GetLastLine())
        return Nothing;

    bool anyDelivered = false, anyRemaining = false;
    for (const TVyNodePce *line : Lines().lines()) {
        anyDelivered = anyDelivered || line->GetAsFloat(pl().QteLivre) != 0;
        anyRemaining = anyRemaining || !IsLigneLivree(*line);
    }
    return !anyRemaining ? Totally : anyDelivered ? Partly : Nothing;
}
