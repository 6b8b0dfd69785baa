#include "screens/users/LoginDialog.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "foundation/company/Bases.h"
#include "foundation/company/Database.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/OwnCompanies.h"
#include "platform/values/Format.h"
#include "screens/windows/Dialog.h"

#include <QDir>
#include <QKeyEvent>
#include <QLabel>

namespace {

constexpr int MainBase = 1;

class TfrmDLogin : public TfrmDialog {
public:
    static constexpr int HelpContext = 51;

    TfrmDLogin(TAppDatabase &database, Credentials given) : database_(database), given_(std::move(given)) {}

    QString GetCaption() const override { return tr("Identification"); }
    Credentials credentials() const
    {
        return {edtUser->text().trimmed(), edtPassword->text(), imeBase ? imeBase->ValueInt() : 0};
    }

protected:
    void CreateControls() override
    {
        using namespace Form;
        const QString company = withExtension(fileNameOf(database_.FileName()), {});
        const bool showsFolder = !company.isEmpty() && hasCompaniesBeside(database_.FileName());
        auto *imgLogin = new QLabel;
        imgLogin->setPixmap(loadResIcon(PictureName::Login256).pixmap(48));
        addContent(Row{control(imgLogin),
                       Stack{note(Format(tr("Dossier %s"), company)).bold().when(!company.isEmpty()),
                             note(folder()).named("lblFolder").when(showsFolder),
                             make(tr("Base"), imeBase).named("imeBase").when(database_.MultiBase),
                             make(tr("Code de l'utilisateur"), edtUser).named("edtUser").width(20),
                             make(tr("Mot de passe"), edtPassword).named("edtPassword").width(20)}});
        addOkCancel();

        edtUser->SetEditFormat(ecUpperCase, 0);
        edtUser->setText(given_.userCode);
        edtPassword->setEchoMode(QLineEdit::Password);
        edtPassword->setText(given_.password);
        if (imeBase)
            fillBases();
        ActiveControl = given_.userCode.isEmpty() ? edtUser : edtPassword;
        edtPassword->installEventFilter(this);
    }

    /// Enter in the password logs in, where in other edits it goes to the next.
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
        if (watched != edtPassword || (key != Qt::Key_Return && key != Qt::Key_Enter))
            return TfrmDialog::eventFilter(watched, event);
        accept();
        return true;
    }

private:
    /// That of the data, which lie beside the company file unless several computers share them.
    QString folder() const
    {
        const QString database = database_.GetConnection().fileName();
        return QDir::toNativeSeparators(
            QFileInfo(database.isEmpty() ? database_.FileName() : database).absolutePath());
    }

    void fillBases()
    {
        for (const CompanyBase &base : basesOf(database_))
            imeBase->AddIntItem(base.id, base.name);
        imeBase->SetItemIndex(0);
        for (const int preferred : {MainBase, given_.baseID}) {
            if (preferred > 0 && imeBase->Values().contains(QString::number(preferred)))
                imeBase->SetValueInt(preferred);
        }
    }

    TAppDatabase &database_;
    Credentials given_;
    TEImageEdit *imeBase = nullptr;
    TEEdit *edtUser = nullptr;
    TEEdit *edtPassword = nullptr;
};

} // namespace

bool LoginDialog(TAppDatabase &database, Credentials &credentials)
{
    const auto dialog = create<TfrmDLogin>(database, credentials);
    if (dialog->ShowModal() != mrOk)
        return false;
    credentials = dialog->credentials();
    return true;
}
