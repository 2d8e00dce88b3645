/*
 * Carries stored values over to the rows of a sheet. The constructor, which must run before the
 * sheet is read, sorts the columns by how far a user can change them and notes each row's keys and
 * values. giveBack pairs the sheet's rows with these records in rounds from strict to loose,
 * writes the stored values back and marks changed rows as edited. In entry windows, stored records
 * that found no row are remembered with the form, and addEarlier offers them to the next import.
 */
#include "actions/engines/loading/KeptRecords.h"

#include "actions/Profile.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/EditMark.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QSet>

namespace {

constexpr int mostNamed = 10;
constexpr Phrase leftOut{
    u"این پنجره ردیف تازه نمی‌گیرد. این‌ها در آن نبود و وارد نشد:",
    u"This window takes no new rows. These weren't in it and were left out:",
    u"هذه النافذة لا تقبل سطورا جديدة. لم تكن هذه فيها ولم تستورد:"},
    stayStored{
        u"این‌ها در فایل نیست ولی همچنان ثبت است. برای حذف، پنجره را دوباره باز کنید:",
        u"The sheet lacks these, but they stay stored. To delete them, open the window again:",
        u"هذه ليست في الملف لكنها تبقى محفوظة. لحذفها افتح النافذة من جديد:"};

void tellNames(const Phrase& what, const QStringList& names) {
    // Of twelve names ten are shown, with "…" below them.
    QStringList lines = names.mid(0, mostNamed);
    if (names.size() > mostNamed) lines += QStringLiteral("…");
    ShowInfoBox(what + u'\n' + lines.join(u'\n'));
}

// The key column by which rows are stored one by one. "": a save replaces all rows, so the window has no key.
QString keyOfTable(const TFormInfo& form) {
    TZyQuery key = sourceQuery(form);
    return key.ExecSQL(sql("Exec sp_pkeys %s", bareTable(form.TableName))) == 1 ? key.text(u"COLUMN_NAME") : QString();
}

}  // namespace

KeptRecords::KeptRecords(const Call& call)
    : m_grid(call.grid()), m_earlier(call.form.own<Earlier>()), m_isEntry(overlap(call.window.profile(), In::Entries)) {
    Columns all, typedNames, fixedNames, fixed, typedTexts, allButFigures;
    for (int index = 1; index < m_grid.columnCount(); ++index) {
        const TZyColumn& column = m_grid.column(index);
        if (column.FieldKind != fkData || column.FieldName.isEmpty()) continue;
        if (!column.Visible()) {
            // Hidden columns without a title are carried over unseen. Hidden ones that have a
            // title take no part, neither in the comparison nor in what is given back.
            if (column.Title.trimmed().isEmpty()) m_kept += index;
            continue;
        }
        // Texts that the user can't type stay as stored, since a sheet may write their letters in another way.
        if (column.ReadOnly && !column.isNumber()) m_kept += index;
        const bool isName = !column.IsNull && !column.isNumber();
        all += index;
        if (!column.ReadOnly) m_typed += index;
        if (isName || (!column.ReadOnly && !column.isNumber())) typedTexts += index;
        if (column.ReadOnly || !column.isNumber()) allButFigures += index;
        if (isName) (column.ReadOnly ? fixedNames : typedNames) += index;
        if (isName || column.ReadOnly) fixed += index;
    }
    m_namesAreFixed = m_isEntry && typedNames.isEmpty() && !fixedNames.isEmpty();
    m_names = typedNames.isEmpty() ? fixedNames : typedNames;
    // Ordered from strict to loose, and the first must remain the one with all columns: giveBack
    // takes a match there as an unchanged row, and addEarlier empties just that key.
    m_tellTale = {all, allButFigures, typedTexts, fixed, m_names};
    const Columns& shown = m_names.isEmpty() ? all : m_names;
    for (const int row : m_grid.dataRows()) {
        if (m_grid.IsEmptyRow(row)) continue;
        // The lists run side by side: keys with m_tellTale, kept with m_kept and typed with
        // m_typed. giveBack goes by these positions, so the columns mustn't change in between.
        Record record{.name = textOf(shown, row)};
        for (const Columns& columns : m_tellTale) record.keys += keyOf(columns, row);
        for (const int index : m_kept) record.kept += m_grid.cell(index, row);
        for (const int index : m_typed) record.typed += m_grid.cell(index, row);
        m_records += record;
    }
    if (!m_isEntry) return;
    if (!m_namesAreFixed) m_keyColumn = m_grid.fieldIndex(keyOfTable(call.form));
    // The place of the key within m_kept, not its column. It is -1 when the key isn't among the
    // kept columns, and then no record counts as stored by its key.
    m_recordKey = m_kept.indexOf(m_keyColumn);
    addEarlier();
}

void KeptRecords::addEarlier() {
    bool isSameList = false;
    // One row that looks like the last of the earlier sheet is enough to show that the window
    // still holds the same list.
    for (const int row : m_grid.dataRows()) isSameList = isSameList || lookOf(row) == m_earlier.lastRow;
    if (!isSameList) m_earlier.records.clear();
    QSet<QStringList> onShow;
    for (const Record& record : std::as_const(m_records)) onShow << record.kept;
    for (Record& record : m_earlier.records) {
        record.keys[0].clear();  // without its key the row counts as edited, since it may never have been saved
        // A record that is on show again is already in m_records, so it isn't offered twice.
        if (!onShow.contains(record.kept)) m_records += record;
    }
}

bool KeptRecords::isStored(const Record& record) const {
    // With fixed names each row counts as stored. Elsewhere its key decides: 57 is a stored
    // record, while 0 or an empty key is a row that has yet to be saved.
    return m_namesAreFixed || (m_recordKey >= 0 && !amountOrZero(record.kept[m_recordKey]).isZero());
}

QString KeptRecords::textOf(const Columns& columns, int row) const {
    QStringList texts;
    for (const int index : columns) texts += m_grid.cell(index, row).trimmed();
    return texts.join(u' ').simplified();
}

// Sheets write some Persian letters in another way, and numbers without separators.
QString KeptRecords::keyOf(const Columns& columns, int row) const {
    QStringList texts;
    for (const int index : columns) {
        const QString text = m_grid.cell(index, row).trimmed();
        // An empty number and 0 give the same key, so a sheet that leaves out zeros still matches
        // in the strictest round.
        texts += m_grid.column(index).isNumber() ? amountOrZero(text).text()
                                                 : persianLetters(text).replace(u'ی', u'ي').simplified();
    }
    return texts.join(QChar(0x1F));
}

void KeptRecords::giveBack() const {
    // Without kept columns or former rows the sheet stands as it was read, and no row is marked or
    // left out.
    if (m_kept.isEmpty() || m_records.isEmpty()) return;
    // The rows must stay in ascending order, because leaveOut searches this list by halves.
    // removeIf keeps that order.
    QList<int> waiting;
    for (const int row : m_grid.dataRows())
        if (!m_grid.IsEmptyRow(row)) waiting += row;
    QList<bool> isTaken(m_records.size(), false);
    OtherNames others;
    for (qsizetype how = 0; how < m_tellTale.size(); ++how) {
        QHash<QString, QList<qsizetype>> free;
        for (qsizetype record = 0; record < m_records.size(); ++record)
            if (!isTaken[record]) free[m_records[record].keys[how]] += record;
        // The test does the pairing itself: a row that finds a record is filled and leaves the
        // list, and the others wait for the next, looser round.
        waiting.removeIf([&](int row) {
            QList<qsizetype>& records = free[keyOf(m_tellTale[how], row)];
            if (records.isEmpty()) return false;
            const qsizetype record = records.takeFirst();
            isTaken[record] = true;
            // Must come before the kept cells are written, since these include the read-only name
            // that the sheet brought.
            if (m_namesAreFixed) compareNames(row, m_records[record], others);
            for (qsizetype at = 0; at < m_kept.size(); ++at)
                m_grid.setCell(m_kept[at], row, m_records[record].kept[at]);
            for (qsizetype at = 0; at < m_typed.size(); ++at)
                if (staysAsStored(m_typed[at], row)) m_grid.setCell(m_typed[at], row, m_records[record].typed[at]);
            // A match in the first round means that the compared columns say the same as before,
            // so the row needs no mark.
            if (how > 0) markEdited(m_grid, row);
            return true;
        });
    }
    for (const int row : waiting) markEdited(m_grid, row);
    if (m_namesAreFixed) leaveOut(waiting);
    // Read after leaveOut, so that it is a row that remains in the window and the next import can
    // recognise the list by it.
    m_earlier = {lookOf(m_grid.rowCount() - 1)};
    for (qsizetype record = 0; m_isEntry && record < m_records.size(); ++record)
        if (!isTaken[record] && isStored(m_records[record])) m_earlier.records += m_records[record];
    if (m_recordKey >= 0) nameStored(isTaken);
    others.tell();
}

bool KeptRecords::staysAsStored(int column, int row) const {
    // An empty figure leaves the stored one alone only where names are fixed. Elsewhere it empties
    // the cell, unless the cell is noted as unread.
    const bool saysNothing = m_grid.column(column).isNumber() && m_grid.cell(column, row).trimmed().isEmpty();
    return (m_namesAreFixed && saysNothing) || m_unread.contains({column, m_grid.rowId(row)});
}

bool KeptRecords::staysStored(int row) const {
    // With fixed names the answer rests on the edit marks, which giveBack sets, so it holds for
    // the sheet's rows only after that call.
    return m_namesAreFixed ? !m_grid.Modify || m_grid.GetByField(editMarkField, row).isEmpty()
                           : !amountOrZero(m_grid.cell(m_keyColumn, row)).isZero();
}

// Notes codes beside which the sheet has another name than the books, in windows where the code can't be typed.
void KeptRecords::compareNames(int row, const Record& record, OtherNames& others) const {
    for (const int code : m_names) {
        const QString field = m_grid.column(code).FieldName;
        // The name column is found by its field: "MaterialCode" loses four letters and becomes
        // "MaterialName".
        const int name = field.endsWith(u"Code") ? m_grid.fieldIndex(field.chopped(4) + "Name") : -1;
        const QString own = record.kept.value(m_kept.indexOf(name)), inSheet = m_grid.cell(name, row);
        if (areOtherNames(own, inSheet)) others.add(m_grid.cell(code, row).trimmed(), own, inSheet);
    }
}

void KeptRecords::leaveOut(const QList<int>& rows) const {
    QStringList names;
    // The names have to be gathered before any row is deleted, as the row numbers are no longer
    // right afterwards.
    for (const int row : rows) names += textOf(m_names, row);
    // Deleting from the bottom up keeps the numbers in rows valid for those still to come.
    for (int row = m_grid.rowCount() - 1; row > 0; --row)  // the sheet's empty rows go, too
        if (m_grid.IsEmptyRow(row) || std::ranges::binary_search(rows, row)) m_grid.DelRow(row);
    if (!names.isEmpty()) tellNames(leftOut, names);
}

void KeptRecords::nameStored(const QList<bool>& isTaken) const {
    QStringList names;
    // This includes records from earlier sheets that are still missing, so they are named again
    // after each import until a sheet brings them.
    for (qsizetype record = 0; record < m_records.size(); ++record)
        if (!isTaken[record] && isStored(m_records[record])) names += m_records[record].name;
    if (!names.isEmpty()) tellNames(stayStored, names);
}
