/*
 * The window that designers of definitions share: a list at the side, pages under tabs, and one
 * draft that the pages edit in memory. Choosing in the list replaces the draft, and save() checks
 * it, stores it and reads it again. m_storedName is the name under which the draft stands in the
 * database and is empty for a new one; with m_hasDraft and isChanged it decides what the actions
 * do. Actions run through guarded(), which shows what require() throws. Pages must be added before
 * ShowForm(), which puts a note behind them.
 */
#include "designer/forms/DesignerFrame.h"

#include "actions/engines/messages/Refusals.h"
#include "admin/definitions/NameCheck.h"
#include "admin/definitions/Reachable.h"
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "designer/forms/pages/Pages.h"
#include "dialogs/HelpWindow.h"
#include "forms/frame/FormFrame.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/EmptyNote.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QStackedWidget>
#include <QTabBar>

namespace {

constexpr int deleteQuestion = 1, mostProblems = 8;

constexpr Phrase chooseFirst{u"یکی را از فهرست سمت راست انتخاب کنید", u"Choose one from the list on the left",
                             u"اختر واحدا من القائمة اليمنى"},
    searchHelp{u"Ctrl+F: جستجو", u"Ctrl+F: search", u"Ctrl+F: بحث"}, copyForm{u"رونوشت", u"Copy", u"نسخة"},
    nameLabel{u"نام فرم (لاتین)", u"Name of the form", u"اسم النموذج (لاتيني)"},
    nameTaken{u"فرم دیگری با نام «%1» وجود دارد.", u"Another definition is named \"%1\".",
              u"يوجد نموذج آخر باسم «%1»."},
    notPlain{u"نام «%1» نمی‌شود: تنها حروف لاتین، رقم و _ ، بدون فاصله.",
             u"\"%1\" can't be its name: only Latin letters, digits and _, without blanks.",
             u"لا يصلح الاسم «%1»: حروف لاتينية وأرقام و _ فقط، بلا مسافات."},
    notFound{u"فرمی با نام «%1» وجود ندارد.", u"No form is named \"%1\".", u"لا يوجد نموذج باسم «%1»."},
    isProtected{u"فرم «%1» قفل است و در طراح باز نمی‌شود.",
                u"The form \"%1\" is protected and doesn't open here.", u"النموذج «%1» محمي ولا يفتح هنا."},
    isNeeded{
        u"برنامه به فرم «%1» با همین نام نیاز دارد؛ نام آن تغییر نمی‌کند و حذف نمی‌شود.",
        u"The program needs the form \"%1\" under this name, so it can't be renamed or deleted.",
        u"يحتاج البرنامج إلى النموذج «%1» بهذا الاسم، فلا يغير اسمه ولا يحذف."},
    hasPosted{u"با این فرم برگه یا سند ثبت شده است و حذف نمی‌شود.",
              u"Documents were stored with this form; it can't be deleted.", u"سجلت مستندات بهذا النموذج فلا يحذف."},
    hasDocuments{
        u"با این فرم برگه ثبت شده است و با کد نوع دیگر هیچ پنجره‌ای آنها را باز نمی‌کند. برای نوع جدید "
        u"از «رونوشت» استفاده کنید.",
        u"Documents were stored with this form, and nothing would open them under another kind. Take a copy "
        u"of the form for the new kind.",
        u"سجلت مستندات بهذا النموذج ولن يفتحها شيء تحت نوع آخر. خذ نسخة من النموذج للنوع الجديد."},
    isUsed{
        u"«%1» با همین نام در این جاها به کار رفته است و دیگر پیدا نخواهد شد. ادامه می‌دهید؟\n%2",
        u"These use \"%1\" by this name and will no longer find it. Go on?\n%2",
        u"هذه تستعمل «%1» بهذا الاسم ولن تجده بعد الآن. هل تتابع؟\n%2"},
    savedMeanwhile{u"در این میان کس دیگری این فرم را ذخیره کرده است. تغییرات او از بین برود؟",
                   u"Somebody else has saved this form meanwhile. Overwrite those changes?",
                   u"حفظ شخص آخر هذا النموذج في هذه الأثناء. هل تستبدل تغييراته؟"},
    dropChanges{u"تغییرات ذخیره‌نشده کنار گذاشته شود؟",
                u"Drop the changes that aren't saved?", u"هل تترك التغييرات غير المحفوظة؟"},
    keepsKind{
        u"رونوشت همان نوع برگه را می‌نویسد (گروه %1، نوع %2)، پس انبار، بها، برگشت‌ها و سال بعد آنها را یکسان می‌بینند و "
        u"شماره‌ها پشت سر هم است. برای جدا کردن برگه‌ها کد گونه‌ای از 300 تا 399 بدهید. "
        u"شرح سطرهای سند هنوز از برگه اصلی است («صدور سند»).",
        u"The copy writes documents of the same kind (group %1, kind %2): stock, costs, returns and the next year treat "
        u"them alike, and their numbers run on. To tell them apart, give a code of the variant from 300 to 399. Its "
        u"voucher lines are still described as the original's (Voucher templates).",
        u"تكتب النسخة مستندات من النوع نفسه (المجموعة %1، النوع %2): يعاملها المخزون والتكلفة والمرتجعات والسنة التالية "
        u"معاملة واحدة وأرقامها متتابعة. لتمييزها أعط رمز صنف من 300 إلى 399. "
        u"وبيان سطور القيد ما زال بيان الأصل."},
    keepsVariant{
        u"برنامه این برگه‌ها را با نوع و گونه‌شان می‌شناسد. رونوشت هر دو را نگه می‌دارد (نوع %1، گونه %2).",
        u"The program knows these documents by their kind and variant, so a copy keeps both (kind %1, variant %2).",
        u"يعرف البرنامج هذه المستندات بنوعها وصنفها، فتبقى النسخة عليهما (النوع %1، الصنف %2)."},
    saveAnyway{u"با این حال ذخیره شود؟", u"Save all the same?", u"هل يحفظ رغم ذلك؟"};

// True without a question if nothing uses the name. Otherwise at most 12 places are listed, with
// "…" for the rest, and the user decides.
bool agreesToLoseName(const QString& title, const QString& name) {
    constexpr int mostNamed = 12;
    QStringList places = placesThatName(DmLocal().connection(), name);
    if (places.size() > mostNamed) places = places.first(mostNamed) << QStringLiteral("…");
    return places.isEmpty() || confirm(isUsed.text().arg(name, places.join(", ")), title, BoxIcon::Warning);
}

// Scripts call a definition by its name, so nothing may stand in it that divides their parameters.
QString objectionToName(const QString& name) {
    // An empty name fails here as well, so a caller that takes it for a cancelled question has to
    // test for it first.
    static const QRegularExpression plain(QStringLiteral("^[A-Za-z][\\w-]*$"));
    if (!plain.match(name).hasMatch()) return notPlain.text().arg(name);
    return definitionId(name) != 0 ? nameTaken.text().arg(name) : QString();
}

// Without an original there is nothing to differ from. The codes are compared as numbers, so an
// empty one equals "0".
bool isOfOtherKind(const Design& design, const TDualList& original) {
    return original.Count() > 0 &&
           std::ranges::any_of(QStringList{"SType", "AType", "VType"}, [&](const QString& kind) {
               return original.ByName(kind).toInt() != design.object.ByName(kind).toInt();
           });
}

// A variant of 0 tells nothing apart, and the shop's own codes, as variant or as AType, are free
// to change. What remains may not get another kind, not even in a copy; save() sees to that.
bool isKnownByVariant(const TDualList& object) {
    const int variant = object.ByName(u"VType").toInt();
    return variant != 0 && !isOfShop(variant) && !isOfShop(object.ByName(u"AType").toInt());
}

// Qt reports Tab with Shift as Key_Backtab, so Ctrl+Shift+Tab arrives here as a step back. 0 means
// that the key is a different one.
int tabStep(const QKeyEvent& key) {
    if (!(key.modifiers() & Qt::ControlModifier)) return 0;
    return key.key() == Qt::Key_Tab ? 1 : key.key() == Qt::Key_Backtab ? -1 : 0;
}

}  // namespace

// No value means that the window may not be opened at all, which differs from rights that allow
// nothing in it.
std::optional<TUserAccess> designerRights(int objectId) {
    if (!mayOpenWindow(objectId)) return std::nullopt;
    return DmLocal().GetUserAccess(objectId);
}

// The first visible window that shows this definition and has a grid. The result points into that
// window, so it must not be kept longer than the window lives.
TFormInfo* formOnShow(int objectId) {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        auto* frame = dynamic_cast<FormFrame*>(window);
        if (frame && frame->isVisible() && frame->FormInfo.ObjectId == objectId && frame->FormInfo.Grid)
            return &frame->FormInfo;
    }
    return nullptr;
}

DesignerFrame::DesignerFrame(const DesignerLook& look, const TUserAccess& rights)
    : DialogFrame(QString::fromLatin1(look.icon)),
      m_definitions(new DefinitionList(look.list)),
      m_side(new QVBoxLayout),
      m_tabs(new QTabBar),
      m_look(look),
      m_rights(rights),
      m_pages(new QStackedWidget),
      m_hint(new QLabel) {
    auto* panes = new QHBoxLayout;
    auto* pages = new QVBoxLayout;
    body().addLayout(panes);
    panes->setSpacing(12);
    panes->addLayout(m_side);
    panes->addLayout(pages, 1);
    m_side->addWidget(m_definitions, 1);
    pages->setSpacing(8);
    auto* head = new QHBoxLayout;
    pages->addLayout(head);
    head->addWidget(m_tabs, 1);
    head->addWidget(makeButton(helpCaption, QStringLiteral("F1"),
                               [this] { HelpWindow(this).ShowHelp(QString::fromLatin1(m_look.definition), false); }));
    pages->addWidget(m_pages, 1);
    pages->addWidget(m_hint);
    m_hint->setWordWrap(true);
    m_hint->hide();
    m_definitions->setFixedWidth(look.listWidth);
    // Opening can throw, for a protected form for example, and an exception must not leave a
    // handler that Qt calls.
    m_definitions->clicked = guarded([this] { openChosen(); });
    m_tabs->setExpanding(false);
    // A click on a tab leaves the keyboard where it is; enterPage() then decides where it goes.
    m_tabs->setFocusPolicy(Qt::NoFocus);
    // Tabs count from 0, pages from 1 as in their keys: the tab with index 0 is page 1 and opens
    // with Ctrl+1.
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int index) { showPage(index + 1); });
    // The filter sits on the application, because a filter on this window wouldn't see keys that
    // go to its editors. It therefore sees events of other windows too, and eventFilter() has to
    // sort them out.
    qApp->installEventFilter(this);
}

// A page and its tab must get the same index, so they are added together. The first tab becomes
// the current one at once; without the blocker that would call showPage() while pages are still
// missing.
void DesignerFrame::addPage(const Phrase& title, QWidget* page) {
    const QSignalBlocker quiet(m_tabs);
    m_pages->addWidget(page);
    const int index = m_tabs->addTab(title);
    m_tabs->setTabToolTip(index, QStringLiteral("Ctrl+%1").arg(index + 1));
}

// Copy and delete are remembered in m_wholeButtons, because showDraft() hides them while the draft
// isn't a whole definition.
void DesignerFrame::addDraftButtons(const std::function<void()>& addOwn) {
    addButton(Phrase{u"ذخیره", u"Save", u"حفظ"}, "Ctrl+S", guarded([this] { save(); }));
    if (addOwn) addOwn();
    addButton(m_look.create, "Ctrl+N", guarded([this] { create(); }));
    m_wholeButtons += addButton(copyForm, "Ctrl+K", guarded([this] { copy(); }));
    addButton(Phrase{u"بازخوانی", u"Reload", u"إعادة التحميل"}, "Ctrl+R", guarded([this] { reload(); }));
    m_wholeButtons += addButton(m_look.remove, "Ctrl+Shift+D", guarded([this] { remove(); }));
    addClose();
}

// Buttons that pages make this way get the same handling of errors as the window's own. The maker
// refers to this window and must not outlive it.
ButtonMaker DesignerFrame::pageButtons() {
    return [this](const QString& caption, const QString& key, std::function<void()> action) {
        return makeButton(caption, key, guarded(std::move(action)));
    };
}

// A refusal or an error stands above the buttons, and the draft stays as it is.
std::function<void()> DesignerFrame::guarded(std::function<void()> action) {
    // The old message and hint go first, so what stands there afterwards belongs to this action.
    // The exception ends here: a caller that needs to know whether the action worked must look at
    // the state, as mayLeaveDraft() does.
    return [this, action] {
        try {
            refuse({});
            m_hint->hide();
            action();
        } catch (const std::exception& error) {
            refuse(reasonOf(error));
        }
    };
}

// Asks only about problems that the stored definition doesn't have yet, so old ones don't stop
// each save. removeOne takes away one line for each known one: if a line stands once in the stored
// definition and twice in the draft, one is still asked about.
bool DesignerFrame::agreesToProblems(const std::function<QStringList(const Design&)>& problemsOf) {
    QStringList problems = problemsOf(m_draft.design);
    if (const std::optional<Design> stored = m_storedName.isEmpty() ? std::nullopt : loadDesign(m_storedName))
        for (const QString& known : problemsOf(*stored)) problems.removeOne(known);
    if (problems.isEmpty()) return true;
    const QString text = problems.mid(0, mostProblems).join(u'\n');
    if (confirm(text + "\n\n" + saveAnyway.text(), m_look.title, BoxIcon::Warning)) return true;
    // After a "no" the same lines stay on the window, to be worked through.
    refuse(text);
    return false;
}

// Leaves the running action by an exception, so the lines after a call can rely on the condition.
// The text is built even when the condition holds.
void DesignerFrame::require(bool holds, const QString& otherwise) {
    if (!holds) throw std::runtime_error(otherwise.toStdString());
}

void DesignerFrame::requireRightToImport() const {
    require(m_rights.CanInsert && m_rights.CanEdit, messageText(messages::noRight));
}

void DesignerFrame::ShowForm(const QString& name, int page) {
    // The note becomes the last page, at index m_tabs->count(), which is where turnPage() looks
    // for it. A page added later would take that index from its own tab.
    m_pages->addWidget(new EmptyNote(chooseFirst, searchHelp));
    showDraft();
    // This call doesn't run through guarded(), so the refusal is caught here and the window still
    // opens, without a draft. The clamp below needs at least one tab.
    try {
        if (!name.isEmpty()) open(name);
    } catch (const std::runtime_error& error) {
        refuse(reasonOf(error));
    }
    showPage(std::clamp(page, 1, m_tabs->count()));
    exec();
}

// In place of a page that this draft doesn't have, the first that it has.
void DesignerFrame::showPage(int page) {
    for (int other = 1; !m_tabs->isTabVisible(page - 1) && other <= m_tabs->count(); ++other) page = other;
    // Setting the tab would otherwise come back here through currentChanged and enter the page
    // twice.
    const QSignalBlocker quiet(m_tabs);
    m_tabs->setCurrentIndex(page - 1);
    turnPage();
    enterPage(page);
}

// Behind the pages stands a note, in place of their empty fields.
void DesignerFrame::turnPage() {
    const int page = m_tabs->currentIndex();
    // A page that needs no draft is shown even without one; the others give way to the note.
    m_pages->setCurrentIndex(m_hasDraft || !needsDraft(page + 1) ? page : m_tabs->count());
}

void DesignerFrame::showNextPage(int step) {
    const int count = m_tabs->count();
    int index = m_tabs->currentIndex();
    // Adding count keeps a step back from going below 0: from index 0 of 4 tabs it gives (0 - 1 +
    // 4) % 4 = 3. Hidden tabs are passed over, and if no other is visible the search ends where it
    // began, so one visible tab is required.
    do index = (index + step + count) % count;
    while (!m_tabs->isTabVisible(index));
    showPage(index + 1);
}

// Brings heading, pages, buttons and list in line with the draft, so it has to follow each
// replacement of the draft. A draft that isn't stored yet has an empty m_storedName and so no line
// of its own in the list.
void DesignerFrame::showDraft() {
    const QString title = m_look.title,
                  caption = shownCaption(m_draft.design.object, "Caption", EnglishCaption, ArabicCaption);
    setHeading(m_hasDraft ? QStringLiteral("%1: %2 - %3").arg(title, caption, m_draft.design.name()) : title);
    fillPages();
    turnPage();
    for (QPushButton* button : std::as_const(m_wholeButtons)) button->setVisible(isWholeDefinition());
    m_definitions->setCurrentName(m_storedName);
    if (isVisible() && !focusWidget())
        enterPage(m_tabs->currentIndex() + 1);  // the editor that had the keyboard is gone
}

void DesignerFrame::open(const QString& name) {
    const std::optional<Design> design = loadDesign(name);
    // Both conditions come before the first change, so a refusal leaves the previous draft as it
    // was.
    require(design && opens(*design), notFound.text().arg(name));
    require(!isTrue(design->object.ByName(u"Protected")), isProtected.text().arg(name));
    // Has to be asked before the new design is assigned, since it compares the two ids. Reading
    // the same definition again, as after a save, gives false.
    draftReplaced(design->objectId() != m_draft.design.objectId());
    m_draft.design = *design;
    m_draft.isChanged = false;
    m_storedName = design->name();
    m_hasDraft = true;
    showDraft();
    // Comes last, as the new draft is already on show; an empty text hides the label.
    hint(whatItsKindLacks(design->object));
}

void DesignerFrame::openChosen() {
    const QString chosen = m_definitions->currentName();
    if (chosen.isEmpty() || chosen == m_storedName) return;
    // The chosen line can stand for a design of another name. If that one is open already, or the
    // user stays with the draft, the list goes back to the line of the draft.
    const QString name = designOf(chosen);
    if (name != m_storedName && mayLeaveDraft())
        open(name);
    else
        m_definitions->setCurrentName(m_storedName);
}

// With a stored name the draft is read from the database again; without one it is given up and the
// window is empty. The list comes first, so that a new or renamed definition already has its line
// when showDraft() looks for it.
void DesignerFrame::reload() {
    if (m_draft.isChanged && !confirm(dropChanges, m_look.title)) return;
    m_definitions->reload();
    if (!m_storedName.isEmpty()) return open(m_storedName);
    m_draft.design = {};
    m_hasDraft = m_draft.isChanged = false;
    showDraft();
}

bool DesignerFrame::mayLeaveDraft() {
    if (!m_draft.isChanged) return true;
    const int answer = ShowDialogBox(messageText(messages::saveTitle), messageText(messages::saveQuestion),
                                     BoxIcon::Question, BoxButtons::YesNoCancel);
    // A save that is refused or broken off throws nothing out of guarded(), but leaves isChanged
    // set. So "yes" allows leaving only if the save went through, and cancelling gives false for
    // the same reason.
    if (answer == AnswerYes) guarded([this] { save(); })();
    return answer == AnswerNo || !m_draft.isChanged;
}

QString DesignerFrame::askName(const QString& heading, const QString& preset) {
    // The right is tested before the question, so nobody types a name in vain. An empty answer
    // comes back as empty, and both callers then do nothing.
    require(m_rights.CanInsert, messageText(messages::noRight));
    const QString name = askValue(heading, nameLabel, preset).trimmed();
    const QString objection = name.isEmpty() ? QString() : objectionToName(name);
    require(objection.isEmpty(), objection);
    return name;
}

void DesignerFrame::create() {
    const QString name = mayLeaveDraft() ? askName(m_look.create, {}) : QString();
    if (!name.isEmpty()) begin(copyOfDesign(blankDesign(), name));
}

// Changes that aren't saved go into the copy, and the original stays as it is stored.
void DesignerFrame::copy() {
    // The proposal is the old name with a 2 behind it: "Kala" gives "Kala2".
    const QString name = m_hasDraft ? askName(copyForm, m_draft.design.name() + u'2') : QString();
    if (name.isEmpty()) return;
    begin(copyOfDesign(m_draft.design, name));
    const TDualList& object = m_draft.design.object;
    // From here on object is that of the copy, since begin() has replaced the draft. Reports and
    // definitions with AType 0 get no hint about the kind of their documents.
    if (m_draft.design.isReport() || object.ByName(u"AType").toInt() == 0) return;
    hint(isKnownByVariant(object) ? keepsVariant.text().arg(object.ByName(u"AType"), object.ByName(u"VType"))
                                  : keepsKind.text().arg(object.ByName(u"SType"), object.ByName(u"AType")));
}

void DesignerFrame::hint(const QString& text) {
    m_hint->setText(text);
    m_hint->setVisible(!text.isEmpty());
}

// The empty m_storedName makes save() treat the draft as new and ask for the right to insert. It
// counts as changed from the start, because save() passes over an unchanged draft.
void DesignerFrame::begin(const Design& design) {
    draftReplaced(true);
    m_draft.design = design;
    m_storedName.clear();
    m_hasDraft = m_draft.isChanged = true;
    showDraft();
    showPage(1);
}

// Refusals come first, then the questions, then store(), so nobody is asked about a save that
// can't happen and nothing is written before all has been agreed to.
void DesignerFrame::save() {
    if (!m_draft.isChanged) return;
    const Design& design = m_draft.design;
    require(m_storedName.isEmpty() ? m_rights.CanInsert : m_rights.CanEdit, messageText(messages::noRight));
    // A name that the program opens by itself must stay exactly as it is; this comparison is
    // strict, while isRenamed goes by sameName().
    require(
        m_storedName.isEmpty() || design.name() == m_storedName || !opensByName(DmLocal().connection(), m_storedName),
        isNeeded.text().arg(m_storedName));
    const bool isRenamed = !m_storedName.isEmpty() && !sameName(design.name(), m_storedName);
    const QString objection = isRenamed ? objectionToName(design.name()) : QString();
    require(objection.isEmpty(), objection);
    // A new draft is measured against the definition that it was copied from, a stored one against
    // its present state in the database.
    const auto original = m_storedName.isEmpty() ? definition(design.copiedFrom) : definition(m_storedName);
    const TDualList kept = original ? original->object : TDualList();
    const bool hasOtherKind = isOfOtherKind(design, kept);
    require(!hasOtherKind || !isKnownByVariant(kept),
            keepsVariant.text().arg(kept.ByName(u"AType"), kept.ByName(u"VType")));
    // Another kind is allowed for a copy, which has no documents yet, and for a stored definition
    // as long as none were posted with it.
    require(!hasOtherKind || m_storedName.isEmpty() ||
                !definitionsThatPosted(DmLocal().connection()).contains(design.objectId()),
            hasDocuments);
    if (isRenamed && !agreesToLoseName(m_look.title, m_storedName)) return;
    if (!maySave() || !agreesToOverwrite()) return;
    store();
    // Both lines must come before reload(): it opens the definition under m_storedName, and it
    // would ask about dropping changes if isChanged were still set.
    m_storedName = design.name();
    m_draft.isChanged = false;
    reload();
    ShowAlert(messageText(messages::done));
}

// DesignVersion in the draft is the one it was read with, so a different one in the database means
// another save in between. A new draft has nothing to overwrite, and neither has one whose stored
// definition is gone.
bool DesignerFrame::agreesToOverwrite() {
    const std::optional<Design> stored = m_storedName.isEmpty() ? std::nullopt : loadDesign(m_storedName);
    if (!stored || stored->object.ByName(u"DesignVersion") == m_draft.design.object.ByName(u"DesignVersion"))
        return true;
    return confirm(savedMeanwhile, m_look.title, BoxIcon::Warning);
}

void DesignerFrame::remove() {
    // Nothing is stored yet, so deleting comes down to dropping the draft, and reload() asks about
    // that.
    if (m_storedName.isEmpty()) return reload();
    require(m_rights.CanDelete, messageText(messages::noRight));
    require(!opensByName(DmLocal().connection(), m_storedName), isNeeded.text().arg(m_storedName));
    require(!definitionsThatPosted(DmLocal().connection()).contains(m_draft.design.objectId()), hasPosted);
    if (!agreesToLoseName(m_look.title, m_storedName) || ShowConfirmBox(deleteQuestion) != AnswerYes) return;
    deleteDesign(m_draft.design.objectId());
    // Without this, reload() would try to open the definition that was just deleted and end in a
    // refusal.
    m_storedName.clear();
    m_draft.isChanged = false;
    reload();
    m_definitions->focusSearch();
}

void DesignerFrame::reject() {
    if (mayLeaveDraft()) DialogFrame::reject();
}

// The window's keys come before those of its editors and lists.
bool DesignerFrame::eventFilter(QObject* watched, QEvent* event) {
    // A key press can pass through several objects on its way; only the one at the widget with the
    // keyboard counts, so a key doesn't act twice. While a popup is open its keys stay with it.
    // Returning true keeps the key from the widget.
    if (event->type() != QEvent::KeyPress || watched != focusWidget() || QApplication::activePopupWidget())
        return false;
    return takesKey(*static_cast<QKeyEvent*>(event));
}

bool DesignerFrame::takesKey(const QKeyEvent& key) {
    // The order decides: Enter works even in an editor that takes every key, and all other keys
    // there stay with the editor. Elsewhere search, pages and tabs come before the keys of the
    // buttons.
    if (isEnter(key)) return enter();
    if (PropertySheet::takesEveryKey(focusWidget())) return false;
    if (isControlKey(key, Qt::Key_F)) return m_definitions->focusSearch(), true;
    const int page = latinDigit(QChar(char16_t(key.key()))).unicode() - u'0';
    // The limit on the code is needed because the cast keeps only 16 bits: Key_F2 is 0x01000031
    // and would become 0x31, the digit 1, so Ctrl+F2 would open page 1.
    if (heldKeys(key) == Qt::ControlModifier && key.key() <= 0xFFFF && page >= 1 && page <= m_tabs->count())
        return showPage(page), true;
    if (const int step = tabStep(key)) return showNextPage(step), true;
    return pressButtonOf(key);
}

// Enter goes on: from a list into what it chose, from an editor to the next.
bool DesignerFrame::enter() {
    // A button and a field of several lines use Enter themselves, so it is passed on to them.
    if (qobject_cast<QPushButton*>(focusWidget()) || qobject_cast<QPlainTextEdit*>(focusWidget())) return false;
    if (m_definitions->hasKeyboard()) {
        guarded([this] { openChosen(); })();
        // The keyboard moves to the page even if nothing new was opened, as when the chosen
        // definition is already the draft.
        return showPage(m_tabs->currentIndex() + 1), true;
    }
    // The page is asked first; only if it has no use for Enter does the keyboard go to the next
    // widget.
    return enterOnPage() || focusNextChild();
}
