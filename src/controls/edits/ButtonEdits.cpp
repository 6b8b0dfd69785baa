#include "controls/edits/ButtonEdits.h"

#include "controls/panels/PlainControls.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "widgets/editing/EditKeys.h"

namespace {

constexpr TextId CannotOpenFile{5022};

/// What a button with that shared picture does.
QString hintOfPicture(int position)
{
    switch (position) {
    case Picture::FileOpen: return tr("Choisir un fichier");
    case Picture::FolderOpen: return tr("Choisir un dossier");
    case Picture::GotoWeb: return tr("Ouvrir le lien");
    case Picture::MailTo: return tr("Écrire un message");
    case Picture::EditBtnForm: return tr("Ouvrir la fiche");
    case Picture::EditBtnList: return tr("Choisir dans la liste");
    default: return {};
    }
}

QString withOneExtension(QString name)
{
    if (extensionOf(name) == ".*")
        name = withExtension(name, {});
    const QString shorter = withExtension(name, {});
    return extensionOf(shorter).isEmpty() ? name : shorter;
}

} // namespace

TEButtonEdit::TEButtonEdit(QWidget *parent) : TEEdit(parent)
{
    buttons().add(EditButtons::Ellipsis);
}

void TEButtonEdit::SetText(const QString &text)
{
    if (text == this->text())
        return;
    TEEdit::SetValue(text);
    setModified(true);
    fireEvent(OnEditTextSet, this);
}

void TEButtonEdit::buttonClicked(int index)
{
    if (const ButtonClickEvent handler = OnButtonClick)
        handler(this, index);
}

void SetButtonGlyphs(QObject *control, const QList<int> &indexes, const ImageSource &images)
{
    auto *edit = dynamic_cast<IEButtonControl *>(control);
    if (!edit || edit->GetButtons().count() == 0)
        return;
    EditButtons &buttons = edit->GetButtons();
    for (int button = 0; button < indexes.size(); ++button) {
        if (button == buttons.count())
            buttons.add(EditButtons::Glyph);
        if (images)
            buttons.setGlyph(button, images(indexes[button]));
        else
            buttons.setGlyph(button, pictureIcon(indexes[button]), hintOfPicture(indexes[button]));
    }
}

void TEFolderEdit::buttonClicked(int index)
{
    TEButtonEdit::buttonClicked(index);
    if (index != buttons().defaultIndex() || isReadOnly())
        return;
    Dialog.SetDirectory(text());
    if (Dialog.Execute())
        SetText(QDir::toNativeSeparators(Dialog.Directory()));
}

void TEFileOpenEdit::InitButtons(const QString &filter)
{
    Dialog.Filter = filter;
    if (std::exchange(hasOpenButton_, true))
        return;
    SetButtonGlyphs(this, {Picture::FileOpen});
    buttons().insert(0, EditButtons::Glyph);
    buttons().setGlyph(0, pictureIcon(Picture::EditBtnForm), tr("Ouvrir le fichier"));
}

void TEFileOpenEdit::buttonClicked(int index)
{
    TEButtonEdit::buttonClicked(index);
    if (index == buttons().defaultIndex())
        browse();
    else if (index == 0 && hasOpenButton_)
        openFile();
}

void TEFileOpenEdit::browse()
{
    FileDialog request = Dialog;
    request.FileName = text();
    if (namesFolder(text(), CheckInitFileNameExt))
        request.InitialDir = std::exchange(request.FileName, {});
    if (const auto chosen = isReadOnly() ? std::nullopt : ExecuteFileDialog(request)) {
        Dialog.FileName = *chosen;
        SetText(QDir::toNativeSeparators(CheckOneExt ? withOneExtension(*chosen) : *chosen));
    }
}

void TEFileOpenEdit::openFile()
{
    if (!text().isEmpty() && !ShellOpenFile(text()))
        showError(FormatText(CannotOpenFile, text()));
}

void TEFileSaveEdit::buttonClicked(int index)
{
    TEButtonEdit::buttonClicked(index);
    if (index != buttons().defaultIndex() || isReadOnly())
        return;
    FileDialog request = Dialog;
    request.Open = false;
    request.FileName = text();
    if (const auto chosen = ExecuteFileDialog(request)) {
        Dialog.FileName = *chosen;
        SetText(QDir::toNativeSeparators(*chosen));
    }
}

TEHyperLinkEdit::TEHyperLinkEdit(QWidget *parent) : TEButtonEdit(parent)
{
    QFont underlined;
    underlined.setUnderline(true);
    setFont(underlined);
    SetLinkColor(palette().color(QPalette::Link));
    SetButtonGlyphs(this, {Picture::GotoWeb});
    // F4 means "choose" in every other edit; here it would leave the program.
    buttons().setDefault(-1);
}

QColor TEHyperLinkEdit::LinkColor() const
{
    return palette().color(QPalette::Active, QPalette::Text);
}

void TEHyperLinkEdit::SetLinkColor(const QColor &color)
{
    QPalette colors = palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        colors.setColor(group, QPalette::Text, color);
    setPalette(colors);
}

void TEHyperLinkEdit::Start()
{
    if (OnStartClick)
        fireEvent(OnStartClick, this);
    else
        openLink(text());
}

bool TEHyperLinkEdit::isLive() const
{
    return SingleClick || isReadOnly() || isInCell(*this);
}

void TEHyperLinkEdit::buttonClicked(int index)
{
    if (OnButtonClick)
        TEButtonEdit::buttonClicked(index);
    else if (index == 0)
        Start();
}

void TEHyperLinkEdit::keyPressEvent(QKeyEvent *event)
{
    const auto key = event->key() == Qt::Key_Enter ? Qt::Key_Return : Qt::Key(event->key());
    const QKeyCombination pressed(event->modifiers() & ~Qt::KeypadModifier, key);
    if (pressed == StartKey)
        Start();
    else if (pressed == buttons().clickKey && pressed != QKeyCombination(Qt::Key_F4))
        buttons().click(0);
    else
        TEButtonEdit::keyPressEvent(event);
}

void TEHyperLinkEdit::mouseMoveEvent(QMouseEvent *event)
{
    setCursor(isLive() ? Qt::PointingHandCursor : Qt::IBeamCursor);
    TEButtonEdit::mouseMoveEvent(event);
}

void TEHyperLinkEdit::mouseReleaseEvent(QMouseEvent *event)
{
    TEButtonEdit::mouseReleaseEvent(event);
    // Whoever has dragged over the text wants to copy it.
    if (isLive() && event->button() == Qt::LeftButton && rect().contains(event->pos()) && !hasSelectedText())
        Start();
}

void TEHyperLinkEdit::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!isLive() && event->button() == Qt::LeftButton)
        Start();
    else
        TEButtonEdit::mouseDoubleClickEvent(event);
}
