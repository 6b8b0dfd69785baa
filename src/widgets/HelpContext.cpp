#include "widgets/HelpContext.h"

#include "platform/Error.h"

#include <QVariant>
#include <QWidget>

namespace {

constexpr char ContextProperty[] = "helpContext";

std::function<void(int)> &installedViewer()
{
    static std::function<void(int)> viewer;
    return viewer;
}

} // namespace

void setHelpContext(QWidget &widget, int context)
{
    widget.setProperty(ContextProperty, context);
}

int helpContextOf(const QWidget *widget)
{
    for (; widget; widget = widget->parentWidget()) {
        if (const int context = widget->property(ContextProperty).toInt(); context > 0)
            return context;
    }
    return 0;
}

void setHelpViewer(std::function<void(int)> viewer)
{
    installedViewer() = std::move(viewer);
}

void showHelp(int context)
{
    if (installedViewer())
        guarded([context] { installedViewer()(context); });
}
