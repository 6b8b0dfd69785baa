#include "printing/catalogue/OpenPrintScreen.h"

#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "printing/window/PrintScreen.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

constexpr TextId UnknownScreenWithNumber{496};
constexpr TextId ReportNotAvailable{497};
constexpr TextId ScreenNotCreated{498};

struct Opening {
    int number;
    TPrintMode mode;
    QStringList names;
    QVariantList values;
    int tag;
    bool modal;
    bool hidden;
};

struct Opened {
    QPointer<TfrmNavigator> window;
    bool didOpen = false;
    bool hasValues = false;
};

bool preset(TfrmNavigator &window, const Opening &opening)
{
    auto *screen = dynamic_cast<TfrmNPrint *>(&window);
    if (!screen)
        return true;
    const bool taken = screen->SetProperties(opening.names, opening.values);
    screen->SetPrintMode(opening.mode);
    return taken;
}

TfrmNavigator *reusable(const NavigatorClass &type, const Opening &opening)
{
    if (opening.modal || opening.hidden || GetAppOptions().RealMDI())
        return nullptr;
    TfrmNavigator *window = FindOpenNavigator(type, type.FormId, opening.tag);
    // One that can't close is at work on its present criteria.
    return window && window->CanClose() ? window : nullptr;
}

Opened openAnew(const NavigatorClass &type, const Opening &opening)
{
    try {
        if (!type.CanOpen()) {
            type.ShowAccessDenied();
            return {};
        }
        std::unique_ptr<TfrmNavigator> window = type.create();
        window->setModal(opening.modal);
        window->Tag = opening.tag;
        window->CreateEx(nullValue(), -1, -1);
        const bool hasValues = preset(*window, opening);
        if (opening.modal && !opening.hidden) {
            window->ShowModal();
            return {nullptr, true, hasValues};
        }
        if (!opening.hidden)
            window->Show();
        return {window.release(), true, hasValues};
    } catch (const EAbort &) {
        return {}; // the user knows already
    } catch (...) {
        showError(LoadText(ScreenNotCreated) + '\n' + type.name + '\n' + currentErrorText());
        return {};
    }
}

Opened open(const Opening &opening)
{
    const int formId = printFormId(opening.number);
    const NavigatorClass *type = FindNavigatorClass(formId);
    if (!type) {
        showInformation(GetAppOptions().IsDebug()
                            ? LoadText(UnknownScreenWithNumber) + '\n' + QString::number(formId)
                            : LoadText(ReportNotAvailable));
        return {};
    }
    TfrmNavigator *window = reusable(*type, opening);
    if (!window)
        return openAnew(*type, opening);
    const bool hasValues = preset(*window, opening);
    window->Show();
    return {window, true, hasValues};
}

} // namespace

TfrmNavigator *OpenPrintScreen(int number, TPrintMode mode, const QStringList &names,
                               const QVariantList &values, int tag, bool modal, bool hidden)
{
    return open({number, mode, names, values, tag, modal, hidden}).window;
}

bool ShowPrintScreenWithProperties(int number, TPrintMode mode, const QStringList &names,
                                   const QVariantList &values, int tag, bool modal)
{
    return open({number, mode, names, values, tag, modal, false}).didOpen;
}

bool ShowPrintScreen(int number, int tag, bool modal)
{
    return ShowPrintScreenWithProperties(number, pmNone, {}, {}, tag, modal);
}

void MailPrintScreen(int number, const QStringList &names, const QVariantList &values,
                     const QString &recipient, int tag, bool modal)
{
    const Opened opened = open({number, pmNone, names, values, tag, modal, true});
    const std::unique_ptr<TfrmNavigator> window(opened.window);
    // Without its values it would send everybody's documents.
    if (auto *screen = dynamic_cast<TfrmNPrint *>(window.get()); screen && opened.hasValues)
        guarded([&] { screen->SendByMail({recipient}); });
}

QString JoinTextPath(TextId folder, TextId subFolder)
{
    return JoinPath(LoadText(folder), LoadText(subFolder));
}
