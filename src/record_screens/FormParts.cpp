#include "record_screens/FormParts.h"

#include "controls/edits/ButtonEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "screens/windows/ScreenRegistry.h"

namespace Form {

namespace {

constexpr TextId Street{10390};
constexpr TextId PostCodeAndTown{10392};
constexpr TextId Province{10393};
constexpr TextId Country{10394};
constexpr TextId Telephone{10395};
constexpr TextId Mobile{10396};
constexpr TextId Fax{10397};
constexpr TextId StreetContinued{10836};
constexpr TextId Town{10838};
constexpr TextId Mail{10398};

constexpr int CodeWidth = 6;
constexpr int NameWidth = 10;
constexpr int PhoneWidth = 16;

/// A box without a caption of its own. It says `name` while it is empty, since its column's longer one, which
/// tells the two addresses apart in a list, is cut there.
Item second(const QString &column, TextId name)
{
    return field(column).noCaption().with<QLineEdit>(
        [name](QLineEdit &edit) { edit.setPlaceholderText(LoadText(name)); });
}

} // namespace

Item accountingLookup(const QString &name, int screenId, int filterId)
{
    if (!FindNavigatorClass(Screen::listOf(screenId)))
        return field(name);
    return lookup(name, {.listId = screenId,
                         .targetField = name,
                         .refreshAfterPick = true,
                         .filterId = filterId,
                         .listOnly = true});
}

Item titleLookup(const QString &name)
{
    return lookup(name, {.listId = RecordType::Title,
                         .table = "Civilite",
                         .keyColumn = "ciID",
                         .displayColumn = "ciLibelle"})
        .width(NameWidth);
}

Item mailField(const QString &name)
{
    return field(name).as<TEHyperLinkEdit>().caption(LoadText(Mail)).with([](QWidget &edit) {
        SetButtonGlyphs(&edit, {Picture::MailTo});
    });
}

Items townLines(const QString &columnPrefix, const QString &fieldPrefix)
{
    const LookupSpec postCodes{.listId = RecordType::PostCode,
                               .table = "CodePost",
                               .keyColumn = "cpID",
                               .displayColumn = "cpCode",
                               .targetField = fieldPrefix + "CPID"};
    return {Row{lookup(columnPrefix + "CP", postCodes).caption(LoadText(PostCodeAndTown)).width(CodeWidth),
                second(columnPrefix + "Ville", Town).width(NameWidth).stretch()},
            shown(fieldPrefix + "Prov").caption(LoadText(Province)).bold()};
}

Items addressLines(const QString &columnPrefix, const QString &fieldPrefix)
{
    const auto line = [&](const char *name, TextId caption) {
        return field(columnPrefix + name).caption(LoadText(caption));
    };
    Items lines{line("Adr1", Street), second(columnPrefix + "Adr2", StreetContinued)};
    std::ranges::move(townLines(columnPrefix, fieldPrefix), std::back_inserter(lines));
    lines.insert(
        lines.end(),
        {Row{lookup(columnPrefix + "paID", RecordType::Country).caption(LoadText(Country)).width(CodeWidth),
             second(columnPrefix + "Pays", Country).width(NameWidth).stretch()},
         line("Tel", Telephone).width(PhoneWidth), line("Mob", Mobile).width(PhoneWidth),
         line("Fax", Fax).width(PhoneWidth), mailField(columnPrefix + "Mail")});
    return lines;
}

} // namespace Form
