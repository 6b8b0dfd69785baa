#pragma once

#include "foundation/DeclareSetting.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/lists/OrderTemplate.h"
#include "foundation/options/StoredColor.h"
#include "platform/values/Value.h"

class QIODevice;
class TEADODataSet;
class TroDicoColumn;
struct ConcealedColumn;
struct DataField;
struct ListQuery;

/// A column of a list and its looks; its name is the field's path.
class TListColumn : public AppObj::TNamedItem {
    Q_OBJECT
    SETTING_OFF(Italic)
    SETTING_OFF(Bold)
    Q_PROPERTY(int Width READ Width WRITE SetWidth)
    DEFAULT_SETTING(AppColor, BackColor, AppColor::window(), "clWindow")
    DEFAULT_SETTING(AppColor, Color, AppColor::windowText(), "clWindowText")
    SETTING_ON(Visible)
    DEFAULT_SETTING(ListTypes::TListSummaryType, SummaryType, lstNone, "lstNone")
    Q_PROPERTY(bool Preview READ Preview WRITE SetPreview)
    Q_PROPERTY(int GroupIndex READ GroupIndex WRITE SetGroupIndex)
    /// A wish, which `TListTemplate::SyncOrderFromColumns` carries out.
    DEFAULT_SETTING(ListTypes::TOrderSortOrder, Order, soNone, "soNone")
    DEFAULT_SETTING(ListTypes::TListFixedType, Fixed, lftNone, "lftNone")
    Q_CLASSINFO("default:Width", "0")
    Q_CLASSINFO("default:Preview", "False")
    Q_CLASSINFO("default:GroupIndex", "0")

public:
    int Level() const { return PathLevel(Name()); }
    QString GetTableName() const { return PathTableName(Name()); }
    QString GetFieldName() const { return PathFieldName(Name()); }
    /// Its name in the result: that of its field, with "_1", "_2"… when an earlier column has taken that.
    QString FieldAlias() const;
    /// Whether its field is part of the primary key of its own table.
    bool IsKeyField() const;
    /// Whether the list keeps it from the current user.
    bool isWithheld() const;

    /// Kept within 0 to 1000; 0 leaves it to the grid.
    int Width() const { return width_; }
    void SetWidth(int width) { width_ = std::clamp(width, 0, 1000); }
    /// Shown under the row instead of in a cell. Setting it takes it from every other column.
    bool Preview() const { return preview_; }
    void SetPreview(bool preview);

    /// From 1; 0 when the list isn't grouped by it. Values above 5 are ignored.
    int GroupIndex() const { return groupIndex_; }
    void SetGroupIndex(int index);

    // The rest of the interface, which nothing in the program calls.

    /// Where the list window keeps the footer's total.
    const QVariant &SummaryValue() const { return summaryValue_; }
    void SetSummaryValue(const QVariant &value) { summaryValue_ = value; }

private:
    friend class TListColumns;

    void changed() {}

    int width_ = 0;
    QString fieldAlias_;
    bool preview_ = false;
    int groupIndex_ = 0;
    QVariant summaryValue_ = nullValue();
};

/// The columns of a list, and which of its rows are wanted. The latter is for code to say, and isn't saved.
class TListColumns : public AppObj::NamedCollectionOf<TListColumn> {
public:
    explicit TListColumns(TListTemplate &list);

    using NamedCollectionOf::Add;
    /// A path, or a field of the master table.
    TListColumn *Add(const QString &name);
    TListColumn *FindColumn(const QString &path) const { return Find(path); }
    bool HasOrder() const;
    bool HasSummary() const;
    TListTemplate &GetTemplate() const;
    void Assign(const TNamedCollection &source) override;

    bool Distinct() const { return distinct_; }
    void SetDistinct(bool distinct) { distinct_ = distinct; }
    /// At most so many rows, when above 0.
    int TopLine() const { return topLine_; }
    void SetTopLine(int rows) { topLine_ = rows; }
    /// The statement counts the rows instead of returning them.
    bool CountLine() const { return countLine_; }
    void SetCountLine(bool count) { countLine_ = count; }

private:
    friend class TListColumn;

    void Changed() override { aliasesAreFresh_ = false; }
    void refreshFieldAliases() const;

    bool distinct_ = false;
    int topLine_ = 0;
    bool countLine_ = false;
    mutable bool aliasesAreFresh_ = false;
};

enum ListSummaryMode {
    smRows,
    smGroups, ///< the columns with a summary, for each combination of the others
    smTotals, ///< only the columns with a summary, in one row
};

/// The one bit of `TListTemplate::BuildOptions`.
constexpr int BuildWithoutOrder = 1;

/// A list described as data: a master table, columns of it and of the tables that its keys lead to, a filter
/// and a sort order. It writes the statement that brings the rows, by the dictionary of the program's
/// database. Nothing that a user typed gets into that statement outside a literal.
///
///     TListTemplate list("Utilisat");
///     list.Columns().Add("utNom");
///     list.Columns().Add("\\Utilisat.utugID\\UtilGrou.ugNom");
///     list.Filter().Predicates().AddPredicate("utNom", "Ga", foBeginWith);
///     list.Order().Columns().AddColumn("\\Utilisat.utNom");
///     GetAppDatabase().rows(list.GetSQL());
class TListTemplate : public QObject, public ObjectTextHooks {
    Q_OBJECT
    DEFAULT_SETTING(bool, System, false, "True")
    NUMBER_SETTING(ListType, -1)
    Q_PROPERTY(QString SQL MEMBER sql_)
    TEXT_SETTING(UserID)
    Q_PROPERTY(ObjectCollection *Columns READ storedColumns)
    TEXT_SETTING(Description)
    /// The statement is the text given to `SetSQL`, and is saved with the template.
    SETTING_OFF(UserQuery)
    SETTING(int, PreviewLines, 2)
    DEFAULT_SETTING(int, DefaultRowHeight, StandardRowHeight, "18")
    SETTING_ON(ShowRowFooter)
    SETTING_ON(ShowSummaryFooter)

public:
    explicit TListTemplate(QString masterTable = {}, QObject *owner = nullptr);

    const QString &MasterTable() const { return masterTable_; }
    void SetMasterTable(const QString &table) { masterTable_ = table; }
    TListColumns &Columns() { return columns_; }
    const TListColumns &Columns() const { return columns_; }
    TFilterTemplate &Filter() { return filter_; }
    const TFilterTemplate &Filter() const { return filter_; }
    TOrderTemplate &Order() { return order_; }
    const TOrderTemplate &Order() const { return order_; }

    // The statement

    /// Written anew on each call; empty when there is nothing to select. Throws for a path that leads
    /// nowhere, and for a user's own statement that is anything but one read.
    QString GetSQL();
    /// Writes the statement even in place of a user's own.
    void BuildSQL();
    /// What a data set needs to show the list. Secret columns are Null in it.
    ListQuery query() const;

    void SetSQL(const QString &sql) { sql_ = sql; }

    /// For a list that its user sets up: what he may not view behind its links is then treated like secret
    /// columns, and left out of his conditions and his order, but not of the program's. `open` are the paths
    /// that the list shows or reads by itself, and so for everybody.
    void followRights(const QStringList &open) { open_ = open; }
    void followRightsOf(const TListTemplate &other) { open_ = other.open_; }
    bool withholds(const QString &path) const;

    ListSummaryMode SummaryMode() const { return summaryMode_; }
    void SetSummaryMode(ListSummaryMode mode) { summaryMode_ = mode; }
    int BuildOptions() const { return buildOptions_; }
    void SetBuildOptions(int options) { buildOptions_ = options; }

    // Columns

    /// By its path, or by the name of a field of the master table; null when there is none.
    TListColumn *FindColumn(const QString &fieldName) const;
    /// By its name in the result.
    TListColumn *FindColumnByFieldName(const QString &fieldAlias) const;
    TroDicoColumn *GetDictionaryColumn(const QString &fieldAlias) const;
    /// The result names of the master table's key columns, separated by ";" as `TEADODataSet::locate` takes
    /// them.
    QString GetKeyFields() const;
    /// Replaces the columns by those of the master table, never a secret one.
    void AddTableColumns(bool includeAuditDates, bool includeBlobs, bool visibleOnly);
    /// Drops the columns that the dictionary no longer has, or whose table is disabled.
    void RemoveInvalidColumns(bool warn);
    /// Replaces the sort order by the wishes of the columns.
    void SyncOrderFromColumns();

    /// Gives a field its column's summary, and its caption, formats and marks from the dictionary.
    void describeField(DataField &field) const;

    // As a whole

    /// Columns, filter, order and statement go; list type, row height and footers are as at first.
    void Clear();
    /// All but the summary mode and the build options.
    void Assign(const TListTemplate &source);

    /// All four throw. Master table, filter and order are no part of the text.
    void LoadFromFile(const QString &fileName);
    void LoadFromStream(QIODevice &stream);
    void SaveToFile(const QString &fileName) const;
    /// Leaves the stream at its beginning.
    void SaveToStream(QIODevice &stream) const;

    // The rest of the interface, which nothing in the program calls.

    void ApplyFieldAttributes(TEADODataSet &dataSet) const;

private:
    static constexpr int StandardRowHeight = 18;

    void changed() {}

    bool isStored(QByteArrayView property) const override;
    QList<QObject *> nestedObjects() const override { return children(); }
    bool adoptNested(std::unique_ptr<QObject> object) override;
    ObjectCollection *storedColumns() { return &columns_; }
    void readText(const QByteArray &bytes);
    const QString &checkedUserSQL() const;
    QList<ConcealedColumn> withheldColumns() const;

    QString masterTable_;
    TListColumns columns_{*this};
    TFilterTemplate filter_{this};
    TOrderTemplate order_{this};
    QString sql_;
    ListSummaryMode summaryMode_ = smRows;
    int buildOptions_ = 0;
    std::optional<QStringList> open_; ///< none for a list that the program has made: it shows all
};
