// Copying shows names instead of codes; pasting takes both.
#include "toolkit/table/GridClipboard.h"

#include "toolkit/grids/CellPainter.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

namespace {

QString quoted(const QString& text) {
    static const QRegularExpression special(QStringLiteral("[\t\r\n\"]"));
    if (!text.contains(special)) return text;
    return QLatin1Char('"') + QString(text).replace(QLatin1Char('"'), QStringLiteral("\"\"")) + QLatin1Char('"');
}

// Pages of banks put invisible marks and the currency around their figures, and brackets or a minus behind those below
// zero.
QString withoutTrimmings(QString text) {
    static const QRegularExpression trimmings(QStringLiteral("\\p{Cf}|\\s*ر[یي]ال\\s*$")),
        belowZero(QStringLiteral(R"(\A(?:\(([^()-]+)\)|([^()-]+)-)\z)"));
    text.remove(trimmings).replace(QChar(0x2212), QLatin1Char('-'));
    return text.replace(belowZero, QStringLiteral("-\\1\\2"));
}

// The next row, opened as Enter opens it when there is none yet.
bool reachRow(GridTable& table, SelectionProtocol& protocol, int row) {
    if (row < table.rowCount()) return true;
    if (table.Readonly) return false;
    const std::weak_ptr<const void> life = table.life();
    if (!table.OnEndRow) {
        if (!protocol.finishEdit()) return false;
        table.AppendRow();
    } else if (protocol.select(table.VisibleColumn() - 1, row - 1)) {
        protocol.enter();
    }
    return !life.expired() && row < table.rowCount();
}

bool readsAlike(const QString& one, const QString& other) {
    return sqlserver::compareTexts(one.toStdString(), other.toStdString()) == 0;
}

// Whoever sorted the rows in a spreadsheet would give an item what belongs to another one.
bool isOfOtherRow(GridTable& table, int row, int firstCol, const QStringList& texts) {
    for (int across = 0; across < texts.size(); ++across) {
        const TZyColumn* key = table.ColumnByCol(firstCol + across);
        if (!key || key->isNumber() || (key->IsNull && !key->ReadOnly)) continue;
        if (!key->ReadOnly) return false;  // it becomes another one
        const QString known = table.cell(key->index(), row), pasted = texts[across].trimmed();
        if (!known.trimmed().isEmpty() && !pasted.isEmpty())
            return !readsAlike(fittingText(*key, pasted).value_or(pasted), known);
    }
    return false;
}

// A list of new names goes past the codes, which their save gives.
int firstColumn(GridTable& table, const std::vector<QStringList>& rows) {
    static const QRegularExpression code(QStringLiteral("\\A([!-~]*[0-9][!-~]*)?\\z"));
    const int col = table.currentCol();
    const TZyColumn *codes = table.ColumnByCol(col), *names = table.ColumnByCol(col + 1);
    const bool needsNoCode = codes && names && codes->IsNull && !names->IsNull && codes->FieldName.endsWith(u"Code") &&
                             names->FieldName.endsWith(u"Name");
    const auto isName = [](const QStringList& row) {
        return !code.match(latinDigits(row.front().trimmed())).hasMatch();
    };
    const auto first = rows.begin() + (rows.size() > 1 ? 1 : 0);  // which may be titles
    return needsNoCode && std::any_of(first, rows.end(), isName) ? col + 1 : col;
}

}  // namespace

std::vector<QStringList> readBlock(const QString& text) {
    std::vector<QStringList> rows{{QString()}};
    bool inQuotes = false;
    for (int at = 0; at < text.size(); ++at) {
        const QChar letter = text[at];
        QString& cell = rows.back().back();
        if (inQuotes) {
            if (letter != QLatin1Char('"'))
                cell += letter;
            else if (text.mid(at + 1, 1) == QLatin1String("\""))
                cell += text[++at];
            else
                inQuotes = false;
        } else if (letter == QLatin1Char('"') && cell.isEmpty()) {
            inQuotes = true;
        } else if (letter == QLatin1Char('\t')) {
            rows.back().append(QString());
        } else if (letter == QLatin1Char('\n')) {
            rows.push_back({QString()});
        } else if (letter != QLatin1Char('\r')) {
            cell += letter;
        }
    }
    if (rows.size() > 1 && rows.back() == QStringList(QString())) rows.pop_back();
    return rows;
}

bool isBlock(const QString& text) {
    const std::vector<QStringList> rows = readBlock(text);
    return rows.size() > 1 || rows.front().size() > 1;
}

QString lineOf(const QString& text) {
    const QString cell = readBlock(text).front().front();
    const bool wasQuoted = !isBlock(text) && (cell.contains(QLatin1Char('\n')) || cell.contains(QLatin1Char('\t')));
    return (wasQuoted ? cell : text).simplified();
}

std::optional<QString> fittingText(const TZyColumn& column, const QString& pasted) {
    const QString text = pasted.trimmed();
    if (text.isEmpty()) return QString();
    if (column.isCombo() || column.ColumnModel == EmListbox) {
        const bool known = itemLike(column.PickList, text) >= 0 || column.IndexList.contains(text);
        if (!known && (column.Style || column.ColumnType == EtNumber)) return std::nullopt;
        return storedText(column, text);
    }
    if (column.isDate()) {
        const std::optional<QString> day = writtenDate(withoutTrimmings(text));
        return day ? std::optional(dayOfTheBooks(*day)) : day;
    }
    if (column.isNumber()) {
        static const QRegularExpression percent(QStringLiteral("\\s*[%\u066A]$")),
            slash(QStringLiteral("\\A(-?\\d{1,3})/(\\d{3})\\z"));
        QString bare = latinDigits(withoutTrimmings(text));
        const bool isPoint = slashIsPoint(numberPlace(column).isMoney);
        if (column.ColumnType != EtCurency) {  // a rate or quantity: "12/500" kilos are twelve and a half, as in typing
            bare.remove(percent);
            if (isPoint) bare.replace(slash, QStringLiteral("\\1.\\2"));
            return writtenNumber(bare);
        }
        if (isPoint && slash.match(bare).hasMatch()) return {};  // nobody knows whether its writer's money has decimals
        const std::optional<QString> number = writtenNumber(bare);
        if (!number) return number;
        const bool tooLarge = number->section(u'.', 0, 0).remove(u'-').size() > mostAmountDigits;
        return tooLarge ? std::nullopt : std::optional(FormatThousands(*number));
    }
    if (column.ColumnType == EtBoolean) {
        static const QStringList no = {QStringLiteral("0"), QStringLiteral("FALSE"), QStringLiteral("N")};
        return no.contains(text.toUpper()) ? QString() : QStringLiteral("-");
    }
    if (column.MaxLength > 0 && text.size() > column.MaxLength) return std::nullopt;
    return storedText(column, latinDigits(typedLetters(text)));
}

bool refusesSign(const TZyColumn& column, const QString& value) {
    return value.startsWith(u'-') && column.isNumber() && !column.isCombo() && !column.ReadOnly &&
           !numberPlace(column).takesMinus;
}

Pasting pasteValue(const TZyColumn& column, FieldText& state, const QString& text) {
    const auto isBare = [](const QString& number) {
        return std::ranges::all_of(number, [](QChar letter) { return letter.isDigit(); });
    };
    if (column.isCombo() || !(column.isNumber() || column.isDate()) || text.isEmpty()) return Pasting::Typing;
    if (column.isDate() && isBare(text)) return Pasting::Typing;
    std::optional<QString> value = fittingText(column, text);
    if (value && column.isNumber()) {
        const bool startsAnew = state.clearFirst && column.ColumnType == EtCurency;
        QString number = StripSeparators(*value);
        if (!startsAnew && isBare(number))
            number = state.text.left(state.caret) + number + state.text.mid(state.caret + state.selected);
        value = fittingText(column, StripSeparators(number));
        if (value && column.MaxLength > 0 && StripSeparators(*value).size() > column.MaxLength) value.reset();
    }
    if (!value || refusesSign(column, *value)) return Pasting::Refused;
    state = {*value, int(value->size())};
    return Pasting::Done;
}

QString blockText(const GridTable& table, const QRect& block) {
    QStringList lines;
    for (int row = block.top(); row <= block.bottom(); ++row) {
        if (table.rowState(row).Hidden) continue;
        QStringList cells;
        for (int col = block.left(); col <= block.right(); ++col) {
            const TZyColumn& column = table.column(table.RealToColumn(col));
            const QString text = editorText(column, table.cell(column.index(), row));
            cells += quoted(column.ColumnType == EtCurency ? StripSeparators(text) : text);
        }
        lines += cells.join(QLatin1Char('\t'));
    }
    return lines.join(QLatin1Char('\n'));
}

Pasted pasteText(GridTable& table, SelectionProtocol& protocol, const QString& text) {
    const std::vector<QStringList> rows = readBlock(text);
    const int firstCol = firstColumn(table, rows), firstRow = table.currentRow();
    const std::weak_ptr<const void> life = table.life();
    Pasted result = Pasted::All;
    int row = firstRow - 1;
    for (const QStringList& texts : rows) {
        do ++row;
        while (table.rowState(row).Hidden);  // false behind the last row
        if (!reachRow(table, protocol, row)) return life.expired() ? Pasted::All : Pasted::NotAllRows;
        if (isOfOtherRow(table, row, firstCol, texts)) {
            result = Pasted::NotAllCells;
            continue;
        }
        const bool begins = waitsForTyping(table, row);
        for (int across = 0; across < texts.size(); ++across) {
            const int col = firstCol + across;
            if (col >= table.VisibleColumn()) break;
            const TZyColumn* column = table.ColumnByCol(col);
            if (!column || column->ReadOnly) continue;
            if (!protocol.select(col, row)) return life.expired() ? Pasted::All : Pasted::NotAllRows;
            column = table.ColumnByCol(table.currentCol());
            if (!column || !(protocol.canTick() || protocol.canEdit())) continue;
            std::optional<QString> value = fittingText(*column, texts[across]);
            if (value && refusesSign(*column, *value)) value.reset();
            if (!value) result = Pasted::NotAllCells;
            if (value || begins) protocol.changeCell(value.value_or(QString()));  // a preset wasn't meant
        }
    }
    if (life.expired()) return Pasted::All;
    protocol.select(firstCol, firstRow);
    return result;
}
