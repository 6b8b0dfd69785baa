#pragma once

#include "foundation/dictionary/DictionaryTypes.h"

#include <QWidget>

enum TEBevelShape {
    bsBox,
    bsFrame, ///< etched, its top line broken by the caption
    bsTopLine,
    bsBottomLine,
    bsLeftLine,
    bsRightLine,
    bsSpacer,        ///< nothing at all
    bsSpacerCaption, ///< the caption alone
    bsSeparator,     ///< the caption, then a line to the right edge
};
enum TEBevelStyle { bsLowered, bsRaised };

/// A line or a frame with a caption. It asks its layout for the room that its shape needs.
class TEBevel : public QWidget {
    Q_OBJECT
public:
    explicit TEBevel(QWidget *parent = nullptr) : TEBevel(bsFrame, {}, parent) {}
    explicit TEBevel(TEBevelShape shape, const QString &caption = {}, QWidget *parent = nullptr);

    const QString &Caption() const { return caption_; }
    void SetCaption(const QString &caption);
    /// Between the edge and the shape.
    void SetMargin(const QMargins &margin) { setContentsMargins(margin); }

    QSize sizeHint() const override;
    int heightForWidth(int width) const override;

    // The rest of the interface, which nothing in the program calls.

    TEBevelShape Shape() const { return shape_; }
    void SetShape(TEBevelShape shape);
    void SetStyle(TEBevelStyle style);
    void SetAlignment(TAlignment alignment);
    void SetWordWrap(bool wordWrap);
    void SetCaptionMargin(const QMargins &margin);
    /// When it isn't, it is filled with its palette's base colour.
    void SetTransparent(bool transparent);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void changed();
    QMargins captionInset() const;
    int captionFlags() const;
    QRect captionRect(const QRect &area) const;
    void paintShape(QPainter &painter, const QRect &caption) const;

    TEBevelShape shape_;
    TEBevelStyle style_ = bsLowered;
    QString caption_;
    TAlignment alignment_ = taLeftJustify;
    QMargins captionMargin_;
    bool wordWrap_ = false;
    bool transparent_ = true;
};

Qt::Alignment toQtAlignment(TAlignment alignment);

/// The title of a group of fields, as every screen shows it. It belongs to `parent`.
TEBevel *groupHeading(const QString &caption, QWidget &parent);
