#pragma once

#include "screens/windows/WizardDialog.h"
#include "webshop/link/ShopLink.h"

class QLabel;
class TEButtonEdit;
class TECheckBox;
class TEDateEdit;
class TERadioManager;

/// Sends data to the web shop, or fetches its orders, and lists the steps as they go. While it runs, Cancel
/// stops the exchange and leaves the list to be read.
class TfrmWdSiteWeb : public TfrmWizard {
public:
    static constexpr int HelpContext = 489;
    /// A subclass hides it.
    static constexpr int SiteId = -1;

    explicit TfrmWdSiteWeb(int site) : link_(FindWebShopLinkClass(site)()) {}

    TAppObjSiteWeb &link() const { return *link_; }
    virtual int GetOptionsPage() const = 0;
    /// Called once, before it shows.
    virtual void SetReceiveMode(bool receive);
    TModalResult ShowModal() override;

protected:
    void CreateControls() override;
    virtual void OpenCreatedOrders() = 0;

private:
    /// A range of codes that narrows the selection, with the box that asks for it.
    struct Criterion {
        CodeRange UploadChoices::*range;
        TECheckBox *box = nullptr;
        WizardPage *page = nullptr;
        TEButtonEdit *from = nullptr;
        TEButtonEdit *to = nullptr;
    };
    /// Articles or customers: their box on the first page, and their own pages.
    struct Kind {
        TECheckBox *box = nullptr;
        WizardPage *page = nullptr;
        TERadioManager *modes = nullptr;
        std::vector<Criterion> criteria;

        SendMode mode() const;
        bool narrowsBy(const Criterion &criterion) const;
        bool isComplete() const;
    };
    struct KindSpec;

    void addKindsPage();
    void addKindPages(Kind &kind, const KindSpec &spec, const Form::Item &options);
    void addLastPages();
    void followChoices();
    bool isShown(const WizardPage *page) const;
    WizardPage *shownPageFrom(WizardPage *proposed, int direction) const;
    WizardPage *nextPage(WizardPage *proposed);
    UploadChoices chosen() const;
    void prepareData();

    bool mayFinish();
    void run();
    bool receive();
    void tellResult();

    const std::unique_ptr<TAppObjSiteWeb> link_;
    bool ReceiveMode = false;
    bool nothingToSend_ = true;
    bool opensOrders_ = false;

    Kind articles_, customers_;
    WizardPage *PageDefault = nullptr;
    WizardPage *PagePrepareData = nullptr;
    WizardPage *PageRecapitulationData = nullptr;
    TECheckBox *cbRepresentant = nullptr;
    TECheckBox *cbImage = nullptr;
    TECheckBox *cbTexteVide = nullptr;
    QMap<WebLogKind, QLabel *> recapLabels_;
    QWidget *recap_ = nullptr;
    QWidget *period_ = nullptr;
    QLabel *lblTerminer = nullptr;
    TEDateEdit *from_ = nullptr;
    TEDateEdit *to_ = nullptr;
    TECheckBox *deletedOnes_ = nullptr;
    WorkList *lvwWorking = nullptr;
};

template <class T>
void RegisterWebShopWizardClass()
{
    siteClasses<TfrmWdSiteWeb>()[T::SiteId] = [] { return create<T>(); };
}

/// Empty when none is registered for the site.
inline SiteClass<TfrmWdSiteWeb> FindWebShopWizardClass(int site)
{
    return siteClasses<TfrmWdSiteWeb>().value(site);
}

/// A company that has no shop yet is led to the options instead.
void ShowWebShopWizard(bool receiveMode, int site);
