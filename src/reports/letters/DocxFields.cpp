#include "reports/letters/DocxFields.h"

#include "reports/letters/MergeError.h"

namespace {

const QString PageCount = "NUMPAGES";
const QString Erased = "<erased>";

bool isFieldMark(const XmlNode &node)
{
    return node.name == "w:fldChar" || node.name == "w:instrText";
}

XmlNode emptyRunLike(XmlNode *model)
{
    XmlNode run{"w:r"};
    if (const XmlNode *format = model ? model->child("w:rPr") : nullptr)
        run.children.push_back(*format);
    return run;
}

XmlNode fieldRun(XmlNode *model, const MergeField &field)
{
    XmlNode run = emptyRunLike(model);
    run.children.push_back({"w:t", {{"xml:space", "preserve"}}, {XmlNode{.field = field}}});
    return run;
}

XmlNode runOfMark(const QString &type)
{
    return {"w:r", {}, {XmlNode{"w:fldChar", {{"w:fldCharType", type}}}}};
}

/// Leaves one form of field: the complex one, with each of its marks in a run of its own.
void spellOutFields(XmlNode &parent)
{
    std::vector<XmlNode> spelled;
    for (XmlNode &node : parent.children) {
        spellOutFields(node);
        if (node.name == "w:fldSimple") {
            const XmlNode code{
                "w:instrText", {{"xml:space", "preserve"}}, {XmlNode{.text = node.attribute("w:instr")}}};
            spelled.insert(spelled.end(),
                           {runOfMark("begin"), XmlNode{"w:r", {}, {code}}, runOfMark("separate")});
            std::ranges::move(node.children, std::back_inserter(spelled));
            spelled.push_back(runOfMark("end"));
        } else if (node.name == "w:r" && std::ranges::any_of(node.children, isFieldMark)) {
            for (const XmlNode &content : node.children) {
                if (content.isElement() && content.name != "w:rPr")
                    spelled.emplace_back(emptyRunLike(&node)).children.push_back(content);
            }
        } else {
            spelled.push_back(std::move(node));
        }
    }
    parent.children = std::move(spelled);
}

/// Is given the runs of a part in their order, and replaces each field when its end has come.
class FieldReader {
public:
    explicit FieldReader(FieldCatalogue &catalogue) : catalogue_(catalogue) {}

    void read(XmlNode &run)
    {
        const XmlNode *mark = run.child("w:fldChar");
        const QString type = mark ? mark->attribute("w:fldCharType") : QString();
        if (type == "begin")
            open_.emplace_back();
        if (open_.empty())
            return;
        OpenField &field = open_.back();
        (field.separated && !mark ? field.result : field.frame) << &run;
        if (const XmlNode *code = run.child("w:instrText"))
            field.code += code->allText();
        field.separated |= type == "separate";
        if (type == "end")
            close();
    }

    void finish() const
    {
        for (const OpenField &field : open_) {
            if (const FieldCode code(field.code); code.isMergeField() || code.steersTheMerge())
                throw EMailMergeError::damaged();
        }
    }

private:
    struct OpenField {
        QString code;
        bool separated = false;
        QList<XmlNode *> frame; ///< the runs of its marks and of its code
        QList<XmlNode *> result;
    };

    void close()
    {
        const OpenField field = std::move(open_.back());
        open_.pop_back();
        const FieldCode code(field.code);
        if (code.steersTheMerge())
            catalogue_.refuse(code.keyword());
        else if (code.isMergeField())
            replace(field, code);
        else if (code.keyword() == PageCount && !field.result.isEmpty())
            erase(field.frame);
    }

    void replace(const OpenField &field, const FieldCode &code)
    {
        // There a customer's text would become part of an instruction to the word processor.
        if (!open_.empty() && !open_.back().separated)
            catalogue_.refuse(FieldCode(open_.back().code).keyword());
        XmlNode run = fieldRun(field.result.value(0, field.frame[1]), catalogue_.field(code));
        erase(field.frame + field.result);
        *field.frame.last() = std::move(run);
    }

    /// They are only marked, since the walk through the part is still under way.
    static void erase(const QList<XmlNode *> &runs)
    {
        for (XmlNode *run : runs)
            run->name = Erased;
    }

    FieldCatalogue &catalogue_;
    std::vector<OpenField> open_;
};

bool isBookmark(const XmlNode &node)
{
    return node.name == "w:bookmarkStart" || node.name == "w:bookmarkEnd";
}

bool holdsOnlyFields(const XmlNode &node)
{
    static const QStringList transparent{"w:p",           "w:r",
                                         "w:t",           "w:tab",
                                         "w:hyperlink",   "w:proofErr",
                                         "w:ins",         "w:bookmarkStart",
                                         "w:bookmarkEnd", "w:lastRenderedPageBreak"};
    if (node.name == "w:pPr" || node.name == "w:rPr") {
        return std::ranges::none_of(node.children, [](const XmlNode &property) {
            return property.name == "w:sectPr" ||
                   (property.name == "w:pageBreakBefore" &&
                    !QStringList{"0", "false"}.contains(property.attribute("w:val")));
        });
    }
    if (!node.isElement())
        return node.text.trimmed().isEmpty();
    return transparent.contains(node.name) && std::ranges::all_of(node.children, holdsOnlyFields);
}

void markBlankParagraphs(XmlNode &container)
{
    std::vector<XmlNode> &blocks = container.children;
    const auto isBlock = [](const XmlNode &node) {
        return node.name == "w:p" || node.name == "w:tbl" || node.name == "w:sdt";
    };
    bool afterTable = false;
    for (auto block = blocks.begin(); block != blocks.end(); ++block) {
        if (!isBlock(*block))
            continue;
        const auto next = std::find_if(block + 1, blocks.end(), isBlock);
        // Two tables without a paragraph between them would be one.
        const bool needed = next == blocks.end() || (afterTable && next->name == "w:tbl");
        if (needed || block->columns().isEmpty() || !holdsOnlyFields(*block)) {
            afterTable = block->name == "w:tbl";
            continue;
        }
        block->droppedWhenBlank = true;
        // A bookmark's other end may lie outside.
        std::vector<XmlNode> bookmarks;
        std::ranges::copy_if(block->children, std::back_inserter(bookmarks), isBookmark);
        std::erase_if(block->children, isBookmark);
        block = blocks.insert(block, bookmarks.begin(), bookmarks.end()) + std::ssize(bookmarks);
    }
}

} // namespace

void findDocxFields(XmlNode &part, FieldCatalogue &catalogue)
{
    spellOutFields(part);
    FieldReader reader(catalogue);
    part.forEach([&](XmlNode &node) {
        if (node.name == "w:r")
            reader.read(node);
    });
    reader.finish();
    part.removeAll([](const XmlNode &node) { return node.name == Erased; });
    part.forEach(markBlankParagraphs);
}
