/*
 * Shows a tree beside the record of its chosen node. buildLayout finds the names of the key fields
 * in m_state, load fills the tree by them, and each choice in the tree reaches showNode through
 * onChosen. readNodes, showNode and loadTree are virtual, so a derived window can bring other
 * nodes and another record and keep the rest. Before a command started by key runs, or the focus
 * goes back to the tree, the open editor must be finished.
 */
#include "forms/accounts/tree/TreeWindow.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "formbuilder/editors/PanelWalk.h"
#include "forms/accounts/tree/CodeTree.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QSplitter>

namespace {

constexpr int treeWidth = 240, recordWidth = 600, titleWidth = 180;
constexpr Phrase usualHeading{u"تنظیمات", u"Settings", u"الإعدادات"};
const QString rootKey = QStringLiteral("0");

}  // namespace

TreeWindow::TreeWindow(const TreeProfile& profile)
    : FormFrame(profile), m_tree(new CodeTree(this)), m_record(new TZyRStringGrid(this)), m_traits(profile) {
    grid().hide();
    // The record's table takes the place of the frame's own grid, which is hidden above.
    FormInfo.Grid = &m_record->table();
    auto* sides = new QSplitter(this);
    sides->addWidget(m_tree);
    sides->addWidget(m_record);
    sides->setStretchFactor(1, 1);
    sides->setSizes({treeWidth, recordWidth});
    middle().addWidget(sides, 1);
    m_record->setTitleWidth(titleWidth);
    m_record->table().AdvOptions |= EnterNext;
    m_tree->onChosen = [this](const QString& key) { showNode(key); };
}

// Tree and record are child widgets, destroyed only after this class's part of the object is gone.
// A change of the current item at that time must not call showNode any more.
TreeWindow::~TreeWindow() {
    m_record->table().FirstShow = false;
    m_tree->onChosen = {};
}

QString TreeWindow::showForm(int objectId, const QString& option1, const QString& option2) {
    FormFrame::showForm(objectId, option1, option2);
    // The exit event runs after the frame's showForm has returned, and may still change Answer,
    // which is handed over as its result.
    const TEvents& event = FormInfo.OnExitForm;
    ActionForm(event.EventName, event.Param1, event.Param2, event.Param3, Answer);
    return Answer;
}

// What a key or button starts sees the text that is being typed.
void TreeWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                            QString& result) {
    // Scripts and events of a column leave the open editor alone. For other callers the edit is
    // finished first, and if that is refused the action doesn't run.
    const bool startsFromKey = !runningScript && m_record->isEditing() && !m_inColumnEvent;
    if (startsFromKey && !m_record->finishEdit()) return;
    FormFrame::ActionForm(name, p1, p2, p3, result);
}

QString TreeWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    // Puts the former value back even after an exception, and keeps it true while events are
    // nested.
    const QScopedValueRollback running(m_inColumnEvent, true);
    return FormFrame::runColumnEvent(column, col, row);
}

void TreeWindow::refreshEditors() {
    for (QWidget* panel : {panels().masterTop, panels().masterBottom}) UpdatePanelEditors(panel);
    // The panels around the grid show fields of the record, so they are filled from its table.
    for (QWidget* panel : {panels().gridTop, panels().gridBottom}) LoadPanelFromGrid(panel, m_record->table());
}

FormLayout TreeWindow::buildLayout() {
    FormPanels places = panels();
    // A copy of the panels, with the record in the place of the grid, so that the form's columns
    // become its lines.
    places.grid = m_record;
    const FormLayout layout = BuildFormLayout(FormInfo, places, columnHandler());
    GridTable& record = m_record->table();
    // If the form has a column "Code", its FieldName is taken; otherwise the name becomes
    // "DicCode".
    const auto fieldOf = [&](QStringView name) {
        const TZyColumn* column = record.ColumnByName(name);
        return column ? column->FieldName : QStringLiteral("Dic") + name.toString();
    };
    // Must be set before load(), since readNodes builds its SQL from these names.
    m_state = {fieldOf(u"Caption"), fieldOf(u"Code"), fieldOf(u"Parent")};
    if (record.columnCount() > 0) {
        record.column(0).Title = Phrase{u"عنوان", u"Field", u"الحقل"};
        record.column(0).setValue(Phrase{u"مقدار", u"Value", u"القيمة"});
    }
    return layout;
}

bool TreeWindow::load() {
    if (m_traits.takesOptions) setTitle(Option2.trimmed().isEmpty() ? usualHeading.text() : Option2.trimmed());
    if (m_traits.hasBackground) addBackground();
    colourRows(m_record->table(), chosenStyleColors());
    // Comes after buildLayout has named the fields. It also chooses a node, which fills the
    // record.
    loadTree();
    return true;
}

void TreeWindow::shown() {
    // The usual Enter key is offered only where the form has no event of its own for it. takeKey
    // makes the same distinction.
    if (!keyEvent(FormInfo, QStringLiteral("Enter")))
        keyStrip().addKey(QStringLiteral("Enter"), Phrase{u"مقدارها", u"Values", u"القيم"},
                          [this] { m_record->setFocus(); });
    keyStrip().addKey(QStringLiteral("Ctrl+Up"), Phrase{u"گروه‌ها", u"Groups", u"المجموعات"}, [this] {
        if (m_record->finishEdit()) m_tree->setFocus();
    });
    m_record->table().FirstShow = true;
    m_tree->setFocus();
}

// Enter goes from the tree to the record, and Ctrl+Up back.
bool TreeWindow::takeKey(const QKeyEvent& event) {
    const bool inTree = focusWidget() == m_tree;
    if (inTree && isEnter(event)) {
        const std::optional<MenuEvent> own = keyEvent(FormInfo, QStringLiteral("Enter"));
        own ? runEvent({own->name, own->param1, own->param2, own->param3}) : m_record->setFocus();
        return true;
    }
    // False leaves the key to others. In the record, only Ctrl+Up is taken here.
    if (inTree || event.key() != Qt::Key_Up || heldKeys(event) != Qt::ControlModifier) return false;
    // If the edit can't be finished the focus stays, but the key still counts as taken.
    if (m_record->finishEdit()) m_tree->setFocus();
    return true;
}

TreeFace& TreeWindow::tree() {
    return *m_tree;
}

CodeNodes TreeWindow::readNodes() const {
    const QString filter = m_traits.takesOptions ? Option1.trimmed() : QString();
    // Without a filter all rows are read. A text with "=" is used as the condition itself.
    // Otherwise it is a code: "12" reads the row 12 and those directly below it, but none deeper.
    const QString where = filter.isEmpty()        ? QStringLiteral("1=1")
                          : filter.contains(u'=') ? filter
                                                  : sql("%i=%n Or %i=%n", m_state.Parent, filter, m_state.Code, filter);
    TZyQuery rows = sourceQuery(FormInfo);
    rows.ExecSQL(sql("Select %i,%i,%i From %c Where %c Order By %i", m_state.Code, m_state.Parent, m_state.Caption,
                     FormInfo.TableName, where, m_state.Code));
    CodeNodes nodes;
    for (; !rows.atEnd(); rows.next())
        nodes.push_back({rows.text(0).trimmed(), rows.text(1).trimmed(), rows.text(2).trimmed()});
    return nodes;
}

void TreeWindow::loadTree() {
    // Read before setNodes, after which no node is chosen.
    const QString chosen = m_tree->currentKey();
    // The root is no row of the table. It is put in front here, and stays the only node if the
    // form has no table.
    CodeNodes nodes{{rootKey, {}, m_traits.root}};
    if (!FormInfo.TableName.trimmed().isEmpty()) {
        for (CodeNode& node : inTreeOrder(readNodes(), QLatin1String(m_traits.top))) {
            // The root takes depth 0, so what inTreeOrder returns moves one level down.
            ++node.depth;
            nodes.push_back(node);
        }
    }
    m_tree->setNodes(nodes);
    m_tree->topLevelItem(0)->setExpanded(true);
    m_state.isNew = false;
    // setNodes chose nothing and was silent, so choosing here is what fills the record. If the
    // former node is gone, the root is chosen; if none was chosen before, as at the first loading,
    // the node behind the root.
    if (m_tree->choose(chosen))
        m_tree->currentItem()->setExpanded(true);  // a new record lies below the current one
    else if (nodes.size() > 1)
        m_tree->choose(nodes[chosen.isEmpty() ? 1 : 0].key);
}

void TreeWindow::showNode(const QString& key) {
    TZyQuery row = sourceQuery(FormInfo);
    row.ExecSQL(sql("Select * From %c Where %i=%s", FormInfo.TableName, m_state.Code, key));
    m_record->table().FillGrid(row, false);
    // The grid now holds a stored record, so the next save must update and not insert.
    m_state.isNew = false;
    // Comes after FillGrid, as the panels take their text from the record's table.
    refreshEditors();
}
