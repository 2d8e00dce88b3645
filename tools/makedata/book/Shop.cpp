/*
 * Makes up customers, suppliers and items in memory and writes them to the tables Subject and
 * Material. The constructor scales their numbers with the voucher lines, and write stores what it
 * made. Items and the details added in write come from generators of their own, so they don't
 * shift the sequence that the caller's Random goes on to use. Item codes begin with the code of
 * their group, which write stores as a row of its own.
 */
#include "Shop.h"

#include "../CodeTree.h"
#include "Accounts.h"
#include "BulkInsert.h"

#include <algorithm>

namespace {

constexpr Phrase firstNames[] = {
    {u"رضا", u"James"},   {u"مریم", u"Mary"},  {u"علی", u"Peter"},   {u"زهرا", u"Alice"},   {u"حسین", u"Henry"},
    {u"سارا", u"Sarah"},  {u"مهدی", u"Mark"},  {u"نرگس", u"Nina"},   {u"امیر", u"Andrew"},  {u"فاطمه", u"Emma"},
    {u"محمد", u"Paul"},   {u"لیلا", u"Laura"}, {u"سعید", u"Simon"},  {u"نسرین", u"Julia"},  {u"بهرام", u"Brian"},
    {u"شیرین", u"Susan"}, {u"کاوه", u"Kevin"}, {u"پروین", u"Paula"}, {u"داریوش", u"David"}, {u"آرزو", u"Alison"}};
constexpr Phrase lastNames[] = {
    {u"احمدی", u"Adams"},    {u"کریمی", u"Clark"},   {u"رضایی", u"Reed"},   {u"موسوی", u"Morris"},
    {u"حسینی", u"Hughes"},   {u"نوری", u"Newman"},   {u"صادقی", u"Stone"},  {u"اکبری", u"Archer"},
    {u"جعفری", u"Jarvis"},   {u"رحیمی", u"Rogers"},  {u"قاسمی", u"Carter"}, {u"مرادی", u"Marsh"},
    {u"شریفی", u"Sharp"},    {u"کاظمی", u"Knight"},  {u"یزدانی", u"York"},  {u"فرهادی", u"Foster"},
    {u"سلیمانی", u"Turner"}, {u"بهرامی", u"Brown"},  {u"طاهری", u"Cooper"}, {u"عباسی", u"Abbott"},
    {u"پورعلی", u"Porter"},  {u"زمانی", u"Simmons"}, {u"امینی", u"Ames"},   {u"گلستانی", u"Gardner"}};
constexpr Phrase traders[] = {{u"پخش مهر", u"Sunrise Supplies"},
                              {u"بازرگانی امید", u"Hope Trading"},
                              {u"شرکت پارس کالا", u"Park Goods Ltd"},
                              {u"تولیدی نگین", u"Jewel Works"},
                              {u"پخش سپهر", u"Skyline Distribution"},
                              {u"بازرگانی آریا", u"Ariel Trading"},
                              {u"صنایع کاغذ شمال", u"Northern Paper Mills"},
                              {u"پخش البرز", u"Hill Distribution"},
                              {u"شرکت رایان", u"Ryan & Co"},
                              {u"تولیدی ایران‌زمین", u"Homeland Makers"}};
constexpr Phrase cities[] = {{u"تهران", u"London"}, {u"اصفهان", u"Leeds"}, {u"شیراز", u"Bristol"}, {u"مشهد", u"Derby"},
                             {u"تبریز", u"Bath"},   {u"یزد", u"Exeter"},   {u"رشت", u"Norwich"}};

struct Family {
    Phrase group, item;
    const char16_t* unit;
    int cost;  // thousand rials
};
// The position gives the group code, 20 for the first and 27 for lamps. OtherBusiness.cpp picks
// food by 2300__ and lamps by 2700[01]_, so a change of order would move batches and serial
// numbers to other goods.
constexpr Family families[] = {
    {{u"کاغذ و دفتر", u"Paper and notebooks"}, {u"دفتر", u"Notebook"}, u"عدد", 180},
    {{u"نوشت‌افزار", u"Writing"}, {u"خودکار", u"Pen"}, u"عدد", 60},
    {{u"لوازم اداری", u"Office supplies"}, {u"پوشه", u"Folder"}, u"بسته", 350},
    {{u"خوراکی", u"Food"}, {u"بیسکویت", u"Biscuits"}, u"بسته", 140},
    {{u"نوشیدنی", u"Drinks"}, {u"آب‌میوه", u"Juice"}, u"کارتن", 1200},
    {{u"شوینده", u"Cleaning"}, {u"مایع ظرف‌شویی", u"Washing-up liquid"}, u"عدد", 420},
    {{u"ابزار", u"Tools"}, {u"پیچ‌گوشتی", u"Screwdriver"}, u"عدد", 680},
    {{u"لوازم برقی", u"Electrical"}, {u"لامپ", u"Lamp"}, u"عدد", 390},
    {{u"پوشاک", u"Clothing"}, {u"جوراب", u"Socks"}, u"بسته", 550},
    {{u"اسباب‌بازی", u"Toys"}, {u"عروسک", u"Doll"}, u"عدد", 2300},
};
constexpr Phrase brands[] = {{u"آسمان", u"Sky"},   {u"بهار", u"Spring"},     {u"کوهسار", u"Hilltop"},
                             {u"دریا", u"Ocean"},  {u"مهتاب", u"Moonlight"}, {u"سرو", u"Cypress"},
                             {u"نسیم", u"Breeze"}, {u"الماس", u"Diamond"}};

constexpr int firstGroup = 20;

}  // namespace

Shop::Shop(Random& random, int voucherLines, int itemCount) {
    const auto person = [&] {
        return random.pick(firstNames).text() + QLatin1Char(' ') + random.pick(lastNames).text();
    };
    // 100,000 voucher lines give 270 customers; the limit of 900 is reached at 352,000. Codes
    // start at 103002 because 103001 is the walk-in customer of Year.cpp.
    const int customerCount = std::min(900, 20 + voucherLines / 400);
    for (int i = 0; i < customerCount; ++i) customers.push_back({QString::number(103002 + i), person()});

    const int supplierCount = std::min(60, 6 + voucherLines / 10000);
    for (int i = 0; i < supplierCount; ++i) {
        QString name = traders[size_t(i) % std::size(traders)];
        // There are ten names, so from the eleventh supplier on they repeat, now with a city
        // added.
        if (i >= int(std::size(traders))) name += QLatin1Char(' ') + random.pick(cities).text();
        suppliers.push_back({QString::number(301001 + i), name});
    }

    // A count other than 0 is used as it is; with 0, 100,000 lines give 373 items, and 2000 is the
    // limit.
    if (itemCount == 0) itemCount = std::min(2000, 40 + voucherLines / 300);
    Random goods;  // of their own, so that books of any size have the same
    for (int i = 0; i < itemCount; ++i) {
        // Items go round the families: i = 23 is the third item of family 3, food, with code
        // 230003. Four digits for the number keep the code six long up to 9999 items in a family.
        const size_t family = size_t(i) % std::size(families);
        const int number = i / int(std::size(families)) + 1;
        Item item;
        item.code = QStringLiteral("%1%2").arg(firstGroup + int(family)).arg(number, 4, 10, QLatin1Char('0'));
        item.name = QStringLiteral("%1 %2 %3").arg(families[family].item.text(), goods.pick(brands).text()).arg(number);
        item.unit = named(families[family].unit);
        // Thousand rials times a percentage times 10 is rials: 180 at 100 percent gives 180,000.
        item.cost = qint64(families[family].cost) * goods.between(70, 140) * 10;
        // The divisions run from left to right and cut to whole thousands: a cost of 180,000 at
        // 133 percent is 239,400 and becomes 239,000.
        item.price = item.cost * goods.between(115, 140) / 100 / 1000 * 1000;
        item.shelf = goods.between(40, 400);
        items.push_back(item);
    }
}

// Writes costs and prices as they are at the time of the call. Year::buy changes them in memory,
// so writing before or after the year gives different values.
void Shop::write(sqlserver::Connection& connection) const {
    Random details;
    BulkInsert accounts(connection, QStringLiteral("Subject"),
                        QStringLiteral("SubjectCode, SubjectName, DaemMov, Mobile, S12, S13"), false);
    const auto writeParty = [&](const Party& party, qint64 creditLimit) {
        accounts.add(party.code).add(party.name).add(1);
        accounts.add(QStringLiteral("0912%1").arg(details.below(10000000), 7, 10, QLatin1Char('0')));
        accounts.add(details.pick(cities)).add(creditLimit).endRow();
    };
    for (const Party& party : customers) writeParty(party, 500000000);
    for (const Party& party : suppliers) writeParty(party, 0);
    accounts.flush();
    CodeTree(connection, QStringLiteral("Subject")).complete({});

    BulkInsert goods(connection, QStringLiteral("Material"),
                     QStringLiteral("MaterialCode, MaterialName, M1, M2, M3, M16, Mokhafaf1"), false);
    // The ten groups go in ahead of their items, with an empty unit and zero prices.
    for (size_t i = 0; i < std::size(families); ++i) {
        goods.add(firstGroup + int(i))
            .add(families[i].group)
            .add(QString())
            .add(0)
            .add(0)
            .add(0)
            .add(QString())
            .endRow();
    }
    for (const Item& item : items) {
        goods.add(item.code).add(item.name).add(item.unit).add(item.cost).add(item.price).add(item.shelf / 5);
        // Thirteen digits; the item code inside keeps two items from sharing one, whatever the
        // last four are.
        goods.add(QStringLiteral("626%1%2").arg(item.code).arg(details.below(10000), 4, 10, QLatin1Char('0'))).endRow();
    }
    goods.flush();
    CodeTree(connection, QStringLiteral("Material")).complete({});
}
