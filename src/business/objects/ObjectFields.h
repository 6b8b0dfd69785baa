#pragma once

#include "business/ControlBinding.h"
#include "platform/values/Value.h"

#include <QHash>

#include <memory>
#include <vector>

class TAppObjData;

enum TAppObjFieldKind { fkStored, fkCalculated, fkLookup };

/// Where a look-up field gets its value: `resultColumn` of the row of `table` whose `keyColumn` holds the
/// value of the object's `sourceField`.
struct Lookup {
    QString sourceField;
    QString table;
    QString keyColumn;
    QString resultColumn;
};

/// One value of a business object.
///
/// Whatever is set is first made to fit (type, Null and default, trimming, case, size); what doesn't convert
/// is refused in silence. A real change asks the object to be edited, and is dropped when that is refused.
class TAppObjField {
public:
    TAppObjField(TAppObjData &object, QString name, TAppObjFieldKind kind);
    Q_DISABLE_COPY_MOVE(TAppObjField)

    TAppObjData &GetObjData() const { return object_; }
    const QString &GetFieldName() const { return name_; }
    TAppObjFieldKind Kind() const { return kind_; }
    /// Only a look-up field is read-only afterwards.
    void SetKind(TAppObjFieldKind kind);
    /// The declared type, else that of the present value.
    VarType GetDataType() const;
    void SetDataType(VarType type);

    const QVariant &Value() const { return value_; }
    template <class T>
    void SetValue(const T &value)
    {
        setValue(toValue(value));
    }
    bool IsNull() const { return isNothing(value_); }

    /// Null reads as false, 0, the empty text or an invalid date.
    bool GetAsBoolean() const { return valueAs<bool>(value_); }
    Currency GetAsCurrency() const { return valueAs<Currency>(value_); }
    QDate GetAsDate() const { return valueAs<QDate>(value_); }
    QDateTime GetAsDateTime() const { return valueAs<QDateTime>(value_); }
    double GetAsFloat() const { return valueAs<double>(value_); }
    int GetAsInteger() const { return valueAs<int>(value_); }
    QString GetAsString() const { return valueAs<QString>(value_); }
    QString GetAsStorageText() const;
    QString GetDisplayText() const;

    void SetAsBoolean(bool value) { SetValue(value); }
    void SetAsCurrency(Currency value) { SetValue(value); }
    void SetAsDate(QDate value) { SetValue(value); }
    void SetAsDateTime(const QDateTime &value) { SetValue(value); }
    void SetAsFloat(double value) { SetValue(value); }
    void SetAsInteger(int value) { SetValue(value); }
    void SetAsString(const QString &value) { setValue(value); }
    void SetAsStorageText(const QString &text);

    /// As loaded or last saved; `Cancel` restores it.
    const QVariant &LoadedValue() const { return loadedValue_; }
    void SetLoadedValue(const QVariant &value) { loadedValue_ = value; }
    /// Before the last change.
    const QVariant &PreviousValue() const { return previousValue_; }
    /// Makes `value` the present, previous and loaded one, as it is and without telling anybody.
    void reset(const QVariant &value);
    bool differsFromLoaded() const { return !sameValue(value_, loadedValue_); }

    bool Modified() const { return modified_; }
    /// True marks the object too, and holds only when that agrees.
    void SetModified(bool modified);

    /// Also true while the whole object is read-only.
    bool GetReadOnly() const;
    void SetReadOnly(bool readOnly);
    /// Whether `SetReadOnly` has ever changed it; until then a screen keeps its controls as it made them.
    bool governsControls() const { return governsControls_; }
    void RefreshControls();

    /// For numeric input. A bound is taken only when it leaves the minimum below the maximum.
    int MinValue() const { return minValue_; }
    void SetMinValue(int value);
    int MaxValue() const { return maxValue_; }
    void SetMaxValue(int value);

    const Lookup &lookup() const { return lookup_; }
    void setLookup(const Lookup &lookup);

    QString Caption;
    QString DisplayFormat;
    QString EditFormat;
    int Size = 0; ///< of a text; 0 is unlimited
    TEditCharCase CharCase = ecNormal;
    bool Nullable = true;
    QVariant DefaultValue = nullValue(); ///< of a new record, and in place of Null where that isn't allowed
    QString ValidChars;
    QString Values; ///< the allowed values, with their descriptions and pictures: parallel ";" lists
    QString DisplayValues;
    QString Images;
    bool Secret = false; ///< a password: never trimmed, and kept out of lists, reports and logs
    bool IsRtf = false;
    QString PlainTextField; ///< receives the plain text of this rich text at each save

private:
    friend class TAppObjData;

    std::optional<QVariant> fitted(const QVariant &value) const;
    QVariant fittedText(QString text) const;
    void setValue(const QVariant &value);
    /// Takes a value that is no change of the record: nothing is marked, and only the controls are told.
    void assign(const QVariant &value);

    TAppObjData &object_;
    QString name_;
    TAppObjFieldKind kind_;
    VarType dataType_ = varUnknown;
    QVariant value_ = nullValue();
    QVariant loadedValue_ = nullValue();
    QVariant previousValue_ = nullValue();
    bool modified_ = false;
    bool readOnly_;
    bool governsControls_ = false;
    int minValue_ = 0;
    int maxValue_ = 0;

    Lookup lookup_;
    struct LookedUp {
        QVariant key;
        QVariant result;
    };
    std::optional<LookedUp> lookedUp_;
};

/// The fields of an object in the order of their declaration: `for (TAppObjField *field : fields)`.
class TAppObjFields {
public:
    explicit TAppObjFields(TAppObjData &object) : object_(object) {}

    /// `varUnknown` leaves the type undeclared.
    TAppObjField &AddField(const QString &name, VarType type, TAppObjFieldKind kind = fkCalculated);
    TAppObjField &AddLookupField(const QString &name, const Lookup &lookup, VarType type = varString);

    /// Whatever the case; null when there is none.
    TAppObjField *FindField(const QString &name) const;
    TAppObjField &GetField(int index) const { return *all_.at(index); }
    int Count() const { return int(all_.size()); }
    auto begin() const { return all_.begin(); }
    auto end() const { return all_.end(); }

    const QList<TAppObjField *> &stored() const { return stored_; }
    const QList<TAppObjField *> &lookups() const { return lookups_; }

    /// The present values become the loaded ones.
    void CommitValues();

private:
    friend class TAppObjField;
    void classify(TAppObjField &field);
    void kindChanged();

    TAppObjData &object_;
    std::vector<std::unique_ptr<TAppObjField>> owned_;
    QList<TAppObjField *> all_;
    QList<TAppObjField *> stored_;
    QList<TAppObjField *> lookups_;
    QHash<QString, TAppObjField *> byName_; ///< under the declared name and in lower case
};
