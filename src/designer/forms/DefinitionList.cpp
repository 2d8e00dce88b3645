/*
 * Shows the forms and printed reports of the Objects table as a tree, with a heading for each kind
 * and a search box above. The use given at construction decides which definitions are listed and
 * whether they can be ticked. Ticks exist only as check states of the rows, so reload() carries
 * them over by name when it builds the rows anew.
 */
#include "designer/forms/DefinitionList.h"

#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "designer/forms/pages/Pages.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QTreeWidget>

namespace {

// The first is a column of the tree, the second a value of the table's Model, which the query in
// reload() repeats as a bare 2.
constexpr int nameColumn = 1, reportModel = 2;
constexpr Phrase reports{u"گزارش چاپی", u"Printed report", u"تقرير مطبوع"},
    searchHint{u"جستجوی فرم", u"Search the forms", u"ابحث عن نموذج"};

}  // namespace

DefinitionList::DefinitionList(Use use)
    : m_use(use), m_list(recordList({Said::caption, Said::name})), m_search(searchBox(*m_list, searchHint)) {
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(m_search);
    all->addWidget(m_list);
    m_list->setColumnWidth(0, use == Use::TickAny ? 300 : use == Use::ChooseForm ? 150 : 130);
    m_list->setColumnWidth(nameColumn, 60);  // the last column also takes the width that is left
    if (use != Use::TickAny) m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Looked at on each click, so the handler may be set later or not at all.
    connect(m_list, &QTreeWidget::itemClicked, this, [this] {
        if (clicked) clicked();
    });
    reload();
}

void DefinitionList::reload() {
    // Must come before clear(), which deletes the rows together with their ticks.
    const QStringList before = ticked();
    m_list->clear();
    const Choices types = windowTypes();
    const CaptionTable captions(u"Objects");
    QHash<QString, QList<QStringList>> byKind;
    TZyQuery rows = mainQuery();
    // For printing, forms count too if they have an object row of the class "Row". "1=1" keeps the
    // Where clause valid when nothing is to be left out.
    const char* listed = m_use == Use::ChoosePrinted
                             ? "Model=2 Or ObjectID In (Select ObjectID From ObjectRows Where ClassName='Row')"
                             : "1=1";
    rows.ExecSQL(sql("Select ObjectID,Name,Caption,Model,Type From Objects Where %c Order By Name", listed));
    for (; !rows.atEnd(); rows.next()) {
        const bool isReport = rows.integer(u"Model") == reportModel;
        if (isReport && m_use == Use::ChooseForm) continue;
        byKind[isReport ? reports.text() : choiceCaption(types, rows.text(u"Type"))].append(
            {captions.shown(rows.integer(u"ObjectID"), rows.text(u"Caption")), rows.text(u"Name")});
    }
    QStringList kinds;
    if (m_use == Use::ChoosePrinted) kinds += reports;
    for (const PropertyChoice& type : types) kinds += type.caption;
    // Known types come in their own order, then whatever kinds are left, so a definition of an
    // unknown type is still shown. The keys are copied before the loop, and take() empties a kind,
    // so one that is named twice gets a single heading.
    for (const QString& kind : kinds + byKind.keys()) {
        if (!byKind.contains(kind)) continue;
        QTreeWidgetItem* top = addSection(*m_list, kind);
        for (const QStringList& cells : byKind.take(kind)) top->addChild(new QTreeWidgetItem(cells));
    }
    m_list->expandAll();
    // Needed even without earlier ticks, since a row shows its check box only once it has a check
    // state.
    if (m_use == Use::TickAny) setTicked(before);
    filterList(*m_list, m_search->text());
}

QList<QTreeWidgetItem*> DefinitionList::definitionRows() const {
    QList<QTreeWidgetItem*> rows;
    // A heading is added only for a kind that has definitions, so the rows without children are
    // the definitions. Those hidden by the search are included and keep their ticks.
    for (QTreeWidgetItemIterator row(m_list, QTreeWidgetItemIterator::NoChildren); *row; ++row) rows += *row;
    return rows;
}

QString DefinitionList::currentName() const {
    return m_list->currentItem() ? m_list->currentItem()->text(nameColumn) : QString();
}

void DefinitionList::setCurrentName(const QString& name) {
    m_search->clear();
    // The comparison ignores case. An unknown name gives a null item, which leaves no row current.
    m_list->setCurrentItem(m_list->findItems(name, Qt::MatchFixedString | Qt::MatchRecursive, nameColumn).value(0));
    showCurrent();
}

void DefinitionList::showCurrent() {
    m_list->doItemsLayout();  // rows that a search had hidden are back
    m_list->scrollToItem(m_list->currentItem());
}

QStringList DefinitionList::ticked() const {
    QStringList names;
    for (const QTreeWidgetItem* row : definitionRows()) {
        if (row->checkState(0) == Qt::Checked) names += row->text(nameColumn);
    }
    return names;
}

void DefinitionList::setTicked(const QStringList& names) {
    for (QTreeWidgetItem* row : definitionRows())
        row->setCheckState(0, names.contains(row->text(nameColumn), Qt::CaseInsensitive) ? Qt::Checked : Qt::Unchecked);
}

void DefinitionList::toggleCurrent() {
    QStringList names = ticked();
    if (!names.removeOne(currentName())) names += currentName();
    setTicked(names);
    // The next letter typed replaces the old search, so several names can be ticked in a row.
    m_search->selectAll();
}

void DefinitionList::focusSearch() {
    m_search->setFocus();
    m_search->selectAll();
}

bool DefinitionList::hasKeyboard() const {
    return m_search->hasFocus() || m_list->hasFocus();
}
