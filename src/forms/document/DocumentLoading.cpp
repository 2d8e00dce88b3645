#include "forms/document/DocumentLoading.h"

#include "actions/ScriptError.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/PaperName.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "forms/document/StoredPacks.h"
#include "forms/document/commands/prices/BilledPrices.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/document/saving/DocumentStore.h"
#include "forms/document/saving/RowRecords.h"
#include "forms/frame/FormFrame.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>
#include <QThread>

namespace {

// ExtentionType of fields that a new document takes over from an earlier one; their Extention is the SQL condition for
// that one.
constexpr int carriedField = 11;
constexpr std::chrono::milliseconds longestPosting(1500);
constexpr Phrase withoutVoucher{u"       خطا      برگه فاقد سند موجود است به شماره %1 %2",
                                u"     Warning     There is a document without its voucher: %1 %2",
                                u"     تحذير     يوجد مستند بلا قيد رقمه %1 %2"},
    nothingToCopy{u"برگه‌ای با شماره %1 نیست.", u"There is no document number %1.",
                  u"لا يوجد مستند برقم %1."};

QString ofHeaderOrOfNone(const DocumentCall& call, const QString& condition) {
    const QString headers = call.form.BaseTable;
    return sql(
        "(%c) And (FactorId In (Select FactorId From %c Where %c) Or "
        "Not Exists (Select 1 From %c h Where h.FactorId=%c.FactorId))",
        condition, headers, condition, headers, call.form.TableName);
}

TZyQuery selectRows(const DocumentCall& call, const QString& condition) {
    TZyQuery rows = call.query();
    const char* order = hasColumn(call, call.form.TableName, u"FacCode") ? " Order By FacCode" : "";
    rows.ExecSQL(sql("Select * From %c Where %c%c", call.form.TableName, condition, order));
    return rows;
}

QString ofLines(const DocumentCall& call) {
    QStringList kinds;
    for (const DocumentKinds& line : kindsOfLines(call, {call.form.SType, call.form.AType, call.form.VType}))
        kinds << sql("(SType=%n And AType=%n)", line.sType, line.aType);
    return kinds.join(QStringLiteral(" Or "));
}

// SQL condition for the rows of a header. Where a row of the grid has several records, these may have other kinds than
// their header, as the two halves of a transfer do.
QString rowsOfHeader(const DocumentCall& call, const TZyQuery& header, const QString& number, const QString& headers) {
    const QString lines = recordsPerRow(call) == 1 ? QString() : ofLines(call);
    const QString own = lines.isEmpty() ? headers : sql("SanadYear=%n And (%c)", header.text(u"SanadYear"), lines);
    const QString rows = sql("%c And (%c)", number, own);
    if (!header.hasField(u"FactorId") || !hasColumn(call, call.form.TableName, u"FactorId")) return rows;
    return sql("%c And (FactorId=%n Or Not Exists (Select 1 From %c h Where h.FactorId=%c.FactorId))", rows,
               header.text(u"FactorId"), call.form.BaseTable, call.form.TableName);
}

// Whether the header has rows that this form doesn't show, so that a save would delete them. Rows of the kinds that the
// save writes anew don't count.
bool hasOtherRows(const DocumentCall& call, const TZyQuery& header, const QString& rows) {
    const QString lines = ofLines(call);
    return header.hasField(u"FactorId") && hasColumn(call, call.form.TableName, u"FactorId") &&
           call.query().ExecSQL(sql("Select Top 1 FactorId From %c Where FactorId=%n And Not (%c) And Not (%c)",
                                    call.form.TableName, header.text(u"FactorId"), rows,
                                    lines.isEmpty() ? "1=0" : lines)) > 0;
}

void emptyRows(GridTable& grid) {
    const QScopedValueRollback quiet(grid.FirstShow, false);
    grid.Readonly = false;
    grid.Clear();
    grid.setRowCount(2);
}

QString cellText(const TZyColumn& column, const QString& stored) {
    if (column.ColumnType == EtBoolean) return isTrue(stored) ? QStringLiteral("-") : QString();
    return column.isDate() ? dateFromDatabase(stored) : stored;
}

bool keepsEarlierValue(const TZyColumn& column, const DocumentProfile& profile) {
    if (sameName(column.FieldName, u"FacCode")) return profile.keepsFirstRowKey;
    if (column.ColumnType == EtBoolean || column.isDate()) return false;
    return profile.firstRecordWins || column.FieldKind == fkInternalCalc;
}

// Puts one of several records into the row that shows them all. In a computed column, the ending D2 means the second
// record: "PriceD2" shows that record's Price.
void mergeRecord(const DocumentCall& call, const TZyQuery& record, int row, int line) {
    GridTable& grid = call.grid();
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.FieldName.isEmpty() || (column.FieldKind != fkData && column.FieldKind != fkInternalCalc)) continue;
        const QString earlier = grid.cell(index, row);
        const bool filled = line > 1 && !earlier.isEmpty() && textToNumber(earlier) != 0.0;
        if (filled && keepsEarlierValue(column, call.profile)) continue;
        grid.setCell(index, row, cellText(column, record.text(column.FieldName).trimmed()));
    }
    const QString ending = QStringLiteral("D%1").arg(line);
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.FieldKind != fkCalculated || !column.FieldName.endsWith(ending, Qt::CaseInsensitive)) continue;
        const QString base = column.FieldName.chopped(2);
        grid.setCell(index, row, record.hasField(base) ? record.text(base) : grid.GetByField(base, row));
    }
}

// Fills the grid with the stored records, `lines` to each row. If the last row lacks some, the last record stands in
// for them.
void fillRows(const DocumentCall& call, TZyQuery& records, int lines) {
    GridTable& grid = call.grid();
    emptyRows(grid);
    if (lines == 1) {
        grid.FillGrid(records, false);
        return dropPacksThatDontFit(grid);
    }
    const int rows = (records.recordCount() + lines - 1) / lines;
    grid.setRowCount(std::max(rows, 1) + 1);
    for (int row = 1; row <= rows; ++row) {
        for (int line = 1; line <= lines; ++line) {
            records.setRecNo(std::min((row - 1) * lines + line, records.recordCount()));
            mergeRecord(call, records, row, line);
        }
    }
    dropPacksThatDontFit(grid);
}

void carryValuesOver(const DocumentCall& call, bool acrossYears) {
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index) {
        TZyColumn& field = call.form.MasterColumn.column(index);
        field.setValue(field.Default);  // hidden fields have no editor that would set the default
        if (field.ExtentionType != carriedField) continue;
        const QString condition = call.form.ExpandSqlText(field.Extention, false),
                      where = acrossYears && !condition.isEmpty() ? condition : inActiveYear(condition);
        const QString newest = sql("Select Top 1 %c From %c Where %c Order By FactorNum Desc", field.FieldName,
                                   call.form.BaseTable, where);
        TZyQuery earlier = call.query();
        const bool isFirst = earlier.ExecSQL(newest) == 0;
        // The year's first sale follows the last one of the year before, which has books of its own.
        const auto lastYear = isFirst && acrossYears && field.Visible() ? lastYearsBooks() : nullptr;
        field.setValue(lastYear ? TZyQuery(lastYear.get()).ExecSQLScaler(newest, field.FieldName)
                                : earlier.text(field.FieldName));
    }
}

void becomeNew(DocumentCall& call) {
    call.state.lock.release();
    call.view.typist().begins();
    call.view.showBalanceNote({});
    call.state.FactorMode = FmNewMode;
    call.state.MasterSubjectCode.clear();
    call.state.storedRows = {};
    call.state.hasUnreadRows = false;
    call.state.mayCountTwice.clear();
    call.state.begunFrom = 0;
}

void startNew(DocumentCall& call, bool carriesAcrossYears) {
    StoreAbove(call).giveUsualBack();
    dynamic_cast<FormFrame&>(call.window).takeSettings();
    becomeNew(call);
    call.state.rest = {};
    call.state.card = {};
    emptyRows(call.grid());
    call.form.MasterColumn.ClearValues();
    carryValuesOver(call, carriesAcrossYears);
}

// The cursor's place before the same document is loaded again, as after a save. The cursor goes back there: in the
// first row, text typed next would replace stored goods.
struct Cursor {
    explicit Cursor(const DocumentCall& call)
        : row(call.grid().currentRow()),
          col(call.grid().currentCol()),
          isInNewRow(row > 1 && !isStoredRow(call, row)) {}

    void takeBack(GridTable& grid) const {
        const int last = grid.rowCount() - 1;
        grid.placeCursor(col, std::min(row, last));
        if (!isInNewRow || row <= last || !grid.OnEndRow) return;
        grid.OnEndRow(*grid.ColumnByCol(1), 1, last);
        grid.placeCursor(col, grid.rowCount() - 1);
    }

    int row, col;
    // The cursor is in a row that a save skips, so it must be added again. It may hold defaults, or an item's name
    // without its code.
    bool isInNewRow;
};

void present(DocumentCall& call, const std::optional<Cursor>& cursor = {}) {
    call.state.scannedUnits.documentLeft();
    call.state.scannedRows.clear();
    call.state.countedPieces.reset();
    call.state.hasScans = false;
    call.form.own<PricedFor>() = PricedFor::of(call);
    GridTable& grid = call.grid();
    call.form.chosenCodes.clear();
    colourDocumentRows(grid);
    grid.placeCursor(1, 1);
    if (cursor) cursor->takeBack(grid);
    grid.CalCulateFooter();
    call.window.refreshEditors();
    call.view.showMarks();
    call.view.markSaved();
}

// Warns of an invoice without a voucher. A colleague may just be saving one, so the warning first waits for as long as
// a posting takes.
void warnOfMissingVoucher(const DocumentCall& call) {
    const bool hasInvoices = !sameName(call.form.BaseTable, u"Sahm");  // Sahm is the table of share documents
    if (!call.profile.warnsOfMissingVoucher || !hasInvoices || isSet(Marker::NoVoucherWarning)) return;
    TZyQuery found = call.query();
    const QString statement = sql(
        "Select Top 1 FactorNum,AType,ATypeText From %c Where %c And (SanadNum=0 Or SanadNum Is Null) And AType In (%n,%n) "
        "And FactorNote<>%u And SubjectCode<>'114'",
        call.form.BaseTable, inActiveYear(), saleKind, purchaseKind, QStringLiteral("فاکتور ابطالي"));
    if (found.ExecSQL(statement) == 0) return;
    const QString number = found.text(u"FactorNum"), kind = found.text(u"ATypeText");
    const QString same = statement + sql(" And FactorNum=%n And AType=%n", number, found.text(u"AType"));
    static QString lastTold;  // SQL for the invoice of the last warning; the same warning needs no further wait
    for (const QDeadlineTimer posting(longestPosting); lastTold != same && !posting.hasExpired(); QThread::msleep(20))
        if (found.ExecSQL(same) == 0) return;
    lastTold = same;
    ShowInfoBox(withoutVoucher.text().arg(number, kind).trimmed());
}

int keepDocument(DocumentCall& call, const QString& numberField) {
    call.setHeader(numberField, QString::number(call.state.MasterNum));
    return call.state.MasterNum;
}

// Id of the document that a load means, where several have its number: the caller's wantedId, else the id of the stored
// document on show. 0: not known.
qint64 meantId(const DocumentCall& call) {
    if (call.state.wantedId != 0) return call.state.wantedId;
    return call.state.FactorMode == FmEditMode ? CleanTextToInt64(call.header(u"FactorId")) : 0;
}

// Narrows the condition to one of the headers found. With the option Serial2User, users have documents of the same
// number: without the meant one, the user's own comes first.
QString ofMeantOne(TZyQuery& headers, const QString& documents, qint64 meant) {
    if (headers.recordCount() < 2 || !headers.hasField(u"FactorId")) return documents;
    if (!headers.locate(QStringLiteral("FactorId"), QString::number(meant)) && headers.hasField(u"UserId") &&
        optionIs(u"Serial2User", u"on"))
        headers.locate(QStringLiteral("UserId"), QString::number(session().CurrentUserId));
    return sql("%c And FactorId=%n", documents, headers.text(u"FactorId"));
}

std::optional<int> wholeNumber(DocumentCall& call, const QString& field, const QString& text) {
    try {
        return int(documentNumberIn(text));
    } catch (const ScriptError& error) {
        refuse(call, {reasonOf(error), field});
        return {};
    }
}

}  // namespace

bool hasColumn(const DocumentCall& call, const QString& table, QStringView column) {
    static QHash<QString, QStringList> known;
    TZyQuery query = call.query();
    QStringList& names = known[query.connection()->catalog() + u'.' + table];
    if (names.isEmpty()) {
        query.ExecSQL(sql("Select Top 0 * From %c", table));
        for (int field = 0; field < query.fieldCount(); ++field) names << query.rows().column(field).name;
    }
    return names.contains(column, Qt::CaseInsensitive);
}

QString documentCondition(const DocumentCall& call, const QString& condition, qint64 known) {
    const QString ofYear = inActiveYear(condition);
    if (!call.profile.loadsOwnNumbers || !optionIs(u"Serial2User", u"on")) return ofYear;
    const QString orKnown = known == 0 ? QString() : sql(" or FactorId=%n", known);
    return sql("(%c) and (UserId=%n%c)", ofYear, session().CurrentUserId, orKnown);
}

int LoadMaster(DocumentCall& call, const QString& numberField, const QString& typed, const QString& condition) {
    call.setValue("Variable.FactorLockTmp", "0");
    documentFlags().ScriptAlive = true;
    const std::optional<int> number = wholeNumber(call, numberField, typed);
    if (!number) return keepDocument(call, numberField);

    const qint64 meant = meantId(call);
    const QString documents = documentCondition(call, condition, meant);
    TZyQuery header = call.query();
    const auto readHeader = [&](const QString& among) {
        return header.ExecSQL(
            sql("Select * From %c Where (%c=%n) And %c", call.form.BaseTable, numberField, *number, among));
    };
    const int found = readHeader(documents);
    const QString ofOne = ofMeantOne(header, documents, meant);
    std::optional<Cursor> cursor;
    if (found == 0) {
        startNew(call, false);
    } else if (call.state.lock.take(
                   {call.form.BaseTable, numberField, QString::number(*number), ofOne, call.form.SourceType})) {
        // In a network, the lock's former holder may have saved the document since it was read.
        if (inNetwork() || found > 1) readHeader(ofOne);
        // Rows name the user who saved them, who needn't be the header's.
        const qint64 id = rowsNameHeader(call) ? header.integer(u"FactorId") : 0;
        const QString ofRows =
            rowsOfHeader(call, header, sql("%c=%n", numberField, *number), documentCondition(call, condition, id));
        TZyQuery rows = selectRows(call, ofRows);
        call.state.hasUnreadRows = hasOtherRows(call, header, ofRows);
        call.state.FactorMode = FmEditMode;
        call.state.lastEdit = lastEditOf(header);
        const bool isOnShow = header.hasField(u"FactorId") && header.text(u"FactorId") == call.header(u"FactorId");
        if (isOnShow) cursor.emplace(call);
        if (!isOnShow) {
            call.view.typist().fetched(id);
            call.view.showBalanceNote({});  // it told of the document before
        }
        if (header.hasField(u"FactorId") && !isOnShow) call.state.rest = {};
        call.state.rest.wasPressed = false;
        const std::optional<Amount> left = isOnShow ? call.state.card.left : std::nullopt;
        call.state.card = CardMoney::read(header.hasField(u"CardPaid") ? header.text(u"CardPaid") : QString());
        call.state.card.left = left;
        call.form.MasterColumn.FillData(header, false);
        call.state.card.inField = amountOrZero(call.header(call.state.card.field));
        StoreAbove(call).giveUsualBack();
        StoreAbove(call).read();
        fillRows(call, rows, recordsPerRow(call));
        call.state.storedRows.read(call.grid(), call.form.TableName, header, rows, recordsPerRow(call));
    } else {
        call.setValue("Variable.FactorLockTmp", "1");
        tellDocumentIsHeld(QString::number(*number));
        return keepDocument(call, numberField);
    }
    call.state.readBy = runningScriptNumber();
    call.state.CondFactor = documentCondition(
        call, condition, found == 0 || !header.hasField(u"FactorId") ? 0 : header.integer(u"FactorId"));
    call.state.numberField = numberField;
    call.state.MasterNum = *number;
    call.setHeader(numberField, QString::number(*number));
    if (call.hasHeader(u"SanadNum")) call.run("ControlSanad", "Master.FactorNum", "Master.SanadNum");
    present(call, cursor);
    if (call.state.FactorMode == FmEditMode)
        call.state.scannedUnits.addStored(
            call.grid(),
            {{}, {}, {}, call.form.SType, call.form.AType, session().ActiveYear, QString::number(*number)});
    if (call.hasHeader(u"SubjectCode")) call.state.MasterSubjectCode = call.header(u"SubjectCode");
    return *number;
}

void continueAsNew(DocumentCall& call) {
    const QString ofKind = sql("(SType=%n) And (AType=%n)", call.form.SType, call.form.AType);
    becomeNew(call);
    StoreAbove(call).stay();
    call.setValue("Variable.VFactorMode", "1");
    call.state.MasterNum = GetNextFieldValue(call.form.BaseTable, call.state.numberField,
                                             documentCondition(call, ofKind), call.form.SourceType);
    call.setHeader(call.state.numberField, QString::number(call.state.MasterNum));
    call.grid().Modify = true;
}

void emptyDocument(DocumentCall& call) {
    startNew(call, call.profile.carriesAcrossYears);
    call.setValue("Variable.VFactorMode", "1");
    present(call);
}

int NewDocument(DocumentCall& call, const QString& numberField, const QString& condition) {
    const int number =
        GetNextFieldValue(call.form.BaseTable, numberField, documentCondition(call, condition), call.form.SourceType);
    call.state.numberField = numberField;
    call.state.MasterNum = number;
    emptyDocument(call);
    call.setHeader(numberField, QString::number(number));
    warnOfMissingVoucher(call);
    return number;
}

int LoadHavaleh(DocumentCall& call, const QString& numberField, const QString& typed, const QString& condition) {
    const std::optional<int> number = wholeNumber(call, numberField, typed);
    if (!number) return keepDocument(call, numberField);
    const QString where =
        ofOneDocument(call, call.form.BaseTable,
                      sql("(%c=%n) And (%c)", numberField, *number, condition.isEmpty() ? "1=1" : condition));
    TZyQuery header = call.query();
    if (header.ExecSQL(sql("Select * From %c Where %c", call.form.BaseTable, where)) == 0) {
        // A field for the number of the document to copy from holds 0 in documents without one.
        *number == 0 ? call.stop() : refuse(call, {nothingToCopy.text().arg(*number)});
        return keepDocument(call, numberField);
    }
    const bool isAlike = header.integer(u"SType") == call.form.SType && header.integer(u"AType") == call.form.AType;
    const int records = isAlike ? recordsPerRow(call) : 1;
    const QString ofNumber = sql("%c=%n", numberField, *number);
    TZyQuery rows = selectRows(call, records > 1 ? rowsOfHeader(call, header, ofNumber, {}) : where);
    call.state.storedRows = {};
    call.state.hasUnreadRows = false;

    // The document on show keeps its own ids and number. With those of the copied one, its save would replace that one.
    const QString ownVoucher = call.header(u"SanadNum"), ownPosting = call.header(u"RasidNum");
    const QString ownId = call.state.FactorMode == FmNewMode ? QStringLiteral("0") : call.header(u"FactorId");
    call.form.MasterColumn.FillData(header, false);
    call.setHeader(u"FactorId", ownId);
    call.setHeader(u"SanadNum", ownVoucher);
    call.setHeader(u"RasidNum", ownPosting);
    keepDocument(call, numberField);
    StoreAbove(call).read();
    fillRows(call, rows, records);
    present(call);
    // In a stored document the copy is an unsaved change. A new one has nothing to lose yet: the copied document can be
    // fetched again.
    call.grid().Modify = call.state.FactorMode == FmEditMode;
    return *number;
}

// The question names the stored paper whose changes would be lost, since the user may believe that he has begun the
// next one.
bool mayDiscard(DocumentCall& call, const QString& question, const QString& typedField) {
    const bool isStored = call.state.FactorMode == FmEditMode;
    const QString paper =
        isStored ? paperName(QString::number(call.state.MasterNum), {}, call.header(u"SubjectName").trimmed())
                 : QString();
    const bool may = !call.view.hasUnsavedWork({typedField}) ||
                     confirm(paper + question, messageText(messages::attention), BoxIcon::Error);
    if (!may) call.view.typist().keepsChanges();
    documentFlags().ScriptAlive = may;
    return may;
}

bool rowsNameHeader(const DocumentCall& call) {
    return std::ranges::all_of(std::array{call.form.TableName, call.form.BaseTable},
                               [&](const QString& table) { return hasColumn(call, table, u"FactorId"); });
}

QString rowsOfDocument(const DocumentCall& call, const QString& condition) {
    return rowsNameHeader(call) ? ofHeaderOrOfNone(call, condition) : condition;
}

QString layoutWord(const DocumentCall& call) {
    return persianLetters(call.form.OnDetail.EventName.trimmed()).replace(u'ي', u'ی');
}

int recordsPerRow(const DocumentCall& call) {
    const QString layout = layoutWord(call);
    if (layout == u"سه سطری") return 3;
    if (layout == u"دوسطری") return 2;
    return call.profile.knowsAllLayouts && (layout == u"dosatri" || layout == u"دوسطری تبدیل") ? 2 : 1;
}

void colourDocumentRows(GridTable& grid) {
    const int column = grid.fieldIndex(u"ColorRow");
    for (int row = 1; row < grid.rowCount() && column > 0; ++row) {
        const TColor colour = TColor(CleanTextToInt64(grid.cell(column, row)));
        grid.setRowColor(row, colour != 0 ? colour : RowState().Color);
    }
}
