#include "forms/frame/ColumnTabs.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "toolkit/values/Texts.h"

#include <QTabBar>

namespace {

void showColumns(GridTable& rows, const QString& fieldNames) {
    if (fieldNames.isEmpty()) return;
    const QStringList names = fieldNames.split(u',');
    for (int index = 2; index < rows.columnCount(); ++index)
        rows.column(index).setVisible(names.contains(rows.column(index).FieldName.trimmed(), Qt::CaseInsensitive));
}

}  // namespace

QWidget* makeColumnTabs(const TFormInfo& form, QWidget* parent) {
    QTabBar* tabs = nullptr;
    for (const TDualList& row : definition(form.ObjectId)->rows) {
        const QString caption = row.ByName(u"RowCaption");
        if (!sameName(row.ByName(u"ClassName").trimmed(), u"Group") || !caption.contains(u"**")) continue;
        if (!tabs) tabs = new QTabBar(parent);
        tabs->setTabData(tabs->addTab(caption.section(QStringLiteral("**"), 1)), row.ByName(u"DefaultRow").trimmed());
    }
    if (!tabs) return nullptr;
    tabs->setExpanding(false);
    const auto apply = [tabs, rows = form.Grid](int tab) { showColumns(*rows, tabs->tabData(tab).toString()); };
    QObject::connect(tabs, &QTabBar::currentChanged, tabs, apply);
    apply(0);
    return tabs;
}
