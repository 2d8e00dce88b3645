/*
 * Turns a row's state into its stored text and back, and gives typed access to single cells. A
 * TCell keeps a screen column and translates it at each access; its typed setters all end in
 * setString, which marks the table as modified.
 */
#include "toolkit/table/RowState.h"

#include "toolkit/table/GridTable.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {
constexpr int TextLength = 13, ColorAt = 5;  // behind "1000$"
}

// An editable, hidden row with State 1 and colour 0xFF gives "1110$000000FF". A State above 9
// would take two digits, and fromText would then read the longer text as a default row.
QString RowState::text() const {
    return QStringLiteral("%1%2%3%4")
        .arg(CanEdit ? 1 : 0)
        .arg(int(State))
        .arg(Hidden ? QStringLiteral("10$") : QStringLiteral("00$"))
        .arg(uint(Color), 8, 16, QLatin1Char('0'))
        .toUpper();
}

RowState RowState::fromText(QStringView text) {
    RowState state;
    if (text.size() != TextLength) return state;
    state.CanEdit = text[0] == u'1';
    // digitValue() is -1 for a character that is no digit, which becomes 0.
    state.State = char(text[1].digitValue() > 0 ? text[1].digitValue() : 0);
    state.Hidden = text[2] == u'1';
    bool isColor = false;
    const uint color = text.mid(ColorAt).toUInt(&isColor, 16);
    if (isColor) state.Color = int(color);
    return state;
}

QString TCell::AsString() const {
    return m_table.cell(m_table.RealToColumn(m_col), m_row);
}

void TCell::setString(const QString& value) {
    m_table.setShown(m_table.RealToColumn(m_col), m_row, value);
    m_table.Modify = true;
}

// Only amounts lose their separators: "1,250" is 1250 there, but throws in other columns, as does
// an empty cell.
int TCell::AsInteger() const {
    const bool isAmount = m_table.column(m_table.RealToColumn(m_col)).ColumnType == EtCurency;
    const QString text = isAmount ? StripSeparators(AsString()) : AsString();
    bool isNumber = false;
    const int value = text.trimmed().toInt(&isNumber);
    if (!isNumber) throw ConversionError(QStringLiteral("«%1» is no whole number").arg(text));
    return value;
}

void TCell::setInteger(int value) {
    const bool isAmount = m_table.column(m_table.RealToColumn(m_col)).ColumnType == EtCurency;
    setString(isAmount ? FormatThousands(QString::number(value)) : QString::number(value));
}

// Any text counts as true, even "0"; only an empty cell is false.
bool TCell::AsBoolean() const {
    return !AsString().isEmpty();
}
void TCell::setBoolean(bool value) {
    setString(value ? QStringLiteral("-") : QString());
}

QDate TCell::AsDate() const {
    QDate date;
    TryShamsiTextToDate(AsString(), date);
    return date;
}

void TCell::setDate(QDate value) {
    setString(DateToCalendarText(value));
}
