// The rows of ObjectDoc as sentences, and what they give for the document on show.
#include "catalog/FormInfo.h"
#include "catalog/codes/OptionValues.h"
#include "designer/forms/DesignerFrame.h"
#include "designer/forms/pages/Pages.h"
#include "forms/FormKinds.h"
#include "forms/frame/FormFrame.h"
#include "posting/PostingRules.h"
#include "posting/RuleFaults.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

constexpr Phrase eachRow{u"برای هر سطر: %1", u"for each row: %1", u"لكل سطر: %1"},
    totals{u"جمع بدهکار %1، جمع بستانکار %2", u"Debits %1, credits %2", u"مجموع المدين %1، مجموع الدائن %2"},
    notBalanced{u"سند تراز نیست: اختلاف %1", u"The voucher doesn't balance: it lacks %1",
                u"القيد غير متوازن: الفرق %1"},
    description{u"شرح", u"Description", u"البيان"};

// Gives the two cells of the page's columns, the sentence and the description. The side decides
// which amount is read: Bedehkar for a debit rule, Bestankar for a credit one. A rule that runs
// per row has its sentence wrapped in eachRow.
QStringList cellsOfRule(const TDualList& rule) {
    const bool isDebit = isDebitRule(rule);
    const QString said =
        ruleInWords(isDebit, rule.ByName(u"SubjectCode"), rule.ByName(isDebit ? u"Bedehkar" : u"Bestankar"));
    return {isRowRule(rule) ? eachRow.text().arg(said) : said, rule.ByName(u"DocNote")};
}

// Derives ObjectDocDetail from the side and the scope, so that it follows them after an edit: a
// debit rule for each row becomes BedRow, a credit rule for the whole document Bes.
void label(TDualList& rule) {
    setValue(rule, "ObjectDocDetail", QString(isDebitRule(rule) ? "Bed" : "Bes") + (isRowRule(rule) ? "Row" : ""));
}

Choices scopes(const Design&, const TDualList&) {
    return {{"SumToSanad", Phrase{u"یک بار برای برگه", u"Once for the document", u"مرة للمستند"}},
            {"RowToSanad", Phrase{u"برای هر سطر", u"For each row", u"لكل سطر"}},
            {"RowToSanadS", Phrase{u"برای هر سطر (S)", u"For each row (S)", u"لكل سطر (S)"}}};
}

// Offers names in the spelling that a rule uses. A MainRow field Date becomes Master.Date and a
// Row field Price stays Price; fields of other classes are left out.
Choices valueNames(const Design& design, const TDualList& rule) {
    QStringList names;
    for (const TDualList& field : design.rows) {
        const QString name = field.ByName(u"FieldName"), className = field.ByName(u"ClassName");
        if (className == u"MainRow") names += "Master." + name;
        if (className != u"Row") continue;
        names += name;
        // A rule that runs once has no row of its own to read, so it is offered the sum as well:
        // Price of type EtCurency gives both Price and Sum(Price). A rule for each row gets the
        // plain name only.
        if (!isRowRule(rule) && field.ByName(u"RowType") == u"EtCurency") names += "Sum(" + name + ')';
    }
    names.sort(Qt::CaseInsensitive);
    return plainChoices(names);
}

Properties ruleProperties() {
    using enum Editor;
    Properties properties{
        heading({u"سطر سند", u"Voucher line", u"سطر القيد"}),
        {"SubjectCode", {u"حساب", u"Account", u"الحساب"}, Offer, valueNames},
        {"Bedehkar", {u"بدهکار", u"Debit", u"مدين"}, Offer, valueNames},
        {"Bestankar", {u"بستانکار", u"Credit", u"دائن"}, Offer, valueNames},
        {"DocNote", description, Words},
        {"ObjectDocPro", {u"صدور", u"Written", u"يكتب"}, Choice, scopes},
        {"SubjectFreeCode", {u"تفصیلی", u"Detail account", u"الحساب التفصيلي"}, Offer, valueNames},
        {"SubjectFree2Code", {u"تفصیلی دوم", u"Second detail", u"التفصيلي الثاني"}, Offer, valueNames},
        {"AnbarColCode", {u"انبار", u"Store", u"المخزن"}, Offer, valueNames},
        {"ProjectCode", {u"پروژه", u"Project", u"المشروع"}, Offer, valueNames},
        {"MadrakNo", {u"شماره مدرک", u"Document number", u"رقم المستند"}, Offer, valueNames},
        {"DocNoteR", {u"شرح دوم", u"Second description", u"البيان الثاني"}, Words},
        heading({u"کدام سطرها", u"Which rows", u"أي السطور"}),
        {"ObjectDocSum", {u"ستون انتخاب", u"Column that selects", u"عمود الاختيار"}, Offer, valueNames},
        {"NoSanadForLine", {u"ستون «بدون سند»", u"Column for 'no line'", u"عمود «بلا قيد»"}, Offer, valueNames},
        {"TabName", {u"زبانه", u"Tab", u"التبويب"}, Words},
        {"Relation", {u"نشان سطر (Relation)", u"Mark of the line (Relation)", u"علامة السطر (Relation)"}, Code},
        heading({u"ارز", u"Currency", u"العملة"}),
        {"ExchangeName", {u"نام ارز", u"Its name", u"العملة"}, Offer, valueNames},
        {"ExchangeCode", {u"کد ارز", u"Its code", u"رمزها"}, Offer, valueNames},
        {"BedehkarEx", {u"بدهکار ارزی", u"Debit in it", u"مدين بالعملة"}, Offer, valueNames},
        {"BestankarEx", {u"بستانکار ارزی", u"Credit in it", u"دائن بالعملة"}, Offer, valueNames},
        heading({u"ستون‌های آزاد", u"Free columns", u"أعمدة حرة"})};
    // The free columns F1 to F50 differ only in their number, so they are generated; they have an
    // empty caption.
    for (int free = 1; free <= 50; ++free) properties.push_back({QStringLiteral("F%1").arg(free), {u""}, Code});
    return properties;
}

// Runs one rule on the document. A rule for the whole document gives exactly one line; a rule for
// each row gives one per data row that givesNoLine lets through, in grid order, and so possibly
// none.
std::vector<TDualList> linesOf(TFormInfo& form, const TDualList& rule) {
    GridTable& grid = *form.Grid;
    CodeNames names;
    if (!isRowRule(rule)) return {SumToSanad(form, rule, names).record};
    std::vector<TDualList> lines;
    for (const int row : grid.dataRows()) {
        if (!givesNoLine(rule, grid, row)) lines.push_back(RowToSanad(form, row, rule, {}, names));
    }
    return lines;
}

constexpr Phrase triedOn{u"بر پایه آخرین برگه ثبت‌شده: %1 %2",
                         u"On the newest document that is stored: %1 %2", u"على آخر مستند محفوظ: %1 %2"};

// A document gets the accounts that it keeps only when it is saved: until then they are today's.
class TodaysAccounts {
public:
    // Fills the empty columns of the document's head whose default is an option in brackets, for
    // as long as this object lives. A column that already has a value keeps it; one with nothing
    // but spaces counts as empty.
    TodaysAccounts(const Design& design, TFormInfo& form) {
        for (const TDualList& field : design.rows) {
            const QString option = field.ByName(u"DefaultRow").trimmed();
            TZyColumn* column = form.MasterColumn.ColumnByField(field.ByName(u"FieldName").trimmed());
            if (!column || field.ByName(u"ClassName") != u"MainRow" || field.ByName(u"RowTops").toInt() != 0 ||
                !option.startsWith(u'[') || !column->Value().trimmed().isEmpty())
                continue;
            // The old text is kept untrimmed and before the column is overwritten, so that the
            // destructor puts back exactly what stood there.
            m_before += {column, column->Value()};
            column->setValue(form.GetValue(option));
        }
    }
    // The form may be the window that the user has open, so the borrowed values must leave it
    // again, also when a rule throws halfway through tryTemplates.
    ~TodaysAccounts() {
        for (const auto& [column, value] : std::as_const(m_before)) column->setValue(value);
    }
    // A copy would write the old values back a second time, and at the wrong moment.
    Q_DISABLE_COPY(TodaysAccounts)

private:
    QList<std::pair<TZyColumn*, QString>> m_before;
};

}  // namespace

const PageRule& templatesPage() {
    // Built on the first call and kept, so the reference that is returned stays valid. A new rule
    // starts as SumToSanad, once for the document.
    static const PageRule rule{
        .table = "ObjectDoc",
        .records = &Design::rules,
        .sections = {{{u"سطرهای سند، به ترتیب صدور", u"Lines of the voucher, in their order", u"سطور القيد بترتيبها"}}},
        .columns = {{{u"قاعده", u"Rule", u"القاعدة"}, 370}, {description, 100}},
        .cells = cellsOfRule,
        .properties = ruleProperties(),
        .prepare = [](TDualList& added, const Design&) { setValue(added, "ObjectDocPro", "SumToSanad"); },
        .edited = label};
    return rule;
}

std::optional<QStringList> tryTemplates(const Design& design) {
    TFormInfo* form = formOnShow(design.objectId());
    // Opened only where no window shows the form. The pointer owns the frame until the function
    // returns, because form then points into it.
    const std::unique_ptr<FormFrame> stored = form ? nullptr : newestDocument(design.objectId());
    if (stored) form = &stored->FormInfo;
    if (!form) return std::nullopt;
    // Must come after stored: locals are destroyed in reverse order, so the columns get their
    // values back while their frame still exists.
    const TodaysAccounts accounts(design, *form);
    // The one way in which amounts are written here. Commas are taken out of the rounded text
    // before the thousands are grouped.
    const auto shown = [](double amount) {
        return FormatThousands(FormatRoundSanad(WithDecimals, amount).remove(u','));
    };
    QStringList said;
    if (stored) said += triedOn.text().arg(form->Caption, form->GetValue(u"Master.FactorNum"));
    double debits = 0, credits = 0;
    QStringList objections;
    for (const TDualList& rule : design.rules) {
        for (const TDualList& line : linesOf(*form, rule)) {
            const double left = CleanTextToReal(line.ByName(u"Bedehkar")),
                         right = CleanTextToReal(line.ByName(u"Bestankar"));
            // A line without any amount is left out of the text, and its account isn't examined
            // either.
            if (left == 0 && right == 0) continue;
            const QString account = (line.ByName(u"SubjectCode") + u' ' + line.ByName(u"SubjectName")).trimmed();
            // The side follows from the amounts that came out and not from the rule: 500 and 0
            // reads as a debit of 500, 0 and 500 as a credit of 500.
            said += ruleInWords(left != 0, account, shown(left != 0 ? left : right)) + " - " + line.ByName(u"DocNote");
            debits += left, credits += right;
            // Several lines may use the same account, so an objection that is already in the list
            // isn't repeated.
            if (const QString objection = objectionToAccount({}, line.ByName(u"SubjectCode").trimmed());
                !objection.isEmpty() && !objections.contains(objection))
                objections << objection;
        }
    }
    said << totals.text().arg(shown(debits), shown(credits));
    // The difference is compared as it would be shown, not as a number: adding doubles can leave a
    // tiny remnant, and one that is written like zero must not be reported as an imbalance.
    if (const QString missing = shown(std::abs(debits - credits)); missing != shown(0))
        objections << notBalanced.text().arg(missing);
    // Objections come last, below the totals. With a document at hand the result has at least the
    // line of totals, even if no rule gave an amount.
    return said << objections;
}
