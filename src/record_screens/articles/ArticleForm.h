#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TEdxTreeList;
class TEEdit;
class TEImageEdit;
class TERichEdit;
class TVyArticle;

/// An article with its prices, stock, supplier tariffs, picture and accounts. Its two descriptions show in
/// one document language at a time. Every rule, those of the prices too, is the article's own.
class TfrmNDFArticle : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Article;
    static constexpr int RightsType = Right::Articles;
    static constexpr TextId CaptionText{11136};
    static constexpr int WindowImage = Picture::Article;
    static constexpr int HelpContext = 1100;

    bool IsEditingInPlace() const override;

protected:
    QString titleOfRecord() const override;
    void BuildActions() override;
    void CreateControls() override;
    void ApplyOptions() override;
    void InitNewRecord() override;
    void focusFirst() override;
    void NavigatorClosed(WindowId window) override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;

private:
    TVyArticle &article() const;

    Form::Item header();
    Form::Item detailPage();
    Form::Item tariffsPage();
    void followOptions();

    void offerLanguages();
    void showLanguage(int language);
    void supplierButtonClicked(int button);

    TEEdit *edtCode = nullptr;
    TEEdit *edtLibCour = nullptr;
    TERichEdit *redLibelle = nullptr;
    TEImageEdit *imeLangue = nullptr;
    QWidget *grpContreValeur = nullptr;
    QWidget *tabCompte = nullptr;
    TEdxTreeList *tariffs_ = nullptr;
    WindowId supplierPicker_ = WindowId::None;
};
