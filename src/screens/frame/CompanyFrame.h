#pragma once

#include "foundation/company/Database.h"
#include "screens/frame/MainFrame.h"

/// The main frame of a program whose file is a company database. The file counts as open while a user is
/// logged in to `GetAppDatabase()`, whoever opened or closed that.
class TfrmMDIDB : public TfrmMDI {
public:
    /// May give the user and password for the next opening, which are then tried before anybody is asked.
    std::function<void(Credentials &)> OnPresetLogin;

    bool IsFileOpen() const override { return connected_; }
    bool IsExclusive() const override;
    QString GetFileName() const override;
    void SetFileName(const QString &name) override;
    void RefreshNavigators();

protected:
    void opening() override;
    void DestroyFrame() override;

    virtual void BeforeOpenFile();
    /// A failure is shown, and leaves no database behind.
    bool DoOpenFile(const QString &name) override;
    void DoCloseFile() override;
    QString fileTitle() const override;

    virtual void AttachDatabase(TAppDatabase &database);
    virtual void DetachDatabase(TAppDatabase &database);
    virtual bool Login(TAppDatabase &database);
    virtual void DatabaseClosed();

private:
    Credentials preset_;
    bool connected_ = false;
};
