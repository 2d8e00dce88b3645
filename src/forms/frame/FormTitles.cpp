/*
 * Builds the words over a grid and on its print from stored captions, filter values and the
 * session's period and year. A caption with a plus sign is split, and the part behind it picks
 * what is appended to the title; where nothing fits, the part before it stands alone. The account
 * fields and the year come back as FilterWords, the same shape in which composedTitle takes its
 * filter values.
 */
#include "forms/frame/FormTitles.h"

#include "catalog/BookLanguage.h"
#include "catalog/FiscalYear.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

// When the query answers 0, the word for unknown replaces the whole title. The three-argument arg
// fills all places in one pass, so a "%2" inside the title stays as it is.
QString withPeriod(const QString& title) {
    TZyQuery query = companyQuery();
    if (query.ExecSQL(sql("Select * From Doreh Where TolidDoreh=%s And SanadYear=%n", session().ActiveDorehCode,
                          session().ActiveYear)) == 0)
        return Phrase{u"نامشخص", u"Unknown", u"غير محدد"};
    return Phrase{u"%1 %2 لغایت %3", u"%1 %2 to %3", u"%1 %2 إلى %3"}.text().arg(title, query.text(u"TolidStart"),
                                                                                 query.text(u"TolidEnd"));
}

// With language 2 it reads FTitle2; a set marker, a lacking column or a blank translation leads
// back to FTitle.
QString captionOfField(const TZyQuery& field) {
    const QString translated = QStringLiteral("FTitle%1").arg(session().CurrentLanguageId);
    const bool has = !isSet(Marker::FirstLanguageCaptions) && field.hasField(translated);
    const QString caption = has ? field.text(translated).trimmed() : QString();
    return caption.isEmpty() ? field.text(u"FTitle").trimmed() : caption;
}

}  // namespace

QString columnsTitle(const GridTable& grid, const QString& otherwise) {
    for (int index = 0; index < grid.columnCount(); ++index)
        if (const QString title = grid.column(index).TitleName.trimmed(); !title.isEmpty()) return title;
    return otherwise;
}

// For "Ledger+SubjectCode", a column titled Account and a filter text Cash give "Account Cash";
// without a matching filter the result is "Ledger", not the column's title. A bare "Ledger+" gives
// the column's title.
QString composedTitle(const QString& caption, const TFormInfo& form, const QList<FilterWords>& values) {
    const QString head = caption.section(u'+', 0, 0).trimmed();
    if (!caption.contains(u'+')) return head;
    const QString suffix = caption.section(u'+', 1).trimmed().toLower();
    const QString title = columnsTitle(*form.Grid, head);
    if (suffix.isEmpty()) return title;
    if (suffix == u"activedoreh") return session().ActiveDorehCode.trimmed().isEmpty() ? head : withPeriod(title);
    if (const QString date = form.filter.FilterUpperDate.trimmed(); suffix == u"dateto")
        return date.isEmpty() ? head : title + u' ' + date;
    // The suffix is in lower case by now and may be just a part of the field name; the first match
    // wins.
    for (const FilterWords& value : values)
        if (value.fieldName.toLower().contains(suffix)) return (title + u' ' + value.text).trimmed();
    return head;
}

QList<FilterWords> accountTitles(const TFormInfo& form, const QString& code) {
    const QString table = form.OnDetail.Param2.trimmed();
    if (table.isEmpty() || sameName(table, u"SubjectFree")) return {};
    TZyQuery account = companyQuery(), field = companyQuery();
    if (account.ExecSQL(sql("Select * From %c Where %i=%s", table, table + QStringLiteral("Code"), code)) == 0)
        return {};
    // Title fields hang on the first two levels joined: Level0 "1" and Level1 "02" look for
    // ParentCode "102".
    field.ExecSQL(sql("Select * From %cDetail Where ParentCode=%s And FormatType=0 And ShowInTitle=1 Order By OrderBy",
                      table, account.text(u"Level0").trimmed() + account.text(u"Level1").trimmed()));
    QList<FilterWords> titles;
    for (; !field.atEnd(); field.next()) {
        // FieldName holds the name of a column in the account's own row.
        const QString name = field.text(u"FieldName").trimmed(), value = account.text(name).trimmed();
        if (!value.isEmpty()) titles.append({captionOfField(field), name, value});
    }
    return titles;
}

ReportRequest titledRequest(const Call& call, const RowsState& state, PrintSource source) {
    ReportRequest request = windowRequest(call, source);
    const QString chosen = state.TitleReport.trimmed();
    request.ReportTitle = chosen.isEmpty() ? state.LblLogo.trimmed() : chosen;
    request.SubjectCode = state.SubjectCode;
    return request;
}

QList<FilterWords> withYear(const RowsState& state, QList<FilterWords> words) {
    const QString rows = state.SqlCommandFilter + state.SqlCommandRam;
    if (!rows.contains(u"SanadYear", Qt::CaseInsensitive)) return words;
    const QString year = session().ActiveYear;
    const DayRange days = storedYear();
    // A filter field ending in Date, such as SanadDate, leaves the bare year, because the rows may
    // then cover less than the whole of it; an empty start does the same.
    const bool isWhole = std::ranges::none_of(
        words, [](const FilterWords& each) { return each.fieldName.endsWith(u"Date", Qt::CaseInsensitive); });
    static constexpr Phrase wholeYear{u"%1، از %2 تا %3", u"%1, %2 to %3", u"%1، من %2 إلى %3"};
    const bool known = isWhole && !days.from.isEmpty();
    words.prepend({Phrase{u"سال مالی", u"Fiscal year", u"السنة المالية"},
                   {},
                   known ? wholeYear.text().arg(year, dayOnPaper(days.from), dayOnPaper(days.to)) : year});
    return words;
}
