// Cells that are rewritten from their own row: copies, signs, joined texts, zeros, flags and marks. Where a command
// names no rows it works in the memory table.
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/FormulaColumns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Copies and texts

void copyColumn(ListCall& call, const RowsOf& which) {
    // The entry in the command table fixes the table: SetField copies in the memory table,
    // SetFieldGrid in the rows on show.
    GridTable& rows = rowsOf(call, which);
    const Items names = commaItems(call.p1);
    const Column target = Column::byName(rows, names[0]), source = Column::byName(rows, names[1]);
    // The text goes over as it stands and is not read as a number, so columns of names and dates
    // can be copied, too.
    forRows(rows, [&](int row) { target.set(row, source.text(row)); });
}

// A gap is an empty cell or one that reads exactly "0". A cell with "0.00" counts as filled and
// keeps its text.
void fillGaps(ListCall& call) {
    const auto [target, source] = fieldsOf<2>(call.memory(), commaItems(call.p1));
    forRows(call.memory(), [&](int row) {
        if (target.text(row).isEmpty() || target.text(row) == u"0") target.set(row, source.text(row));
    });
}

// Items are separated by ";", so the text to write may hold commas. "Flag;Atype;8;a, b" writes "a,
// b" into Flag in the rows of kind 8.
void setWhereEqual(ListCall& call) {
    const Items items = itemsOf(call.p1, u";");
    const auto [target, source] = fieldsOf<2>(call.memory(), items);
    const Amount wanted = amountOrZero(items[2]);
    const QString& text = items[3];
    forRows(call.memory(), [&](int row) {
        // Compares amounts and not texts, so the way a number is written in the cell does not
        // matter. The other rows keep what the target held.
        if (source.amount(row) == wanted) target.set(row, text);
    });
}

struct JoinRule {
    bool trimsSeparator = true;
};

// The whole text is built before the target is written, so the target may be one of the joined
// columns.
void joinTexts(ListCall& call, const JoinRule& rule) {
    const Items items = commaItems(call.p1);
    const Column target = Column::byField(call.grid(), items[0]);
    const std::vector<Column> parts = joinedFields(call.grid(), items[1]);
    // Trimming turns " - " into "-", and a separator of blanks alone into none at all. The tabbed
    // list needs its blanks and switches this off.
    const QString separator = rule.trimsSeparator ? items[2].trimmed() : items[2];
    forRows(call.grid(), [&](int row) {
        QString text;
        // The separator is left out only as long as nothing has been collected. With "/" the parts
        // "", A, B give "A/B", but A, "", B give "A//B", since an empty part in the middle still
        // gets its separator.
        for (const Column& part : parts) text += text.isEmpty() ? part.text(row) : separator + part.text(row);
        target.set(row, text);
    });
}

// The break goes in only if there is a second text, so a lone first text has no empty line below
// it. The target is written last and may be either of the sources.
void joinLines(ListCall& call) {
    const auto [first, second, target] = fieldsOf<3>(call.memory(), commaItems(call.p1));
    forRows(call.memory(), [&](int row) {
        target.set(row, second.text(row).isEmpty() ? first.text(row) : first.text(row) + u'\r' + second.text(row));
    });
}

// The script counts letters from 1. Start 3 and length 4 take "CDEF" out of "ABCDEFG".
void copyPart(ListCall& call) {
    const Items items = commaItems(call.p1);
    const Column source = Column::byField(call.memory(), items[0]), target = Column::byField(call.memory(), items[3]);
    // The step from 1 to 0 as the first position comes after the lower limit, so a start of 0 or
    // less means the first letter.
    const qint64 from = std::max<qint64>(CleanTextToInt64(items[1]), 1) - 1;
    // The limit matters: mid takes a length of -1 as "up to the end", so a negative number would
    // copy the whole rest instead of nothing.
    const qint64 count = std::max<qint64>(CleanTextToInt64(items[2]), 0);
    forRows(call.memory(), [&](int row) { target.set(row, source.text(row).mid(from, count)); });
}

// The placeholder is resolved once, so all rows get the same prefix. If source and target are the
// same column, a second run puts the prefix there twice.
void prefixCodes(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString prefix = placeholderNamed(items[0].trimmed()).trimmed();
    const Column source = Column::byField(call.active(), items[1]), target = Column::byField(call.active(), items[2]);
    forRows(call.active(), [&](int row) { target.set(row, prefix + source.text(row)); });
}

// The length of the code tells the level: seven characters or more make a detail account, and
// shorter codes keep their name. The parent's text is put before the name in place, so each run
// adds it again.
void nameWithParent(ListCall& call) {
    constexpr int detailLength = 7;
    const auto [code, parent, name] = fieldsOf<3>(call.memory(), commaItems("SubjectCode,Nlevel2,SubjectName"));
    forRows(call.memory(), [&](int row) {
        if (code.text(row).size() >= detailLength) name.set(row, parent.text(row) + " - " + name.text(row));
    });
}

// Touches the current row alone. "A&B&C" becomes "A", and a cell without the sign is not written
// at all.
void cutAtAmpersand(ListCall& call) {
    const Column column = Column::byName(call.grid(), call.p1);
    const int row = call.grid().currentRow();
    if (column.text(row).contains(u'&')) column.set(row, column.text(row).section(u'&', 0, 0));
}

// Signs

struct NegateRule {
    bool rounds = true;
};

// Turns the sign round and does not take the absolute value, whatever the command is called: 5
// becomes -5 and -5 becomes 5. A second run therefore turns it back.
void negate(ListCall& call, const NegateRule& rule) {
    const Column column = Column::byField(call.memory(), call.p1);
    forRows(call.memory(), [&](int row) {
        column.set(row, rule.rounds ? roundedText(-column.amount(row)) : (-column.amount(row)).text());
    });
}

// The kind is compared as text and must read exactly 108. Other rows are left before their cells
// are read, so an unreadable number there raises no error.
void negateReturns(ListCall& call, const RowsOf& which) {
    GridTable& rows = rowsOf(call, which);
    const auto column = [&](QStringView name) { return Column::byName(rows, name); };
    const Column kind = column(u"Atype"), quantity = column(u"Fcount"), price = column(u"Price"),
                 part = column(u"FcountJ");
    forRows(rows, [&](int row) {
        if (kind.text(row) != u"108") return;
        // A cell that is no number stops the command with an error that names the text and the
        // row, instead of counting as 0.
        const auto negated = [&](const Column& cell) {
            if (const auto number = Amount::parseGrouped(cell.text(row))) return (-*number).text();
            throw notANumber(cell.text(row), row);
        };
        // Both cells are converted before either is written. If the price cannot be read, the
        // quantity of the same row still has its old sign, and the row does not end up half
        // negated.
        const QString newQuantity = negated(quantity), newPrice = negated(price);
        quantity.set(row, newQuantity);
        price.set(row, newPrice);
        // FcountJ is emptied in the rows on show only, the memory table keeps it.
        if (which == RowsOf::Grid) part.set(row, {});
    });
}

// The script gives a test column, a value and the columns to negate, the last joined by "-".
// "Atype,8,Price-Fcount" negates two columns in the rows where Atype holds 8.
void negateWhere(ListCall& call, const RowsOf& which) {
    GridTable& rows = rowsOf(call, which);
    const Items items = commaItems(call.p1);
    const auto indexOf = [&](const QString& name) {
        // In the grid a column is found by its field name alone, while in the memory table
        // shownOrFieldIndex looks it up.
        return which == RowsOf::Grid ? rows.fieldIndex(name.trimmed()) : shownOrFieldIndex(rows, name);
    };
    const int test = indexOf(items[0]);
    std::vector<int> columns;
    for (const QString& name : itemsOf(items[2], u"-")) columns.push_back(indexOf(name));
    forRows(rows, [&](int row) {
        // The test is made once, before the row changes, so the test column may itself be among
        // those negated.
        if (!sameWords(rows.cell(test, row), items[1])) return;
        // The cells pass through a whole number, so the result has neither a fraction nor grouping
        // marks.
        for (const int column : columns)
            rows.setCell(column, row, QString::number(-CleanTextToInt64(rows.cell(column, row))));
    });
}

// Works on the text and not on a number. Unlike negate, a second run does not turn the sign back.
void prefixMinus(ListCall& call) {
    const Column amount = Column::byName(call.grid(), call.p1), test = Column::byName(call.grid(), call.p2);
    forRows(call.grid(), [&](int row) {
        if (sameWords(test.text(row), call.p3)) amount.set(row, u'-' + amount.text(row));
    });
}

// A balance of -250 gives a debit of 250 and a credit of 0. A balance of 250 gives a debit of 0
// and a credit of 250, and zero goes the same way.
void splitBalance(ListCall& call) {
    const auto [debit, credit, balance] = fieldsOf<3>(call.active(), Items({call.p1, call.p2, call.p3}));
    forRows(call.active(), [&](int row) {
        // Text and amount are both taken before the first write, so the balance column may be one
        // of the targets. The credit gets the text as it stood, in its own format, but the debit
        // is written anew without its sign.
        const QString text = balance.text(row);
        const Amount amount = balance.amount(row);
        debit.set(row, amount < Amount() ? (-amount).text() : zeroText);
        credit.set(row, amount < Amount() ? zeroText : text);
    });
}

void moveTotalsByKind(ListCall& call) {
    const auto [kind, total, moved] = fieldsOf<3>(call.memory(), commaItems("Atype,SumFactor,C1"));
    forRows(call.memory(), [&](int row) {
        // Kind 145 only loses C1 and leaves at the next line. The two kinds exclude each other, so
        // no row goes through both changes.
        if (kind.text(row) == u"145") moved.set(row, {});
        if (kind.text(row) != u"8") return;
        // The copy has to come before SumFactor is emptied, or the total would be lost.
        moved.set(row, total.text(row));
        total.set(row, {});
    });
}

// Zeros

struct ReplaceRule {
    std::optional<QString> old = {};  // none: whatever stands there
    QString with = {};
};

// No old text and an empty old text are different things: with none every row is written, with ""
// only the empty cells are. The comparison is with the exact text, so "0.00" is not taken for "0".
void replaceCells(ListCall& call, const ReplaceRule& rule) {
    const Column column = Column::byName(call.grid(), commaItems(call.p1)[0]);
    forRows(call.grid(), [&](int row) {
        if (!rule.old || column.text(row) == *rule.old) column.set(row, rule.with);
    });
}

// Kinds and names are searched as plain text: kind 1 is found in "9-10".
void emptyByKind(ListCall& call, const RowsOf& which) {
    // The memory table or the grid is emptied, but the candidates are in both cases the columns
    // that the grid shows. A field that is not on show is therefore never emptied, even if the
    // script names it.
    GridTable& rows = rowsOf(call, which);
    const Items items = commaItems(call.p1);
    std::vector<Column> emptied;
    for (int place = 1; place < call.grid().VisibleColumn(); ++place) {
        const TZyColumn& shown = *call.grid().ColumnByCol(place);
        // The script speaks of titles in the one list and of field names in the other, so the same
        // property must serve for the search here and for finding the column in its table.
        const QString name = which == RowsOf::Grid ? shown.Title : shown.FieldName;
        // Every text contains the empty text, so without the first test a column without a name
        // would count as named.
        if (!name.isEmpty() && items[1].contains(name)) emptied.push_back(Column::byName(rows, name));
    }
    const Column kind = Column::byName(rows, u"Atype");
    forRows(rows, [&](int row) {
        // The same holds for the kind: a row without one would be found in any list of kinds and
        // lose its cells.
        if (kind.text(row).isEmpty() || !items[0].contains(kind.text(row))) return;
        for (const Column& column : emptied) column.set(row, {});
    });
}

// The condition in the script picks options, and the name of each option is also the name of a
// column. An option Fi with the value 0 writes 0 into the whole column Fi, and one with the value
// 1 changes nothing.
void zeroByOptions(ListCall& call) {
    for (TZyQuery option = companyRecords(sql("Select DicName,DicValue From Dictionary Where %c", call.p1));
         !option.atEnd(); option.next()) {
        const QString name = option.text(0).trimmed(), value = option.text(1).trimmed();
        // An empty value is an option that was not set, so it must not pass for 0. Options without
        // a column of their name in the grid are passed over, as the condition may pick others,
        // too.
        if (value.isEmpty() || CleanTextToInt64(value) != 0 || call.grid().nameIndex(name) < 0) continue;
        const Column column = Column::byName(call.active(), name);
        forRows(call.active(), [&](int row) { column.set(row, zeroText); });
    }
}

// Flags and marks

struct FlagRule {
    RowsOf rows = RowsOf::Memory;
    // With false the flag is turned round: 1 where the amount is not 0.
    bool setWhenZero = true;
    QString source = {};  // when the script names none
};

// Writes 1 or 0 into every row, so flags of an earlier run do not stay behind.
void flagZeros(ListCall& call, const FlagRule& rule) {
    GridTable& rows = rowsOf(call, rule.rows);
    const Items names = commaItems(call.p1);
    // The rule's own column steps in only if the script leaves the second item out or blank. A
    // rule without one takes what the script names.
    const bool named = rule.source.isEmpty() || !names.value(1).trimmed().isEmpty();
    const Column flag = Column::byField(rows, names[0]), source = Column::byField(rows, named ? names[1] : rule.source);
    // Compares two truths. For the amount 0 the flag is 1 if setWhenZero is true and 0 if not, and
    // for the amount 5 it is the other way round.
    forRows(rows, [&](int row) { flag.set(row, QString::number(source.amount(row).isZero() == rule.setWhenZero)); });
}

// The limit may be a placeholder and is resolved once for all rows.
void numberRowsAbove(ListCall& call) {
    const Amount limit = amountOrZero(ResolvePlaceholder(call.p1));
    const Column tested = Column::byName(call.grid(), call.p2), mark = Column::byName(call.grid(), call.p3);
    // The mark is the row number plus one, because 1 is shared by all rows that are not above the
    // limit: row 1 gets 2 and row 5 gets 6, so no row above the limit can be mistaken for one of
    // the others.
    forRows(call.grid(), [&](int row) { mark.set(row, QString::number(tested.amount(row) > limit ? row + 1 : 1)); });
}

// The amount tested is always SumFactor. The script gives the limit, the columns to empty and the
// column for the mark.
void blankSmallInvoices(ListCall& call) {
    const Amount limit = amountOrZero(ResolvePlaceholder(call.p1));
    const Column total = Column::byName(call.grid(), u"SumFactor"), mark = Column::byName(call.grid(), call.p3);
    std::vector<Column> blanked;
    for (const QString& name : itemsOf(call.p2, u"-")) blanked.push_back(Column::byName(call.grid(), name));
    forRows(call.grid(), [&](int row) {
        // An invoice exactly at the limit counts as small. The total is read before anything is
        // emptied, so SumFactor may be among the emptied columns.
        if (total.amount(row) > limit) return mark.set(row, zeroText);
        mark.set(row, QStringLiteral("-1"));
        for (const Column& column : blanked) column.set(row, {});
    });
}

// Sets tick, sum mark and colour anew in every row, so a run with another mode leaves nothing of
// the one before.
void tickBySign(ListCall& call) {
    GridTable& grid = call.grid();
    const Column amount = Column::byName(grid, call.p1), tick = Column::byName(grid, u"Selected");
    const Column notSummed = Column::byName(grid, u"NotSum");
    // A mode that is not in the list gives -1. No row is then chosen or marked, and all go back to
    // the plain colour.
    const qsizetype mode = QStringList{"0", "1", "2", "3"}.indexOf(call.p2.trimmed());
    forRows(grid, [&](int row) {
        const Amount value = amount.amount(row);
        // The order is that of the modes: below zero, above zero, zero, not zero. It must stay in
        // step with the list of digits above.
        const std::array passes{(value < Amount()), (value > Amount()), value.isZero(), !value.isZero()};
        // The test of the mode has to come first, as -1 must not be used as an index.
        const bool chosen = mode >= 0 && passes[size_t(mode)];
        tick.set(row, chosen ? QStringLiteral("-") : QString());
        // The mark goes to the rows that were not chosen, as it is they that are left out of the
        // sum. In mode 1 the amount 50 is ticked and summed, while -20 gets the mark.
        notSummed.set(row, mode >= 0 && !chosen ? notSummedMark.toString() : QString());
        grid.setRowColor(row, chosen ? notSummedColor : plainRowColor);
    });
}

constexpr const char* joinedNames = "target, field-field, separator";
constexpr const char* negatedNames = "test column, value, column-column";

}  // namespace

// Entries with threePacked or twoPacked list their values with ";", and their functions read them
// apart, as p1, p2 and p3. MathIf has ";" as well but is not unpacked, because setWhereEqual
// splits the first value itself.
extern const Commands listRewriteCommands = {
    {"SetField", In::Lists, "target, source", "Copies a column", with(copyColumn, RowsOf::Memory)},
    {"SetFieldGrid", In::PlainLists, "target, source", "Copies a column of the rows on show",
     with(copyColumn, RowsOf::Grid)},
    {"FillFieldByField", In::PlainLists, "target, source", "Copies a column into the cells that are empty or 0",
     fillGaps},
    {"MathIf", In::Lists, "target;column;number;text, all in the first",
     "The target takes the text where the column holds the number", setWhereEqual},
    {"MathString", In::PlainLists, joinedNames, "Joins columns of the rows on show", with(joinTexts, {})},
    {"MathString", In::TabbedList, joinedNames, "Joins columns of the rows on show; the separator keeps its blanks",
     with(joinTexts, {.trimsSeparator = false})},
    {"MathString4", In::List, joinedNames, "Joins columns of the rows on show", with(joinTexts, {})},
    {"SharhSaz", In::PlainLists, "first, second, target", "Joins two columns as two lines", joinLines},
    {"CopyString", In::PlainLists, "source, first letter, letters, target", "Copies a part of a column's texts",
     copyPart},
    {"MergeCodeGrid", In::PlainLists, "placeholder, source, target",
     "Puts a placeholder's value before a column's codes", prefixCodes},
    {"TafzilName", In::List, "", "Accounts of seven digits or more get Nlevel2 before their name", nameWithParent},
    {"AndLess", In::List, "column", "Cuts the current row's cell at its first \"&\"", cutAtAmpersand},

    {"Abs", In::PlainLists, "column", "Turns the sign of a column round", with(negate, {})},
    {"Abs", In::TabbedList, "column", "Turns the sign of a column round, unrounded", with(negate, {.rounds = false})},
    {"ReplaceFieldAbs", In::List, "", "Rows on show of kind 108 get Fcount and Price negated, and lose FcountJ",
     with(negateReturns, RowsOf::Grid)},
    {"ReplaceFieldAbsRData", In::List, "", "Rows of kind 108 get Fcount and Price negated",
     with(negateReturns, RowsOf::Memory)},
    {"SetVariableGridNegIf", In::List, negatedNames, "Negates whole numbers in the rows on show that hold the value",
     with(negateWhere, RowsOf::Grid)},
    {"SetVariableGridNegIfRdata", In::PlainLists, negatedNames, "Negates whole numbers in the rows that hold the value",
     with(negateWhere, RowsOf::Memory)},
    {"MarkMinus", In::List, "column; test column; value",
     "Writes \"-\" before the cell in the rows on show that hold the value", prefixMinus, threePacked},
    {"BeroozP", In::PlainLists, "debit; credit; balance",
     "A balance below zero goes to the debit, any other to the credit", splitBalance, threePacked},
    {"ReplaceFieldIf", In::List, "", "Kind 8 moves SumFactor into C1, kind 145 loses C1", moveTotalsByKind},

    {"ZeroToNull", In::List, "column", "Empties the cells on show that read 0", with(replaceCells, {.old = "0"})},
    {"NullToZero", In::List, "column", "Writes 0 into the empty cells on show",
     with(replaceCells, {.old = "", .with = "0"})},
    {"MultiToZero", In::List, "column", "Writes 0 into a whole column on show", with(replaceCells, {.with = "0"})},
    {"CellsToZero", In::List, "kinds, titles", "Empties these columns in the rows on show of these kinds",
     with(emptyByKind, RowsOf::Grid)},
    {"CellsToZero", In::List2, "kinds, fields", "Empties these columns in the rows of these kinds",
     with(emptyByKind, RowsOf::Memory)},
    {"Zamen", In::PlainLists, "condition on Dictionary", "Writes 0 into the columns whose option of the same name is 0",
     zeroByOptions},

    {"CtrlBedFlag", In::PlainLists, "flag, amount", "The flag is 1 where the amount is 0, in the rows in use",
     with(flagZeros, {.rows = RowsOf::EitherInUse})},
    {"ControlBedehkar", In::PlainLists, "flag[, amount, else Bedehkar]", "The flag is 1 where the amount is 0",
     with(flagZeros, {.source = "Bedehkar"})},
    {"ControlBestankar", In::PlainLists, "flag, amount", "The flag is 0 where the amount is 0",
     with(flagZeros, {.setWhenZero = false})},
    {"MarkTag1", In::List, "limit; column; mark", "Rows on show above the limit get a mark of their own, the others 1",
     numberRowsAbove, threePacked},
    {"MarkTajFi", In::List, "limit; column-column; mark",
     "Invoices on show up to the limit are marked -1 and lose these columns, the others are marked 0",
     blankSmallInvoices, threePacked},
    {"RemCount", In::PlainLists, "column; 0 below zero, 1 above, 2 zero, 3 not zero",
     "Ticks and colours these rows, and only they are summed; another mode undoes it", tickBySign, twoPacked},
};
