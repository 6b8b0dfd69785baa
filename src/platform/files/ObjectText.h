#pragma once

// Object text: the form of settings, company files, saved lists and report models.
//
//     object Name: TClass
//       Caption = 'It'#39's'
//       Days = [abdMonday, abdFriday]
//       Font.Size = 8
//       Lines.Strings = (
//         'one')
//       Styles = <
//         item
//           Name = 'a'
//         end>
//       object Nested: TOther
//       end
//     end
//
// What is written are the stored Qt properties of a `QObject`, in declared order, those of its bases first:
//
// - `bool`, integers, `double`, `Currency`, `QString`, `QDate`, `QDateTime`, `QColor`, `QByteArray`,
//   `QStringList`, `QList<int>`, `QVariant`, and types given to `registerTextForm`;
// - enumerations known to `Q_ENUM` or `Q_ENUM_NS`, and sets (`QFlags`) known to `Q_FLAG` or `Q_FLAG_NS`;
// - a `Q_GADGET` value or a pointer to an owned `QObject`: its properties, with a prefix;
// - a `QList` of gadgets, an `ObjectCollection *`, or a pointer to a `QObject` that is one: items.
//
// A property is left out when it has its stream default, which is declared as it would be written:
// `Q_CLASSINFO("default:FontSize", "8")`. Without one, only empty texts, lists of values, dates and binary
// blocks are left out. Reading sets just the properties in the text; it never applies a default.

#include "platform/Create.h"
#include "platform/files/Files.h"

#include <QObject>
#include <QVariant>

#include <functional>
#include <memory>

/// A list of items that is written between "<" and ">".
class ObjectCollection {
public:
    virtual ~ObjectCollection() = default;
    virtual int itemCount() const = 0;
    virtual QObject *itemAt(int index) const = 0;
    virtual QObject *addItem() = 0;
    virtual void clearItems() = 0;
};

/// What a `QObject` can implement to take part in its reading and writing.
class ObjectTextHooks {
public:
    virtual ~ObjectTextHooks() = default;

    /// False leaves a property out this time.
    virtual bool isStored(QByteArrayView /*property*/) const { return true; }
    virtual void beginReading() {}
    /// Also after a failure.
    virtual void endReading() {}

    /// The objects that are written inside this one.
    virtual QList<QObject *> nestedObjects() const { return {}; }
    /// Takes a nested object that has been read whole. False when this one can't hold it.
    virtual bool adoptNested(std::unique_ptr<QObject> /*object*/) { return false; }
};

/// Lines end in CR LF.
QString writeObjectText(const QObject &object);

/// Reads into `object`, whatever class and name the text gives it. Throws `Error` with the line for a text
/// that is damaged, which changes nothing, and for an unknown property or class or an unsuitable value.
void readObjectText(const QString &text, QObject &object);

/// Makes the object of the registered class that the text names.
std::unique_ptr<QObject> readObjectText(const QString &text);

void saveObjectFile(const QString &path, const QObject &object, const WriteOptions &options = {});
void loadObjectFile(const QString &path, QObject &object);

void registerObjectClass(const QString &className, std::function<std::unique_ptr<QObject>()> make);

/// Lets texts name the class `T`, which needs no constructor arguments.
template <class T>
void registerObjectClass()
{
    if constexpr (std::is_base_of_v<Creatable, T>)
        registerObjectClass(classOf<T>().name, [] { return create<T>(); });
    else
        registerObjectClass(QString(T::staticMetaObject.className()).section("::", -1),
                            [] { return std::make_unique<T>(); });
}

struct TextForm {
    std::function<QString(const QVariant &)> write;
    std::function<QVariant(const QString &)> read; ///< Empty when it doesn't suit
};
void registerTextForm(QMetaType type, TextForm form);

/// For a type that is written as one identifier or number, such as a colour with a name.
template <class T>
void registerTextForm(QString (*write)(const T &), std::optional<T> (*read)(const QString &))
{
    registerTextForm(QMetaType::fromType<T>(),
                     {[write](const QVariant &value) { return write(value.value<T>()); },
                      [read](const QString &word) {
                          const auto value = read(word);
                          return value ? QVariant::fromValue(*value) : QVariant();
                      }});
}
