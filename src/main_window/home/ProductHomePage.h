#pragma once

#include "main_window/frame/MainMenus.h"
#include "main_window/home/HomePage.h"

/// How the business stands: the last documents, what to follow up, the year's figures and the turnover. It
/// needs no right; a row opens its document with the rights of that form.
class TfrmNHomePageVy : public TfrmNHomePage {
public:
    static constexpr int FormId = Screen::Home;

    QString MoneyFormat() const override;

protected:
    void BuildActions() override;
    void RegisterBlocks() override;
};
