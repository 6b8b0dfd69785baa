#pragma once

#include "screens/startup/WelcomeDialog.h"

/// Offers the help, the demo company (in the place of the conversion) and the user's own company.
class TfrmDWelcomeVy : public TfrmDWelcome {
public:
    using TfrmDWelcome::TfrmDWelcome;

protected:
    void InitScreen() override;
};
