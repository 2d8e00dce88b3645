#include "posting/costing/StockCost.h"

#include "catalog/DmHesab.h"
#include "catalog/FormInfo.h"
#include "posting/costing/MovementReader.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <cmath>

namespace {

enum class Method { Fifo, LatestArrival, Average, AverageShown, NewestArrivals, StoredPrice };

// How the modes differ. The two stocks are two tables of the same kind.
struct CostMode {
    char digit;
    Method method;
    const char* table;
    bool fixedBatches = false;    // built-in kinds carry the cost, else all input kinds
    bool corrections = true;      // rows of sub-kind 37 count
    bool listsEveryYear = false;  // with quoted fields and no account or store: all years
    bool laterOpenings = true;    // opening stock of later years covers a shortage, too
    bool fallsBack = true;        // a cost of 0 becomes the stored price of the item
};

constexpr CostMode stockModes[] = {
    {'1', Method::Fifo, "FactorRow", true, false, true, false},
    {'5', Method::Fifo, "FactorRow", false, false, true, false},
    {'2', Method::LatestArrival, "FactorRow"},
    {.digit = '3', .method = Method::Average, .table = "FactorRow", .fallsBack = false},
    {.digit = '4', .method = Method::NewestArrivals, .table = "FactorRow", .fallsBack = false},
    {'6', Method::StoredPrice, "Material"},
};
constexpr CostMode consolidatedModes[] = {
    {'1', Method::Fifo, "FactorFullGha"},
    {'2', Method::LatestArrival, "FactorFullGha"},
    {'3', Method::AverageShown, "FactorInfoGha"},
};

struct Selection {
    QString mode, account, store;
    int excludedRow = 0;
    bool withOpenRow = false;
};

Selection readSelection(QString text, bool filters) {
    Selection selection;
    if (filters && text.contains(u'#')) {
        const QStringList parts = SplitText(text, u"#");
        text = parts[0];
        const QString filter = parts[1];
        if (filter.contains(u'=')) {
            selection.store = filter.section(u'=', 1).trimmed();
        } else if (filter == u"&") {
            selection.withOpenRow = true;
        } else {
            selection.account = filter;
        }
    }
    if (text.contains(u'@')) {
        if (selection.store.isEmpty()) selection.store = text.section(u'@', 1).trimmed();
        text = text.section(u'@', 0, 0);
    }
    selection.mode = text.section(u'-', 0, 0).trimmed();
    selection.excludedRow = int(CleanTextToInt64(text.section(u'-', 1, 1)));
    return selection;
}

struct Output {
    bool trail = false;
    QString priceColumn = QStringLiteral("Fi"), purchaseKind;
    QStringList fields;  // of the item list; the first stands for the cost itself

    QStringList quotedFields() const { return fields.mid(1); }
};

const QString oldestExpiry = QStringLiteral("avalinenghezaa");
const QString expiryColumn = QStringLiteral("Fc17");

Output readOutput(QString text, bool trails) {
    Output result;
    if (trails && text.contains(u'>')) {
        text.remove(0, 1);
        result.trail = true;
    }
    if (text.contains(u'*')) {
        const QStringList parts = SplitText(text, u"*");
        text = parts[0];
        result.priceColumn = parts[1];
        if (parts.size() == 3) result.purchaseKind = parts[2];
    }
    if (!text.contains(u'-')) return result;
    for (const QString& item : SplitText(text, u"-")) {
        const QString field = item.section(u':', 1).trimmed();
        result.fields << (field.contains(u'.') ? field.section(u'.', 1) : field);
    }
    return result;
}

struct Question {
    const CostMode& mode;
    Selection selection;
    Output out;
    QString date, item;
    KindList inputs, outputs;
    Amount count;
    bool consolidated;

    bool isExpiry(const QString& field) const { return !consolidated && field == oldestExpiry; }
};

// What a cost calculation answers before it is written as a text.
struct Answer {
    QString cost = QStringLiteral("0");
    QStringList quoted;  // values of the fields, empty when no row speaks for the answer
    QString trail;
};

void setStorageDays(const QString& text) {
    TDualList& variables = GlobalVariables();
    if (variables.ItemByName(u"KhabKalaVar"))
        variables.SetByName(u"KhabKalaVar", text);
    else
        variables.AddItem(QStringLiteral("KhabKalaVar"), text);
}

MovementSource sourceOf(const Question& question, bool afterDate) {
    const bool everyYear = afterDate || (question.mode.listsEveryYear && !question.out.fields.isEmpty() &&
                                         question.selection.account.isEmpty() && question.selection.store.isEmpty());
    MovementSource source;
    source.table = QLatin1String(question.mode.table);
    source.condition = sql(u"MaterialCode=%s And FactorDate%c%s", question.item, afterDate ? ">" : "<=", question.date);
    if (!everyYear) source.condition += sql(u" And SanadYear=%n", session().ActiveYear);
    if (!everyYear && !question.mode.corrections) source.condition += QStringLiteral(" And Stype<>37");
    if (!question.selection.account.isEmpty())
        source.condition += sql(u" And SubjectCode=%s", question.selection.account);
    if (!question.selection.store.isEmpty()) source.condition += sql(u" And AnbarColCode=%s", question.selection.store);

    const bool plain =
        question.out.fields.isEmpty() && question.selection.account.isEmpty() && question.selection.store.isEmpty();
    source.order = QStringLiteral("FactorDate,-AType,FactorNum,FacCode");
    if (question.mode.method == Method::Average && plain)
        source.order = QStringLiteral("SanadYear,FactorDate,ATypeText,FactorId,FacCode");
    if (question.mode.method == Method::AverageShown)
        source.order = QStringLiteral("SanadYear,FactorDate,FactorId,FacCode");

    source.priceColumn = question.out.priceColumn;
    source.purchaseKind = question.out.purchaseKind;
    source.lineTotals = question.mode.method != Method::Fifo && question.mode.method != Method::LatestArrival;
    source.signedCounts = question.mode.method == Method::NewestArrivals;
    for (const QString& field : question.out.quotedFields())
        if (!field.isEmpty()) source.further << (question.isExpiry(field) ? expiryColumn : field);
    if (question.out.trail) source.further << QStringLiteral("ATypeText") << QStringLiteral("FactorNum");
    return source;
}

// Invalid for a row without a date, however that is written: "", "0000/00/00", an empty mask.
QDate dateOf(const LoadedMovements& loaded, const Movement& movement) {
    const QString text = loaded.text(movement, QStringLiteral("FactorDate")).trimmed();
    return readDateText(text) ? ShamsiTextToDate(text) : QDate();
}

// The average age of the units, each batch with its own weight.
void rememberAge(const Question& question, const LoadedMovements& loaded, const std::vector<PricedPart>& parts) {
    QDate today;
    TryShamsiTextToDate(question.date.trimmed(), today);
    Amount days, weight;
    for (const PricedPart& part : parts) {
        const QDate date = dateOf(loaded, loaded.movements[size_t(part.movement)]);
        if (!date.isValid()) continue;
        days += Amount(double(date.daysTo(today))) * part.ageWeight;
        weight += part.ageWeight;
    }
    if (!weight.isZero()) postingState().FifoStorageDays = days.toDouble() / weight.toDouble();
}

QStringList quote(const Question& question, const LoadedMovements& loaded, const Movement& movement,
                  const QString& expiry) {
    QStringList values;
    for (const QString& field : question.out.quotedFields())
        values << (question.isExpiry(field) ? expiry : field.isEmpty() ? QString() : loaded.text(movement, field));
    return values;
}

QString trailOf(const LoadedMovements& loaded, const std::vector<PricedPart>& parts) {
    QString trail;
    for (const PricedPart& part : parts) {
        const Movement& movement = loaded.movements[size_t(part.movement)];
        for (const QString& value :
             {loaded.text(movement, QStringLiteral("ATypeText")), loaded.text(movement, QStringLiteral("FactorNum")),
              loaded.text(movement, QStringLiteral("FactorDate")), part.count.text(), part.price.text()})
            trail += value + u'-';
    }
    return trail;
}

// Opening stock is entered once; what later years carry forward is the same goods again.
Movements withoutLaterOpenings(const Movements& movements) {
    const int firstYear = int(CleanTextToInt64(session().FirstInvoiceYear));
    Movements result = movements;
    std::erase_if(result, [firstYear](const Movement& m) { return m.kind == 14 && m.year != firstYear; });
    return result;
}

Answer fifo(const Question& question) {
    const CostRules rules{question.mode.fixedBatches ? KindList(u"14-11-111-113-159") : question.inputs,
                          question.inputs, question.outputs, question.selection.excludedRow};
    const auto stock = loadMovements(sourceOf(question, false));
    FifoCost result = fifoCost(stock->movements, rules, question.count);
    rememberAge(question, *stock, result.parts);

    std::shared_ptr<const LoadedMovements> later;
    Movements laterMovements;
    if (result.shortage > Amount()) {
        later = loadMovements(sourceOf(question, true));
        laterMovements = question.mode.laterOpenings ? later->movements : withoutLaterOpenings(later->movements);
        priceShortage(result, laterMovements, rules);
        postingState().FifoStorageDays = 0;
        LoadedMovements counted{laterMovements, later->rows};
        rememberAge(question, counted, result.later);
    }

    Answer answer;
    answer.cost = numberText(result.unitCost());
    if (question.out.fields.isEmpty()) return answer;
    QString expiry;
    if (std::any_of(question.out.fields.begin(), question.out.fields.end(),
                    [&question](const QString& field) { return question.isExpiry(field); }) &&
        result.oldestInStock >= 0)
        expiry = stock->text(stock->movements[size_t(result.oldestInStock)], expiryColumn);
    if (result.describedLater)
        answer.quoted = quote(question, *later, laterMovements[size_t(result.described)], expiry);
    else if (result.described >= 0)
        answer.quoted = quote(question, *stock, stock->movements[size_t(result.described)], expiry);
    if (question.out.trail) answer.trail = trailOf(*stock, result.parts);
    return answer;
}

Answer latestArrival(const Question& question) {
    const auto stock = loadMovements(sourceOf(question, false));
    const int index = latestInput(stock->movements, question.inputs);
    if (index < 0) return {};
    const Movement& movement = stock->movements[size_t(index)];
    setStorageDays(FormatRoundNumber(WithDecimals, movement.price.toDouble()));
    return {movement.price.text(), quote(question, *stock, movement, {}), {}};
}

Answer average(const Question& question) {
    const bool withCosts = ResolvePlaceholder(QStringLiteral("[FiTamamInFiFo]")).trimmed() == u"yes";
    MovementSource source = sourceOf(question, false);
    if (withCosts) source.priceColumn = QStringLiteral("FiTamam");
    source.purchaseKind.clear();
    AverageRules rules;
    rules.inputs = question.inputs;
    rules.outputs = question.outputs;
    const auto stock = loadMovements(source);
    const Amount cost =
        withCosts ? movingAverageWithCosts(stock->movements, rules) : movingAverage(stock->movements, rules);
    return {FormatRoundNumber(WithDecimals, cost.toDouble()), {}, {}};
}

Answer averageShown(const Question& question) {
    AverageRules rules;
    rules.inputs = question.inputs;
    rules.outputs = question.outputs;
    const auto shown = [](Amount value) {
        return Amount(CleanTextToReal(FormatRoundNumber(WithDecimals, value.toDouble())));
    };
    const auto stock = loadMovements(sourceOf(question, false));
    return {movingAverageShown(stock->movements, rules, shown).text(), {}, {}};
}

Answer newestArrivals(const Question& question) {
    const auto stock = loadMovements(sourceOf(question, false));
    NewestInputs newest = newestInputs(stock->movements, question.inputs, question.selection.excludedRow);
    const GridTable* document = services().documents->onShow();
    if (question.selection.withOpenRow && document) {
        const int row = document->currentRow();
        if (document->GetByField(u"FacCode", row).isEmpty()) {
            newest.value += Amount(CleanTextToReal(document->GetByField(u"Price", row)));
            newest.count += Amount(CleanTextToReal(document->GetByField(u"FCount", row)));
        }
    }
    return {FormatRoundNumber(WithDecimals, newest.unitCost().toDouble()), {}, {}};
}

QString storedPrice(const QString& item) {
    return DmHesab().QryTmpSubject.ExecSQLScaler(sql(u"Select M2 From Material Where MaterialCode=%s", item),
                                                 QStringLiteral("M2"));
}

Answer calculate(const Question& question) {
    switch (question.mode.method) {
        case Method::Fifo:
            return fifo(question);
        case Method::LatestArrival:
            return latestArrival(question);
        case Method::Average:
            return average(question);
        case Method::AverageShown:
            return averageShown(question);
        case Method::NewestArrivals:
            return newestArrivals(question);
        case Method::StoredPrice:
            break;
    }
    return {storedPrice(question.item), {}, {}};
}

QString rounded(const QString& number) {
    return FormatRoundNumber(WithDecimals, CleanTextToReal(number));
}

QString written(const Question& question, const Answer& answer) {
    if (question.out.fields.isEmpty() || question.mode.method == Method::StoredPrice) return answer.cost;
    QString text = rounded(answer.cost);
    if (question.out.trail && question.mode.fixedBatches) return text + u'-' + answer.trail;
    for (qsizetype i = 0; i < question.out.quotedFields().size(); ++i)
        text += u'-' + (answer.quoted.isEmpty() ? QStringLiteral(" ") : answer.quoted[i]);
    return text;
}

template <size_t N>
QString unitCost(const CostMode (&modes)[N], bool consolidated, const QString& selection, const QString& date,
                 const QString& item, const QString& inTypes, const QString& outTypes, Amount count,
                 const QString& output) {
    postingState().FifoStorageDays = 0;
    setStorageDays(QStringLiteral("0"));
    const Selection read = readSelection(selection, !consolidated);
    const auto mode = std::find_if(std::begin(modes), std::end(modes),
                                   [&read](const CostMode& m) { return read.mode == QLatin1Char(m.digit); });
    if (mode == std::end(modes)) return {};

    const Question question{
        *mode, read,        readOutput(output, !consolidated), date, item, KindList(inTypes), KindList(outTypes),
        count, consolidated};
    Answer answer = calculate(question);
    if (mode->fallsBack && mode->method != Method::StoredPrice && CleanTextToReal(answer.cost) == 0) {
        answer.cost = storedPrice(item);
        if (answer.cost.isEmpty()) answer.cost = QStringLiteral("0");
    }
    if (mode->method == Method::Fifo) setStorageDays(FormatRoundNumber(WithDecimals, postingState().FifoStorageDays));
    return written(question, answer);
}

}  // namespace

QString CalcFifoCost(const QString& selection, const QString& date, const QString& materialCode, const QString& inTypes,
                     const QString& outTypes, double count, const QString& output) {
    return unitCost(stockModes, false, selection, date, materialCode, inTypes, outTypes, Amount(std::abs(count)),
                    output);
}

QString CalcFifoCostGha(const QString& selection, const QString& date, const QString& materialCode,
                        const QString& inTypes, const QString& outTypes, double count, const QString& output) {
    return unitCost(consolidatedModes, true, selection, date, materialCode, inTypes, outTypes, Amount(count), output);
}
