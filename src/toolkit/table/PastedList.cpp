#include "toolkit/table/PastedList.h"

#include "session/Session.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/MessagesTogether.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <map>

namespace {

class ListEntry {
public:
    ListEntry(GridTable& table, SelectionProtocol& protocol, const ListProposal& list)
        : m_table(table), m_protocol(protocol), m_list(list), m_columns(list.filled()), m_cursor(table.currentRow()) {}

    bool write();  // false: the list can't go on

private:
    int rowFor(int named);
    bool writeRow(size_t line, int named);
    bool isThere(size_t line, int column, int row) const;
    bool writeCell(size_t line, int column, int row, bool isNew);
    QString meantBy(size_t line, int row);
    void keepName(size_t line, int row);
    bool reachRow(int row);
    bool goTo(int col, int row);
    void takeOwnAmounts();

    GridTable& m_table;
    SelectionProtocol& m_protocol;
    const ListProposal& m_list;
    const std::vector<int> m_columns;  // in the window's order
    int m_cursor;                      // next row for figures alone
    int m_first = m_table.rowCount();  // the list's first row
    int m_last = 0;  // the last row whose name nobody knows: it looks empty, and no other line takes it
    std::map<int, Amount> m_amounts;     // the lines' own ones by row
    QHash<QString, QList<int>> m_asked;  // rows by the names that several have
    int m_lastAsked = 0;
    const std::weak_ptr<const void> m_life = m_table.life();
};

bool ListEntry::write() {
    for (int row = m_table.rowCount() - 1; row > 0 && m_list.rowsThere == RowsThere::Replaced; --row)
        if (m_list.mayChange(row)) {
            m_list.window().beforeDeletion(row);
            m_table.DelRow(row);
        }
    const std::vector<size_t> lines = m_list.rows();
    const std::vector<int> named = m_list.rowsNamed();
    for (size_t at = 0; at < lines.size(); ++at)
        if (!writeRow(lines[at], m_list.rowsThere == RowsThere::Below ? 0 : named[at])) return false;
    const int col = m_table.realCol(m_list.keyColumn()), row = std::min(m_first, m_table.rowCount() - 1);
    if (goTo(col, row)) takeOwnAmounts();  // amounts follow a price only when the cursor has left it
    return m_life.expired() || goTo(col, row);
}

// Row for a line, perhaps behind the last one. Figures alone go from the cursor on. 0: the line has no row.
int ListEntry::rowFor(int named) {
    if (named > 0) return named;
    if (m_list.namesRows() || m_list.isFile()) {
        const int last = m_table.rowCount() - 1;
        const int next = last + !(waitsForTyping(m_table, last) || isUntouched(m_table, last));
        return m_list.areGiven() ? 0 : std::max(next, m_last + 1);
    }
    while (m_table.rowState(m_cursor).Hidden) ++m_cursor;  // no row is hidden behind the last one
    return m_cursor++;
}

bool ListEntry::writeRow(size_t line, int named) {
    const int row = rowFor(named);
    if (row == 0) return true;
    if (!reachRow(row)) return false;
    m_first = std::min(m_first, row);
    const bool isNew = waitsForTyping(m_table, row);
    std::vector<int> columns = m_columns;
    std::erase_if(columns, [&](int column) {
        return (named > 0 && column == m_list.keyColumn()) || (!isNew && isThere(line, column, row));
    });
    for (const int column : columns)
        if (!writeCell(line, column, row, isNew)) return false;
    return !m_life.expired();
}

// The row has what the line says. Of a quantity and its packs the one counts that is new. A price is typed all the
// same, since a new quantity may propose another one; so is an amount.
bool ListEntry::isThere(size_t line, int column, int row) const {
    const QString own = m_table.cell(column, row), text = m_list.textFor(line, column).value_or(QString());
    if (column == m_table.fieldIndex("Fi" + m_list.currency()) || column == m_list.amountColumn()) return false;
    const bool isNumber = m_table.column(column).isNumber();
    return own == text || (isNumber && !own.isEmpty() && amountOrZero(own) == amountOrZero(text));
}

// A blank clears a cell only where a pasted list corrects a row that was typed here. What nobody can type comes from a
// file alone: its figures, and texts that the row hasn't found by then.
bool ListEntry::writeCell(size_t line, int column, int row, bool isNew) {
    const std::optional<QString> value = m_list.textFor(line, column);
    QString text = value.value_or(QString());
    const bool isSaid = m_list.says(line, column), isKept = !isSaid && (isNew || m_list.isFile() || m_list.areGiven());
    const bool isAmount = column == m_list.amountColumn();
    if (isAmount && !isKept && value) m_amounts[row] = amountOrZero(text);
    if (isAmount || isKept) return true;
    if (column == m_list.keyColumn() && m_list.isUnknown(line)) {
        m_last = std::max(m_last, row * !isWrittenCode(text));  // a code may be a group's, which needs no row
        text = meantBy(line, row);
        if (text.isEmpty()) return keepName(line, row), true;
    }
    if (!goTo(m_table.realCol(column), row)) return false;
    const bool isTyped = m_protocol.canTick() || m_protocol.canEdit();
    if (isNew && isTyped) m_protocol.changeCell({});  // nor does a proposal stand for what nobody can read
    if (isTyped && value)
        m_protocol.changeCell(text);
    else if (value && m_list.isFile() && (m_table.column(column).isNumber() || m_table.cell(column, row).isEmpty()))
        m_table.setCell(column, row, text);
    return true;
}

// A name that several have asks whom it means, until the same one was chosen twice, or none: the last rows tell. "": it
// means nobody.
QString ListEntry::meantBy(size_t line, int row) {
    const auto codeIn = [this](int of) { return m_table.cell(m_list.keyColumn(), of); };
    const QString name = m_list.nameIn(line);
    QList<int>& asked = m_asked[name];
    if (!m_list.isShared(line) || (m_lastAsked > 0 && !isWrittenCode(codeIn(m_lastAsked)))) return {};
    asked << (m_lastAsked = row);
    m_table.setCell(m_list.nameOf(m_list.keyColumn()), row, name);
    const QString last = codeIn(asked.value(asked.size() - 2));
    return asked.size() > 2 && last == codeIn(asked[asked.size() - 3]) ? last : name;
}

// Whom or what nobody knows here: the name tells what to add. A preset till would get what an unknown payer owes. The
// cursor passes the code without its script, which would search once more.
void ListEntry::keepName(size_t line, int row) {
    const int names = m_list.nameOf(m_list.keyColumn());
    m_table.setCell(m_list.keyColumn(), row, {});
    m_table.setCell(names, row, m_list.nameIn(line));
    m_table.placeCursor(m_table.realCol(names), row);
}

// Goes to the next row. If there is none yet, it is opened as Enter opens it. Where Enter opens none, such as in a list
// of what is in the books, only a file brings rows.
bool ListEntry::reachRow(int row) {
    if (row < m_table.rowCount()) return true;
    if (!m_table.OnEndRow) {
        if (!m_list.isFile() || !m_protocol.finishEdit()) return false;
        m_table.AppendRow();
    } else if (goTo(m_table.VisibleColumn() - 1, row - 1)) {
        m_protocol.enter();
    }
    return !m_life.expired() && row < m_table.rowCount();
}

// Scripts go on to the next row behind Enter. The last one was pressed before the list came, or in a question since.
bool ListEntry::goTo(int col, int row) {
    scriptState().LastKey = Qt::Key_V;
    return m_protocol.select(col, row);
}

// Lines come to the amounts that the list has for them, as with a discount or for a free line: the prices follow.
void ListEntry::takeOwnAmounts() {
    const int price = m_table.fieldIndex("Fi" + m_list.currency()), quantity = m_table.fieldIndex(u"FCount"),
              amount = m_table.fieldIndex("Price" + m_list.currency());
    const Amount whole(100), share = whole + m_list.vat();
    for (const auto& [row, own] : m_amounts) {
        const Amount count = amountOrZero(m_table.cell(quantity, row)), here = amountOrZero(m_table.cell(amount, row));
        if (count.isZero() || isRounded(own, here * share / whole)) continue;
        if (!goTo(m_table.realCol(price), row)) return;
        m_protocol.changeCell(priceOf(own * whole / share, count).text());
    }
}

// Empty while no list is entered.
std::function<void()>& questionBehindList() {
    static std::function<void()> question;
    return question;
}

}  // namespace

Amount priceOf(Amount amount, Amount quantity) {
    static const Amount least = amountOrZero(u"0.000000001");
    const Amount price = (amount / quantity).rounded(9);
    return price * quantity < amount ? price + least : price;
}

bool asksBehindList(const std::function<void()>& question) {
    if (questionBehindList()) questionBehindList() = question;
    return bool(questionBehindList());
}

Pasted pasteList(GridTable& table, SelectionProtocol& protocol, const CopiedCells& cells, const PastedInto& window) {
    ListProposal list(table, cells, window);
    const bool isSeen = list.mustBeSeen();
    if (isSeen && !window.show(list)) return Pasted::All;
    list.remember();
    const std::weak_ptr<const void> life = table.life();
    QScopedValueRollback entering(questionBehindList(), std::function([] {}));
    MessagesTogether messages;
    const bool isWhole = ListEntry(table, protocol, list).write();
    messages.tell();
    const std::function<void()> question = std::exchange(questionBehindList(), nullptr);
    if (!life.expired()) question();
    if (!isWhole) return Pasted::NotAllRows;
    return isSeen || list.notTaken().isEmpty() ? Pasted::All : Pasted::NotAllCells;
}
