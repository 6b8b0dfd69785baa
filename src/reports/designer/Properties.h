#pragma once

// The stored properties of a model's objects as the user sees them. They are found in the meta-object, so a
// new one can be edited at once; a row in the table of Properties.cpp gives it its caption.

#include <QMetaProperty>
#include <QStringList>

class ModelEditor;

struct DesignProperty {
    enum Kind {
        ByType,   ///< a text, a number, a check mark, a colour or a choice, as its type says
        Name,     ///< of the object
        Distance, ///< stored in thousandths of a millimetre, and never below 0
        Position, ///< the same, of either sign
        Paper,    ///< the two sides of the paper as one of the usual sheets
        FontName,
        Pattern, ///< a pattern for numbers or dates
        LongText,
        FormattedText,
        Picture,
        Source, ///< the name of a data source
        Field,  ///< of the source that `DataPipeline` names
        Group,
        Series,
        Columns,
        Handler,
    };

    QString path; ///< "Left", "Font.Size"
    QString section;
    QString caption;
    Kind kind = ByType;
    int least = 0; ///< for a number; equal bounds mean none
    int most = 0;
    QMetaProperty stored; ///< of the last step of the path

    bool operator==(const DesignProperty &other) const { return path == other.path && kind == other.kind; }
};

struct PropertyChoice {
    QString value;
    QString caption;
};

/// Of a class of objects or of gadgets, section by section.
QList<DesignProperty> designProperties(const QMetaObject &meta);
/// The values of an enumeration as numbers, the sheets of paper, the usual formats, or the sources, fields or
/// groups that `user` can name; else none. `source` is that of the fields.
QList<PropertyChoice> choicesFor(const DesignProperty &property, const QObject &user, const QString &source);

QString enumCaption(const char *key);
template <class Enum>
QString enumCaption(Enum value)
{
    return enumCaption(QMetaEnum::fromType<Enum>().valueToKey(int(value)));
}

QVariant readProperty(const QObject &object, const QString &path);
/// For each selected object, as one step. What is typed into one property joins, unless `series` differs.
void setSelectionProperty(ModelEditor &editor, const QString &path, const QVariant &value,
                          const QString &series = {});
