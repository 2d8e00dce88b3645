#include "designer/forms/FormWizard.h"

#include "actions/library/Library.h"
#include "admin/definitions/Reachable.h"
#include "designer/forms/pages/PackagesPage.h"
#include "designer/forms/pages/Pages.h"
#include "dialogs/FindingsWindow.h"
#include "dialogs/KeyLetters.h"
#include "forms/FormKinds.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabBar>

namespace {

constexpr int listWidth = 290, mostProblems = 8;
constexpr int deleteQuestion = 1, noRightText = 13, savedText = 18, saveQuestionTitle = 21, saveQuestion = 25;

constexpr Phrase title{u"طراحی فرم", u"Form designer", u"مصمم النماذج"},
    newForm{u"فرم جدید", u"New form", u"نموذج جديد"}, copyForm{u"رونوشت", u"Copy", u"نسخة"},
    tryTitle{u"آزمایش سند", u"Try the voucher", u"تجربة القيد"},
    nameLabel{u"نام فرم (لاتین)", u"Name of the form", u"اسم النموذج (لاتيني)"},
    nameTaken{u"فرم دیگری با نام «%1» وجود دارد.", u"Another definition is named '%1'.", u"يوجد نموذج آخر باسم «%1»."},
    notFound{u"فرمی با نام «%1» وجود ندارد.", u"No form is named '%1'.", u"لا يوجد نموذج باسم «%1»."},
    isProtected{u"فرم «%1» قفل است و در طراح باز نمی‌شود.",
                u"The form '%1' is protected and doesn't open here.", u"النموذج «%1» محمي ولا يفتح هنا."},
    isNeeded{u"برنامه فرم «%1» را با همین نام باز می‌کند.",
             u"The program opens the form '%1' by this name.", u"البرنامج يفتح النموذج «%1» بهذا الاسم."},
    hasPosted{u"با این فرم برگه یا سند ثبت شده است و حذف نمی‌شود.",
              u"Documents were stored with this form; it can't be deleted.", u"صدرت قيود بهذا النموذج فلا يحذف."},
    namelessField{u"یکی از فیلدها یا گروه‌ها نام ندارد.", u"A field or group has no name.",
                  u"أحد الحقول أو المجموعات بلا اسم."},
    saveAnyway{u"با این حال ذخیره شود؟", u"Save all the same?", u"هل يحفظ رغم ذلك؟"},
    savedMeanwhile{u"در این میان کس دیگری این فرم را ذخیره کرده است. تغییرات او از بین برود؟",
                   u"Somebody else has saved this form meanwhile. Overwrite those changes?",
                   u"حفظ شخص آخر هذا النموذج في هذه الأثناء. هل تستبدل تغييراته؟"},
    dropChanges{u"تغییرات ذخیره‌نشده کنار گذاشته شود؟",
                u"Drop the changes that aren't saved?", u"هل تترك التغييرات غير المحفوظة؟"},
    noDocument{u"برای آزمایش، این صفحه را از دکمه «تنظيم صدور سند» در پنجره همان فرم باز کنید.",
               u"To try the rules, open this page by the button 'Voucher template' of the form's own window.",
               u"للتجربة افتح هذه الصفحة من زر «قالب القيد» في نافذة النموذج نفسه."};

constexpr Phrase pageTitles[] = {{u"فرم", u"Form", u"النموذج"},
                                 {u"فیلدها", u"Fields", u"الحقول"},
                                 {u"گروه ستون‌ها", u"Column groups", u"مجموعات الأعمدة"},
                                 {u"منوها", u"Menus", u"القوائم"},
                                 {u"صدور سند", u"Voucher templates", u"قوالب القيد"},
                                 {u"بسته‌ها", u"Packages", u"الحزم"}};

void require(bool holds, const QString& otherwise) {
    if (!holds) throw std::runtime_error(otherwise.toStdString());
}

struct DesignerWindow : FormWindow {
    std::vector<const CommandTable*> tables;
    std::function<void()> startMenuChanged;

    QString showForm(int objectId, const QString& name, const QString& page) override {
        const TUserAccess rights = DmLocal().GetUserAccess(objectId);
        if (!rights.CanView) return ShowInfoBox(messageText(noRightText)), QString();
        const auto before = definition(session().SelectMenuObjectId);
        TFrmFormWizard(tables, rights).ShowForm(name.trimmed(), page.toInt());
        if (before != definition(session().SelectMenuObjectId)) startMenuChanged();  // it was forgotten and read again
        return {};
    }
};

}  // namespace

void registerFormDesigner(FormRegistry& registry, const CommandTable& mainCommands,
                          std::function<void()> startMenuChanged) {
    registry.add(QStringLiteral("FrmFormWizard"), [&mainCommands, startMenuChanged] {
        auto* window = new DesignerWindow;
        window->tables = formCommandTables();
        window->tables.insert(window->tables.end(), {&mainCommands, &libraryCommands()});
        window->startMenuChanged = startMenuChanged;
        return window;
    });
}

TFrmFormWizard::TFrmFormWizard(std::vector<const CommandTable*> commandTables, const TUserAccess& rights)
    : DialogFrame(QStringLiteral("layout-three-columns")),
      m_draft{.design = {}, .commandTables = std::move(commandTables)},
      m_rights(rights),
      m_definitions(new DefinitionList(DefinitionList::Use::ChooseForm)),
      m_tabs(new QTabBar),
      m_pages(new QStackedWidget) {
    auto* panes = new QHBoxLayout;
    auto* pages = new QVBoxLayout;
    body().addLayout(panes);
    panes->setSpacing(12);
    panes->addWidget(m_definitions);
    panes->addLayout(pages, 1);
    pages->setSpacing(8);
    pages->addWidget(m_tabs);
    pages->addWidget(m_pages, 1);
    m_definitions->setFixedWidth(listWidth);
    m_definitions->clicked = guarded(&TFrmFormWizard::openChosen);
    buildPages();
    buildButtons();
    fitToScreen(*this, {1280, 760});
    qApp->installEventFilter(this);
}

void TFrmFormWizard::buildPages() {
    const ButtonMaker button = [this](const QString& caption, const QString& key, std::function<void()> action) {
        return makeButton(caption, key, std::move(action));
    };
    m_pages->addWidget(m_form = new PropertySheet(m_draft, formProperties()));
    for (const PageRule* rule : {&fieldsPage(), &groupsPage(), &menusPage(), &templatesPage()})
        m_pages->addWidget(m_recordPages.emplace_back(new RecordPage(m_draft, *rule, button)));
    QBoxLayout& ruleButtons = m_recordPages.last()->buttons();
    ruleButtons.insertWidget(ruleButtons.count() - 1, button(tryTitle, "Ctrl+T", guarded(&TFrmFormWizard::tryRules)));
    m_pages->addWidget(m_packages = new PackagesPage);
    m_packages->addButtons(
        {button(Phrase{u"ساختن بسته", u"Export", u"تصدير"}, "Ctrl+E", guarded(&TFrmFormWizard::exportPackage)),
         button(Phrase{u"خواندن بسته", u"Import", u"استيراد"}, "Ctrl+I", guarded(&TFrmFormWizard::importPackage))});
    for (const Phrase& page : pageTitles) {
        const int index = m_tabs->addTab(page);
        m_tabs->setTabToolTip(index, QStringLiteral("Ctrl+%1").arg(index + 1));
    }
    m_tabs->setExpanding(false);
    m_tabs->setFocusPolicy(Qt::NoFocus);
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int index) { showPage(index + 1); });
}

void TFrmFormWizard::buildButtons() {
    addButton(Phrase{u"ذخیره", u"Save", u"حفظ"}, "Ctrl+S", guarded(&TFrmFormWizard::save));
    addButton(newForm, "Ctrl+N", guarded(&TFrmFormWizard::create));
    addButton(copyForm, "Ctrl+K", guarded(&TFrmFormWizard::copy));
    addButton(Phrase{u"بازخوانی", u"Reload", u"إعادة التحميل"}, "Ctrl+R", guarded(&TFrmFormWizard::reload));
    addButton(Phrase{u"حذف فرم", u"Delete form", u"حذف النموذج"}, "Ctrl+Shift+D", guarded(&TFrmFormWizard::remove));
    addClose();
}

// A refusal or an error stands above the buttons, and the draft stays as it is.
std::function<void()> TFrmFormWizard::guarded(void (TFrmFormWizard::*action)()) {
    return [this, action] {
        try {
            refuse({});
            (this->*action)();
        } catch (const std::exception& error) {
            refuse(reasonOf(error));
        }
    };
}

void TFrmFormWizard::ShowForm(const QString& name, int page) {
    showDraft();
    try {
        if (!name.isEmpty()) open(name);
    } catch (const std::runtime_error& error) {
        refuse(reasonOf(error));
    }
    showPage(std::clamp<int>(page, FormPage, PackagePage));
    exec();
}

void TFrmFormWizard::showPage(int page) {
    const QSignalBlocker quiet(m_tabs);
    m_tabs->setCurrentIndex(page - 1);
    m_pages->setCurrentIndex(page - 1);
    if (page == PackagePage) return m_packages->list().focusSearch();
    if (!m_hasDraft) return m_definitions->focusSearch();
    if (page == FormPage) return m_form->focusFirst();
    RecordPage* records = m_recordPages[page - FieldsPage];
    records->showDraft();  // fields and groups lie in the same rows
    records->focusList();
}

void TFrmFormWizard::showDraft() {
    const QString caption = shownCaption(m_draft.design.object, "Caption", EnglishCaption, ArabicCaption);
    setHeading(m_hasDraft ? QStringLiteral("%1: %2 - %3").arg(title.text(), caption, m_draft.design.name())
                          : title.text());
    m_form->showRecord(m_hasDraft ? &m_draft.design.object : nullptr);
    for (RecordPage* page : std::as_const(m_recordPages)) {
        page->showDraft();
        page->setEnabled(m_hasDraft);
    }
    m_definitions->setCurrentName(m_storedName);
    m_packages->list().setTicked({m_storedName});
    m_packages->list().setCurrentName(m_storedName);
}

void TFrmFormWizard::open(const QString& name) {
    const std::optional<Design> design = loadDesign(name);
    require(design && design->object.ByName(u"Model") != u"2", notFound.text().arg(name));
    require(!isTrue(design->object.ByName(u"Protected")), isProtected.text().arg(name));
    if (design->objectId() != m_draft.design.objectId()) {
        for (RecordPage* page : std::as_const(m_recordPages)) page->forgetPlace();
    }
    m_draft.design = *design;
    m_draft.isChanged = false;
    m_storedName = design->name();
    m_hasDraft = true;
    showDraft();
}

void TFrmFormWizard::openChosen() {
    const QString name = m_definitions->currentName();
    if (name.isEmpty() || name == m_storedName) return;
    mayLeaveDraft() ? open(name) : m_definitions->setCurrentName(m_storedName);
}

void TFrmFormWizard::reload() {
    if (m_draft.isChanged && ShowDialogBox(title, dropChanges, BoxIcon::Question, BoxButtons::YesNo, 1) != AnswerYes)
        return;
    m_definitions->reload();
    m_packages->list().reload();
    if (!m_storedName.isEmpty()) return open(m_storedName);
    m_draft.design = {};
    m_hasDraft = m_draft.isChanged = false;
    showDraft();
}

bool TFrmFormWizard::mayLeaveDraft() {
    if (!m_draft.isChanged) return true;
    const int answer = ShowDialogBox(messageText(saveQuestionTitle), messageText(saveQuestion), BoxIcon::Question,
                                     BoxButtons::YesNoCancel);
    if (answer == AnswerYes) guarded (&TFrmFormWizard::save)();
    return answer == AnswerNo || !m_draft.isChanged;
}

QString TFrmFormWizard::askName(const QString& heading, const QString& preset) {
    require(m_rights.CanInsert, messageText(noRightText));
    const QString name = askValue(heading, nameLabel, preset).trimmed();
    require(name.isEmpty() || !definition(name), nameTaken.text().arg(name));
    return name;
}

void TFrmFormWizard::create() {
    const QString name = mayLeaveDraft() ? askName(newForm, {}) : QString();
    if (name.isEmpty()) return;
    Design design;
    design.object = newRecord("Objects");
    begin(copyOfDesign(design, name));
}

// Changes that aren't saved go into the copy, and the original stays as it is stored.
void TFrmFormWizard::copy() {
    const QString name = m_hasDraft ? askName(copyForm, m_draft.design.name() + u'2') : QString();
    if (!name.isEmpty()) begin(copyOfDesign(m_draft.design, name));
}

void TFrmFormWizard::begin(const Design& design) {
    m_draft.design = design;
    m_storedName.clear();
    m_hasDraft = m_draft.isChanged = true;
    showDraft();
    showPage(FormPage);
}

void TFrmFormWizard::save() {
    if (!m_draft.isChanged) return;
    const Design& design = m_draft.design;
    require(m_storedName.isEmpty() ? m_rights.CanInsert : m_rights.CanEdit, messageText(noRightText));
    require(
        m_storedName.isEmpty() || design.name() == m_storedName || !opensByName(DmLocal().connection(), m_storedName),
        isNeeded.text().arg(m_storedName));
    const auto isNamed = [](const TDualList& row) {
        return !(row.ByName(u"FieldName") + row.ByName(u"RowName")).trimmed().isEmpty();
    };
    require(std::ranges::all_of(design.rows, isNamed), namelessField);
    if (!agreesToProblems() || !agreesToOverwrite()) return;
    storeDesign(design);
    m_storedName = design.name();
    m_draft.isChanged = false;
    reload();
    ShowAlert(messageText(savedText));
}

// What the stored definition has already isn't asked about again.
bool TFrmFormWizard::agreesToProblems() {
    QStringList problems = designProblems(m_draft.design, m_draft.vocabulary());
    if (const std::optional<Design> stored = m_storedName.isEmpty() ? std::nullopt : loadDesign(m_storedName)) {
        for (const QString& known : designProblems(*stored, {m_draft.commandTables, *stored}))
            problems.removeOne(known);
    }
    if (problems.isEmpty()) return true;
    const QString text = problems.mid(0, mostProblems).join(u'\n');
    if (ShowDialogBox(title, text + "\n\n" + saveAnyway.text(), BoxIcon::Warning, BoxButtons::YesNo, 1) == AnswerYes)
        return true;
    refuse(text);
    return false;
}

bool TFrmFormWizard::agreesToOverwrite() {
    const std::optional<Design> stored = m_storedName.isEmpty() ? std::nullopt : loadDesign(m_storedName);
    if (!stored || stored->object.ByName(u"DesignVersion") == m_draft.design.object.ByName(u"DesignVersion"))
        return true;
    return ShowDialogBox(title, savedMeanwhile, BoxIcon::Warning, BoxButtons::YesNo, 1) == AnswerYes;
}

void TFrmFormWizard::remove() {
    if (m_storedName.isEmpty()) return reload();
    require(m_rights.CanDelete, messageText(noRightText));
    require(!opensByName(DmLocal().connection(), m_storedName), isNeeded.text().arg(m_storedName));
    require(!definitionsThatPosted(DmLocal().connection()).contains(m_draft.design.objectId()), hasPosted);
    if (ShowConfirmBox(deleteQuestion) != AnswerYes) return;
    deleteDesign(m_draft.design.objectId());
    m_storedName.clear();
    m_draft.isChanged = false;
    reload();
    m_definitions->focusSearch();
}

void TFrmFormWizard::tryRules() {
    const std::optional<QStringList> lines = tryTemplates(m_draft.design);
    require(lines.has_value(), noDocument);
    showFindings(tryTitle, *lines);
}

void TFrmFormWizard::exportPackage() {
    const QStringList ticked = m_packages->list().ticked();
    if (!mayLeaveDraft()) return;
    if (!ticked.isEmpty()) m_packages->list().setTicked(ticked);
    m_packages->exportTicked();
}

void TFrmFormWizard::importPackage() {
    require(m_rights.CanInsert && m_rights.CanEdit, messageText(noRightText));
    const QStringList names = mayLeaveDraft() ? m_packages->importFile() : QStringList();
    if (names.isEmpty()) return;
    m_draft.isChanged = false;
    reload();
    m_packages->list().setTicked(names);
}

void TFrmFormWizard::reject() {
    if (mayLeaveDraft()) DialogFrame::reject();
}

// The window's keys come before those of its editors and lists.
bool TFrmFormWizard::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress || watched != focusWidget() || QApplication::activePopupWidget())
        return false;
    return takesKey(*static_cast<QKeyEvent*>(event));
}

bool TFrmFormWizard::takesKey(const QKeyEvent& key) {
    if (isEnter(key)) return enter();
    if (PropertySheet::takesEveryKey(focusWidget())) return false;
    if (isControlKey(key, Qt::Key_F)) return m_definitions->focusSearch(), true;
    const int page = latinDigit(QChar(char16_t(key.key()))).unicode() - u'0';
    if (key.modifiers() == Qt::ControlModifier && key.key() <= 0xFFFF && page >= FormPage && page <= PackagePage)
        return showPage(page), true;
    return pressButtonOf(key);
}

// Enter goes on: from a list into what it chose, from an editor to the next.
bool TFrmFormWizard::enter() {
    if (qobject_cast<QPushButton*>(focusWidget()) || qobject_cast<QPlainTextEdit*>(focusWidget())) return false;
    if (m_packages->list().hasKeyboard()) return m_packages->list().toggleCurrent(), true;
    if (m_definitions->hasKeyboard()) {
        guarded (&TFrmFormWizard::openChosen)();
        return showPage(m_tabs->currentIndex() + 1), true;
    }
    return std::ranges::any_of(m_recordPages, &RecordPage::enter) || focusNextChild();
}
