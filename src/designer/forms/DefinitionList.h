// The stored definitions by their kind of window, with a search box above them.
#pragma once

#include <QWidget>

class QLineEdit;
class QTreeWidget;
class QTreeWidgetItem;

class DefinitionList : public QWidget {
public:
    enum class Use { ChooseForm, ChoosePrinted, TickAny };  // printed: the layouts, and the forms that have a grid
    explicit DefinitionList(Use use);

    void reload();                             // search and ticks stay
    QString currentName() const;               // "" on the line of a kind
    void setCurrentName(const QString& name);  // ends the search
    QStringList ticked() const;
    void setTicked(const QStringList& names);
    void toggleCurrent();
    void focusSearch();
    bool hasKeyboard() const;

    std::function<void()> clicked;

private:
    void showEvent(QShowEvent*) override { showCurrent(); }
    void showCurrent();
    QList<QTreeWidgetItem*> definitionRows() const;

    Use m_use;
    QTreeWidget* m_list;
    QLineEdit* m_search;
};
