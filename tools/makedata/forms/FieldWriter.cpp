/*
 * Turns the field lines of a form into rows of ObjectRows. The constructor prepares the values of
 * the shared columns; write goes through the sections in a fixed order and asks fieldOf for the
 * values of each line, then adds keys, order and position. In fieldOf the layers go from general
 * to particular: shared column, captions, the section's words, the line's words, settings. It also
 * enters the field's name in the FormContext, so the context knows the fields once write is done.
 */
#include "FieldWriter.h"

#include "../RowsFile.h"
#include "FieldWords.h"
#include "formbuilder/editors/FieldCells.h"

#include <algorithm>

namespace {

// Where the fields of a section stand, and what they are without a word.
struct Section {
    const char* name;
    const char* className;
    // With "0" the fields get no ViewTop from here; otherwise Lines hands one out.
    const char* rowTops;
    // Applied before the words of the line itself, which can therefore replace their values.
    const char* words;
};
// Rows are numbered in the order of this table, whatever the order in the form's file.
constexpr Section sections[] = {
    {"top", "MainRow", "1", ""},        {"bottom", "MainRow", "2", ""},
    {"kept", "MainRow", "0", "hidden"}, {"ledger", "MainRow", "0", ""},
    {"grid", "Row", "0", ""},           {"filter", "Row", "0", "hidden calculated"},
    {"goods", "RowH", "0", "readonly"}, {"goodsgroups", "RowGrp", "0", "readonly"},
    {"group", "Group", "0", ""},
};
// Holds for header fields whose line gives no width: a shared width of 80 becomes 150, but an 80
// written on the line stays.
constexpr int narrowestControl = 150;
constexpr int firstLine = 6, linePitch = 28;  // of header fields

// Hands out the lines of a panel: two fields on each, or as many cells as the form's CELLS says.
class Lines {
public:
    Lines(const FormContext& form, const Place& place) {
        if (form.macros.has("CELLS")) m_cells = form.macros.expand("{CELLS}", place).value(0).toInt();
    }

    // Fields fill a line from the start until one no longer fits. With two cells, the first two
    // fields stand at 6 and the third at 6 + 28 = 34. Width and caption must be set before the
    // call, as they can decide how many cells are taken.
    int topOf(ColumnValues& field) {
        const int taken = m_cells > 2 ? cellsTaken(field["RowWidth"].toInt(), field["RowCaption"]) : 1;
        if (m_used + taken > m_cells) {
            m_used = 0;
            ++m_line;
        }
        m_used += taken;
        return firstLine + m_line * linePitch;
    }

private:
    int m_cells = 2, m_used = 0, m_line = 0;
};

bool isFieldWord(const QString& word) {
    return std::any_of(std::begin(fieldWords), std::end(fieldWords),
                       [&](const FieldWord& row) { return word == QLatin1String(row.word); });
}

// An unknown word changes nothing here, so callers ask isFieldWord first and report it themselves.
void applyWord(const QString& word, ColumnValues& values) {
    for (const FieldWord& row : fieldWords) {
        if (word == QLatin1String(row.word)) values[QLatin1String(row.column)] = QLatin1String(row.value);
    }
}

// Needs three captions and doesn't check for them; captionsOf guarantees as many.
void setCaptions(const QStringList& captions, ColumnValues& values) {
    values[QStringLiteral("RowCaption")] = captions[0];
    values[QStringLiteral("RowCaption2")] = captions[1];
    values[QStringLiteral("RowCaption3")] = captions[2];
}

}  // namespace

FieldWriter::FieldWriter(sqlserver::Connection& main, const QString& sharedColumns)
    : m_rows(main, QStringLiteral("ObjectRows"), {sharedColumns, 1}) {
    for (const SourceTable& table : readRows(sharedColumns)) {
        for (const SourceRow& row : table.rows) {
            const auto cell = [&](const char* column) { return row.cells.value(table.column(QLatin1String(column))); };
            // Names are compared without regard to case. If a name comes again, its later row
            // writes over the same values.
            ColumnValues& values = m_shared[cell("Name")];
            // Only a default: it stands before the words so that "amount", for one, can still set
            // taright.
            values[QStringLiteral("Alignment")] = QStringLiteral("tacenter");
            // An empty Type cell gives one empty word, which is refused like any unknown one.
            for (const QString& word : cell("Type").split(QLatin1Char(' '))) {
                if (!isFieldWord(word))
                    throw SourceError(row.place, QStringLiteral("there is no type \"%1\"").arg(word));
                applyWord(word, values);
            }
            values[QStringLiteral("RowWidth")] = cell("Width");
            setCaptions({cell("Persian"), cell("English"), cell("Arabic")}, values);
        }
    }
}

void FieldWriter::write(FormContext& form, const std::map<QString, std::vector<SourceLine>>& written) {
    // Runs on through all sections, since it becomes part of the key; OrderRow starts anew in each
    // section.
    int row = 0;
    for (const Section& section : sections) {
        const auto lines = written.find(QLatin1String(section.name));
        if (lines == written.end() || lines->second.empty()) continue;
        // Each section has a panel of its own, so its lines start at the top again.
        Lines panel(form, lines->second.front().place);
        // Filter fields come behind the grid's columns: a name that both have must find the column.
        const auto grid = written.find(QStringLiteral("grid"));
        // With eight grid columns, the first filter field gets OrderRow 9.
        int order = lines->first == u"filter" && grid != written.end() ? int(grid->second.size()) : 0;
        for (const SourceLine& line : lines->second) {
            ColumnValues values = fieldOf(form, lines->first, line);
            values[QStringLiteral("ObjectRowID")] = QString::number(form.id * 1000 + ++row);
            values[QStringLiteral("ObjectID")] = QString::number(form.id);
            values[QStringLiteral("OrderRow")] = QString::number(++order);
            // A ViewTop from the settings is kept, and such a field takes no cell of the panel.
            if (qstrcmp(section.rowTops, "0") != 0 && !values.contains(QStringLiteral("ViewTop")))
                values[QStringLiteral("ViewTop")] = QString::number(panel.topOf(values));
            m_rows.write(values, line.place);
        }
    }
}

// The section must be one of the table above, as the result of the search is used unchecked.
ColumnValues FieldWriter::fieldOf(FormContext& form, const QString& sectionName, const SourceLine& line) {
    const Section& section = *std::find_if(std::begin(sections), std::end(sections),
                                           [&](const Section& row) { return sectionName == QLatin1String(row.name); });
    const bool header = QLatin1String(section.className) == QLatin1String("MainRow");

    QString text = line.text;
    const QString caption = cutBehind(text, QStringLiteral(" : "));
    QStringList words = text.split(QLatin1Char(' '), Qt::SkipEmptyParts);
    const QString name = words.takeFirst();
    words = QString::fromLatin1(section.words).split(QLatin1Char(' '), Qt::SkipEmptyParts) + words;

    const auto shared = m_shared.find(name);
    // Hidden fields may go without captions, and the word may come from the section, as in "kept"
    // and "filter".
    if (shared == m_shared.end() && caption.isEmpty() && !words.contains(QStringLiteral("hidden")))
        throw SourceError(line.place,
                          QStringLiteral("%1 is no shared column (shared/columns.rows), so it needs captions: "
                                         "%1 : Persian | English | Arabic")
                              .arg(name));
    // A copy, so that what this line changes doesn't reach other fields with the same shared
    // column.
    ColumnValues values = shared == m_shared.end() ? ColumnValues() : shared->second;
    values[QStringLiteral("FieldName")] = values[QStringLiteral("RowName")] = name;
    values[QStringLiteral("ClassName")] = QLatin1String(section.className);
    values[QStringLiteral("RowTops")] = QLatin1String(section.rowTops);
    if (!caption.isEmpty()) setCaptions(captionsOf(caption, line.place), values);

    bool hasWidth = false;
    // Words were split at blanks, so a default behind "=" can't contain any; "=5" sets DefaultRow
    // to 5. A bare number is the width.
    for (const QString& word : std::as_const(words)) {
        bool isNumber = false;
        word.toInt(&isNumber);
        if (isNumber) {
            values[QStringLiteral("RowWidth")] = word;
            hasWidth = true;
        } else if (word == QLatin1String("focus")) {
            values[header ? QStringLiteral("SetFocusItem") : QStringLiteral("SetFocusGrid")] = QStringLiteral("1");
        } else if (word.startsWith(QLatin1Char('='))) {
            values[QStringLiteral("DefaultRow")] = word.mid(1);
        } else if (word.startsWith(QLatin1Char('['))) {
            values[QStringLiteral("TitleName")] = word;
        } else if (isFieldWord(word)) {
            applyWord(word, values);
        } else {
            throw SourceError(line.place, QStringLiteral("\"%1\" is no word for a field").arg(word));
        }
    }
    if (header && !hasWidth)
        values[QStringLiteral("RowWidth")] =
            QString::number(std::max(narrowestControl, values[QStringLiteral("RowWidth")].toInt()));

    // Must be set before the settings are applied, because their macros may use it. In a header,
    // the field Code is Master.Code.
    form.macros.set(QStringLiteral("this"), header ? QStringLiteral("Master.") + name : name);
    form.applySettings(m_rows, line.children, values);
    // Checked only now, since settings may have replaced what the words gave.
    form.checkOptions(values[QStringLiteral("DefaultRow")], line.place);
    form.checkAccounts(values[QStringLiteral("DefaultRow")], line.place);
    form.checkOptions(values[QStringLiteral("TitleName")], line.place);

    const Names& columns = header ? form.headerColumns : form.gridColumns;
    // A calculated field needs no column in the table. An empty set of columns means that they
    // aren't known, and nothing is checked.
    if (values[QStringLiteral("Frame")] != QLatin1String("fkCalculated") && !columns.empty() &&
        columns.count(name) == 0)
        throw SourceError(line.place,
                          QStringLiteral("the table of %1 has no column %2; is it calculated?").arg(form.name, name));
    (header ? form.headerFields : form.gridFields).insert(name);
    return values;
}
