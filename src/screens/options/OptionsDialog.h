#pragma once

#include "controls/grids/InspectorRows.h"
#include "screens/windows/Dialog.h"

class QLabel;
class QStackedWidget;
class QTreeWidget;
class QTreeWidgetItem;
class TAppObjField;
class TAppOptions;
class TAppParams;

/// The numbers by which the dialog is opened on a page.
namespace OptionsPage {
inline constexpr int None = -1;
inline constexpr int General = 0;
inline constexpr int Folders = 2;
inline constexpr int BackupDays = 4;
inline constexpr int Languages = 5;
inline constexpr int OnlineBackup = 6;
inline constexpr int FtpProxy = 7;
inline constexpr int HttpProxy = 8;
inline constexpr int Vat = 106; ///< of each rate; it opens on the first
inline constexpr int WebShop = 129;
inline constexpr int Accounting = 4000;
} // namespace OptionsPage

/// Edits the options of the installation and, while a company is open, its parameters. A page is declared
/// with `field` for a parameter and `option` for an option.
///
/// The first change of either kind puts the parameters in edit, and is undone when that is refused. The
/// dialog never closes over changes that couldn't be saved, and leaves the parameters neither in edit nor
/// locked. While others are connected they are read-only.
class TfrmDOptions : public TfrmDialog {
public:
    static constexpr int RightsType = Right::Options;
    static constexpr int HelpContext = 100;

    QString GetCaption() const override;
    /// Nothing happens when there is no such page.
    void SelectOptionsPage(int pageNumber);
    /// Saves what has changed and tells every window. After false the user knows why not.
    virtual bool ApplyChanges();

    void reject() override;
    QSize sizeHint() const override;

protected:
    struct PageFacts {
        QString caption;
        int number = OptionsPage::None;
        int helpContext = 0;
        bool local = false; ///< it can be edited while others work on the company
    };

    void opening() override;
    void closing() override;
    void CreateControls() override;
    bool CanAccept() override { return ApplyChanges(); }
    bool CanReject() override;

    virtual void BuildPages();
    /// Runs when the parameters have been read, before the dialog shows.
    virtual void LoadParams() {}
    virtual void PageShown() {}
    /// In this order; false stops the save.
    virtual bool SaveOptions();
    virtual bool PostParams();

    QTreeWidgetItem *AddGroupNode(const QString &caption);
    QTreeWidgetItem *AddPage(const PageFacts &facts, const Form::Item &content,
                             QTreeWidgetItem *group = nullptr);
    void SetChanged(bool changed);
    /// Null while no company is open.
    TAppParams *params() const { return params_; }
    /// Read-only until the dialog closes.
    void protect(TAppObjField &parameter);

    /// A control for the option of that name.
    template <class Control>
    Form::Item option(const char *property, const QString &caption)
    {
        return linkedToOption(Form::Item({.kind = Form::Item::Kind::Control}).as<Control>().caption(caption),
                              property);
    }

    // The pages of the framework (OptionsPages.cpp)
    void addGeneralPage();
    void addBackupDaysPage(QTreeWidgetItem *group);
    void addOnlineBackupPage(QTreeWidgetItem *group);
    void addProxyPages(QTreeWidgetItem *group);
    void addFoldersPage();
    void addLanguagesPage();
    void addStylesPage(const PageFacts &facts);

private:
    /// The two ways between a control and what it edits.
    struct OptionLink {
        std::function<void()> show;
        std::function<void()> store;
    };
    struct Proxy;

    void LoadOptions();
    void CancelParams();
    void showChanged(bool changed);
    void showPageOf(QTreeWidgetItem *node);

    Form::Item linked(const Form::Item &item, std::function<QVariant()> read,
                      std::function<void(const QVariant &)> write);
    Form::Item linkedToOption(const Form::Item &item, const QByteArray &property);
    Form::Item secretOption(const QString &name, const QString &caption, QString (TAppOptions::*read)() const,
                            void (TAppOptions::*write)(const QString &));
    TEdxInspector *newInspector(const QString &name);
    template <class Row>
    Row &addRow(TEdxInspector &inspector, QObject &owner, const char *property, TextId caption,
                InspectorRow *category = nullptr);
    Form::Item proxyPage(const Proxy &proxy, const Form::Item &more);
    Form::Item programLanguages();

    TAppParams *params_ = nullptr;
    std::function<void(TAppObjData &)> formerOnFlagsChange_;
    QList<TAppObjField *> protected_;
    QList<OptionLink> links_;
    QList<PageFacts> facts_; ///< in the order of `pacMain`
    bool changed_ = false;
    bool filling_ = true; ///< what changes in the controls isn't the user's doing

    QTreeWidget *TreeList = nullptr;
    QLabel *lblPage = nullptr;
    QStackedWidget *pacMain = nullptr;
    TEButton *btnApply = nullptr;
};

/// Runs the dialog. When it is open already, it only turns to that page and gives `mrNone`, as it does for a
/// user without the right.
TModalResult ShowOptionsDialog(int pageNumber = OptionsPage::None);

std::function<std::unique_ptr<TfrmDOptions>()> &optionsDialogClass();
template <class T>
void RegisterOptionsDialogClass()
{
    optionsDialogClass() = [] { return create<T>(); };
}
