// Forms and accounts that the business year uses, as the starter definitions and the chart of accounts have them.
#pragma once

#include "Ledger.h"
#include "Shop.h"
#include "Words.h"

// documentOf stores the address of a kind in the document, so a kind has to outlive the documents
// made from it. These constants do, and being inline they have one address in the whole program.
inline constexpr DocumentKind sale{5101, 1, 9, u"فروش", u"فاکتور"};
inline constexpr DocumentKind purchase{5102, 1, 11, u"خرید", u"فاکتور"};
inline constexpr DocumentKind saleReturn{5103, 1, 10, u"برگشت از فروش", u"فاکتور"};
inline constexpr DocumentKind openingStock{5107, 23, 14, u"مانده اول دوره", u"موجودی اول دوره"};
inline constexpr DocumentKind cashIn{5111, 2, 1, u"دريافت", u"دریافت نقد"};
inline constexpr DocumentKind cashOut{5112, 6, 2, u"پرداخت", u"پرداخت نقد"};
// A received cheque starts as chequeIn and ends as chequeCollect or chequeBounce; an issued one
// goes from chequeOut to chequePass.
inline constexpr DocumentKind chequeIn{5113, 3, 1, u"دريافت", u"اسناد دریافتنی"};
inline constexpr DocumentKind chequeOut{5114, 5, 18, u"صدور", u"اسناد پرداختنی"};
inline constexpr DocumentKind chequeCollect{5115, 3, 5, u"وصول", u"اسناد دریافتنی"};
inline constexpr DocumentKind chequeBounce{5117, 3, 8, u"برگشت", u"اسناد دریافتنی"};
inline constexpr DocumentKind chequePass{5119, 5, 20, u"پاس شد", u"اسناد پرداختنی"};

// Plain pointers let the accounts be constants; the QString texts are made anew with each ledger
// line.
struct Account {
    const char16_t* code;
    const char16_t* name;
    // The last member, the cheque, stays empty; carrying() in Cheques.cpp fills it. The cheque
    // register passes 0 as the amount because it takes just the account and its name from the
    // line.
    LedgerLine debit(qint64 amount, const QString& note = {}) const {
        return {QString::fromUtf16(code), named(name), amount, 0, note, {}};
    }
    LedgerLine credit(qint64 amount, const QString& note = {}) const {
        return {QString::fromUtf16(code), named(name), 0, amount, note, {}};
    }
};
inline constexpr Account till{u"110001", u"صندوق فروشگاه"}, bank{u"102002", u"بانک اصلی"};
// Debited on receipt and credited when a cheque is collected or bounces, so each cheque settled by
// Year leaves nothing here.
inline constexpr Account chequesInHand{u"104001", u"اسناد نزد صندوق"},
    bounced{u"104002", u"چک‌های برگشتی"};
inline constexpr Account chequesPayable{u"302002", u"اسناد پرداختنی بانک اصلی"};
inline constexpr Account vatBuy{u"107", u"مالیات ارزش افزوده خرید"}, vatSale{u"304", u"مالیات ارزش افزوده فروش"};
inline constexpr Account stockOpening{u"114", u"موجودی اول دوره"}, opening{u"950", u"تراز افتتاحیه"},
    capital{u"501", u"سرمایه"};
inline constexpr Account sales{u"601", u"فروش"}, salesReturned{u"602", u"برگشت از فروش"},
    salesDiscount{u"603", u"تخفیفات فروش"};
inline constexpr Account purchases{u"701", u"خرید"}, purchaseDiscount{u"703", u"تخفیفات خرید"};
inline constexpr Account bills[] = {{u"803", u"اجاره"},
                                    {u"801", u"حقوق و دستمزد"},
                                    {u"804", u"آب، برق، گاز، تلفن و اینترنت"},
                                    {u"805", u"حمل و پیک"},
                                    {u"806", u"ملزومات و بسته‌بندی"}};

// For a customer or supplier, whose code and name are taken as they stand. With 500 the line holds
// 500 and 0 here, 0 and 500 in credit.
inline LedgerLine debit(const Party& party, qint64 amount, const QString& note) {
    return {party.code, party.name, amount, 0, note, {}};
}
inline LedgerLine credit(const Party& party, qint64 amount, const QString& note) {
    return {party.code, party.name, 0, amount, note, {}};
}
