#include "maintenance/wizards/ProductPurgeWizard.h"

#include "business/company/QuoteStates.h"
#include "maintenance/purge/ProductPurge.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId NoStateChosen{10912};

/// The states of the quotes that go.
class TEpurationEditorDocVenDev : public TEpurationEditor {
public:
    explicit TEpurationEditorDocVenDev(TEpurationPluginDocVenDev &quotes)
    {
        for (const auto &[state, name] : quoteStates())
            addCheckBox(name, quotes.States.contains(state), [&quotes, state](bool chosen) {
                chosen ? void(quotes.States.insert(state)) : void(quotes.States.erase(state));
            });
    }
};

/// Whether documents or payments go only once they are in the accounts.
class TEpurationEditorCompta : public TEpurationEditor {
public:
    explicit TEpurationEditorCompta(bool &onlyTransferred)
    {
        addCheckBox(LoadText(OnlyTransferredText), onlyTransferred,
                    [&onlyTransferred](bool only) { onlyTransferred = only; });
    }
};

} // namespace

std::unique_ptr<TEpuration> TfrmWdEpurationVy::createEngine(Steps &steps)
{
    return std::make_unique<TEpurationVy>(steps);
}

TEpurationEditor *TfrmWdEpurationVy::createEditor(TEpurationPlugin &plugin)
{
    if (auto *quotes = dynamic_cast<TEpurationPluginDocVenDev *>(&plugin))
        return new TEpurationEditorDocVenDev(*quotes);
    if (auto *documents = dynamic_cast<TEpurationPluginDocVenCompta *>(&plugin))
        return new TEpurationEditorCompta(documents->OnlyTransferred);
    if (auto *payments = dynamic_cast<TEpurationPluginFinReglement *>(&plugin))
        return new TEpurationEditorCompta(payments->OnlyTransferred);
    return nullptr;
}

bool TfrmWdEpurationVy::CanFinish()
{
    const TEpurationPluginDocVenDev &quotes = static_cast<TEpurationVy &>(engine()).quotes();
    if (quotes.Selected && quotes.States.empty())
        return showError(LoadText(NoStateChosen)), false;
    return true;
}

void ShowPurgeWizard()
{
    create<TfrmWdEpurationVy>()->ShowModal();
}
