#pragma once

// Screens are declared: a tree of items says what stands where, and the builder makes the controls, links
// them to their fields and lays them out. Caption, editor, width and format come from the dictionary, or from
// the field where it has no column. Tab follows the order of the declaration.
//
//     using namespace Form;
//     addPage(Page{tr("Général"),
//                  Row{field("clID"), field("clNom")},
//                  Row{Group{tr("Adresse"), field("clAdr1"), field("clAdr2").noCaption(),
//                            lookup("clpaID").describedBy("paPays")},
//                      Group{tr("Contact"), field("clTel"), field("clMail").as<TEHyperLinkEdit>()}}});
//
// Within a page, group or stack the captions line up, in the first column and in those that rows add. A
// caption is hidden with its control.

#include "platform/Error.h"
#include "platform/values/DateSense.h"
#include "screens/builder/LookupSpec.h"

#include <QWidget>

#include <optional>
#include <vector>

class ScreenWindow;
class TAppObjData;

namespace Form {

class Item;
using Items = std::vector<Item>;

struct Choice {
    QString value;
    QString caption;
};

/// One part of a screen. Each modifier gives a changed copy; a default-made item is nothing and takes no
/// room.
class Item {
public:
    enum class Kind { Nothing, Control, Choices, Spacer, Row, Stack, Group, Page, Tabs };

    /// What has been said about it.
    struct Spec {
        Kind kind = Kind::Nothing;
        QString fieldName;
        std::optional<QString> caption;
        std::function<QWidget *()> make; ///< none: the editor that suits the field
        std::optional<LookupSpec> lookup;
        QString describedBy;
        QString unit;
        QList<Choice> choices;
        int width = 0;
        int lines = 0;
        std::optional<int> stretch;
        bool grows = false;
        bool wide = false;
        bool inRow = false;
        QList<std::function<void(QWidget &)>> finish;
        Items children;
    };

    Item() = default;
    explicit Item(Spec spec) : spec_(std::move(spec)) {}
    const Spec &spec() const { return spec_; }

    Item caption(const QString &text) const;
    /// In a row it then belongs to the item before it.
    Item noCaption() const { return caption(QString()); }
    /// A text after the control: "%", "días".
    Item unit(const QString &text) const;
    /// After a look-up, shows that column of the record whose key it holds.
    Item describedBy(const QString &column) const;

    /// Room for so many digits, and no more unless it is stretched.
    Item width(int characters) const;
    /// Takes that share of the free width; 0 takes none. Long texts and the groups of a row take 1.
    Item stretch(int share = 1) const;
    /// Takes the free height and width. Grids, lists and tabs do by themselves.
    Item grow() const;
    /// Without a caption, it starts at the edge instead of under the other controls.
    Item wide() const;
    /// The height of a memo.
    Item lines(int count) const;
    /// Radio buttons side by side.
    Item inRow() const;

    /// Of a date: which one is meant by "31/12". By the day that `reference` gives, or else today.
    Item dateSense(DateSense sense, std::function<QDate()> reference = {}) const;
    Item readOnly(bool readOnly = true) const;
    Item bold() const;
    Item hint(const QString &text) const;
    Item help(int context) const;
    /// Its `objectName`, by which tests find it; a field's control has the name of the field.
    Item named(const QString &name) const;
    /// Nothing when the condition is false.
    Item when(bool condition) const { return condition ? *this : Item(); }

    /// Another editor than the dictionary's.
    template <class Editor>
    Item as() const
    {
        return changed([](Spec &spec) { spec.make = [] { return new Editor(nullptr); }; });
    }
    /// Runs `finish` on the control once it is linked. That of `choices` is a `TERadioManager`, that of
    /// `Tabs` a `TEPageControl`.
    template <class Control = QWidget>
    Item with(std::type_identity_t<std::function<void(Control &)>> finish) const
    {
        return changed([&](Spec &spec) {
            spec.finish << [finish](QWidget &widget) { finish(controlIn<Control>(widget)); };
        });
    }
    /// Keeps the control in `member`.
    template <class Control>
    Item into(Control *&member) const
    {
        return with<Control>([&member](Control &control) { member = &control; });
    }

protected:
    /// Each part is an `Item` or `Items`.
    template <class... Parts>
    Item(Kind kind, const QString &caption, const Parts &...parts) : spec_{.kind = kind, .caption = caption}
    {
        (append(parts), ...);
    }

private:
    Item changed(const std::function<void(Spec &)> &change) const;
    void append(const Item &item);
    void append(const Items &items);

    template <class Control>
    static Control &controlIn(QWidget &widget)
    {
        auto *found = dynamic_cast<Control *>(&widget);
        for (QObject *child : widget.children())
            found = found ? found : dynamic_cast<Control *>(child);
        CHECK_INVARIANT(found);
        return *found;
    }

    Spec spec_;
};

/// Side by side.
struct Row : Item {
    template <class... Parts>
    explicit Row(const Parts &...parts) : Item(Kind::Row, QString(), parts...)
    {
    }
};

/// One under the other.
struct Stack : Item {
    template <class... Parts>
    explicit Stack(const Parts &...parts) : Item(Kind::Stack, QString(), parts...)
    {
    }
};

/// A stack under a heading.
struct Group : Item {
    template <class... Parts>
    explicit Group(const QString &heading, const Parts &...parts) : Item(Kind::Group, heading, parts...)
    {
    }
};

/// A stack with margins, which scrolls when there is too little room.
struct Page : Item {
    template <class... Parts>
    explicit Page(const QString &tab, const Parts &...parts) : Item(Kind::Page, tab, parts...)
    {
    }
};

/// Pages behind tabs.
struct Tabs : Item {
    template <class... Parts>
    explicit Tabs(const Parts &...pages) : Item(Kind::Tabs, QString(), pages...)
    {
    }
};

/// The editor of a field of the business object. Building throws when there is no such field.
Item field(const QString &name);
/// A field as a text that can't be edited.
Item shown(const QString &name);
/// Radio buttons for the field's values, or for the given ones; without a name they are bound to nothing.
Item choices(const QString &name, const QList<Choice> &values = {});

/// An edit for a key, with buttons that open and pick its record; the dictionary tells of which table.
Item lookup(const QString &name);
/// The same for a column that is no foreign key. In these three, an empty name binds to no field.
Item lookup(const QString &name, int screenId);
Item lookup(const QString &name, const LookupSpec &spec);
/// Holds the key and shows the `displayColumn`.
Item dropDown(const QString &name, const LookupSpec &spec);

/// A widget that is bound to nothing. The screen takes it over.
Item control(const QString &caption, QWidget *widget);
Item control(QWidget *widget);
/// The same for one that the builder makes and keeps in `member`: `make(tr("Du"), from_)`.
template <class Control>
Item make(const QString &caption, Control *&member)
{
    return Item({.kind = Item::Kind::Control}).as<Control>().caption(caption).into(member);
}

/// An explanation over the whole width, wrapped as needed.
Item note(const QString &text);
Item button(QAction &action);
Item button(const QString &caption, std::function<void()> click);
/// Pushes what follows it in a row to the right, in a stack to the bottom.
Item spacer();

/// What fields and look-ups are bound to; a declaration without them needs neither.
struct Binding {
    TAppObjData *object = nullptr;
    ScreenWindow *window = nullptr;
};

/// A widget without parent, for a layout to take. Windows have `build` and `addContent` of their own.
QWidget *build(const Item &item, const Binding &binding = {});

/// The room around the content of a window or page; it follows the font.
int margin(const QWidget &widget);
/// The room between two controls.
int spacing(const QWidget &widget);

} // namespace Form
