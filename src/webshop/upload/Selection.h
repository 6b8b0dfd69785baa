#pragma once

// Which records an upload takes. They are read a page at a time, in the order of their codes, so that neither
// memory nor anybody's wait grows with the company.

#include "business/records/WebShopLog.h"

#include <QVariant>

#include <functional>

class Rows;

enum class SendMode { Nothing = -1, All, Modified, ModifiedWithin };

/// An empty end is open.
struct CodeRange {
    QString from = {};
    QString to = {};
};

/// What the user has chosen to send. The ranges count with `ModifiedWithin` alone.
struct UploadChoices {
    SendMode ArticleMode = SendMode::Nothing;
    CodeRange Articles = {}, Families = {}, Suppliers = {};
    SendMode CustomerMode = SendMode::Nothing;
    CodeRange Customers = {}, CustomerFamilies = {};
    bool SendReps = false;
    bool SendEmptyTexts = false;
    bool SendPictures = false; ///< with the articles
};

/// The table of a kind of record that the shop knows.
struct ShopTable {
    WebLogKind kind;
    QString name;
    QString key;

    static ShopTable of(WebLogKind kind);
    /// The condition on those that belong in the shop.
    QString offered() const;
};

/// What else is to be read of each record.
struct SelectedColumns {
    QString list = {};
    QStringList leftJoins = {}; ///< each like "FamArt ON faID=arfaID"
};

/// The chosen records of one kind, for one site.
class RecordSelection {
public:
    /// The columns of a row; those asked for follow. `Action` and `Info` are those of the pending change.
    enum Column { Code, Action, Info, FirstAsked };

    /// It is empty when the kind isn't chosen, or the site doesn't take it.
    RecordSelection(WebLogKind kind, int site, const UploadChoices &choices);

    bool isChosen() const { return !parts_.isEmpty(); }
    int count() const;
    /// No read is open while `afterPage` runs.
    void forEach(const SelectedColumns &columns, const std::function<void(const Rows &)> &take,
                 const std::function<void()> &afterPage) const;

private:
    struct Part {
        QString key;
        QString tables;
        QString condition;
        QVariantList values = {};

        void narrow(const QString &column, const CodeRange &range);
    };
    Part records(const QString &condition) const;
    Part changes(const QString &condition) const;
    void choose(SendMode mode, const QList<std::pair<QString, CodeRange>> &ranges);

    ShopTable table_;
    QString pending_;
    QList<Part> parts_;
};

/// Prospects share the table of the customers, but the shop never hears of them.
bool isProspect(const QVariant &code);
