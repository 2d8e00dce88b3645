#include "Shop.h"

#include "../CodeTree.h"
#include "BulkInsert.h"

#include <algorithm>

namespace {

const char16_t* const firstNames[] = {u"رضا",   u"مریم",  u"علی",   u"زهرا",  u"حسین",   u"سارا", u"مهدی",
                                      u"نرگس",  u"امیر",  u"فاطمه", u"محمد",  u"لیلا",   u"سعید", u"نسرین",
                                      u"بهرام", u"شیرین", u"کاوه",  u"پروین", u"داریوش", u"آرزو"};
const char16_t* const lastNames[] = {u"احمدی", u"کریمی", u"رضایی",  u"موسوی",  u"حسینی",   u"نوری",
                                     u"صادقی", u"اکبری", u"جعفری",  u"رحیمی",  u"قاسمی",   u"مرادی",
                                     u"شریفی", u"کاظمی", u"یزدانی", u"فرهادی", u"سلیمانی", u"بهرامی",
                                     u"طاهری", u"عباسی", u"پورعلی", u"زمانی",  u"امینی",   u"گلستانی"};
const char16_t* const traders[] = {
    u"پخش مهر",       u"بازرگانی امید",   u"شرکت پارس کالا", u"تولیدی نگین", u"پخش سپهر",
    u"بازرگانی آریا", u"صنایع کاغذ شمال", u"پخش البرز",      u"شرکت رایان",  u"تولیدی ایران‌زمین"};
const char16_t* const cities[] = {u"تهران", u"اصفهان", u"شیراز", u"مشهد", u"تبریز", u"یزد", u"رشت"};

struct Family {
    const char16_t* group;
    const char16_t* item;
    const char16_t* unit;
    int cost;  // thousand rials
};
constexpr Family families[] = {
    {u"کاغذ و دفتر", u"دفتر", u"عدد", 180},
    {u"نوشت‌افزار", u"خودکار", u"عدد", 60},
    {u"لوازم اداری", u"پوشه", u"بسته", 350},
    {u"خوراکی", u"بیسکویت", u"بسته", 140},
    {u"نوشیدنی", u"آب‌میوه", u"کارتن", 1200},
    {u"شوینده", u"مایع ظرف‌شویی", u"عدد", 420},
    {u"ابزار", u"پیچ‌گوشتی", u"عدد", 680},
    {u"لوازم برقی", u"لامپ", u"عدد", 390},
    {u"پوشاک", u"جوراب", u"بسته", 550},
    {u"اسباب‌بازی", u"عروسک", u"عدد", 2300},
};
const char16_t* const brands[] = {u"آسمان", u"بهار", u"کوهسار", u"دریا", u"مهتاب", u"سرو", u"نسیم", u"الماس"};

constexpr int firstGroup = 20;

QString text(const char16_t* characters) {
    return QString::fromUtf16(characters);
}

}  // namespace

Shop::Shop(Random& random, int voucherLines, int itemCount) {
    const auto person = [&] { return text(random.pick(firstNames)) + QLatin1Char(' ') + text(random.pick(lastNames)); };
    const int customerCount = std::min(900, 20 + voucherLines / 400);
    for (int i = 0; i < customerCount; ++i) customers.push_back({QString::number(103002 + i), person()});

    const int supplierCount = std::min(60, 6 + voucherLines / 10000);
    for (int i = 0; i < supplierCount; ++i) {
        QString name = text(traders[size_t(i) % std::size(traders)]);
        if (i >= int(std::size(traders))) name += QLatin1Char(' ') + text(random.pick(cities));
        suppliers.push_back({QString::number(301001 + i), name});
    }

    if (itemCount == 0) itemCount = std::min(2000, 40 + voucherLines / 300);
    Random goods;  // of their own, so that books of any size have the same
    for (int i = 0; i < itemCount; ++i) {
        const size_t family = size_t(i) % std::size(families);
        const int number = i / int(std::size(families)) + 1;
        Item item;
        item.code = QStringLiteral("%1%2").arg(firstGroup + int(family)).arg(number, 4, 10, QLatin1Char('0'));
        item.name = QStringLiteral("%1 %2 %3").arg(text(families[family].item), text(goods.pick(brands))).arg(number);
        item.unit = text(families[family].unit);
        item.cost = qint64(families[family].cost) * goods.between(70, 140) * 10;
        item.price = item.cost * goods.between(115, 140) / 100 / 1000 * 1000;
        item.shelf = goods.between(40, 400);
        items.push_back(item);
    }
}

void Shop::write(sqlserver::Connection& connection) const {
    Random details;
    BulkInsert accounts(connection, QStringLiteral("Subject"),
                        QStringLiteral("SubjectCode, SubjectName, DaemMov, Mobile, S12, S13"), false);
    const auto writeParty = [&](const Party& party, qint64 creditLimit) {
        accounts.add(party.code).add(party.name).add(1);
        accounts.add(QStringLiteral("0912%1").arg(details.below(10000000), 7, 10, QLatin1Char('0')));
        accounts.add(text(details.pick(cities))).add(creditLimit).endRow();
    };
    for (const Party& party : customers) writeParty(party, 500000000);
    for (const Party& party : suppliers) writeParty(party, 0);
    accounts.flush();
    CodeTree(connection, QStringLiteral("Subject")).complete({});

    BulkInsert goods(connection, QStringLiteral("Material"),
                     QStringLiteral("MaterialCode, MaterialName, M1, M2, M3, M16, Mokhafaf1"), false);
    for (size_t i = 0; i < std::size(families); ++i) {
        goods.add(firstGroup + int(i))
            .add(text(families[i].group))
            .add(QString())
            .add(0)
            .add(0)
            .add(0)
            .add(QString())
            .endRow();
    }
    for (const Item& item : items) {
        goods.add(item.code).add(item.name).add(item.unit).add(item.cost).add(item.price).add(item.shelf / 5);
        goods.add(QStringLiteral("626%1%2").arg(item.code).arg(details.below(10000), 4, 10, QLatin1Char('0'))).endRow();
    }
    goods.flush();
    CodeTree(connection, QStringLiteral("Material")).complete({});
}
