#pragma once

#include "foundation/DeclareSetting.h"
#include "foundation/data_sets/ListTypes.h"
#include "foundation/lists/FieldPath.h"
#include "platform/files/ObjectText.h"

class TFilterPredicate;
class TFilterTemplate;
class TListTemplate;

/// Empty for `foNone`.
QString GetFilterOperatorCaption(TFilterOperator op);
QString GetBooleanOperatorCaption(TFilterBooleanOperator op);

/// The predicates of a filter or of a group, which it owns: `for (TFilterPredicate *predicate : predicates)`.
class TFilterPredicates : public ObjectCollection {
public:
    explicit TFilterPredicates(TFilterTemplate *filter = nullptr) : filter_(filter) {}
    explicit TFilterPredicates(TFilterPredicate &group) : group_(&group) {}
    ~TFilterPredicates() override;
    Q_DISABLE_COPY_MOVE(TFilterPredicates)

    TFilterPredicate *Add();
    TFilterPredicate *AddPredicate(const QString &expression1, const QString &expression2 = {},
                                   TFilterOperator op = foEqual, const QString &expression3 = {},
                                   TFilterBooleanOperator booleanOperator = boAnd, bool negation = false,
                                   bool system = false);
    /// Only the members that are as `system` as their group count.
    TFilterPredicate *addGroup(TFilterBooleanOperator booleanOperator = boAnd, bool system = false);
    void Delete(int index);
    void Clear();
    /// Replaces the predicates by copies of those of `source`.
    void Assign(const TFilterPredicates &source);

    int Count() const { return int(items_.size()); }
    TFilterPredicate *GetItem(int index) const;
    /// The first with that tag, or null; groups aren't entered.
    TFilterPredicate *FindByTag(int tag) const;
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    /// Also from inside groups; null for predicates that stand alone.
    TFilterTemplate *GetFilterTemplate() const;

private:
    friend class TFilterPredicate;

    int itemCount() const override { return Count(); }
    QObject *itemAt(int index) const override;
    QObject *addItem() override;
    void clearItems() override { Clear(); }

    TFilterTemplate *filter_ = nullptr;
    TFilterPredicate *group_ = nullptr;
    QList<TFilterPredicate *> items_;
};

/// A comparison of one field with what somebody typed, or a group of predicates.
class TFilterPredicate : public QObject {
    Q_OBJECT
    /// A predicate with `foNone` doesn't apply.
    DEFAULT_SETTING(ListTypes::TFilterOperator, Operator, foEqual, "foEqual")
    Q_PROPERTY(QString Expression1 READ Expression1 WRITE SetExpression1)
    /// The value as typed: a date as dd/mm/yyyy, the items of `foIn` separated by ";". What is no number
    /// counts as 0, what is no date as today.
    TEXT_SETTING(Expression2)
    /// How it joins the predicates before it.
    DEFAULT_SETTING(ListTypes::TFilterBooleanOperator, BooleanOperator, boAnd, "boAnd")
    SETTING_OFF(Negation)
    /// The upper bound of `foBetween` and `foNotBetween`; with other operators, free for the caller's mark.
    TEXT_SETTING(Expression3)
    /// The program's, not the user's. A row must pass both kinds, so no OR of the user's widens a list.
    SETTING_OFF(System)
    Q_PROPERTY(ObjectCollection *GroupPredicates READ storedMembers)
    SETTING_OFF(IsGroup)
    Q_PROPERTY(int Tag READ Tag WRITE SetTag)

public:
    /// The field's path. It is kept in capitals, and a bare name gets the filter's master table.
    const QString &Expression1() const { return expression1_; }
    void SetExpression1(const QString &path);
    int Level() const { return PathLevel(expression1_); }
    QString TableName() const { return PathTableName(expression1_); }
    QString FieldName() const { return PathFieldName(expression1_); }

    TFilterPredicates &GroupPredicates() { return members_; }
    const TFilterPredicates &GroupPredicates() const { return members_; }

    /// For a predicate that a list offers as a tab; `Assign` copies neither.
    int Tag() const { return tag_; }
    void SetTag(int tag) { tag_ = tag; }
    const QString &Caption() const { return caption_; }
    void SetCaption(const QString &caption) { caption_ = caption; }

    void Assign(const TFilterPredicate &source);

    /// The collection that holds it.
    TFilterPredicates &GetPredicates() const { return *holder_; }
    int Index() const;
    /// Takes that place in `target`, or the last one for -1. False for a group that would get inside itself.
    bool moveTo(TFilterPredicates &target, int index = -1);

    /// Throws when the table or the field is unknown.
    QString GetColumnCaption() const;
    QString GetOperatorCaption() const { return GetFilterOperatorCaption(Operator()); }
    QString GetBooleanOperatorCaption() const { return ::GetBooleanOperatorCaption(BooleanOperator()); }
    /// One line for people; with `html`, in the markup of the filter editor.
    QString GetDisplayText(bool html = false) const;

private:
    friend class TFilterPredicates;

    void changed() {}

    explicit TFilterPredicate(TFilterPredicates &holder) : holder_(&holder) {}
    ObjectCollection *storedMembers() { return &members_; }

    TFilterPredicates *holder_;
    QString expression1_;
    TFilterPredicates members_{*this};
    int tag_ = -1;
    QString caption_;
};

/// The filter of a list. It lives in a list template or stands alone, and has a file of its own.
class TFilterTemplate {
public:
    explicit TFilterTemplate(QString masterTable = {}) : masterTable_(std::move(masterTable)) {}
    explicit TFilterTemplate(const TListTemplate *owner) : owner_(owner) {}

    TFilterPredicates &Predicates() { return predicates_; }
    const TFilterPredicates &Predicates() const { return predicates_; }

    /// Its own, else that of the list template that owns it.
    QString MasterTable() const;
    void SetMasterTable(const QString &table) { masterTable_ = table; }
    bool System() const { return system_; }
    void SetSystem(bool system) { system_ = system; }
    int ListType() const { return listType_; }
    void SetListType(int type) { listType_ = type; }
    const QString &UserID() const { return userID_; }
    void SetUserID(const QString &user) { userID_ = user; }

    /// All but the master table.
    void Assign(const TFilterTemplate &source);
    /// These append copies; like the two `Clear…Predicates` they look at the top level only.
    void AssignSystemPredicates(const TFilterTemplate &source, bool clearFirst)
    {
        assignKind(source, true, clearFirst);
    }
    void AssignUserPredicates(const TFilterTemplate &source, bool clearFirst)
    {
        assignKind(source, false, clearFirst);
    }
    void Clear() { predicates_.Clear(); }
    void ClearSystemPredicates() { clearKind(true); }
    void ClearUserPredicates() { clearKind(false); }
    /// Inside groups too.
    void SetPredicatesSystem(bool system);
    /// Drops, inside groups too, the predicates on fields that the dictionary no longer has or keeps secret.
    void RemoveInvalidPredicates(bool warn);

    /// Both throw. A file that can't be read leaves only the system predicates that were to be kept.
    void LoadFromFile(const QString &fileName, bool keepSystem = false);
    void SaveToFile(const QString &fileName) const;

private:
    void assignKind(const TFilterTemplate &source, bool system, bool clearFirst);
    void clearKind(bool system);

    const TListTemplate *owner_ = nullptr;
    TFilterPredicates predicates_{this};
    bool system_ = false;
    int listType_ = 0;
    QString userID_;
    QString masterTable_;
};
