/*
 * Works out what a report's tokens stand for and writes the values for paper. fixedValues() starts
 * from the request's own values, then asks outerValue() or the first record for further names that
 * the layout uses. fillCaption() gets its values through a callback, so it needn't know where they
 * come from. A ReportValue carries the stored text and two flags; blank checks read that text, and
 * printedWords() formats it last.
 */
#include "reports/layout/ReportValues.h"

#include "catalog/BookLanguage.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/Tokens.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase proForma{u"پیش %1", u"Pro forma: %1", u"%1 مبدئية"};
constexpr Phrase account{u"حساب", u"Account", u"الحساب"};

// A name without a column goes back to the form as "Master." and the name. Its value carries no
// flags, so a "0" from there counts as text and isn't blank.
ReportValue headerValue(TFormInfo& form, const QString& field) {
    const TZyColumn* column = form.MasterColumn.ColumnByField(field);
    if (!column) return {form.GetValue(QStringLiteral("Master.") + field)};
    const bool isMoney = column->ColumnType == EtCurency;
    return {column->Value(), isMoney, isMoney};
}

// Header totals with their titles. ChapKhas lists "field-field…,sum,sum"; specialSum() works out the two sums.
ReportValue specialTotals(TFormInfo& form) {
    QStringList lines;
    // Section 0 holds the titled fields: "A-B,x,y" gives A and B. A name without a column is
    // passed over.
    for (const QString& field : SplitText(form.ChapKhas.section(u',', 0, 0), u"-")) {
        const TZyColumn* column = form.MasterColumn.ColumnByField(field);
        // Wrapped as an amount for this check alone, so that a total of 0 gets no line.
        if (column && !ReportValue{column->Value(), true}.isBlank())
            lines << column->Title + QStringLiteral(": ") + isolated(amountText(column->Value(), 2));
    }
    return {lines.join(u'\n')};
}

// `number` picks the comma section, 1 or 2. For "[A]-[B]" with A = 100 and B = 30, nothing stands
// before [A], so 100 is added; the text before [B] ends with "-", so 30 is taken off, which leaves
// 70.
ReportValue specialSum(TFormInfo& form, int number) {
    Amount sum;
    const QString terms = form.ChapKhas.section(u',', number, number);
    // expand() serves as a walk through the tokens, and its result is dropped.
    expand(terms, u"[", [&](const Token& token) {
        // One place before the name is its bracket. This needs token.name to point into `terms`,
        // which therefore has to stay alive and unchanged during the walk.
        const QStringView before = QStringView(terms.data(), token.name.data() - 1).trimmed();
        const Amount part = amountOrZero(headerValue(form, token.name.toString()).text);
        sum += before.endsWith(u'-') ? -part : part;
        return QString();
    });
    return {sum.text(), true, true};
}

// The order of the tests matters: the special names come first, then "Master." with its seven
// letters cut off, then other names with a dot. Without a form every name goes to
// placeholderNamed(), which needs request.answer to be set.
ReportValue outerValue(const QString& name, const ReportRequest& request) {
    TFormInfo* form = request.FormInfoH;
    if (form && name == u"ChapKhas") return specialTotals(*form);
    if (form && (name == u"ChapKhas1" || name == u"ChapKhas2")) return specialSum(*form, name.right(1).toInt());
    if (form && name.startsWith(u"Master.")) return headerValue(*form, name.mid(7));
    const QString value = form && name.contains(u'.') ? form->GetValue(name) : placeholderNamed(name, *request.answer);
    // A name that comes back as itself has found no value, so it turns into an empty text instead
    // of being printed.
    return {value == name ? QString() : value};
}

// The keys must be lower case, since fixedValues() looks them up that way. A request with a grid
// is a list: it shows date, time and user only if the options ask for them, while other reports
// always do.
FixedValues ownValues(const ReportRequest& request) {
    const bool isList = request.MaGrid != nullptr;
    const bool stamped = !isList || printState().ShowDateOnReports || optionIs(u"PrintDateTime", u"yes");
    const bool isProForma = request.FormInfoH && request.FormInfoH->ChapKhasPF == u"Pish";
    const QString title = request.ReportTitle.trimmed();
    // Read once, so that date and time belong to the same moment.
    const QDateTime now = QDateTime::currentDateTime();
    return {{QStringLiteral("title"), {isProForma ? proForma.text().arg(title) : title}},
            {QStringLiteral("filter"), {request.filter}},
            {QStringLiteral("date"), {stamped ? DateToCalendarText(now) : QString()}},
            {QStringLiteral("time"), {stamped ? now.toString(u"hh:mm") : QString()}},
            {QStringLiteral("username"),
             {!isList || optionIs(u"PrintOpt", u"yes") ? session().CurrentUserFullName : QString()}}};
}

}  // namespace

// The flag decides about zeros: "0" is blank as an amount but not as a text. An amount that can't
// be parsed isn't equal to 0 and so isn't blank.
bool ReportValue::isBlank() const {
    const QString value = text.trimmed();
    return value.isEmpty() || value == u"---" || (isAmount && Amount::parseGrouped(text) == Amount());
}

FixedValues fixedValues(const ReportLayout& layout, const ReportRequest& request, const ReportData& data) {
    FixedValues values = ownValues(request);
    const auto learn = [&](const QString& name) {
        // The first value of a name stays, so a column called "title" can't replace the report's
        // title.
        if (name.isEmpty() || values.contains(name.toLower())) return;
        // A column of the data counts as fixed only for a grid that has records. Otherwise its
        // name is left out of the result, and no outer value is looked up for it.
        const int column = data.column(name);
        if (column < 0)
            values[name.toLower()] = outerValue(name, request);
        else if (request.MaGrid && !data.rows.empty())
            values[name.toLower()] = {data.rows.front().cells[column], data.isAmount[size_t(column)]};
    };
    for (const Band* band : layout.bands()) {
        for (const ReportElement& element : band->elements) {
            learn(element.field);
            expand(element.caption, u"[", [&](const Token& token) {
                learn(token.name.toString());
                return QString();
            });
        }
    }
    return values;
}

// With Phone = 123 and Fax blank, "Tel: [Phone]{, Fax: [Fax]}" becomes "Tel: 123": the part in
// braces runs through this method itself, answers nothing and vanishes. If Phone is blank too, the
// whole caption is nothing. A caption without tokens comes back as it is.
std::optional<QString> fillCaption(const QString& caption, const std::function<ReportValue(const QString&)>& valueOf) {
    bool hasTokens = false, hasValue = false;
    const QString text = expand(caption, u"[{", [&](const Token& token) {
        const bool isUnit = token.name == u"MoneyName";  // says nothing where the amount is missing
        hasTokens |= !isUnit;
        if (token.open == u'{') {
            const auto part = fillCaption(token.name.toString(), valueOf);
            hasValue |= part.has_value();
            return part.value_or(QString());
        }
        const ReportValue value = valueOf(token.name.toString());
        // A blank amount goes on: its 0 is printed if another value keeps the caption, but doesn't
        // count as a value itself.
        if (value.isBlank() && !value.isAmount) return QString();
        hasValue |= !isUnit && !value.isBlank();
        const QString shown = printedWords(value);
        // The 2 are the brackets. A token that fills the whole caption has no sentence around it
        // and needs no isolating marks.
        return token.name.size() + 2 == caption.size() ? shown : isolated(shown);
    });
    return hasTokens && !hasValue ? std::nullopt : std::optional(text);
}

// Gives the account as a field of its own, unless one of the two panels already has a field whose
// whole value is that code. The name is queried only after these checks.
ReportFields accountFields(const ReportRequest& request) {
    const QString code = request.SubjectCode.trimmed();
    if (!request.ShowSubjectTiltes || code.isEmpty()) return {};
    const auto showsCode = [&](const ReportField& field) { return field.value.trimmed() == code; };
    if (std::ranges::any_of(request.PnlTitle + request.PnlTop, showsCode)) return {};
    TZyQuery query = companyRecords(sql("Select SubjectName From Subject Where SubjectCode=%s", code));
    return {{account, code + u' ' + query.text(u"SubjectName")}};
}

// "(1234.5)" loses its brackets, becomes "1,234.5" in a second call and gets them back:
// "(1,234.5)".
QString amountText(const QString& stored, int decimals, bool grouped, int leastDecimals) {
    if (stored.startsWith(u'(') && stored.endsWith(u')'))  // statements put deductions into brackets
        return u'(' + amountText(stored.sliced(1).chopped(1), decimals, grouped, leastDecimals) + u')';
    const std::optional<Amount> amount = grouped ? Amount::parseGrouped(stored) : Amount::parse(stored);
    if (!amount) return stored;
    QString text = withDecimals(amount->rounded(decimals).text(), leastDecimals);
    // `end` is the place of the decimal point, or the end of the text for a whole number. Grouping
    // counts from there to the left, so decimals get no commas.
    qsizetype end = text.indexOf(u'.');
    if (end < 0) end = text.size();
    if (end < text.size() && !printsLatinDigits()) text[end] = u'٫';
    const qsizetype firstDigit = text.startsWith(u'-') ? 1 : 0;
    // "-1234567" gets commas at 5 and then at 2: "-1,234,567". The sign is not counted as a digit,
    // so "-123" stays without a comma.
    for (end -= 3; grouped && end > firstDigit; end -= 3) text.insert(end, u',');
    return text;
}

// Keeps up to four decimals; roundFactor goes in as the least number of them.
QString moneyText(const QString& stored) {
    return amountText(stored, 4, true, numberFormat().roundFactor);
}

QString printedWords(const ReportValue& value) {
    // Money is asked first, because money values carry the flag isAmount as well.
    if (value.isMoney) return moneyText(value.text);
    if (value.isAmount) return amountText(value.text, 4);
    return dayOnPaper(value.text.trimmed());
}

QString isolated(const QString& value) {
    // Several lines get no marks around them; specialTotals() has isolated each amount in its
    // lines already.
    if (value.contains(u'\n')) return value;
    return QChar(readingDirection(value) == Qt::RightToLeft ? 0x2067 : 0x2066) + value + QChar(0x2069);
}
