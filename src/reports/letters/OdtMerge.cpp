#include "reports/letters/OdtMerge.h"

#include "reports/letters/MergeError.h"

#include <QSet>

namespace {

const QString ContentPart = "content.xml";
const QString StylesPart = "styles.xml";
const QString SettingsPart = "settings.xml";
const QString PageStyle = "style:master-page-name";

bool isParagraph(const XmlNode &node)
{
    return node.name == "text:p" || node.name == "text:h";
}

bool isTable(const XmlNode &node)
{
    return node.name == "table:table";
}

/// What stands once, ahead of the text.
bool isDeclaration(const XmlNode &node)
{
    return node.name.endsWith("-decls") || node.name == "office:forms" ||
           node.name == "text:tracked-changes" || node.name == "table:calculation-settings";
}

QString styleAttributeOf(const XmlNode &block)
{
    return isTable(block) ? "table:style-name" : "text:style-name";
}

QString familyOf(const XmlNode &block)
{
    return isTable(block) ? "table" : "paragraph";
}

Stencil stencilOf(std::span<const XmlNode> nodes)
{
    return {nodes, LetterFormat::Odt};
}

/// The number of pages becomes plain text, since it would count those of all letters.
void findFields(XmlNode &part, FieldCatalogue &catalogue)
{
    static const QHash<QString, QString> steering{{"text:database-next", "NEXT"},
                                                  {"text:database-row-select", "NEXTIF"},
                                                  {"text:database-row-number", "MERGEREC"},
                                                  {"text:variable-input", "ASK"},
                                                  {"text:text-input", "FILLIN"},
                                                  {"text:conditional-text", "IF"},
                                                  {"text:hidden-text", "IF"},
                                                  {"text:hidden-paragraph", "IF"}};
    part.forEach([&](XmlNode &node) {
        if (node.name == "text:database-display") {
            node = {.field = catalogue.field(node.attribute("text:column-name"))};
        } else if (node.name == "text:page-count") {
            node = {.text = node.allText()};
        } else if (steering.contains(node.name)) {
            catalogue.refuse(steering[node.name]);
        } else if (node.name == "field:param" && node.attribute("field:name").endsWith(".code")) {
            const FieldCode code(node.attribute("field:value"));
            if (code.steersTheMerge() || code.isMergeField())
                catalogue.refuse(code.keyword());
        }
    });
}

bool holdsOnlyFields(const XmlNode &node)
{
    static const QStringList transparent{"text:p",
                                         "text:h",
                                         "text:list-item",
                                         "text:span",
                                         "text:a",
                                         "text:s",
                                         "text:tab",
                                         "text:bookmark",
                                         "text:bookmark-start",
                                         "text:bookmark-end",
                                         "text:soft-page-break"};
    if (!node.isElement())
        return node.text.trimmed().isEmpty();
    return transparent.contains(node.name) && std::ranges::all_of(node.children, holdsOnlyFields);
}

/// Gives tables, frames, lists, notes and bookmarks another name in each letter.
void numberNames(XmlNode &part)
{
    static const QStringList names{"table:name", "draw:name", "draw:chain-next-name", "draw:id",
                                   "xml:id",     "text:id",   "text:continue-list"};
    static const QStringList named{"text:section", "text:bookmark", "text:bookmark-start",
                                   "text:bookmark-end"};
    static const QStringList referring{"text:bookmark-ref", "text:note-ref"};
    part.forEach([](XmlNode &node) {
        for (auto &[key, value] : node.attributes) {
            if (names.contains(key) || (key == "text:name" && named.contains(node.name)) ||
                (key == "text:ref-name" && referring.contains(node.name)))
                value += '_' + Stencil::counter();
        }
    });
}

/// Notes, and the first list of each style, would count on from the letter before.
void restartNumbers(XmlNode &text)
{
    QSet<QString> seen;
    text.forEach([&](XmlNode &node) {
        if (node.name == "text:note-citation")
            node.set("text:label", node.allText());
        if (node.name == "text:list" && !seen.contains(node.attribute("text:style-name"))) {
            seen << node.attribute("text:style-name");
            node.unset("text:continue-numbering");
        }
    });
}

/// The first paragraph or table, from now on never dropped; null when there is none.
XmlNode *pinFirstBlock(XmlNode &node)
{
    XmlNode *first = isParagraph(node) || isTable(node) ? &node : nullptr;
    const bool inFlow = !node.name.startsWith("draw:") && !node.name.endsWith("-source");
    for (auto child = node.children.begin(); inFlow && !first && child != node.children.end(); ++child)
        first = pinFirstBlock(*child);
    node.droppedWhenBlank &= !first;
    return first;
}

class OdtMerge {
public:
    OdtMerge(Package &package, FieldCatalogue &catalogue, const MergeRecords &records)
        : package_(package), catalogue_(catalogue), records_(records), content_(package.xml(ContentPart)),
          styles_(package.has(StylesPart) ? package.xml(StylesPart) : XmlNode())
    {
    }

    void run()
    {
        content_.declare("style");
        content_.declare("fo");
        indexStyles(styles_.ensure("office:styles", {"office:automatic-styles", "office:master-styles"}),
                    namedStyles_);
        indexStyles(content_.ensure("office:automatic-styles", {"office:body"}), automaticStyles_);
        takeText();
        anchorInParagraphs();
        restartNumbers(text_);
        prepare(text_);
        repeatPageStyles();
        repeatText();
        adjustSettings();
    }

private:
    using StyleIndex = QHash<QString, XmlNode>;

    /// The letter without so many of its first paragraphs, and the styles made for it.
    struct Variant {
        Stencil styles;
        Stencil text;
        int firstLetter = 0;
    };

    static void indexStyles(const XmlNode &styles, StyleIndex &index)
    {
        for (const XmlNode &style : styles.children)
            index[style.attribute("style:family") + style.attribute("style:name")] = style;
    }

    /// What `read` gives for the block's style, or else for the nearest that this inherits from.
    QString inherited(const XmlNode &block, const std::function<QString(XmlNode &)> &read) const
    {
        const QString key = familyOf(block) + block.attribute(styleAttributeOf(block));
        XmlNode style = automaticStyles_.value(key, namedStyles_.value(key));
        for (int step = 0; style.isElement() && step <= namedStyles_.size(); ++step) {
            if (const QString value = read(style); !value.isEmpty())
                return value;
            style = namedStyles_.value(familyOf(block) + style.attribute("style:parent-style-name"));
        }
        return {};
    }

    QString pageStyleOf(const XmlNode &block) const
    {
        if (!isParagraph(block) && !isTable(block))
            return {};
        return inherited(block, [](XmlNode &style) { return style.attribute(PageStyle); });
    }

    bool breaksPage(const XmlNode &paragraph, const QString &side) const
    {
        return inherited(paragraph, [&](XmlNode &style) {
                   return style.ensure("style:paragraph-properties").attribute(side);
               }) == "page";
    }

    bool beginsPage(const XmlNode &paragraph) const
    {
        return !pageStyleOf(paragraph).isEmpty() || breaksPage(paragraph, "fo:break-before");
    }

    /// Leaves only the declarations and a gap in the content.
    void takeText()
    {
        std::vector<XmlNode> &blocks = content_.require("office:body").require("office:text").children;
        std::ranges::copy_if(blocks, std::back_inserter(text_.children),
                             [](const XmlNode &node) { return node.isElement() && !isDeclaration(node); });
        std::erase_if(blocks, std::not_fn(isDeclaration));
        blocks.push_back(Stencil::gap());
        if (std::ranges::none_of(text_.children, isParagraph))
            text_.children.push_back({"text:p"});
    }

    /// The first paragraph that begins on that page, as far as the breaks tell; else the last one.
    XmlNode &paragraphOnPage(int wanted)
    {
        int page = 1;
        XmlNode *found = nullptr;
        for (XmlNode &block : text_.children) {
            if (isParagraph(block)) {
                page += found && beginsPage(block);
                found = &block;
                const bool onNext =
                    !block.children.empty() && block.children[0].name == "text:soft-page-break";
                if (page + onNext >= wanted)
                    break;
                page += breaksPage(block, "fo:break-after");
            }
            block.forEach([&](XmlNode &node) { page += node.name == "text:soft-page-break"; });
        }
        return *found;
    }

    /// A frame that is tied to page 1 would lie there for all letters. Its style keeps its place on the page.
    void anchorInParagraphs()
    {
        const auto isLoose = [](const XmlNode &node) { return node.name.startsWith("draw:"); };
        std::vector<XmlNode> frames;
        std::ranges::copy_if(text_.children, std::back_inserter(frames), isLoose);
        std::erase_if(text_.children, isLoose);
        for (XmlNode &frame : frames) {
            int page = 1;
            frame.forEach([&](XmlNode &node) {
                if (node.attribute("text:anchor-type") != "page")
                    return;
                page = node.attribute("text:anchor-page-number").toInt();
                node.unset("text:anchor-page-number");
                node.set("text:anchor-type", "paragraph");
            });
            paragraphOnPage(page).children.push_back(frame);
        }
    }

    void prepare(XmlNode &part)
    {
        findFields(part, catalogue_);
        numberNames(part);
        part.forEach([this](XmlNode &container) { markBlankParagraphs(container); });
    }

    void markBlankParagraphs(XmlNode &container) const
    {
        bool last = true;
        for (auto block = container.children.rbegin(); block != container.children.rend(); ++block) {
            const bool opensText = &*block == text_.children.data();
            const bool mayGo = block->name == "text:list-item" || (isParagraph(*block) && !last);
            block->droppedWhenBlank = mayGo && holdsOnlyFields(*block) && !block->columns().isEmpty() &&
                                      (opensText || !beginsPage(*block)) &&
                                      !breaksPage(*block, "fo:break-after");
            last &= !block->isElement();
        }
    }

    void repeatPageStyles()
    {
        XmlNode &masters = styles_.ensure("office:master-styles");
        prepare(masters);
        std::vector<XmlNode> copies;
        for (const XmlNode &master : masters.children) {
            if (master.name != "style:master-page")
                continue;
            copies.push_back(master);
            if (defaultPageStyle_.isEmpty() || master.attribute("style:name") == "Standard")
                defaultPageStyle_ = master.attribute("style:name");
        }
        if (copies.empty())
            return;
        if (masters.columns().isEmpty())
            return package_.put(StylesPart, styles_);

        ownSuffix_ = "_" + Stencil::counter();
        for (XmlNode &copy : copies) {
            copy.unset("style:display-name");
            for (auto &[key, value] : copy.attributes) {
                if (key == "style:name" || key == "style:next-style-name")
                    value += ownSuffix_;
            }
        }
        // Named styles may refer to the originals, which no page shows any more.
        for (XmlNode &master : masters.children) {
            if (master.name == "style:master-page")
                master.children.clear();
        }
        masters.children.push_back(Stencil::gap());
        package_.put(StylesPart, styles_, {forEachLetter(stencilOf(copies), records_)});
    }

    /// Gives the block a style like its own that begins a page of `pageStyle`, and gives that style.
    XmlNode restyle(XmlNode &block, const QString &pageStyle)
    {
        const QString family = familyOf(block);
        const QString own = block.attribute(styleAttributeOf(block));
        XmlNode style = automaticStyles_.value(family + own, {"style:style", {{"style:family", family}}});
        if (!own.isEmpty() && !automaticStyles_.contains(family + own))
            style.set("style:parent-style-name", own);
        QString name;
        do
            name = "Letter" + QString::number(++stylesMade_);
        while (automaticStyles_.contains(family + name));
        style.set("style:name", name + ownSuffix_);
        if (!pageStyle.isEmpty())
            style.set(PageStyle, pageStyle + ownSuffix_);
        block.set(styleAttributeOf(block), name + ownSuffix_);
        return style;
    }

    Variant makeVariant(int dropped, int firstLetter)
    {
        XmlNode text = text_;
        const QString ownPageStyle = pageStyleOf(*pinFirstBlock(text));
        text.children.erase(text.children.begin(), text.children.begin() + dropped);
        XmlNode &first = *pinFirstBlock(text);

        std::vector<XmlNode> styles{
            restyle(first, ownPageStyle.isEmpty() ? defaultPageStyle_ : ownPageStyle)};
        XmlNode &properties = styles[0].ensureFirst("style:" + familyOf(first) + "-properties");
        if (properties.attribute("style:page-number").toInt() < 1)
            properties.set("style:page-number", "1");
        if (defaultPageStyle_.isEmpty())
            properties.set("fo:break-before", "page");

        text.forEach([&](XmlNode &block) {
            if (const QString pageStyle = pageStyleOf(block); !pageStyle.isEmpty() && !ownSuffix_.isEmpty())
                styles.push_back(restyle(block, pageStyle));
        });
        return {stencilOf(styles), stencilOf(text.children), firstLetter};
    }

    /// Which paragraph begins the page depends on how many are dropped before it.
    void repeatText()
    {
        QList<QList<int>> leadingFields;
        for (auto block = text_.children.begin();
             block->droppedWhenBlank && block + 1 != text_.children.end(); ++block)
            leadingFields << block->columns();

        QHash<int, std::shared_ptr<const Variant>> variants;
        QList<std::shared_ptr<const Variant>> chosen;
        for (const QStringList &record : records_) {
            int dropped = 0;
            while (dropped < leadingFields.size() && Stencil::allBlank(leadingFields[dropped], record))
                ++dropped;
            if (!variants.contains(dropped))
                variants[dropped] = std::make_shared<Variant>(makeVariant(dropped, int(chosen.size())));
            chosen << variants[dropped];
        }

        const auto styles = [chosen, shared = ownSuffix_.isEmpty()](int letter) {
            const Variant &variant = *chosen[letter];
            return shared && letter != variant.firstLetter ? QByteArray() : variant.styles.fill({}, letter);
        };
        const auto text = [chosen, &records = records_](int letter) {
            return chosen[letter]->text.fill(records[letter], letter);
        };
        content_.require("office:automatic-styles").children.push_back(Stencil::gap());
        package_.put(ContentPart, content_, {{int(chosen.size()), styles}, {int(chosen.size()), text}});
    }

    /// The result has no data source, and the blank page that parts two odd ones isn't printed.
    void adjustSettings()
    {
        if (!package_.has(SettingsPart))
            return;
        XmlNode settings = package_.xml(SettingsPart);
        settings.removeAll(
            [](const XmlNode &item) { return item.attribute("config:name").startsWith("CurrentDatabase"); });
        settings.forEach([](XmlNode &item) {
            if (item.attribute("config:name") == "PrintEmptyPages")
                item.children = {XmlNode{.text = "false"}};
        });
        package_.put(SettingsPart, settings);
    }

    Package &package_;
    FieldCatalogue &catalogue_;
    const MergeRecords &records_;
    XmlNode content_;
    XmlNode styles_;
    XmlNode text_{"office:text"}; ///< what is repeated
    StyleIndex namedStyles_;
    StyleIndex automaticStyles_;
    QString defaultPageStyle_;
    QString ownSuffix_; ///< of the styles of each letter; empty when all share their page styles
    int stylesMade_ = 0;
};

} // namespace

void mergeOdt(Package &package, FieldCatalogue &catalogue, const MergeRecords &records)
{
    if (package.bytes("META-INF/manifest.xml").contains("encryption-data"))
        throw EMailMergeError::encrypted();
    if (package.bytes("mimetype").trimmed() != "application/vnd.oasis.opendocument.text")
        throw EMailMergeError::damaged();
    OdtMerge(package, catalogue, records).run();
}
