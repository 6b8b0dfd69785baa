#pragma once

#include "widgets/bars/Bars.h"

#include <QDialog>

class QCheckBox;
class QComboBox;
class QListWidget;

/// Lets the user add, hide, move and group the items of each bar and menu. Changes show at once.
class BarsDialog : public QDialog {
public:
    BarsDialog(BarManager &manager, QWidget *parent);

private:
    void listPlaces();
    void listLinks(const QString &path, BarLinks &links);
    void showCommands();
    void showLinks(int current);
    void updateButtons();

    BarLinks &place() const;
    BarItem *chosenCommand() const;
    /// `change` gets the links of the chosen place and the current row, and gives the new current row.
    void edit(const std::function<int(QList<BarLink> &links, int row)> &change);
    void addCommand();
    void removeLink();
    void moveLink(int step);

    BarManager &manager_;
    QList<BarLinks *> places_;
    QList<BarItem *> commands_;
    QComboBox *categoryBox_;
    QComboBox *placeBox_;
    QListWidget *commandList_;
    QListWidget *linkList_;
    QPushButton *add_;
    QPushButton *remove_;
    QPushButton *up_;
    QPushButton *down_;
    QCheckBox *beginsGroup_;
};
