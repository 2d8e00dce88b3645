// Picks one row of each run of equal keys. With the word "Color" it is coloured and the list stays whole; else it gets
// the Tag 2, and most of these commands then drop the rows whose Tag is still 0.
#include "actions/engines/rows/KeepRows.h"
#include "forms/list/engines/Reading.h"

namespace {

// Groups neighbouring rows with equal keys into runs and marks chosen rows by tag or colour. A
// command builds a Picker from its parameter, goes through runs(), passes the chosen row to pick()
// and in most cases ends with dropOthers(). The Picker resets no tags, so rows must already have
// Tag 0 for dropOthers() to remove them. Rows are dropped only after the marking, because the runs
// hold row numbers. pickRepeated does without runs and finds equal keys anywhere in the table.
constexpr TColor pickedColor = 0x000FFF;
constexpr QStringView pickedTag = u"2", settledTag = u"3";

// Item 0 of the parameter names the key columns, item 1 the mode and item 2 the flag for settled
// runs. The object keeps a reference to the table, so it must not outlive it.
class Picker {
public:
    Picker(GridTable& rows, const QString& parameter) : m_rows(rows), m_items(paddedItems(parameter, 3)) {
        // One "-" makes it the only separator: "A-B" and "A;B" both give two keys, but "A;B-C"
        // gives "A;B" and "C".
        for (const QString& name : itemsOf(m_items[0], m_items[0].contains(u'-') ? u"-" : u";"))
            m_keys.push_back(column(name));
    }

    Column column(QStringView name) const { return Column::byName(m_rows, name); }
    bool colours() const { return m_items[1] == u"Color"; }
    bool dropsSettled() const { return m_items[2] == u"Flag"; }

    // Trimming makes the key empty when all its columns are empty, which sumIntoFirst relies on.
    QString key(int row) const {
        QString text;
        for (const Column& part : m_keys) text += u' ' + part.text(row);
        return text.trimmed();
    }

    std::vector<RowRun> runs() const {
        std::vector<RowRun> found;
        QString above;
        for (int row = 1, last = dataRowCount(m_rows); row <= last; ++row) {
            const QString own = key(row);
            // Row 1 has to open a run by itself: an empty key there equals the initial text of
            // above, and found.back() would then be called on an empty vector. The keys A, A, B
            // give the runs 1 to 2 and 3 to 3.
            if (row == 1 || own != above) found.push_back({row, row});
            found.back().last = row;
            above = own;
        }
        return found;
    }

    void pick(int row) const {
        // pickLastButOne and tagLastButOneOnShow pass 0 when the first run has a single row; there
        // is no data row to mark then.
        if (row < 1) return;
        if (colours())
            m_rows.setRowColor(row, pickedColor);
        else
            m_tag.set(row, pickedTag.toString());
    }

    void dropOthers() const {
        if (!colours()) dropTagged(m_rows, zeroText);
    }

private:
    GridTable& m_rows;
    const Items m_items;
    // column() reads m_rows, and members are initialised in the order of their declaration, so
    // m_rows must stay above this one.
    const Column m_tag = column(u"Tag");
    std::vector<Column> m_keys;
};

// A row with a debit doesn't count its credit.
bool isSettled(const Column& debit, const Column& credit, RowRun run) {
    // Debit 100 in one row and credit 100 in the next cancel out; a row with debit 100 and credit
    // 30 adds the full 100.
    Amount net;
    for (int row = run.first; row <= run.last; ++row)
        net += debit.amount(row) > Amount() ? debit.amount(row) : -credit.amount(row);
    return net.isZero();
}

void pickLast(ListCall& call) {
    const Picker picker(call.memory(), call.p1);
    const Column debit = picker.column(u"Bedehkar"), credit = picker.column(u"Bestankar"), tag = picker.column(u"Tag");
    for (const RowRun run : picker.runs()) {
        picker.pick(run.last);
        if (!picker.dropsSettled() || !isSettled(debit, credit, run)) continue;
        // This overwrites the 2 that the last row has just got. dropOthers() removes only Tag 0,
        // so the settled runs need the second drop below, which also works when the picks are
        // coloured.
        for (int row = run.first; row <= run.last; ++row) tag.set(row, settledTag.toString());
    }
    picker.dropOthers();
    if (picker.dropsSettled()) dropTagged(call.memory(), settledTag);
}

void pickLastWithAmount(ListCall& call, const QStringView& field) {
    const Picker picker(call.memory(), call.p1);
    const Column amount = picker.column(field);
    // The copied run is shortened from its end while the amount is zero. Rows 2 to 5 with 10, 7,
    // 0, 0 end at row 3; a run of zeros shrinks to nothing and gets no pick.
    for (RowRun run : picker.runs()) {
        while (run.size() > 0 && amount.amount(run.last).isZero()) --run.last;
        if (run.size() > 0) picker.pick(run.last);
    }
    picker.dropOthers();
}

// For a run of one row that is the last row of the run above.
void pickLastButOne(ListCall& call) {
    const Picker picker(call.memory(), call.p1);
    for (const RowRun run : picker.runs()) picker.pick(run.last - 1);
    picker.dropOthers();
}

void tagLastButOneOnShow(ListCall& call) {
    const Picker picker(call.grid(), call.p1);
    // With "Color" the command changes nothing, neither colours nor tags.
    if (picker.colours()) return;
    const BulkWrite writing(call.grid());
    for (const RowRun run : picker.runs()) picker.pick(run.last - 1);
}

void sumIntoLast(ListCall& call) {
    const Picker picker(call.memory(), call.p1);
    const Column amount = picker.column(u"BedF44");
    for (const RowRun run : picker.runs()) {
        picker.pick(run.last);
        amount.set(run.last, sumOfRun(amount, run).text());
    }
}

void sumIntoFirst(ListCall& call) {
    const Picker picker(call.memory(), call.p1);
    const Column amount = picker.column(u"F44"), part = picker.column(u"F42"), whole = picker.column(u"F37");
    const Column percent = picker.column(u"F48"), others = picker.column(u"F43");
    for (const RowRun run : picker.runs()) {
        // A first run without a key is neither picked nor summed; a later run with an empty key
        // is.
        if (run.first == 1 && picker.key(1).isEmpty()) continue;
        picker.pick(run.first);
        // The sum of F42 must be written before the percentage is worked out, since that reads it
        // back from the first row.
        for (const Column& sum : {amount, part}) sum.set(run.first, sumOfRun(sum, run).text());
        others.set(run.first, QString::number(run.size() - 1));
        if (whole.amount(run.first).isZero()) continue;
        // F37 comes from the first row alone and isn't summed: F42 with 20 and 30 and an F37 of
        // 200 give 50 * 100 / 200 = 25. A zero F37 is left out above, as it can't be a divisor,
        // and F48 then keeps its text.
        const Amount share = part.amount(run.first) * Amount(100) / whole.amount(run.first);
        percent.set(run.first, FormatRoundFactor(WithDecimals, share.toDouble()));
    }
    picker.dropOthers();
}

// Wherever they stand. A row that was picked before makes no later one a repeat.
void pickRepeated(ListCall& call) {
    const Picker picker(call.memory(), call.p1);
    const Column tag = picker.column(u"Tag");
    QHash<QString, int> firstRows;
    forRows(call.memory(), [&](int row) {
        const QString key = picker.key(row);
        // A missing key yields 0, which is no data row, so 0 means not seen yet. With the keys A,
        // B, A, A row 3 picks rows 1 and 3, row 4 picks 1 again and 4, and only B is left.
        if (const int first = firstRows.value(key)) {
            picker.pick(first);
            picker.pick(row);
        } else if (tag.text(row) != pickedTag) {
            firstRows.insert(key, row);
        }
    });
    // Here the picked rows are the ones that go, the reverse of dropOthers().
    if (!picker.colours()) dropTagged(call.memory(), pickedTag);
}

constexpr const char* keysAndMode = "key columns joined by \";\" or \"-\", Color or nothing";

}  // namespace

extern const Commands listRunMarkCommands = {
    {"LastLine", In::Lists, "key columns joined by \";\" or \"-\", Color or nothing, Flag: settled runs go",
     "Keeps or colours the last row of each run", pickLast},
    {"LastLineBed", In::Lists, keysAndMode, "Keeps or colours each run's last row with a debit",
     with(pickLastWithAmount, u"Bedehkar")},
    {"LastLineBes", In::Lists, keysAndMode, "Keeps or colours each run's last row with a credit",
     with(pickLastWithAmount, u"Bestankar")},
    {"LastLineBedehkar", In::Lists, keysAndMode, "Keeps or colours the row before each run's last", pickLastButOne},
    {"LastLineBedehkarSgmain", In::List, keysAndMode, "Gives the grid's row before each run's last the Tag 2",
     tagLastButOneOnShow},
    {"LastLineSingle", In::List, keysAndMode, "Marks each run's last row and sums BedF44 into it; all rows stay",
     sumIntoLast},
    {"FirstLineSingle", In::List, keysAndMode,
     "Keeps or colours each run's first row, with the sums of F44 and F42, F42 in percent of F37, and the other rows' "
     "number",
     sumIntoFirst},
    {"SimilarLine", In::Lists, keysAndMode, "Drops or colours all rows whose key occurs more than once", pickRepeated},
};
