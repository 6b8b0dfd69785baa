#include "record_screens/articles/ArticleCodeDialog.h"

#include "controls/edits/TextEdits.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"

namespace {
constexpr TextId Explanation{10445};
constexpr TextId CurrentCodeCaption{10446};
constexpr TextId NewCodeCaption{10447};
} // namespace

void TfrmRecode::CreateControls()
{
    using namespace Form;
    TfrmDialog::CreateControls();
    TEEdit *currentCode = nullptr;
    addContent(Stack{note(LoadText(Explanation)), Row{make(LoadText(CurrentCodeCaption), currentCode),
                                                      make(LoadText(NewCodeCaption), newCode_)}});
    addOkCancel();

    currentCode->setText(code_);
    currentCode->setEnabled(false);
    newCode_->SetEditFormat(ecUpperCase,
                            GetAppDatabase().GetDictionary().FindColumn("Article", "arID")->Size());
}

QString TfrmRecode::newCode() const
{
    return newCode_->text();
}

std::optional<QString> askNewArticleCode(const QString &code)
{
    const auto dialog = create<TfrmRecode>(code);
    if (dialog->ShowModal() != mrOk)
        return std::nullopt;
    return dialog->newCode();
}
