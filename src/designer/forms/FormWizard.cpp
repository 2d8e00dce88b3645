/*
 * Registers the form designer and runs it on request. DesignerWindow checks the user's rights,
 * opens TFrmFormWizard, and afterwards reports whether the start menu's definition has become
 * outdated. Inside the wizard, the property sheet and the record pages work on the one m_draft of
 * the base class, which steers them through overridden methods such as fillPages and enterPage.
 * The package page works on stored definitions instead and is usable without a draft.
 */
#include "designer/forms/FormWizard.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/library/Library.h"
#include "admin/definitions/NameCheck.h"
#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "catalog/menus/Menus.h"
#include "designer/forms/pages/PackagesPage.h"
#include "designer/forms/pages/Pages.h"
#include "dialogs/FindingsWindow.h"
#include "forms/FormKinds.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QBoxLayout>
#include <QPushButton>

namespace {

constexpr DesignerLook look{.icon = "layout-three-columns",
                            .definition = "FormWizard",
                            .title = {u"طراحی فرم", u"Form designer", u"مصمم النماذج"},
                            .create = {u"فرم جدید", u"New form", u"نموذج جديد"},
                            .remove = {u"حذف فرم", u"Delete form", u"حذف النموذج"},
                            .list = DefinitionList::Use::ChooseForm,
                            .listWidth = 290};

constexpr Phrase tryTitle{u"آزمایش سند", u"Try the voucher", u"تجربة القيد"},
    namelessField{u"یکی از فیلدها یا گروه‌ها نام ندارد.", u"A field or group has no name.",
                  u"أحد الحقول أو المجموعات بلا اسم."},
    noDocument{
        u"در این سال مالی هنوز برگه‌ای با این فرم ثبت نشده است. یکی ثبت کنید و دوباره بیازمایید.",
        u"No document of this form is stored in this fiscal year yet. Store one, then try again.",
        u"لم يحفظ بعد مستند بهذا النموذج في هذه السنة المالية. احفظ واحدا ثم جرب ثانية."};

struct DesignerWindow : FormWindow {
    std::vector<const CommandTable*> tables;
    std::function<void()> startMenuChanged;

    QString showForm(int objectId, const QString& name, const QString& page) override {
        const std::optional<TUserAccess> rights = designerRights(objectId);
        if (!rights) return {};
        TFormInfo startMenu;
        startMenu.ObjectId = session().SelectMenuObjectId;
        designOf(startMenu), menusOf(startMenu);  // notes definition and menus before the wizard changes them
        // ShowForm is modal, so the next line runs when the designer is closed. An empty or
        // non-numeric `page` arrives as 0.
        TFrmFormWizard(tables, *rights).ShowForm(name.trimmed(), page.toInt());
        if (isOutdated(startMenu)) startMenuChanged();
        return {};
    }
};

}  // namespace

void registerFormDesigner(FormRegistry& registry, const CommandTable& mainCommands,
                          std::function<void()> startMenuChanged) {
    // `mainCommands` is captured by reference and must live as long as the registry can open this
    // window; the callback is copied.
    registry.add(QStringLiteral("FrmFormWizard"), [&mainCommands, startMenuChanged] {
        auto* window = new DesignerWindow;
        window->tables = formCommandTables();
        window->tables.insert(window->tables.end(), {&mainCommands, &libraryCommands()});
        window->startMenuChanged = startMenuChanged;
        return window;
    });
}

TFrmFormWizard::TFrmFormWizard(std::vector<const CommandTable*> commandTables, const TUserAccess& rights)
    : DesignerFrame(look, rights) {
    m_draft.commandTables = std::move(commandTables);
    const ButtonMaker button = pageButtons();
    // Creates a page and appends it to m_recordPages. enterPage finds it by its number, so these
    // calls must keep the order of the enum: MenusPage is 4, less FieldsPage 2 gives index 2, the
    // third record page.
    const auto records = [&](const PageRule& rule) {
        return m_recordPages.emplace_back(new RecordPage(m_draft, rule, button));
    };
    addPage({u"فرم", u"Form", u"النموذج"}, m_form = new PropertySheet(m_draft, formProperties()));
    addPage({u"فیلدها", u"Fields", u"الحقول"}, records(fieldsPage()));
    addPage({u"گروه ستون‌ها", u"Column groups", u"مجموعات الأعمدة"}, records(groupsPage()));
    addPage({u"منوها", u"Menus", u"القوائم"}, records(menusPage()));
    addPage({u"صدور سند", u"Voucher templates", u"قوالب القيد"}, records(templatesPage()));
    // last() is the page of voucher templates only until another record page is added, so this has
    // to follow its addPage directly.
    QBoxLayout& ruleButtons = m_recordPages.last()->buttons();
    // The button goes in front of the last item of the row: among three items it gets index 2.
    ruleButtons.insertWidget(ruleButtons.count() - 1, button(tryTitle, "Ctrl+T", [this] { tryRules(); }));
    addPage({u"بسته‌ها", u"Packages", u"الحزم"}, m_packages = new PackagesPage);
    m_packages->addButtons(
        {button(Phrase{u"ساختن بسته", u"Export", u"تصدير"}, "Ctrl+E", [this] { exportPackage(); }),
         button(Phrase{u"خواندن بسته", u"Import", u"استيراد"}, "Ctrl+I", [this] { importPackage(); })});
    addDraftButtons();
    fitToScreen(*this, {1280, 760});
}

Design TFrmFormWizard::blankDesign() const {
    Design design;
    design.object = newRecord("Objects");
    return design;
}

void TFrmFormWizard::draftReplaced(bool byAnother) {
    // When the same definition is read again, the pages keep their places.
    if (!byAnother) return;
    for (RecordPage* page : std::as_const(m_recordPages)) page->forgetPlace();
}

void TFrmFormWizard::fillPages() {
    m_form->showRecord(m_hasDraft ? &m_draft.design.object : nullptr);
    for (RecordPage* page : std::as_const(m_recordPages)) {
        page->showDraft();
        // Without a draft the record pages are still filled, which empties them of the previous
        // definition, but can't be used.
        page->setEnabled(m_hasDraft);
    }
    m_packages->list().reload();
    // Ticks and the current name refer to rows, so they follow the reload. Earlier ticks are
    // replaced by the open definition alone.
    m_packages->list().setTicked({m_storedName});
    m_packages->list().setCurrentName(m_storedName);
}

void TFrmFormWizard::enterPage(int page) {
    // This page comes first because it needs no draft; on the others, the keyboard goes to the
    // list of definitions until one is chosen.
    if (page == PackagePage) return m_packages->list().focusSearch();
    if (!m_hasDraft) return m_definitions->focusSearch();
    // The form page has no RecordPage; its index below would be -1.
    if (page == FormPage) return m_form->focusFirst();
    RecordPage* records = m_recordPages[page - FieldsPage];
    records->showDraft();  // fields and groups lie in the same rows
    records->focusList();
}

bool TFrmFormWizard::enterOnPage() {
    if (m_packages->list().hasKeyboard()) return m_packages->list().toggleCurrent(), true;
    // The first page that takes Enter ends the search; false tells the caller that no page used
    // the key.
    return std::ranges::any_of(m_recordPages, &RecordPage::enter);
}

bool TFrmFormWizard::maySave() {
    const auto isNamed = [](const TDualList& row) {
        // One of the two names is enough, but blanks don't count. A design without rows passes.
        return !(row.ByName(u"FieldName") + row.ByName(u"RowName")).trimmed().isEmpty();
    };
    require(std::ranges::all_of(m_draft.design.rows, isNamed), namelessField);
    return agreesToProblems(
        [this](const Design& design) { return designProblems(design, {m_draft.commandTables, design}); });
}

void TFrmFormWizard::tryRules() {
    // The draft is tried as it stands, with unsaved changes. No value means that there is no
    // document; an empty list is a result and is shown.
    const std::optional<QStringList> lines = tryTemplates(m_draft.design);
    require(lines.has_value(), noDocument);
    showFindings(tryTitle, *lines);
}

void TFrmFormWizard::exportPackage() {
    // Read before mayLeaveDraft, since refilling the pages resets the ticks. If nothing was
    // ticked, those that stand afterwards are used.
    const QStringList ticked = m_packages->list().ticked();
    if (!mayLeaveDraft()) return;
    if (!ticked.isEmpty()) m_packages->list().setTicked(ticked);
    m_packages->exportTicked();
}

void TFrmFormWizard::importPackage() {
    requireRightToImport();
    const QStringList names = mayLeaveDraft() ? m_packages->importFile() : QStringList();
    if (names.isEmpty()) return;
    // The user has agreed to leave the draft, so its changes must not count any more when the
    // definitions are read again.
    m_draft.isChanged = false;
    reload();
    // Has to follow the reload, as fillPages ticks only the open definition.
    m_packages->list().setTicked(names);
    if (const QStringList problems = nameProblems(names); !problems.isEmpty()) showFindings(findingsOfImport, problems);
}
