#include "widgets/bars/BarsDialog.h"

#include "widgets/HelpContext.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

namespace {

constexpr int CustomizingHelp = 53;

QString captionOf(const BarItem &item)
{
    return item.action() ? item.action()->iconText() : QString();
}

QListWidgetItem *addRow(QListWidget &list, const BarItem &item)
{
    QIcon icon = item.action() ? item.action()->icon() : QIcon();
    if (icon.isNull()) {
        QPixmap blank(16, 16);
        blank.fill(Qt::transparent);
        icon = blank;
    }
    return new QListWidgetItem(icon, captionOf(item), &list);
}

QLabel *labelFor(QWidget *control, const QString &caption)
{
    auto *label = new QLabel(caption);
    label->setBuddy(control);
    return label;
}

} // namespace

BarsDialog::BarsDialog(BarManager &manager, QWidget *parent)
    : QDialog(parent), manager_(manager), categoryBox_(new QComboBox), placeBox_(new QComboBox),
      commandList_(new QListWidget), linkList_(new QListWidget), add_(new QPushButton(tr("&Ajouter >"))),
      remove_(new QPushButton(tr("< &Retirer"))), up_(new QPushButton(tr("&Monter"))),
      down_(new QPushButton(tr("&Descendre"))), beginsGroup_(new QCheckBox(tr("Commence un &groupe")))
{
    setWindowTitle(tr("Personnaliser les barres et les menus"));
    setHelpContext(*this, CustomizingHelp);
    commandList_->setObjectName("Commands");
    linkList_->setObjectName("Links");
    auto *buttons = new QVBoxLayout;
    buttons->addStretch();
    for (QPushButton *button : {add_, remove_, up_, down_}) {
        button->setAutoDefault(false);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    auto *close = new QDialogButtonBox(QDialogButtonBox::Close);

    auto *grid = new QGridLayout(this);
    grid->addWidget(labelFor(categoryBox_, tr("C&ommandes :")), 0, 0);
    grid->addWidget(categoryBox_, 1, 0);
    grid->addWidget(commandList_, 2, 0);
    grid->addLayout(buttons, 2, 1);
    grid->addWidget(labelFor(placeBox_, tr("Barre ou m&enu :")), 0, 2);
    grid->addWidget(placeBox_, 1, 2);
    grid->addWidget(linkList_, 2, 2);
    grid->addWidget(beginsGroup_, 3, 2);
    grid->addWidget(close, 4, 0, 1, 3);
    grid->setRowMinimumHeight(2, 16 * fontMetrics().height());

    for (int category = 0; category < manager.categories().size(); ++category) {
        if (manager.categories()[category].offered)
            categoryBox_->addItem(manager.categories()[category].caption, category);
    }
    listPlaces();
    showCommands();
    showLinks(0);

    connect(categoryBox_, &QComboBox::currentIndexChanged, this, &BarsDialog::showCommands);
    connect(placeBox_, &QComboBox::currentIndexChanged, this, [this] { showLinks(0); });
    for (QListWidget *list : {commandList_, linkList_})
        list->setIconSize({16, 16});
    connect(commandList_, &QListWidget::currentRowChanged, this, &BarsDialog::updateButtons);
    connect(commandList_, &QListWidget::itemDoubleClicked, add_, &QPushButton::click);
    connect(linkList_, &QListWidget::currentRowChanged, this, &BarsDialog::updateButtons);
    connect(linkList_, &QListWidget::itemChanged, this, [this](QListWidgetItem *row) {
        QList<BarLink> links = place().links();
        links[linkList_->row(row)].visible = row->checkState() == Qt::Checked;
        place().setLinks(links);
    });
    connect(beginsGroup_, &QCheckBox::clicked, this, [this](bool checked) {
        edit([&](QList<BarLink> &links, int row) {
            links[row].beginsGroup = checked;
            return row;
        });
    });
    connect(add_, &QPushButton::clicked, this, &BarsDialog::addCommand);
    connect(remove_, &QPushButton::clicked, this, &BarsDialog::removeLink);
    connect(up_, &QPushButton::clicked, this, [this] { moveLink(-1); });
    connect(down_, &QPushButton::clicked, this, [this] { moveLink(1); });
    connect(close, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

void BarsDialog::listPlaces()
{
    QList<Bar *> bars = manager_.bars();
    std::ranges::stable_sort(bars, {}, &Bar::isMainMenu);
    for (Bar *bar : std::as_const(bars))
        listLinks(bar->caption(), *bar);
}

void BarsDialog::listLinks(const QString &path, BarLinks &links)
{
    if (places_.contains(&links))
        return;
    places_ << &links;
    placeBox_->addItem(path);
    for (const BarLink &link : links.links()) {
        if (auto *subMenu = dynamic_cast<BarSubMenu *>(link.item); subMenu && subMenu->isVisible())
            listLinks(path + " › " + captionOf(*subMenu), *subMenu);
    }
}

void BarsDialog::showCommands()
{
    commandList_->clear();
    commands_ = manager_.items();
    commands_.removeIf([this](BarItem *item) {
        return item->category() != categoryBox_->currentData() || !item->isVisible() ||
               dynamic_cast<BarSubMenu *>(item);
    });
    for (const BarItem *item : std::as_const(commands_))
        addRow(*commandList_, *item);
    commandList_->setCurrentRow(0);
}

void BarsDialog::showLinks(int current)
{
    if (!places_.isEmpty()) {
        const QSignalBlocker filling(linkList_);
        linkList_->clear();
        for (const BarLink &link : place().links()) {
            QListWidgetItem *row = addRow(*linkList_, *link.item);
            row->setCheckState(link.visible ? Qt::Checked : Qt::Unchecked);
            row->setHidden(!link.item->isVisible());
        }
        linkList_->setCurrentRow(std::min(current, linkList_->count() - 1));
    }
    updateButtons();
}

void BarsDialog::updateButtons()
{
    const int row = linkList_->currentRow();
    add_->setEnabled(chosenCommand() && !places_.isEmpty());
    remove_->setEnabled(row >= 0);
    up_->setEnabled(row > 0);
    down_->setEnabled(row >= 0 && row < linkList_->count() - 1);
    beginsGroup_->setEnabled(row >= 0);
    beginsGroup_->setChecked(row >= 0 && place().links()[row].beginsGroup);
}

BarLinks &BarsDialog::place() const
{
    return *places_[placeBox_->currentIndex()];
}

BarItem *BarsDialog::chosenCommand() const
{
    return commands_.value(commandList_->currentRow());
}

void BarsDialog::edit(const std::function<int(QList<BarLink> &, int)> &change)
{
    QList<BarLink> links = place().links();
    const int current = change(links, linkList_->currentRow());
    place().setLinks(links);
    showLinks(current);
}

void BarsDialog::addCommand()
{
    edit([this](QList<BarLink> &links, int row) {
        if (const int present = place().indexOf(*chosenCommand()); present >= 0) {
            links[present].visible = true;
            return present;
        }
        links.insert(row + 1, {.item = chosenCommand(), .addedByUser = true});
        return row + 1;
    });
}

void BarsDialog::removeLink()
{
    edit([](QList<BarLink> &links, int row) {
        if (links[row].addedByUser)
            links.removeAt(row);
        else
            links[row].visible = false;
        return row;
    });
}

void BarsDialog::moveLink(int step)
{
    edit([&](QList<BarLink> &links, int row) {
        int target = row + step;
        while (target > 0 && target < links.size() - 1 && !links[target].item->isVisible())
            target += step;
        links.move(row, target);
        return target;
    });
}
