/*
 * Turns what was entered in a filter's fields into SQL conditions, title words and the dates and
 * codes of a FilterAnswer. Typed text enters through setEntry, which puts it into plain form where
 * it can be read. check then names the first entry that can't stand, result builds the conditions,
 * and leaveValues copies these with the entries into the answer. The fields and their entries are
 * two lists in step, so a field's number is its place in both. check is a step of its own: result
 * builds from unreadable entries as well.
 */
#include "pickers/filter/FilterModel.h"

#include "pickers/TypedText.h"
#include "pickers/filter/FilterCodes.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase fromCaption{u"از %1", u"%1 from", u"من %1"}, toCaption{u"تا %1", u"%1 to", u"إلى %1"};
// The neutral part of a condition. allOf drops it by exact comparison, so a variant with other
// spacing would be kept as a real condition.
const QString always = QStringLiteral("1=1");

struct Clause {
    QString condition;
    QList<FilterWords> words;
};

// The outer brackets let the result be joined by And or Or without a thought for precedence.
QString compared(const FilterField& field, const char* sign, const QString& value) {
    return sql("(%c%c%c)", field.column, sign, valueSql(field.value, value));
}

QString like(const FilterField& field, const QString& pattern) {
    return sql("(%c Like %c)", field.column, quotedText(pattern));
}

// One value's condition with the name that titles show beside it; the name is empty where neither
// a choice nor a code supplies one.
struct Match {
    QString condition, name;
};

// A code without children is compared whole: that keeps the order of an index, and titles read the value from it.
Match matchOf(const FilterField& field, const QString& value) {
    // A row whose flag is null counts as 0, so it is found by "0". The first choice name belongs
    // to "1", the second to anything else.
    if (field.value == FilterValue::Flag)
        return {sql("(IsNull(%c,0)=%n)", field.column, value), field.choiceNames.value(value == u"1" ? 0 : 1)};
    // Choices are tested before codes and text, so a value from a fixed list is compared whole,
    // even in a text field.
    if (const qsizetype choice = field.choiceValues.indexOf(value); choice >= 0)
        return {compared(field, "=", value), field.choiceNames[choice]};
    if (field.value == FilterValue::Code) {
        // A code with children takes the whole branch: "12" gives Like '12%', which finds 12 and
        // 1203. The value is escaped before the sign is added, so only the last % is a wildcard.
        const CodeRow row = codeRow(field.codeTable, value);
        return {row.isLeaf ? compared(field, "=", value) : like(field, likeEscaped(value) + u'%'), row.name};
    }
    // Free text is searched anywhere in the column. The key of a page must match whole, or one
    // page would also take the rows of longer keys that contain it.
    const bool contained = field.value == FilterValue::Text && field.kind != FilterKind::Pages;
    return {contained ? like(field, u'%' + likeEscaped(value) + u'%') : compared(field, "=", value), {}};
}

// Several values are alternatives. They need brackets of their own because allOf joins by And,
// which binds tighter than Or: two values give ((c=1) Or (c=2)). The words show a choice by its
// name alone, and another value followed by its name.
Clause valuesClause(const FilterField& field, const QStringList& values) {
    QStringList conditions, texts;
    for (const QString& value : values) {
        const Match match = matchOf(field, value);
        conditions += match.condition;
        texts += field.choiceValues.contains(value) ? match.name : (value + u' ' + match.name).trimmed();
    }
    const QString any = conditions.join(QStringLiteral(" Or "));
    return {conditions.size() > 1 ? u'(' + any + u')' : any,
            {{field.caption, field.column, texts.join(Phrase{u"، ", u", ", u"، "}.text())}}};
}

// Each end is optional and gives its own condition and words. The prefixes AASFr and AASTo tell
// the two ends of one column apart; FilterPanel::editor cuts off these five characters to find the
// editor.
Clause rangeClause(const FilterField& field, const FilterEntry& entry) {
    Clause clause;
    QStringList ends;
    if (!entry.from.isEmpty()) {
        ends += compared(field, ">=", entry.from);
        clause.words += {fromCaption.text().arg(field.caption), QStringLiteral("AASFr") + field.column, entry.from};
    }
    if (!entry.to.isEmpty()) {
        const QString upTo = compared(field, "<=", entry.to);
        // As text, 1203 sorts after 12, so "<=" alone would lose the children of the upper code.
        // With "12" as the end, Like '12%' brings them back.
        const bool withChildren = field.value == FilterValue::Code;
        ends += withChildren ? sql("(%c Or %c)", upTo, like(field, likeEscaped(entry.to) + u'%')) : upTo;
        clause.words += {toCaption.text().arg(field.caption), QStringLiteral("AASTo") + field.column, entry.to};
    }
    clause.condition = allOf(ends);
    return clause;
}

Clause clauseOf(const FilterField& field, const FilterEntry& entry) {
    if (entry.isEmpty()) return {};
    if (field.kind == FilterKind::Range || field.kind == FilterKind::UpTo) return rangeClause(field, entry);
    // A field for one value keeps it in `from`, one for several in `values`; both take the same
    // way from here.
    Clause clause = valuesClause(field, field.takesSeveral() ? entry.values : QStringList{entry.from});
    // An Aside field keeps its words for the title but doesn't limit the rows.
    if (field.kind == FilterKind::Aside) clause.condition.clear();
    return clause;
}

// Decides by the column's name which conditions also go to FilterResult::subject. A new column
// with "Level" anywhere in its name joins them.
bool isAccountColumn(const QString& column) {
    return column.startsWith(u"Subject", Qt::CaseInsensitive) || column.contains(u"Level", Qt::CaseInsensitive) ||
           sameName(column, u"AccCode");
}

bool isReportDate(const FilterField& field) {
    return field.column.startsWith(u"tarr", Qt::CaseInsensitive);
}

// Titles show the key and its name as two fields, which the list rewrites for each page.
QStringList addPages(const FilterField& field, const QStringList& values, FilterResult& result) {
    // The conditions, pageNames and pageCodes are filled in step: the same place in each is the
    // same page. The values must not be empty, since the words take the first one; result tests
    // that before the call.
    QStringList pages;
    for (const QString& value : values) {
        const Match match = matchOf(field, value);
        pages += match.condition;
        result.pageNames += match.name;
    }
    result.pageCodes = values;
    result.pageColumn = field.column;
    result.pageNameColumn = field.nameColumn;
    result.words += {field.caption, field.column, values[0]};
    if (!field.nameColumn.isEmpty())
        result.words += {Phrase{u"نام", u"Name", u"الاسم"}, field.nameColumn, result.pageNames[0]};
    return pages;
}

// Only a range with both ends filled can be swapped. Figures are compared as numbers, because as
// text "9" would come after "10". A code range from 1203 to 12 stands, since rangeClause takes the
// children of 12 as well.
bool endsAreSwapped(FilterValue kind, const FilterEntry& entry) {
    if (entry.from.isEmpty() || entry.to.isEmpty()) return false;
    if (isFigure(kind)) return entry.from.toDouble() > entry.to.toDouble();
    // An upper code includes the codes below it.
    if (kind == FilterValue::Code && startsWithTyped(entry.from, entry.to)) return false;
    return compareTyped(entry.from, entry.to) > 0;
}

// Gives the reason why a required field can't stay as it is, or "" when it can. Where the field
// has a code table, the code in `from` must be a leaf, so a group is refused although matchOf
// could search by it.
QString lackOf(const FilterField& field, const FilterEntry& entry) {
    constexpr Phrase empty{u"باید پر شود", u"must be filled", u"يجب ملؤه"},
        group{u"%1 سرگروه است یا تعریف نشده است", u"%1 is a group, or unknown", u"%1 مجموعة أو غير معرف"};
    if (!field.required) return {};
    if (entry.isEmpty()) return empty;
    const bool isSingle =
        field.codeTable.isEmpty() || entry.from.isEmpty() || codeRow(field.codeTable, entry.from).isLeaf;
    return isSingle ? QString() : group.text().arg(entry.from);
}

}  // namespace

// Text that can't be read as its kind is kept, only tidied. That way check still finds it later
// and can quote it, where an empty value would pass as "no limit".
QString plainValue(FilterValue kind, const QString& typed) {
    const QString read = kind == FilterValue::Date ? typedDate(typed)
                         : isFigure(kind)          ? typedNumber(typed, kind == FilterValue::Money)
                                                   : QString();
    return read.isEmpty() ? tidyTyped(typed) : read;
}

QString valueProblem(FilterValue kind, const QString& typed) {
    constexpr Phrase noDate{u"«%1» تاریخ نیست. چنین بنویسید: %2", u"\"%1\" is not a date. Write it like %2",
                            u"«%1» ليس تاريخا. اكتبه هكذا: %2"};
    constexpr Phrase noNumber{u"«%1» عدد نیست", u"\"%1\" is not a number", u"«%1» ليس رقما"};
    // Blank text is no problem here, because an empty field means no limit; lackOf sees to
    // required fields.
    if (tidyTyped(typed).isEmpty()) return {};
    // Both places are filled in one call, so a "%2" within the typed text isn't replaced by the
    // working date.
    if (kind == FilterValue::Date && typedDate(typed).isEmpty()) return noDate.text().arg(typed, session().WorkingDate);
    if (isFigure(kind) && typedNumber(typed, kind == FilterValue::Money).isEmpty()) return noNumber.text().arg(typed);
    return {};
}

QString valueSql(FilterValue kind, const QString& value) {
    return isFigure(kind) ? sqlNumber(value) : quotedText(value);
}

// Empty parts may be passed freely: callers hand over a clause without asking whether it limits
// anything. Three parts "", "1=1" and "(a=1)" give just "(a=1)".
QString allOf(QStringList conditions) {
    conditions.removeIf([](const QString& condition) { return condition.isEmpty() || condition == always; });
    return conditions.isEmpty() ? always : conditions.join(QStringLiteral(" And "));
}

FilterModel::FilterModel(QList<FilterField> fields) : m_fields(std::move(fields)) {
    // Defaults are stored as the definition gives them, without the plain form that setEntry
    // makes.
    for (const FilterField& field : m_fields) m_entries += field.defaults;
}

// For an unknown column the -1 is harmless in entry(column), which then gives an empty entry.
int FilterModel::indexOf(QStringView column) const {
    for (int field = 0; field < m_fields.size(); ++field)
        if (sameName(m_fields[field].column, column)) return field;
    return -1;
}

// The two named columns go first, wherever they stand; then the first date field that takes a
// single value or a range. With another date at place 0 and FactorDate at place 3, the answer is
// 3.
int FilterModel::periodField() const {
    const auto isPeriod = [&](int field) {
        return field >= 0 && m_fields[field].value == FilterValue::Date && !m_fields[field].takesSeveral();
    };
    for (const char16_t* column : {u"SanadDate", u"FactorDate"})
        if (isPeriod(indexOf(column))) return indexOf(column);
    for (int field = 0; field < m_fields.size(); ++field)
        if (isPeriod(field)) return field;
    return -1;
}

void FilterModel::setEntry(int field, FilterEntry entry) {
    const FilterField& rule = m_fields[field];
    const auto plain = [&](const QString& typed) {
        // The value of a choice is a key that matchOf looks up literally, so it must not be
        // rewritten as a date or number.
        return rule.choiceValues.contains(typed) ? typed : plainValue(rule.value, typed);
    };
    for (QString& value : entry.values) value = plain(value);
    // Blanks and duplicates go after the values are in plain form, so two spellings of one number
    // count once. A duplicate left in a Pages field would give the same page twice.
    entry.values.removeAll(QString());
    entry.values.removeDuplicates();
    m_entries[field] = {plain(entry.from), plain(entry.to), entry.values};
}

void FilterModel::clear() {
    m_entries.fill({});
}

// Stops at the first problem in the order of the fields. `upperEnd` says which editor of a range
// is meant.
std::optional<FilterRefusal> FilterModel::check() const {
    constexpr Phrase swapped{u"پایان بازه پیش از آغاز آن است", u"the range ends before it begins",
                             u"نهاية المدى قبل بدايته"};
    for (int index = 0; index < m_fields.size(); ++index) {
        const FilterField& field = m_fields[index];
        const FilterEntry& entered = m_entries[index];
        const auto refusal = [&](bool upperEnd, const QString& reason) {
            return FilterRefusal{index, upperEnd, field.caption + QStringLiteral(": ") + reason};
        };
        // Readability is tested before the order of the ends, because endsAreSwapped takes an
        // unreadable figure as 0 and would give a misleading reason.
        for (const QString& value : entered.values + QStringList{entered.from})
            if (const QString problem = valueProblem(field.value, value); !problem.isEmpty())
                return refusal(false, problem);
        if (const QString problem = valueProblem(field.value, entered.to); !problem.isEmpty())
            return refusal(true, problem);
        if (const QString lack = lackOf(field, entered); !lack.isEmpty()) return refusal(false, lack);
        if (endsAreSwapped(field.value, entered)) return refusal(true, swapped);
    }
    return {};
}

// A range of voucher numbers is a period, too.
bool FilterModel::boundsPeriod(int field) const {
    const FilterField& rule = m_fields[field];
    if (rule.kind == FilterKind::Aside) return false;
    return field == periodField() || (rule.kind == FilterKind::Range && sameName(rule.column, u"SanadNum"));
}

// Selects what lies before the period, the opposite of its lower ends. With a date from D and a
// number from 50, a row is earlier if it misses either one, hence Or: ((date<D) Or (number<50)).
// It is "" when no start was entered.
QString FilterModel::beforePeriod() const {
    QStringList earlier;
    for (int field = 0; field < m_fields.size(); ++field)
        if (boundsPeriod(field) && !m_entries[field].from.isEmpty())
            earlier += compared(m_fields[field], "<", m_entries[field].from);
    return earlier.size() > 1 ? u'(' + earlier.join(QStringLiteral(" Or ")) + u')' : earlier.value(0);
}

// Sorts each field's clause into the conditions it belongs to, then joins them. With a fixed
// condition F, pages A and B and another field S, the conditions are "(F) And A And S" and "(F)
// And B And S", while the sum is "(F) And (A Or B) And S".
FilterResult FilterModel::result(const QString& fixed) const {
    FilterResult result;
    QStringList pages, shared, timeless, filled, master, subject;
    for (int index = 0; index < m_fields.size(); ++index) {
        const FilterField& field = m_fields[index];
        const Clause clause = clauseOf(field, m_entries[index]);
        filled += clause.condition;
        if (isAccountColumn(field.column)) subject += clause.condition;
        if (field.kind == FilterKind::Pages) master += clause.condition;
        // Only the first Pages field with values divides the result into pages. A further one
        // limits the rows of each page like an ordinary field.
        if (field.kind == FilterKind::Pages && pages.isEmpty() && !m_entries[index].values.isEmpty()) {
            pages = addPages(field, m_entries[index].values, result);
            continue;
        }
        result.words += clause.words;
        shared += clause.condition;
        // A condition on the period would contradict `earlier`, so `before` is built without it.
        if (!boundsPeriod(index)) timeless += clause.condition;
    }

    const QString oneLine = QString(fixed).replace(u'\r', u' ').replace(u'\n', u' ').trimmed();
    // The brackets keep an Or within the fixed condition from reaching past it. An empty part is
    // dropped by allOf.
    const QStringList own{oneLine.isEmpty() || oneLine == always ? QString() : u'(' + oneLine + u')'};
    const QString earlier = beforePeriod();
    // One empty page lets the loop run once, so a filter without pages still gives exactly one
    // condition.
    if (pages.isEmpty()) pages += QString();
    for (const QString& page : pages) {
        const QString condition = allOf(own + QStringList{page} + shared);
        result.conditions += condition == always ? QStringLiteral(" 1=1 ") : condition;
        // Without a period nothing is brought forward: a page's key alone would bring all its rows.
        result.pageConditions += earlier.isEmpty() ? QString() : page;
    }
    result.before = earlier.isEmpty() ? always : allOf(own + timeless + QStringList{earlier});
    // The fixed condition joins the sum only when a field limits something; on its own it leaves
    // the sum at "1=1".
    result.sum = allOf(filled) == always ? always : allOf(own + filled);
    result.master = allOf(master);
    result.subject = allOf(subject);
    return result;
}

// Fills the dates from the period first; report dates then replace part of them. FilterStartDate
// keeps the start of the period in either case.
void FilterModel::leaveDates(FilterAnswer& answer) const {
    const int period = periodField();
    FilterEntry dates = m_entries.value(period);
    // A single day is both the start and the end of its period.
    if (period >= 0 && m_fields[period].kind == FilterKind::Equal) dates.to = dates.from;
    answer.FilterStartDate = answer.FilterDate1 = dates.from;
    answer.FilterDate2 = dates.to;

    QStringList reportDates;  // fields "tarr", "tarr1": the last one ends the period, an earlier one begins it
    for (int field = 0; field < m_fields.size(); ++field) {
        if (!isReportDate(m_fields[field])) continue;
        // Blank entries are added too, so the length of the list depends on the fields of the form
        // and not on what was filled in.
        if (m_fields[field].kind != FilterKind::UpTo) reportDates += m_entries[field].from;
        if (m_fields[field].kind == FilterKind::Range || m_fields[field].kind == FilterKind::UpTo)
            reportDates += m_entries[field].to;
    }
    if (!reportDates.isEmpty()) {
        const bool ownPeriod = period >= 0 && !isReportDate(m_fields[period]);
        // With a period D1 to D2 and one report date T, FilterDate1 becomes T, FilterDate2 stays
        // D2, and FilterDateFrom to FilterDateTo run from D1 to T. With two dates T1 and T2, both
        // pairs become T1 and T2. One report date without another period leaves FilterDateFrom
        // empty.
        answer.FilterDate1 = reportDates.first();
        if (reportDates.size() > 1) answer.FilterDate2 = reportDates.last();
        if (reportDates.size() > 1 || !ownPeriod) dates.from = reportDates.size() > 1 ? reportDates.first() : QString();
        dates.to = reportDates.last();
    }
    answer.FilterDateFrom = dates.from;
    answer.FilterUpperDate = dates.to;
    answer.FilterDateTo = dates.to.isEmpty() ? QStringLiteral("1999/01/01") : dates.to;  // later than every solar date
}

void FilterModel::leaveValues(const FilterResult& result, FilterAnswer& answer) const {
    answer.FilterBeforeCondition = result.before;
    answer.FilterSumCondition = result.sum;
    answer.MasterFilterText = result.master;
    answer.SubjectCommand = result.subject;
    answer.FilterPageConditions = result.pageConditions;
    answer.MasterSqlFiled = result.pageColumn;
    answer.MasterSqlNFiled = result.pageNameColumn;
    answer.MasterSqlCode = result.pageCodes;
    answer.MasterSqlName = result.pageNames;
    answer.words = result.words;
    // Words with this caption are left out of the answer but stay in the result.
    answer.words.removeIf([](const FilterWords& each) { return each.caption == u"NoShow"; });
    leaveDates(answer);

    // The first ticked value, else the one typed into the field.
    const auto single = [](const FilterEntry& entered) { return entered.values.value(0, entered.from); };
    QStringList ticked;
    answer.FilterLastValue.clear();
    for (int field = 0; field < m_fields.size(); ++field) {
        for (const QString& value : m_entries[field].values) ticked += sql("%s", value);
        const FilterField& rule = m_fields[field];
        // Aside fields don't reach the conditions, so their value is handed over here. If several
        // qualify, the last one stands.
        if (rule.kind == FilterKind::Aside && !isReportDate(rule) && !sameName(rule.column, u"StepChart"))
            answer.FilterLastValue = single(m_entries[field]);
    }
    answer.FilterCheckedCodes = ticked.join(u';');
    answer.FilterStoreCode = single(entry(u"AnbarColCodeF"));
    answer.FilterExchangeName = single(entry(u"ExchangeName"));
    answer.SubjectLimit = entry(u"SubjectCode").from;
    // Without such a field ChartStep keeps its earlier value, unlike the texts above, which become
    // empty.
    if (indexOf(u"StepChart") >= 0) answer.ChartStep = CleanTextToReal(entry(u"StepChart").from);
}
