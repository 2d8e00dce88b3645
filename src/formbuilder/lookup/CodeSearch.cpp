/*
 * Finds the stored code that a typed text means. Both search functions build a CodeSearch from the
 * definition's texts, let probe try the possible meanings in one statement, and open the picker
 * where that settles nothing. A code with rows below it may lead to the picker again through
 * leafOf. SearchTableCode then answers the code with its text and id, while SearchMaterialCode
 * fills the item's fields in the grid. The text under search is shared through typedCode while a
 * picker is open.
 */
#include "formbuilder/lookup/CodeSearch.h"

#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "formbuilder/lookup/ItemFields.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// "Subject,SubjectCode in ('1','2'),more": the condition ends at a comma that stands outside its brackets and texts.
QString conditionOf(const QString& table) {
    const QString condition = table.section(u',', 1);
    int depth = 0;
    bool inText = false;
    for (int at = 0; at < int(condition.size()); ++at) {
        const QChar letter = condition[at];
        // A doubled quote inside a text flips the state twice, so the text goes on as it should.
        if (letter == u'\'') inText = !inText;
        if (inText) continue;
        if (letter == u'(') ++depth;
        if (letter == u')') --depth;
        if (letter == u',' && depth == 0) return condition.left(at).trimmed();
    }
    return condition.trimmed();
}

// Matches nothing, so it can stand in an "or" where a search has no rivals.
const QString noRow = QStringLiteral("1=2");

struct CodeSearch {
    QString table, condition, picker, flags, typed;
    QChar visibility = u'S';

    // Names a column by profile and letter: profile 3 with S gives "O3S=1".
    QString isVisible() const { return QStringLiteral("O%1%2=1").arg(session().CurrentUserProfile).arg(visibility); }

    // The first probe that finds rows decides: its only row, or none. Two rows are enough to know, and one statement.
    // Rivals are rows that may be meant as well as those of the last probe, but are never taken without a look.
    QString probe(const QStringList& probes, const QString& rivals = noRow) const {
        // Numbers the probes in their order, so that sorting by the number puts the rows of the
        // strongest probe first.
        QString turn = QStringLiteral("Case");
        for (int number = 0; number < probes.size(); ++number) turn += sql(" When %c Then %n", probes[number], number);
        const QString found = probes.join(QStringLiteral(" or "));
        QString where = sql("(%c or %c) and (%c)", found, rivals, isVisible());
        // The brackets keep an "or" inside the condition from reaching past the visibility test.
        if (!condition.isEmpty()) where += QStringLiteral(" and (") + condition + u')';
        TZyQuery query = companyQuery();
        // A row that is only a rival gets an empty code and the number of the last probe. It
        // therefore ties with that probe's rows but never with those of an earlier one.
        const int rows =
            query.ExecSQL(sql("Select top 2 Case When %c Then %cCode Else '' End As Code,%c Else %n End As "
                              "Turn from %c Where %c Order By 2",
                              found, table, turn, probes.size() - 1, table, where));
        const QString code = query.text(0), first = query.text(1);
        query.last();
        // Rows numbered 0 and 2 give the first row's code; two rows numbered 2 are ambiguous and
        // give none. A lone rival gives its empty code, so the picker opens.
        return rows == 1 || first != query.text(1) ? code : QString();
    }

    QString pick(const QString& searchCondition) const {
        Opening opening;
        opening.SubjectSearchActive = true;
        opening.SearchTextGiven = !isBlank(typed);
        opening.SearchCondition = searchCondition;
        // Set before the picker opens, and left standing if the user picks nothing.
        typedCode().text = typed.trimmed();
        const QString code = ShowObject(picker, typed, flags, opening);
        if (!code.isEmpty()) typedCode().text.clear();
        return code;
    }

    // Accounts and items are booked on leaves only: a group sends the user to the picker once more.
    QString leafOf(const QString& code, const QString& searchCondition) const {
        // The second choice is returned as it comes, without another test for rows below it.
        return !code.isEmpty() && HasChildRows(table, code) ? pick(searchCondition) : code;
    }
};

bool nameSearchIsOn(const QString& table) {
    const bool items = table.contains(u"material", Qt::CaseInsensitive);
    return optionIs(items ? u"SearchInMaterial" : u"SearchInSubject", u"seek");
}

QString codeFor(const CodeSearch& search, bool byName) {
    const auto picked = [&] { return search.pick(search.condition); };
    if (isBlank(search.typed)) {  // a blank text would find every row without an abbreviation
        // Cleared first so that a choice from an earlier search can't be returned. One made while
        // the picker runs takes precedence over the picker's own answer.
        scriptState().PickedCode.clear();
        QString code;
        // The probe matches every row, so it answers only when the condition leaves exactly one
        // visible.
        if (search.flags == u"NewCondition") code = search.probe({QStringLiteral("1=1")});
        if (code.isEmpty()) code = picked();
        return scriptState().PickedCode.isEmpty() ? code : scriptState().PickedCode;
    }
    const QString& table = search.table;
    // Abbreviation and code come before all names, so an exact code is taken even if names begin
    // with the same text. The code is also tried as latinKeys gives it.
    QStringList probes{sql("Mokhafaf=%s", search.typed),
                       sql("%cCode In (%s,%s)", table, search.typed, latinKeys(search.typed))};
    QString rivals = noRow;
    if (byName || nameSearchIsOn(table)) {
        // A pasted name is whole, and so is a typed one that begins no other: "Karim" beside "Karimi", but not beside
        // "Karim Ahmadi". Letters may begin a longer name, and figures alone are no name: a quantity may have been
        // typed where a store's code belongs.
        const QString name = search.typed.trimmed(), start = search.typed + u'%', word = QStringLiteral("% ") + name;
        if (typedKeys().isPasted) probes << sql("%cName=%s", table, name);
        if (std::ranges::any_of(name, [](QChar letter) { return letter.isLetter(); })) {
            probes << sql("%cName=%s And Not Exists (Select 1 From %c Longer Where Longer.%cName Like %s)", table, name,
                          table, table, name + QStringLiteral(" %"))
                   << sql("%cName Like %s Or FullName Like %s", table, start, start);
            // Rivals have the name as a later word. For "Karim", a single "Karimi" is not taken
            // when "Ali Karim" exists too; a row named just "Karim" still is, since its probe
            // comes earlier.
            rivals = sql("%cName Like %s Or %cName Like %s", table, word, table, word + QStringLiteral(" %"));
        }
    }
    const QString code = search.probe(probes, rivals);
    return code.isEmpty() ? picked() : code;
}

// "S.SubjectCode-%S.Tel:x" names the columns SubjectCode and Tel.
QString fieldValues(const TZyQuery& row, const QString& list, const QString& nameField) {
    // With code 11, telephone 555 and name Cash the example gives "11#555,Cash".
    QStringList values;
    for (QString field : list.split(u'-')) {
        if (field.startsWith(u'%')) field.remove(0, 1);
        field = field.section(u':', 0, 0);
        if (field.contains(u'.')) field = field.section(u'.', 1, 1);
        values += row.text(field);
    }
    return values.join(u'#') + u',' + row.text(nameField);
}

// Reads the row under the visibility rule. For a row the user may not see, the id is 0 and no note
// shows; a field list gives an empty text, but the plain name or code is still fetched.
FoundCode foundCode(const CodeSearch& search, const QString& code, const QString& flags) {
    TZyQuery query = companyQuery();
    const QString &table = search.table, key = table + QStringLiteral("Id");
    const bool visible =
        query.ExecSQL(sql("Select * From %c Where (%cCode=%s) and (%c)", table, table, code, search.isVisible())) > 0;
    const QString note = visible && sameName(table, u"Subject") ? query.text(u"FirstNote").trimmed() : QString();
    // Stays 0 too for a table without an Id column.
    const int id = visible && query.hasField(key) ? query.integer(key) : 0;
    QString info;
    if (flags.contains(u'@')) {
        if (visible) info = fieldValues(query, flags.mid(1), table + QStringLiteral("Name"));
    } else {
        const QString field = table + (flags == u"CodeHesab" ? QStringLiteral("Code") : QStringLiteral("Name"));
        info = visible
                   ? query.text(field)
                   : query.ExecSQLScaler(sql("Select %c from %c where %cCode=%s", field, table, table, code), field);
    }
    if (!note.isEmpty()) ShowInfoBox(note);  // shown last, since the message's window may run other searches
    return {code, info, id};
}

}  // namespace

TypedCode& typedCode() {
    static TypedCode typed;
    return typed;
}

FoundCode SearchTableCode(const QString& picker, const QString& table, const QString& typed, const QString& flags) {
    const bool leavesOnly = flags == u"True" || flags == u"0" || flags == u"CodeHesab" || flags.contains(u'@');
    // The search gets "0" for all leaf-only flags, while foundCode needs the original ones to
    // choose what text to answer.
    CodeSearch search{.table = table.section(u',', 0, 0).trimmed(),
                      .condition = conditionOf(table),
                      .picker = picker.section(u'-', 0, 0),
                      .flags = leavesOnly ? QStringLiteral("0") : flags,
                      .typed = typed};
    if (optionIs(u"SrchAll", u"on") && documentWindowShows()) search.visibility = u'P';

    // A hyphen in the picker's text switches the search by name on, whatever the options say.
    QString code = codeFor(search, picker.contains(u'-'));
    if (leavesOnly) code = search.leafOf(code, search.condition);
    if (code.isEmpty()) return {};
    return foundCode(search, code, flags);
}

QString SearchMaterialCode(const QString& picker, const QString& table, const QString& typed, const QString& flags,
                           GridTable& grid, const QString& fieldMap, TFormInfo& form) {
    const QString condition = conditionOf(table);  // narrows the picker alone
    // Of a picker "A-B", B opens when the option says yes, and A otherwise.
    const int chosenPicker = picker.contains(u'-') && optionIs(u"SearchMojod", u"yes") ? 1 : 0;
    const CodeSearch search{.table = table.section(u',', 0, 0).trimmed(),
                            .condition = {},
                            .picker = picker.section(u'-', chosenPicker, chosenPicker),
                            .flags = flags == u"True" ? QStringLiteral("0") : flags,
                            .typed = typed};
    QString code;
    if (!isBlank(typed)) {
        // Abbreviations count in this order, then the code, then the whole name. No rivals are
        // given, so parts of names never match here.
        code = search.probe(
            {sql("Mokhafaf=%s", typed), sql("Mokhafaf1=%s", typed), sql("Mokhafaf2=%s", typed),
             sql("mokhafaf6=%s or mokhafaf5=%s or mokhafaf4=%s or mokhafaf3=%s", typed, typed, typed, typed),
             sql("%cCode In (%s,%s)", search.table, typed, latinKeys(typed)), sql("%cName=%s", search.table, typed)});
    }
    if (code.isEmpty()) code = search.pick(condition);
    if (!isSet(Marker::GroupsAsGoods)) code = search.leafOf(code, condition);
    // Runs with an empty code as well, when the picker gave none.
    fillItemFields(fieldMap, search.table, code, grid, form);
    return code;
}
