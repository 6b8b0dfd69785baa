#pragma once

#include "maintenance/wizards/PurgeWizard.h"

/// The purge of sales documents and customers' payments, with the editors of their options.
class TfrmWdEpurationVy : public TfrmWdEpuration {
protected:
    std::unique_ptr<TEpuration> createEngine(Steps &steps) override;
    TEpurationEditor *createEditor(TEpurationPlugin &plugin) override;
    bool CanFinish() override;
};

void ShowPurgeWizard();
