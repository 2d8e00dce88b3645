// Copying shows names instead of codes; pasting takes both.
#include "toolkit/table/GridClipboard.h"

#include "toolkit/grids/CellPainter.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>
#include <QSet>

#include <ranges>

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

bool isCode(const QString& text) {
    static const QRegularExpression code(QStringLiteral("\\A[!-~]*[0-9][!-~]*\\z"));
    return code.match(latinDigits(text.trimmed())).hasMatch();
}

// Where the list's first column stands. New names go past the codes, which their save gives. In a list of known rows
// the cursor is behind the codes or names that his own list begins with.
int firstColumn(GridTable& table, const std::vector<QStringList>& rows) {
    const int col = table.currentCol();
    for (int left = 1; left < col && isKnownText(table.ColumnByCol(left)); ++left) {
        QSet<QString> known;
        for (const int row : table.dataRows()) known << comparableText(table.cell(table.RealToColumn(left), row));
        known.remove(QString());
        if (std::ranges::any_of(rows, [&](const QStringList& texts) {
                return texts.size() > 1 && known.contains(comparableText(latinDigits(texts[0])));
            }))
            return left;
    }
    const TZyColumn *codes = table.ColumnByCol(col), *names = table.ColumnByCol(col + 1);
    const bool needsNoCode = codes && names && codes->IsNull && !names->IsNull && codes->FieldName.endsWith(u"Code") &&
                             names->FieldName.endsWith(u"Name");
    const auto isName = [](const QStringList& row) { return !row.front().trimmed().isEmpty() && !isCode(row.front()); };
    const auto first = rows.begin() + (rows.size() > 1 ? 1 : 0);  // which may be titles
    return needsNoCode && std::any_of(first, rows.end(), isName) ? col + 1 : col;
}

bool isBlank(const QStringList& texts) {
    return std::ranges::all_of(texts, [](const QString& text) { return text.trimmed().isEmpty(); });
}

// With no figure beside them, titles stand above codes or say what a column here says, too. Where a row needs no code,
// the place of each line may be what counts.
QStringList dropTitles(GridTable& table, int firstCol, std::vector<QStringList>& rows) {
    const TZyColumn* codes = table.ColumnByCol(firstCol);
    if (!codes || codes->IsNull) return {};
    const auto next = std::ranges::find_if_not(rows | std::views::drop(1), isBlank);
    if (next == rows.end() || rows[0].size() < 2 || rows[0][0].trimmed().isEmpty() ||
        std::ranges::any_of(rows[0], isCode))
        return {};
    const auto isTitle = [&](const QString& text) {
        return std::ranges::any_of(table.screenColumns(), [&](int index) {
            return index > 0 && comparableText(table.column(index).Title) == comparableText(text);
        });
    };
    if (!isCode(next->front()) && std::ranges::none_of(rows[0], isTitle)) return {};
    const QStringList titles = rows[0];
    rows.erase(rows.begin());
    return titles;
}

// A code that is somebody else's here brings another name than the one beside it in the list.
void compareNames(GridTable& table, int col, const QStringList& inList, const QString& name, OtherNames& others) {
    const TZyColumn* code = table.ColumnByCol(col - 1);
    if (!code || (code->ReadOnly && code->IsNull) || !isCode(inList[0]) || readsAlike(inList[0].trimmed(), name))
        return;
    if (areOtherNames(name, inList[1])) others.add(table.cell(code->index(), table.currentRow()), name, inList[1]);
}

bool isCountOf(const QString& unit, const QString& text) {  // "5 pcs", which belongs to the quantity
    return !unit.isEmpty() && text.size() > unit.size() && text.endsWith(unit) && text.front().isDigit();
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

bool isNoAmount(const QString& text) {
    static const QRegularExpression none(QStringLiteral("\\A\\s*[-\u2013\u2014\u2212]*\\s*\\z"));
    return text.contains(none);
}

std::optional<QString> fittingText(const TZyColumn& column, const QString& pasted) {
    const QString text = pasted.trimmed();
    if (text.isEmpty() || (column.isNumber() && isNoAmount(text))) return QString();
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
            slash(QStringLiteral("\\A(-?\\d{1,3})/(\\d+)\\z"));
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

QStringList blockFields(const GridTable& table, const QRect& block) {
    QStringList fields;
    for (int col = block.left(); col <= block.right(); ++col) fields += table.column(table.RealToColumn(col)).FieldName;
    return fields;
}

Pasted pasteText(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
                 OtherNames& others) {
    std::vector<QStringList> rows = readBlock(text);
    const int firstCol = firstColumn(table, rows), firstRow = table.currentRow();
    const QStringList titles = dropTitles(table, firstCol, rows);
    const bool hasKnownRows = isKnownText(table.ColumnByCol(firstCol));  // a line's place doesn't count
    PastedColumns columns(table, firstCol, rows);
    columns.takeTitles(titles);
    columns.takeFields(fields);
    const std::weak_ptr<const void> life = table.life();
    const auto stopped = [&] { return life.expired() ? Pasted::All : Pasted::NotAllRows; };
    Pasted result = Pasted::All;
    std::vector<std::pair<int, int>> figures;  // by column and row
    int row = firstRow - 1;
    for (const QStringList& texts : rows) {
        do ++row;
        while (table.rowState(row).Hidden);  // false behind the last row
        if (isBlank(texts) && (hasKnownRows || row == table.rowCount() || waitsForTyping(table, row))) {
            --row;
            continue;
        }
        if (!reachRow(table, protocol, row)) return stopped();
        if (isOfOtherRow(table, row, firstCol, texts)) {
            result = Pasted::NotAllCells;
            continue;
        }
        const bool begins = waitsForTyping(table, row);
        const auto known = [&](int col) {  // what a code brings stands there once its cell is left
            return protocol.select(col, row) ? std::optional(table.cell(table.RealToColumn(col), row)) : std::nullopt;
        };
        for (int across = 0; across < texts.size(); ++across) {
            const std::optional<int> col = columns.place(across, texts[across], known);
            if (!col) return stopped();
            const TZyColumn* column = table.ColumnByCol(*col);
            if (*col == 0 && !texts[across].trimmed().isEmpty()) result = Pasted::NotAllCells;
            if (across > 0 && isKnownText(column) && !texts[across].trimmed().isEmpty()) {
                const std::optional<QString> own = known(*col);
                if (!own) return stopped();
                compareNames(table, *col, texts.mid(across - 1, 2), *own, others);
                if (isCountOf(*own, texts[across])) result = Pasted::NotAllCells;
            }
            if (!column || column->ReadOnly) continue;
            if (!protocol.select(*col, row)) return stopped();
            column = table.ColumnByCol(table.currentCol());
            if (!column || !(protocol.canTick() || protocol.canEdit())) continue;
            std::optional<QString> value = fittingText(*column, texts[across]);
            if (value && refusesSign(*column, *value)) value.reset();
            if (!value) result = Pasted::NotAllCells;
            if (value == QString() && hasKnownRows && column->isNumber()) continue;  // what his list lacks stays
            if (value || begins) protocol.changeCell(value.value_or(QString()));     // a preset wasn't meant
            if (value && column->isNumber() && !amountOrZero(*value).isZero())
                figures.emplace_back(column->index(), row);
        }
    }
    if (life.expired()) return Pasted::All;
    protocol.select(firstCol, firstRow);
    // The credit of a line has taken its debit away, for one.
    const auto isGone = [&](const auto& place) { return table.cell(place.first, place.second).isEmpty(); };
    return !life.expired() && std::ranges::any_of(figures, isGone) ? Pasted::NotAllCells : result;
}
