// What the user sees of a list before it is entered, which rows its lines name, and where the columns of the last list
// with these titles went.
#include "session/SettingsFile.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/ShownFigure.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TitleWords.h"

#include <QCryptographicHash>
#include <QRegularExpression>

#include <algorithm>
#include <functional>
#include <ranges>

QString firstOf(const Phrase& text, QStringList found) {
    constexpr int most = 6;
    found.removeDuplicates();
    return found.isEmpty() ? QString() : text.text().arg(found.size()).arg(found.mid(0, most).join(", "));
}

QString ListProposal::titleOf(int column) const {
    return m_table.column(column).Title.simplified();
}

QString ListProposal::nameOfColumn(int across) const {
    const QString title = m_lines.titles.value(across).simplified();
    return title.isEmpty() ? textsOf(across).value(0) : title;
}

// The next column that waits for the user, from this one on, or from the first. -1: none does.
int ListProposal::nextOpen(int from) const {
    std::vector<int> places = m_places;
    std::ranges::rotate(places, places.begin() + from);
    const auto next = std::ranges::find(places, int(Open)) - places.begin(), all = std::ssize(places);
    return next == all ? -1 : int((from + next) % all);
}

// Figures are written as in all windows: here a wrong zero must be seen. A cheque's number is none.
QString ListProposal::shownText(size_t line, int across) const {
    const QString text = m_lines.all[line][across].simplified();
    const bool isCode = wanted(placeOf(across)).holds == Holds::Texts;
    const TZyColumn& column = m_table.column(std::max(placeOf(across), 0));
    return m_columns[size_t(across)].holds == Holds::Figures && !isCode ? shownFigure(column, figureText(text)) : text;
}

// What a row needs decides: a price list with what was ordered has prices in all lines. There 0 is nothing; elsewhere
// it may be what was counted.
bool ListProposal::hasFigure(size_t line) const {
    std::vector<int> given = m_targets;
    std::erase_if(given, [this](int column) { return placedAt(column) < 0 || !takesNumbers(m_table.column(column)); });
    const auto isNeeded = [this](int column) { return !m_table.column(column).IsNull; };
    const auto needed = std::ranges::stable_partition(given, isNeeded).begin();
    const auto& [last, isNone] =
        needed == given.begin() ? std::pair(given.end(), &isNoAmount) : std::pair(needed, &isZero);
    return std::any_of(given.begin(), last, [&, isNone = isNone](int column) {
        const QStringList& texts = m_lines.all[line];
        const QString text = texts[placedAt(column)] + texts.value(placedAt(otherSide(column)));
        return !isNone(text);
    });
}

// Sums without a word and remarks have no code where each row needs one. Members who haven't paid and goods that nobody
// has ordered have no figure, and count only where they correct a row. In cells without codes blanks keep their place.
std::vector<size_t> ListProposal::rows() const {
    std::vector<size_t> lines = m_lines.rows, counting;
    if (placedAt(m_key) < 0 || m_places.size() == 1 || m_window.isUntyped) return lines;
    if (!m_table.column(m_key).IsNull) std::erase_if(lines, [this](size_t line) { return isBlank({keyOf(line)}); });
    const std::vector<int> named = rowsNamedBy(lines);
    for (size_t at = 0; at < lines.size(); ++at)
        if (hasFigure(lines[at]) || (named[at] > 0 && rowsThere != RowsThere::Below)) counting.push_back(lines[at]);
    return counting.empty() || !m_known.areCodes ? lines : counting;
}

std::vector<int> ListProposal::filled() const {
    std::vector<int> columns = m_targets;
    std::erase_if(columns, [this](int column) { return placedAt(column) < 0 && placedAt(otherSide(column)) < 0; });
    return columns;
}

bool ListProposal::says(size_t line, int column) const {
    const QStringList& texts = m_lines.all[line];
    const QString own = column == m_key ? keyOf(line) : texts.value(placedAt(column));
    return !isBlank({own, texts.value(placedAt(otherSide(column)))});
}

// Whatever was debited and credited, an account stands on one side, and a row has one.
std::optional<QString> ListProposal::textFor(size_t line, int column) const {
    const auto textOf = [&](int side) { return m_lines.all[line].value(placedAt(side)); };
    const TZyColumn& there = m_table.column(column);
    const QString code = codeOf(keyOf(line));
    if (column == m_key && !code.isEmpty()) return code;
    if (otherSide(column) < 0) return listedText(m_table, there, textOf(column));
    const std::optional<QString> own = fittingText(there, textOf(column)),
                                 other = fittingText(there, textOf(otherSide(column)));
    if (!own || !other) return {};
    const Amount balance = amountOrZero(*own) - amountOrZero(*other);
    return balance > Amount() ? FormatThousands(balance.text()) : QString();
}

bool ListProposal::isUnknown(size_t line) const {
    return m_known.areCodes && !isBlank({keyOf(line)}) && codeOf(keyOf(line)).isEmpty();
}

bool ListProposal::isShared(size_t line) const {
    const auto isName = [name = bareName(keyOf(line))](const QString& known) { return bareName(known) == name; };
    return !m_areGiven && std::ranges::count_if(m_known.names, isName) > 1;
}

QString ListProposal::nameIn(size_t line) const {
    const QString beside = m_lines.all[line].value(m_names).simplified();
    return beside.isEmpty() || !isWrittenCode(keyOf(line)) ? keyOf(line).simplified() : beside;
}

// "103002 Sara (Reza)", where the list has another name beside the code.
QStringList ListProposal::namedOtherwise() const {
    const auto beside = [this](size_t line) { return m_lines.all[line].value(m_names).simplified(); };
    const auto text = [this](size_t line) { return m_lines.all[line].value(placedAt(m_key)); };
    const auto name = [&](size_t line) { return m_known.names.value(codeOf(text(line))); };
    return said(
        [&](size_t line) {
            return isWrittenCode(text(line)) && !isWrittenCode(beside(line)) && areOtherNames(name(line), beside(line));
        },
        [&](size_t line) { return QStringLiteral("%1 %2 (%3)").arg(codeOf(text(line)), name(line), beside(line)); });
}

// "Sara | 500", "Reza | absent", "Lena | 420": the second line looks like titles, below which the list begins.
QStringList ListProposal::namedInTitles() const {
    QStringList titles{m_lines.titles.value(placedAt(m_key)).simplified()};
    titles.removeIf([this](const QString& title) { return codeOf(title).isEmpty() || meaningsOf(bareTitle(title)); });
    return titles;
}

QStringList ListProposal::said(const std::function<bool(size_t line)>& such,
                               const std::function<QString(size_t line)>& of) const {
    std::vector<size_t> lines = rows();
    std::erase_if(lines, std::not_fn(such));
    return textsFrom(lines, of);
}

QStringList ListProposal::entered(const std::function<bool(size_t line, int column)>& such) const {
    return textsFrom(filled(), [&](int column) {
        return said([&](size_t line) { return such(line, column); },
                    [&](size_t line) { return m_lines.all[line].value(placedAt(column)); });
    });
}

QStringList ListProposal::notTaken() const {
    return entered([this](size_t line, int column) { return !textFor(line, column); });
}

// Quantity times price of a line, with so much VAT. Of prices in two currencies the last one is that of the amounts.
Amount ListProposal::productOf(size_t line, Amount vat) const {
    const auto figure = [&](const QString& field) {
        const auto last = std::find(m_places.rbegin(), m_places.rend(), m_table.fieldIndex(field));
        return amountIn(m_lines.all[line].value(m_places.rend() - last - 1));
    };
    const Amount bare = figure("FCount") * figure("Fi" + m_currency);
    return bare + bare * vat / Amount(100);
}

// Amounts with a discount, or from before somebody changed the quantity. The list doesn't tell which, so the user reads
// what becomes of them.
QString ListProposal::otherAmounts() const {
    static constexpr Phrase counted{
        u"این مبلغ‌ها تعداد × قیمت واحد نیست و قیمت واحد را تغییر می‌دهد (%1): %2",
        u"These amounts are not quantity × unit price, and change the price (%1): %2",
        u"هذه المبالغ ليست الكمية × سعر الوحدة وتغير السعر (%1): %2"},
        left{u"این مبلغ‌ها تعداد × قیمت واحد نیست و وارد نمی‌شود (%1): %2",
             u"These amounts are not quantity × unit price, and are not entered (%1): %2",
             u"هذه المبالغ ليست الكمية × سعر الوحدة ولن تدخل (%1): %2"};
    const auto& [text, place] = placedAt(m_amount) < 0 ? std::pair(left, int(Left)) : std::pair(counted, m_amount);
    const auto across = std::ranges::find(m_places, place) - m_places.begin();
    const auto textOf = [&](size_t line) { return m_lines.all[line].value(across); };
    const auto isOther = [&, isLeft = place == Left](size_t line) {
        const Amount product = productOf(line, vat());
        return (isLeft || !product.isZero()) && !isBlank({textOf(line)}) && !isRounded(amountIn(textOf(line)), product);
    };
    return firstOf(text, said(isOther, [&](size_t line) { return figureText(textOf(line)); }));
}

QString ListProposal::total() const {
    std::vector<int> columns = filled();
    std::erase_if(columns, [this](int column) { return m_table.column(column).FooterKind != fkSum; });
    const auto totalOf = [this](int column) {
        Amount sum;
        for (const size_t line : rows()) sum += amountOrZero(textFor(line, column).value_or(QString()));
        const QString figure = shownFigure(m_table.column(column), FormatThousands(sum.text()));
        return titleOf(column) + QStringLiteral(": ") + figure;
    };
    return textsFrom(columns, totalOf).join(QStringLiteral("    "));
}

// Quantities that stand under the prices, say, or tomans in books of rials.
QStringList ListProposal::farPrices() const {
    const auto text = [this](size_t line) { return m_lines.all[line].value(placedAt(m_price)); };
    const auto known = [this](size_t line) { return m_known.prices.value(codeOf(keyOf(line))); };
    const auto isFar = [&](size_t line) {
        const auto& [cost, sale] = known(line);
        const Amount here = amountIn(text(line)), far(5);
        const auto [least, most] = std::minmax({cost, sale});
        return std::min(here, least) > Amount() && (here > most * far || here * far < least);
    };
    return said(isFar, [&](size_t line) {
        const auto& [cost, sale] = known(line);
        return QStringLiteral("%1 %2 (%3)")
            .arg(m_known.names[codeOf(keyOf(line))], figureText(text(line)), figureText(cost.text()));
    });
}

// Titles above the figures that are entered tell their money, and so do signs beside them.
QString ListProposal::otherMoney() const {
    static const QRegularExpression noSign(QStringLiteral("\\P{Sc}+"));
    const QStringList told = textsFrom(filled(), [this](int column) {
        const QString signs = textsOf(placedAt(column)).join(QString()).remove(noSign);
        return QStringList{m_lines.titles.value(placedAt(column)), signs};
    });
    return m_currency.isEmpty() ? m_window.otherMoney(m_lines.head + told) : QString();
}

// A list of three months goes into a paper of one day.
QStringList ListProposal::otherDays() const {
    const QString& own = m_window.day;
    return textsFrom(waiting(Holds::Days), [&](int across) {
        const auto day = [&](size_t line) { return dayIn(m_lines.all[line][across].simplified()); };
        return said([&](size_t line) { return !own.isEmpty() && !QSet{QString(), own}.contains(day(line)); }, day);
    });
}

// A list of several customers goes into a paper of one. Only accounts of his group are told: the others are banks and
// tills. A row number or a quantity may be somebody's short code.
QStringList ListProposal::otherParties() const {
    const QString party = m_window.party, group = party.left(3);
    return textsFrom(waiting(Holds::Texts), [&](int across) {
        const KnownTexts accounts = m_window.inBooks(nullptr, textsOf(across));
        const auto name = [&](size_t line) { return m_lines.all[line][across].simplified(); };
        const auto code = [&](size_t line) { return accounts.codes.value(bareName(name(line))); };
        return said([&](size_t line) { return code(line) != party && code(line).left(3) == group; }, name);
    });
}

// "1.250" in books with cents. What a spreadsheet has worked out is seldom below a thousand.
QStringList ListProposal::perhapsThousands() const {
    static const QRegularExpression thousands(QStringLiteral("\\A\\D*[1-9]\\d{0,2}\\.\\d{3}\\D*\\z"));
    return entered([this](size_t line, int column) {
        const QString text = latinDigits(m_lines.all[line].value(placedAt(column))), taken = figureText(text);
        return m_table.column(column).ColumnType == EtCurency && text.contains(thousands) && taken.contains(u'.');
    });
}

// A total that the goods above it don't come to: a discount or the freight isn't entered with them.
QString ListProposal::otherTotal() const {
    const auto amount = [this](size_t line) { return amountIn(m_lines.all[line].value(placedAt(m_amount))); };
    const auto lines = std::views::iota(size_t(0), m_lines.all.size()) | std::views::reverse;
    const auto total =
        std::ranges::find_if(lines, [&](size_t line) { return isSum(m_lines.all[line]) && !amount(line).isZero(); });
    Amount sum;
    const auto isTheirs = [&](size_t line) {  // or that of the last goods
        sum += amount(line);
        return isRounded(amount(*total), sum) || isRounded(amount(*total), sum + sum * m_window.vat / Amount(100));
    };
    const std::vector<size_t> rows = this->rows();
    static constexpr Phrase otherSum{u"جمع فهرست %1 است و سطرهای آن %2", u"The list comes to %1, and its rows to %2",
                                     u"مجموع القائمة %1 ومجموع أسطرها %2"};
    if (total == lines.end() || std::ranges::any_of(rows | std::views::reverse, isTheirs)) return {};
    return otherSum.text().arg(FormatThousands(amount(*total).text()), FormatThousands(sum.text()));
}

QStringList ListProposal::warnings() const {
    static constexpr Phrase unknown{u"پیدا نشد یا بیش از یکی است (%1): %2", u"Not found, or more than one (%1): %2",
                                    u"غير موجود أو أكثر من واحد (%1): %2"},
        others{u"نام این کدها اینجا چیز دیگری است (%1): %2", u"These codes have other names here (%1): %2",
               u"لهذه الرموز أسماء أخرى هنا (%1): %2"},
        unfit{
            u"بعضی از خانه ها با ستون خود جور نیست و خوانده نمی‌شود (%1): %2",
            u"Some cells do not fit their column, and are not taken (%1): %2",
            u"بعض الخلايا لا تناسب عمودها ولا تؤخذ (%1): %2"},
        openVat{
            u"معلوم نیست مبلغ‌ها با ارزش افزوده است یا نه. اگر هست، پایین تیک بزنید",
            u"The list doesn't say whether its amounts include VAT. If they do, tick it below",
            u"لا تبين القائمة هل المبالغ تشمل الضريبة. إن كانت تشملها فضع العلامة أدناه"};
    static constexpr Phrase shared{
        u"چند نفر یا کالا این نام را دارد (%1): %2. کسی که دو بار انتخاب شود سطرهای دیگر را هم می‌گیرد",
        u"Several have this name (%1): %2. Whoever is chosen twice gets its other lines, too",
        u"أكثر من واحد بهذا الاسم (%1): %2. من تختاره مرتين يأخذ بقية أسطره أيضا"},
        days{u"این تاریخ‌ها وارد نمی‌شود (%1): %2", u"These days are not entered (%1): %2",
             u"هذه التواريخ لا تدخل (%1): %2"},
        parties{
            u"این سطرها مال دیگری است و به حساب طرف این برگه می‌رود (%1): %2",
            u"These lines are somebody else's, and go to the party of this document (%1): %2",
            u"هذه الأسطر لطرف آخر وتدخل على طرف هذا المستند (%1): %2"},
        thousands{u"این مبلغ‌ها شاید هزارگان باشد (%1): %2",
                  u"These amounts may be thousands (%1): %2", u"قد تكون هذه المبالغ بالآلاف (%1): %2"};
    static constexpr Phrase begins{
        u"این سطر عنوان ستون‌ها شمرده شد. خودش و سطرهای بالایش وارد نمی‌شود (%1): %2",
        u"This line was read as titles. It and those above it are not entered (%1): %2",
        u"عُد هذا السطر عناوين للأعمدة، ولن يدخل هو وما فوقه (%1): %2"},
        far{u"این قیمت‌ها از قیمت‌های دفتر بسیار دور است (%1): %2",
            u"These prices are far from those in the books (%1): %2",
            u"هذه الأسعار بعيدة جدا عن أسعار الدفاتر (%1): %2"};
    const auto named = std::bind_front(&ListProposal::keyOf, this);
    const QStringList several = said(std::bind_front(&ListProposal::isShared, this), named);
    QStringList missing = said(std::bind_front(&ListProposal::isUnknown, this), named);
    missing.removeIf([&](const QString& name) { return several.contains(name); });
    QStringList lines{firstOf(begins, namedInTitles()),
                      firstOf(unknown, missing),
                      firstOf(others, namedOtherwise()),
                      firstOf(shared, several),
                      firstOf(unfit, notTaken()),
                      firstOf(days, otherDays()),
                      firstOf(parties, otherParties()),
                      firstOf(thousands, perhapsThousands()),
                      otherTotal(),
                      otherAmounts(),
                      otherMoney(),
                      firstOf(far, farPrices()),
                      m_isVatOpen ? openVat.text() : QString()};
    lines.removeAll(QString());
    return lines;
}

// A name alone changes nothing in rows that are there already.
bool ListProposal::entersNothing() const {
    return std::ssize(filled()) <= m_areGiven;
}

// Only what is certain in all columns, and was taken so before, comes in unseen. So do a single line, and names with
// the one figure that their rows take.
bool ListProposal::mustBeSeen() const {
    const bool isPlain = m_places.size() == 2 && std::ranges::count(m_places, 0) == 0 && freeFor(1).empty(),
               isKnown = m_wasSeen || m_lines.all.size() == 1 || (isPlain && m_chosen.empty()),
               isClear =
                   isKnown && !entersNothing() && nextOpen(0) < 0 && warnings().size() == int(!notTaken().isEmpty());
    return m_isFile || (m_places.size() > 1 && !(isClear && standing().isEmpty()));
}

// ---- which rows the lines name

int ListProposal::nameOf(int column) const {
    const TZyColumn* beside = m_table.ColumnByCol(m_table.realCol(column) + 1);
    return isKnownText(beside) ? beside->index() : column;
}

bool ListProposal::mayChange(int row) const {
    const RowState state = m_table.rowState(row);
    return !state.Hidden && state.CanEdit && !m_table.isLocked(row);
}

// Whoever has gone to a row to paste a single line means that row.
bool ListProposal::namesRows() const {
    const bool isOverRow = m_lines.all.size() == 1 && m_window.hasChosenRow && !m_areGiven &&
                           !waitsForTyping(m_table, m_table.currentRow());
    return m_places.size() > 1 && placedAt(m_key) >= 0 && m_areRows && !isOverRow;
}

std::vector<int> ListProposal::rowsNamed() const {
    return rowsNamedBy(rows());
}

// Rows that he has typed, and may change. A preset till is none.
std::vector<int> ListProposal::ownRows() const {
    const auto all = std::views::iota(1, m_table.rowCount());
    std::vector<int> rows(all.begin(), all.end());
    std::erase_if(rows, [this](int row) { return !mayChange(row) || isUntouched(m_table, row); });
    return rows;
}

// A line means the row with its name and all its texts, else the first one with its name: a parent pays for two
// children. In another store it is another row. A name that several accounts have means the row that already has it: he
// has chosen whom it stands for there.
std::vector<int> ListProposal::rowsNamedBy(const std::vector<size_t>& lines) const {
    std::vector<int> found(lines.size());
    if (!namesRows()) return found;
    std::vector<int> texts = m_targets, keys = m_keys;
    keys.push_back(m_table.fieldIndex(u"AnbarColCode"));
    std::erase_if(texts, [this](int column) { return takesNumbers(m_table.column(column)); });
    QHash<QString, QList<int>> byName;  // rows; also by the names of their codes
    for (const int row : ownRows())
        for (const int column : QSet{m_key, m_areGiven ? m_key : nameOf(m_key)})
            byName[bareName(m_table.cell(column, row))] << row;
    byName.remove(QString());
    QSet<int> taken;
    for (const std::vector<int>& columns : {texts, keys})
        for (size_t at = 0; at < lines.size(); ++at) {
            const auto text = [&](int column) { return bareName(textFor(lines[at], column).value_or(QString())); };
            const auto isSaid = [&](int column, int row) {
                const QSet own{bareName(m_table.cell(column, row)), bareName(m_table.cell(nameOf(column), row))};
                return placedAt(column) < 0 || own.contains(text(column));
            };
            const QList<int> rows = byName.value(text(m_key));
            const auto row = std::ranges::find_if(rows, [&](int of) {
                const auto isSame = [&](int column) { return isSaid(column, of); };
                return (m_areGiven || !taken.contains(of)) && std::ranges::all_of(columns, isSame);
            });
            if (row != rows.end() && found[at] == 0) taken << (found[at] = *row);
        }
    return found;
}

QStringList ListProposal::namesOfRows(const std::vector<int>& rows) const {
    return textsFrom(rows, [this](int row) {
        return textsFrom(m_keys, [&](int key) { return m_table.cell(nameOf(key), row).simplified(); }).join(u' ');
    });
}

// A list that names none of the rows is the next page, but for a paper from the books, which may be last month's. Where
// rows can't repeat, as in a count, it goes on there, too. Of a file only what it lacks is told.
QStringList ListProposal::standing() const {
    if (m_areGiven || m_wentBelow || m_window.isUntyped || !namesRows()) return {};
    if (m_isFile) return lacking();
    const std::vector<int> named = rowsNamed();
    const bool isNextPage = (m_table.Modify || !m_window.keys.empty()) && named == std::vector<int>(named.size());
    return namesOfRows(isNextPage ? std::vector<int>() : ownRows());
}

// Behind a corrected code the row with the former one would stay unseen.
QStringList ListProposal::lacking() const {
    const std::vector<int> named = rowsNamed();
    std::vector<int> rows = ownRows();
    std::erase_if(rows, [&](int row) { return std::ranges::count(named, row) > 0; });
    return namesOfRows(rows);
}

std::vector<RowsThere> ListProposal::ways() const {
    if (m_isFile || !m_window.keys.empty()) return {RowsThere::Corrected, RowsThere::Replaced};
    return {RowsThere::Below, RowsThere::Corrected, RowsThere::Replaced};
}

// ---- lists below the same titles

namespace {

QString fingerprint(const QString& text) {
    return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex());
}

}  // namespace

QString ListProposal::memory() const {
    return m_window.name + u'/' + fingerprint(m_lines.titles.join(u'\t'));
}

// Columns with texts, the tick for VAT, and where each column goes, with "!" if he has said so himself.
QStringList ListProposal::described() const {
    QStringList parts{QString(), m_isVatSaid ? QString::number(m_includesVat) : QString()};
    for (int across = 0; across < int(m_places.size()); ++across) {
        parts[0] += QString::number(!textsOf(across).isEmpty());
        const bool isChosen = std::ranges::count(m_chosen, std::pair(across, placeOf(across))) > 0;
        parts << QString(isChosen, u'!') + m_table.column(std::max(placeOf(across), 0)).FieldName;
    }
    return parts;
}

// Whoever took names alone may have overlooked that the figures have no column, and is shown the next such list.
void ListProposal::remember() const {
    const QString parts = (described() << fingerprint(m_text)).join(u'|');
    if (!m_lines.titles.isEmpty()) setSetting(QStringLiteral("PastedLists"), memory(), parts);
}

// What he chose for the last list with these titles is proposed, unless other columns have texts now, such as the next
// month's. A list isn't shown again if nothing of it was chosen, and all of it goes where it went. Whoever pastes the
// very same one may want to mend a column.
void ListProposal::recall() {
    const QStringList parts = setting(QStringLiteral("PastedLists"), memory()).split(u'|');
    const bool isAlike = parts[0] == described()[0];
    for (int across = 0; across < int(m_columns.size()) && isAlike; ++across)
        if (const QString field = parts.value(across + 2); field.startsWith(u'!'))
            m_recalled.emplace_back(across, std::max(m_table.fieldIndex(field.mid(1)), 0));
    m_chosen = m_recalled;
    m_isVatSaid = isAlike && !parts.value(1).isEmpty();
    m_includesVat = parts.value(1) == u"1";
    propose();
    const bool isSame = (described() << parts.last()) == parts && parts.last() != fingerprint(m_text);
    m_wasSeen = m_isCopy || (isSame && m_chosen.empty() && !m_isVatSaid);
}

QStringList ListProposal::asLastTime() const {
    static constexpr Phrase from{u"«%1» مانند بار پیش از «%2» می‌آید",
                                 u"%1 comes from \"%2\", as last time", u"يأتي «%1» من «%2» كالمرة السابقة"},
        out{u"«%2» مانند بار پیش وارد نمی‌شود", u"\"%2\" is left out, as last time",
            u"يُترك «%2» كالمرة السابقة"};
    QStringList lines;
    for (const auto& [across, column] : m_recalled)
        if (std::ranges::count(m_chosen, std::pair(across, column)) > 0)
            lines << (column > 0 ? from : out).text().arg(titleOf(column), nameOfColumn(across));
    return lines;
}
