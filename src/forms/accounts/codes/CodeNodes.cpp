/*
 * Groups the rows by parent in a hash, then descends from `top`: addChildren appends a node,
 * numbers its depth from 0 and goes through its children before it turns to the next sister.
 */
#include "forms/accounts/codes/CodeNodes.h"

#include <QHash>

namespace {

void addChildren(QHash<QString, CodeNodes>& byParent, const QString& parent, int depth, CodeNodes& ordered) {
    for (CodeNode& node : byParent.take(parent)) {  // taken out, so that a circle of codes ends
        node.depth = depth;
        ordered.push_back(node);
        addChildren(byParent, node.key, depth + 1, ordered);
    }
}

}  // namespace

CodeNodes inTreeOrder(const CodeNodes& rows, const QString& top) {
    QHash<QString, CodeNodes> byParent;
    for (const CodeNode& row : rows) byParent[row.parent].push_back(row);
    CodeNodes ordered;
    addChildren(byParent, top, 0, ordered);
    return ordered;
}
