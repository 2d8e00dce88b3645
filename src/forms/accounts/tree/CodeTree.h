// The tree of the windows of this folder. A node carries its key as a text: leading zeros count.
#pragma once

#include "forms/accounts/codes/CodeNodes.h"

#include <QTreeWidget>

class CodeTree : public QTreeWidget, public TreeFace {
public:
    explicit CodeTree(QWidget* parent);

    void setNodes(const CodeNodes& nodes);  // in tree order; none is chosen afterwards
    std::function<void(const QString& key)> onChosen;

    const CodeNodes& nodes() const override { return m_nodes; }
    QString currentKey() const override;
    bool choose(const QString& key) override;
    bool findNext(const QString& text) override;
    void setAllOpen(bool open) override { open ? expandAll() : collapseAll(); }

private:
    int currentNode() const;

    CodeNodes m_nodes;
    QList<QTreeWidgetItem*> m_items;  // an item for each node
};
