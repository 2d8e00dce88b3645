/*
 * Runs the window in which layouts and the printed columns of forms are designed, by filling in
 * the overrides of DesignerFrame. The pages and the list of fields work on one shared draft,
 * m_draft, and the buttons act on it or on what is stored. isWholeDefinition() tells the two kinds
 * of design apart, and fillPages() shows or hides tabs, fields and buttons by it. An opening by
 * form id first finds the layout that the form prints with, and keeps the id in m_callerId for the
 * fields and the preview. Both ways into the window ask designerRights() before it is made.
 */
#include "designer/reports/ReportWizard.h"

#include "actions/library/Library.h"
#include "admin/definitions/NameCheck.h"
#include "catalog/Definition.h"
#include "designer/reports/ColumnsPage.h"
#include "designer/reports/DraftPrints.h"
#include "designer/reports/FieldList.h"
#include "designer/reports/LayoutPage.h"
#include "designer/reports/ReportProperties.h"
#include "dialogs/FileChooser.h"
#include "forms/FormRegistry.h"
#include "reports/layout/ReportText.h"
#include "reports/windows/PageSetupWindow.h"
#include "session/Markers.h"
#include "session/Services.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPushButton>
#include <QTabBar>

namespace {

// The definition named here is also the one that showReportDesigner() looks up. The list width is
// used again for the list of fields, which stands in the same side column.
constexpr DesignerLook look{.icon = "printer",
                            .definition = "ReportWizard",
                            .title = {u"طراحی گزارش", u"Report designer", u"مصمم التقارير"},
                            .create = {u"گزارش جدید", u"New", u"تقرير جديد"},
                            .remove = {u"حذف گزارش", u"Delete", u"حذف التقرير"},
                            .list = DefinitionList::Use::ChoosePrinted,
                            .listWidth = 240};

constexpr Phrase toFile{u"نوشتن در فایل", u"Write a file", u"كتابة في ملف"},
    written{u"فایل ذخیره شد: \u2066%1\u2069", u"The file is written: %1", u"تم حفظ الملف: \u2066%1\u2069"};

// Lets the registry open the designer by name. Without rights no window is made, and the result is
// empty in either case. A page that is empty or no number becomes 0, which is none of the pages,
// as they count from 1.
struct DesignerWindow : FormWindow {
    QString showForm(int objectId, const QString& name, const QString& page) override {
        if (const auto rights = designerRights(objectId))
            TfrmReportWizard(*rights).ShowForm(name.trimmed(), page.toInt());
        return {};
    }
};

void writePage(TDualList& object, const ReportPage& page) {
    // One type for all measures lets a single loop write them: landscape becomes 1 or 0.
    // QString::number() keeps six significant digits, so 210.0 is written as "210" and 29.71234 as
    // "29.7123".
    const std::pair<const char*, double> measures[] = {{"Orientation", page.landscape},
                                                       {"PageWidth", page.width},
                                                       {"PageHeight", page.height},
                                                       {"LeftMargin", page.margins.left()},
                                                       {"TopMargin", page.margins.top()},
                                                       {"RightMargin", page.margins.right()},
                                                       {"BottomMargin", page.margins.bottom()}};
    for (const auto& [column, value] : measures) setValue(object, column, QString::number(value));
    setValue(object, "PaperSize", page.paperSize);
}

}  // namespace

void registerReportDesigner(FormRegistry& registry) {
    registry.add(QStringLiteral("FrmReportWizard"), [] { return new DesignerWindow; });
}

void showReportDesigner(int objectId) {
    const auto own = definition(QStringLiteral("ReportWizard"));
    if (!own) return void(ShowObject(QStringLiteral("ReportWizard")));  // tells the user that the window isn't defined
    // Two ids meet here: the rights are those for the designer's own definition, while objectId is
    // the form or report to be opened.
    if (const auto rights = designerRights(own->ObjectId)) TfrmReportWizard(*rights).ShowForm(objectId);
}

TfrmReportWizard::TfrmReportWizard(const TUserAccess& rights) : DesignerFrame(look, rights), m_fields(new FieldList) {
    m_fields->setFixedWidth(look.listWidth);
    m_side->addWidget(m_fields, 2);
    // The order of the addPage() calls must match the enum Page, since a page's tab is its number
    // less one. LayoutPage takes the list of fields by reference, which is why that is made in the
    // initialiser list.
    addPage({u"صفحه", u"Page", u"الصفحة"}, m_elements = new LayoutPage(m_draft, *m_fields, pageButtons()));
    addPage({u"گزارش", u"Report", u"التقرير"}, m_report = new PropertySheet(m_draft, reportProperties()));
    addPage({u"ستون‌های چاپ", u"Printed columns", u"أعمدة الطباعة"},
            m_columns = new ColumnsPage(m_draft, pageButtons()));
    // The tabs start out as those of a layout. fillPages() reads the former kind from their
    // visibility, so a different start would make it miss the first change.
    m_tabs->setTabVisible(PrintColumnsPage - 1, false);
    addDraftButtons([this] {
        addButton(Phrase{u"پیش‌نمایش", u"Preview", u"معاينة"}, "Ctrl+P", guarded([this] { preview(); }));
        // Kept so that fillPages() can hide them for a form, which has no paper or file of its own
        // here. The preview serves both kinds and stays out of the list.
        m_layoutButtons = {
            addButton(Phrase{u"کاغذ", u"Paper", u"الورق"}, "Ctrl+G", guarded([this] { setUpPage(); })),
            addButton(Phrase{u"به فایل", u"To file", u"إلى ملف"}, "Ctrl+E", guarded([this] { writeFile(); })),
            addButton(Phrase{u"از فایل", u"From file", u"من ملف"}, "Ctrl+I", guarded([this] { readFile(); }))};
    });
    fitToScreen(*this, {1342, 800});
}

void TfrmReportWizard::ShowForm(int FObjectID) {
    const auto form = definition(FObjectID);
    if (!form) return ShowForm({}, ElementsPage);
    const auto shown = definition(designOf(form->object.ByName(u"Name")));
    // Must be set before the window opens: fillPages() and preview() read it, and the call below
    // returns only when the modal window is closed.
    m_callerId = FObjectID;
    ShowForm(shown->rows.empty() ? QString() : shown->object.ByName(u"Name"), ElementsPage);
}

// The columns of a form that prints on a layout are on no paper.
QString TfrmReportWizard::designOf(const QString& chosen) const {
    // Gives the layout's name only if PrintName is filled, leads to a definition and that is no
    // list. A form "Orders" with PrintName "Invoice" thus opens "Invoice"; in every other case the
    // chosen name comes back unchanged.
    const auto form = definition(chosen);
    const QString printName = form ? form->object.ByName(u"PrintName").trimmed() : QString();
    const auto layout = printName.isEmpty() ? nullptr : definition(printName);
    return layout && !isListLayout(layout->rows) ? layout->object.ByName(u"Name") : chosen;
}

Design TfrmReportWizard::blankDesign() const {
    Design design;
    design.object = newRecord("Objects");
    setValue(design.object, "Model", "2");
    // A default page is written out in full, so that a new report has its measures in the row from
    // the start.
    writePage(design.object, {});
    return design;
}

void TfrmReportWizard::draftReplaced(bool byAnother) {
    // When the same design is read again the chosen element or column stays chosen; for another
    // design its key would mean nothing or hit the wrong row.
    if (!byAnother) return;
    m_elements->forgetPlace();
    m_columns->forgetPlace();
}

void TfrmReportWizard::fillPages() {
    // The former kind has to be read before the tabs are changed below.
    const bool ofLayout = isWholeDefinition(), wasOfLayout = m_tabs->isTabVisible(ElementsPage - 1);
    m_columns->showDraft();
    m_elements->showDraft();
    m_elements->setEnabled(m_hasDraft);
    m_report->showRecord(m_hasDraft ? &m_draft.design.object : nullptr);
    m_fields->showFieldsOf(m_draft.design, m_callerId);
    m_fields->setVisible(ofLayout && m_hasDraft);
    for (QPushButton* button : std::as_const(m_layoutButtons)) button->setVisible(ofLayout);
    // For a design of the same kind the user stays on the page that is open.
    if (ofLayout == wasOfLayout) return;
    // Hiding the current tab makes QTabBar choose another and announce it. The signals are held
    // back until the tabs are complete, and showPage() then settles the page once.
    const QSignalBlocker quiet(m_tabs);
    // For a layout the first two tabs are shown and the third is hidden; for a form it is the
    // reverse.
    for (const Page page : {ElementsPage, OwnRowPage, PrintColumnsPage})
        m_tabs->setTabVisible(page - 1, ofLayout == (page != PrintColumnsPage));
    showPage(ElementsPage);
}

void TfrmReportWizard::enterPage(int page) {
    // Comes before the early returns, so that the list of fields is switched off on the other
    // pages whichever way this ends.
    m_fields->setEnabled(page == ElementsPage);
    if (!m_hasDraft) return m_definitions->focusSearch();
    if (page == OwnRowPage) return m_report->focusFirst();
    if (page == PrintColumnsPage) return m_columns->focusList();
    m_fields->showFieldsOf(m_draft.design, m_callerId);  // another page may have changed the report's data
    m_elements->focusCanvas();
}

bool TfrmReportWizard::enterOnPage() {
    return m_elements->enter() || m_columns->enter();
}

bool TfrmReportWizard::takesKey(const QKeyEvent& key) {
    // The pages get Escape first. From the sheet it leads back to the canvas, and only when
    // neither page takes it does the frame see it.
    if (key.key() == Qt::Key_Escape && (m_elements->escape() || m_columns->escape())) return true;
    return DesignerFrame::takesKey(key);
}

bool TfrmReportWizard::maySave() {
    // Names are checked for reports only; the printed columns of a form are saved without that
    // question.
    return !m_draft.design.isReport() || agreesToProblems([](const Design& design) { return nameProblems(design); });
}

void TfrmReportWizard::store() {
    // Must be loaded before the frame stores the draft, because afterwards the old columns could
    // no longer be read for the comparison. A report needs none.
    const std::optional<Design> before = m_draft.design.isReport() ? std::nullopt : loadDesign(m_storedName);
    DesignerFrame::store();
    if (before) passColumnsToWindow(*before, m_draft.design);
}

void TfrmReportWizard::preview() {
    if (!m_hasDraft) return;
    const Design& design = m_draft.design;
    deliver(design.isReport() ? layoutJob(design, m_callerId) : columnsJob(design, INT_MAX), true);
}

void TfrmReportWizard::setUpPage() {
    const ReportPage before = storedPage(m_draft.design.object);
    ReportPage page = before;
    // The dialog changes the copy. Without a draft it isn't opened, and if it is cancelled or
    // confirms the same page, the draft does not become a changed one.
    if (!m_hasDraft || !PageSetupWindow::ask(page, 0, m_draft.design.name(), this) || page == before) return;
    writePage(m_draft.design.object, page);
    m_draft.isChanged = true;
    showPage(ElementsPage);
}

// The file holds what is stored.
void TfrmReportWizard::writeFile() {
    // Unsaved changes are settled first, because the text is read from the database by id and
    // would lack them.
    if (!mayLeaveDraft() || m_storedName.isEmpty()) return;
    const ReportText report = storedReportText(DmLocal().connection(), m_draft.design.objectId());
    const QStringList lines = reportTextLines(report);
    // A slash in the name would be taken for a folder: "In/Out" is proposed as "In-Out.rpt".
    const QString file = chooseNewFile(toFile, mappedPath(QString(m_storedName).replace(u'/', u'-') + ".rpt"), "*.rpt");
    if (file.isEmpty()) return;
    writeReportFile(file, lines);
    ShowAlert(written.text().arg(QFileInfo(file).fileName()));
}

void TfrmReportWizard::readFile() {
    requireRightToImport();
    if (!mayLeaveDraft()) return;
    QString result;
    RunMenuEvent(QStringLiteral("LoadReport"), m_storedName, {}, {}, result);
    // mayLeaveDraft() has settled what was unsaved, so the old draft no longer counts as changed
    // when reload() replaces it.
    m_draft.isChanged = false;
    reload();
}
