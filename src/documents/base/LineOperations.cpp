// Inserting, deleting and pasting the lines of a document.

#include "documents/base/Document.h"
#include "documents/base/LineOrigin.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"

namespace {

constexpr TextId PageBreakCaption{11856};
constexpr TextId SubtotalCaption{11857};
constexpr TextId NothingToPaste{11858};
constexpr TextId NowhereToPaste{11859};
constexpr TextId PastedOntoItself{11860};
constexpr TextId NotDocumentLines{11861};
constexpr TextId NotALineOfThisDocument{11862};

constexpr int BlankLinesAtEnd = 40;

/// Within their document the lines themselves move, with their amounts and all that has been delivered of
/// them.
void reorder(TVyPce &document, const QList<TVyNodePce *> &moved, TVyNodePce &before)
{
    TVyTreeListPce &lines = document.Lines();
    lines.updating([&] {
        for (TVyNodePce *line : moved)
            lines.Move(*line, &before);
        document.Prix().RecalcSubtotals();
        document.PadBlankLines();
    });
    lines.SetFocusedNode(moved.first());
    lines.MakeVisible(*moved.first());
}

} // namespace

QString TVyPce::designationOf(const QString &text)
{
    return PlainTextToRtf(text, GetAppOptions().RTFFontName(), GetAppOptions().RTFFontSize());
}

bool TVyPce::mayChangeLines(LineType type)
{
    return (!lines_->ReadOnly || type == LineType::PageBreak) && EnsureEditing(true);
}

void TVyPce::DoChangeNode(TVyNodePce *, TVyNodePce *entered)
{
    UpdateArticleButton(entered);
}

// Blank lines

TVyNodePce *TVyPce::GetLastLine() const
{
    TVyNodePce *line = lines_->Item(lines_->Count() - 1);
    while (line && line->Type() == LineType::Blank)
        line = line->previous();
    return line;
}

TVyNodePce *TVyPce::appendLine()
{
    if (!lines_->ReadOnly && EnsureEditing(false)) {
        const TVyNodePce *last = GetLastLine();
        TVyNodePce *blank = lines_->Item(last ? last->Index() + 1 : 0);
        return blank ? blank : lines_->Add();
    }
    return nullptr;
}

void TVyPce::PadBlankLines()
{
    if (!DocFlags.testFlag(dfBlankLines))
        return;
    const TVyNodePce *last = GetLastLine();
    const int wanted = (last ? last->Index() + 1 : 0) + BlankLinesAtEnd;
    const auto adding = enter(CalcState::AddingBlanks);
    while (lines_->Count() < wanted)
        lines_->Add();
}

void TVyPce::RemoveTrailingBlankLines()
{
    const TVyNodePce *last = GetLastLine();
    const int wanted = last ? last->Index() + 1 : 0;
    const auto updating = enter(CalcState::Updating);
    lines_->updating([&] {
        while (lines_->Count() > wanted)
            lines_->Delete(lines_->Item(lines_->Count() - 1));
    });
}

// One line

TVyNodePce *TVyPce::InsertLine(TVyNodePce *line)
{
    return insertLineFor(LineType::Blank, line);
}

TVyNodePce *TVyPce::insertLineFor(LineType type, TVyNodePce *line)
{
    if (!line || !mayChangeLines(type))
        return nullptr;
    TVyNodePce *inserted = lines_->Insert(line);
    if (!lines_->isUpdating())
        lines_->SetFocusedNode(inserted);
    return inserted;
}

TVyNodePce *TVyPce::InsertPageBreak(TVyNodePce *line)
{
    TVyNodePce *inserted = insertLineFor(LineType::PageBreak, line);
    if (inserted) {
        inserted->SetLineType(LineType::PageBreak);
        inserted->store(pl_.LibCom, LoadText(PageBreakCaption));
        PadBlankLines();
    }
    return inserted;
}

TVyNodePce *TVyPce::InsertSubtotal(TVyNodePce *line)
{
    TVyNodePce *inserted = InsertLine(line);
    if (inserted) {
        inserted->SetLineType(LineType::Subtotal);
        inserted->store(pl_.LibCom, designationOf(LoadText(SubtotalCaption)));
        prix_->LineChanged(LineChange::Refresh, *inserted);
        PadBlankLines();
    }
    return inserted;
}

void TVyPce::DeleteLine(TVyNodePce *line)
{
    if (!line || !mayChangeLines(line->Type()))
        return;
    const auto deleting = enter(CalcState::Deleting);
    const LineType type = line->Type();
    TVyNodePce *next = line->next();
    lines_->updating([&] {
        lines_->Delete(line);
        if (type == LineType::Article)
            prix_->linesChanged();
        else if (type == LineType::Subtotal)
            prix_->RecalcSubtotals();
        PadBlankLines();
    });
    if (next && !lines_->isUpdating())
        lines_->SetFocusedNode(next);
}

// Cutting and pasting

std::unique_ptr<TTreeListCom> TVyPce::CutSelection()
{
    const QList<RowNode *> selected = lines_->selectedNodes();
    auto copies = lines_->CopySelectionTo(false);
    for (RowNode *line : selected)
        DeleteLine(static_cast<TVyNodePce *>(line));
    return copies;
}

void TVyPce::PasteLines(TTreeListCom *copies, TVyNodePce *target, PasteMode mode)
{
    try {
        const auto *lines = dynamic_cast<const TVyTreeListPce *>(copies);
        if (!lines)
            throw Error(LoadText(copies ? NotDocumentLines : NothingToPaste));
        if (!target || target->GetPce() != this)
            throw Error(LoadText(target ? NotALineOfThisDocument : NowhereToPaste));
        paste(*lines, *target, mode);
    } catch (const Error &error) {
        if (hasOption(ooSilent))
            GetErrors().AddError(error.message());
        else
            showError(error.message());
    }
}

void TVyPce::paste(const TVyTreeListPce &copies, TVyNodePce &target, PasteMode mode)
{
    QList<TVyNodePce *> originals;
    for (const TVyNodePce *copy : copies.lines())
        originals << static_cast<TVyNodePce *>(copy->SourceNode());
    if (originals.contains(&target))
        throw Error(LoadText(PastedOntoItself));
    originals.removeAll(nullptr);
    TVyPce *source = mode == PasteMode::Move && !originals.isEmpty() ? originals.first()->GetPce() : nullptr;
    if (copies.Count() == 0 || !mayChangeLines() || (source && !source->mayChangeLines()))
        return;
    if (source == this)
        return reorder(*this, originals, target);

    QList<TVyNodePce *> pasted;
    prix_->inOneCalculation([&] {
        const auto updating = enter(CalcState::Updating);
        prix_->linesChanged();
        for (TVyNodePce *copy : copies.lines()) {
            TVyNodePce &line = *lines_->Insert(&target);
            pasted << &line;
            lines_->CopyLineFrom(*copy, line, {.recompute = false});
            LineOrigin::handOn(*copy, line);
            if (!line.Origin || !line.Origin->isLeaving(*this))
                prix_->LineChanged(LineChange::DiscountRate, line);
            else
                prix_->CalcNetNet(line);
        }
        if (source)
            source->removeMovedLines(originals);
        PadBlankLines();
    });
    if (source)
        lines_->SetFocusedNode(pasted.first());
    lines_->MakeVisible(*pasted.first());
    AfterPasteLines(pasted, mode);
}

void TVyPce::removeMovedLines(const QList<TVyNodePce *> &lines)
{
    prix_->inOneCalculation([&] {
        const auto deleting = enter(CalcState::Deleting);
        prix_->linesChanged();
        for (TVyNodePce *line : lines)
            lines_->Delete(line);
        PadBlankLines();
    });
}
