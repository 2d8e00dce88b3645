// Commands that decide whether a script goes on. Some compare values, and then stop the script or pass over its next
// steps. Others refuse a document that isn't fit to be saved.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/saving/CodeChecks.h"
#include "forms/document/saving/StoredChange.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// %1 takes the limit as the limit cell shows it, which is also the text that limitCell writes
// back.
constexpr Phrase tooLarge{u"مقدار وارد شده از حد مجاز بیشتر است و به %1 برگشت",
                          u"The value is above its limit and was set back to %1", u"القيمة أكبر من الحد وأعيدت إلى %1"};
// Only tells the user. The script goes on behind the steps that skipUnlessEqual passes over.
constexpr Phrase sumsDiffer{u"جمع دو ستون برابر نمیباشد", u"The two totals are not equal", u"مجموع العمودين غير متساو"};
// QString::arg fills the places by their number, not by their position: othersInvoice begins with
// %2, the customer, yet its caller passes the invoice number first. Keep each number's meaning the
// same in all three languages. Where a text has two or three places, the callers pass all values
// in one arg() call, so that a value that itself contains "%2" isn't filled by the next one.
constexpr Phrase aboveLimit{u"«%1» نباید بیشتر از %2 باشد", u"\"%1\" can't be more than %2",
                            u"يجب ألا يزيد «%1» على %2"},
    aboveTotal{
        u"کارت‌خوان برای این برگه %1 گرفته است و جمع آن اکنون %2 است.\rبرگه را به حال پیش برگردانید و آنچه پس آمده را در "
        u"«برگشت از فروش» ثبت کنید.",
        u"The card terminal took %1 for this document, and its total is %2 now.\rLeave it as it was, and enter what "
        u"comes back as a sales return.",
        u"أخذ جهاز البطاقات %1 عن هذا المستند ومجموعه الآن %2.\rأعده كما كان، وسجل ما يرجع في «مرتجع مبيعات»."},
    noDifference{u"«%1» و «%2» یکی است", u"\"%1\" and \"%2\" are the same", u"«%1» و«%2» متطابقان"},
    otherSum{u"«%1» %2 است، اما جمع ردیف‌ها %3", u"\"%1\" is %2, but the rows add up to %3",
             u"«%1» هو %2 لكن مجموع الأسطر %3"},
    noRows{u"برگه هیچ ردیف کاملی ندارد", u"The document has no complete row", u"ليس في المستند سطر كامل"},
    isEmpty{u"«%1» خالی است", u"\"%1\" is empty", u"«%1» فارغ"},
    hasNoPrice{u"«%1» خالی است. اگر رایگان است، 0 بنویسید.", u"\"%1\" is empty. Type 0 if it is free.",
               u"«%1» فارغ. اكتب 0 إن كان مجانا."},
    othersInvoice{u"«%2» امسال فاکتور فروش %1 ندارد", u"\"%2\" has no sale invoice %1 this year",
                  u"ليس لـ «%2» فاتورة بيع رقم %1 هذا العام"},
    isNoItem{u"«%1» کد هیچ کالایی نیست. کالا را انتخاب کنید", u"\"%1\" is no item's code. Choose the item",
             u"«%1» ليس رمز صنف. اختر الصنف"},
    isNeverInStock{u"«%1» خدمت است و موجودی ندارد. این ردیف را حذف کنید",
                   u"\"%1\" is a service, which is never in stock. Delete this row",
                   u"«%1» خدمة لا مخزون لها. احذف هذا السطر"};

// Used for two questions. mayBillOthersNotes puts in a delivery note and that note's own party;
// askWhatStaysBehind puts in a return or receipt and the party that the stored invoice had until
// now. The wording must fit both.
constexpr Phrase staysBehind{
    u"«%1» به این فاکتور مربوط است، اما در حساب «%2» می‌ماند.\rذخیره شود؟",
    u"\"%1\" belongs to this invoice, but stays on the account of \"%2\".\rSave it?",
    u"«%1» يخص هذه الفاتورة لكنه يبقى في حساب «%2».\rهل تحفظ؟"};

// %1 is the paper that names the invoice. A Yes changes nothing on that paper; it only lets the
// script go on.
constexpr Phrase hadOldAmount{
    u"«%1» با مبلغ پیشین این فاکتور ثبت شده است و با مبلغ تازه نمی‌خواند. آن را هم اصلاح کنید.\rفاکتور ذخیره شود؟",
    u"\"%1\" brought goods back at the former amount of this invoice, and doesn't fit the new one: correct it, too.\rSave the "
    u"invoice?",
    u"أعاد «%1» أصنافا بالمبلغ السابق لهذه الفاتورة ولا يوافق المبلغ الجديد، فصححه أيضا.\rهل تحفظ الفاتورة؟"};

// Reads the row the cursor is in at this moment, so a command built on it judges one row, not the
// whole grid.
QString cell(const Call& call, const QString& field) {
    return call.grid().GetByField(field, call.grid().currentRow());
}

// The caller reads the value, so IfForm can pass any named value and If a cell of the current row.
// Both texts are compared as the script has them, without the ExpandPlainText that stopWithEither
// applies.
void goOnWithEither(Call& call, const QString& value) {
    if (!sameWords(value, call.p2) && !sameWords(value, call.p3)) call.stop();
}

// A "." marks the third parameter as the name of a value. Without one, the result of the earlier
// steps is left as it is. Callers run this before their test, so the result is set whether the
// script then stops or goes on.
void answerWithValue(Call& call) {
    if (call.p3.contains(u'.')) call.result = call.value(call.p3);
}

// The reverse of goOnWithEither: a match ends the script. The third parameter has two uses, since
// even a name with a "." that gave the result is still compared with the cell as a plain text.
void stopWithEither(Call& call) {
    answerWithValue(call);
    // The field name is expanded, too, so an option can choose which column is tested.
    const QString value = cell(call, call.form.ExpandPlainText(call.p1));
    if (sameWords(value, call.form.ExpandPlainText(call.p2)) || sameWords(value, call.p3)) call.stop();
}

// Here the third parameter serves only for the result and isn't compared, unlike in
// stopWithEither. The second is compared unexpanded.
void stopWithText(Call& call) {
    answerWithValue(call);
    if (sameWords(call.value(call.p1), call.p2)) call.stop();
}

// Doesn't stop the script but leaves a count in the shared documentFlags(). When the texts match,
// that count isn't touched.
void skipUnlessText(Call& call) {
    if (!sameWords(call.value(call.p1), call.form.ExpandPlainText(call.p2))) documentFlags().skipSteps = 1;
}

// The defaults are the rule of IfNext1. IfNext2 and IfNext4 change only what differs from it.
struct SumsRule {
    // Must equal the number of script steps that belong to the comparison, because the steps are
    // counted off and not looked at.
    int steps = 1;
    // With true, 12.9 and 12.1 count as equal, because both become 12, while 12.9 and 13.0 differ.
    bool wholeNumbers = false;  // compares numbers without their decimals; false: texts
};

// Both parameters are names of values here, whereas the second one of skipUnlessText is the text
// itself. std::trunc cuts towards zero, so 0.9 and -0.9 both give 0 and count as equal.
void skipUnlessEqual(Call& call, const SumsRule& rule) {
    const QString first = call.value(call.p1), second = call.value(call.p2);
    if (rule.wholeNumbers ? std::trunc(CleanTextToReal(first)) == std::trunc(CleanTextToReal(second))
                          : sameWords(first, second))
        return;
    ShowInfoBox(sumsDiffer);
    // Replaces the count and doesn't add to it, so a count left from before has no effect.
    documentFlags().skipSteps = rule.steps;
}

// Works on the current row alone, and corrects the cell without stopping the script.
void limitCell(Call& call) {
    const QString limit = cell(call, call.p2);
    // QString compares character by character. That gives the right order for dates of fixed
    // width, where "1405/02/10" sorts behind "1405/02/09", but not for plain numbers, where "9"
    // sorts behind "10". An empty cell sorts first and so passes.
    if (cell(call, call.p1) <= limit) return;
    ShowInfoBox(tooLarge.text().arg(limit));
    call.grid().SetByField(call.p1, call.grid().currentRow(), limit);
}

// Stops without a message, unlike the commands that go through refuse().
void refuseEmptyValue(DocumentCall& call) {
    // The result is the value with its blanks; they are cut off only for the test. It is set even
    // if the script goes on.
    call.result = call.value(call.p1);
    if (!call.result.trimmed().isEmpty()) return;
    call.view.keepCursor();
    call.stop();
}

// Puts the cursor into the empty field. A name that can't be typed follows from a code, so the cursor goes to the field
// of that code.
void focusMissing(const DocumentCall& call, const TZyColumn& field) {
    // A copy is needed because replace() changes the string in place, and the last line still
    // needs the original name.
    QString code = field.FieldName;
    // For a read-only "SubjectName" this tries "SubjectCode". A field that can be typed in skips
    // the attempt through the short circuit and gets the cursor itself, as does a read-only one
    // whose code field can't take it.
    const bool isFound = field.ReadOnly && call.window.focusField(code.replace("Name", "Code"));
    if (!isFound) call.window.focusField(field.FieldName);
}

// Goes through the header fields in the order of MasterColumn and ends at the first gap, so the
// user hears of one field at a time.
void refuseIncompleteHeader(DocumentCall& call) {
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = call.form.MasterColumn.column(index);
        // A field that holds only blanks counts as empty.
        if (!mustBeFilled(field) || !field.Value().trimmed().isEmpty()) continue;
        // An account's name may be empty because the account was deleted meanwhile. Then the user is told of that.
        if (const std::optional<Refusal> refused = refusedCode(call, {})) {
            refuse(call, *refused);
            return call.abandon();
        }
        const QString text = messageText(messages::requiredFields);
        ShowInfoBox(text);
        focusMissing(call, field);
        // The message box shows the general text alone. The field's title is added here, so that
        // the user can see which one is meant.
        call.window.showProblem(text + QStringLiteral(": ") + field.Title);
        call.stop();
        return call.abandon();
    }
}

// The parameters are full names of values, but refusals and titles need the bare field name, which
// is the part behind the last ".".
void refuseAboveLimit(DocumentCall& call) {
    const auto read = [&](const QString& name) { return amountOrZero(call.value(name)); };
    const Amount amount = read(call.p1), limit = read(call.p2);
    const QString name = call.p1.section(u'.', -1);
    // The amount under test gets special treatment only if its field is the one that `card` names.
    const CardMoney& card = call.state.card;
    // Cash that the customer gets back out of a card payment, which may exceed the limit by that much.
    const Amount givenBack =
        name == card.field ? std::max(-amountOrZero(call.header(invoiceMoney::inCash)), Amount()) : Amount();
    // With a limit of 900, a card payment of 1,000 and cash of -100, 100 was given back and 1,000
    // <= 900 + 100 passes. With cash of -50 the bound is 950 and the payment is refused. An amount
    // of 0 passes whatever the limit is, even one below 0.
    if (amount.isZero() || amount <= limit + givenBack) return;
    // If the amount is just what the terminal took, lowering the field can't be the way out. So
    // the text tells the user to restore the document, and the refusal names no field.
    if (name == card.field && amount == card.sum())
        return refuse(call, {aboveTotal.text().arg(FormatThousands(amount.text()), FormatThousands(limit.text()))});
    refuse(call, {aboveLimit.text().arg(call.titleOf(name), FormatThousands(limit.text())), name});
}

// Compares either two header fields, or one header field with a column in each data row. The
// second parameter decides: without a "." and with a grid column of that name, it is the column.
void refuseSame(DocumentCall& call) {
    const QString first = call.p1.section(u'.', -1), second = call.p2.section(u'.', -1);
    if (const Column column = Column::byField(call.grid(), second); !call.p2.contains(u'.') && column.exists()) {
        for (const int row : call.grid().dataRows())
            if (column.text(row) == call.header(first).trimmed() && !column.text(row).isEmpty())
                return refuse(call,
                              {noDifference.text().arg(call.titleOf(first), call.grid().column(column.index()).Title),
                               second, row});
        // Keeps the column case from falling through to the comparison of two header fields below.
        return;
    }
    // Two empty fields count as the same here, whereas empty cells in the column case are passed
    // over.
    if (call.header(first).trimmed() != call.header(second).trimmed()) return;
    refuse(call, {noDifference.text().arg(call.titleOf(first), call.titleOf(second)), second});
}

// Looks in one of two tables, chosen by the "/" in the number. Both searches are bound to the
// active year and to the document's present customer, so the answer can change when the customer
// does.
bool isOwnInvoice(const DocumentCall& call, const QString& number) {
    // The number is compared as a text, so its digits must be of the same script as those in the
    // database.
    const QString customer = call.header(u"SubjectCode"), typed = latinDigits(number);
    if (typed.contains(u'/'))
        return companyQuery().ExecSQL(sql("Select CarriedId From CarriedInvoice Where SanadYear=%n And SubjectCode=%s "
                                          "And InvoiceNum=%s",
                                          session().ActiveYear, customer, typed)) > 0;
    // The cast turns the stored number into a text. A typed text that is no number then finds
    // nothing, where a comparison as numbers would fail in the server. It also means that "017"
    // doesn't match 17.
    return companyQuery().ExecSQL(sql("Select FactorId From Factor Where SanadYear=%n And SType=1 And AType=%n And "
                                      "SubjectCode=%s And Cast(FactorNum As nvarchar(20))=%s",
                                      session().ActiveYear, saleKind, customer, typed)) > 0;
}

// Refuses the number of an invoice that isn't of the document's customer. A number such as "1405/17" names an invoice
// that was carried over from a former year.
void refuseOthersInvoices(DocumentCall& call) {
    const auto text = [&](const QString& number) {
        return othersInvoice.text().arg(number, call.header(u"SubjectName").trimmed());
    };
    // A "." in the parameter means one number in the header; otherwise the parameter is a column,
    // and each filled cell is looked up with a query of its own until one is refused.
    if (const QString field = call.p1.section(u'.', -1); call.p1.contains(u'.')) {
        const QString number = call.header(field).trimmed();
        // A header number of 0 counts as none, like an empty one.
        const bool isNamed = !number.isEmpty() && number != u"0";
        // void() gives both branches of the conditional the same type, so that the whole can be
        // returned.
        return isNamed && !isOwnInvoice(call, number) ? refuse(call, {text(number), field}) : void();
    }
    const Column numbers = Column::byField(call.grid(), call.p1);
    for (const int row : call.grid().dataRows())
        if (const QString number = numbers.text(row); !number.isEmpty() && !isOwnInvoice(call, number))
            return refuse(call, {text(number), call.p1, row});
}

// Adds up all data rows, also those that CanSaveRow would turn down. Rows of 100 and 250 with a
// total of 300 are refused with the figures 300 and 350.
void refuseOtherSum(DocumentCall& call) {
    const Column amounts = Column::byField(call.grid(), call.p2);
    Amount sum;
    for (const int row : call.grid().dataRows()) sum += amounts.amount(row);
    const QString name = call.p1.section(u'.', -1);
    const Amount total = amountOrZero(call.value(call.p1));
    // An exact comparison with no tolerance for rounding. An empty total counts as 0 and so fits a
    // document without amounts.
    if (total == sum) return;
    refuse(call,
           {otherSum.text().arg(call.titleOf(name), FormatThousands(total.text()), FormatThousands(sum.text())), name});
}

// One row that can be saved is enough; the others aren't judged here. A grid without data rows is
// refused as well.
void refuseWithoutRows(DocumentCall& call) {
    for (const int row : call.grid().dataRows())
        if (call.grid().CanSaveRow(row)) return;
    refuse(call, {noRows});
}

// Whether the item cell holds a text that is no item's code. That is why the row's other cells are empty, so the user
// is told of the code.
bool isUnknownItem(const QString& field, const QString& code) {
    // The query runs only if the column is MaterialCode. For a column of other codes the answer is
    // false, and the ordinary text about the empty cell is used.
    return sameName(field, u"MaterialCode") &&
           companyQuery().ExecSQL(sql("Select MaterialCode From Material Where MaterialCode=%s", code)) == 0;
}

// Rows without an entry in the item column are passed over. The first row with an item and an
// empty cell ends the search.
void refuseEmptyCells(DocumentCall& call) {
    const Column value = Column::byField(call.grid(), call.p1), named = Column::byField(call.grid(), call.p2);
    for (const int row : call.grid().dataRows()) {
        const QString code = named.text(row);
        if (code.isEmpty() || !value.text(row).isEmpty()) continue;
        // Has to come before the text about the empty cell. The refusal then points to the item
        // column, where the mistake is, and not to the cell that is empty because of it.
        if (isUnknownItem(call.p2, code)) return refuse(call, {isNoItem.text().arg(code), call.p2, row});
        const TZyColumn& column = *call.grid().ColumnByField(call.p1);
        // A number column gets the hint to type 0, because a typed 0 is a text and passes the test
        // above, while an empty cell doesn't.
        const Phrase& text = column.isNumber() ? hasNoPrice : isEmpty;
        return refuse(call, {text.text().arg(column.Title), call.p1, row});
    }
}

// Refuses at the first service found. After its row is deleted, the next run finds the next one.
void refuseServices(DocumentCall& call) {
    const Column item = Column::byField(call.grid(), call.p1);
    for (const int row : call.grid().dataRows())
        if (isService(item.text(row))) return refuse(call, {isNeverInStock.text().arg(item.text(row)), call.p1, row});
}

void refuseContinuedRows(DocumentCall& call) {
    // Kept by view, even if the change is refused below, so a second command for the same view
    // replaces the column. The deletion needs the entry to repeat the check. This is the map in
    // the state; the call below is the function of the same name.
    call.state.continuedIn[call.p1] = call.p2;
    refuseChange(call, continuedIn(call, call.p1, call.p2));
}

// Whether the returns from a corrected invoice no longer fit its amount or currency, and a further return couldn't make
// up for the difference. False if more came back than the invoice has now: the save refuses that.
bool leavesReturnsOff(const DocumentCall& call, const TZyQuery& stored) {
    // The two tolerances are for different things: `grain` for counts of pieces, `cent` for
    // amounts in the foreign currency. Amounts in the home currency are compared exactly. Without
    // a rate the amount in currency is taken as 0, which also avoids dividing by 0. A total of
    // 1,000,000 at a rate of 50,000 gives 20.
    const Amount grain(0.0005), cent(0.01), now = amountOrZero(call.header(invoiceMoney::total)),
                                            rate = amountOrZero(call.header(u"F46")),
                                            inCurrency = rate.isZero() ? Amount() : now / rate;
    const bool hasOtherCurrency = stored.text(u"ExchangeName").trimmed() != call.header(u"ExchangeName").trimmed();
    // If neither currency nor amounts changed, the returns aren't queried at all. `stored` must
    // therefore hold the total, C1Ex and ExchangeName.
    if (!hasOtherCurrency && amountOrZero(stored.text(invoiceMoney::total)) == now &&
        magnitude(amountOrZero(stored.text(u"C1Ex")) - inCurrency) <= cent)
        return false;
    // One row of sums over this year's returns that carry the invoice's number in FC17; their kind
    // is the invoice's AType plus 1. With "+0" the server can't seek an index by year or kind,
    // which leaves FC17 to lead the search. Others is above 0 as soon as one return is in another
    // currency.
    const TZyQuery back = companyRecords(sql(
        "Select Sum(Goods-Discount+Vat) As Credited,Sum(Discount) As Discount,Sum(Vat) As Vat,Sum(Pieces) As Pieces,"
        "Sum(InCurrency) As InCurrency,Sum(Case When IsNull(ExchangeName,'')=%s Then 0 Else 1 End) As Others From "
        "ReturnedParts Where SanadYear+0=%n And AType+0=%n And FC17=%s And IsNull(TakenFrom,0) Not In (Select OtherId "
        "From SameNumber Where FactorId=%n)",
        call.header(u"ExchangeName").trimmed(), session().ActiveYear, call.form.AType + 1, call.header(u"FactorNum"),
        call.header(u"FactorId")));
    const auto amount = [&](QStringView column) { return amountOrZero(back.text(column)); };
    // Without returns the sums are Null and read as 0, so there is nothing that could fail to fit.
    if (amount(u"Pieces").isZero()) return false;
    const Column count = Column::byField(call.grid(), u"FCount");
    // Starts below 0 and adds the rows: with 3 pieces returned and rows of 5 and 2, 4 are left
    // that could still come back.
    Amount left = -amount(u"Pieces");
    for (const int row : call.grid().dataRows()) left += count.amount(row);
    const Amount beyond = amount(u"InCurrency") - inCurrency;
    // Say 4 of 10 pieces came back for 400. A new total of 900 fits, since the other 6 can still
    // return for 500; a total of 300 doesn't, since 400 is already more. If all 10 came back for
    // 1,000 and the total is now 1,100, no piece is left to carry the missing 100, so with nothing
    // left the amounts must agree.
    return left > -grain && (!amount(u"Others").isZero() || amount(u"Credited") > now ||
                             amount(u"Discount") > amountOrZero(call.header(u"T0")) ||
                             amount(u"Vat") > amountOrZero(call.header(u"SumArzesh")) || beyond > cent ||
                             (left < grain && (amount(u"Credited") != now || beyond < -cent)));
}

// Asks before an invoice bills delivery notes of another party: they may have stayed in the rows when the user went on
// to the next customer. Notes that the stored invoice with the id `known` bills already aren't asked about; "": all
// are. False: the user said No.
bool mayBillOthersNotes(const DocumentCall& call, const QString& known) {
    const Column notes = Column::byField(call.grid(), goodsFrom::papers);
    QStringList ids;
    // A cell can name several notes, joined by "-": "12-15" gives the ids 12 and 15.
    for (const int row : call.grid().dataRows())
        for (const QString& id : notes.text(row).split(u'-', Qt::SkipEmptyParts)) ids << sql("%n", id);
    // The list must not be empty, because "In ()" is no valid SQL.
    if (ids.isEmpty()) return true;
    // The dashes put around FC20 and the id make whole ids match: note 12 is found in "-12-15-"
    // but not in "-112-15-". Only the first foreign note is fetched, so one Yes covers all of
    // them.
    const TZyQuery others = companyRecords(
        sql("Select Top 1 ATypeText,FactorNum,SubjectName From Factor Where FactorId In (%c) And AType In (%n,%n) And "
            "SubjectCode<>%s And Not Exists (Select r.FacCode From FactorRow r Where r.FactorId=%n And "
            "'-'+r.FC20+'-' Like '%%-'+Cast(Factor.FactorId As nvarchar(20))+'-%%') Order By FactorId",
            ids.join(u','), deliveryNoteKind, goodsReceivedKind, call.header(u"SubjectCode").trimmed(), known));
    const QString note = others.text(0).trimmed() + u' ' + others.text(1);
    return others.atEnd() || confirm(staysBehind.text().arg(note, others.text(2).trimmed()));
}

// While returns or receipts name a stored invoice, asks before it gets another party, or an amount that its returns no
// longer fit: those papers stay as they are.
void askWhatStaysBehind(DocumentCall& call) {
    const QString id = call.header(u"FactorId");
    // A document with no id yet has nothing stored to compare with, so only its delivery notes are
    // asked about.
    if (CleanTextToInt64(id) == 0) return mayBillOthersNotes(call, id) ? void() : call.stop();
    const TZyQuery stored =
        companyRecords(sql("Select SubjectCode,SubjectName,C1,C1Ex,ExchangeName From Factor Where FactorId=%n", id));
    if (stored.atEnd()) return;
    // Both differences are worked out before any question is asked, because the first one decides
    // below which notes count.
    const bool hasOtherParty = stored.text(0).trimmed() != call.header(u"SubjectCode").trimmed(),
               hasOtherAmount = leavesReturnsOff(call, stored);
    // If the party changes, the notes already billed were accepted for the former party, so the
    // empty id has them asked about again.
    if (!mayBillOthersNotes(call, hasOtherParty ? QString() : id)) return call.stop();
    if (!hasOtherParty && !hasOtherAmount) return;
    const QString paper =
        companyQuery().ExecSQLScaler(sql("Select Paper From InvoicesNamed Where FactorId=%n", id), "Paper");
    // No return or receipt names the invoice, so nothing stays behind.
    if (paper.isEmpty()) return;
    // Shows the name of the stored party, since that is whose account the paper stays on. If both
    // things changed, a Yes here leads on to the question about the amount.
    if (hasOtherParty && !confirm(staysBehind.text().arg(paper, stored.text(1).trimmed()))) return call.stop();
    if (hasOtherAmount && !confirm(hadOldAmount.text().arg(paper))) call.stop();
}

// Runs behind a step that loads a document. If another user holds that document, the script ends. If nobody else holds
// it, this user's own lock on it is released. Without a network there are no locks.
void stopWhenHeld(DocumentCall& call) {
    // Set before the test for a network, so that a script without one gets the same result. It is
    // replaced below if the document is held.
    call.result = call.value(call.p3);
    if (!inNetwork()) return;
    // The variable must have been set by the step that loads; "1" means that the document was
    // refused to this user.
    if (call.value("Variable.FactorLockTmp") != u"1") {
        // The number of the document that is open here is released through the window's own lock.
        // For another number, LockSanadF gets the table, number and conditions that identify the
        // document.
        if (CleanTextToInt64(call.value(call.p2)) == call.state.MasterNum) return call.state.lock.release();
        LockSanadF({call.form.BaseTable, "FactorNum", call.value(call.p2), call.state.CondFactor, call.form.SourceType},
                   false);
        return;
    }
    // The script ends with the number of the held document as its result, in place of the value of
    // the third parameter.
    call.result = call.value(call.p2);
    call.stop();
}

}  // namespace

// Some entries depend on their place in the script: ControlFlag needs SetFlag before it,
// ControlContinued goes ahead of the deletion that repeats its check, and ControlUser goes behind
// the step that loads. Entries that share a function differ only in the rule given to with(), as
// IfNext1, IfNext2 and IfNext4 do.
extern const Commands documentBranchCommands = {
    {"IfForm", In::Document, "value; text; other text", "Goes on only when the value is one of the two texts",
     [](Call& call) { goOnWithEither(call, call.value(call.p1)); }},
    {"If", In::Documents, "field; text; other text", "Goes on only when the current row's cell is one of the two texts",
     [](Call& call) { goOnWithEither(call, cell(call, call.p1)); }},
    {"NotIf", In::Documents, "field; text; other text, with a \".\" also the value that is the result",
     "Stops when the current row's cell is one of the two texts", stopWithEither},
    {"NotIfFormInfo", In::Document | In::QuickSale, "value; text; value that is the result",
     "Stops when the value is the text", stopWithText},
    {"IfNext", In::Document | In::QuickSale, "value; text or [option]",
     "Passes over the next step unless the value is the text", skipUnlessText},
    {"IfNext1", In::Document, "value; value", "Says so and passes over the next step when the two differ",
     with(skipUnlessEqual, {})},
    {"IfNext2", In::Document, "value; value", "Says so and passes over two steps when the two differ",
     with(skipUnlessEqual, {.steps = 2})},
    {"IfNext4", In::Document, "value; value", "Says so and passes over four steps when their whole parts differ",
     with(skipUnlessEqual, {.steps = 4, .wholeNumbers = true})},
    {"IfBig", In::Document, "field; field of its limit",
     "Gives a cell its limit when it sorts behind it as a text (dates)", limitCell},
    {"ControlEmpty", In::Document | In::QuickSale, "value",
     "Stops when the value is empty, and keeps the cursor where it is", refuseEmptyValue},
    {"MasterIsEmpty", In::Documents, "", "Stops at the first required header field that is empty",
     refuseIncompleteHeader},
    {"ControlAtMost", In::Documents, "header field; value of its limit", "Refuses an amount above its limit",
     refuseAboveLimit},
    {"ControlDiffer", In::Documents, "header field; header field or column", "Refuses the same value in both",
     refuseSame},
    {"ControlOwnInvoice", In::Documents, "column or Master.field of the number",
     "Refuses the number of a sale invoice that isn't one of the document's account", refuseOthersInvoices},
    {"ControlSum", In::Documents, "header field; column", "Refuses a total that isn't the sum of the column",
     refuseOtherSum},
    {"ControlHasRows", In::Documents, "", "Refuses a document without a complete row", refuseWithoutRows},
    {"ControlFilled", In::Documents, "column; item column",
     "Refuses rows with an item whose cell is empty; a typed 0 isn't", refuseEmptyCells},
    {"ControlStocked", In::Documents, "item column", "Refuses rows with a service, which is never in stock",
     refuseServices},
    {"ControlContinued", In::Documents, "view; column",
     "Refuses while the view holds a row of the document, and lets the deletion behind it look once more",
     refuseContinuedRows},
    {"AskReturned", In::Documents, "",
     "Asks before an invoice gets another customer, or an amount that its returns don't fit, while goods came back or a "
     "receipt names it, and before it bills notes of another account",
     askWhatStaysBehind},
    {"ControlFlag", In::Documents, "", "Stops unless an earlier step ran SetFlag",
     [](Call& call) {
         // Only reads the flag and doesn't clear it, so several of these steps can rely on one
         // SetFlag.
         if (!scriptState().SetFlagState) call.stop();
     }},
    {"ControlEditing", In::Documents, "", "Stops when the document was opened from a voucher line",
     [](DocumentCall& call) {
         if (call.state.FromSanadFlg) call.stop();
     }},
    {"ControlUser", In::Documents, "(unused); number; value that is the result",
     "In a network: stops when the load was refused, else releases the document", stopWhenHeld},
};
