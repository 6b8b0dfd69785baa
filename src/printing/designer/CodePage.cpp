#include "printing/designer/CodePage.h"

#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "printing/designer/ChoiceTree.h"
#include "printing/designer/CodeEdit.h"
#include "printing/designer/ModelTree.h"
#include "reports/designer/Handlers.h"
#include "reports/designer/Properties.h"
#include "reports/designer/References.h"
#include "reports/model/ModelNames.h"
#include "reports/script/ReportFunctions.h"

#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QTabBar>

namespace {

TreeChoices wordsOf(const TEpReport &report)
{
    TreeChoices choices;
    for (const DataSource &source : dataSourcesOf(report)) {
        choices.push_back({.caption = source.caption == source.scriptName
                                          ? source.caption
                                          : source.caption + " (" + source.scriptName + ')'});
        for (const PipelineField &field : source.fields) {
            // An alias that two fields share would read the first.
            const bool isUnique =
                std::ranges::count(source.fields, field.shownName(), &PipelineField::shownName) == 1;
            choices.back().children.push_back(
                {field.shownName(),
                 {fieldInScripts(source.scriptName, isUnique ? field.shownName() : field.Name)}});
        }
    }
    choices.push_back({.caption = tr("Fonctions"), .isOpen = true});
    for (const TVelFunction &function : reportFunctions())
        choices.back().children.push_back(
            {function.Name + '(' + function.Parameters + ')', {function.Name + "()"}});
    return choices;
}

} // namespace

CodePage::CodePage(ModelEditor &editor)
    : DesignerPage(editor), tree_(new ModelTree(editor)), words_(new ChoiceTree("words")), code_(new CodeEdit)
{
    tree_->setObjectName("codeObjects");
    tree_->setSelectionMode(QAbstractItemView::SingleSelection);
    code_->setObjectName("code");
    words_->OnChoose = [this](const QStringList &word) {
        if (code_->isEnabled())
            insertWord(*code_, word.first());
    };
    QBoxLayout &page = plainColumn(*this);
    page.setContentsMargins(QMargins() + Form::spacing(*this));
    page.addWidget(
        makeSplitter("codeSplitter", Qt::Horizontal, {{tree_, 32}, {createCentre(), 70}, {words_, 38}}, 1));
    setFocusProxy(code_);
    connect(code_, &QPlainTextEdit::textChanged, this, guardedSlot([this] { takeCode(); }));
    connect(handlers_, &QTabBar::currentChanged, this, guardedSlot([this] { showCode(); }));
}

QWidget *CodePage::createCentre()
{
    auto *centre = new QWidget;
    QBoxLayout &column = plainColumn(*centre);
    QBoxLayout &row = addToolRow(column);
    row.setContentsMargins({});
    handlers_ = new QTabBar;
    handlers_->setObjectName("handlers");
    handlers_->setDrawBase(false);
    row.addWidget(handlers_, 0, Qt::AlignBottom);
    row.addStretch();
    TEAction *check = InitAction(*new TEActionList(this), {"actCheckSyntax", tr("Tout vérifier"),
                                                           Picture::Validate, [this] { checkAll(); }});
    check->setShortcut(Qt::Key_F7);
    addToolButtons(row, {check}, true);
    column.addWidget(code_, 1);
    column.addWidget(fault_ = makeFaultLabel("codeFault"));
    return centre;
}

void CodePage::showHandler(const QString &handler, int line)
{
    for (int tab = 0; tab < handlers_->count(); ++tab)
        if (handlers_->tabData(tab) == handler)
            handlers_->setCurrentIndex(tab);
    code_->goToLine(line);
    code_->setFocus();
}

void CodePage::refresh()
{
    tree_->refresh();
    words_->setChoices(wordsOf(editor.report()));
    offerHandlers();
    showCode();
}

void CodePage::offerHandlers()
{
    const QSignalBlocker quietly(handlers_);
    const ReportObject &object = editor.current();
    const QString former = shownObject_ == pathOf(object) ? handler() : QString();
    shownObject_ = pathOf(object);
    while (handlers_->count() > 0)
        handlers_->removeTab(0);
    std::optional<int> wanted;
    for (const DesignProperty &property : designProperties(*object.metaObject())) {
        if (property.kind != DesignProperty::Handler)
            continue;
        const bool isWritten = !valueAs<QString>(property.stored.read(&object)).isEmpty();
        const int tab = handlers_->addTab(property.caption + (isWritten ? " •" : ""));
        handlers_->setTabData(tab, property.path);
        handlers_->setTabToolTip(tab, property.path);
        if (property.path == former || (former.isEmpty() && isWritten && !wanted))
            wanted = tab;
    }
    handlers_->setCurrentIndex(wanted.value_or(0));
}

QString CodePage::handler() const
{
    return valueAs<QString>(handlers_->tabData(handlers_->currentIndex()));
}

void CodePage::showCode()
{
    const QScopedValueRollback showing(showing_, true);
    const bool exists = !handler().isEmpty();
    const QString source = exists ? valueAs<QString>(readProperty(editor.current(), handler())) : QString();
    code_->setEnabled(exists);
    code_->setPlaceholderText(exists ? tr("JavaScript. « this » est l'objet sélectionné ; un double clic à "
                                          "droite insère un champ ou une fonction.")
                                     : tr("Cet objet n'a pas de code."));
    code_->showCode(source);
    const std::optional<SyntaxFault> fault = findSyntaxFault(source);
    code_->markLine(fault ? fault->line : 0);
    fault_->setText(fault ? Format(tr("Ligne %d : erreur de syntaxe (%s)"), fault->line, fault->message)
                          : QString());
}

void CodePage::takeCode()
{
    if (showing_ || handler().isEmpty())
        return;
    // Each line is a step of its own.
    const auto write = [this] { editor.current().setProperty(handler().toUtf8(), code_->toPlainText()); };
    editor.edit(tr("Modifier le code"), write,
                handler() + QString::number(code_->textCursor().blockNumber()));
}

void CodePage::checkAll()
{
    for (ReportObject *object :
         QList<ReportObject *>{&editor.report()} + editor.report().findChildren<ReportObject *>()) {
        for (const QMetaProperty &checked : handlersOf(*object)) {
            if (const auto fault = findSyntaxFault(valueAs<QString>(checked.read(object)))) {
                editor.select({object});
                return showHandler(checked.name(), fault->line);
            }
        }
    }
    showInformation(tr("Le code du modèle n'a pas d'erreur de syntaxe."));
}
