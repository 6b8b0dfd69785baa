#include "report_models/Sheets.h"

#include "report_models/Letterhead.h"

namespace Stationery {

namespace {

void headingBelow(ReportObject &holder, const Box &room, const QString &heading)
{
    label(holder, freeName(holder, "Titulo " + heading), {0, room.top, room.width}, heading.toUpper(),
          Heading);
    rule(holder, freeName(holder, "Raya " + heading), {0, room.top + 4.4, room.width});
}

void addSection(ReportBand &body, const Rows &rows, const Card::Section &section)
{
    constexpr double CaptionWidth = 31;
    constexpr double Pitch = PageWidth / 2;
    headingBelow(body, roomBelow(body, 5.5, 4), section.heading);
    double top = 0;
    for (int i = 0; const Cell &fact : section.facts) {
        const double left = i++ % 2 * Pitch;
        if (left == 0)
            top = roomBelow(body, 4.4, 1).top;
        label(body, freeName(body, "Titulo " + fact.caption), {left, top + 0.3, CaptionWidth - 1, 4.1},
              fact.caption, Small);
        putCell(body, rows, fact, {left + CaptionWidth, top, Pitch - CaptionWidth - 2}, Body);
    }
}

ReportGroup &pageForEach(TEpReport &report, const Rows &rows, const QString &key)
{
    auto &group = report.add<ReportGroup>("PorRegistro");
    group.BreakField = rows.field(key);
    group.NewPage = true;
    return group;
}

} // namespace

void describeCards(TEpReport &report, const QString &title, const Card &card)
{
    const Rows &rows = card.rows;
    listPaper(report, title, 0);
    report.DataPipeline = rows.name();
    if (!card.tables.isEmpty())
        pageForEach(report, rows, card.key);

    ReportBand &body = band(report, BandKind::Detail, "Ficha", 0);
    fill(put<TEpShape>(body, "FondoDelNombre", roomBelow(body, 9)), Tint);
    formula(body, "Nombre", {2, 2, 126, 5.5}, rows.script(card.name), {11, Accent, true});
    field(body, "Codigo", {130, 2.4, 44}, rows.field(card.key), Style{10, Quiet}.right());
    for (const Card::Section &section : card.sections)
        addSection(body, rows, section);

    TEpRegion &notes = region(body, "Notas", roomBelow(body, 15), rows.script('@' + card.notes + ".trim()"));
    headingBelow(notes, {0, 4, PageWidth}, "Notas");
    putCell(notes, rows, text("Notas", card.notes), {0, 10.5, PageWidth}, Body);
    for (const Table &table : card.tables)
        tableBelow(body, table);
    roomBelow(body, 9);
    noRowsNotice(report, rows.hasRow());
}

Rows addressees(TEpReport &report, Side side, const QList<ViewTable> &further)
{
    return {report, "Destinatarios", side,
            QList{from("Client"), maybe("Contact", "coID", "clcoID"), provinceOf("cl")} + further, "clID"};
}

Letter::Letter(TEpReport &report, const QString &title, const Rows &addressees)
{
    preparePaper(report);
    report.DataPipeline = addressees.name();
    ReportGroup &letters = pageForEach(report, addressees, "clID");
    letters.ResetPageNo = true;
    letters.RepeatHeader = false;

    ReportBand &head = band(letters, BandKind::GroupHeader, "Membrete", 76);
    letterhead(report, head, title);
    addressee(head, {}, addressees.script("@clNom"), addressees.script(addressScript("cl", "coNom")));
    rule(head, "RayaDelMembrete", {0, 68, PageWidth}, Accent, 0.9);
    formula(head, "Referencia", {0, 70, 110},
            addressees.script("unir('  ·  ', 'Código ' + @clID, con('NIF ', @clCIF))"), {9, Quiet});
    put<TEpSystemVariable>(head, "FechaDeLaCarta", {116, 70, 60}, Body.right()).DisplayFormat =
        R"(d "de" mmmm "de" yyyy)";

    ReportBand &further = band(report, BandKind::Header, "CabeceraDePagina", 10);
    further.OnBeforePrint = "this.Visible = Report.PageNo > 1;";
    formula(further, "DestinatarioArriba", {0, 0, PageWidth},
            addressees.script("unir(' · ', '" + title + "', @clNom)"), {10, Accent, true});

    body_ = &band(report, BandKind::Detail, "Cuerpo", 0);
    pageFooter(report);
    noRowsNotice(report, addressees.hasRow());
}

void Letter::say(const QString &name, const QString &text)
{
    put<TEpMemo>(*body_, name, roomBelow(*body_, 5, 5), Line).Text = text;
}

void Letter::compute(const QString &name, const QString &expression, const Style &style)
{
    paragraph(*body_, name, roomBelow(*body_, 5, 4), expression, style);
}

void Letter::table(const Table &table)
{
    roomBelow(*body_, 4);
    tableBelow(*body_, table);
}

void Letter::sign()
{
    say("Despedida", "Reciban un cordial saludo.");
    compute("Firma", "Empresa['soNom']", Line.bold());
}

ReportBand &labelSheet(TEpReport &report, const Rows &rows)
{
    preparePaper(report);
    report.MarginLeft = report.MarginRight = 0;
    report.MarginTop = report.MarginBottom = units(0.5);
    report.Columns = 3;
    report.DataPipeline = rows.name();
    noRowsNotice(report, rows.hasRow());
    for (ReportComponent *notice : report.band(BandKind::Summary)->parts<ReportComponent>())
        notice->Left = units(LabelRoom.left);
    return band(report, BandKind::Detail, "Etiqueta", 37);
}

} // namespace Stationery
