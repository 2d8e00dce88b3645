/*
 * Turns the rows of a grid into a stored header with goods rows, for invoices and for stock
 * counts. DocumentWriter settles the year, the connection, the date and the SQL condition of the
 * kind, and builds the fields that both saves share. InvoiceWriter and CountWriter add their own
 * rules for what is replaced and how quantities are signed. Rights, incomplete rows and codes are
 * checked before the transaction opens, so a refusal leaves the tables as they were. The header is
 * written before the rows, because they carry its key.
 */
#include "actions/engines/stock/StockDocument.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/WholeRows.h"
#include "actions/engines/saving/WriteRows.h"
#include "actions/library/moves/SecondBooks.h"
#include "catalog/Options.h"
#include "catalog/tokens/DateParts.h"
#include "posting/RecordItems.h"
#include "posting/costing/Costing.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase isFinal{u"برگه قطعی شده است و امکان ذخیره آن نمی باشید",
                         u"The document is final and can't be saved again", u"المستند نهائي ولا يمكن حفظه"};
// FCount has to stay first: goodsRow fills it from a field that the caller names and takes the
// others with mid(1).
const QStringList quantities{"FCount", "FCountK", "FCountB", "FCountJ"};
const QString rowKey = QStringLiteral("FacCode");

// Where a save goes, by the word in the place of its number.
struct Destination {
    QString number, year = session().ActiveYear;
    bool closes = false, transfers = false, rowsKeepParty = false, intoNextYear = false;
};

// Any text that isn't one of the words is taken as the number itself, so "17" saves under 17. With
// the store "305" in the first row, "cutnew" gives 305 and both "cutnewcone" and "cutnewconep"
// give 3.
Destination destinationOf(const GridTable& grid, const QString& number, bool intoNextYear) {
    const QString word = number.trimmed().toLower(), store = grid.GetByField(u"AnbarColCode", 1).trimmed();
    const QHash<QString, Destination> words{
        {"last", {.number = {}, .closes = true}},
        {"cut", {.number = {}, .transfers = true}},
        {"cutnew", {.number = store, .transfers = true}},
        {"cutnewcone", {.number = store.left(1), .transfers = true}},
        {"cutnewconep", {.number = store.left(1)}},
        {"cutsubjectcode", {.number = {}, .transfers = true, .rowsKeepParty = true}}};
    Destination to = words.value(word, {.number = word});
    // "last", "cut" and "cutsubjectcode" arrive here without a number, and so does a word that
    // numbers by the store when the first row has none.
    if (to.number.isEmpty()) to.number = QStringLiteral("0");
    // A transfer goes into the next year even if the caller didn't ask for it. "cutnewconep" isn't
    // a transfer, so for it the caller's flag decides.
    to.intoNextYear = intoNextYear || to.transfers;
    if (to.intoNextYear) to.year = session().NewYearValue.trimmed();
    // Stops before a writer exists, so no query has run yet when the new year is missing.
    if (to.year.isEmpty()) throw ScriptError(phrases::noNewYear);
    return to;
}

// What the two kinds of save share.
class DocumentWriter {
public:
    // The order of the members matters: m_to picks the connection and the year in m_ofKind, and
    // m_date comes last because dateOfDocument may query with both. Only a transfer uses the
    // second books; a plain save into the next year stays on the current connection. Call and
    // document are kept as references and must outlive the writer.
    DocumentWriter(const Call& call, const StockDocument& document, Destination destination)
        : m_call(call),
          m_grid(call.grid()),
          m_document(document),
          m_to(std::move(destination)),
          m_query(m_to.transfers ? &secondBooks() : &DmHesab().connection()),
          m_ofKind(sql("SType=%n And AType=%n And SanadYear=%n", document.SType, document.AType, m_to.year)),
          m_prefix(document.rowTable.contains(u"a_") && m_grid.LocateField(u"a_MaterialCode") ? "a_" : ""),
          m_leaves(KindList(optionText(u"ExitType")).contains(document.AType.toInt())),
          m_arrives(KindList(optionText(u"InputType")).contains(document.AType.toInt())),
          m_date(dateOfDocument()) {}

protected:
    QString cell(const QString& field, int row) const { return m_grid.GetByField(field, row).trimmed(); }
    QString figure(const QString& field, int row) const { return StripSeparators(cell(field, row)); }
    bool isKind(int sType, int aType) const {
        return m_document.SType.toInt() == sType && m_document.AType.toInt() == aType;
    }

    // The lowest key wins when several headers match. The callers take an empty answer to mean
    // that there is no such header.
    QString ofFirstHeader(const QString& field, const QString& condition) {
        return m_query.ExecSQLScaler(sql("Select Top 1 %c From %c Where %c Order By %c", field, m_document.headerTable,
                                         condition, m_document.keyField),
                                     field);
    }

    // Nothing when one of them is incomplete. A row without goods at the end only waits for typing.
    std::optional<std::vector<int>> chooseRows(const std::function<bool(int row)>& wanted) const {
        std::vector<int> rows, incomplete;
        for (const int row : m_grid.dataRows()) {
            const bool isLast = row == m_grid.rowCount() - 1, complete = m_grid.CanSaveRow(row);
            const bool hasItem = !cell(m_prefix + "MaterialCode", row).isEmpty();
            // The last row waits if it has no item, or if it is incomplete and its quantity is
            // zero. An item with quantity 3 but something else missing doesn't wait and is
            // reported as incomplete.
            const bool waits = isLast && (!hasItem || (!complete && amountOrZero(cell("FCount", row)).isZero()));
            // Unwanted rows are dropped before completeness counts, so an incomplete row that
            // wouldn't be written can't block the save. A row without an item counts as incomplete
            // only if it has been touched.
            if (waits || !wanted(row) || (!hasItem && isUntouched(m_grid, row))) continue;
            (complete ? rows : incomplete).push_back(row);
        }
        refuseIncompleteRows(m_call, incomplete);
        const RowWriting how{.table = m_document.rowTable, .replaced = m_ofKind};
        // The codes are checked only when no row is incomplete. An empty result is still a valid
        // choice: the save goes on and writes just the header.
        if (!incomplete.empty() || !mayWriteCodes(m_call, rows, how)) return std::nullopt;
        return rows;
    }

    // Header and rows both start from these fields, so the condition m_ofKind, built from the same
    // year, SType and AType, finds either of them again.
    TDualList identity() const {
        TDualList record;
        record.AddItem("SanadYear", m_to.year, ftInteger);
        record.AddItem("FactorNum", m_to.number, ftInteger);
        record.AddItem("FactorDate", m_date);
        record.AddItem("SType", m_document.SType);
        record.AddItem("AType", m_document.AType);
        record.AddItem("AvalDoreh", m_document.AvalDoreh);
        for (const TDualItem& caption : m_captions) record.AddItem(caption.Name, caption.Value);
        return record;
    }

    // The names come in a fixed order: time, user's name, date, user's id. A new header and a
    // changed one pass different columns, so the marks of the first save survive later ones.
    static void stamp(TDualList& header, const std::array<const char*, 4>& names) {
        header.AddItem(names[0], timeText());
        header.AddItem(names[1], session().CurrentUserFullName);
        header.AddItem(names[2], DateToCalendarText(dayOnWall()));
        header.AddItem(names[3], QString::number(session().CurrentUserId), ftInteger);
    }

    // The key is read back through the condition, which therefore has to match the header just
    // inserted.
    QString insertHeader(TDualList header, const QString& condition) {  // answers its key
        stamp(header, {"UserTime", "UserName", "UserDate", "UserId"});
        m_query.ProInsert(session().CharsetText, m_document.headerTable, header, {});
        return ofFirstHeader(m_document.keyField, condition);
    }

    // Fields of the grid to read from. An invoice takes its quantity from FCount, a count from a
    // column that the caller names.
    struct PriceFields {
        QString count, unitPrice, amount;
    };
    TDualList goodsRow(int row, const QString& headerKey, const PriceFields& fields) const {
        TDualList line = identity();
        setItem(line, m_document.keyField, headerKey, ftInteger);
        addDescription(line, row);
        // Closing stock is stored with opposite signs: a quantity of 5 becomes -5 and an amount of
        // 200 becomes -200. The unit price below doesn't pass through here and keeps its sign, so
        // quantity times price still agrees with the amount.
        const auto stored = [&](const QString& field) {
            return m_to.closes ? (-amountOrZero(cell(field, row))).text() : figure(field, row);
        };
        line.AddItem("FCount", stored(fields.count));
        // A column that the grid lacks is left out of the record instead of being stored as blank
        // or zero.
        for (const QString& name : quantities.mid(1))
            if (m_grid.LocateField(name)) line.AddItem(name, stored(name));
        const QString unitPrice = figure(fields.unitPrice, row), amount = stored(fields.amount);
        line.AddItem("Fi", unitPrice);
        line.AddItem("Price", amount);
        line.AddItem("FiWithSlash", FormatThousands(unitPrice));
        line.AddItem("PriceWithSlash", FormatThousands(amount));
        for (const QString name : {"FiTamam", "Mavad"})
            if (m_grid.LocateField(name)) line.AddItem(name, unitPrice, ftInteger);
        return line;
    }

    const Call& m_call;
    GridTable& m_grid;
    const StockDocument& m_document;
    const Destination m_to;
    TZyQuery m_query;
    const QString m_ofKind, m_prefix;
    // Whether the document's AType is listed in the option ExitType or InputType. These two decide
    // the signs of the stored quantities.
    const bool m_leaves, m_arrives;
    const QString m_date;
    TDualList m_captions;  // of the kind

private:
    // In the current year the given date comes first, then that of the kind's first header, then
    // today. A save into the next year skips the first two and takes today, since the document's
    // date belongs to the year being left.
    QString dateOfDocument() {
        QString date = m_to.intoNextYear ? QString() : m_document.date.trimmed();
        if (date.isEmpty() && !m_to.intoNextYear) date = ofFirstHeader("FactorDate", m_ofKind).trimmed();
        return date.isEmpty() ? DateToCalendarText(dayOnWall()) : date;
    }

    void addDescription(TDualList& line, int row) const {
        // With the prefix "a_" the item is read from a_MaterialCode and stored under that same
        // name. AnbarGroup never has a prefix.
        for (const QString& thing : {m_prefix + "AnbarCol", QString("AnbarGroup"), m_prefix + "Material"}) {
            if (!m_grid.LocateField(QString(thing + "Code"))) continue;
            line.AddItem(thing + "Code", cell(thing + "Code", row));
            line.AddItem(thing + "Name", cell(thing + "Name", row));
        }
        line.AddItem("MaterialUnit", cell("M1", row));
        using Sources = QList<std::pair<QString, QString>>;  // stored column, field of the grid
        // Texts are stored as they stand in the cell, while figures lose their thousands
        // separators first.
        static const Sources texts{{"FullName", "FullName"}, {"BedF27", "BedF27"}, {"MaterialUnit2", "M10"},
                                   {"FC17", "M19"},          {"FC18", "M20"},      {"ExChangeName", "ExChangeName"}},
            figures{{"Nesbat", "M11"}, {"NesbatB", "M6"}, {"ExChangeCode", "ExChangeCode"},
                    {"Eini", "Eini"},  {"Kasr", "Kasr"},  {"Ezaf", "Ezaf"}};
        for (const auto& [name, field] : texts)
            if (m_grid.LocateField(field)) line.AddItem(name, cell(field, row));
        for (const auto& [name, field] : figures)
            if (m_grid.LocateField(field)) line.AddItem(name, figure(field, row));
    }
};

// Saves an invoice or opening or closing stock in one of two ways: it deletes the old rows and
// inserts the chosen ones, or, when just edited rows are written, updates rows in place by their
// key.
class InvoiceWriter : DocumentWriter {
public:
    // Writing only edited rows needs the column CellEdit. It is ruled out for plain rows and for
    // the next year, where the grid's rows are written as new ones.
    InvoiceWriter(const Call& call, const StockDocument& document, const StockSaving& rule)
        : DocumentWriter(call, document, destinationOf(call.grid(), document.number, document.intoNextYear)),
          m_rule(rule),
          m_ofDocument(rule.onePerKind ? m_ofKind : sql("%c And FactorNum=%n", m_ofKind, m_to.number)),
          m_editedOnly(!rule.plainRows && !m_to.intoNextYear && m_grid.LocateField(u"CellEdit")) {
        m_captions.AddItem("ATypeText", m_to.closes ? "پایان دوره" : "اول دوره");
    }

    // The checks run from the cheapest to the one that goes through the whole grid, and all of
    // them end before the transaction begins.
    bool save() {
        if (!showsRows(m_call, NeededRows::All) || !mayOverwrite()) return false;
        const auto rows = chooseRows([&](int row) {
            if (m_editedOnly) return !cell("CellEdit", row).isEmpty();
            // Plain rows with a zero quantity are passed over without a message. Otherwise each
            // row goes on to the test for completeness.
            return !m_rule.plainRows || !amountOrZero(cell("FCount", row)).isZero();
        });
        if (!rows) return false;
        const WaitBoxGuard waiting(m_grid.rowCount() - 1);
        sqlserver::Transaction transaction(*m_query.connection());
        // When only edited rows are written, a delete here would lose the unmarked ones, which
        // aren't inserted again.
        if (!m_editedOnly) m_query.RunSQL(sql("Delete From %c Where %c", m_document.rowTable, oldRows()));
        const QString headerKey = writeHeader();
        std::vector<std::pair<int, int>> newKeys;
        for (const int row : *rows) {
            SetWaitDProgressText(row, savingRowsCaption);
            if (const int key = writeRow(row, headerKey)) newKeys.emplace_back(row, key);
        }
        transaction.commit();
        // The grid learns the new keys only after the commit. Set earlier, they would point to
        // rows that don't exist if a later row failed.
        for (const auto& [row, key] : newKeys) m_grid.SetByField(rowKey, row, QString::number(key));
        return true;
    }

private:
    // The right asked for depends on whether the document is already stored: Edit if it is, Insert
    // if not. After that a final document stops everyone but a supervisor, and the supervisor too
    // unless the option UserAccess is "yes".
    bool mayOverwrite() {
        const bool exists = m_query.ExecSQL(sql("Select * From %c Where %c", m_document.headerTable, m_ofDocument)) > 0;
        // Reads from the header that the query above has just fetched, so no other statement may
        // run on m_query in between. A header table without FactorKind has no final documents.
        const bool final = exists && m_query.hasField(u"FactorKind") && m_query.integer(u"FactorKind") == 1;
        if (!mayChange(m_call, exists ? Right::Edit : Right::Insert)) return false;
        if (!final || (session().CurrentUserSupervisor == 1 && optionIs(u"UserAccess", u"yes"))) return true;
        refuse(m_call, {isFinal});
        return false;
    }

    // Stock that is carried as a whole may stand under any number; one store's leaves that of the others alone.
    QString oldRows() const {
        if (m_rule.onePerKind) return m_ofKind;
        // Rows that keep their party also keep their own numbers, so FactorNum=0 wouldn't find
        // them and the whole kind is replaced. "cut" removes rows carried earlier under the
        // numbers 3 or 305 too, whereas "cutnew" for store 305 removes those of 305 alone.
        const bool asWhole = m_to.rowsKeepParty || (m_to.transfers && m_to.number == u"0" && m_rule.cutReplacesStores);
        // Rows with another AvalDoreh stay, even when the whole kind is replaced.
        return sql("%c And AvalDoreh=%s", asWhole ? m_ofKind : m_ofDocument, m_document.AvalDoreh);
    }

    // A numbered document gets a fixed party. Number 0 and a kind with a single document take the
    // party from the caller, or from the first row where the caller left it blank.
    TDualList header() const {
        TDualList record = identity();
        if (m_to.number != u"0" && !m_rule.onePerKind) {
            record.AddItem("SubjectCode", "114");
            record.AddItem("SubjectName", "موجودی اول دوره");
            record.AddItem("ExchangeName", ResolvePlaceholder("[Rial]"));
            record.AddItem("ExchangeCodeS", "1");
            return record;
        }
        const auto addParty = [&](const QString& name, const QString& given) {
            record.AddItem(name, given.trimmed().isEmpty() ? cell(name, 1) : ResolvePlaceholder(given.trimmed()));
        };
        addParty("SubjectCode", m_document.partyCode);
        addParty("SubjectName", m_document.partyName);
        if (m_rule.plainRows) return record;
        addParty("SubjectFreeCode", {});
        addParty("SubjectFreeName", {});
        return record;
    }

    QString writeHeader() {  // answers its key
        TDualList record = header();
        // With edited rows the header is looked up and updated by FactorId, whatever key field the
        // document names.
        const QString keyField = m_editedOnly ? QStringLiteral("FactorId") : m_document.keyField;
        const QString key = ofFirstHeader(keyField, m_ofDocument);
        if (key.isEmpty()) return insertHeader(record, m_ofDocument);
        stamp(record, {"TimeEdit", "UserEdit", "DateEdit", "UserIdEdit"});
        // The key goes into the record only for an update; a new header gets its key from the
        // insert.
        setItem(record, keyField, key, ftInteger);
        m_query.proUpdate(session().CharsetText, m_document.headerTable, record, keyField, m_ofDocument);
        return key;
    }

    // Signed copies of the quantities: a leaving quantity of 5 is stored as -5, an arriving one as
    // 5. Kind 1/75 gets FCountSignRH alone, and kind 23/114 gets the SignG columns alone, with the
    // quantities' own signs.
    void addSigns(TDualList& line) const {
        if (!m_rule.plainRows && isKind(1, 75))
            return setItem(line, "FCountSignRH", amountOrZero(line.ByName(u"FCount")).text());
        const bool apart = !m_rule.plainRows && isKind(23, 114);
        const auto addSign = [&](const QString& sign, const QString& quantity, bool leaves) {
            const Amount amount = amountOrZero(line.ByName(quantity));
            if (line.ItemByName(quantity))  // closing stock is negated already
                line.AddItem(sign, (leaves && !m_to.closes ? -amount : amount).text());
        };
        for (const QString& name : quantities.mid(apart ? 0 : 1))
            addSign(name + (apart ? "SignG" : "Sign"), name, m_leaves && !apart);
        if (apart) return;
        // FCountSign is left out for a kind that neither leaves nor arrives, unless the rows are
        // plain. FCountSignRH below is written anyway, and is also negative for kinds in the
        // option RHExitType.
        if (m_leaves || m_arrives || m_rule.plainRows) addSign("FCountSign", "FCount", m_leaves);
        addSign("FCountSignRH", "FCount", m_leaves || m_isIssueNote);
    }

    // Filters a finished row down to the columns of a plain one. The document's key field is kept
    // beside the list, because without it the row would lose its header.
    TDualList plain(const TDualList& line) const {
        static const QStringList kept =
            QStringLiteral(
                "SanadYear,FactorNum,FactorDate,SType,AType,ATypeText,AvalDoreh,MaterialCode,MaterialName,"
                "MaterialUnit,MaterialUnit2,FCount,FCountK,FCountJ,Fi,Price,FiWithSlash,PriceWithSlash,"
                "FCountSign,FCountKSign,FCountJSign")
                .split(u',');
        TDualList record;
        for (const TDualItem& item : line)
            if (kept.contains(item.Name) || sameName(item.Name, m_document.keyField)) record.Add() = item;
        return record;
    }

    TDualList invoiceRow(int row, const QString& headerKey) const {
        // Rows that keep their party take the unit price from Fi, all others from M2.
        TDualList line = goodsRow(row, headerKey, {"FCount", m_to.rowsKeepParty ? "Fi" : "M2", "Price"});
        line.AddItem("FiEx", figure("M2", row));
        line.AddItem("PriceEx", figure("Price", row));
        if (m_grid.LocateField(u"M16")) line.AddItem("FC4", figure("M16", row));
        if (m_grid.LocateField(u"CodeHesab")) line.AddItem("CodeHesab", cell("CodeHesab", row));
        if (m_to.rowsKeepParty) {
            line.AddItem("SubjectCode", cell("SubjectCode", row));
            line.AddItem("SubjectName", cell("SubjectName", row));
            // Replaces the number that identity() put in, so the row keeps its own number from
            // Fc17 while the header stands under 0.
            line.SetByName(u"FactorNum", figure("Fc17", row));
        }
        addSigns(line);
        // The filter comes after the signs, since three of the signed columns are among those it
        // keeps.
        return m_rule.plainRows ? plain(line) : line;
    }

    int writeRow(int row, const QString& headerKey) {  // answers the key that the grid must learn, else 0
        const QString& characters = session().CharsetText;
        // An edited row may belong to a header of its own. With 41 in its key field it stays with
        // header 41; with nothing or 0 there it goes to the header of this save.
        const QString ownHeader = m_editedOnly ? figure(m_document.keyField, row) : QString();
        TDualList line = invoiceRow(row, CleanTextToInt64(ownHeader) == 0 ? headerKey : ownHeader);
        if (!m_editedOnly) {
            m_query.ProInsert(characters, m_document.rowTable, line, {});
            return 0;
        }
        line.AddItem(rowKey, figure(rowKey, row), ftInteger);
        // A row whose key no longer meets a stored record falls through to the insert, and the
        // grid then gets its new key.
        if (!cell(rowKey, row).isEmpty() && m_query.proUpdate(characters, m_document.rowTable, line, rowKey) > 0)
            return 0;
        return m_query.ProInsert(characters, m_document.rowTable, line, rowKey);
    }

    const StockSaving m_rule;
    const QString m_ofDocument;
    const bool m_editedOnly;
    const bool m_isIssueNote = KindList(optionText(u"RHExitType")).contains(m_document.AType.toInt());
};

// Saves a stock count. It always goes to number 0 of the active year on the current connection;
// the document's number and intoNextYear play no part.
class CountWriter : DocumentWriter {
public:
    CountWriter(const Call& call, const StockDocument& document) : DocumentWriter(call, document, {.number = "0"}) {
        const int language = session().CurrentLanguageId;
        m_captions.AddItem("STypeText", DmHesab().kindCaption("Stype", document.SType, language).trimmed());
        m_captions.AddItem("ATypeText", DmHesab().kindCaption("Atype", document.AType, language).trimmed());
    }

    bool save(const QString& countField) {
        const bool exists = !ofFirstHeader(m_document.keyField, m_ofKind).isEmpty();
        if (!mayChange(m_call, exists ? Right::Edit : Right::Insert)) return false;
        // Rows with nothing counted, or less than zero, are left out and can't block the save by
        // being incomplete.
        const auto rows = chooseRows([&](int row) { return amountOrZero(cell(countField, row)) > Amount(); });
        if (!rows) return false;
        const WaitBoxGuard waiting(m_grid.rowCount() - 1);
        sqlserver::Transaction transaction(*m_query.connection());
        const QString& table = m_document.rowTable;
        m_query.RunSQL(sql("Delete From %c Where %c And AvalDoreh=%s", table, m_ofKind, m_document.AvalDoreh));
        // The header goes for the whole kind, though the rows above go only for one period marker.
        // That leaves a single header to be found when its key is read back.
        m_query.RunSQL(sql("Delete From %c Where %c", m_document.headerTable, m_ofKind));
        const QString headerKey = insertHeader(identity(), m_ofKind);
        // Rows under another period marker have just lost their header.
        m_query.RunSQL(sql("Update %c Set %c=%n Where %c", table, m_document.keyField, headerKey, m_ofKind));
        for (const int row : *rows) {
            SetWaitDProgressText(row, savingRowsCaption);
            // With the count field "FC5" the quantity comes from FC5 and the amount from FC5P, and
            // they are stored as FCount and Price.
            TDualList line = goodsRow(row, headerKey, {countField, "M2", countField + u'P'});
            addSigns(line);
            m_query.ProInsert(session().CharsetText, table, line, {});
        }
        transaction.commit();
        return true;
    }

private:
    // Only an SType of 1 with a leaving or arriving kind moves stock. A count of 8 is then stored
    // as -8 or 8 in both signed columns; in any other case they get 0, so the count is kept
    // without changing the stock.
    void addSigns(TDualList& line) const {
        const bool moves = m_document.SType.toInt() == 1 && (m_leaves || m_arrives);
        for (const QString& name : quantities) {
            if (!line.ItemByName(name)) continue;
            const Amount count = moves ? amountOrZero(line.ByName(name)) : Amount();
            for (const char* ending : {"Sign", "SignG"})
                line.AddItem(name + ending, (m_leaves ? -count : count).text());
        }
        // FCountSign is certain to be there by now, as goodsRow adds FCount to every row.
        if (moves || m_grid.LocateField(u"FCountSignRH")) line.AddItem("FCountSignRH", line.ByName(u"FCountSign"));
    }
};

}  // namespace

// The writer lives just for this call, so its references to the call and the document stay valid.
bool SaveFactorRow(const Call& call, const StockDocument& document, const StockSaving& rule) {
    return InvoiceWriter(call, document, rule).save();
}

bool SaveFactorRowE(const Call& call, const StockDocument& document, const QString& countField) {
    return CountWriter(call, document).save(countField);
}
