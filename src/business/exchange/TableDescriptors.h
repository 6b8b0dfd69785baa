#pragma once

// The tables as the import and the export offer them: one for each class of business object that allows it.

#include "business/objects/TableObject.h"
#include "foundation/lists/PathColumns.h"

enum class Exchange { Import, Export };

struct TColumnIO {
    QString Name;
    QString Caption; ///< followed by the name where two columns share one
    ValueKind Kind = ValueKind::Text;
    int Decimals = 0;        ///< that a number keeps when it is typed
    bool AutoUnique = false; ///< its value comes from a counter
    bool Visible = true;     ///< false also for the program's own bookkeeping
    bool Secret = false;
    bool Derived = false;         ///< follows from the books, so nobody may type it
    bool UselessWhenCut = false;  ///< as a mail address is
    QVariant Value = nullValue(); ///< of the row being imported; Null leaves the field alone

    bool isOffered(Exchange exchange) const
    {
        return Visible && (exchange == Exchange::Import ? !AutoUnique && !Derived : !Secret);
    }
};

/// Describes the table of one class, and writes imported rows through an object of that class, so that they
/// pass the same checks and get the same defaults as those typed on a screen. It shows nothing itself.
class TTableIO {
public:
    explicit TTableIO(const ObjDataClass &type) : type_(&type) {}

    QString Caption;
    QString Table;
    QString KeyField;
    bool Importable = false;
    bool Exportable = false;
    QList<TColumnIO> ColumnsIO; ///< in the order of the dictionary, without the binary ones

    int navigatorType() const { return type_->NavigatorType; }
    bool allows(Exchange exchange) const { return exchange == Exchange::Import ? Importable : Exportable; }
    /// Whatever the case; null when there is no such column, or it isn't offered.
    TColumnIO *findOffered(const QString &name, Exchange exchange);

    /// Made at first need. It takes no locks and opens no dialogs.
    TAppObjDB &MyAppObjData();
    /// Ends the object. Call it before rolling back rows that it has written.
    void Finish() { object_.reset(); }

    void ClearValues();
    /// Updates the record that has the key among the values, or else adds one. Gives the reasons why it
    /// didn't, and then has left nothing behind, not even a used counter.
    [[nodiscard]] TAppErrors PostRow();
    /// Which texts of that row were too long for their fields, and which VAT code has no rate.
    const QStringList &notes() const { return notes_; }

private:
    friend class TTablesIO;

    bool describe();
    void FillColumns(const TroDicoTable &table, const TAppObjDB &object);
    bool openRecord(TAppObjDB &object);
    void setFields(TAppObjDB &object);
    TAppObjField *targetOf(const TColumnIO &column, const TAppObjDB &object);
    void setField(TAppObjField &field, const TColumnIO &column);

    const ObjDataClass *type_;
    QHash<QString, QString> richTextOfTwin_;
    std::unique_ptr<TAppObjDB> object_;
    QStringList notes_;
};

/// A stored text as an export writes it: without formatting, its lines joined by LF.
QString exportedText(const QString &stored);

/// What a spreadsheet makes of a text that it takes for a number: "12" of "00012", "2000" of "2E3". Its
/// region decides which sign parts the decimals, so there may be two. None for other texts.
QStringList asNumbers(const QString &text);

/// In the order of the registry. The company must be open.
class TTablesIO {
public:
    static constexpr int AllTypes = -1;
    explicit TTablesIO(int navigatorType = AllTypes);

    /// Both ignore case, and give the first or null.
    TTableIO *FindByCaption(const QString &caption);
    TTableIO *FindByTable(const QString &name);

    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }

private:
    std::vector<TTableIO> items_;
};
