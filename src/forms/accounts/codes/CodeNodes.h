// Rows that name their parent, as the nodes of a tree.
#pragma once

#include <QStringList>

#include <vector>

struct CodeNode {
    QString key, parent, text;
    int depth = 0;
};
using CodeNodes = std::vector<CodeNode>;

// From the top down, each node before its children, sisters in their order. What doesn't descend from `top` is left
// out, and so is a second visit to a key: rows may form a circle.
CodeNodes inTreeOrder(const CodeNodes& rows, const QString& top);

class TreeFace {
public:
    virtual ~TreeFace() = default;
    virtual const CodeNodes& nodes() const = 0;
    virtual QString currentKey() const = 0;  // empty while no node is chosen
    virtual bool choose(const QString& key) = 0;
    virtual bool findNext(const QString& text) = 0;  // behind the chosen node, then from the top
    virtual void setAllOpen(bool open) = 0;
};
