#pragma once

// The inspector of the option and property screens, and its kinds of row.
//
//     auto &tips = inspector->addRow<TEdxInspectorTextCheckRow>("ShowTips", caption);
//     tips.SetChecked(options.ShowTips());

#include "business/ControlBinding.h"
#include "controls/pickers/SystemLists.h"
#include "widgets/panels/Inspector.h"

class TEButtonEdit;

class TEdxInspector : public Inspector {
    Q_OBJECT
public:
    using Inspector::Inspector;
};

class InspectorTextRow : public InspectorRow {
protected:
    QWidget *createEditor() override;
    void showInEditor(QWidget &editor) const override;
};

class TEdxInspectorTextCheckRow : public InspectorRow {
public:
    QString ValueChecked = "1";
    QString ValueUnchecked = "0";

    bool Checked() const { return Text() == ValueChecked; }
    void SetChecked(bool checked) { SetText(checked ? ValueChecked : ValueUnchecked); }

protected:
    QString displayText() const override { return {}; }
    void activate() override { change(Checked() ? ValueUnchecked : ValueChecked); }
    QVariant data(int column, int role) const override;
};

/// One value of a list, shown by its description and picture.
class InspectorPickRow : public InspectorRow {
public:
    struct Choice {
        QString value;
        QString description; ///< empty: the value itself
        int imageIndex = -1;
    };

    QList<Choice> Choices;
    ImageSource Images;

protected:
    QString displayText() const override;
    QIcon displayIcon() const override;
    QWidget *createEditor() override;
    void showInEditor(QWidget &editor) const override;

private:
    Choice chosen() const;
};

enum TEFontFilterOption { ffoShowTrueType = 1, ffoShowPostScript = 2, ffoShowRaster = 4, ffoShowOther = 8 };
Q_DECLARE_FLAGS(TEFontFilterOptions, TEFontFilterOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TEFontFilterOptions)

/// One of the installed fonts. A name that isn't installed here is shown and kept.
class TEdxInspectorTextFontRow : public InspectorPickRow {
public:
    TEdxInspectorTextFontRow();

    TEFontFilterOptions Options() const { return options_; }
    void SetOptions(TEFontFilterOptions options);

    // The rest of the interface, which nothing in the program calls.

    const QString &FontName() const { return Text(); }
    void SetFontName(const QString &name) { SetText(name); }

private:
    TEFontFilterOptions options_;
};

/// A whole number.
class TEdxInspectorTextSpinRow : public InspectorRow {
public:
    /// Equal bounds mean no limit.
    int MinValue = 0;
    int MaxValue = 0;

    int Value() const { return Text().toInt(); }
    void SetValue(int value) { SetText(QString::number(value)); }

protected:
    QWidget *createEditor() override;
    void showInEditor(QWidget &editor) const override;
};

/// A formatted number, aligned to the right.
class InspectorNumberRow : public InspectorRow {
public:
    InspectorNumberRow();

    NumberFormat Format{.decimals = 2};

    double Value() const { return Text().toDouble(); }
    void SetValue(double value);

protected:
    QString displayText() const override;
    QWidget *createEditor() override;
    void showInEditor(QWidget &editor) const override;
};

/// A text with a button, which F4 presses too.
class InspectorButtonRow : public InspectorRow {
public:
    /// Calls `change` when it has a new value.
    std::function<void()> OnButtonClick;
    /// Shows the value in another form; the text can't be typed then, but Delete empties it.
    std::function<QString(const QString &value)> OnGetText;
    /// One of the shared pictures for the button; -1 gives an ellipsis.
    int ButtonImageIndex = -1;

protected:
    virtual void buttonClicked();
    QWidget *equip(TEButtonEdit *edit);

    QString displayText() const override { return OnGetText ? OnGetText(Text()) : Text(); }
    QWidget *createEditor() override;
    void showInEditor(QWidget &editor) const override;
};

class TInspectorFolderRow : public InspectorButtonRow {
public:
    int ImageIndexFolder() const { return ButtonImageIndex; }
    void SetImageIndexFolder(int index) { ButtonImageIndex = index; }

protected:
    void buttonClicked() override;
};

/// A swatch. Its text is the number blue × 65536 + green × 256 + red.
class TInspectorColorRow : public InspectorButtonRow {
public:
    QColor Color() const;
    void SetColor(const QColor &color);

protected:
    void buttonClicked() override;
    QString displayText() const override { return {}; }
    QWidget *createEditor() override;
    QVariant data(int column, int role) const override;
};
