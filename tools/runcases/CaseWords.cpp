// What the words of a case do.
#include "CaseDefinition.h"
#include "CaseRun.h"
#include "NamedValues.h"
#include "admin/definitions/Design.h"
#include "catalog/Definition.h"
#include "catalog/NewOptions.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/FormRegistry.h"
#include "forms/entry/EntryKind.h"
#include "shell/window/MainWindow.h"
#include "sqlserver/Collation.h"
#include "support/TestTerminal.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/RamTable.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

#include <QClipboard>
#include <QEventLoop>
#include <QLabel>
#include <QTimer>

namespace {

// Profiles without a window, as the library, run in the frame with one grid, which knows the shared commands.
const CommandTable& sharedCommands() {
    static const CommandTable table("", In(~unsigned(In::Library)), {});
    return table;
}
const ScriptPolicy plainScripts{.stopsByContinue = true, .reopensAtEnd = true};

// The text may stand behind the word, in the block below it, or both. Trimming removes the line
// break that an empty rest leaves in front.
QString textOf(const CaseLine& line) {
    return (QStringList{line.rest} + line.block).join(u'\n').trimmed();
}

// A server in the network keeps Persian letters only, whichever keyboard they come from.
QString lettersOf(const QString& text) {
    static const bool throughNetwork = qEnvironmentVariableIntValue("SUITE_THROUGH_NETWORK") != 0;
    return throughNetwork ? sqlserver::withPersianLetters(text) : text;
}

void expectEqual(const QString& found, const QString& wanted) {
    if (lettersOf(found.trimmed()) != lettersOf(wanted))
        throw CaseFailure("expected \"" + wanted + "\", found \"" + found + '"');
}

// A part of the text is enough, and runs of spaces in what was said count as one. An empty part
// fits the first entry, so "expect error" alone takes any error.
auto withText(QStringList& said, const QString& part) {
    return std::ranges::find_if(
        said, [&](const QString& text) { return lettersOf(text.simplified()).contains(lettersOf(part)); });
}

// What was expected is used up: the same message shown twice needs two lines, and
// checkNothingIsLeft complains about the one left over.
void takeOne(QStringList& said, const QString& part) {
    const auto found = withText(said, part);
    if (found == said.end()) throw CaseFailure("expected \"" + part + "\" among: " + said.join(u" ¦ "));
    said.erase(found);
}

void openUntypedEntry(int objectId) {
    FormRegistry registry;
    registerEntryWindows(registry);
    registry.another("FrmGetData1")->showForm(objectId, {}, {});
}

// Separators of thousands don't count, unless the case writes them.
bool isRow(const QStringList& found, const QString& wanted) {
    const QStringList cells = cellsOf(lettersOf(wanted));
    // Runs to the longer of the two rows, with missing cells read as empty. So "a | b" equals a
    // found row of "a", "b" and an empty cell, but not one with "c" at the end.
    for (qsizetype index = 0; index < std::max(cells.size(), found.size()); ++index) {
        const QString cell = lettersOf(found.value(index).trimmed());
        // A found "1,250,000" equals both "1,250,000" and "1250000" in the case, because only the
        // found cell is stripped.
        if (cell != cells.value(index) && StripSeparators(cell) != cells.value(index)) return false;
    }
    return true;
}

QString listOf(const QStringList& rows) {
    constexpr qsizetype most = 40;
    return rows.isEmpty() ? QStringLiteral(" none") : "\n      " + rows.mid(0, most).join(u"\n      ");
}

}  // namespace

void CaseRun::openWindow(const CaseLine& line) {
    const QStringList named = line.rest.split(u' ', Qt::SkipEmptyParts);
    // Lets one case name the profiles it is for: "window A B" opens B when the run's profile is B,
    // but A when it is C. With no names, the run's own profile is taken.
    const QString profile = named.isEmpty() || named.contains(m_profile) ? m_profile : named.first();
    const auto known =
        std::ranges::find_if(profileNames(), [&](const ProfileName& row) { return profile == row.name; });
    if (known == profileNames().end()) throw CaseFailure("there is no profile " + profile);
    const int objectId = writeDefinition(m_case, known->type);
    const FormProfile bare{known->profile, sharedCommands,
                           known->profile == In::Library ? &libraryScripts : &plainScripts};
    // Set before the opening, since a modal window is entered from watchWindows while the calls
    // below are still waiting for it.
    m_awaitsWindow = true;
    if (known->profile == In::Entry2)
        openUntypedEntry(objectId);
    else if (known->profile == In::TabbedEntry)
        ShowObject(writeTabsAround(objectId, known->type));
    else if (known->type >= 0)
        m_result = ShowObject(objectId, known->profile == In::TabbedList ? QStringLiteral("notab") : QString(), {},
                              {noFilter, toldToWindow()});
    else
        FormFrame(bare).showForm(objectId, {}, {});
    enterFloatingWindow();
    // If no window came, m_next still points to the line behind this one. "expect closed" there
    // says that none was to stay open.
    const bool staysUnseen = m_next < m_case.lines.size() && m_case.lines[m_next].rest == u"closed";
    // The exchange stands first so that the flag is cleared in either case. Left set, it would let
    // a later unexpected window in.
    if (std::exchange(m_awaitsWindow, false) && !staysUnseen)
        throw CaseFailure("the window didn't open: " + m_listener.messages.join(u' '));
}

// As the designer makes it: with a variant of its own, unless the program knows the original by its variant.
QString CaseRun::copyOf(const QString& form) const {
    const QString name = form.trimmed() + "Copy";
    // A copy made by an earlier opening is used again. Outside of this mode the form's own name
    // comes back.
    if (!m_opensCopies || definition(name)) return m_opensCopies ? name : form;
    const std::optional<Design> original = loadDesign(form);
    // What has no stored design, is a report or has AType 0 opens as it is.
    if (!original || original->isReport() || original->object.ByName(u"AType").toInt() == 0) return form;
    Design copy = copyOfDesign(*original, name);
    // Only a design with VType 0 gets the new one; another keeps its own. The colons reach the
    // free function, which the member of the same name hides.
    if (copy.object.ByName(u"VType").toInt() == 0) ::setValue(copy.object, "VType", "300");
    storeDesign(copy);
    return name;
}

// The parts are the form and up to two arguments, divided by semicolons. A missing argument is
// passed on as empty.
void CaseRun::openForm(const CaseLine& line) {
    const QStringList parts = SplitText(line.rest, u";");
    m_awaitsWindow = true;
    m_result = ShowObject(copyOf(parts[0]), parts.value(1), parts.value(2), {noFilter, toldToWindow()});
    enterFloatingWindow();
    // Unlike openWindow, this doesn't insist on a window: a form may just answer, and "expect
    // result" can look at that.
    m_awaitsWindow = false;
}

void CaseRun::fillTable(const CaseLine& line) {
    GridTable& rows = table(line.word);
    // A table in memory that has no columns of its own yet takes them from the grid, or the names
    // below wouldn't be found.
    if (auto* memory = dynamic_cast<TRamTable*>(&rows); memory && memory->columnCount() <= 1)
        memory->Assign(table("grid"));
    const QStringList names = cellsOf(line.block.value(0));
    // Going down to the heading row first drops the old rows. The line of names then counts as the
    // heading: a block of three lines makes three rows, of which 1 and 2 are filled.
    rows.setRowCount(1);
    rows.setRowCount(int(line.block.size()));
    for (int row = 1; row < line.block.size(); ++row) {
        const QStringList cells = cellsOf(line.block[row]);
        for (int index = 0; index < names.size(); ++index) {
            if (rows.fieldIndex(names[index]) < 0) throw CaseFailure("there is no column " + names[index]);
            // A line with fewer cells than names clears the remaining columns.
            rows.SetByField(names[index], row, cells.value(index));
        }
    }
    rows.placeCursor(1, 1);
}

void CaseRun::runStatements(const CaseLine& line) {
    companyQuery().RunSQL(textOf(line));
    // The statements may have changed what the menus are made from.
    forgetMenus();
}

void CaseRun::setOption(const CaseLine& line) {
    const auto [name, value] = nameAndValue(line.rest);
    // The value goes to the stored option, to the list in memory and to the table for the views
    // before takeNewOptions is called.
    DmLocal().SetOption(name, value);
    DmLocal().OptionList.SetByName(name, value);
    companyQuery().RunSQL(
        sql("Update Dictionary Set DicValue=%u Where DicName=%s", value, name));  // views read it there
    takeNewOptions(Taken::All);
    if (name == u"UserControl") session().UserControlOff = value == u"no";  // as if the company had opened with it
}

void CaseRun::copyBlock(const CaseLine& line) {
    QString text;
    // Tabs between cells and a line end behind each row, the last one included, as spreadsheets
    // put them on the clipboard.
    for (const QString& row : line.block) text += cellsOf(row).join(u'\t') + "\r\n";
    QApplication::clipboard()->setText(text);
}

// What the clock on the wall says, not the working date.
void CaseRun::comesTo(const QString& day) {
    // The date is worked out once and kept by the function itself. It holds for the whole program
    // until another call replaces it.
    dayOnWall = [date = ShamsiTextToDate(day)] { return date; };
}

void CaseRun::setValue(const CaseLine& line) {
    const auto [name, value] = nameAndValue(line.rest);
    // The day belongs to the clock and not to the window, so no editor needs refreshing.
    if (name == u"State.Today") return comesTo(value);
    writeValue(window().FormInfo, name, value);
    window().refreshEditors();
}

// "row 3 Price" goes to column Price in row 3. With no column, or one that the grid doesn't know,
// the cursor stays in its column and only changes the row.
void CaseRun::setRow(const CaseLine& line) {
    GridTable& grid = table("grid");
    const TZyColumn* column = grid.ColumnByField(line.rest.section(u' ', 1));
    // Behind a save the keyboard waits above the rows.
    if (m_window && m_window->isVisible() && &m_window->grid().table() == &grid) m_window->grid().setFocus();
    grid.placeCursor(column ? column->RealCol() : grid.currentCol(), line.rest.section(u' ', 0, 0).toInt());
}

void CaseRun::runSteps(const CaseLine& line) {
    // Emptied first, so that "expect result" can't meet the answer of an earlier line.
    m_result.clear();
    try {
        const QString text = textOf(line);
        // "command" makes a single step without reading it as a script: the text up to the first
        // space is the command, all the rest its argument.
        const Steps steps = line.word == u"command" ? Steps{{text.section(u' ', 0, 0), text.section(u' ', 1)}}
                                                    : scriptSteps(text, window().FormInfo);
        m_stopped =
            !(m_isHostile ? attackAndRun(steps) : runScript(window(), steps, window().scriptPolicy(), m_result));
    } catch (const std::exception& error) {
        // An error doesn't end the case here. A later "expect error" may take it; if none does,
        // checkNothingIsLeft reports it. m_stopped then still tells of the run before.
        m_listener.errors << reasonOf(error);
    }
}

void CaseRun::pressKeys(const CaseLine& line) {
    typeKeys(textOf(line));
}

void CaseRun::wait(const CaseLine& line) {
    QEventLoop idle;  // a real one: keys that were typed ahead come when the program waits for the user
    QTimer::singleShot(line.rest.toInt(), &idle, &QEventLoop::quit);
    idle.exec();
    QApplication::processEvents();  // what fell due while another program had the processor
}

void CaseRun::connectTerminal(const CaseLine& line) {
    constexpr int timeIsOver = 6;
    const QByteArray answer = line.rest.section(u' ', 0, 0).toUtf8(), mode = line.rest.section(u' ', 1).toUtf8();
    // A dash stands for a terminal that gives no answer until the time is over.
    const bool isSilent = answer == "-";
    useTestTerminal(isSilent ? "" : answer.constData(), isSilent ? timeIsOver : 0, mode.constData());
    // Only the first terminal of a case sets the count from which "expect taken" reckons. From
    // then on watchWindows also leaves the payment window alone.
    if (!m_takenBefore) m_takenBefore = takenAtTerminal();
}

void CaseRun::losePatience(const CaseLine& line) {
    // The old one has to go first: assigning alone would create the new one while the old one is
    // still at work.
    m_impatient.reset();
    m_impatient = std::make_unique<ImpatientUser>(line.rest);
}

// Prepared ahead, because the line that brings up the question can't return before it is answered.
// All the keys of one "dialog" line go to a single window, and several such lines serve the
// windows in turn.
void CaseRun::prepareAnswer(const CaseLine& line) {
    if (line.word == u"dialog") return m_dialogKeys.push_back(textOf(line));
    (line.word == u"pick" ? m_listener.picks : m_listener.answers) << line.rest;
}

void CaseRun::takePicture(const CaseLine& line) {
    if (!m_window) throw CaseFailure("no window is open");
    // A fixed size makes pictures from different runs comparable.
    m_window->resize(1366, 700);
    QApplication::processEvents();  // the grid follows a round later
    savePicture(m_window, line.rest, QDir::currentPath());
}

void CaseRun::savePages(const CaseLine& line) {
    const Printout last = m_paper.last();
    if (last.pageCount() == 0) throw CaseFailure("nothing was printed or previewed");
    for (int page = 0; page < last.pageCount(); ++page) {
        QLabel sheet;
        sheet.setPixmap(QPixmap::fromImage(last.picture(page)));
        sheet.setFixedSize(sheet.pixmap().size());  // a window would stop at the screen's size
        // Pages count from 1: "bill" with two pages gives bill-1 and bill-2.
        savePicture(&sheet, QStringLiteral("%1-%2").arg(line.rest).arg(page + 1), QDir::currentPath());
    }
}

void CaseRun::answerPreviews(const CaseLine& line) {
    // Holds for all later previews until the next such line; any other word than "print" turns it
    // off again.
    m_paper.printsFromPreview = line.rest == u"print";
}

void CaseRun::expectPaper(const QString& what, const QString& wanted) {
    // "unprinted" needs a printout too: without any paper, a missing text would prove nothing.
    if (m_paper.printouts.empty()) throw CaseFailure("nothing was printed or previewed");
    const Printout last = m_paper.last();
    if (what != u"unprinted") expectEqual(last.previewed ? "previewed" : "printed", what);
    // Fails when both sides agree: the text is there though it should be unprinted, or it is
    // missing though it should be printed or previewed.
    if (lettersOf(last.text()).contains(lettersOf(wanted)) == (what == u"unprinted"))
        throw CaseFailure("the paper reads:\n" + last.text());
}

void CaseRun::expect(const CaseLine& line) {
    const QString what = line.rest.section(u' ', 0, 0), wanted = line.rest.section(u' ', 1).trimmed();
    // The "not" is for the failure's text only, such as: expected "closed", found "not closed".
    const auto state = [](bool on, const char* name) { return (on ? "" : "not ") + QString(name); };
    const QHash<QString, std::function<void()>> checks{
        {"rows", [&] { expectTable(what, line.block); }},
        {"grid", [&] { expectTable(what, line.block); }},
        {"bank", [&] { expectTable(what, line.block); }},
        {"sql", [&] { expectStatement(line); }},
        {"result", [&] { expectEqual(m_result, wanted); }},
        {"row", [&] { expectEqual(QString::number(table("grid").currentRow()), wanted); }},
        {"cursor", [&] { expectEqual(fieldWithCursor(), wanted); }},
        {"label",
         [&] {
             QStringList labels;
             for (const QLabel* label : window().widget()->findChildren<QLabel*>()) labels << label->text();
             // Works on a list made for this check, so the same label can be expected again.
             takeOne(labels, wanted);
         }},
        {"message",
         [&] {
             const bool isMessage = withText(m_listener.messages, wanted) != m_listener.messages.end();
             // Looks among the messages first and then in what the window was told. Only the
             // messages have to be used up by the end of the case.
             takeOne(isMessage || m_listener.told.isEmpty() ? m_listener.messages : m_listener.told, wanted);
         }},
        {"alert", [&] { takeOne(m_listener.alerts, wanted); }},
        {"question", [&] { takeOne(m_listener.alerts, wanted); }},
        {"untold",
         [&] {
             for (QStringList* said : {&m_listener.messages, &m_listener.alerts, &m_listener.told})
                 if (withText(*said, wanted) != said->end()) throw CaseFailure("was told: " + *withText(*said, wanted));
         }},
        {"error", [&] { takeOne(m_listener.errors, wanted); }},
        {"opened", [&] { takeOne(m_listener.opened, wanted); }},
        {"printed", [&] { expectPaper(what, wanted); }},
        {"previewed", [&] { expectPaper(what, wanted); }},
        {"unprinted", [&] { expectPaper(what, wanted); }},
        {"report", [&] { expectEqual(m_paper.last().report, wanted); }},
        {"printer", [&] { expectEqual(m_paper.last().printer, wanted); }},
        {"pages", [&] { expectEqual(QString::number(m_paper.last().pageCount()), wanted); }},
        {"prints", [&] { expectEqual(QString::number(m_paper.printouts.size()), wanted); }},
        {"taken", [&] { expectEqual(QString::number(takenAtTerminal() - m_takenBefore.value_or(0)), wanted); }},
        {"stopped", [&] { expectEqual(state(m_stopped, "stopped"), what); }},
        {"finished", [&] { expectEqual(state(!m_stopped, "finished"), what); }},
        {"closed", [&] { expectEqual(state(!m_window, "closed"), what); }},
        {"open", [&] { expectEqual(state(m_window, "open"), what); }},
    };
    // These words go before values of the same name. Anything else must read "NAME = VALUE" and is
    // compared with what the window holds.
    if (checks.contains(what)) return checks[what]();
    const auto [name, value] = nameAndValue(line.rest);
    expectEqual(readValue(window().FormInfo, name), value);
}

void CaseRun::expectRows(const QList<QStringList>& found, const QStringList& wanted) {
    // Also fails when the number of rows differs.
    if (std::ranges::equal(found, wanted, isRow)) return;
    QStringList rows;
    for (const QStringList& cells : found) rows << cells.join(u" | ");
    throw CaseFailure("other rows:" + listOf(rows) + "\n    expected:" + listOf(wanted));
}

void CaseRun::expectTable(const QString& which, const QStringList& wanted) {
    const GridTable& rows = table(which);
    // The first line chooses the columns. The others aren't compared, so a case names just those
    // that matter to it.
    const QStringList names = cellsOf(wanted.value(0));
    QList<QStringList> found;
    for (int row = 1; row < rows.rowCount(); ++row) {
        QStringList& cells = found.emplace_back();
        for (const QString& name : names) {
            if (rows.fieldIndex(name) < 0) throw CaseFailure("there is no column " + name);
            cells << rows.GetByField(name, row);
        }
    }
    const bool endsEmpty = !found.isEmpty() && found.last().join(QString()).trimmed().isEmpty();
    // The list of wanted lines includes the names, so equal sizes mean one found row too many.
    // With names and two rows wanted, an empty third row is dropped; a case that writes the empty
    // row itself has four lines, and the row stays.
    if (endsEmpty && found.size() == wanted.size() && rows.kind() == TableKind::RecordGrid) found.removeLast();
    expectRows(found, wanted.mid(1));
}

// The statement stands behind the word "sql", and the block holds only rows, without a line of
// names.
void CaseRun::expectStatement(const CaseLine& line) {
    TZyQuery query = companyQuery();
    QList<QStringList> found;
    for (query.ExecSQL(line.rest.section(u' ', 1)); !query.atEnd(); query.next()) {
        QStringList& cells = found.emplace_back();
        for (int field = 0; field < query.fieldCount(); ++field) cells << query.text(field);
    }
    QStringList wanted = line.block;
    if (!line.rest.contains(u"order by", Qt::CaseInsensitive)) {  // a server owes no order that nobody asked for
        // Brings the wanted rows into the order found. Found B, A and wanted A, B: the first row
        // differs, the swap puts B in front, and the second row then fits. Rows already matched
        // aren't touched again, so duplicates must occur equally often.
        for (qsizetype row = 0; row < found.size(); ++row)
            for (qsizetype other = row + 1; other < wanted.size() && !isRow(found[row], wanted[row]); ++other)
                wanted.swapItemsAt(row, other);
    }
    expectRows(found, wanted);
}
