/*
 * Compares the goods or balances typed into a grid with those already stored. Holdings turns a row
 * into a place (code and store) and a figure (place and amount); StoredHoldings reads the records
 * with the same codes and indexes them by the same keys. Both sides must build their keys through
 * placeOf and figureOf, or equal entries wouldn't meet. StoredHoldings keeps references to the
 * call and the Holdings, so both must outlive it.
 */
#include "actions/engines/saving/Holdings.h"

#include "actions/engines/stock/OneStore.h"
#include "catalog/ActiveYear.h"
#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

QString quotedList(QStringList codes) {
    codes.removeDuplicates();
    for (QString& code : codes) code = sql("%s", code);
    return codes.join(u',');
}

Holdings::Holdings(const Call& call, const QString& columns)
    : m_grid(call.grid()), m_fields(itemsOf(columns, u"-")), m_isOneStore(hasOneStore(call, field(Store))) {}

QString Holdings::text(Part part, int row) const {
    return has(part) ? m_grid.GetByField(field(part), row).trimmed() : QString();
}

// The name's field is derived from the code's: MaterialCode leads to MaterialName.
QString Holdings::name(int row) const {
    return m_grid.GetByField(field(Code).replace("Code", "Name"), row).trimmed();
}

// Goods of a shop with one store are there, whatever old rows name.
QString Holdings::placeOf(const QString& code, const QString& store) const {
    // Without a store column the code alone is the key. With one, an empty store becomes the
    // default store, so a row that leaves it blank and a row that names it get the same key.
    if (!has(Store)) return code.trimmed();
    const QString place = m_isOneStore ? placeInShop(store.trimmed()) : store.trimmed();
    return code.trimmed() + u'\t' + (place.isEmpty() ? optionText(u"DefaultAnbar").trimmed() : place);
}

Amount Holdings::amount(int row) const {
    return amountOrZero(text(Debit, row)) - amountOrZero(text(Credit, row));
}

QString Holdings::figureOf(const QString& place, const Amount& amount) {
    // Rounding to six places keeps tiny remainders of calculation from making two equal amounts
    // different keys.
    return place + u'\t' + amount.rounded(6).text();
}

void Holdings::setAmount(int row, const Amount& amount) const {
    // With two amount columns, -250 is written as 250 into Credit and Debit is emptied. With a
    // single column the sign stays in the value.
    const bool isCredit = has(Credit) && amount < Amount();
    if (has(Credit)) m_grid.SetByField(field(isCredit ? Debit : Credit), row, {});
    m_grid.SetByField(field(isCredit ? Credit : Debit), row, (isCredit ? -amount : amount).text());
}

QString Holdings::selected() const {
    const auto orNothing = [&](Part part, const char* nothing) {
        return has(part) ? sql("IsNull(%i,%c)", field(part), nothing) : QString(nothing);
    };
    // Always three columns in the order code, store, amount, with constants for absent parts,
    // because the readers fetch them by position. For an account this amounts to SubjectCode, '',
    // and debit less credit.
    return sql("%i,%c,%c-%c", field(Code), orNothing(Store, "''"), orNothing(Debit, "0"), orNothing(Credit, "0"));
}

QString Holdings::codes() const {
    QStringList codes;
    for (const int row : m_grid.dataRows()) codes << code(row);
    return quotedList(codes);
}

Moves Holdings::movedSince(const QString& codes) const {
    Moves moved;
    TZyQuery moves = companyRecords(
        sql("Select Code,Store,Sum(Moved) From %i Where SanadYear=%n And Code In (%c) Group By Code,Store", field(View),
            session().ActiveYear, codes));
    for (; !moves.atEnd(); moves.next()) {
        // Several stored stores can lead to one place, for instance an empty one and the default
        // one, so the groups of the statement are summed again here.
        Amount& sum = moved[placeOf(moves.text(0), moves.text(1))];
        sum = (sum + amountOrZero(moves.text(2))).rounded(6);
    }
    return moved;
}

StoredHoldings::StoredHoldings(const Call& call, const Holdings& rows, const QString& condition)
    : m_call(call),
      m_rows(rows),
      m_isSheet(!call.form.MasterColumn.LocateField(u"FactorId")),
      m_id(call.form.MasterColumn.ItemByField(u"FactorId").trimmed()) {
    // The first pass reads what the condition selects. Records of this document are counted as its
    // own; the others are remembered by their paper number, where the last one read for a place
    // wins.
    TZyQuery stored = select(inActiveYear(ResolveFormTokensInSql(call.form, condition)));
    for (; !stored.atEnd(); stored.next()) {
        const QString place = rows.placeOf(stored.text(0), stored.text(1)), number = stored.text(3);
        const bool isOwn = m_isSheet || stored.text(4) == m_id;
        isOwn ? countOwn(stored) : void(m_papers[place] = number);
        // An empty text marks a figure of this very document; other figures carry kind and number
        // for the message.
        m_figures[figureIn(stored)] =
            isOwn ? QString() : kindWord(stored.text(5).toInt(), stored.text(6)) + u' ' + number;
    }
    // The second pass is needed only for a stored document with amounts, when the first found
    // other papers but no own record. Otherwise its own rows would all look new.
    if (!rows.has(Holdings::Debit) || m_papers.isEmpty() || !m_own.isEmpty() || CleanTextToInt64(m_id) == 0) return;
    // The condition was about other kinds. Whoever is billed in place of another one may have got the goods elsewhere.
    const QString party = call.form.MasterColumn.ItemByField(u"SubjectCode").trimmed();
    TZyQuery own = select(sql("FactorId=%n And IsNull(SubjectCode,'')=%s", m_id, party));
    for (; !own.atEnd(); own.next()) countOwn(own);
}

TZyQuery StoredHoldings::select(const QString& condition) const {
    TZyQuery stored = sourceQuery(m_call.form);
    // A sheet has no paper columns, so constants fill positions 3 to 6 and the same reading code
    // serves both cases.
    stored.ExecSQL(sql("Select %c,%c From %c Where (%c) And %i In (%c)", m_rows.selected(),
                       m_isSheet ? "0,0,0,''" : "FactorNum,FactorId,AType,ATypeText", m_call.form.TableName, condition,
                       m_rows.field(Holdings::Code), m_rows.codes()));
    return stored;
}

QString StoredHoldings::figureIn(const TZyQuery& stored) const {
    return Holdings::figureOf(m_rows.placeOf(stored.text(0), stored.text(1)), amountOrZero(stored.text(2)));
}

QString StoredHoldings::paperWith(int row) const {
    const QString place = m_rows.place(row);
    // A place the document itself has stored isn't reported, even if another paper has it too.
    return m_rows.has(Holdings::Store) && !m_own.contains(place) ? m_papers.value(place) : QString();
}

void StoredHoldings::countOwn(const TZyQuery& stored) {
    ++m_own[m_rows.placeOf(stored.text(0), stored.text(1))];
    ++m_ownFigures[figureIn(stored)];
}

bool StoredHoldings::isNewWithSameFigure(int row) {
    if (m_rows.amount(row).isZero() || !hasPlace(m_rows.place(row))) return false;
    const QString figure = m_rows.figure(row);
    // Each call uses up one stored record of the figure. With two stored and three equal rows, the
    // counter reads 2, 1 and 0, so only the third counts as new; asking twice for a row would
    // spoil this.
    return m_ownFigures[figure]-- <= 0 && (m_figures.contains(figure) || repeatsWhatThereIsNow(row));
}

// A row that was corrected doesn't come on top of the stored one.
bool StoredHoldings::repeatsWhatThereIsNow(int row) {
    if (!m_rows.has(Holdings::View)) return false;
    if (m_typed.isEmpty())
        for (const int each : m_call.grid().dataRows()) ++m_typed[m_rows.place(each)];
    const QString place = m_rows.place(row);
    // No more rows than stored records for the place means that this row corrects one of them.
    if (m_typed.value(place) <= m_own.value(place)) return false;
    if (!m_moved) m_moved = m_rows.movedSince(m_rows.codes());
    // Takes the movements off again to reach the figure of the first day: 70 typed now, with 20
    // moved in since, is looked up as 50.
    return m_figures.contains(Holdings::figureOf(place, m_rows.amount(row) - m_moved->value(place)));
}
