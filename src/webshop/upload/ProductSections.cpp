#include "webshop/upload/ProductSections.h"

#include "foundation/company/Database.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Format.h"
#include "webshop/upload/Pictures.h"

namespace {

/// Command 11 has the shop drop all that it had of the kind.
QList<std::pair<QString, QString>> sectionAttributes(SendMode mode)
{
    return {{"version", "1"}, {"command", mode == SendMode::All ? "11" : "0"}, {"commandcat", "0"}};
}

void writeUnlessEmpty(QXmlStreamWriter &xml, const QString &name, const QString &text)
{
    if (!text.isEmpty())
        xml.writeTextElement(name, text);
}

QString wholePart(double quantity)
{
    return QString::number(qint64(quantity));
}

QHash<QString, QString> provincesByCode()
{
    QHash<QString, QString> provinces;
    for (Rows rows = GetAppDatabase().query("SELECT dpID, dpDep FROM Departement"); rows.next();)
        provinces.insert(rows.text(0).toUpper(), rows.text(1));
    return provinces;
}

} // namespace

DataSection productsSection(const UploadChoices &choices)
{
    enum {
        Label = RecordSelection::FirstAsked,
        Family,
        Description,
        Stock,
        Minimum,
        VatRate,
        Price,
        Picture
    };
    const auto describe = [choices](QXmlStreamWriter &xml, const Rows &row) {
        const auto writeText = [&](const QString &name, const QString &text) {
            choices.SendEmptyTexts ? xml.writeTextElement(name, text) : writeUnlessEmpty(xml, name, text);
        };
        xml.writeTextElement(u"category1"_qs, row.text(Family));
        writeText(u"shortdescription"_qs, row.text(Label));
        writeText(u"longdescription"_qs, row.text(Description));
        xml.writeTextElement(u"quantityinstock"_qs, wholePart(row.real(Stock)));
        xml.writeTextElement(u"quantityreorder"_qs, wholePart(row.real(Minimum)));
        xml.writeTextElement(u"taxrate"_qs, QString::number(row.real(VatRate)));
        xml.writeTextElement(u"price1"_qs, row.money(Price).toString());
        xml.writeTextElement(u"price1taxmode"_qs, u"1"_qs);
        if (choices.SendPictures) {
            const QString picture = pictureNameInShop(row.text(Picture));
            xml.writeStartElement(u"imagebig"_qs);
            xml.writeAttribute(u"name"_qs, picture);
            xml.writeCharacters(picture);
            xml.writeEndElement();
        }
    };
    return {.kind = wlArticle,
            .name = "products",
            .attributes = sectionAttributes(choices.ArticleMode),
            .recordName = "product",
            .columns = {"arLib, faLib, arLibComC, arStkReel, sdStkMini, arTVA, arPV, arImage",
                        {"FamArt ON faID=arfaID", "StockDepots ON sdarID=arID AND sddeID=0"}},
            .info = [](const Rows &row) { return row.text(Label); },
            .identify =
                [](QXmlStreamWriter &xml, const SentRecord &article) {
                    xml.writeAttribute(u"sku"_qs, article.code.toUpper());
                    // The platform unescapes this one twice.
                    xml.writeAttribute(u"name"_qs, article.deleted ? article.info : EscapeXml(article.info));
                },
            .describe = describe};
}

DataSection usersSection(const UploadChoices &choices)
{
    // clang-format off
    enum { Id = RecordSelection::FirstAsked, Mail, Name, Password, Notes, VatNumber, Discount, Representative,
           Street1, Street2, Town, PostCode, Country, Phone, Fax,
           BillStreet1, BillStreet2, BillTown, BillPostCode, BillCountry };
    // clang-format on
    const auto describe = [provinces = provincesByCode()](QXmlStreamWriter &xml, const Rows &row) {
        const auto write = [&](const QString &name, int column) {
            xml.writeTextElement(name, row.text(column));
        };
        const auto street = [&](int first) {
            return QString(row.text(first) + ' ' + row.text(first + 1)).trimmed();
        };
        const bool exists = !row.isNull(Id);
        write("lastname", Name);
        writeUnlessEmpty(xml, "password", row.text(Password));
        if (exists)
            write("company", Name);
        xml.writeTextElement("address", street(Street1));
        write("city", Town);
        xml.writeTextElement("state", provinces.value(row.text(BillPostCode).left(2).toUpper()));
        write("zipcode", PostCode);
        write("country", Country);
        write("phone", Phone);
        write("fax", Fax);
        if (exists) {
            xml.writeTextElement("billaddress", street(BillStreet1));
            write("billcity", BillTown);
            write("billzipcode", BillPostCode);
            write("billcountry", BillCountry);
        }
        write("comment", Notes);
        xml.writeEmptyElement("category1");
        xml.writeAttribute("langid", "-1");
        if (exists)
            write("vatnumber", VatNumber);
        xml.writeTextElement("priceidx", "0");
        xml.writeTextElement("discount", generalFloatText(row.real(Discount)));
        xml.writeTextElement("customeraccount", "0");
        write("salesrepcode", Representative);
        xml.writeEmptyElement("discountgridcode");
    };
    return {.kind = wlCustomer,
            .name = "users",
            .attributes = sectionAttributes(choices.CustomerMode),
            .recordName = "user",
            .columns = {"clID, clMail, clNom, clWebPassWord, clNotesC, clNII, clRemise, clrpID, "
                        "clLivrAdr1, clLivrAdr2, clLivrVille, clLivrCP, clLivrpaID, clLivrTel, clLivrFax, "
                        "clAdr1, clAdr2, clVille, clCP, clpaID"},
            .info = [](const Rows &row) { return row.text(Mail); },
            .identify = [](QXmlStreamWriter &xml,
                           const SentRecord &user) { xml.writeAttribute("email", user.info); },
            .describe = describe};
}

DataSection salesRepsSection()
{
    enum { Name = RecordSelection::FirstAsked, Mail, Password };
    const auto describe = [](QXmlStreamWriter &xml, const Rows &row) {
        xml.writeTextElement("lastname", row.text(Name));
        xml.writeTextElement("email", row.text(Mail));
        xml.writeTextElement("password", row.text(Password));
    };
    return {.kind = wlRepresentative,
            .name = "salesreps",
            .attributes = {{"version", "1"}, {"command", "0"}},
            .recordName = "salesrep",
            .columns = {"rpNom, rpMail, rpWebPassWord"},
            .info = [](const Rows &) { return QString(); },
            .identify = [](QXmlStreamWriter &xml,
                           const SentRecord &one) { xml.writeAttribute("code", one.code.toUpper()); },
            .describe = describe};
}
