#include "screens/picture/PictureDialogs.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "platform/Translation.h"
#include "screens/picture/Scanner.h"
#include "screens/windows/Dialog.h"

#include <QApplication>
#include <QSlider>

using namespace Form;

namespace {

constexpr TextId ResizingCaption{687};
constexpr TextId Height{688};
constexpr TextId Width{689};
constexpr TextId ResizingNote{690};
constexpr TextId StoringCaption{691};
constexpr TextId OkCaption{692};
constexpr TextId CancelCaption{693};
constexpr TextId ReduceSize{696};
constexpr TextId ReduceColours{697};
constexpr TextId ConvertToJpeg{698};
constexpr TextId StoringNote{699};

constexpr QSize SmallBox(640, 480);
constexpr QSize LargeBox(800, 600);
constexpr int WidestPicture = 10'000;

/// A declaration above OK and Cancel.
class Question : public TfrmDialog {
public:
    Question(QString caption, Item content) : caption_(std::move(caption)), content_(std::move(content)) {}

    QString GetCaption() const override { return caption_; }
    bool isConfirmed() { return ShowModal() == mrOk; }

protected:
    void CreateControls() override
    {
        addContent(content_);
        addOkCancel();
        btnOk->setText(LoadText(OkCaption));
        btnCancel->setText(LoadText(CancelCaption));
    }

private:
    QString caption_;
    Item content_;
};

Item listOf(const QStringList &texts, const QString &proposed, TEComboBox *&list)
{
    return make({}, list).with<TEComboBox>([=](TEComboBox &made) {
        for (const QString &text : texts)
            made.AddItem(text, text);
        made.SetValue(proposed);
    });
}

} // namespace

QImage askResizing(const QImage &picture)
{
    TESpinEdit *width = nullptr, *height = nullptr;
    const auto dialog = create<Question>(
        LoadText(ResizingCaption),
        Stack{note(LoadText(ResizingNote)), make(LoadText(Width), width).named("width").unit(tr("pixels")),
              make(LoadText(Height), height).named("height").unit(tr("pixels")).readOnly()});
    width->setRange(1, std::max(picture.width(), WidestPicture));
    QObject::connect(width, &QSpinBox::valueChanged, height,
                     [&](int value) { height->setValue(heightForWidth(picture.size(), value)); });
    width->setValue(picture.width());
    height->setValue(picture.height());
    return dialog->isConfirmed() ? resampled(picture, {width->value(), height->value()}) : QImage();
}

QImage askProcessing(const QImage &picture, ProcessingPage firstPage)
{
    constexpr QSize PreviewSize(280, 280);
    const qreal density = qApp->devicePixelRatio();
    const QImage small = resampled(picture, reducedToFit(picture.size(), PreviewSize * density));
    Processing steps;
    TEImage *preview = nullptr;
    TEPageControl *pages = nullptr;
    const auto showPreview = [&] {
        const QImage shown = processed(small, steps);
        QImage fitted = resampled(shown, reducedToFit(shown.size(), PreviewSize) * density);
        fitted.setDevicePixelRatio(density);
        preview->setPixmap(QPixmap::fromImage(fitted));
    };
    const auto setter = [&](auto &step) {
        return [&step, &showPreview](auto value) {
            step = value;
            showPreview();
        };
    };
    const auto slider = [&](const QString &caption, int &step) {
        auto *made = new QSlider(Qt::Horizontal);
        made->setRange(-100, 100);
        QObject::connect(made, &QSlider::valueChanged, made, setter(step));
        return control(caption, made);
    };
    const auto box = [&](const QString &caption, bool &step) {
        auto *made = new TECheckBox(caption);
        QObject::connect(made, &QCheckBox::toggled, made, setter(step));
        return control(made);
    };
    auto *angle = new TESpinEdit;
    angle->setRange(-360, 360);
    angle->setSingleStep(90);
    QObject::connect(angle, &QSpinBox::valueChanged, angle, setter(steps.degrees));

    const auto dialog = create<Question>(
        tr("Traitement de l'image"),
        Row{Tabs{Page{tr("Couleurs"), slider(tr("Luminosité"), steps.brightness).named("brightness"),
                      slider(tr("Contraste"), steps.contrast),
                      box(tr("Niveaux de gris"), steps.grey).named("grey")},
                 Page{tr("Rotation"), control(tr("Angle"), angle).named("angle").unit(tr("degrés")),
                      box(tr("Miroir horizontal"), steps.mirrorSideways),
                      box(tr("Miroir vertical"), steps.mirrorUpsideDown)}}
                .width(46)
                .into(pages),
            Stack{make({}, preview).wide()}.stretch(0)});
    preview->setFixedSize(PreviewSize);
    preview->setAlignment(Qt::AlignCenter);
    pages->setCurrentIndex(int(firstPage));
    showPreview();
    return dialog->isConfirmed() ? processed(picture, steps) : QImage();
}

std::optional<StoringChoices> askStoring(QSize size, bool isJpeg)
{
    const bool isLarge = reducedToFit(size, LargeBox) != size;
    if (isJpeg && !isLarge)
        return StoringChoices();

    TECheckBox *reduce = nullptr, *convert = nullptr;
    TEComboBox *boxes = nullptr, *colours = nullptr;
    const auto dialog = create<Question>(
        LoadText(StoringCaption),
        Stack{note(LoadText(StoringNote)),
              Row{make(LoadText(ReduceSize), reduce).named("resize").readOnly(!isLarge).stretch(),
                  listOf({"640x480", "800x600"}, "640x480", boxes).width(12).named("box").readOnly(!isLarge)},
              Row{control(new TECheckBox(LoadText(ReduceColours))).readOnly().stretch(),
                  listOf({"2", "16", "256", "32768", "65535"}, "65535", colours).width(12).readOnly()},
              make(LoadText(ConvertToJpeg), convert).named("toJpeg").readOnly(isJpeg)});
    if (!dialog->isConfirmed())
        return std::nullopt;
    const QSize box = boxes->GetItemIndex() == 0 ? SmallBox : LargeBox;
    return StoringChoices{reduce->Checked() ? box : QSize(), convert->Checked()};
}

std::optional<QString> askScanner(const QList<Scanner> &scanners, const QString &proposed)
{
    TEComboBox *list = nullptr;
    const auto dialog =
        create<Question>(tr("Choix du scanner"), make(tr("Scanner"), list).named("scanner").stretch());
    for (const Scanner &scanner : scanners)
        list->AddItem(scanner.name, scanner.caption);
    list->SetItemIndex(std::max(list->findData(proposed), 0));
    return dialog->isConfirmed() ? std::optional(list->Value()) : std::nullopt;
}
