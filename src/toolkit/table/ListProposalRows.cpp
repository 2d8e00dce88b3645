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

// Sums without a word and remarks have no code where each row needs one. In cells without codes blanks keep their
// place.
std::vector<size_t> ListProposal::rows() const {
    const int key = placedAt(m_key);
    std::vector<size_t> lines = m_lines.rows;
    if (key >= 0 && m_places.size() > 1 && !m_table.column(m_key).IsNull && !m_isFile)
        std::erase_if(lines, [&](size_t line) { return m_lines.all[line][key].trimmed().isEmpty(); });
    return lines;
}

std::optional<QString> ListProposal::valueOf(size_t line, int across) const {
    const TZyColumn& column = m_table.column(placeOf(across));
    const QString& text = m_lines.all[line][across];
    if (column.index() == m_key && m_known.areCodes && !codeOf(keyOf(line)).isEmpty()) return codeOf(keyOf(line));
    return listedText(m_table, column, text);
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
        const QString amount = m_lines.all[line].value(across);
        const Amount product = productOf(line, vat());
        return (own >= 0 && product.isZero()) || isRounded(amountIn(amount), product) ? QString() : amount;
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
            u"بعض الخلايا لا تناسب عمودها ولا تؤخذ (%1): %2"};
    QStringList lines{firstOf(unknown, notFound()), firstOf(others, namedOtherwise()), firstOf(unfit, notTaken()),
                      otherAmounts()};
    lines.removeAll(QString());
    return lines;
}

bool ListProposal::mustBeSeen() const {
    const auto takesFigure = [this](int target) {
        const TZyColumn& column = m_table.column(target);
        return takesNumbers(column) && !column.ReadOnly && !isOfSomeShops(column);
    };
    const bool isPlain = m_places.size() == 2 && std::ranges::find(m_places, 0) == m_places.end() &&
                         std::ranges::count_if(m_targets, takesFigure) == 1,
               isClear = m_lines.all.size() == 1 || isPlain || m_wasSeen;
    const QString doubts = (notFound() + namedOtherwise()).join(QString()) + otherAmounts();
    return !standing().isEmpty() || (m_places.size() > 1 && !(isClear && doubts.isEmpty()));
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
    const bool isFirst = !m_targets.empty() && m_targets.front() == m_key;  // some windows take pictures alone
    return m_places.size() > 1 && placedAt(m_key) >= 0 && isFirst && !isOverRow;
}

// A name that several accounts have means the row that already has it: he has chosen whom it stands for there.
std::vector<int> ListProposal::rowsNamed() const {
    const std::vector<size_t> lines = rows();
    std::vector<int> found(lines.size());
    const std::vector<int> keys = m_window.keys.empty() ? std::vector{m_key} : m_window.keys;
    if (!namesRows()) return found;
    QList<QStringList> names;
    for (const size_t line : lines) {
        names << QStringList();
        for (const int key : keys)
            if (const int across = placedAt(key); across >= 0)
                names.back() << bareName(valueOf(line, across).value_or(QString()));
    }
    const QSet<QStringList> called(names.begin(), names.end());
    QHash<QStringList, QList<int>> byName;
    for (const int row : m_table.dataRows()) {
        const QStringList own{bareName(m_table.cell(nameOf(m_key), row))};
        QStringList name;
        for (const int key : keys) name << bareName(m_table.cell(key, row));
        if (mayChange(row) && !name.front().isEmpty()) byName[m_areGiven || called.contains(name) ? name : own] << row;
    }
    for (size_t at = 0; at < found.size(); ++at)
        if (QList<int>& named = byName[names[qsizetype(at)]]; !named.isEmpty())
            found[at] = m_areGiven ? named.front() : named.takeFirst();
    return found;
}

// A list that names none of the rows is the next page, but for a paper from the books, which may be last month's. Where
// rows can't repeat, as in a count, it goes on there, too.
QStringList ListProposal::standing() const {
    const bool isNextPage =
        (m_table.Modify || !m_window.keys.empty()) && rowsNamed() == std::vector<int>(rows().size());
    if (m_areGiven || m_wentBelow || m_isFile || isNextPage || !namesRows()) return {};
    const auto hasFigures = [this](int row) {
        return std::ranges::any_of(m_targets, [&](int target) {
            return takesNumbers(m_table.column(target)) && !amountOrZero(m_table.cell(target, row)).isZero();
        });
    };
    QStringList names;
    for (const int row : m_table.dataRows())
        if (mayChange(row) && hasFigures(row)) names << m_table.cell(nameOf(m_key), row).simplified();
    return names;
}

std::vector<RowsThere> ListProposal::ways() const {
    if (!m_window.keys.empty()) return {RowsThere::Corrected, RowsThere::Replaced};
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

// Whoever took names alone may have overlooked that the figures have no column, and is shown the next such list.
void ListProposal::remember() const {
    QStringList fields{fingerprint(m_text), includesVat ? QStringLiteral("vat") : QString()};
    for (const int place : m_places) fields << m_table.column(place).FieldName;
    if (!m_lines.titles.isEmpty() && !m_window.name.isEmpty() && !bringsNamesOnly())
        setSetting(QStringLiteral("PastedLists"), memory(), fields.join(u'|'));
}

// False: nothing is remembered, or this very list was taken last. Whoever pastes that again may want to mend a column.
bool ListProposal::takeRemembered() {
    const QStringList fields = setting(QStringLiteral("PastedLists"), memory()).split(u'|');
    if (fields.size() != qsizetype(m_places.size()) + 2) return false;
    includesVat = !fields[1].isEmpty();
    for (int across = 0; across < int(m_places.size()); ++across)
        m_places[size_t(across)] = std::max(m_table.fieldIndex(fields[across + 2]), 0);
    return fields[0] != fingerprint(m_text);
}
