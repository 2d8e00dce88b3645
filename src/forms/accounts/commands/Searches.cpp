// Searches that read other rows from the table. Searches in the cells on show are common to all lists
// (actions/common/).
#include "actions/engines/rows/CellSearch.h"
#include "actions/engines/rows/SortRows.h"
#include "catalog/Options.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "forms/accounts/codes/BalanceColumns.h"
#include "pickers/SearchSarfasl.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase contactTitle{u"جستجو در جزئيات حساب", u"Search in account details", u"البحث في تفاصيل الحساب"},
    contactLabel{u"عبارت مورد جستجو", u"Search phrase", u"عبارة البحث"};

struct LineRule {
    bool emptyShowsFirstListing = true;  // false: an empty line shows every row below the first listing's code
};

// A text that finds nothing loses its last letter; where every key searches, as many as it takes to find something.
void searchByLine(BrowserCall& call, const LineRule& rule) {
    // A blank line goes back to the first listing if the rule says so; otherwise it is searched
    // like any other text.
    const auto search = [&](const QString& text) {
        const bool returns = rule.emptyShowsFirstListing && text.trimmed().isEmpty();
        return returns ? call.list.showFirstListing() : call.list.searchLine(text);
    };
    QString text = call.view.searchText();
    bool found = search(text);
    // Say only "ab" finds something and the user typed "abcd". With SrchF3 set to yes, "abc" and
    // then "ab" are tried, and the line ends up showing "ab". Without it the line is cut to "abc"
    // and the loop stops without a second search. Each turn shortens the text, so the loop ends at
    // a blank one at the latest.
    while (!found && !text.trimmed().isEmpty()) {
        text.chop(1);
        call.view.setSearchText(text);
        if (!optionIs(u"SrchF3", u"yes")) break;
        found = search(text);
    }
    if (found) showBalanceSides(call.grid());
    // After a hit the answer is the statement that the list holds. After a miss it is built from
    // the shortened text, which may not have been run.
    call.result = call.list.ordered(found ? call.list.SqlSubject : call.list.lineStatement(text));
}

QString belowPrefix(const BrowserCall& call) {
    return startsWithCondition(call.list.table.codeField(), ResolvePlaceholder(call.p1.trimmed()));
}

// The code itself is left out: 12 lists 121 and 1205 but not 12. An empty prefix gives an empty
// condition and so no restriction.
void showAllBelow(BrowserCall& call) {
    const QString prefix = ResolvePlaceholder(call.p1.trimmed());
    call.list.showWhere(
        prefix.isEmpty() ? QString() : sql("%i<>%s And %c", call.list.table.codeField(), prefix, belowPrefix(call)));
}

// Works on what the step before left in call.result and does nothing if that is empty. The prefix
// is joined on with And, so the statement has to end inside its Where condition.
void narrowResult(BrowserCall& call) {
    if (call.result.isEmpty()) return;
    if (!call.p1.trimmed().isEmpty()) call.result = sql("%c And %c", call.result, belowPrefix(call));
    call.list.tryStatement(call.result);
}

// The text is tried as an abbreviation, then as a name, then as a code.
void searchByDialog(BrowserCall& call) {
    const CodedTable& table = call.list.table;
    QString command = QStringLiteral("Show");
    for (const QString& field : {QStringLiteral("Mokhafaf"), table.nameField(), table.codeField()}) {
        // The exchange hands over "Show" the first time and "NoShow" from then on, so the user is
        // asked once while up to three fields are tried.
        QString statement =
            FrmSearchSarfasl().ShowForm(call.grid(), table.name(), field, std::exchange(command, "NoShow"));
        // No statement means there is nothing to search for. The result is cleared so that a
        // following step doesn't run an older one.
        if (statement.isEmpty()) return call.result.clear();
        // The prefix must be added before ordered() is applied, because a condition can't follow
        // an Order By.
        if (!call.p1.trimmed().isEmpty()) statement = sql("%c And %c", statement, belowPrefix(call));
        // Set before the attempt, so after three misses the result is still the statement of the
        // last field, the code.
        call.result = call.list.ordered(statement);
        if (call.list.tryStatement(statement)) return;
    }
    call.window.showProblem(messageText(messages::nothingFound));
}

void searchName(BrowserCall& call) {
    bool isNumber = false;
    // Digits are converted first, so a number typed in Persian digits is recognised as well. "12"
    // does nothing, while "12a" is searched as a name.
    latinDigits(call.p1).toInt(&isNumber);
    if (!isNumber) call.list.showWhere(containsCondition(call.list.table.nameField(), call.p1));
}

void searchContacts(BrowserCall& call) {
    const QString text = askValue(contactTitle, contactLabel).trimmed();
    if (!text.isEmpty()) call.list.SearchSubjectDetail(text, ResolvePlaceholder(call.p1.trimmed()), call.p2.trimmed());
}

void searchOnShow(BrowserCall& call) {
    const auto search = askCellSearch(call);
    if (!search) return;
    TreeFace* tree = call.view.tree();
    // Without a tree the rows are in the grid, and the shared cell search takes over. The tree has
    // a search of its own and needs only the text.
    if (!tree) return goToFirstHit(call, *search);
    if (!tree->findNext(search->asked.text())) sayNoHit();
}

// No value means that the user gave no answer, and the old order stays. An empty order is an
// answer: it is remembered, but the rows on show aren't listed again.
void listInOrder(BrowserCall& call, const SortDialog& dialog) {
    const std::optional<QString> order = askOrder(call, dialog);
    if (!order) return;
    call.list.OrderBySubject = *order;
    // Passes a copy, so that a change to SqlSubject during the call can't alter the text being
    // run.
    if (!order->isEmpty() && !call.list.SqlSubject.isEmpty()) call.list.tryStatement(QString(call.list.SqlSubject));
}

}  // namespace

// SearchSarfasl stands here twice: in the browser it asks for a text, in the picker it narrows the
// statement already found. The two search line commands differ only in what a blank line does.
extern const Commands codeSearchCommands = {
    {"FirstSearchAll", In::Browser, "",
     "Asks for a text and goes to the first cell, or the tree's next node, that holds it; the result is the text",
     searchOnShow},
    {"OptionSort", In::Browser, "", "Asks for a column and lists the rows by it, now and at every opening",
     with(listInOrder, SortDialog::OneColumn)},
    {"OptionSortS", In::Browser, "", "Asks for several columns and lists the rows by them, now and at every opening",
     with(listInOrder, SortDialog::Priorities)},
    {"SearchKhas", BrowserAndPicker, "",
     "Finds the text of the search line in abbreviations, else in codes and names; the result is the statement",
     with(searchByLine, {})},
    {"SearchKhasFast", In::Browser, "",
     "Finds the text of the search line in abbreviations, else in codes and names; an empty line doesn't return "
     "to the first listing",
     with(searchByLine, {.emptyShowsFirstListing = false})},
    {"SearchSarfasl", In::Browser, "start of the codes",
     "Asks for a text and lists the rows that it finds; the result is the statement", searchByDialog},
    {"SearchSarfasl", In::Picker, "start of the codes",
     "Narrows the statement that the step before answered, and runs it", narrowResult},
    {"UnFilter", BrowserAndPicker, "code", "Lists every code below that one; without one, all", showAllBelow},
    {"SelectName", In::Browser, "part of a name", "Lists the rows whose name holds it; a number does nothing",
     searchName},
    {"SearchDetail", In::Browser, "start of the parent's code; order",
     "Asks for a text and finds it in telephones, addresses and the free texts", searchContacts},
};
