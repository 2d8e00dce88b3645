// A bank's card terminal, through the five exports of its maker's library "PcPos.dll". The library may answer before
// its call returns or after it, from any thread; an answer for an interface that is gone is dropped.
#pragma once

#include "comm/DeviceError.h"

#include <QStringList>

#include <functional>

enum TResponseType { rtPayment, rtBillPayment };

struct TPosEventArgs {
    TPosEventArgs(TResponseType type, const QString& response);

    bool IsValid() const;
    int ErrorCode() const;  // ConversionError when it is no number
    QString ErrorMsg() const;
    QString ToString() const;

    TResponseType ResponseType;
    QString ResponsePrefix, Code, PaymentAmount, RRN, Stan, DateTime, MerchantId, TerminalId, CardNumber, MessageId;
    QString BillId, PaymentId;  // of bill payments
};

class TPosInterface {
public:
    TPosInterface();  // DeviceError without the library
    ~TPosInterface();
    TPosInterface(const TPosInterface&) = delete;
    TPosInterface& operator=(const TPosInterface&) = delete;

    // Both answer the library's result, 0 for none of its errors, and may take as long as the time limit.
    int DoPayment(int amount, const QString& shares, const QString& invoiceNumber, int timeoutMs);
    int DoBillPayment(const QString& paymentIds, const QString& billIds, int timeoutMs);
    void CancelExecution() const { m_cancel(); }
    bool IsExecuted() const { return m_isExecuted() != 0; }
    int PercentElapsedTime() const { return m_percent(); }
    static QString GetResponseErrorMessage(int result);

    int MessageID = 0;
    QString IPAddress;
    int PortNo = 0;
    std::function<void(const TPosEventArgs& answer)> OnPaymentResponse, OnBillPaymentResponse;  // in its thread

private:
    using Callback = void (*)(const wchar_t* answer, void* context);
    struct Exchange;
    Exchange& begin(TResponseType type);
    static void answered(const wchar_t* answer, void* context);

    int (*m_payment)(int, int, const char*, const char*, const char*, const char*, int, int, int*, Callback, void*);
    int (*m_billPayment)(int, const wchar_t*, const wchar_t*, const wchar_t*, const wchar_t*, int, int, int*, Callback,
                         void*);
    int (*m_isExecuted)();
    int (*m_percent)();
    void (*m_cancel)();
    std::vector<Exchange*> m_exchanges;
};
