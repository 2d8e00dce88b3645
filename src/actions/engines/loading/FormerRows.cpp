/*
 * Joins the rows that a window had with those that a sheet has put in their place. The constructor
 * copies the rows before the sheet is read and decides what may become of each; giveBack then
 * pairs sheet rows with them, restores what the sheet doesn't say, and puts unpaired rows back
 * below or reports them. Pairs and news are kept by row id rather than row number. Records left
 * out are stored with the form in m_earlier, so that the next import there can pair them again.
 * isNews has an answer only after giveBack.
 */
#include "actions/engines/loading/FormerRows.h"

#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/EditMark.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"

#include <algorithm>

namespace {

constexpr Phrase dropThem{
    u"%1 ردیف این پنجره در فایل نیست: %2\nحذف شود؟ با «خیر» زیر ردیف‌های فایل می‌ماند",
    u"Rows of this window that the sheet lacks (%1): %2\nDelete them? With No they stay, below those of the sheet",
    u"سطور هذه النافذة التي ليست في الملف (%1): %2\nهل تحذف؟ مع «لا» تبقى تحت سطور الملف"},
    stayStored{
        u"این‌ها در فایل نیست ولی همچنان ثبت است. برای حذف، پنجره را دوباره باز کنید: %1",
        u"The sheet lacks these, but they stay stored. To delete them, open the window again: %1",
        u"هذه ليست في الملف لكنها تبقى محفوظة. لحذفها افتح النافذة من جديد: %1"},
    leftOut{
        u"این پنجره ردیف تازه نمی‌گیرد. این‌ها در آن نبود و وارد نشد: %1",
        u"This window takes no new rows. These weren't in it and were left out: %1",
        u"هذه النافذة لا تقبل سطورا جديدة. لم تكن هذه فيها ولم تستورد: %1"};

void tell(const Phrase& what, const QStringList& names) {
    if (!names.isEmpty()) ShowInfoBox(what.text().arg(namesOfRows(names)));
}

// The key column by which rows are stored one by one. "": a save replaces all rows, so the window has no key.
QString keyOfTable(const TFormInfo& form) {
    TZyQuery key = sourceQuery(form);
    // sp_pkeys gives one row for each column of the primary key, so a key of several columns
    // counts as no key here.
    return key.ExecSQL(sql("Exec sp_pkeys %s", bareTable(form.TableName))) == 1 ? key.text(u"COLUMN_NAME") : QString();
}

// Sheets write some letters in another way, and numbers without separators.
QString asInSheet(const TZyColumn& column, const QString& text) {
    // Both forms of the letter end as ي, whichever the sheet or the books use. For numbers an
    // empty cell equals 0, and "1,500" equals "1500".
    return column.isNumber() ? amountOrZero(text).text() : persianLetters(text).replace(u'ی', u'ي').simplified();
}

}  // namespace

FormerRows::FormerRows(const Call& call) : m_grid(call.grid()), m_earlier(call.form.own<Earlier>()) {
    Columns fixed;
    for (int index = 1; index < m_grid.columnCount(); ++index) {
        const TZyColumn& column = m_grid.column(index);
        if (!column.Visible() || column.isNumber() || column.RowTops() > 0) continue;
        m_texts << index;
        if (!column.IsNull) (column.ReadOnly ? fixed : m_names) << index;
    }
    const auto columns = [this](auto... fields) {
        // Fields that the window lacks come back as -1 and must go, since the groups are used as
        // column indexes later.
        Columns found{m_grid.fieldIndex(fields)...};
        found.removeAll(-1);  // the window lacks this one
        return found;
    };
    m_together = {columns(u"Bedehkar", u"Bestankar"), columns(u"FCountK", u"FCountB", u"FCountJ")};
    const bool isEntry = overlap(call.window.profile(), In::Entries);
    // Has to be settled before the loop below, which may fill m_names with the fixed columns and
    // so hide that nobody types them.
    m_areGiven = isEntry && m_names.isEmpty() && !fixed.isEmpty();
    for (const Columns& others : {fixed, m_texts})
        if (m_names.isEmpty()) m_names = others;
    // Other windows remember no rows, so giveBack treats each of their sheet rows as new.
    if (!isEntry && !overlap(call.window.profile(), In::Documents)) return;
    const int key = isEntry ? m_grid.fieldIndex(keyOfTable(call.form)) : -1;
    QSet<QString> onShow;
    for (const int row : m_grid.dataRows()) {
        if (isUntouched(m_grid, row) || waitsForTyping(m_grid, row)) continue;
        const bool isEdited = m_grid.Modify && !m_grid.GetByField(editMarkField, row).isEmpty(),
                   isRecord = !amountOrZero(m_grid.cell(key, row)).isZero();
        // A record with key 57 and no edit mark is InBooks; with the mark, or without a key, it is
        // IfWanted. Given names and locked rows come first, so these are InWindow whatever their
        // key or mark says.
        m_rows += {textsOf(row), m_areGiven || m_grid.isLocked(row) ? Stays::InWindow
                                 : isRecord && !isEdited            ? Stays::InBooks
                                                                    : Stays::IfWanted};
        onShow << textOf(m_names, m_rows.last().texts);
    }
    // The form outlives one import, so the remembered records count only while the last row of
    // that sheet is still on show. Those whose names are on show again are passed over, or one
    // record would be there twice.
    if (!onShow.contains(m_earlier.lastOfSheet)) m_earlier = {};
    for (const Row& row : std::as_const(m_earlier.rows))
        if (!onShow.contains(textOf(m_names, row.texts))) m_rows += row;
}

QStringList FormerRows::textsOf(int row) const {
    QStringList texts;
    for (int index = 0; index < m_grid.columnCount(); ++index) texts += m_grid.cell(index, row);
    return texts;
}

QString FormerRows::keyOf(const Columns& columns, const QStringList& texts) const {
    QStringList key;
    for (const int index : columns) key += asInSheet(m_grid.column(index), texts[index]).toCaseFolded();
    // The separator keeps "a" and "bc" apart from "ab" and "c".
    return key.join(QChar(0x1F));
}

QString FormerRows::textOf(const Columns& columns, const QStringList& texts) const {
    QStringList shown;
    for (const int index : columns) shown += texts[index];
    return shown.join(u' ').simplified();
}

// A row is known by all of its cells, else by its texts, in the end by what it is about.
void FormerRows::findIn(const TakenCells& sheet) {
    Columns all, texts, names;
    for (int index = 1; index < m_grid.columnCount(); ++index) {
        const TZyColumn& column = m_grid.column(index);
        // A column that the sheet doesn't fill can't help to tell rows apart.
        if (!sheet.columns.contains(index)) continue;
        const bool isName = m_names.contains(index) || sameName(column.FieldName, u"AnbarColCode");
        all += index;
        if (isName || !(column.ReadOnly || column.isNumber())) texts += index;
        if (isName) names += index;
    }
    // The strictest comparison must come first. Say the window had "pen" with 10 and "pen" with
    // 12, and the sheet has "pen" with 12 and with 15. The first round pairs the 12s, and the
    // round by texts leaves 15 for the former 10. By texts alone, the sheet's 12 would take the
    // row with 10.
    for (const Columns& columns : {all, texts, names}) {
        QHash<QString, QList<qsizetype>> free;
        // When the sheet fills no name column nothing is offered, so no row is paired by figures
        // alone.
        for (qsizetype at = 0; at < m_rows.size() && !names.isEmpty(); ++at)
            if (!m_rows[at].isTaken) free[keyOf(columns, m_rows[at].texts)] += at;
        for (const int row : m_grid.dataRows()) {
            // Rows with equal keys are paired in their order, each former row once.
            QList<qsizetype>& same = free[keyOf(columns, textsOf(row))];
            if (same.isEmpty() || m_formerOf.contains(m_grid.rowId(row))) continue;
            m_rows[same.first()].isTaken = true;
            m_formerOf[m_grid.rowId(row)] = same.takeFirst();
        }
    }
}

// Blanks say nothing, but beside a new amount of the other side, or a new number of packs.
void FormerRows::giveBack(int row, const Row* former, const TakenCells& sheet) {
    const QStringList texts = textsOf(row), before = former ? former->texts : QStringList(texts.size());
    const auto isSaid = [&](int index) {
        // Texts in read-only columns are not taken from the sheet for a row that has a former one;
        // read-only numbers may be.
        return sheet.says(index, row) && (m_grid.column(index).isNumber() || !m_grid.column(index).ReadOnly);
    };
    const auto isNew = [&](int index) {
        const TZyColumn& column = m_grid.column(index);
        return isSaid(index) && (!former || asInSheet(column, texts[index]) != asInSheet(column, before[index]));
    };
    // One new figure displaces its whole group. If the row had 500 in Bedehkar and the sheet says
    // only 300 in Bestankar, Bedehkar is emptied; otherwise both sides would hold an amount.
    Columns replaced;
    for (const Columns& together : m_together)
        if (std::ranges::any_of(together, isNew)) replaced += together;
    for (int index = 1; index < m_grid.columnCount(); ++index) {
        const bool isGone = replaced.contains(index) && !isSaid(index);
        // A figure that is equal but written in another way isn't new, so the former text returns.
        // A row without a former one keeps what the sheet put there.
        if (isNew(index))
            m_news << std::pair(index, m_grid.rowId(row));
        else if (former && m_grid.column(index).RowTops() == 0)
            m_grid.setCell(index, row, isGone ? QString() : before[index]);
    }
}

void FormerRows::giveBack(const TakenCells& sheet) {
    findIn(sheet);
    QStringList unknown;
    // Taken before keepOthers appends rows. Those have no entry in m_formerOf, so the deletion
    // below would remove them, too.
    const int last = m_grid.rowCount() - 1;
    for (const int row : m_grid.dataRows()) {
        const qsizetype former = m_formerOf.value(m_grid.rowId(row), -1);
        giveBack(row, former < 0 ? nullptr : &m_rows[former], sheet);
        if (std::ranges::any_of(sheet.columns, [&](int column) { return isNews(column, row); }))
            markEdited(m_grid, row);
        if (former < 0 && m_areGiven) unknown += textOf(m_texts, textsOf(row));
    }
    keepOthers();
    // Goes from the bottom up, so that a deletion doesn't shift rows still to be looked at.
    for (int row = last; row > 0 && m_areGiven; --row)
        if (!m_formerOf.contains(m_grid.rowId(row))) m_grid.DelRow(row);
    unknown.removeAll(QString());
    if (!sheet.areRowsKnown) tell(leftOut, unknown);
}

void FormerRows::keepOthers() {
    // Replacing this loses nothing, as the constructor has copied the earlier records that still
    // count into m_rows. The last row must be read before any is appended, for it has to be the
    // sheet's own.
    m_earlier = {.lastOfSheet = textOf(m_names, textsOf(m_grid.rowCount() - 1))};
    QStringList stored, open;
    for (const Row& row : std::as_const(m_rows)) {
        if (row.isTaken) continue;
        if (row.stays == Stays::IfWanted) open += textOf(m_texts, row.texts);
        if (row.stays != Stays::InBooks) continue;
        stored += textOf(m_names, row.texts);
        m_earlier.rows += row;
    }
    // Asks once for all rows that may go, and not at all when there are none.
    const bool areGivenUp =
        !open.isEmpty() && confirm(dropThem.text().arg(QString::number(open.size()), namesOfRows(open)));
    for (const Row& row : std::as_const(m_rows)) {
        // Rows that are InWindow return without a question, even if the user gives up the others.
        if (row.isTaken || row.stays == Stays::InBooks || (row.stays == Stays::IfWanted && areGivenUp)) continue;
        m_grid.AppendRow();
        for (int index = 1; index < m_grid.columnCount(); ++index)
            if (m_grid.column(index).RowTops() == 0) m_grid.setCell(index, m_grid.rowCount() - 1, row.texts[index]);
    }
    tell(stayStored, stored);
}
