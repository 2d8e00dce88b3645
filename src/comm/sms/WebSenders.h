// The three web services that take short messages, each as a channel. Addresses, namespaces and the accounts of panel
// and batch service are settings, in the groups "smsProvider", "smsPanel" and "smsBatch".
#pragma once

#include "comm/sms/SmsChannel.h"

#include <memory>

struct SmsAccount {
    QString user = {}, password = {}, sender = {};
};

enum class SmsShow { InInbox, Flash };  // a flash message appears on the recipient's screen at once

// Each throws DeviceError when its service has no address.
std::unique_ptr<SmsChannel> smsProviderChannel(const SmsAccount& account, SmsShow show = SmsShow::InInbox);  // SendSoap
std::unique_ptr<SmsChannel> smsPanelChannel(SmsShow show = SmsShow::InInbox);  // SendSimpleSMS2
std::unique_ptr<SmsChannel> smsBatchChannel(SmsShow show = SmsShow::InInbox);  // an smsBatch document

// Meaning of a provider's or panel's code; throws if `code` is no number.
QString GetSmsSendResultText(const QString& code);
QString NormalizeIranMobile(const QString& number);  // "0912…" and "+98912…" are "98912…"
