// What the user sees of a list before it is entered, which rows its lines name, and where the columns of the last list
// with these titles went.
#include "session/SettingsFile.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QCryptographicHash>

#include <algorithm>

QStringList titlesOn(const GridTable& table) {
    QStringList titles;
    for (const int index : table.screenColumns()) titles << table.column(index).Title.simplified();
    return titles;
}

QString firstOf(const Phrase& text, QStringList found) {
    constexpr int most = 6;
    found.removeDuplicates();
    return found.isEmpty() ? QString() : text.text().arg(found.size()).arg(found.mid(0, most).join(", "));
}

QString ListProposal::titleOf(int column) const {
    return column > 0 ? m_table.column(column).Title.simplified() : QStringLiteral("–");
}

QString ListProposal::nameOfColumn(int across) const {
    const QString title = m_lines.titles.value(across).simplified();
    return title.isEmpty() ? textsOf(across).value(0) : title;
}

std::vector<int> ListProposal::open() const {
    std::vector<int> open;
    for (int across = 0; across < int(m_places.size()); ++across)
        if (placeOf(across) == Open) open.push_back(across);
    return open;
}

// Figures are written as in all windows: here a wrong zero must be seen.
QString ListProposal::shownText(size_t line, int across) const {
    const QString text = m_lines.all[line][across].simplified();
    const bool isFigure = m_columns[size_t(across)].holds == Holds::Figures && !amountIn(text).isZero();
    return isFigure ? FormatThousands(amountIn(text).text()) : text;
}

// What a row needs decides: a price list with what was ordered has prices in all lines. A text that is no number stays,
// so that he reads it in red.
bool ListProposal::hasFigure(size_t line) const {
    bool isThere = false;
    for (const int target : m_targets) {
        const int across = placedAt(target);
        if (across < 0 || target == m_key || !takesNumbers(m_table.column(target))) continue;
        const std::optional<QString> value = valueOf(line, across);
        const bool isZero = value && amountOrZero(*value).isZero();  // of goods 0 is a count
        if (!m_table.column(target).IsNull) return !isZero || (m_amount >= 0 && !value->isEmpty());
        isThere |= !value || !value->isEmpty();
    }
    return isThere;
}

// Sums without a word and remarks have no code where each row needs one. Members who haven't paid and goods that nobody
// has ordered have no figure, and count only where they correct a row. In cells without codes blanks keep their place.
std::vector<size_t> ListProposal::rows() const {
    std::vector<size_t> lines = m_lines.rows;
    if (placedAt(m_key) < 0 || m_places.size() == 1 || m_window.isUntyped) return lines;
    if (!m_table.column(m_key).IsNull)
        std::erase_if(lines, [this](size_t line) { return keyOf(line).trimmed().isEmpty(); });
    const auto hasNone = [this](size_t line) { return !hasFigure(line); };
    if (!m_known.areCodes || std::ranges::all_of(lines, hasNone) || std::ranges::none_of(lines, hasNone)) return lines;
    QSet<size_t> correcting;
    const std::vector<int> named = rowsThere == RowsThere::Below ? std::vector<int>(lines.size()) : rowsNamedBy(lines);
    for (size_t at = 0; at < lines.size(); ++at)
        if (named[at] > 0) correcting << lines[at];
    std::erase_if(lines, [&](size_t line) { return hasNone(line) && !correcting.contains(line); });
    return lines;
}

std::optional<QString> ListProposal::valueOf(size_t line, int across) const {
    const TZyColumn& column = m_table.column(placeOf(across));
    const QString& text = m_lines.all[line][across];
    if (column.index() == m_key && m_known.areCodes && !codeOf(keyOf(line)).isEmpty()) return codeOf(keyOf(line));
    return listedText(m_table, column, text);
}

// Accounts stand on one side at the end, whatever was debited and credited. A voucher's lines keep their sides.
bool ListProposal::isBalance(int column) const {
    const bool isSide = column == m_debit || column == m_credit;
    return isSide && m_debit > 0 && m_credit > 0 && !m_window.hasOneSide && placedAt(m_debit) + placedAt(m_credit) > -2;
}

std::vector<int> ListProposal::filled() const {
    std::vector<int> columns = m_targets;
    std::erase_if(columns, [this](int column) { return placedAt(column) < 0 && !isBalance(column); });
    return columns;
}

bool ListProposal::says(size_t line, int column) const {
    const auto hasText = [&](int side) { return !m_lines.all[line].value(placedAt(side)).trimmed().isEmpty(); };
    if (column == m_key) return !keyOf(line).trimmed().isEmpty();
    return isBalance(column) ? hasText(m_debit) || hasText(m_credit) : hasText(column);
}

std::optional<QString> ListProposal::textFor(size_t line, int column) const {
    if (!isBalance(column)) return valueOf(line, placedAt(column));
    const auto on = [&](int side) { return amountIn(m_lines.all[line].value(placedAt(side))); };
    const auto isUnfit = [&](int side) { return placedAt(side) >= 0 && !valueOf(line, placedAt(side)); };
    if (isUnfit(m_debit) || isUnfit(m_credit)) return {};
    const Amount balance = column == m_debit ? on(m_debit) - on(m_credit) : on(m_credit) - on(m_debit);
    return balance > Amount() ? FormatThousands(balance.text()) : QString();
}

bool ListProposal::isUnknown(size_t line) const {
    return m_known.areCodes && !keyOf(line).trimmed().isEmpty() && codeOf(keyOf(line)).isEmpty();
}

bool ListProposal::isShared(size_t line) const {
    const auto isName = [name = bareName(keyOf(line))](const QString& known) { return bareName(known) == name; };
    return std::ranges::count_if(m_known.names, isName) > 1;
}

QString ListProposal::nameIn(size_t line) const {
    const QString beside = m_lines.all[line].value(m_names).simplified();
    return beside.isEmpty() || !isWrittenCode(keyOf(line)) ? keyOf(line).simplified() : beside;
}

// "103002 Sara (Reza)", where the list has another name beside the code.
QStringList ListProposal::namedOtherwise() const {
    const int names = m_names >= 0 && placeOf(m_names) > 0 ? -1 : m_names;  // notes, say
    return said([&](size_t line) {
        const QString text = m_lines.all[line].value(placedAt(m_key)), code = codeOf(text),
                      name = m_known.names.value(code), beside = m_lines.all[line].value(names);
        const bool isOther = isWrittenCode(text) && areOtherNames(name, beside);
        return isOther ? QStringLiteral("%1 %2 (%3)").arg(code, name, beside.trimmed()) : QString();
    });
}

QStringList ListProposal::said(const std::function<QString(size_t line)>& of) const {
    QStringList texts;
    for (const size_t line : rows()) texts << of(line);
    texts.removeAll(QString());
    return texts;
}

QStringList ListProposal::notTaken() const {
    QStringList texts;
    for (const size_t line : rows())
        for (const int target : m_targets)
            if (const int across = placedAt(target); across >= 0 && !valueOf(line, across))
                texts << m_lines.all[line][across];
    return texts;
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
    const int own = placedAt(m_amount);
    const auto& [text, across] = own < 0 ? std::pair(left, m_leftAmounts) : std::pair(counted, own);
    const auto unlikeProduct = [this, own, across = across](size_t line) {
        const Amount amount = amountIn(m_lines.all[line].value(across)), product = productOf(line, vat());
        const bool isClear = (own >= 0 && product.isZero()) || isRounded(amount, product);
        return isClear ? QString() : FormatThousands(amount.text());
    };
    return firstOf(text, said(unlikeProduct));
}

QString ListProposal::total() const {
    QStringList totals;
    for (const int target : m_targets) {
        const int across = placedAt(target);
        if (across < 0 || m_table.column(target).FooterKind != fkSum) continue;
        Amount sum;
        for (const size_t line : rows()) sum += amountIn(m_lines.all[line][across]);
        totals << titleOf(target) + QStringLiteral(": ") + FormatThousands(sum.text());
    }
    return totals.join(QStringLiteral("    "));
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
    const auto unknownKey = [this](size_t line) { return isUnknown(line) ? keyOf(line) : QString(); };
    QStringList lines{firstOf(unknown, said(unknownKey)), firstOf(others, namedOtherwise()), firstOf(unfit, notTaken()),
                      otherAmounts(), m_isVatOpen ? openVat.text() : QString()};
    lines.removeAll(QString());
    return lines;
}

bool ListProposal::mustBeSeen() const {
    const auto takesFigure = [this](int target) {
        const TZyColumn& column = m_table.column(target);
        return takesNumbers(column) && !column.ReadOnly && !isOfSomeShops(column);
    };
    const bool isPlain = m_places.size() == 2 && std::ranges::find(m_places, 0) == m_places.end() &&
                         std::ranges::count_if(m_targets, takesFigure) == 1 && m_chosen.isEmpty(),
               isClear = m_lines.all.size() == 1 || isPlain || m_wasSeen;
    const bool isDoubtful = !(isClear && warnings().size() == int(!notTaken().isEmpty()));
    return m_isFile || !standing().isEmpty() || !open().empty() || (m_places.size() > 1 && isDoubtful);
}

bool ListProposal::bringsNamesOnly() const {
    return std::ranges::all_of(m_places, [this](int column) { return column == 0 || column == m_key; });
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
    return m_places.size() > 1 && placedAt(m_key) >= 0 && (m_targets.front() == m_key || m_isNamedAnew) && !isOverRow;
}

std::vector<int> ListProposal::rowsNamed() const {
    return rowsNamedBy(rows());
}

// A line means the row with its name and all its texts, else the first one with its name: a parent pays for two
// children. In another store it is another row. A name that several accounts have means the row that already has it: he
// has chosen whom it stands for there. What nobody has typed, such as a preset till, names no row.
std::vector<int> ListProposal::rowsNamedBy(const std::vector<size_t>& lines) const {
    std::vector<int> found(lines.size());
    if (!namesRows()) return found;
    std::vector<int> keys = m_window.keys.empty() ? std::vector{m_key} : m_window.keys, texts;
    keys.push_back(m_table.fieldIndex(u"AnbarColCode"));
    std::erase_if(keys, [this](int column) { return placedAt(column) < 0; });
    std::ranges::copy_if(m_targets, std::back_inserter(texts),
                         [this](int target) { return placedAt(target) >= 0 && !takesNumbers(m_table.column(target)); });
    QHash<QString, QList<int>> byName;  // rows; also by the names of their codes
    for (const int row : m_table.dataRows())
        if (mayChange(row) && !isUntouched(m_table, row))
            for (const int column : QSet{m_key, m_areGiven ? m_key : nameOf(m_key)})
                byName[bareName(m_table.cell(column, row))] << row;
    QSet<int> taken;
    for (const std::vector<int>& columns : {texts, keys})
        for (size_t at = 0; at < lines.size(); ++at) {
            const auto isSaid = [&](int column, int row) {
                const QString text = bareName(valueOf(lines[at], placedAt(column)).value_or(QString()));
                return text == bareName(m_table.cell(column, row)) ||
                       text == bareName(m_table.cell(nameOf(column), row));
            };
            const QString name = bareName(valueOf(lines[at], placedAt(m_key)).value_or(QString()));
            const QList<int> rows = name.isEmpty() || found[at] > 0 ? QList<int>() : byName.value(name);
            const auto row = std::ranges::find_if(rows, [&](int of) {
                return !taken.contains(of) &&
                       std::ranges::all_of(columns, [&](int column) { return isSaid(column, of); });
            });
            if (row == rows.end()) continue;
            found[at] = *row;
            if (!m_areGiven) taken << *row;
        }
    return found;
}

// A list that names none of the rows is the next page, but for a paper from the books, which may be last month's. Where
// rows can't repeat, as in a count, it goes on there, too. Of a file only what it lacks is told.
QStringList ListProposal::standing() const {
    const std::vector<int> named = rowsNamed();
    const bool isNextPage =
        !m_isFile && (m_table.Modify || !m_window.keys.empty()) && named == std::vector<int>(named.size());
    if (m_areGiven || m_wentBelow || m_window.isUntyped || isNextPage || !namesRows()) return {};
    const auto hasFigures = [this](int row) {
        return m_isFile || std::ranges::any_of(m_targets, [&](int target) {
                   return takesNumbers(m_table.column(target)) && !amountOrZero(m_table.cell(target, row)).isZero();
               });
    };
    QStringList names;
    for (const int row : m_table.dataRows()) {
        if (!mayChange(row) || isUntouched(m_table, row) || !hasFigures(row)) continue;
        if (m_isFile && std::ranges::count(named, row)) continue;
        QStringList name;
        for (const int key : m_window.keys.empty() ? std::vector{m_key} : m_window.keys)
            name << m_table.cell(nameOf(key), row).simplified();
        names << name.join(u' ');
    }
    return names;
}

// A file that lacks rows and brings others: somebody may have corrected a code in it. Then both would stay.
bool ListProposal::mayBeRenamed() const {
    return !standing().isEmpty() && std::ranges::count(rowsNamed(), 0) > 0;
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

// Whoever took names alone may have overlooked that the figures have no column, and is shown the next such list. "!" is
// before what he has chosen himself, "-" behind a column that had no figures.
void ListProposal::remember() const {
    QStringList fields{fingerprint(m_text), m_isVatSaid ? QString::number(m_includesVat) : QString()};
    for (int across = 0; across < int(m_places.size()); ++across)
        fields << QStringLiteral("%1%2%3").arg(m_chosen.contains(across) ? u"!" : u"",
                                               m_table.column(std::max(placeOf(across), 0)).FieldName,
                                               textsOf(across).isEmpty() ? u"-" : u"");
    if (!m_lines.titles.isEmpty() && !m_window.name.isEmpty() && !bringsNamesOnly())
        setSetting(QStringLiteral("PastedLists"), memory(), fields.join(u'|'));
}

// What he chose for the last list with these titles is proposed, unless a column has figures that had none then, such
// as the next month's. A list isn't shown again if nothing of it was chosen, and all of it goes where it went. Whoever
// pastes the very same one may want to mend a column.
void ListProposal::recall() {
    const QStringList fields = setting(QStringLiteral("PastedLists"), memory()).split(u'|');
    const bool isKnown = fields.size() == qsizetype(m_columns.size()) + 2;
    bool hasNews = false;
    std::vector<int> places;
    for (int across = 0; across < int(m_columns.size()) && isKnown; ++across) {
        QString field = fields[across + 2];
        hasNews |= field.endsWith(u'-') && !textsOf(across).isEmpty();
        const bool isChosen = field.startsWith(u'!');
        places.push_back(std::max(m_table.fieldIndex(field.remove(u'!').remove(u'-')), 0));
        if (isChosen) m_recalled[across] = places.back();
    }
    if (hasNews) m_recalled.clear();
    m_chosen = m_recalled;
    m_isVatSaid = isKnown && !fields[1].isEmpty();
    m_includesVat = m_isVatSaid && fields[1] == u"1";
    propose();
    const bool isSame = isKnown && places == m_places && fields[0] != fingerprint(m_text);
    m_wasSeen = !m_isVatSaid && m_chosen.isEmpty() && (isSame || m_isCopy);
}

QStringList ListProposal::asLastTime() const {
    static constexpr Phrase from{u"«%1» مانند بار پیش از «%2» می‌آید",
                                 u"%1 comes from \"%2\", as last time", u"يأتي «%1» من «%2» كالمرة السابقة"},
        out{u"«%2» مانند بار پیش وارد نمی‌شود", u"\"%2\" is left out, as last time",
            u"يُترك «%2» كالمرة السابقة"};
    QStringList lines;
    for (int across = 0; across < int(m_places.size()); ++across)
        if (m_recalled.contains(across) && m_recalled[across] == m_chosen.value(across, Open))
            lines << (placeOf(across) > 0 ? from : out).text().arg(titleOf(placeOf(across)), nameOfColumn(across));
    return lines;
}
