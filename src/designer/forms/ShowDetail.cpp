/*
 * Fills a modal dialog with a heading, the version, the menu entries that have a shortcut and a
 * disabled PropertySheet. The design goes into m_shown before the sheet is made, because the sheet
 * refers to that draft and to the object in it for as long as the dialog runs.
 */
#include "designer/forms/ShowDetail.h"

#include "catalog/Definition.h"
#include "designer/forms/pages/Pages.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTreeWidget>

namespace {

constexpr Phrase detailsTitle{u"مشخصات فرم", u"Details of the form", u"بيانات النموذج"},
    version{u"شماره %1، نسخه طراحی %2 %3", u"Number %1, design version %2 %3", u"الرقم %1، إصدار التصميم %2 %3"};

}  // namespace

void TFrmShowDetail::ShowForm(int FObjectId) {
    const auto stored = definition(FObjectId);
    // An unknown number opens no dialog at all.
    if (!stored) return;
    m_shown.design = loadDesign(stored->object.ByName(u"Name")).value();
    TDualList& object = m_shown.design.object;
    // A missing version counts as 1 and is shown as "1.00".
    const double number = object.ByName(u"DesignVersion").isEmpty() ? 1 : object.ByName(u"DesignVersion").toDouble();
    setHeading(detailsTitle.text() + ": " + shownCaption(object, "Caption", EnglishCaption, ArabicCaption));
    body().addWidget(
        fieldLabel(version.text().arg(FObjectId).arg(number, 0, 'f', 2).arg(object.ByName(u"DesignDate"))));

    auto* panes = new QHBoxLayout;
    body().addLayout(panes, 1);
    QTreeWidget* keys = recordList({Said::key, Said::caption});
    for (const TDualList& entry : m_shown.design.menus) {
        const QString key = entry.ByName(u"ShortCut").trimmed();
        if (!key.isEmpty())
            new QTreeWidgetItem(keys, {key, shownCaption(entry, "MenuCaption", EnglishCaption, ArabicCaption)});
    }
    panes->addWidget(keys, 2);
    // For a protected form the properties are left out; its keys are listed all the same.
    if (!isTrue(object.ByName(u"Protected"))) {
        auto* sheet = new PropertySheet(m_shown, formProperties(), PropertySheet::Use::Read);
        sheet->showRecord(&object);
        panes->addWidget(sheet, 3);
    }
    addClose();
    fitToScreen(*this, {820, 600});
    run(keys);
}
