// Opening and closing, and the panes that follow the current row. The search line and the keys are in BrowserKeys.cpp,
// sorting and grouping in BrowserOrder.cpp.
#include "forms/accounts/browser/BrowserWindow.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/Definition.h"
#include "catalog/Options.h"
#include "catalog/menus/Menus.h"
#include "dialogs/WaitNotices.h"
#include "dialogs/details/GetRow.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "forms/accounts/browser/BrowserPanes.h"
#include "forms/accounts/commands/RelationTicks.h"
#include "forms/accounts/tree/CodeTree.h"
#include "forms/frame/SearchStrip.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sheets/GridExport.h"
#include "sqlserver/Collation.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QToolButton>

namespace {

// Milliseconds between two ticks of m_figuresDue. A tick reads one portion of the late figures, so
// the window can answer keys between portions.
constexpr int betweenFigures = 15;

constexpr Phrase searchHint{u"کد یا بخشی از نام؛ چند کلمه را با + جدا کنید",
                            u"Code or part of a name; join words with +", u"الرمز أو جزء من الاسم؛ افصل الكلمات بـ +"},
    noCodes{u"در این سطح هنوز کدی نیست", u"There is no code on this level yet", u"لا يوجد رمز في هذا المستوى بعد"},
    codeCount{u"%1 کد", u"Codes: %1", u"%1 رمز"},
    toSheet{u"خروجي گزارش به اکسل", u"Export Report to Excel", u"تصدير إلى Excel"},
    lookHint{u"امکان ايجاد تغييرات در قلم (فونت) و رنگ فرم", u"Change Font and Color of the Form",
             u"تغيير خط النموذج ولونه"},
    clickTitle{u"كاربر محترم ، برای تغییر فونت یا رنگ برروی ستون مورد نظر قرار گرفته کلید موس را بفشارید.",
               u"Dear User, To change Font or Color, move on desired column then click the mouse",
               u"عزيزي المستخدم ، لتغيير الخط أو اللون ، قم بالانتقال إلى العمود المطلوب ثم انقر فوق الماوس"};

const ToolButton details{"info-circle", {u"جزئیات (Alt+J)", u"Details (Alt+J)", u"تفاصيل (Alt+J)"}, {"ShowDetail"}};

ToolButton printSettings() {
    const QString form = session().CurrentLanguageId == 3 ? "TanzimatChapAr" : "TanzimatChap";
    return {"sliders",
            phrases::printSettings,
            {"Execute", "SaveObjectId=\rSaveBodyGrid=\rShowObject=" + form + "\rPageSizeLoad="},
            u"PrintSetting"};
}

// Name of the customer, supplier or employee with that code.
QString partyOf(const QString& code) {
    // Empty for an empty code, for one that isn't a person's and for a code with children.
    // sayNothingFound() takes an empty answer to mean that the text is no party's code.
    const CodedTable accounts("Subject", {});
    return !code.isEmpty() && isPerson(code) && !accounts.hasChildren(code) ? accounts.nameOf(code) : QString();
}

}  // namespace

// The profile is kept as a reference, so it must outlive the window.
BrowserWindow::BrowserWindow(const BrowserProfile& profile)
    : FormFrame(profile), m_traits(profile), m_search(new SearchStrip(searchHint, this)) {
    toolStrip().addPane(m_search);
    setTabOrder(panels().gridTop, m_search->EdtSearch);
    setTabOrder(m_search->EdtSearch, &grid());
    connectSearchLine();
}

// The grid is still there when the members of this class are gone. A signal that it sent while the
// window is torn down would run the lambdas of built(), which use m_list.
BrowserWindow::~BrowserWindow() {
    grid().disconnect(this);
}

QString BrowserWindow::showForm(int objectId, const QString& option1, const QString& option2) {
    scriptState().LastKey = 0;
    FormFrame::showForm(objectId, option1, option2);
    const TEvents& event = FormInfo.OnExitForm;
    // pickRow() sets m_picked before it closes the window, and that flag decides whether the
    // definition's exit event runs and can fill Answer. Closed in another way, the window returns
    // Answer as it stands.
    if (m_picked) ActionForm(event.EventName, event.Param1, event.Param2, event.Param3, Answer);
    return Answer;
}

// Searching and picking don't wait for the stock figures; every other command finds them in the grid.
void BrowserWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                               QString& result) {
    static const QStringList quick{"ShowSubject", "SearchKhas", "SearchKhasFast", "SelectSubject",
                                   "SelectRow",   "Cancel",     "Close"};
    // m_list is empty until built(). For a quick command isDue() still decides, by the first
    // parameter, whether the figures are needed after all. Execute, say, isn't in the list and has
    // them read before it starts.
    if (m_list && (!quick.contains(name) || m_list->figures.isDue(p1))) m_list->figures.readAll();
    FormFrame::ActionForm(name, p1, p2, p3, result);
}

void BrowserWindow::readSomeFigures() {
    if (isRunningEvent()) return;
    try {
        if (!m_list->figures.readSome()) m_figuresDue.stop();
    } catch (const std::exception& error) {
        // Stopped before the problem is shown, or the next tick could run into the same error and
        // report it again.
        m_figuresDue.stop();
        showProblem(reasonOf(error));
    }
}

FormLayout BrowserWindow::buildLayout() {
    GridTable& rows = grid().table();
    FormLayout layout;
    if (m_traits.hasStockColumns)
        addStockColumns(rows);
    else
        layout = FormFrame::buildLayout();
    // Must be in the grid before built() makes the CodeList, which takes its select list from the
    // columns once. Without it currentParent() and isGroup() would have no parent to read.
    addHiddenField(rows, QStringLiteral("ParentCode"));
    return layout;
}

std::vector<ToolButton> BrowserWindow::toolButtons() const {
    std::vector<ToolButton> buttons;
    if (!m_traits.keepsFirstList) buttons = {Tools::find, Tools::findNext, Tools::findPrior};
    if (!FormInfo.OnDetail.EventName.trimmed().isEmpty()) buttons.push_back(details);
    buttons.insert(buttons.end(), {printSettings(), Tools::help, Tools::hotKeys});
    return buttons;
}

void BrowserWindow::built() {
    if (session().CurrentLanguageId == 2 && sqlserver::withPersianLetters(FormInfo.Caption) == u"لیست کالاها")
        setTitle(FormInfo.Caption = "Goods List");
    m_list.emplace(FormInfo, m_traits);
    // Runs after a fill and after drop(). While the window isn't visible yet, showCurrentRow()
    // returns at once, and shown() makes up for it.
    m_list->onFilled = [this] {
        m_figuresDue.start(betweenFigures);
        showCurrentRow();
    };
    connect(&m_figuresDue, &QTimer::timeout, this, [this] { readSomeFigures(); });
    m_list->onLevel = [this](const QString& path) {
        setTitle(FormInfo.Caption.trimmed() + (path.isEmpty() ? QString() : " / " + path));
    };
    GridTable& rows = grid().table();
    grid().setRowLook([this](int row) { return m_list->isGroup(row) ? RowLook::Group : RowLook::Data; });
    rows.AdvOptions &= ~(EnterNext | CanExtend | CanInsert | CanDelete);
    rows.Readonly = !UserAccess.CanEdit && FormInfo.DataType == u"Detail";
    for (const QString& field :
         {m_list->codeColumn(), m_list->table.kind() + "Name"})  // code and name change in the editor only
        if (TZyColumn* column = rows.ColumnByField(field)) column->ReadOnly = true;
    rows.OnTitleClick = [this](TZyColumn& column, int, int) {
        // m_look gets the click first: one that it takes for choosing a font or colour must not
        // sort the rows too.
        if (!m_look.takesClick(column)) sortBy(column);
        return column.Value();
    };
    const std::optional<MenuEvent> insert = keyEvent(FormInfo, QStringLiteral("Ins"));
    grid().setEmptyNote(noCodes, insert ? "Ins: " + insert->Caption : QString());
    connect(&grid(), &TZyStringGrid::currentChanged, this, [this] { showCurrentRow(); });
    connect(&grid(), &TZyStringGrid::doubleClicked, this, [this] { pressEnterKey(); });
    if (optionIs(u"ExportExcel", u"yes")) addTool("file-earmark-spreadsheet", toSheet, [this] { exportToSheet(); });
    if (optionIs(u"DesignFormKey", u"yes") && !m_traits.hasStockColumns) m_look.addButton(lookHint, clickTitle);
    if (m_traits.groupsRows) addGroupButton();
    addBackground();
    m_search->setVisible(FormInfo.OnDetail.Param3 != u"^");
    m_look.begin();
}

// What a user typed into a document is never a condition, whatever it holds.
void BrowserWindow::takeCondition() {
    QString condition = FormInfo.openedFor.SearchCondition;
    // An option such as Kind=3 is a condition, unless the opener gave one or the text was typed.
    // std::exchange empties Option1, so load() finds it blank and takes the event's first
    // parameter instead. Left there, the condition would be passed on as a code as well.
    if (Option1.contains(u'=') && condition.isEmpty() && !FormInfo.openedFor.SearchTextGiven)
        condition = FormInfo.ExpandSqlText(std::exchange(Option1, {}), false);
    m_list->condition = condition;
}

// The options win over the event's parameters, and its third parameter goes in as the second.
bool BrowserWindow::load() {
    const TEvents event = FormInfo.OnLoadForm;
    takeCondition();
    const bool runsScript = event.EventName == u"Functions" || event.EventName == u"Execute";
    if (Option1.isEmpty() || (runsScript && FormInfo.openedFor.SearchTextGiven))  // a searched text is no script
        Option1 = event.Param1.contains(u'[') ? FormInfo.ExpandSqlText(event.Param1, true) : event.Param1;
    if (Option2.isEmpty()) Option2 = event.Param3;
    {
        const FarBooksNotice notice;
        QString ignored;
        ActionForm(event.EventName, Option1, event.Param3, Option2, ignored);
    }
    // ShowChildSubject() sets FoundInf even for an empty level, so a group without codes still
    // opens. SearchSubjectText() clears it when no step finds a row, and then a message takes the
    // place of the list.
    if (!m_list->FoundInf) return sayNothingFound(), false;

    // Has to follow the opening action, whose statement it keeps, and precede the user's searches:
    // SearchSubjectText() tells by it whether the window is still opening.
    m_list->finishOpening();
    if (m_list->ParentCode.isEmpty()) m_list->ParentCode = topCode;
    m_state.BaseCode = m_list->ParentCode;
    m_state.CanSelect = !sameName(Option2.trimmed(), u"True");
    m_state.linkedCodes = linkedCodesOf(grid().table(), *m_list);
    TZyColumn* sorted = grid().table().ColumnByField(m_list->OrderBySubject);
    if (m_state.FlagSortFirst && sorted && sorted->RealCol() > 1) sortBy(*sorted);
    return true;
}

FormFrame::Showing BrowserWindow::showing() const {
    const bool onTop = m_traits.mayStayOnTop && optionIs(u"FactorFNormal", u"on");
    return onTop ? Showing::ModalOnTop : Showing::Modal;
}

// The title tells where it was typed: an amount may have got where the till's code belongs. A party's code among goods
// is no mistyped one: behind a forgotten save the next document was begun. So nothing stays there to be mended, and the
// rows can be saved.
void BrowserWindow::sayNothingFound() {
    static constexpr Phrase canBeAdded{
        u"F2 فهرست را باز می‌کند، و در آن می‌توان مورد تازه افزود.",
        u"F2 opens the list, where a new one can be added.", u"يفتح F2 القائمة، وفيها يمكن إضافة جديد."},
        comesBack{u"با Esc کد %1 برمی‌گردد.", u"Esc brings %1 back.", u"بمفتاح Esc يعود الرمز %1."},
        isPartys{u"%1 کد «%2» است، نه کد کالا.", u"%1 is the code of \"%2\", not of an item.",
                 u"%1 هو رمز «%2» وليس رمز صنف."};
    // Three outcomes. Without a typed text the box holds just the plain message. A text not known
    // as a party's sets isUnknown, and the box adds that a new one can be entered and which code
    // Esc brings back. A party's code typed where goods are asked for leaves isUnknown false, and
    // the box names the party.
    const QString text = FormInfo.openedFor.SearchTextGiven ? typedCode().text : QString(),
                  party = m_list->table.holdsGoods() ? partyOf(text) : QString();
    typedCode().isUnknown = !text.isEmpty() && party.isEmpty();
    const bool hasPlace = !text.isEmpty() && !typedCode().place.isEmpty();
    QString said = messageText(messages::nothingFound);
    if (typedCode().isUnknown) {
        // U+2068 and U+2069 isolate the typed text, so that its direction doesn't disturb the
        // Persian or Arabic around it. One arg() call with three values fills the places in a
        // single pass, so a %1 within the typed text stays as typed.
        said = QStringLiteral("\u2068%1\u2069: %2\r%3").arg(text, said, canBeAdded);
        if (const QString& before = typedCode().before; !before.isEmpty())
            said += u'\r' + comesBack.text().arg(u'\u2068' + before + u'\u2069');
    } else if (!party.isEmpty()) {
        said += u'\r' + isPartys.text().arg(text, party);
    }
    ShowDialogBox(hasPlace ? typedCode().place : FormInfo.Caption.trimmed(), said, BoxIcon::Information,
                  BoxButtons::One);
    scriptState().LastKey = escapeKey;  // the caller leaves its cursor where it is
}

// Any group or name may have been typed into a document; what its fields choose from stands in their buttons.
QStringList BrowserWindow::groupsOfOpener() const {
    if (!FormInfo.openedFor.SearchTextGiven) return {m_state.BaseCode};
    if (!opener()) return {};
    QStringList groups;
    const GridTable* parts[] = {&opener()->FormInfo.MasterColumn, opener()->FormInfo.Grid};
    for (const GridTable* fields : parts)
        for (int index = 0; index < fields->columnCount(); ++index) {
            // A field whose button opens a definition with this window's DataType and has 1100 as
            // Param2 adds 1100; a field that chooses from another kind of data adds nothing.
            // Buttons without a Param2 are passed over before their definition is looked up.
            const TEvents& button = fields->column(index).OnButton;
            const auto chooser = button.Param2.isEmpty() ? nullptr : definition(button.Param1.trimmed());
            if (chooser && sameName(chooser->object.ByName(u"DataType"), FormInfo.DataType)) groups += button.Param2;
        }
    return groups;
}

void BrowserWindow::shown() {
    recordWindowWidths() = {};
    m_state.documentsGroups = groupsOfOpener();
    setSearchText(m_list->SearchFromSanad.trimmed());
    // The cursor goes to its place first; showCurrentRow() then fills the status line and the
    // panes for that row, which it couldn't do while the window was hidden.
    followDocument();
    showCurrentRow();
    FormInfo.openedFor.SearchTextGiven ? focusRows() : focusSearchLine();
}

// Opened from a row of an invoice that has its item already, the cursor starts on that item.
void BrowserWindow::followDocument() {
    const GridTable* document = services().documents->onShow();
    if (document && m_list->table.holdsGoods() && !FormInfo.openedFor.SearchTextGiven)
        m_list->goTo(document->GetByName(u"MaterialCode", document->currentRow()).trimmed());
}

void BrowserWindow::showCurrentRow() {
    if (!isVisible()) return;
    try {
        const GridTable& rows = grid().table();
        // Row 0 holds the titles, and an empty list still has a blank row 1. So 8 rows count as 7
        // codes, but 2 rows without a code in row 1 count as 0.
        statusStrip().setFacts(codeCount.text().arg(m_list->codeAt(1).isEmpty() ? 0 : rows.rowCount() - 1));
        refreshEditors();
        if (m_detail && !m_detail->isHidden()) {  // a cashier picks staff and banks, too: their numbers aren't his
            const bool may = isOpenToUser("SubjectView1") || mayChangeHere(*m_list, m_state);
            m_detail->showCode(FormInfo,
                               may ? rows.GetByField(FormInfo.OnDetail.Param1, rows.currentRow()) : QString());
        }
        if (m_history) m_history->showLinesOf(rows);
    } catch (const std::exception& error) {  // at every step of the cursor a box would be a trap
        showProblem(reasonOf(error));
    }
}

void BrowserWindow::pickRow() {
    m_picked = true;
    closeWindow();
}

void BrowserWindow::toggleDetail() {
    if (FormInfo.OnDetail.EventName.trimmed().isEmpty()) return;
    // Decided before the pane is made, while a missing one still counts as closed.
    // showCurrentRow() comes last because it fills the pane only when it isn't hidden.
    const bool opens = !m_detail || m_detail->isHidden();
    if (!m_detail) middle().addWidget(m_detail = new CodeDetailPane(this));
    m_detail->setVisible(opens);
    showCurrentRow();
}

void BrowserWindow::showHistory() {
    if (!m_history) column().insertWidget(column().indexOf(&keyStrip()), m_history = new HistoryPane(this));
    showCurrentRow();
}

GridTable* BrowserWindow::history() {
    return m_history ? &m_history->table() : nullptr;
}

// The grid stays behind the tree with the row of the chosen node, so that every command finds its current row.
void BrowserWindow::showTree(const CodeNodes& nodes) {
    if (!m_tree) middle().insertWidget(0, m_tree = new CodeTree(this), 1);
    // Choosing a node asks the list for that one code. showWhere() leaves the remembered listings
    // alone, so repeat() still lists what it would have listed before the choice.
    m_tree->onChosen = [this](const QString& code) {
        m_list->showWhere(sql("%i=%s", m_list->table.codeField(), code));
    };
    m_tree->setNodes(nodes);
    grid().hide();
}

TreeFace* BrowserWindow::tree() {
    return m_tree;
}

void BrowserWindow::exportToSheet() {
    // Figures that the timer hasn't read yet would be missing in the sheet.
    m_list->figures.readAll();
    if (!m_traits.hasStockColumns) return exportRows();
    QString file;
    GetNewExcelFileName(file);
    if (ExportGridToXls(grid().table(), file)) tellOfFile(phrases::sheetSaved, file);
}

void BrowserWindow::closed() {
    // Neither timer may fire into a closed window, where a tick would still set off work on its
    // rows.
    m_pause.stop();
    m_figuresDue.stop();
    // The columns of stock aren't the definition's, so their look isn't stored. The flag tells
    // whether clicks on titles have sorted the rows.
    if (!m_traits.hasStockColumns) m_look.store(!m_sortKeys.isEmpty());
}
