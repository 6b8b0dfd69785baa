#include "screens/startup/WelcomeDialog.h"

#include "foundation/installation/PictureLibrary.h"
#include "screens/startup/Banner.h"
#include "screens/windows/ScreenWindow.h"
#include "widgets/bars/Bars.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCommandLinkButton>
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionFrame>

namespace {

constexpr TextId WelcomeCaption{112};
constexpr TextId DiscoverCaption{113};

/// A choice in a frame that shows at all times, and not only under the mouse.
class ChoiceCard : public QCommandLinkButton {
public:
    using QCommandLinkButton::QCommandLinkButton;

protected:
    void paintEvent(QPaintEvent *event) override
    {
        QPainter painter(this);
        QStyleOptionFrame frame;
        frame.initFrom(this);
        frame.lineWidth = 1;
        style()->drawPrimitive(QStyle::PE_FrameLineEdit, &frame, &painter, this);
        painter.end();
        QCommandLinkButton::paintEvent(event);
    }
};

} // namespace

TfrmDWelcome::TfrmDWelcome(QString pictureFile, const QString &productName)
    : QDialog(dialogParent()), pictureFile_(std::move(pictureFile)),
      productName_(productName.isEmpty() ? "???" : productName)
{
}

void TfrmDWelcome::opening()
{
    Creatable::opening();
    imgWelcome = new Banner(PictureName::Welcome256, pictureFile_);
    sbtTutorial = newChoice(WelcomeChoice::Discover, "sbtTutorial");
    sbtNew = newChoice(WelcomeChoice::New, "sbtNew");
    sbtConvert = newChoice(WelcomeChoice::Convert, "sbtConvert");
    sbtOpen = newChoice(WelcomeChoice::Open, "sbtOpen");
    InitScreen();

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(imgWelcome);
    layout->addWidget(buildChoices());
    layout->addLayout(buildFoot());
    sbtOpen->setFocus();
}

QCommandLinkButton *TfrmDWelcome::newChoice(int choice, const char *name)
{
    auto *button = new ChoiceCard(this);
    button->setObjectName(name);
    button->setAutoDefault(false);
    button->setIconSize({32, 32});
    button->setCursor(Qt::PointingHandCursor);
    connect(button, &QAbstractButton::clicked, this, [this, choice] { done(choice); });
    return button;
}

QWidget *TfrmDWelcome::buildChoices()
{
    auto *panel = new QWidget;
    panel->setBackgroundRole(QPalette::Base);
    panel->setAutoFillBackground(true);
    const int margin = 2 * Form::margin(*this);
    auto *column = new QVBoxLayout(panel);
    column->setContentsMargins(margin, margin, margin, margin);
    column->setSpacing(Form::margin(*this));
    for (QCommandLinkButton *choice : {sbtTutorial, sbtNew, sbtConvert, sbtOpen})
        column->addWidget(choice);
    return panel;
}

QBoxLayout *TfrmDWelcome::buildFoot()
{
    sbtShowNextTime = new QCheckBox(tr("Ne plus afficher"));
    auto *sbtClose = new QPushButton(tr("Fermer"));
    sbtClose->setAutoDefault(false);
    connect(sbtClose, &QAbstractButton::clicked, this, &QDialog::reject);

    const int margin = Form::margin(*this);
    auto *foot = new QHBoxLayout;
    foot->setContentsMargins(2 * margin, margin, 2 * margin, margin);
    foot->addWidget(sbtShowNextTime, 1);
    foot->addWidget(sbtClose);
    return foot;
}

void TfrmDWelcome::InitScreen()
{
    const QString product = withLiteralAmpersands(productName_);
    const auto describe = [&](QCommandLinkButton *choice, int picture, const QString &caption, QString text) {
        choice->setIcon(GetImageList32().icon(picture));
        choice->setText(caption);
        choice->setDescription(text.replace("%s", product));
    };
    setWindowTitle(FormatText(WelcomeCaption, productName_));
    describe(sbtTutorial, LargePicture::WelcomeTutor, FormatText(DiscoverCaption, product),
             tr("Cette présentation vous permet de vous familiariser rapidement avec %s."));
    describe(sbtNew, LargePicture::WelcomeNew, tr("Nouvelle base de données"),
             tr("Crée une nouvelle base de données %s à l'aide d'un assistant."));
    describe(
        sbtConvert, LargePicture::WelcomeConvert, tr("Convertir une base de données"),
        tr("Convertit une base de données d'un autre logiciel en une base de données exploitable par %s."));
    describe(sbtOpen, LargePicture::WelcomeOpen, tr("Ouvrir une base de données"),
             tr("Ouvre une base de données %s existante."));
}

void TfrmDWelcome::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        QDialog::keyPressEvent(event);
    else if (auto *choice = qobject_cast<QCommandLinkButton *>(focusWidget()))
        choice->click();
    else
        accept();
}

WelcomeClass &welcomeClass()
{
    static WelcomeClass make = [](const QString &picture, const QString &product) {
        return create<TfrmDWelcome>(picture, product);
    };
    return make;
}

int ShowWelcomeScreen(bool &showNextTime, const QString &productName, const QString &pictureFile)
{
    const auto screen = welcomeClass()(pictureFile, productName);
    screen->sbtShowNextTime->setChecked(!showNextTime);
    const int choice = screen->exec();
    showNextTime = !screen->sbtShowNextTime->isChecked();
    return choice;
}
