/*
 * Keeps slow sums out of a listing and adds them afterwards. The statement from without has nulls
 * in their place; once the grid is filled from it, expect notes which fields are due, and each
 * readSome fetches them for the next rows until it returns false. m_nextRow carries the position
 * from one call to the next, so expect has to come first for each new listing.
 */
#include "forms/accounts/browser/LateFigures.h"

#include "actions/engines/rows/Column.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int rowsAtOnce = 50;

}  // namespace

QStringList LateFigures::figuresOf(const QString& selectList) const {
    static const QStringList sums{"Mojodi", "MojodiK", "Mojodig", "MojodiRH"};
    if (m_table.stored().name() == m_table.name()) return {};
    QStringList figures = SplitText(selectList, u",");
    figures.removeIf([](const QString& field) { return !sums.contains(field, Qt::CaseInsensitive); });
    return figures;
}

QString LateFigures::without(const QString& statement, const QString& selectList, const QString& order) const {
    const QStringList figures = figuresOf(selectList);
    // The nulls replace a known beginning. A statement that doesn't start with exactly this select
    // list is returned unchanged.
    const QString start = sql("Select %c From", selectList);
    // An item such as "[Mojodi] Desc" is reduced to Mojodi before it is compared.
    const bool ordersByOne = std::ranges::any_of(SplitText(order, u","), [&](const QString& item) {
        return figures.contains(item.section(u' ', 0, 0).remove(u'[').remove(u']'), Qt::CaseInsensitive);
    });
    if (figures.isEmpty() || ordersByOne || !statement.startsWith(start)) return statement;
    QStringList fields = SplitText(selectList, u",");
    for (QString& field : fields)
        if (figures.contains(field)) field = sql("Null As %i", field);
    return sql("Select %c From", fields.join(u',')) + statement.mid(start.size());
}

void LateFigures::expect(const QString& selectList, const QString& codeColumn) {
    m_due = figuresOf(selectList);
    m_codeColumn = codeColumn;
    m_nextRow = 1;
}

// Groups and services have none: a 0 there would read as sold out.
bool LateFigures::readSome() {
    if (m_due.isEmpty()) return false;
    const Column code = Column::byField(m_grid, m_codeColumn);
    QHash<QString, int> rows;
    QStringList codes;
    for (; m_nextRow < m_grid.rowCount() && codes.size() < rowsAtOnce; ++m_nextRow) {
        rows[code.text(m_nextRow)] = m_nextRow;
        codes << sql("%s", code.text(m_nextRow));
    }
    TZyQuery figures = companyQuery();
    // Without codes the list after In would be empty, which isn't valid SQL.
    if (!codes.isEmpty())
        figures.ExecSQL(
            sql("Select %i,%c From %c m Where %i In (%c) And (Exists (Select s.MaterialCode From "
                "StockedGoods s Where s.MaterialCode=m.MaterialCode) Or Mojodi<>0)",
                m_codeColumn, m_due.join(u','), m_table.name(), m_codeColumn, codes.join(u',')));
    for (; !figures.atEnd(); figures.next())
        for (const QString& field : m_due)
            m_grid.SetByField(field, rows.value(figures.text(0).trimmed()), figures.text(field));
    if (m_nextRow < m_grid.rowCount()) return true;
    // From now on isDue denies every field and a further readSome returns at once. The footer
    // comes last because it needs the figures of all rows.
    m_due.clear();
    m_grid.CalCulateFooter();
    return false;
}

void LateFigures::readAll() {
    while (readSome()) {
    }
}
