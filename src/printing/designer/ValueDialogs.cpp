#include "printing/designer/ValueDialogs.h"

#include "controls/commands/BarLists.h"
#include "controls/pickers/PictureView.h"
#include "controls/rich_text/RichEdit.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "printing/designer/DesignerPage.h"
#include "printing/designer/ItemList.h"
#include "printing/designer/PropertyInspector.h"
#include "reports/components/ChartComponents.h"

#include <QBoxLayout>
#include <QPlainTextEdit>

namespace {

std::optional<QVariant> askLongText(const DesignProperty &property, const QVariant &value)
{
    const bool isList = value.typeId() == QMetaType::QStringList;
    auto *edit = new QPlainTextEdit(isList ? value.toStringList().join('\n') : valueAs<QString>(value));
    edit->setObjectName("text");
    edit->setTabChangesFocus(true);
    std::optional<QVariant> result;
    const auto read = [&] {
        const QStringList lines = edit->toPlainText().split('\n', Qt::SkipEmptyParts);
        if (property.path == "Values")
            for (const QString &line : lines)
                valueAs<double>(line);
        result = isList ? QVariant(lines) : QVariant(edit->toPlainText());
    };
    askInForm(
        property.caption,
        Form::Stack{Form::note(tr("Une valeur par ligne.")).when(isList), Form::control(edit).wide().grow()},
        read, {isList ? 40 : 70, 14});
    return result;
}

std::optional<QVariant> askRichText(const DesignProperty &property, const QVariant &value)
{
    auto *edit = new TERichEdit;
    edit->setObjectName("text");
    edit->DockControlAbove(*CreateBarDockFromMenu(*edit, edit->PopupMenu()));
    edit->SetValue(value);
    std::optional<QVariant> result;
    askInForm(
        property.caption,
        Form::Stack{Form::control(edit).wide().grow(), Form::note(tr("Maj+Entrée commence un paragraphe."))},
        [&] { result = edit->Rtf(); }, {70, 16});
    return result;
}

std::optional<QVariant> askPicture()
{
    TEOpenPictureDialog dialog;
    if (!dialog.Execute())
        return {};
    if (readPicture(dialog.FileName).isNull())
        throw Error(
            Format(tr("Le fichier « %s » n'est pas une image."), QDir::toNativeSeparators(dialog.FileName)));
    return readFile(dialog.FileName);
}

/// The series of a chart beside the properties of one.
class SeriesPanel : public QWidget {
public:
    explicit SeriesPanel(const TEpChart &chart) : series(chart.Series), chart_(chart)
    {
        auto *row = new QHBoxLayout(this);
        row->setContentsMargins({});
        row->addWidget(list_, 1);
        row->addWidget(inspector_, 2);
        addListCommands();
        connectInspector();
        refresh(0);
    }

    QList<ReportSeries> series;

private:
    void addListCommands()
    {
        list_->OnSelect = [this] { inspect(); };
        list_->addAppend("actAdd", tr("Ajouter"), [this] {
            series.append({.Title = Format(tr("Série %d"), series.size() + 1)});
            refresh(series.size() - 1);
        });
        list_->addRemove([this](int row) {
            series.removeAt(row);
            refresh(row);
        });
        list_->addMoves([this](int from, int to) {
            series.move(from, to);
            refresh(to);
        });
    }

    void connectInspector()
    {
        inspector_->setObjectName("seriesInspector");
        inspector_->OnRead = [this](const DesignProperty &property) {
            return property.stored.readOnGadget(&current());
        };
        inspector_->OnWrite = [this](const DesignProperty &property, const QVariant &value) {
            property.stored.writeOnGadget(&current(), value);
            refresh(list_->currentRow());
        };
        inspector_->OnChoices = [this](const DesignProperty &property) {
            QList<PropertyChoice> choices = choicesFor(property, chart_, current().DataPipeline);
            // In memory a series names its fields by their aliases.
            for (PropertyChoice &choice : choices)
                if (property.kind == DesignProperty::Field && !choice.value.isEmpty())
                    choice.value = choice.caption;
            return choices;
        };
        inspector_->OnOpen = [this](const DesignProperty &property) {
            if (const auto value = askValue(property, inspector_->OnRead(property)))
                inspector_->OnWrite(property, *value);
        };
    }

    ReportSeries &current() { return series[list_->currentRow()]; }

    void refresh(qsizetype row)
    {
        QList<QStringList> rows;
        for (const ReportSeries &one : std::as_const(series))
            rows << QStringList{one.Title};
        list_->setRows(rows, row);
        inspect();
    }

    void inspect()
    {
        QList<DesignProperty> properties = designProperties(ReportSeries::staticMetaObject);
        const bool readsRows = qobject_cast<const TEpDPChart *>(&chart_);
        properties.removeIf([&](const DesignProperty &property) {
            return series.isEmpty() || (!readsRows && (property.kind == DesignProperty::Source ||
                                                       property.kind == DesignProperty::Field));
        });
        inspector_->showProperties(properties, list_->currentRow());
    }

    const TEpChart &chart_;
    ItemList *list_ = new ItemList("series", {tr("Séries")});
    PropertyInspector *inspector_ = new PropertyInspector;
};

} // namespace

std::optional<QVariant> askValue(const DesignProperty &property, const QVariant &value)
{
    return property.kind == DesignProperty::Picture         ? askPicture()
           : property.kind == DesignProperty::FormattedText ? askRichText(property, value)
                                                            : askLongText(property, value);
}

std::optional<QVariant> askSeries(const TEpChart &chart)
{
    auto *panel = new SeriesPanel(chart);
    std::optional<QVariant> result;
    askInForm(tr("Séries"), Form::control(panel).wide().grow(),
              [&] { result = QVariant::fromValue(panel->series); }, {84, 17});
    return result;
}
