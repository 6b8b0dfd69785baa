#pragma once

// A query as part of a model. Everywhere in it, `Table` is the name of one of its tables, and may be left
// empty when only one of them has the field.

#include "reports/data/ReportPipeline.h"
#include "reports/model/ReportObject.h"

struct ViewTable {
    Q_GADGET
    Q_PROPERTY(QString TableName MEMBER TableName)
    Q_PROPERTY(QString Name MEMBER Name)
    Q_PROPERTY(QString TableAlias MEMBER TableAlias)
    Q_PROPERTY(QString Fields MEMBER Fields)
    Q_PROPERTY(QString JoinTable MEMBER JoinTable)
    Q_PROPERTY(QString JoinFields MEMBER JoinFields)
    Q_PROPERTY(QString Condition MEMBER Condition)
    Q_PROPERTY(bool Required MEMBER Required)
    Q_PROPERTY(bool Unrestricted MEMBER Unrestricted)
    Q_CLASSINFO("default:Required", "False")
    Q_CLASSINFO("default:Unrestricted", "False")

public:
    QString TableName;
    QString Name;       ///< only needed for a table that is there twice
    QString TableAlias; ///< what the user sees
    /// Every table but the first is joined: its `Fields` equal the `JoinFields` of an earlier table. Both are
    /// lists with commas.
    QString Fields;
    QString JoinTable;
    QString JoinFields;
    /// An expression that a match must meet beside `Fields`, or in their place: "ehType = 0".
    QString Condition;
    bool Required = false; ///< rows without a match in this table are left out
    /// The criteria and order of a print leave it alone: the invoice that another corrects is named whatever
    /// the period.
    bool Unrestricted = false;

    const QString &name() const { return Name.isEmpty() ? TableName : Name; }
    bool operator==(const ViewTable &) const = default;
};

/// A column, or with an `Expression` a calculated field.
///
/// An expression may hold columns, numbers, texts, arithmetic, comparisons, CASE, and the functions ABS,
/// COALESCE, CONCAT, DAY, DAYS (from, to), LOWER, LTRIM, MONTH, NULLIF, ROUND, RTRIM, SUBSTRING, TODAY (so
/// many months on; 0 when left out), UPPER and YEAR; nothing else is accepted. A number prints like the first
/// column of its kind that it reads. One with SUM, COUNT, MIN, MAX or AVG groups the view by all its other
/// fields.
struct ViewField {
    Q_GADGET
    Q_PROPERTY(QString FieldName MEMBER FieldName)
    Q_PROPERTY(QString Table MEMBER Table)
    Q_PROPERTY(QString Name MEMBER Name)
    Q_PROPERTY(QString FieldAlias MEMBER FieldAlias)
    Q_PROPERTY(QString Expression MEMBER Expression)
    Q_PROPERTY(Kind ResultKind MEMBER ResultKind)
    Q_PROPERTY(bool InWords MEMBER InWords)
    Q_CLASSINFO("default:ResultKind", "Money")
    Q_CLASSINFO("default:InWords", "False")

public:
    enum Kind { Money, Integer, Real, Text, Date, Boolean };
    Q_ENUM(Kind)

    QString FieldName;
    QString Table;
    QString Name;       ///< only needed when two fields have one `FieldName`
    QString FieldAlias; ///< what the user sees
    QString Expression;
    Kind ResultKind = Money; ///< of the expression
    bool InWords = false;    ///< a column with a closed list of values gives their captions

    const QString &name() const { return Name.isEmpty() ? FieldName : Name; }
    const QString &shownName() const { return FieldAlias.isEmpty() ? name() : FieldAlias; }
    VarType resultType() const;
    bool operator==(const ViewField &) const = default;
};

/// A condition on a column or a calculated field. Neighbours are joined by AND unless an `Or` stands between
/// them; `Begin` and `End` are parentheses. When one of a view's criteria tests a sum, they all select
/// groups.
///
/// A value is converted to the field's type and refused when it can't be. An upper limit that is a date
/// includes its whole day. `InList` takes a text with commas, or a list, and `Like` a pattern with "%" and
/// "_".
struct ViewCriterion {
    Q_GADGET
    Q_PROPERTY(QString Table MEMBER Table)
    Q_PROPERTY(QString FieldName MEMBER FieldName)
    Q_PROPERTY(Test Operator MEMBER Operator)
    Q_PROPERTY(QVariant Value MEMBER Value)
    Q_PROPERTY(QVariant Value2 MEMBER Value2)

public:
    enum Test {
        Equal,
        NotEqual,
        Less,
        LessOrEqual,
        Greater,
        GreaterOrEqual,
        Like,
        NotLike,
        Between,
        NotBetween,
        InList,
        NotInList,
        Blank,
        NotBlank,
        Or,
        Begin,
        End
    };
    Q_ENUM(Test)

    QString Table;
    QString FieldName;
    Test Operator = Equal;
    QVariant Value;
    QVariant Value2; ///< the upper end of `Between`

    bool operator==(const ViewCriterion &) const = default;
};

struct ViewOrder {
    Q_GADGET
    Q_PROPERTY(QString FieldName MEMBER FieldName)
    Q_PROPERTY(QString Table MEMBER Table)
    Q_PROPERTY(bool Descending MEMBER Descending)
    Q_CLASSINFO("default:Descending", "False")

public:
    QString FieldName;
    QString Table;
    bool Descending = false;

    bool operator==(const ViewOrder &) const = default;
};

/// A field of a detail view that equals a field of its master. Both are among the fields of their views.
struct ViewLink {
    Q_GADGET
    Q_PROPERTY(QString Field MEMBER Field)
    Q_PROPERTY(QString MasterField MEMBER MasterField)

public:
    QString Field;
    QString MasterField;

    bool operator==(const ViewLink &) const = default;
};

/// The description of one pipeline, which has the view's name. It can only read, only tables of the
/// dictionary, and no secret.
class ReportDataView : public ReportObject {
    Q_OBJECT
    Q_PROPERTY(QString UserName MEMBER UserName)
    Q_PROPERTY(int Tag MEMBER Tag)
    Q_PROPERTY(QList<ViewTable> Tables MEMBER Tables)
    Q_PROPERTY(QList<ViewField> Fields MEMBER Fields)
    Q_PROPERTY(bool Grouped MEMBER Grouped)
    Q_PROPERTY(QList<ViewCriterion> Criteria MEMBER Criteria)
    Q_PROPERTY(QList<ViewOrder> Order MEMBER Order)
    Q_PROPERTY(QString Master MEMBER Master)
    Q_PROPERTY(QList<ViewLink> Links MEMBER Links)
    Q_PROPERTY(bool FixedOrder MEMBER FixedOrder)
    Q_PROPERTY(int Repeats MEMBER Repeats)
    Q_CLASSINFO("default:Grouped", "False")
    Q_CLASSINFO("default:FixedOrder", "False")
    Q_CLASSINFO("default:Repeats", "0")

public:
    QString UserName; ///< an identifier, by which scripts know it; empty: its name
    int Tag = 0;      ///< by which stored scripts know it; given at the first save and never changed
    QList<ViewTable> Tables;
    QList<ViewField> Fields;
    bool Grouped = false; ///< equal rows are one
    QList<ViewCriterion> Criteria;
    QList<ViewOrder> Order;
    QString Master; ///< the name of another view
    QList<ViewLink> Links;
    bool FixedOrder = false; ///< the sort choice of a print leaves it alone
    /// Turns columns into rows, such as a document's VAT positions: each row of the first table is read so
    /// many times, which expressions count from 0 as `Repetition`.
    int Repeats = 0;

    /// Conditions of this print alone, which hold beside `Criteria` taken as a whole. They are not stored.
    QList<ViewCriterion> Restrictions;

    QString shownName() const { return UserName.isEmpty() ? objectName() : UserName; }
    bool isDetail() const { return !Master.isEmpty(); }
    /// Null without a master. Throws when it is missing, or is a detail of this view.
    const ReportDataView *master() const;

    /// Adds the restriction for every table whose `TableName` is the criterion's `Table`; there may be none.
    void restrict(const ViewCriterion &criterion);
    /// When the view has that table, its order begins with these fields instead of the table's own.
    void sortBy(const QString &tableName, const QStringList &fields, bool descending);
};
