// The life of a record in its form. Generated pages are in RecordFormPages.cpp.

#include "screens/windows/RecordForm.h"

#include "business/objects/ControlLinks.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/WindowTabs.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"
#include "screens/SharedTexts.h"
#include "screens/windows/RefusedEntries.h"
#include "widgets/Hints.h"
#include "widgets/bars/Bars.h"
#include "widgets/editing/Refusals.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QTabBar>

namespace {

constexpr TextId SaveChanges{370};
constexpr TextId Editing{371};
constexpr TextId Inserting{372};
constexpr TextId SaveBeforePrinting{373};
constexpr TextId DropChanges{375};

Answer askYesNoCancel(TextId question, MessageKind kind, Answer proposed = Answer::Yes)
{
    return ask({.text = LoadText(question),
                .kind = kind,
                .buttons = Answer::Yes | Answer::No | Answer::Cancel,
                .defaultAnswer = proposed});
}

BarStyle barStyleFor(bool flat)
{
    return flat ? BarStyle::Flat : BarStyle::Standard;
}

} // namespace

TfrmNDForm::TfrmNDForm() : pacForm(new TEPageControl(this))
{
    auto *pages = new QVBoxLayout;
    const int margin = Form::spacing(*this);
    pages->setContentsMargins(margin, margin, margin, 0);
    pages->addWidget(pacForm);
    bodyLayout().addLayout(pages, 1);
}

void TfrmNDForm::opening()
{
    TfrmNData::opening();
    onMessage<RecordsDeleted>([this](const RecordsDeleted &message) {
        const auto isShown = [this](const QVariant &key) { return showsStoredRecord(key); };
        if (message.sender != Handle() && message.formId == GetFormId() && !IsModified() &&
            std::ranges::any_of(message.keys, isShown))
            close();
    });
}

void TfrmNDForm::BuildActions()
{
    TfrmNData::BuildActions();
    const ActionPlace main{.group = TNavigatorFormAction::Main};
    const auto whileModified = enabledWhen([this] { return IsModified(); });
    const auto validate = [this] {
        if (Post())
            close();
    };
    actPrint = AddAction({"actPrint", tr("Imprimer"), Picture::FilePrint, [this] { Print(true); },
                          [this](auto &a) { updatePrintAction(a); }},
                         main);
    actPost =
        AddAction({"actPost", tr("Enregistrer"), Picture::FileSave, [this] { Post(); }, whileModified}, main);
    actValidate = AddAction({"actValidate", tr("Valider"), Picture::Validate, validate, whileModified}, main);
    actCancel = AddAction({"actCancel", tr("Fermer"), Picture::Close, [this] { close(); }}, main);
    letPassEntries(*actCancel);
    updatePrintAction(*actPrint);
    nameKeyInHint(*actPrint, QKeySequence::Print);
    nameKeyInHint(*actPost, QKeySequence::Save);
    nameKeyInHint(*actValidate, Qt::Key_F8);
}

void TfrmNDForm::InitData()
{
    TfrmNData::InitData();
    const QVariant key = TfrmNData::GetKey();
    TAppObjData *object = GetDataObject();
    if (!object)
        return;
    object->OnStateChange = [this](TAppObjData &) {
        // The first change of a record may follow a refusal.
        if (state() != osEdit)
            forgetRefusals(*this);
        if (isCreated())
            StateChanged();
    };
    object->SetKeyValue(key);
}

void TfrmNDForm::CreateControls()
{
    TfrmNData::CreateControls();
    for (TEAction *action : {actPrint, actPost, actValidate, actCancel}) {
        TESpeedButton *button = makeButton(*action);
        button->SetMain(action == actValidate);
        buttonsLayout().addWidget(button);
    }
    SetPrintMode(pmRecord);
}

void TfrmNDForm::CreateStandardPages()
{
    AddColumnsPage({.userColumnsOnly = true});
    pacForm->setVisible(pacForm->count() > 0);
}

QWidget *TfrmNDForm::addAbovePages(const Form::Item &item)
{
    return buildStrip(item, bodyLayout(), partsAbovePages_++);
}

QWidget *TfrmNDForm::addPage(const Form::Item &page)
{
    if (page.spec().kind == Form::Item::Kind::Nothing)
        return nullptr;
    QWidget *content = build(page);
    pacForm->addTab(content, page.spec().caption.value_or(QString()));
    pacForm->show();
    return content;
}

bool TfrmNDForm::KeyDown(QKeyEvent &key)
{
    const int step = tabStepOf(key);
    if (step == 0 || pacForm->count() < 2)
        return TfrmNData::KeyDown(key);
    turnPage(step);
    return true;
}

void TfrmNDForm::turnPage(int step)
{
    QWidget *page = pacForm->PageBeside(step);
    pacForm->tabBar()->setFocus(Qt::TabFocusReason);
    pacForm->SetActivePage(page);
    focusFirstField(*pacForm->ActivePage());
}

BarManager &TfrmNDForm::GetBarManager()
{
    if (!barManager_) {
        barManager_ = new BarManager(this);
        barManager_->setStyle(barStyleFor(Flat()));
    }
    return *barManager_;
}

void TfrmNDForm::SetFlat(bool flat)
{
    if (barManager_)
        barManager_->setStyle(barStyleFor(flat));
    TfrmNData::SetFlat(flat);
}

TAppObjState TfrmNDForm::state() const
{
    return HasDataObject() ? dataObject()->State() : osNone;
}

QVariant TfrmNDForm::GetKey() const
{
    return HasDataObject() ? dataObject()->GetKeyValue() : TfrmNData::GetKey();
}

bool TfrmNDForm::IsModified() const
{
    return HasDataObject() && dataObject()->inEditOrInsert() && dataObject()->IsModified();
}

bool TfrmNDForm::IsPicking() const
{
    return state() != osInsert && TfrmNData::IsPicking();
}

bool TfrmNDForm::ValidateData()
{
    return !HasDataObject() || dataObject()->Validate();
}

void TfrmNDForm::UpdateCaption()
{
    QString caption = GetCaption();
    caption.replace(0, 1, UpperNoAccents(caption.left(1)));
    const QString record = state() == osInsert ? QString() : titleOfRecord();
    setProperty(RecordInTitle, record);
    if (!record.isEmpty())
        caption += ' ' + record;
    if (state() == osEdit || state() == osInsert)
        caption += " (" + LoadText(state() == osEdit ? Editing : Inserting) + ")";
    else if (state() == osBrowse && !userMay(RightBit::Modify))
        caption += " (" + tr("lecture seule") + ")";
    setWindowTitle(caption);
}

void TfrmNDForm::DataChanged()
{
    TfrmNData::DataChanged();
    if (HasDataObject() &&
        (dataObject()->OperationEnded(bfLoading) || dataObject()->OperationEnded(bfPosting)))
        UpdateCaption();
}

// Loading

bool TfrmNDForm::LoadData()
{
    TAppObjData *object = dataObject();
    if (!object || !object->Refresh())
        return false;
    LockKeyControls();
    InitNewRecord();
    object->SetReadOnly(!userMay(RightBit::Modify));
    if (!object->Validate() && object->GetErrors().HasErrors())
        object->ShowErrors({}, true);
    object->GetErrors().clear();
    return true;
}

void TfrmNDForm::LockKeyControls()
{
    const QStringList locked = ListToStrings(dataObject()->KeyFields) + lockedFields_;
    const TCtrlLinks &links = dataObject()->GetCtrlLinks();
    for (int index = 0; index < links.Count(); ++index) {
        auto *control = qobject_cast<QWidget *>(links.GetItem(index).Control());
        if (control && locked.contains(links.GetItem(index).FieldName(), Qt::CaseInsensitive))
            control->setEnabled(false);
    }
}

void TfrmNDForm::lockGivenKey()
{
    if (!isNothing(GetKey()))
        LockKeyControls();
}

bool TfrmNDForm::showsStoredRecord(const QVariant &key) const
{
    return (state() == osBrowse || state() == osEdit) && sameKey(key, GetKey());
}

bool TfrmNDForm::SetKey(const QVariant &key)
{
    if (showsStoredRecord(key))
        return true;
    if (IsModified()) {
        const Answer answer = askYesNoCancel(SaveChanges, MessageKind::Question);
        if (answer == Answer::Cancel || (answer == Answer::Yes && !saveRecord()))
            return false;
    }
    if (TAppObjData *object = dataObject()) {
        object->Cancel();
        object->SetKeyValue(key);
    }
    // The window that asked for the former record expects no other.
    CallerHandle = WindowId::None;
    return TfrmNData::SetKey(key);
}

bool TfrmNDForm::showRecord(const QVariant &key)
{
    if (state() == osEdit && showsStoredRecord(key))
        return true;
    const QVariant former = GetKey();
    if (!SetKey(key))
        return false;
    if (LoadData())
        return true;

    showWarning(LoadText(Text::LoadFailed));
    if (!SetKey(former) || !LoadData())
        close();
    return false;
}

void TfrmNDForm::Refresh()
{
    TfrmNData::Refresh();
    if (CanRefresh())
        dataObject()->Reload();
}

// Saving

bool TfrmNDForm::DoAppend()
{
    TAppObjData *object = dataObject();
    if (!object)
        return false;
    object->SetReadOnly(false);
    const bool started = object->Append();
    if (started)
        InitNewRecord();
    object->SetReadOnly(!userMay(started ? RightBit::Create : RightBit::Modify));
    return started;
}

bool TfrmNDForm::DoDelete()
{
    const QVariant key = GetKey();
    if (!HasDataObject() || !dataObject()->Delete())
        return false;
    notifyDeleted(GetFormId(), {key});
    return true;
}

bool TfrmNDForm::saveRecord()
{
    if (!keepsTyping([this] { commitFocusedControl(); }) ||
        !confirmRefusals(*this, tr("Enregistrer ainsi ?")))
        return false;
    const bool isNew = state() == osInsert;
    if (!PostData()) {
        focusFirstError();
        return false;
    }
    LockKeyControls();
    dataObject()->SetReadOnly(!userMay(RightBit::Modify));
    NotifyDataChanged();
    if (const TAppObjDB *object = GetNavigatorTableObject(this); object && isNew)
        SendMessageToAllForms(RecordAdded{object->TableName, GetKey()});
    return true;
}

bool TfrmNDForm::DoPost()
{
    if (!IsModified() || !saveRecord())
        return false;
    if (IsPicking())
        SelectAndClose();
    return true;
}

bool TfrmNDForm::saveFirst(const QString &question)
{
    return !IsModified() || (confirm(question) && Post());
}

bool TfrmNDForm::CanPrint() const
{
    // A new record that nothing has been typed into has no key, and the print screen would take them all.
    return (state() != osInsert || IsModified()) && TfrmNData::CanPrint();
}

bool TfrmNDForm::Print(bool force)
{
    return CanPrint() && (force || IsActive()) && saveFirst(LoadText(SaveBeforePrinting)) && isOpen() &&
           TfrmNData::Print(true);
}

SelectedRecords TfrmNDForm::shownRecord() const
{
    return {objectAs().TableName, objectAs().KeyFields, {GetKey()}, tr("Seulement la fiche affichée")};
}

void TfrmNDForm::focusFirstError()
{
    const TAppErrors &errors = dataObject()->GetErrors();
    const TAppErrorKind worst = errors.HasErrors() ? ekError : ekWarning;
    for (const TAppError &error : errors) {
        QWidget *control = error.Kind == worst && !error.Field.isEmpty() ? controlOf(error.Field) : nullptr;
        if (control && control->isEnabled())
            return focusControl(*control);
    }
}

void TfrmNDForm::CancelEdit()
{
    if (!HasDataObject())
        return;
    if (!IsModified() || askYesNoCancel(DropChanges, MessageKind::Warning, Answer::No) == Answer::Yes)
        dataObject()->Cancel();
}

bool TfrmNDForm::CloseQuery()
{
    if (!IsModified())
        return true;
    const Answer answer = askYesNoCancel(SaveChanges, MessageKind::Warning);
    return answer == Answer::No || (answer == Answer::Yes && Post());
}

void SetNewRecordCategory(TfrmNavigator &window, const QString &categoryId)
{
    const TAppObjDB *object = GetNavigatorTableObject(&window);
    if (TAppObjField *field = object ? object->FieldByName(object->CategoryField) : nullptr)
        field->SetAsString(categoryId);
}
