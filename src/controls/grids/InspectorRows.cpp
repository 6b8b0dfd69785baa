#include "controls/grids/InspectorRows.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/values/Format.h"
#include "platform/values/Value.h"

#include <QAction>
#include <QColorDialog>
#include <QPainter>

namespace {

void showText(QWidget &editor, const QString &text)
{
    // Setting the text that was just typed would move the caret.
    if (auto &edit = static_cast<QLineEdit &>(editor); edit.text() != text)
        edit.setText(text);
    editor.update();
}

QString numberText(double value)
{
    return QString::number(value, 'g', QLocale::FloatingPointShortest);
}

QString colorText(const QColor &color)
{
    return QString::number(color.blue() << 16 | color.green() << 8 | color.red());
}

class SwatchEdit : public TEButtonEdit {
public:
    explicit SwatchEdit(const TInspectorColorRow &row) : row_(row) { QLineEdit::setReadOnly(true); }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), palette().base());
        paintSwatch(painter, rect().adjusted(0, 0, -buttons().width(), 0), row_.Color());
    }

private:
    const TInspectorColorRow &row_;
};

struct FontKind {
    TEFontFilterOption option;
    int imageIndex;
};

FontKind kindOf(FontType type)
{
    switch (type) {
    case FontType::TrueType: return {ffoShowTrueType, DocumentPicture::FontTtf};
    case FontType::Device: return {ffoShowPostScript, DocumentPicture::FontPs};
    case FontType::Raster: return {ffoShowRaster, DocumentPicture::FontRaster};
    default: return {ffoShowOther, -1};
    }
}

} // namespace

QWidget *InspectorTextRow::createEditor()
{
    auto *edit = new TEEdit;
    edit->OnChange = [this, edit](QObject *) { change(edit->text()); };
    return edit;
}

void InspectorTextRow::showInEditor(QWidget &editor) const
{
    showText(editor, Text());
}

QVariant TEdxInspectorTextCheckRow::data(int column, int role) const
{
    if (column == ValueColumn && role == Qt::CheckStateRole)
        return Checked() ? Qt::Checked : Qt::Unchecked;
    return InspectorRow::data(column, role);
}

InspectorPickRow::Choice InspectorPickRow::chosen() const
{
    const auto found = std::ranges::find(Choices, Text(), &Choice::value);
    return found == Choices.end() ? Choice{.value = Text()} : *found;
}

QString InspectorPickRow::displayText() const
{
    const Choice choice = chosen();
    return choice.description.isEmpty() ? choice.value : choice.description;
}

QIcon InspectorPickRow::displayIcon() const
{
    return Images ? Images(chosen().imageIndex) : QIcon();
}

QWidget *InspectorPickRow::createEditor()
{
    auto *edit = new TEImageEdit;
    edit->SetImages(Images);
    for (const Choice &choice : std::as_const(Choices))
        edit->AddItem(choice.value, choice.description, choice.imageIndex);
    edit->OnChange = [this, edit](QObject *) { change(edit->Value()); };
    return edit;
}

void InspectorPickRow::showInEditor(QWidget &editor) const
{
    auto &edit = static_cast<TEImageEdit &>(editor);
    if (!Text().isEmpty() && !edit.Values().contains(Text()))
        edit.AddItem(Text(), {});
    edit.SetValue(Text());
}

TEdxInspectorTextFontRow::TEdxInspectorTextFontRow()
{
    Images = documentPicture;
    SetOptions(ffoShowTrueType | ffoShowPostScript | ffoShowRaster | ffoShowOther);
}

void TEdxInspectorTextFontRow::SetOptions(TEFontFilterOptions options)
{
    options_ = options;
    Choices.clear();
    for (const InstalledFont &font : installedFonts()) {
        if (const FontKind kind = kindOf(font.type); options.testFlag(kind.option))
            Choices.append({font.name, font.name, kind.imageIndex});
    }
}

QWidget *TEdxInspectorTextSpinRow::createEditor()
{
    auto *edit = new TESpinEdit;
    if (MinValue != MaxValue)
        edit->setRange(MinValue, MaxValue);
    QObject::connect(edit, &QSpinBox::valueChanged, edit,
                     [this](int value) { change(QString::number(value)); });
    return edit;
}

void TEdxInspectorTextSpinRow::showInEditor(QWidget &editor) const
{
    if (auto &edit = static_cast<TESpinEdit &>(editor); edit.value() != Value())
        edit.setValue(Value());
}

InspectorNumberRow::InspectorNumberRow()
{
    setTextAlignment(ValueColumn, Qt::AlignRight | Qt::AlignVCenter);
}

void InspectorNumberRow::SetValue(double value)
{
    SetText(numberText(value));
}

QString InspectorNumberRow::displayText() const
{
    return formatNumber(Value(), Format.displayFormat);
}

QWidget *InspectorNumberRow::createEditor()
{
    auto *edit = new TECurrencyEdit;
    edit->SetNumberFormat(Format);
    edit->OnChange = [this, edit](QObject *) { change(numberText(edit->AsFloat())); };
    return edit;
}

void InspectorNumberRow::showInEditor(QWidget &editor) const
{
    if (auto &edit = static_cast<TECurrencyEdit &>(editor); edit.AsFloat() != Value())
        edit.SetValue(Value());
}

void InspectorButtonRow::buttonClicked()
{
    if (OnButtonClick)
        OnButtonClick();
}

QWidget *InspectorButtonRow::equip(TEButtonEdit *edit)
{
    if (ButtonImageIndex >= 0)
        SetButtonGlyphs(edit, {ButtonImageIndex});
    edit->OnButtonClick = [this](QObject *, int) { buttonClicked(); };
    return edit;
}

QWidget *InspectorButtonRow::createEditor()
{
    auto *edit = new TEButtonEdit;
    if (OnGetText) {
        edit->setReadOnly(true);
        QAction *empty = edit->addAction(QString(), QKeySequence::Delete, [this] { change({}); });
        empty->setShortcutContext(Qt::WidgetShortcut);
    } else {
        edit->OnChange = [this, edit](QObject *) { change(edit->text()); };
    }
    return equip(edit);
}

void InspectorButtonRow::showInEditor(QWidget &editor) const
{
    showText(editor, displayText());
}

void TInspectorFolderRow::buttonClicked()
{
    TEBrowseForFolder dialog;
    dialog.SetDirectory(Text());
    if (dialog.Execute())
        change(dialog.Directory());
}

QColor TInspectorColorRow::Color() const
{
    const int number = Text().toInt();
    return {number & 0xff, number >> 8 & 0xff, number >> 16 & 0xff};
}

void TInspectorColorRow::SetColor(const QColor &color)
{
    SetText(colorText(color));
}

void TInspectorColorRow::buttonClicked()
{
    if (const QColor chosen = QColorDialog::getColor(Color(), treeWidget()); chosen.isValid())
        change(colorText(chosen));
}

QWidget *TInspectorColorRow::createEditor()
{
    return equip(new SwatchEdit(*this));
}

QVariant TInspectorColorRow::data(int column, int role) const
{
    return column == ValueColumn && role == SwatchRole ? Color() : InspectorButtonRow::data(column, role);
}
