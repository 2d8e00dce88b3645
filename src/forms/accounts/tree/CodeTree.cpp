/*
 * Shows a flat list of nodes as a tree and reports the chosen one by its key. m_nodes and m_items
 * run in parallel, so an index found in one serves for the other. Both a click and choose or
 * findNext end in currentItemChanged, which calls onChosen.
 */
#include "forms/accounts/tree/CodeTree.h"

#include "pickers/TypedText.h"
#include "session/Prompts.h"
#include "toolkit/look/Theme.h"

CodeTree::CodeTree(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
        // An exception must not leave a slot and pass through Qt's event loop.
        try {
            if (item && onChosen) onChosen(currentKey());
        } catch (const std::exception& error) {
            showError(error);
        }
    });
}

void CodeTree::setNodes(const CodeNodes& nodes) {
    // clear() would otherwise report changes of the current item while nodes and items don't
    // match.
    const QSignalBlocker quiet(this);
    clear();
    m_items.clear();
    m_nodes = nodes;
    QList<QTreeWidgetItem*> path, tops;
    for (const CodeNode& node : m_nodes) {
        // path holds the ancestors of the node: after depths 0, 1, 2 a node of depth 1 cuts it
        // back to the top item. Depth may grow by one at most from node to node, or the item gets
        // no parent and isn't shown.
        path.resize(node.depth);
        auto* item = new QTreeWidgetItem(path.value(node.depth - 1), {node.text});
        item->setSizeHint(0, {0, Measure::row});
        if (node.depth == 0) tops << item;
        path << item;
        m_items << item;
    }
    addTopLevelItems(tops);
}

int CodeTree::currentNode() const {
    return int(m_items.indexOf(currentItem()));
}

QString CodeTree::currentKey() const {
    const int index = currentNode();
    return index < 0 ? QString() : m_nodes[size_t(index)].key;
}

bool CodeTree::choose(const QString& key) {
    const auto found = std::ranges::find(m_nodes, key, &CodeNode::key);
    if (found != m_nodes.end()) setCurrentItem(m_items[found - m_nodes.begin()]);
    return found != m_nodes.end();
}

bool CodeTree::findNext(const QString& text) {
    // Starts behind the current node, or at 0 if none is chosen, and wraps round, so the current
    // node is tried last.
    const size_t start = size_t(currentNode() + 1);
    for (size_t step = 0; step < m_nodes.size(); ++step) {
        const size_t index = (start + step) % m_nodes.size();
        if (!containsTyped(m_nodes[index].text, text)) continue;
        setCurrentItem(m_items[qsizetype(index)]);
        return true;
    }
    return false;
}
