#include "reports/letters/DocxMerge.h"

#include "foundation/installation/Paths.h"
#include "reports/letters/DocxFields.h"
#include "reports/letters/MergeError.h"

#include <QDir>

namespace {

const QString ContentTypes = "[Content_Types].xml";
const QString WordType = "application/vnd.openxmlformats-officedocument.wordprocessingml.%1+xml";

XmlNode &sectionProperty(XmlNode &section, const QString &name)
{
    static const QStringList order{
        "w:footnotePr",      "w:endnotePr",   "w:type",          "w:pgSz", "w:pgMar",     "w:paperSrc",
        "w:pgBorders",       "w:lnNumType",   "w:pgNumType",     "w:cols", "w:formProt",  "w:vAlign",
        "w:noEndnote",       "w:titlePg",     "w:textDirection", "w:bidi", "w:rtlGutter", "w:docGrid",
        "w:printerSettings", "w:sectPrChange"};
    return section.ensure(name, order.mid(order.indexOf(name) + 1));
}

XmlNode &numberingOf(XmlNode &paragraph)
{
    static const QStringList ahead{"w:pStyle",          "w:keepNext", "w:keepLines",
                                   "w:pageBreakBefore", "w:framePr",  "w:widowControl"};
    XmlNode &properties = paragraph.ensureFirst("w:pPr");
    QStringList followers;
    for (const XmlNode &property : properties.children) {
        if (property.isElement() && !ahead.contains(property.name))
            followers << property.name;
    }
    return properties.ensure("w:numPr", followers);
}

/// The `w:val` at the end of a path of children; empty when there is none.
QString valueAt(XmlNode *node, const QStringList &path)
{
    for (const QString &name : path)
        node = node ? node->child(name) : nullptr;
    return node ? node->attribute("w:val") : QString();
}

XmlNode *childWith(XmlNode &parent, const QString &name, const QString &key, const QString &value)
{
    const auto found = std::ranges::find_if(parent.children, [&](const XmlNode &node) {
        return node.name == name && node.attribute(key) == value;
    });
    return found == parent.children.end() ? nullptr : &*found;
}

QString linksOf(const QString &part)
{
    return folderOf(part) + "_rels/" + fileNameOf(part) + ".rels";
}

QString kindOf(const XmlNode &link)
{
    return link.attribute("Type").section('/', -1);
}

QString targetOf(const XmlNode &link, const QString &folder)
{
    const QString target = link.attribute("Target");
    return QDir::cleanPath(target.startsWith('/') ? target.mid(1) : folder + target);
}

bool isPageMargin(const XmlNode &node)
{
    return node.name == "w:headerReference" || node.name == "w:footerReference";
}

Stencil stencilOf(std::span<const XmlNode> nodes)
{
    return {nodes, LetterFormat::Docx};
}

class DocxMerge {
public:
    DocxMerge(Package &package, FieldCatalogue &catalogue, const MergeRecords &records)
        : package_(package), catalogue_(catalogue), records_(records), types_(package.xml(ContentTypes)),
          mainPart_(findMainPart()), document_(package.xml(mainPart_)), links_(readLinks())
    {
    }

    void run()
    {
        prepare(document_);
        body().ensure("w:sectPr");
        for (const XmlNode &link : std::vector(links_.children)) {
            const QString kind = kindOf(link);
            if (kind == "header" || kind == "footer")
                repeatMargin(link);
            else if (kind == "footnotes" || kind == "endnotes" || kind == "comments")
                repeatNotes(partOf(link));
            else if (kind == "settings")
                forgetDataSource(partOf(link));
        }
        restartLists();
        keepMarginsFromNextLetter();
        restartPages();
        repeatBody();
        putWithCopies(linksOf(mainPart_), links_, linkCopies_);
        putWithCopies(ContentTypes, types_, typeCopies_);
    }

private:
    XmlNode &body() { return document_.require("w:body"); }
    QString partOf(const XmlNode &link) const { return targetOf(link, folderOf(mainPart_)); }

    QString findMainPart()
    {
        const XmlNode links = package_.xml("_rels/.rels");
        for (const XmlNode &link : links.children) {
            // Templates and documents with macros have other types, which a .docx can't hold.
            if (kindOf(link) == "officeDocument" &&
                package_.bytes(ContentTypes).contains(WordType.arg("document.main").toLatin1()))
                return targetOf(link, {});
        }
        throw EMailMergeError::damaged();
    }

    XmlNode readLinks() const
    {
        if (package_.has(linksOf(mainPart_)))
            return package_.xml(linksOf(mainPart_));
        XmlNode none{"Relationships"};
        none.declare({});
        return none;
    }

    /// The name of the linked part of that kind; empty when there is none.
    QString linkedPart(const QString &kind) const
    {
        const auto link = std::ranges::find(links_.children, kind, kindOf);
        return link == links_.children.end() ? QString() : partOf(*link);
    }

    /// A number for what `key` names, another in each letter, and beyond those that the shared parts use.
    QString numberFor(const QString &key)
    {
        constexpr int First = 1000;
        if (!numbers_.contains(key))
            numbers_.insert(key, First + int(numbers_.size() * records_.size()));
        return Stencil::counter(numbers_[key]);
    }

    void prepare(XmlNode &part)
    {
        findDocxFields(part, catalogue_);
        part.removeAll([](const XmlNode &node) { return node.name == "w:id"; });
        part.forEach([this](XmlNode &node) {
            node.unset("w14:paraId");
            node.unset("w14:textId");
            const QString key = node.name == "wp:docPr" ? "id" : "w:id";
            if (!node.attribute(key).isEmpty() && !isSeparator(node))
                node.set(key, numberFor(key + node.attribute(key)));
        });
    }

    /// The lines above the notes are notes themselves, and stand once.
    static bool isSeparator(const XmlNode &note)
    {
        return !note.attribute("w:type").isEmpty() && note.attribute("w:type") != "normal";
    }

    void putWithCopies(const QString &name, XmlNode root, const std::vector<XmlNode> &copies,
                       const QStringList &followers = {})
    {
        root.ensure("gap", followers) = Stencil::gap();
        package_.put(name, root, {forEachLetter(stencilOf(copies), records_)});
    }

    void repeatMargin(const XmlNode &link)
    {
        const QString part = partOf(link);
        XmlNode margin = package_.xml(part);
        prepare(margin);
        if (margin.columns().isEmpty())
            return package_.put(part, margin);

        package_.remove(part);
        package_.remove(linksOf(part));
        std::erase_if(types_.children,
                      [&](const XmlNode &node) { return node.attribute("PartName") == '/' + part; });
        const auto stencil = std::make_shared<Stencil>(stencilOf({&margin, 1}));
        const auto nameOf = [&](const QString &number) {
            return withExtension(part, {}) + '_' + number + ".xml";
        };
        for (int letter = 0; letter < records_.size(); ++letter) {
            const QString copy = nameOf(QString::number(letter + 1));
            const auto fill = [stencil, letter, &records = records_](int) {
                return stencil->fill(records[letter], letter);
            };
            package_.put(copy, Package::Content{{1, fill}});
            if (package_.has(linksOf(part)))
                package_.put(linksOf(copy), package_.bytes(linksOf(part)));
        }

        const QString id = link.attribute("Id");
        const QString copyId = id + '_' + Stencil::counter();
        const QString copy = nameOf(Stencil::counter());
        linkCopies_.push_back(linkTo(copy, copyId, link.attribute("Type")));
        typeCopies_.push_back(typeOf(copy, kindOf(link)));
        std::erase_if(links_.children, [&](const XmlNode &node) { return node.attribute("Id") == id; });
        body().forEach([&](XmlNode &node) {
            if (isPageMargin(node) && node.attribute("r:id") == id)
                node.set("r:id", copyId);
        });
    }

    XmlNode linkTo(const QString &part, const QString &id, const QString &type) const
    {
        const QString folder = folderOf(mainPart_);
        const QString target = part.startsWith(folder) ? part.mid(folder.size()) : '/' + part;
        return {"Relationship", {{"Id", id}, {"Type", type}, {"Target", target}}};
    }

    static XmlNode typeOf(const QString &part, const QString &kind)
    {
        return {"Override", {{"PartName", '/' + part}, {"ContentType", WordType.arg(kind)}}};
    }

    void repeatNotes(const QString &part)
    {
        XmlNode notes = package_.xml(part);
        prepare(notes);
        std::vector<XmlNode> copies;
        std::ranges::remove_copy_if(notes.children, std::back_inserter(copies), isSeparator);
        std::erase_if(notes.children, std::not_fn(isSeparator));
        putWithCopies(part, notes, copies);
    }

    /// Otherwise the word processor would look for the data source that the letter was written with.
    void forgetDataSource(const QString &part)
    {
        XmlNode settings = package_.xml(part);
        settings.removeAll([](const XmlNode &node) { return node.name == "w:mailMerge"; });
        package_.put(part, settings);
    }

    /// The list and the level that a paragraph has, by itself or through its style.
    static QString listProperty(XmlNode &paragraph, XmlNode &styles, const QString &name)
    {
        XmlNode *holder = &paragraph;
        QString style = valueAt(holder, {"w:pPr", "w:pStyle"});
        for (size_t step = 0; holder && step <= styles.children.size(); ++step) {
            if (const QString value = valueAt(holder, {"w:pPr", "w:numPr", name}); !value.isEmpty())
                return value;
            holder = childWith(styles, "w:style", "w:styleId", style);
            style = valueAt(holder, {"w:basedOn"});
        }
        return {};
    }

    /// A copy of the list that counts from its start; nothing for one that doesn't count.
    static std::optional<XmlNode> restarted(XmlNode &numbering, const QString &id)
    {
        XmlNode *list = childWith(numbering, "w:num", "w:numId", id);
        XmlNode *levels =
            childWith(numbering, "w:abstractNum", "w:abstractNumId", valueAt(list, {"w:abstractNumId"}));
        if (!list || !levels)
            return {};
        XmlNode copy{"w:num", {}, list->children};
        bool counts = false;
        for (XmlNode &level : levels->children) {
            if (level.name != "w:lvl" ||
                QStringList{"bullet", "none"}.contains(valueAt(&level, {"w:numFmt"})))
                continue;
            counts = true;
            const QString depth = level.attribute("w:ilvl");
            XmlNode *own = childWith(copy, "w:lvlOverride", "w:ilvl", depth);
            if (!own)
                own = &copy.children.emplace_back(XmlNode{"w:lvlOverride", {{"w:ilvl", depth}}});
            const int start =
                valueAt(own->child("w:lvl") ? own->child("w:lvl") : &level, {"w:start"}).toInt();
            if (!own->child("w:startOverride"))
                own->ensureFirst("w:startOverride").set("w:val", QString::number(start));
        }
        return counts ? std::optional(copy) : std::nullopt;
    }

    void restartLists()
    {
        const QString part = linkedPart("numbering");
        if (!package_.has(part))
            return;
        XmlNode numbering = package_.xml(part);
        XmlNode styles = package_.has(linkedPart("styles")) ? package_.xml(linkedPart("styles")) : XmlNode();
        std::vector<XmlNode> copies;
        body().forEach([&](XmlNode &paragraph) {
            const QString id =
                paragraph.name == "w:p" ? listProperty(paragraph, styles, "w:numId") : QString();
            std::optional<XmlNode> copy = id.isEmpty() ? std::nullopt : restarted(numbering, id);
            if (!copy)
                return;
            if (!numbers_.contains("list" + id)) {
                copy->set("w:numId", numberFor("list" + id));
                copies.push_back(*copy);
            }
            const int level = listProperty(paragraph, styles, "w:ilvl").toInt();
            numberingOf(paragraph).children = {{"w:ilvl", {{"w:val", QString::number(level)}}},
                                               {"w:numId", {{"w:val", numberFor("list" + id)}}}};
        });
        putWithCopies(part, numbering, copies, {"w:numIdMacAtCleanup"});
    }

    XmlNode &firstSection()
    {
        XmlNode *first = nullptr;
        body().forEach([&](XmlNode &node) { first = !first && node.name == "w:sectPr" ? &node : first; });
        return *first;
    }

    /// A section without a header takes that of the one before, which may now be another customer's.
    void keepMarginsFromNextLetter()
    {
        std::vector<XmlNode> used;
        body().forEach([&](XmlNode &node) {
            if (isPageMargin(node))
                used.push_back(node);
        });
        XmlNode &first = firstSection();
        for (XmlNode &reference : used) {
            const QString pages = reference.attribute("w:type");
            if (childWith(first, reference.name, "w:type", pages))
                continue;
            const bool header = reference.name == "w:headerReference";
            const QString kind = header ? "header" : "footer";
            const QString id = "blank_" + kind + QString::number(first.children.size());
            const QString part = folderOf(mainPart_) + id + ".xml";
            package_.put(part, XmlNode{header ? "w:hdr" : "w:ftr",
                                       {{"xmlns:w", document_.attribute("xmlns:w")}},
                                       {XmlNode{"w:p"}}});
            document_.declare("r");
            links_.children.push_back(linkTo(part, id, document_.attribute("xmlns:r") + '/' + kind));
            types_.children.push_back(typeOf(part, kind));
            reference.set("r:id", id);
            first.children.insert(first.children.begin(), reference);
        }
    }

    void restartPages()
    {
        bool hasFootnotes = false;
        body().forEach([&](XmlNode &node) { hasFootnotes |= node.name == "w:footnoteReference"; });
        XmlNode &first = firstSection();
        if (hasFootnotes && !first.child("w:footnotePr"))
            sectionProperty(first, "w:footnotePr").ensure("w:numRestart").set("w:val", "eachSect");
        if (!QStringList{"oddPage", "evenPage"}.contains(valueAt(&first, {"w:type"})))
            sectionProperty(first, "w:type").set("w:val", "nextPage");
        if (XmlNode &numbers = sectionProperty(first, "w:pgNumType"); numbers.attribute("w:start").isEmpty())
            numbers.set("w:start", "1");
    }

    /// The last section of a document is described behind its text, any other in its last paragraph.
    std::vector<XmlNode> bodyBeforeAnother()
    {
        std::vector<XmlNode> blocks = body().children;
        std::erase_if(blocks,
                      [](const XmlNode &node) { return !node.isElement() || node.name == "w:sectPr"; });
        auto last = std::ranges::find_if(blocks.rbegin(), blocks.rend(),
                                         [](const XmlNode &node) { return node.name != "w:bookmarkEnd"; });
        if (last == blocks.rend() || last->name != "w:p" || last->ensureFirst("w:pPr").child("w:sectPr")) {
            blocks.push_back({"w:p"});
            last = blocks.rbegin();
        }
        last->ensureFirst("w:pPr").ensure("w:sectPr", {"w:pPrChange"}) = body().require("w:sectPr");
        return blocks;
    }

    void repeatBody()
    {
        const auto fill = [inner = stencilOf(bodyBeforeAnother()), last = stencilOf(body().children),
                           &records = records_](int letter) {
            return (letter + 1 < records.size() ? inner : last).fill(records[letter], letter);
        };
        body().children = {Stencil::gap()};
        package_.put(mainPart_, document_, {{int(records_.size()), fill}});
    }

    Package &package_;
    FieldCatalogue &catalogue_;
    const MergeRecords &records_;
    XmlNode types_;
    QString mainPart_;
    XmlNode document_;
    XmlNode links_;
    std::vector<XmlNode> linkCopies_; ///< like the next, added once for each letter
    std::vector<XmlNode> typeCopies_;
    QHash<QString, int> numbers_;
};

} // namespace

void mergeDocx(Package &package, FieldCatalogue &catalogue, const MergeRecords &records)
{
    DocxMerge(package, catalogue, records).run();
}
