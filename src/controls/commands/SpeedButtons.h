#pragma once

#include "business/ControlBinding.h"

#include <QAbstractButton>
#include <QPointer>

class QPainter;

enum TEButtonLayout { blGlyphLeft, blGlyphRight, blGlyphTop, blGlyphBottom };
/// `bstUltraFlat` shows its frame only under the mouse and while down, `bstNone` never.
enum TEButtonStyle { bstNormal, bstFlat, bstUltraFlat, bstNone };

/// A button with a picture and a caption, usually those of an action.
///
/// A click leaves the focus where it is; Tab and its accelerator reach it too. Buttons of one parent with the
/// same `GroupIndex` (-1: none) stay down, one at a time.
class TESpeedButton : public QAbstractButton {
    Q_OBJECT
public:
    explicit TESpeedButton(QWidget *parent = nullptr);
    explicit TESpeedButton(QAction &action, QWidget *parent = nullptr);

    /// Fires before the action does.
    NotifyEvent OnClick;
    NotifyEvent OnDblClick;

    /// The button follows the action's caption, picture and enabled state. It follows its hint, visibility
    /// and checked state for as long as the button has not been given another.
    QAction *Action() const { return action_; }
    void SetAction(QAction *action);

    int GroupIndex() const { return groupIndex_; }
    void SetGroupIndex(int index);
    bool Down() const { return down_; }
    /// Only in a group. Without `AllowAllUp`, a button comes up only when another goes down.
    void SetDown(bool down);
    bool AllowAllUp() const { return allowAllUp_; }
    void SetAllowAllUp(bool allow);

    int ImageIndex() const;
    void SetImageIndex(int index) { change(normal_.index, index); }
    QIcon currentPicture() const;

    /// The one button that the window is there for: it is filled.
    void SetMain(bool main);

    TEButtonStyle Style() const { return style_; }
    void SetStyle(TEButtonStyle style) { change(style_, style); }
    void SetFlat(bool flat);
    /// Between the edge and the picture; -1 centres. Less is ignored.
    void SetMargin(int margin);
    /// Between the picture and the caption; -1 shares out the free room.
    void SetSpacing(int spacing) { change(spacing_, spacing); }
    void SetShowCaption(bool show) { change(showCaption_, show); }
    bool Transparent() const { return transparent_; }
    /// When it isn't, it is filled with its palette's button colour.
    void SetTransparent(bool transparent) { change(transparent_, transparent); }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

    // The rest of the interface, which nothing in the program calls.

    /// The list is that of the shared pictures unless set. The hot and the down look fall back on the normal
    /// one.
    void SetImageList(ImageSource images) { change(normal_.list, std::move(images)); }
    void SetImageListHot(ImageSource images) { change(hot_.list, std::move(images)); }
    void SetImageListDown(ImageSource images) { change(pressed_.list, std::move(images)); }
    void SetImageIndexHot(int index) { change(hot_.index, index); }
    void SetImageIndexDown(int index) { change(pressed_.index, index); }
    void SetLayout(TEButtonLayout layout) { change(layout_, layout); }

protected:
    virtual void paintBackground(QPainter &painter);
    /// True when its background is its face: it then gets a bare frame, where the style would paint over it.
    virtual bool coversFace() const { return false; }

    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    struct Picture {
        ImageSource list;
        int index = -1;
    };
    /// What the action had when it was last followed.
    struct Followed {
        QString hint;
        bool visible = true;
        bool checked = false;
    };

    template <class T>
    void change(T &member, T value)
    {
        member = std::move(value);
        updateGeometry();
        update();
    }
    void act();
    void followAction(bool everything);
    void updateGroup();
    QSize pictureSize() const;
    QSize captionSize() const;
    void paintFace(QPainter &painter);
    void paintContent(QPainter &painter);
    void paintPicture(QPainter &painter, const QRect &place) const;

    QPointer<QAction> action_;
    Followed followed_;
    Picture normal_, hot_, pressed_;
    TEButtonStyle style_ = bstFlat;
    TEButtonLayout layout_ = blGlyphLeft;
    int groupIndex_ = -1;
    int margin_ = -1;
    int spacing_ = 4;
    bool down_ = false;
    bool allowAllUp_ = false;
    bool showCaption_ = true;
    bool transparent_ = true;
    bool main_ = false;
};

enum TBackGroundDirection { bgdVertical, bgdHorizontal };
enum TBackGroundKind { bgsNormal, bgsGradient };

struct TBackGroundStyle {
    /// As many steps as there are shades, so that no bands show however wide the button is.
    static constexpr int Smooth = 256;

    TBackGroundDirection Direction = bgdHorizontal;
    QColor FromColor; ///< Invalid: the window's colour.
    QColor ToColor;   ///< Invalid: the colour of shadows.
    int Steps = 64;
    TBackGroundKind Style = bgsGradient;
};

/// A speed button on a gradient.
class TECustomGrdSpeedButton : public TESpeedButton {
    Q_OBJECT
public:
    explicit TECustomGrdSpeedButton(QWidget *parent = nullptr);

    const TBackGroundStyle &BackGroundStyle() const { return background_; }
    void SetBackGroundStyle(const TBackGroundStyle &style);

protected:
    void paintBackground(QPainter &painter) override;
    bool coversFace() const override { return true; }

private:
    TBackGroundStyle background_;
};

/// The title of a window or a panel: as wide as there is room, frameless, bold, and no stop for Tab.
class TEOfficeHeaderBar : public TECustomGrdSpeedButton {
    Q_OBJECT
public:
    explicit TEOfficeHeaderBar(QWidget *parent = nullptr);

    /// Shown as it is: "&" is no accelerator in a title.
    void setTitle(const QString &title);
    void setTextColor(const QColor &color);
    QSize minimumSizeHint() const override;
};
