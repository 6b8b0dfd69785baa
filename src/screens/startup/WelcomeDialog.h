#pragma once

#include "platform/Create.h"

#include <QDialog>

class Banner;
class QBoxLayout;
class QCheckBox;
class QCommandLinkButton;

/// What the welcome screen ends with, beside `QDialog::Accepted` (Enter) and `QDialog::Rejected`.
namespace WelcomeChoice {
enum { Discover = 1001, New, Convert, Open };
}

/// Offers ways to begin. It only tells the choice; the main window runs it.
class TfrmDWelcome : public QDialog, public Creatable {
public:
    TfrmDWelcome(QString pictureFile, const QString &productName);

    QCheckBox *sbtShowNextTime = nullptr; ///< ticked: don't show it again

protected:
    void opening() override;
    void keyPressEvent(QKeyEvent *event) override;
    /// Gives the choices their texts and pictures.
    virtual void InitScreen();

    Banner *imgWelcome = nullptr;
    QCommandLinkButton *sbtTutorial = nullptr;
    QCommandLinkButton *sbtNew = nullptr;
    QCommandLinkButton *sbtConvert = nullptr;
    QCommandLinkButton *sbtOpen = nullptr;

private:
    QCommandLinkButton *newChoice(int choice, const char *name);
    QWidget *buildChoices();
    QBoxLayout *buildFoot();

    QString pictureFile_;
    QString productName_;
};

using WelcomeClass = std::function<std::unique_ptr<TfrmDWelcome>(const QString &, const QString &)>;
WelcomeClass &welcomeClass();
template <class T>
void RegisterWelcomeClass()
{
    welcomeClass() = [](const QString &picture, const QString &product) {
        return create<T>(picture, product);
    };
}

int ShowWelcomeScreen(bool &showNextTime, const QString &productName, const QString &pictureFile);
