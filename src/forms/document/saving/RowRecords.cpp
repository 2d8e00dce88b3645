/*
 * Turns the rows of the grid into the records that a save writes. The constructor settles one
 * layout and the kinds of the split records for the whole document. records() then walks the grid,
 * starts a record from a row's cells, or from nothing for a second item, and passes it through
 * helpers that add kinds, date, party, store and signs. Several helpers fill only what the record
 * still lacks, so the row's cells must be in it before they run. The checks before the save share
 * isStoredRow and hasSpecialRecords with records(), so a change there affects both.
 */
#include "forms/document/saving/RowRecords.h"

#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "forms/document/DocumentLoading.h"
#include "posting/RecordItems.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noKinds{u"نوع برگه در «%1» خوانا نیست", u"\"%1\" is not a kind of document",
                         u"«%1» لا يسمي نوع مستند"};

// Number of records for a row's second item, read from the layout word: 2 for "special two-row", 1
// for "special one-row", 0 for any other word.
int specialLines(const DocumentCall& call) {
    const QString word = layoutWord(call);
    return word == u"دو سطری خاص" ? 2 : word == u"یک سطری خاص" ? 1 : 0;
}

// `count` must be from 0 to 3, since first() may not ask for more than the three parameters. 0
// gives an empty list.
std::vector<DocumentKinds> linesOf(const DocumentCall& call, const DocumentKinds& kinds, int count) {
    const TEvents& event = call.form.OnDetail;
    std::vector<DocumentKinds> lines;
    for (const QString& pairs : QStringList{event.Param1, event.Param2, event.Param3}.first(count))
        lines.push_back(kinds.replacedBy(pairs));
    return lines;
}

// Columns whose RowTops isn't 0 don't count, so a row with text only in those is still blank.
// Spaces count as empty.
bool isBlank(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (grid.column(index).RowTops() == 0 && !grid.cell(index, row).trimmed().isEmpty()) return false;
    return true;
}

// Whether this is the empty row at the end, which waits for typing. It may hold defaults already.
bool isWaiting(GridTable& grid, int row) {
    // Data rows run from 1 to rowCount() - 1: with a rowCount of 4, only row 3 can be waiting. Row
    // 1 never is, so a document's single row isn't dropped for holding nothing but defaults.
    const bool isLast = row > 1 && row == grid.rowCount() - 1;
    return isLast && isUntouched(grid, row) && Column::byName(grid, u"Price").amount(row).isZero();
}

// For these tables cellsOf drops FacCode even if the rules store the row key. The argument is put
// in lower case, so new names in the list must be in lower case too.
bool numbersItsRows(const QString& table) {
    return QStringList{"factorrow", "a_factorrow", "pazireshrow", "pvamrow"}.contains(table.trimmed().toLower());
}

// Derives FiWithSlash and PriceWithSlash from the record's present amounts. It must therefore run
// after takeLineCells, which may replace Price for one line.
void addGroupedAmounts(TDualList& record) {
    for (const QString name : {"Fi", "Price"})
        if (record.ItemByName(name))
            setItem(record, name + "WithSlash", FormatThousands(StripSeparators(record.ByName(name))));
}

}  // namespace

DocumentKinds DocumentKinds::of(TFormInfo& form) {
    form.LoadingType(QString::number(form.SType), QString::number(form.AType), QString::number(form.VType));
    return {form.SType, form.AType, form.VType, form.STypeText, form.ATypeText, form.VTypeText};
}

// Starting from SType 2, AType 5 and VType 3, "atype=9" gives 2, 9 and 3. If a key is repeated,
// its last value wins.
DocumentKinds DocumentKinds::replacedBy(const QString& pairs) const {
    DocumentKinds other = *this;
    for (const QString& pair : itemsOf(pairs, u",")) {
        const Items parts = itemsOf(pair, u"=");
        bool isNumber = false;
        const int code = parts.value(1).toInt(&isNumber);
        // A value that isn't a whole number ends the script even if its key is neither stype nor
        // atype. The message shows the whole list of pairs.
        if (!isNumber) throw ScriptError(noKinds.text().arg(pairs));
        if (sameName(parts[0], u"stype")) other.sType = code;
        if (sameName(parts[0], u"atype")) other.aType = code;
    }
    other.sText = DmHesab().kindCaption("Stype", QString::number(other.sType), 1);
    other.aText = DmHesab().kindCaption("Atype", QString::number(other.aType), 1);
    return other;
}

void DocumentKinds::addTo(TDualList& record) const {
    setItem(record, "SType", QString::number(sType));
    setItem(record, "AType", QString::number(aType));
    setItem(record, "VType", QString::number(vType));
    setItem(record, "STypeText", sText);
    setItem(record, "ATypeText", aText);
    setItem(record, "VTypeText", vText);
    setItem(record, "SanadYear", session().ActiveYear, ftInteger);
}

// An empty Param1 means no kinds, even if Param2 is filled. Rows that are split take precedence
// over second items.
std::vector<DocumentKinds> kindsOfLines(const DocumentCall& call, const DocumentKinds& kinds) {
    if (call.form.OnDetail.Param1.trimmed().isEmpty()) return {};
    const int records = recordsPerRow(call);
    return linesOf(call, kinds, records > 1 ? records : specialLines(call));
}

// Both conditions are needed: a form's own table without the column a_MaterialCode in its grid
// still uses MaterialCode.
QString goodsColumn(const DocumentCall& call) {
    const bool own = call.form.TableName.contains(u"a_") && call.grid().nameIndex(u"a_MaterialCode") >= 0;
    return own ? "a_MaterialCode" : "MaterialCode";
}

bool isStoredRow(const DocumentCall& call, int row) {
    GridTable& grid = call.grid();
    // Passing CanSaveRow isn't enough: blank rows and the waiting row are left out. An incomplete
    // row is stored only if the rules allow it and it names an item.
    if (grid.CanSaveRow(row)) return !isBlank(grid, row) && !isWaiting(grid, row);
    return saveRules(call.profile).keepsIncompleteGoods && !grid.GetByName(goodsColumn(call), row).trimmed().isEmpty();
}

// Independent of isStoredRow: a row can yield records for its second item, for itself, for both or
// for neither.
bool hasSpecialRecords(const DocumentCall& call, int row) {
    return CleanTextToInt64(call.grid().GetByName(u"NoSanadForLine", row)) == 1 && specialLines(call) > 0;
}

void stampEditor(const DocumentCall& call, TDualList& record, bool withTime) {
    // With the suffix the stamp goes to UserEdit1, UserIdEdit1 and so on, which leaves the first
    // editor's fields as they are.
    const QString set = saveRules(call.profile).hasSecondEditor && call.hasHeader(u"FactorKind2") ? "1" : "";
    setItem(record, "UserEdit" + set, session().CurrentUserFullName);
    setItem(record, "UserIdEdit" + set, QString::number(session().CurrentUserId), ftInteger);
    if (!withTime) return;
    setItem(record, "DateEdit" + set, DateToCalendarText(dayOnWall()));
    setItem(record, "TimeEdit" + set, QTime::currentTime().toString(u"HH:mm:ss"));
}

// Keeps references to the call and its rules, so both must outlive this object. It counts as a
// copy only if the replaced kinds really differ from the form's. A copy takes nothing from the
// stored rows.
RowRecords::RowRecords(const DocumentCall& call, const DocumentKinds& kinds, bool underOtherKinds)
    : m_call(call),
      m_rules(saveRules(call.profile)),
      m_kinds(kinds),
      m_signs(m_rules.signs, call.form.TableName),
      m_isCopy(underOtherKinds &&
               kinds.condition() != kindCondition(call.form.SType, call.form.AType, call.form.VType)) {
    // Conversion is tested first because it holds under other kinds too. A transfer with two lines
    // under other kinds falls through to specialLines, which sets `lines` to 0 for an ordinary
    // layout word. The layout then stays Single and m_lines empty.
    int lines = recordsPerRow(call);
    if (lines > 1 && layoutWord(call) == u"دوسطری تبدیل")
        m_layout = Layout::Conversion;
    else if (lines > 1 && !underOtherKinds)
        m_layout = Layout::Lines;
    else if ((lines = specialLines(call)) > 0)
        m_layout = Layout::Special;
    m_lines = linesOf(call, kinds, lines);
}

std::vector<TDualList> RowRecords::records() {
    std::vector<TDualList> records;
    const int rowCount = m_call.grid().rowCount();
    // This has to be done before the first record is built, because cellsOf adds the data of the
    // stored rows to each record.
    if (!m_isCopy) {
        for (int row = 1; row < rowCount; ++row) m_call.state.storedRows.dropOfOtherItem(m_call.grid(), row);
        if (m_layout == Layout::Single && m_call.form.TableName == u"FactorRow")
            m_call.state.storedRows.numberLines(m_call.grid());
    }
    // Second items come before all ordinary records. With three stored rows, of which row 2 has a
    // second item in two lines, the result is two records for that item and then rows 1, 2 and 3.
    // A record's position therefore doesn't tell its row.
    for (int row = 1; row < rowCount; ++row)
        if (hasSpecialRecords(m_call, row)) addSpecialLines(row, records);
    for (int row = 1; row < rowCount; ++row) {
        if (!isStoredRow(m_call, row)) continue;
        if (m_layout == Layout::Lines || m_layout == Layout::Conversion)
            addLines(row, records);
        else
            records.push_back(singleRecord(row));
    }
    return records;
}

TDualList RowRecords::cellsOf(int row) const {
    TDualList record = m_call.grid().ToDualList(row, false);
    // Runs backwards, since Delete moves the later items down and a forward loop would skip one.
    if (!m_rules.storesRowKey || numbersItsRows(m_call.form.TableName))
        for (int index = record.Count() - 1; index >= 0; --index)
            if (sameName(record[index].Name, u"FacCode")) record.Delete(index);
    if (!m_isCopy) StoredRows::addTo(record, m_call.grid(), row);
    const bool knowsEditor = !sameName(m_call.form.TableName.trimmed(), u"SahmRow");
    if (inNetwork() && knowsEditor) stampEditor(m_call, record, false);
    return record;
}

TDualList RowRecords::singleRecord(int row) {
    TDualList record = cellsOf(row);
    m_kinds.addTo(record);
    addGroupedAmounts(record);
    addDate(record);
    // Here the row's own party wins and the header fills the gaps. In addLines the header's party
    // replaces the row's.
    addParty(record, false);
    addStore(record);
    addItemFacts(record);
    m_signs.addTo(record, SignColumns::Extent::AllOfSingleRecord);
    return record;
}

// Adds the records of a row that is stored as several, such as the halves of a transfer. If the form has no column
// "PriceD2", the second record has the Price of the first.
void RowRecords::addLines(int row, std::vector<TDualList>& records) {
    const bool bare = m_layout == Layout::Conversion && m_rules.bareConversions;
    TDualList cells = cellsOf(row);
    for (size_t index = 0; index < m_lines.size(); ++index) {
        takeLineCells(row, int(index) + 1, cells);
        TDualList record = cells;
        m_lines[index].addTo(record);
        // Read from `cells`, because addTo has just overwritten the VType in `record`.
        if (const TDualItem* own = cells.ItemByName(u"VType")) record.SetByName(u"VType", own->Value);
        addDate(record);
        addStore(record);
        if (!bare) {
            addGroupedAmounts(record);
            addParty(record, true);
        }
        // addItemFacts would also accept OfSingleRecords, so that rule is kept out here. It then
        // tests the AType of the document, not of the line.
        if (m_rules.itemFacts == ItemFacts::OfKind23) addItemFacts(record);
        m_signs.addTo(record, bare ? SignColumns::Extent::Stock : SignColumns::Extent::All);
        records.push_back(std::move(record));
    }
}

// "PriceD2" in a row is the Price of the row's second record.
void RowRecords::takeLineCells(int row, int line, TDualList& record) {
    const GridTable& grid = m_call.grid();
    const QString ending = QStringLiteral("D%1").arg(line);
    const QString store = grid.GetByName(QString("AnbarCode" + ending), row).trimmed();
    // Comes before the loop, so a calculated column such as AnbarColCodeD1 overrides this store.
    if (m_rules.fillsStore && !store.isEmpty()) setStore(record, store);

    const bool notesOther = m_rules.notesOtherStore && !(m_layout == Layout::Conversion && m_rules.bareConversions);
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString field = column.FieldName.trimmed();
        if (column.FieldKind != fkCalculated || !field.endsWith(ending, Qt::CaseInsensitive)) continue;
        // Cuts off the ending, so PriceD2 is written to Price. This relies on line numbers of one
        // digit.
        setItem(record, field.chopped(2), grid.GetByField(column.FieldName, row),
                column.isNumber() ? ftInteger : ftString);
        // Only the first two lines are each other's counterpart. With the stores 10 in D1 and 20
        // in D2, record 1 notes 20 as the other store and record 2 notes 10.
        if (!notesOther || line > 2 || !sameName(field.chopped(2), u"AnbarColCode")) continue;
        setItem(record, otherStore::code, grid.GetByName(line == 1 ? u"AnbarColCodeD2" : u"AnbarColCodeD1", row));
        setItem(record, otherStore::name, grid.GetByName(line == 1 ? u"AnbarColNameD2" : u"AnbarColNameD1", row));
    }
}

// A row whose NoSanadForLine is 1 names a second item. Adds the records of that item, with the kinds that the
// definition's insert-row event names.
void RowRecords::addSpecialLines(int row, std::vector<TDualList>& records) {
    const auto cell = [&](const QString& name) { return m_call.grid().GetByName(name, row).trimmed(); };
    for (size_t index = 0; index < m_lines.size(); ++index) {
        // Starts empty rather than from cellsOf, so the second item doesn't inherit the row's key,
        // amounts or stored data.
        TDualList record;
        record.AddItem("FCount", cell("Tedad"), ftInteger);
        record.AddItem("Fi", cell("MFi"), ftInteger);
        record.AddItem("Price", cell("MPrice"), ftInteger);
        record.AddItem(goodsColumn(m_call), cell("MainCode"));
        record.AddItem("MaterialName", cell("MainName"));
        record.AddItem("MaterialUnit", cell("Unit"));
        // A copy, so that clearing the VType doesn't change m_lines, which lineKinds() hands out.
        DocumentKinds kinds = m_lines[index];
        kinds.vType = 0;
        kinds.vText.clear();
        kinds.addTo(record);
        setStore(record, cell(QStringLiteral("AnbarCodeD%1").arg(index + 1)));
        addGroupedAmounts(record);
        addDate(record);
        m_signs.addTo(record, SignColumns::Extent::Stock);
        records.push_back(std::move(record));
    }
}

// Without rowsFollowDate a row keeps its own date, and the header's date fills only an empty one.
void RowRecords::addDate(TDualList& record) const {
    if (m_call.hasHeader(u"FactorDate") && (m_rules.rowsFollowDate || record.ByName(u"FactorDate").trimmed().isEmpty()))
        setItem(record, "FactorDate", m_call.header(u"FactorDate"));
}

void RowRecords::addParty(TDualList& record, bool overRowsOwn) const {
    if (!m_rules.rowsNameParty) return;
    for (const QString field : {"SubjectCode", "SubjectName", "SubjectFreeCode", "SubjectFreeName"})
        if (m_call.hasHeader(field) && (overRowsOwn || record.ByName(field).isEmpty()))
            setItem(record, field, m_call.header(field));
    // Goes through addMissingItem even when the header's party replaces the row's, so overRowsOwn
    // has no effect on the user.
    addMissingItem(record, "UserId", QString::number(session().CurrentUserId), ftInteger);
    addMissingItem(record, "UserName", session().CurrentUserFullName);
}

// Gives a store to a record that has none, as far as one is known. Looks up an empty store name by the store's code.
void RowRecords::addStore(TDualList& record) {
    QString store = record.ByName(u"AnbarColCode").trimmed();
    const TDualItem* name = record.ItemByName(u"AnbarColName");
    // A record with a code but no field for the name is left as it is. One with an empty name
    // field goes on to setStore with its own code.
    if (!store.isEmpty() && !(name && name->Value.trimmed().isEmpty())) return;
    if (store.isEmpty() && m_rules.fillsStore) {
        store = m_call.value("Main.anbarcolCode").trimmed();
        if (store.isEmpty()) store = scriptState().PickedCode;
    }
    // The default store is the last resort, and only for records that have a store field in shops
    // without several stores. If it is empty too, the record stays without a store.
    if (store.isEmpty() && record.ItemByName(u"AnbarColCode") && !optionIs(u"MultiAnbar", u"yes"))
        store = ResolvePlaceholder(QStringLiteral("[DefaultAnbar]")).trimmed();
    if (!store.isEmpty()) setStore(record, store);
}

void RowRecords::setStore(TDualList& record, const QString& code) {
    setItem(record, "AnbarColCode", code);
    setItem(record, "AnbarColName", lookUp("AnbarCol", "AnbarColName", code));
}

void RowRecords::addItemFacts(TDualList& record) {
    const bool wanted = m_rules.itemFacts == ItemFacts::OfSingleRecords ||
                        (m_rules.itemFacts == ItemFacts::OfKind23 && m_kinds.aType == 23);
    if (!wanted || m_call.form.TableName != u"FactorRow") return;
    // The subject is the header's, even if the row names another, while the item is the record's
    // own.
    for (const char* field : {"s2", "s3"})
        setItem(record, field, lookUp("Subject", field, m_call.header(u"SubjectCode")));
    for (const char* field : {"m4", "m17"})
        setItem(record, field, lookUp("Material", field, record.ByName(u"MaterialCode")));
}

QString RowRecords::lookUp(const char* table, const char* field, const QString& code) {
    const QString statement = sql("Select %c From %c Where %cCode=%s", field, table, table, code);
    // The key is the whole statement, so different fields of one code don't collide. Twenty rows
    // with the same store cost one query. Empty results are kept too, and a change in the table
    // isn't seen while this object lives.
    if (!m_found.contains(statement)) m_found.insert(statement, companyQuery().ExecSQLScaler(statement, field));
    return m_found.value(statement);
}
