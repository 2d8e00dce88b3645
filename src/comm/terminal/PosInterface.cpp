/*
 * Calls the payment functions of PcPos.dll and turns the text they answer with into TPosEventArgs
 * for the caller's handlers. A request gets an Exchange, whose address travels through the library
 * and comes back with the answer, leading it to the right object and handler. One lock guards the
 * exchanges of all instances, because answers may arrive in another thread. A destroyed interface
 * leaves its exchanges behind without an owner, and answers to them are dropped.
 */
#include "comm/terminal/PosInterface.h"

#include "comm/AnsiText.h"
#include "comm/PlugIn.h"
#include "session/Texts.h"
#include "toolkit/values/ConversionError.h"

#include <QDateTime>

#include <deque>
#include <mutex>

namespace {

// Searched from the start for an equal code, so the order doesn't matter; a code not found here
// gets otherError.
constexpr std::pair<int, Phrase> errorTexts[] = {
    {0, {u"تراکنش موفق", u"Approved", u"عملية ناجحة"}},
    {3, {u"پذيرنده فروشگاهي نامعتبر", u"Unknown merchant", u"التاجر غير صالح"}},
    {5, {u"از انجام تراکنش صرف نظر شد", u"The payment was cancelled", u"تم التخلي عن العملية"}},
    {6, {u"بروز خطا", u"An error occurred", u"حدث خطأ"}},
    {12, {u"تراکنش نامعتبر", u"Invalid payment", u"عملية غير صالحة"}},
    {51, {u"موجودي کافي نمي باشد", u"Not enough funds", u"الرصيد غير كاف"}},
    {55, {u"رمز کارت نامعتبر است", u"Wrong PIN", u"رمز البطاقة غير صحيح"}},
    {56, {u"کارت نامعتبر است", u"Invalid card", u"البطاقة غير صالحة"}},
    {61, {u"مبلغ تراکنش بيش از حد مجاز مي باشد", u"The amount is above the limit", u"المبلغ يتجاوز الحد المسموح"}},
    {84, {u"بانک صادر کننده کارت پاسخ نميدهد", u"The card's bank does not answer", u"بنك البطاقة لا يستجيب"}},
    {400, {u"پوز چوابي از سوئيچ دريافت نکرده است", u"The terminal got no answer from the bank", u"لم يصل رد من البنك"}},
    {402, {u"عدم برقراري ارتباط با سوئيچ", u"No connection to the bank", u"لا اتصال بالبنك"}},
    {403, {u"ارسال ناموفق پوز", u"The terminal could not send", u"فشل الإرسال من الجهاز"}},
    {410, {u"چاپ رسيد ناموفق پوز", u"The terminal could not print the slip", u"فشلت طباعة الإيصال"}},
    {412, {u"خطا در تجزيه درخواست توسط پوز", u"The terminal could not read the request", u"تعذرت قراءة الطلب"}},
    {500, {u"لغو پرداخت قبض", u"The bill payment was cancelled", u"ألغي دفع الفاتورة"}},
    {501,
     {u"عدم انجام پيش نيازها در پوز:لاگين، تسويه و برگشت", u"The terminal must first log in, settle or reverse",
      u"يلزم الجهاز أولا الدخول أو التسوية أو العكس"}},
    {777, {u"زمان انتظار به اتمام رسيد", u"The time ran out", u"انتهت مهلة الانتظار"}},
};
constexpr Phrase otherError{u"تراکنش ناموفق", u"The payment failed", u"عملية فاشلة"},
    noCode{u"پاسخ کارت‌خوان خوانا نیست.", u"The terminal's answer can't be read.",
           u"تعذرت قراءة رد الجهاز."};

// The type comes from the member that is set, so the member's declaration must match the exported
// function exactly; the cast checks nothing.
template <class Function>
void bind(Function& function, const char* name) {
    function = reinterpret_cast<Function>(libraryExport("PcPos.dll", name));
}

QString now() {
    return QDateTime::currentDateTime().toString("yyyyMMddHHmmss");
}

// Held while a handler runs, and not recursive: a handler must neither start a request nor destroy
// a TPosInterface in its own thread.
std::mutex exchangeLock;

}  // namespace

// Splits the answer by position, so the order of the members below is the order of the fields.
// Missing fields stay empty: "$POSBUY,0,50000" sets prefix, code and amount and nothing more.
TPosEventArgs::TPosEventArgs(TResponseType type, const QString& response) : ResponseType(type) {
    const QStringList fields = response.split(u',');
    int index = 0;
    for (QString* field : {&ResponsePrefix, &Code, &PaymentAmount, &RRN, &Stan, &DateTime, &MerchantId, &TerminalId,
                           &CardNumber, &MessageId})
        *field = fields.value(index++);
    // Only the answer to a bill payment has its fields 10 and 11 read.
    if (type != rtBillPayment) return;
    BillId = fields.value(10);
    PaymentId = fields.value(11);
}

// Looks at the prefix alone and expects the one that belongs to the kind of request. An empty
// answer is therefore invalid, but a valid one may still lack a readable code.
bool TPosEventArgs::IsValid() const {
    return ResponsePrefix == (ResponseType == rtPayment ? u"$POSBUY" : u"$POSBIL");
}

int TPosEventArgs::ErrorCode() const {
    bool isNumber = false;
    const int code = Code.toInt(&isNumber);
    // An empty code ends here too. ErrorMsg and ToString call this method, so they throw in the
    // same case.
    if (!isNumber) throw ConversionError(noCode);
    return code;
}

QString TPosEventArgs::ErrorMsg() const {
    const auto* found = std::ranges::find(errorTexts, ErrorCode(), &std::pair<int, Phrase>::first);
    // 51 gives the text about missing funds, while 99 isn't in the table and gives the general
    // failure.
    return found == std::end(errorTexts) ? otherError : found->second;
}

QString TPosEventArgs::ToString() const {
    QStringList parts{"Response = " + ResponsePrefix,
                      "ErrorCode = " + QString::number(ErrorCode()),
                      "ErrorMsg = " + ErrorMsg(),
                      "PaymentAmount = " + PaymentAmount,
                      "RRN = " + RRN,
                      "Stan = " + Stan,
                      "DateTime = " + DateTime,
                      "MerchantId = " + MerchantId,
                      "TerminalId = " + TerminalId,
                      "CardNumber = " + CardNumber,
                      "MessageId = " + MessageId};
    if (ResponseType == rtBillPayment) parts << "BillId = " + BillId << "PaymentId = " + PaymentId;
    return parts.join(u';');
}

// Memory whose address the terminal's library gets. Nothing tells when the library has finished with it, so these few
// bytes are never freed.
struct TPosInterface::Exchange {
    // Null once the interface is destroyed, which tells answered to ignore what still comes.
    TPosInterface* owner;
    TResponseType type;
    int status = 0;
};

TPosInterface::TPosInterface() {
    bind(m_payment, "Pos_Payment");
    bind(m_billPayment, "Pos_BillPayment");
    bind(m_isExecuted, "Pos_IsExecuted");
    bind(m_percent, "Pos_PercentElapsedTime");
    bind(m_cancel, "Pos_CancelExecution");
}

TPosInterface::~TPosInterface() {
    // Waits for a handler that is running in another thread, so the object doesn't vanish in the
    // middle of it.
    const std::lock_guard guard(exchangeLock);
    for (Exchange* exchange : m_exchanges) exchange->owner = nullptr;
}

TPosInterface::Exchange& TPosInterface::begin(TResponseType type) {
    // Both checks come before the counter, so a request that can't be sent uses up no message
    // number.
    if (IPAddress.isEmpty()) throw DeviceError("IPAddress not initialized");
    if (PortNo == 0) throw DeviceError("Port number not initialized");
    ++MessageID;
    // Shared by all instances. Appending to a deque doesn't move its elements, so the addresses
    // the library already holds stay good.
    static std::deque<Exchange> all;
    const std::lock_guard guard(exchangeLock);
    all.push_back({this, type});
    return *m_exchanges.emplace_back(&all.back());
}

// A static function, as the library takes a plain function pointer; the object is found through
// the context.
void TPosInterface::answered(const wchar_t* answer, void* context) {
    const std::lock_guard guard(exchangeLock);
    const auto* exchange = static_cast<const Exchange*>(context);
    if (!exchange || !exchange->owner) return;
    const TPosInterface& owner = *exchange->owner;
    const auto& handler = exchange->type == rtPayment ? owner.OnPaymentResponse : owner.OnBillPaymentResponse;
    // A null answer is passed on as empty text, which IsValid turns down, so the handler still
    // learns that something came.
    if (handler) handler({exchange->type, answer ? QString::fromWCharArray(answer) : QString()});
}

int TPosInterface::DoPayment(int amount, const QString& shares, const QString& invoiceNumber, int timeoutMs) {
    Exchange& exchange = begin(rtPayment);
    // The converted strings are temporaries that live until the call returns. The exchange has to
    // outlive it, because the answer may come later.
    return m_payment(MessageID, amount, ansiText(shares).constData(), ansiText(invoiceNumber).constData(),
                     ansiText(now()).constData(), ansiText(IPAddress).constData(), PortNo, timeoutMs, &exchange.status,
                     answered, &exchange);
}

int TPosInterface::DoBillPayment(const QString& paymentIds, const QString& billIds, int timeoutMs) {
    Exchange& exchange = begin(rtBillPayment);
    // Unlike DoPayment, this function takes wide strings, and the payment ids go before the bill
    // ids.
    return m_billPayment(MessageID, paymentIds.toStdWString().c_str(), billIds.toStdWString().c_str(),
                         now().toStdWString().c_str(), IPAddress.toStdWString().c_str(), PortNo, timeoutMs,
                         &exchange.status, answered, &exchange);
}

QString TPosInterface::GetResponseErrorMessage(int result) {
    // The place in the list is the result code, so entries can't be reordered; neverBegan in
    // CardPayment.cpp relies on the same numbers.
    static const QStringList names{"",
                                   "ERR_PAY_INEXECUTION",
                                   "ERR_PAY_INEQUALPAYMENTANDBILLS",
                                   "ERR_PAY_OUTOFRANGEBILLCOUNT",
                                   "ERR_PAY_OUTOFRANGESHEBACOUNT",
                                   "ERR_PAY_INVALIDPAYMENTSUM",
                                   "ERR_PAY_TIMEOUT",
                                   "ERR_PAY_CANCELED",
                                   "ERR_CLIENTSOCKET_INIT",
                                   "ERR_CLIENTSOCKET_CONNECT",
                                   "ERR_CLIENTSOCKET_SEND",
                                   "ERR_SERVERSOCKET_INIT",
                                   "ERR_SERVERSOCKET_CREATE",
                                   "ERR_SERVERSOCKET_SEND"};
    // The list ends at 13, so 14 gives "Error: 14", as does a negative number in the same form. 0
    // gives empty text.
    return names.value(result, "Error: " + QString::number(result));
}
