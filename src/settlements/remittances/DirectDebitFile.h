#pragma once

#include "platform/messages/ErrorList.h"
#include "platform/values/Currency.h"

#include <QDate>

#include <deque>
#include <functional>
#include <memory>

/// One debit.
struct TEnregDetailCSB19 {
    QString Reference = {};
    QString Name = {};
    QString Bank = {};
    QString Office = {};
    QString Account = {};
    QString Key = {};
    Currency Amount = {};
    QString Concept = {};
};

/// An ordering party: a creditor with his debits.
struct TEnregTireurCSB19 {
    QString NIF = {};
    QString Suffix = {};
    QString Name = {};
    QString Bank = {};
    QString Office = {};
    QString Account = {};
    QString Key = {};
    Currency Total = {}; ///< of the last writing
    QList<TEnregDetailCSB19> Details = {};

    TEnregDetailCSB19 &AddDetail() { return Details.emplaceBack(); }
    const TEnregDetailCSB19 &GetDetail(int index) const { return Details.at(index); }
};

/// The writer of a direct-debit file in the Spanish banks' format Cuaderno 19: records of 162 characters in
/// Windows-1252, each ended by CR LF.
///
/// The file is written whole or not at all, and its totals are the sums of the cents that it holds. One run
/// tells the user of every faulty account. Where the debits come from is for a subclass to say.
class TAppObjCSB19 {
public:
    TAppObjCSB19();
    virtual ~TAppObjCSB19() = default;

    QString FileName;
    QDate FileDate;
    QDate ChargeDate;
    int RemiseID = -1;
    QString BankName; ///< for messages
    QString PresenterNIF;
    QString PresenterSuffix;
    QString PresenterName;
    QString PresenterBank;
    QString PresenterOffice;

    std::deque<TEnregTireurCSB19> Tireurs;
    TEnregTireurCSB19 &AddTireur() { return Tireurs.emplace_back(); }
    TEnregTireurCSB19 &GetTireur(int index) { return Tireurs.at(index); }

    /// Gives the party its debits. False, and the user has been told, when there are none.
    virtual bool FillRecords(TEnregTireurCSB19 &party) = 0;

    /// Checks the records, writes them under a temporary name, runs `commitBooks`, and only then gives the
    /// file its name and tells the user. When `commitBooks` throws, an older file of that name stays as it
    /// is.
    bool Generate(const std::function<void()> &commitBooks = {});

    // Of the last writing
    int RecordCount = 0;
    int DebitCount = 0;
    Currency TotalAmount;
    TAppErrors &GetErrors() { return errors_; }

private:
    QByteArray records();
    QByteArray presenterHeader();
    QByteArray partyHeader(TEnregTireurCSB19 &party, int position);
    QByteArray debit(const TEnregTireurCSB19 &party, const TEnregDetailCSB19 &detail);
    QByteArray generalTotal() const;
    void store(const QByteArray &content, const std::function<void()> &commitBooks) const;

    TAppErrors errors_;
};

/// Takes the debits from the due dates of the remittance `RemiseID`, one for each.
class TAppObjCSB19Vy : public TAppObjCSB19 {
public:
    bool FillRecords(TEnregTireurCSB19 &party) override;
};

/// `GetCSB19WriterClass()()` makes a writer: a `TAppObjCSB19Vy`, until another class is set.
using CSB19WriterClass = std::function<std::unique_ptr<TAppObjCSB19>()>;
CSB19WriterClass &GetCSB19WriterClass();

// The rest of the interface, which nothing in the program calls.

template <class T>
void SetCSB19WriterClass()
{
    GetCSB19WriterClass() = [] { return std::make_unique<T>(); };
}
