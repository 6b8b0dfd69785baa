#include "screens/users/UserForms.h"

#include "business/records/UserRecords.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/TextEdits.h"
#include "platform/Translation.h"
#include "screens/users/RightsTrees.h"
#include "widgets/editing/Typing.h"

#include <QApplication>

using namespace Form;

namespace {

constexpr TextId UserCodeCaption{16};
constexpr TextId ConnectedCaption{17};
constexpr TextId BlockedCaption{18};
constexpr TextId PasswordCaption{19};
constexpr TextId ConfirmationCaption{20};
constexpr TextId GroupCaption{22};
constexpr TextId AdministratorsCaption{1152};
constexpr TextId GroupCodeCaption{1153};

void dressAsPassword(TEEdit &edit)
{
    constexpr int Longest = 10;
    edit.setEchoMode(QLineEdit::Password);
    edit.SetEditFormat(ecNormal, Longest);
    // What is typed after a click must replace the placeholder, not join it. Queued: the click sets the
    // caret.
    QObject::connect(
        qApp, &QApplication::focusChanged, &edit,
        [&edit] {
            if (edit.hasFocus() && edit.text() == TUser::PasswordPlaceholder)
                edit.selectAll();
        },
        Qt::QueuedConnection);
}

/// An empty value shows unticked, not grey.
Item flag(TAppObjData &object, const QString &name, TextId caption)
{
    object.field(name).DefaultValue = false;
    object.field(name).Nullable = false;
    return field(name).caption(LoadText(caption));
}

} // namespace

void TfrmNDFUserCom::showRights()
{
    trees->RefreshMarks();
}

void TfrmNDFUserCom::DataChanged()
{
    TfrmNDForm::DataChanged();
    const TAppObjData &object = *dataObject();
    if (object.OperationEnded(bfLoading) || object.OperationEnded(bfCancelling) ||
        (object.OperationEnded(bfPosting) && state() == osBrowse))
        showRights();
}

void TfrmNDFUserCom::InitNewRecord()
{
    TfrmNDForm::InitNewRecord();
    if (trees)
        showRights();
}

bool TfrmNDFUserCom::AfterCopyRecord(const QVariant &key)
{
    showRights();
    return TfrmNDForm::AfterCopyRecord(key);
}

void TfrmNDFUser::CreateControls()
{
    constexpr int Code = 14, Name = 40;
    TfrmNDForm::CreateControls();
    TUser &user = objectAs<TUser>();
    user.field("utID").CharCase = ecUpperCase;
    trees = new TUtilisatTreeList(user);
    user.OnRightsLoaded = [this](TUserCom &) { trees->RefreshMarks(); };

    addPage(
        Page{::tr("Détail"),
             Row{field("utID").caption(LoadText(UserCodeCaption)),
                 field("utNom").caption(::tr("Nom")).width(Name)},
             Row{field("utMotDePas").caption(LoadText(PasswordCaption)).width(Code).into(password_),
                 make(LoadText(ConfirmationCaption), edtConfirmation).named("edtConfirmation").width(Code)},
             Row{lookup("utugID", RecordType::UserGroup).caption(LoadText(GroupCaption)),
                 shown("fldGroupe").noCaption()}
                 .when(offersGroups()),
             Row{flag(user, "utConnecte", ConnectedCaption), flag(user, "utBloque", BlockedCaption)},
             note(::tr("Donnez aussi un mot de passe à ADM : sans lui, n'importe qui peut entrer avec tous "
                       "les droits.")),
             control(trees).grow()});

    dressAsPassword(*password_);
    dressAsPassword(*edtConfirmation);
    connect(password_, &QLineEdit::textEdited, this, [this, &user] {
        edtConfirmation->clear();
        user.PasswordConfirmation.clear();
    });
    connect(edtConfirmation, &QLineEdit::textEdited, this, [this, &user](const QString &text) {
        guarded([&] {
            if (user.EnsureEditing(false))
                user.PasswordConfirmation = fittingPart(text, edtConfirmation->MaxLength());
        });
    });
}

void TfrmNDFUser::showRights()
{
    TfrmNDFUserCom::showRights();
    const TUser &user = objectAs<TUser>();
    edtConfirmation->SetValue(user.field("utMotDePas").Value());
    for (const char *name : {"utNom", "utugID", "utBloque"}) {
        if (QWidget *control = controlOf(name))
            control->setEnabled(!user.isBuiltInAdministrator());
    }
}

void TfrmNDFUserGroup::CreateControls()
{
    TfrmNDForm::CreateControls();
    trees = new TUserGroupTreeList(objectAs<TUserGroup>());
    addPage(Page{::tr("Détail"),
                 Row{field("ugID").caption(LoadText(GroupCodeCaption)).readOnly(),
                     flag(objectAs(), "ugAdminist", AdministratorsCaption)},
                 field("ugNom").caption(::tr("Nom")), control(trees).grow()});
    objectAs<TUserGroup>().OnRightsLoaded = [this](TUserCom &) { trees->RefreshMarks(); };
}
