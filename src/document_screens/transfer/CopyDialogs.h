#pragma once

// The dialogs that ask how a document is to be copied or transformed. They change nothing, and stay open for
// as long as an answer won't do.

#include "document_screens/transfer/PartyEdit.h"
#include "documents/DocumentKinds.h"
#include "documents/trade/TransferRequests.h"
#include "screens/windows/Dialog.h"

class TECheckBox;
class TEDateEdit;
class TEEdit;
class TEImageEdit;

/// What the dialogs know of the stored document. A stock document has only the first three.
struct SourceDocument {
    const DocumentKind *kind = nullptr;
    int key = -1;
    QString number = {};
    QString party = {};
    QString partyName = {};
    QString deliveryState = {};
    bool transformed = false;

    /// Nothing when there is no such document.
    static std::optional<SourceDocument> read(int type, int key);
    bool isSale() const { return kind->family == DocFamily::Sales; }
};

/// Asks for the date of a new document and, where the company lets numbers be typed, for its number.
class NewDocumentDialog : public TfrmDialog {
public:
    explicit NewDocumentDialog(SourceDocument source) : source_(std::move(source)) {}

    virtual int chosenType() const { return source_.kind->type; }
    QDate date() const;
    /// Empty: the next of the counter.
    QString number() const;

protected:
    bool CanAccept() override;

    /// Names the source.
    Form::Item heading() const;
    Form::Item dateItem();
    Form::Item numberItem();

    const SourceDocument source_;
    TEEdit *number_ = nullptr; ///< null when numbers can't be typed

private:
    TEDateEdit *date_ = nullptr;
};

/// The copy of a document of any family; that of a sale or purchase may go to another third party.
class TfrmNCopie : public NewDocumentDialog {
public:
    static constexpr TextId CaptionText{10571};
    static constexpr int HelpContext = 1274;
    using NewDocumentDialog::NewDocumentDialog;

    QString party() const { return party_.code(); }
    bool rereadsParty() const;

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    bool hasParty() const { return source_.kind->family != DocFamily::Stock; }

    PartyEdit party_{source_.isSale(), PartyEdit::WithProspects};
    TECheckBox *reread_ = nullptr;
};

class TfrmNTransferer : public NewDocumentDialog {
public:
    static constexpr TextId CaptionText{10572};
    static constexpr int HelpContext = 1223;

    TfrmNTransferer(SourceDocument source, QList<int> targets)
        : NewDocumentDialog(std::move(source)), targets_(std::move(targets))
    {
    }

    int chosenType() const override;
    bool mergesLines() const;

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    void followKind();

    QList<int> targets_;
    TEImageEdit *kind_ = nullptr;
    TECheckBox *merge_ = nullptr;
};

/// How an order that has had deliveries is to be invoiced.
class TfrmTransfertCommToFact : public TfrmDialog {
public:
    static constexpr TextId CaptionText{11627};
    static constexpr int HelpContext = 1239;

    explicit TfrmTransfertCommToFact(SourceDocument order) : order_(std::move(order)) {}

    TransferOptions options() const;

protected:
    void CreateControls() override;

private:
    bool onlyRemaining() const;
    void followChoices();

    const SourceDocument order_;
    TEImageEdit *imeLignes = nullptr;
    TECheckBox *ChkSolder = nullptr;
    TECheckBox *ChkLignesSuppl = nullptr;
    TECheckBox *ChkLignesNonLivr = nullptr;
};
