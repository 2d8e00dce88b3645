// Small corrections and checks of a statement's rows after loading.
#include "actions/engines/messages/Refusals.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"

namespace {

// The parameter names its parts crosswise: the third item is a group that takes the fourth item's
// column, the fifth a group that takes the second's. With "F5,F7,1,F6,2" a row of SType 1 gets F6
// into F5 and one of SType 2 gets F7.
void chooseDatesOnShow(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString first = items[2].trimmed(), second = items[4].trimmed();
    const auto [target, ofFirst, ofSecond, subKind] =
        fieldsOf<4>(call.grid(), Items({items[0], items[3], items[1], "SType"}));
    forRows(call.grid(), [&](int row) {
        if (subKind.text(row) == first) target.set(row, ofFirst.text(row));
        // Tested apart from the line above, so if both groups are the same, this one wins. Rows of
        // other groups keep their target.
        if (subKind.text(row) == second) target.set(row, ofSecond.text(row));
    });
}

void emptyDatesWithoutDay(ListCall& call) {
    for (const Column& date : joinedFields(call.memory(), call.p1))
        forRows(call.memory(), [&](int row) {
            // The whole date goes, not just the day: 1402/05/00 becomes empty. The text is
            // compared untrimmed, so a blank behind the zeros keeps the date.
            if (date.text(row).endsWith(u"00")) date.set(row, {});
        });
}

void blankInvalidDates(ListCall& call) {
    const Column date = Column::byField(call.memory(), call.p1);
    forRows(call.memory(), [&](int row) {
        // Written through setShown as a single blank, whereas emptyDatesWithoutDay stores an empty
        // text in the column.
        if (!IsValidDateText(date.text(row))) call.memory().setShown(date.index(), row, " ");
    });
}

// Takes the amount column, then the kinds joined by hyphens: "F5,9-11" turns 250 into -250 in rows
// whose AType is 9 or 11. A second run turns the signs back.
void negateKinds(ListCall& call) {
    const Items items = commaItems(call.p1), kinds = itemsOf(items[1], u"-");
    const auto [amount, kind] = fieldsOf<2>(call.memory(), Items({items[0], "AType"}));
    forRows(call.memory(), [&](int row) {
        if (kinds.all().contains(kind.text(row))) amount.set(row, (-amount.amount(row)).text());
    });
}

void fillNames(ListCall& call) {
    const Items items = commaItems(call.p1);
    const auto [key, name] = fieldsOf<2>(call.memory(), items);
    // Used for the records' keys and the rows' keys alike; if one side were left out, blanks,
    // capitals or letter forms would prevent a match.
    const auto comparable = [](const QString& text) { return sqlserver::withPersianLetters(text.trimmed().toLower()); };
    TZyQuery record = companyRecords(sql("Select %c,%c From %c Order By %c", items[0], items[1], items[2], items[0]));
    QHash<QString, QString> byBeginning;
    // Stores each key with all its beginnings, so a row needs one look-up. With abc for X and then
    // abd for Y, the beginnings abc, ab and a lead to X and abd to Y. The inner loop may stop at a
    // beginning already present, because its shorter ones were stored with it. The query's order
    // by key decides which record comes first. An empty beginning is not stored, so a row without
    // a key keeps its name.
    for (; !record.atEnd(); record.next())
        for (QString text = comparable(record.text(0)); !text.isEmpty() && !byBeginning.contains(text); text.chop(1))
            byBeginning.insert(text, record.text(1));
    forRows(call.memory(), [&](int row) {
        if (const auto found = byBeginning.constFind(comparable(key.text(row))); found != byBeginning.cend())
            name.set(row, *found);
    });
}

void compareWithItems(ListCall& call) {
    const auto [number, kind, subKind, thirdKind, total, difference] =
        fieldsOf<6>(call.grid(), commaItems("FactorNum,AType,SType,VType,C1Ex,FactorRow"));
    TZyQuery items = companyQuery();
    // Runs one query for each row on show, so the time grows with the list. Items of 1050 against
    // a C1Ex of 1000 write 50; a negative result means that the items fall short.
    forRows(call.grid(), [&](int row) {
        items.ExecSQL(
            sql("Select Sum(PriceEx) As SB From FactorRow "
                "Where SanadYear=%n And FactorNum=%n And AType=%n And SType=%n And VType=%n",
                session().ActiveYear, StripSeparators(number.text(row)), kind.text(row), subKind.text(row),
                thirdKind.text(row)));
        difference.set(row, (amountOrZero(items.text(u"SB")) - total.amount(row)).text());
    });
}

void askWhenFilled(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString question = items[1];
    // The question appears just when the value isn't blank, as the right side is skipped
    // otherwise. The flag is written in both cases, so a blank value switches the actions on even
    // if they were off before.
    scriptState().ListActionsEnabled = call.value(items[0]).trimmed().isEmpty() || confirm(question);
}

// A group's row stands above those of its accounts, so the walk goes upwards and the topmost active one wins.
void markActiveGroups(ListCall& call) {
    constexpr int accountLength = 10, groupLength = 6;
    const QString active = QStringLiteral("فعال"), inactive = QStringLiteral("غير فعال ");
    GridTable& grid = call.grid();
    const auto [code, state, tag, name, contactName] =
        fieldsOf<5>(grid, commaItems("SubjectCode,S9,Tag,SubjectName,Sd"));
    const std::vector<Column> contact = joinedFields(grid, "Tel-Address-Mobile");
    const BulkWrite writing(grid);
    // Says whether an account was met since the last group. A group without accounts below it is
    // left untouched.
    bool hasAccounts = false;
    for (int row = grid.rowCount() - 1, activeRow = 0; row >= 1; --row) {
        if (code.text(row).size() == accountLength) {
            hasAccounts = true;
            // Overwritten by each active account further up. With a group on row 1 and active
            // accounts on rows 3 and 4, row 3 is what remains when the walk reaches the group.
            if (state.text(row) == active) activeRow = row;
            tag.set(row, "1");
        } else if (code.text(row).size() == groupLength && std::exchange(hasAccounts, false)) {
            state.set(row, activeRow > 0 ? active : inactive);
            tag.set(row, {});
            // Without an active account the group has its state changed but keeps its own address.
            if (activeRow == 0) continue;
            for (const Column& field : contact) field.set(row, field.text(activeRow));
            // Resets activeRow after its last use, otherwise the next group up would inherit this
            // group's account.
            contactName.set(row, name.text(std::exchange(activeRow, 0)));
        }
    }
}

// Needs the rows from top to bottom, as each reads the Mondeh just written above it, in its
// formatted form. F20 of 100 with F44 of 5, 30 and 20 gives 100, 70 and 50: the first row's F44 is
// not taken off.
void countDown(ListCall& call) {
    const auto [left, whole, used] = fieldsOf<3>(call.memory(), commaItems("Mondeh,F20,F44"));
    forRows(call.memory(), [&](int row) {
        const Amount rest = row == 1 ? whole.amount(row) : left.amount(row - 1) - used.amount(row);
        left.set(row, FormatRoundFactor(WithDecimals, rest.toDouble()));
    });
}

}  // namespace

extern const Commands listRowCheckCommands = {
    {"ControlDateSGrid", In::PlainLists, "target, column B, group A, column A, group B",
     "Chooses the date of the rows on show by their group", chooseDatesOnShow},
    {"CtrlDateEmp", In::PlainLists, "column-column", "Empties the dates that end in 00", emptyDatesWithoutDay},
    {"ControlDateValid", In::PlainLists, "column", "Blanks what is no date", blankInvalidDates},
    {"NegativeCount", In::PlainLists, "column, kind-kind", "Changes the sign in the rows of these kinds", negateKinds},
    {"NameFound", In::PlainLists, "key column, name column, table",
     "Fills the name from the first record whose key begins with the row's", fillNames},
    {"ControlFactorBaRizFactor", In::List, "", "Writes into FactorRow how much an invoice's items exceed its C1Ex",
     compareWithItems},
    {"CtrlField", In::List, "value, question", "Asks when the value is filled; No ends the script", askWhenFilled},
    {"ControlCountRow", In::PlainLists, "value", "Nothing: a list has no rows typed into it that a limit could refuse",
     [](ListCall&) {}},
    {"Last_Active", In::List, "", "Gives each group on show the state and address of its first active account",
     markActiveGroups},
    {"Mondeh", In::List2, "", "Counts down in Mondeh: from F20 of the first row, less F44 of each later one",
     countDown},
};
