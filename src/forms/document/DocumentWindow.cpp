// Opening, showing and closing. Keys, rows and unsaved work are in DocumentWindowEvents.cpp.
#include "forms/document/DocumentWindow.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/CurrencyNames.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/ActionLog.h"
#include "dialogs/WaitNotices.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBackground.h"
#include "forms/document/NextParty.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/goods/GoodsPane.h"
#include "posting/BookChanges.h"
#include "posting/vouchers/VoucherGrid.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/GridExport.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>
#include <QToolButton>

namespace {

// Side of the square picture field in pixels. A picture of 600 x 300 is shown as 120 x 60, since
// showPicture() keeps its proportions.
constexpr int pictureSize = 120;
// %1 is filled in where the phrase is used. The file name in noPicture stands between U+2066 and
// U+2069, which keep a left-to-right path in order inside a right-to-left sentence.
constexpr Phrase leaveUnsaved{u"اطلاعات برگه تغيير يافته و ذخیره نشده است\rآيا مايل به خروج از برگه مي باشيد ؟",
                              u"Data Was Not Saved \rDo You Want To Exit ?",
                              u"البيانات لم يتم حفظها \rهل تريد الخروج؟"},
    noFurtherWindow{u"امکان فراخواني فرم جديد نمي باشد",
                    u"No further window of this kind can be opened. Close one first",
                    u"لا يمكن فتح نافذة أخرى من هذا النوع. أغلق واحدة أولا"},
    isGone{u"این برگه پیدا نشد؛ شاید حذف شده باشد: %1", u"This document was not found; it may have been deleted: %1",
           u"لم يُعثر على هذا المستند؛ ربما حُذف: %1"},
    badKind{u"کد نوع برگه عدد نیست: %1", u"The code of a document kind is not a number: %1", u"رمز النوع ليس عددا: %1"},
    relinkQuestion{u"جهت مرتب سازی اسناد آیا مطمئنید ؟", u"Tie all voucher lines of this kind to this form?",
                   u"هل تريد ربط كل قيود هذا النوع بهذا النموذج؟"},
    hasNote{u"یادداشت دارد", u"Has a note", u"فيه ملاحظة"}, isFinal{u"قطعی", u"Final", u"نهائي"},
    rowsFilled{u"تعداد اقلام: %1", u"Items: %1", u"عدد البنود: %1"},
    noPicture{u"این فایل تصویر نیست: \u2066%1\u2069", u"This file is not a picture: %1",
              u"هذا الملف ليس صورة: \u2066%1\u2069"};

// Holds the windows between shown() and closed(). Activating a window moves it to the end, which
// is what topmost() relies on; mayOpen() counts the entries.
QList<DocumentWindow*>& windowsOnShow() {  // the last one is the topmost window
    static QList<DocumentWindow*> windows;
    return windows;
}

// Kinds of documents from the window's option, in the order AType, SType, VType. An empty part changes nothing.
void ReadTypeOption(TFormInfo& form, const QString& option) {
    // With fewer than two commas the whole option is ignored. "23,,5" sets AType to 23 and VType
    // to 5 and leaves SType as it is.
    if (option.count(u',') < 2) return;
    // The first members are references into the form, so the loop changes the form itself. The
    // last part takes all text behind the second comma: a fourth value makes it "3,4", for
    // example, which is refused as not a number.
    const std::pair<int&, QString> parts[] = {{form.AType, option.section(u',', 0, 0)},
                                              {form.SType, option.section(u',', 1, 1)},
                                              {form.VType, option.section(u',', 2)}};
    for (const auto& [kind, text] : parts) {
        bool isNumber = true;
        if (!text.trimmed().isEmpty()) kind = text.toInt(&isNumber);
        if (!isNumber) throw ScriptError(badKind.text().arg(text));
    }
}

// The kind of the document behind a voucher line. Lines of kind 23 may belong to a document of kind 22, and lines of
// 108 to one of 11. If there are documents of both kinds with this number, the lines' RasidNum tells which is meant.
int kindBehindVoucher(TFormInfo& form, const DocumentToShow& document) {
    // Only these two kinds have a related one; for any other the line's kind is the answer and no
    // query is needed.
    const int related = document.AType == 23 ? 22 : document.AType == 108 ? purchaseKind : 0;
    if (related == 0) return document.AType;
    TZyQuery found = sourceQuery(form);
    found.ExecSQL(
        sql("Select * From %c Where FactorNum=%n And SType=%n And AType In (%n,%n) And VType=%n And SanadYear=%n",
            form.BaseTable, CleanTextToInt64(document.MadrakNo), document.SType, document.AType, related,
            document.VType, session().ActiveYear));
    // Starts with the related kind if anything was found, and the loop corrects it. For a line of
    // kind 23, a lone document of kind 22 gives 22; if both exist and no RasidNum decides, the
    // result is 23. With nothing found it stays 23.
    int kind = found.atEnd() ? document.AType : related;
    for (; !found.atEnd(); found.next()) {
        const int stored = found.integer(u"AType");
        // A matching RasidNum settles the question at once, whatever the order of the records. 0
        // means that the line has no such number, so it must not be compared.
        if (document.RasidNum != 0 && found.hasField(u"RasidNum") && found.integer(u"RasidNum") == document.RasidNum)
            return stored;
        if (stored == document.AType) kind = stored;
    }
    return kind;
}

// Id of the document that the voucher line belongs to: where users number their own, another may have its number, too.
// 0: it can't be told.
qint64 documentBehindLine(TFormInfo& form, const DocumentToShow& document, const QString& ofKind) {
    if (document.RasidNum == 0) return 0;
    TZyQuery found = sourceQuery(form);
    found.ExecSQL(sql("Select * From %c Where FactorNum=%n And %c", form.BaseTable, CleanTextToInt64(document.MadrakNo),
                      inActiveYear(ofKind)));
    // If the table lacks one of the two columns, the loop ends before the first record and the
    // answer is 0.
    for (; !found.atEnd() && found.hasField(u"RasidNum") && found.hasField(u"FactorId"); found.next())
        if (found.integer(u"RasidNum") == document.RasidNum) return found.integer(u"FactorId");
    return 0;
}

// True: Page Down or Ctrl+End. They don't reach the grid, since they would skip rows.
bool jumpsPastRows(const QKeyEvent& key) {
    return key.key() == Qt::Key_PageDown || (key.key() == Qt::Key_End && heldKeys(key) == Qt::ControlModifier);
}

}  // namespace

DocumentWindow::DocumentWindow(const DocumentProfile& profile)
    : FormFrame(profile.frame), m_traits(profile), m_picture(new QLabel(this)) {
    // The picture keeps its fixed size but stays hidden until showPicture() has something to show.
    // The goods pane is added later, in built(), at position 0 and so in front of it.
    m_picture->setFixedSize(pictureSize, pictureSize);
    m_picture->setAlignment(Qt::AlignCenter);
    m_picture->hide();
    middle().addWidget(m_picture, 0, Qt::AlignTop);
    if (m_traits.goods == GoodsPicker::Buttons) keyStrip().setForFingers();
}

DocumentWindow::~DocumentWindow() {
    // Finds nothing if closed() has already removed the window. It matters for a window that is
    // destroyed without being closed, as topmost() would return a dangling pointer otherwise.
    windowsOnShow().removeOne(this);
    // An exception that leaves a destructor ends the program, so a failed release is only logged.
    try {
        m_state.lock.release();  // the document is still locked if the load event closed the window before it showed
    } catch (const std::exception& error) {
        qWarning("a document stays locked: %s", error.what());
    }
}

DocumentWindow* DocumentWindow::topmost() {
    return windowsOnShow().isEmpty() ? nullptr : windowsOnShow().last();
}

bool DocumentWindow::mayOpen() const {
    // Profiles are compared by address: windows are alike if they share one profile object, not if
    // their settings happen to be equal.
    const auto isAlike = [this](const DocumentWindow* other) { return &other->m_traits == &m_traits; };
    // This window isn't in the list before shown(), so the count covers the others. With a limit
    // of 2, one open window lets a second one in, and the third is refused.
    if (m_traits.mostWindows == 0 || std::ranges::count_if(windowsOnShow(), isAlike) < m_traits.mostWindows)
        return true;
    ShowInfoBox(noFurtherWindow);
    return false;
}

QString DocumentWindow::showForm(int objectId, const QString& option1, const QString& option2) {
    // Must be set before the base class shows the form.
    if (m_traits.mayStayOnTop && FormInfo.openedFor.FactorFNormalFlag) m_showing = Showing::OnTop;
    return mayOpen() ? FormFrame::showForm(objectId, option1, option2) : QString();
}

// Opens the document behind a voucher line. It finds out the document's kind and, if possible, its
// id, loads it by number through LoadMaster, and shows the window only if the load ended in edit
// mode.
void DocumentWindow::ShowFromSanad(const DocumentToShow& document) {
    // Stays set for shown(), which then puts the cursor into the marked field.
    m_state.FromSanadFlg = true;
    if (!mayOpen() || !prepare(document.ObjectId, {}, {})) return;
    FormInfo.SetValue("Master.FactorNum", document.MadrakNo);
    QString number;
    const int kind = m_traits.findsRelatedKinds ? kindBehindVoucher(FormInfo, document) : document.AType;
    const QString ofKind = kindCondition(document.SType, kind, document.VType);
    // Narrows the load below to one document where several share the number; 0 leaves the choice
    // to the number and kind. It is reset right after, so that later loads in this window aren't
    // bound to this id.
    m_state.wantedId = documentBehindLine(FormInfo, document, ofKind);
    ActionForm("LoadMaster", "FactorNum", ofKind, "False", number);
    m_state.wantedId = 0;
    // The load sets no window to show in this case, so the method ends without a message of its
    // own.
    if (FormInfo.GetValue(u"Variable.FactorLockTmp") == u"1") return;
    // Edit mode is the sign that the load found a document. Any other mode is reported as a
    // missing document.
    if (m_state.FactorMode == FmEditMode) {
        keepKinds(document, kind);
    } else {
        ++bookChanges;  // lists that still show the deleted document must be read again
        return ShowInfoBox(isGone.text().arg(document.MadrakNo));
    }

    WriteActionLog(FormInfo, CanViewOnly ? QStringLiteral("نمایش فاکتور") : QStringLiteral("ویرایش فاکتور"));
    showWindow();
    // Lines are refreshed only for a document that may be edited, whose voucher was found and
    // which has a new RasidNum. The grid gets both the old and the new number.
    if (!CanViewOnly && document.SanadFound && m_state.RasidNumNew != 0)
        RefreshGridFromDocument(document.ObjectId, document.RasidNum, m_state.RasidNumNew, document.SanadNum,
                                document.Grid);
}

// Gives the form the kinds of the opened voucher lines, so that a posting replaces these lines. If the document itself
// has another kind, that is kept for its save, which would make a second document otherwise.
void DocumentWindow::keepKinds(const DocumentToShow& document, int kind) {
    // For a line of kind 23 whose document is stored as 22, the form works with AType 23, while
    // ownKinds becomes "atype=22" and ownId holds the FactorId.
    FormInfo.SType = document.SType;
    FormInfo.AType = document.AType;
    FormInfo.VType = document.VType;
    if (kind == document.AType) return;
    m_state.ownId = FormInfo.GetValue(u"Master.FactorId");
    m_state.ownKinds = QStringLiteral("atype=%1").arg(kind);
}

void DocumentWindow::adjustContext() {
    if (m_traits.kindsFromOption) ReadTypeOption(FormInfo, Option2.trimmed());
    // No document is open here, so this user's locks are probably left over.
    if (m_traits.freesStaleLocks && !topmost()) releaseOwnDocuments(FormInfo.BaseTable);
    // Posting and script state lie outside the window, so what an earlier document left there must
    // be cleared before this one starts.
    postingState().PostingDate.clear();
    postingState().PostingYearMode.clear();
    LastSanadNum() = 0;
    scriptState().ReferenceCache = {};
    scriptState().LastReferenceName.clear();
    FormInfo.SetValue("Variable.VFactorMode", "1");
}

std::vector<ToolButton> DocumentWindow::toolButtons() const {
    // Windows without editing tools keep the help button alone.
    if (!m_traits.hasEditingTools) return {Tools::help};
    return {Tools::find,
            Tools::help,
            {"upload",
             {u"ورودی گزارش از اکسل", u"Import From Excel", u"استيراد التقرير من Excel"},
             {"ImportExcelNew"},
             u"ImportExcel"},
            Tools::hotKeys,
            {"table",
             {u"تنظيم صدور سند", u"Voucher template", u"قالب القيد"},
             {"ShowForm", FormInfo.Name.trimmed(), "5"},
             u"ShowSanadBuild"}};
}

void DocumentWindow::built() {
    // Without a fixed name in the profile, exportRows() gets an empty one, which stands for the
    // next free name.
    if (optionIs(u"ExportExcel", u"yes"))
        addTool("file-earmark-spreadsheet", phrases::exportToSheet,
                [this] { exportRows(m_traits.exportFile ? QString::fromUtf16(m_traits.exportFile) : QString()); });
    ShowFormBackground(m_picture, m_picture, FormInfo.BackgroundKind, FormInfo.Background);
    // 0 leaves the height from the form's definition in place.
    if (m_traits.rowHeight > 0) grid().setDefaultRowHeight(m_traits.rowHeight);
    if (m_traits.goods == GoodsPicker::Buttons) middle().insertWidget(0, newGoodsButtons(*this));
    if (m_traits.goods == GoodsPicker::Grids) middle().insertWidget(0, newGoodsGrids(*this, columnHandler()));
    if (TZyColumn* price = grid().table().ColumnByField(u"Fi"))  // another title by which pasted lists may name it
        price->Tag = hasSalePrices(FormInfo) ? QStringLiteral("sale price") : QStringLiteral("purchase price");
    m_look.begin();
    withCall<DocumentCall>(&findPercentages);
    connectGrid();
    refreshEditors();
    // First state of the header to compare with; shown() takes it again once the window is
    // complete.
    rememberHeader();
}

bool DocumentWindow::load() {
    // Lives until the method returns, so it spans the base class's load and the log entry.
    const FarBooksNotice notice;
    FormFrame::load();
    WriteActionLog(FormInfo, QStringLiteral("ورود به فاکتور"));
    return true;
}

void DocumentWindow::shown() {
    // Comes before the base class's part, so that topmost() already returns this window for
    // whatever runs there.
    windowsOnShow().append(this);
    documentFlags().ScriptAlive = true;
    FormFrame::shown();
    if (m_state.FromSanadFlg) focusMarkedField("1");
    showMarks();
    // These two steps come last: what the opening itself has changed must not count as the user's
    // unsaved work, or closing an untouched document would ask a question.
    grid().table().Modify = false;
    rememberHeader();
}

bool DocumentWindow::mayClose() {
    // The question appears only if there is unsaved work; a yes closes the window and drops that
    // work.
    if (!hasUnsavedWork() || confirm(leaveUnsaved, messageText(messages::attention), BoxIcon::Warning)) return true;
    typist().keepsChanges();
    // The field under the cursor gets its present text back if a party's code is typed there by mistake.
    if (const ColumnEditor* field = columnEditor(focusWidget())) typedKeys().entered = field->column().Value();
    return false;
}

// Undoes what shown() and the work on the document have set up. The lock is released here and not
// left to the destructor, so that others can have the document as soon as the window is closed.
void DocumentWindow::closed() {
    windowsOnShow().removeOne(this);
    postingState().PostingDate.clear();
    if (!FormInfo.GetValue(u"Variable.Bedf2").isEmpty()) FormInfo.SetValue("Variable.Bedf2", {});
    m_state.scannedUnits.documentLeft();
    m_state.lock.release();
    // Only profiles that keep column widths store the look; in the others, changes to it end with
    // the window.
    if (m_traits.keepsColumnWidths) m_look.store(false);
}

// Makes all voucher lines of the form's kinds open their document in this form, and not in another one that may be
// gone.
void DocumentWindow::relinkVouchers() {
    // All three must hold: the right to edit, a window that isn't for viewing only, and the user's
    // consent, since the update reaches many lines at once.
    if (!UserAccess.CanEdit || CanViewOnly || !confirm(relinkQuestion)) return;
    try {
        // The condition names the three kinds but no year, unlike the search in
        // documentBehindLine(), so lines of other years are changed too.
        companyQuery().RunSQL(sql("Update Documents Set ObjectNum=%n Where %c", FormInfo.ObjectId,
                                  kindCondition(FormInfo.SType, FormInfo.AType, FormInfo.VType)));
    } catch (const std::exception& error) {
        // This runs inside an event filter, and exceptions must not pass through Qt's event
        // handling.
        showError(error);
    }
}

bool DocumentWindow::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    // removeOne() is false for a window that isn't on show yet, so an early activation doesn't
    // enter it into the list ahead of shown().
    if (type == QEvent::WindowActivate && watched == this && windowsOnShow().removeOne(this)) {
        windowsOnShow().append(this);
        m_settings.showDecimals();
    }
    // Only a press on the strip's empty space counts: childAt() is null there, while a press on a
    // button goes its usual way.
    if (type == QEvent::MouseButtonPress && watched == &toolStrip() && m_traits.relinksByToolStrip &&
        !toolStrip().childAt(static_cast<QMouseEvent*>(event)->position().toPoint())) {
        relinkVouchers();
        return true;
    }
    // This press and the next one aren't swallowed; they still reach the base class and the
    // widget.
    if (type == QEvent::MouseButtonPress && watched == m_picture) showMaximized();
    if (type == QEvent::MouseButtonPress && watched == grid().viewport()) showBalanceNote({});
    // If the cell can't be finished, the wheel event is swallowed, so the grid doesn't scroll away
    // from the unfinished entry.
    if (type == QEvent::Wheel && watched == grid().viewport() && !finishCell()) return true;
    // Applies when the focus comes to a field outside the grid: the grid's cursor goes back to
    // column 1 of the same row.
    if (type == QEvent::FocusIn && m_traits.leavesInFirstColumn && watched == focusWidget() && !grid().hasKeyboard()) {
        grid().table().placeCursor(1, grid().table().currentRow());
        typist().opened();  // as after opening: the program has placed the cursor in this cell, not the user
    }
    // The base class sees the key first and may use it. Only what it leaves over is checked for
    // keys that jump past rows.
    if (FormFrame::eventFilter(watched, event)) return true;
    return type == QEvent::KeyPress && watched == focusWidget() && grid().hasKeyboard() &&
           jumpsPastRows(*static_cast<QKeyEvent*>(event));
}

int DocumentWindow::untouchedFrom() const {
    // Gives 1 only for a new document that has no unsaved work while the window isn't busy, and 0
    // otherwise.
    return m_state.FactorMode != FmNewMode || isBusy() || hasUnsavedWork() ? 0 : 1;
}

// Adds the document's data to what the base class supplies. The functions hold a pointer to this
// window, so the result must not outlive it.
PastedInto DocumentWindow::pastedInto() {
    PastedInto window = FormFrame::pastedInto();
    // Keeps the scanned units in step with the rows when a paste deletes some.
    window.beforeDeletion = [this](int row) { m_state.scannedUnits.rowDeleted(row); };
    window.day = FormInfo.GetValue(u"Master.FactorDate");
    window.party = FormInfo.GetValue(u"Master.SubjectCode").trimmed();
    window.vat = amountOrZero(FormInfo.GetValue(u"Master.ArzeshAfzoode"));
    // Gives "Ex" if the currency column is visible and either holds a value or the pasted titles
    // name a foreign currency. A hidden or absent column gives an empty text, whatever the titles
    // say.
    window.moneyIn = [this](const QStringList& titles) {
        const TZyColumn* currency = FormInfo.MasterColumn.ColumnByField(u"ExchangeName");
        const bool isForeign =
            currency && currency->Visible() && (!currency->Value().trimmed().isEmpty() || nameForeignCurrency(titles));
        return isForeign ? QStringLiteral("Ex") : QString();
    };
    // A list that is pasted behind a save has asked already.
    window.show = [this, show = window.show](ListProposal& list) {
        return !(list.isFile() && awaitsNextPaper() && beginsWithList()) && show(list);
    };
    return window;
}

// Returns a reference, so callers reset the number by assigning to it. With postsIntoLastVoucher
// that is the number in the posting state, which isn't the window's own, so a reset there isn't
// confined to this window.
int& DocumentWindow::LastSanadNum() {
    return m_traits.postsIntoLastVoucher ? postingState().MasterSaveSanadNum : m_lastSanadNum;
}

void DocumentWindow::showMarks() {
    const auto field = [this](const char* name) {
        return FormInfo.GetValue(QStringLiteral("Master.") + name).trimmed();
    };
    // A 1 in any of the three fields makes the document final.
    const bool final = field("FactorKind") == u"1" || field("FactorKind1") == u"1" || field("FactorKind2") == u"1";
    titleStrip().setBadge("chat-left-text", field("SanadDoc").isEmpty() ? QString() : hasNote.text());
    titleStrip().setBadge("lock", final ? isFinal.text() : QString());
}

void DocumentWindow::showRowCount(int count) {
    statusStrip().setFacts(rowsFilled.text().arg(count));
}

void DocumentWindow::showPicture(const QString& file) {
    // An empty name or a missing file isn't an error: the picture is just hidden.
    const bool exists = !file.isEmpty() && QFileInfo(userPath(file)).isFile();
    const QPixmap picture = exists ? QPixmap(userPath(file)) : QPixmap();
    // Comes before the throw, so a file that can't be read as a picture doesn't leave the previous
    // one on show.
    m_picture->setVisible(!picture.isNull());
    if (exists && picture.isNull()) throw ScriptError(noPicture.text().arg(file));
    if (exists) m_picture->setPixmap(picture.scaled(m_picture->size(), Qt::KeepAspectRatio, Qt::SmoothTransformation));
}
