// The words of a declaration. They only take notes: FormLayout.cpp and FormEditors.cpp act on them.

#include "screens/builder/FormBuilder.h"

#include "controls/commands/SpeedButtons.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/panels/PlainControls.h"
#include "widgets/HelpContext.h"

namespace Form {

Item Item::changed(const std::function<void(Spec &)> &change) const
{
    Spec spec = spec_;
    change(spec);
    return Item(std::move(spec));
}

void Item::append(const Item &item)
{
    if (item.spec_.kind != Kind::Nothing)
        spec_.children.push_back(item);
}

void Item::append(const Items &items)
{
    for (const Item &item : items)
        append(item);
}

Item Item::caption(const QString &text) const
{
    return changed([&](Spec &spec) { spec.caption = text; });
}

Item Item::unit(const QString &text) const
{
    return changed([&](Spec &spec) { spec.unit = text; });
}

Item Item::describedBy(const QString &column) const
{
    return changed([&](Spec &spec) { spec.describedBy = column; });
}

Item Item::width(int characters) const
{
    return changed([&](Spec &spec) { spec.width = characters; });
}

Item Item::stretch(int share) const
{
    return changed([&](Spec &spec) { spec.stretch = share; });
}

Item Item::grow() const
{
    return changed([](Spec &spec) { spec.grows = true; });
}

Item Item::wide() const
{
    return changed([](Spec &spec) { spec.wide = true; });
}

Item Item::lines(int count) const
{
    return changed([&](Spec &spec) { spec.lines = count; });
}

Item Item::inRow() const
{
    return changed([](Spec &spec) { spec.inRow = true; });
}

Item Item::dateSense(DateSense sense, std::function<QDate()> reference) const
{
    return with<TEDateEdit>([=](TEDateEdit &edit) { edit.Completion = {sense, reference}; });
}

Item Item::readOnly(bool readOnly) const
{
    if (!readOnly)
        return *this;
    return with([](QWidget &widget) {
        if (auto *control = dynamic_cast<IEDataControl *>(&widget))
            control->SetReadOnly(true);
        else
            widget.setEnabled(false);
    });
}

Item Item::bold() const
{
    return with([](QWidget &widget) {
        QFont font = widget.font();
        font.setBold(true);
        widget.setFont(font);
    });
}

Item Item::hint(const QString &text) const
{
    return with([text](QWidget &widget) { widget.setToolTip(text); });
}

Item Item::help(int context) const
{
    return context > 0 ? with([context](QWidget &widget) { setHelpContext(widget, context); }) : *this;
}

Item Item::named(const QString &name) const
{
    return with([name](QWidget &widget) { widget.setObjectName(name); });
}

Item field(const QString &name)
{
    return Item({.kind = Item::Kind::Control, .fieldName = name});
}

Item shown(const QString &name)
{
    return field(name).as<TELabel>();
}

Item choices(const QString &name, const QList<Choice> &values)
{
    return Item({.kind = Item::Kind::Choices, .fieldName = name, .choices = values});
}

Item lookup(const QString &name)
{
    return lookup(name, LookupSpec().listId);
}

Item lookup(const QString &name, int screenId)
{
    return lookup(name, LookupSpec{.listId = screenId, .refreshAfterPick = true});
}

Item lookup(const QString &name, const LookupSpec &spec)
{
    return Item({.kind = Item::Kind::Control, .fieldName = name, .lookup = spec}).as<TEButtonEdit>();
}

Item dropDown(const QString &name, const LookupSpec &spec)
{
    return lookup(name, spec).as<TEListEdit>();
}

Item control(const QString &caption, QWidget *widget)
{
    return Item({.kind = Item::Kind::Control, .caption = caption, .make = [widget] { return widget; }});
}

Item control(QWidget *widget)
{
    return control({}, widget);
}

Item note(const QString &text)
{
    const auto make = [text] {
        auto *label = new TELabel(text);
        label->setWordWrap(true);
        return label;
    };
    return Item({.kind = Item::Kind::Control, .make = make, .wide = true});
}

Item button(QAction &action)
{
    return Item({.kind = Item::Kind::Control, .make = [&action] { return new TESpeedButton(action); }});
}

Item button(const QString &caption, std::function<void()> click)
{
    const auto make = [caption, click] {
        auto *made = new TEButton(caption);
        made->OnClick = [click](QObject *) { click(); };
        return made;
    };
    return Item({.kind = Item::Kind::Control, .make = make});
}

Item spacer()
{
    return Item({.kind = Item::Kind::Spacer});
}

} // namespace Form
