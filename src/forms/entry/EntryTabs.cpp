// A definition whose rows name other definitions: each is a tab, and the chosen one is opened anew in the same window.
#include "actions/engines/messages/SharedPhrases.h"
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "forms/entry/EntryWindow.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QTabBar>

namespace {

// Language 2 reads RowCaption2; where that is empty the tab shows the plain RowCaption.
QString captionOfTab(const TDualList& row) {
    const QString translated = row.ByName(QStringLiteral("RowCaption%1").arg(session().CurrentLanguageId)).trimmed();
    return translated.isEmpty() ? row.ByName(u"RowCaption").trimmed() : translated;
}

// A row's FieldName is "definition,SType,AType,VType"; plans and posting rules read "caption^s^a^v".
QString keywordOf(const QString& caption, const QStringList& items) {
    // "Sales" with the items 12, 1, 2 and 3 gives "Sales^1^2^3": the definition itself is left
    // out. With fewer than four items there is no keyword.
    return items.size() < 4 ? QString() : (QStringList{caption} + items.mid(1, 3)).join(u'^');
}

}  // namespace

// Builds the tabs from the rows of class "Row" and opens the first that can be opened. The user
// needs the right to the definition with the tabs as well as to the one behind a tab.
bool EntryWindow::openTabs(int objectId) {
    const std::shared_ptr<const Definition> stored = definition(objectId);
    if (!stored) return false;
    if (!mayOpenWindow(objectId)) return false;
    m_tabsName = stored->object.ByName(u"Name");
    m_tabs = new QTabBar(this);
    m_tabs->setExpanding(false);
    m_tabs->setFocusPolicy(Qt::NoFocus);  // Ctrl+Tab changes the tabs
    for (const TDualList& row : stored->rows)
        if (sameName(row.ByName(u"ClassName").trimmed(), u"Row"))
            m_tabs->setTabData(m_tabs->addTab(captionOfTab(row)), SplitText(row.ByName(u"FieldName"), u","));
    column().insertWidget(column().indexOf(&toolStrip()) + 1, m_tabs);

    if (m_tabs->count() == 0) showError(phrases::formNotDefined);
    // openTab sets m_tab once it has a definition that the user may open, and that ends the loop.
    // Tabs that are refused before are passed over.
    for (int tab = 0; tab < m_tabs->count() && m_tab < 0; ++tab) openTab(tab);
    if (m_tab < 0) return false;
    m_tabs->setCurrentIndex(m_tab);
    // Connected after the first tab has been chosen, or setting the index above would already call
    // changeTab.
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int tab) { changeTab(tab); });
    return true;
}

// False: the window holds what it held.
bool EntryWindow::openTab(int tab) {
    // Both refusals come before the first change to the window, which is what lets a failed change
    // leave the old tab usable.
    const QStringList items = m_tabs->tabData(tab).toStringList();
    const std::shared_ptr<const Definition> stored = definition(items.value(0));
    if (!stored) return showError(phrases::formNotDefined), false;
    if (!mayOpenWindow(stored->ObjectId)) return false;

    GridTable& rows = grid().table();
    // The gate is shut before the focus moves, so that leaving a cell of the old tab starts no
    // script on rows that are about to go.
    FormInfo.ActionActive = rows.FirstShow = false;
    setFocus();
    m_tab = tab;
    state = {};
    FormInfo.forget();
    lastSearch = {};
    postingState().PostingDate.clear();
    // One row is left, that of the titles.
    rows.setRowCount(1);
    grid().setEnabled(true);
    showPicture({});
    // Must be set before the definition is opened: built() takes it over where the definition has
    // no keyword of its own.
    m_keyword = keywordOf(m_tabs->tabText(tab), items);
    openDefinition(stored->ObjectId, {}, {});
    return true;
}

void EntryWindow::changeTab(int tab) {
    if (tab == m_tab) return;
    try {
        // No change while a command is running, since openTab replaces the state that the command
        // works on. The question about unsaved rows comes before anything is dropped.
        if (m_commands == 0 && mayDropRows() && openTab(tab) && isVisible()) {
            composeTitle();
            // shown() sets FormInfo.Name from m_tabName, so the new tab's name has to be there
            // first.
            m_tabName = FormInfo.Name;
            grid().table().FirstShow = true;
            shown();
        }
    } catch (const std::exception& error) {
        // openTab had shut the gate; left so, the window would run no more scripts after an error.
        FormInfo.ActionActive = grid().table().FirstShow = true;
        showError(error);
    }
    // After a refusal the bar goes back to the tab that is open. The signal this sends ends at the
    // first line, because the index is m_tab again.
    m_tabs->setCurrentIndex(m_tab);
}
