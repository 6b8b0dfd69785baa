#pragma once

#include "reports/components/TextComponents.h"

/// The text of a memo in which RTF, from where it begins, has become plain text.
QString ConvertMemoRtf(const QString &text);

/// Text of several lines. With `Stretch` it grows, if need be over several pages; without, the lines that
/// don't fit are left out.
class ParagraphsComponent : public TextComponent {
    Q_OBJECT
    Q_PROPERTY(bool Stretch MEMBER Stretch)

public:
    bool Stretch = true;

protected:
    int drawPlain(LayoutContext &context, const PaperArea &area, const QString &text) const;
    int drawRich(LayoutContext &context, const PaperArea &area, RichText text) const;
};

class TEpMemo : public ParagraphsComponent {
    Q_OBJECT
    Q_PROPERTY(QString Text MEMBER Text)

public:
    QString Text;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

class TEpDBMemo : public ParagraphsComponent, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

public:
    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// `Font` gives what the RTF leaves open.
class TEpRichText : public ParagraphsComponent {
    Q_OBJECT
    Q_PROPERTY(QString Rtf MEMBER Rtf)

public:
    QString Rtf;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// A value that isn't RTF prints in the options' font for rich texts.
class TEpDBRichText : public ParagraphsComponent, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

public:
    int layOut(LayoutContext &context, const PaperArea &area) override;
};
