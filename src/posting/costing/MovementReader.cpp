#include "posting/costing/MovementReader.h"

#include "catalog/OwnQueries.h"
#include "posting/costing/StockCost.h"
#include "sqlserver/Error.h"
#include "sqlserver/Server.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>

namespace {

using Loaded = std::shared_ptr<const LoadedMovements>;

int openScopes = 0;

QHash<QString, Loaded>& remembered() {
    static QHash<QString, Loaded> movements;
    return movements;
}

QString statement(const MovementSource& source) {
    QStringList columns{QStringLiteral("FacCode"), QStringLiteral("AType"), QStringLiteral("FCount"),
                        QStringLiteral("FactorDate"), QStringLiteral("SanadYear")};
    const auto add = [&columns](const QString& name) {
        if (!columns.contains(name, Qt::CaseInsensitive)) columns << name;
    };
    add(source.priceColumn);
    if (!source.purchaseKind.isEmpty()) add(QStringLiteral("FiKharid"));
    if (source.lineTotals) add(QStringLiteral("Price"));
    if (source.signedCounts) add(QStringLiteral("FCountSign"));
    for (const QString& name : source.further) add(name);
    for (QString& name : columns) name = sqlserver::identifier(name);
    return QStringLiteral("Select ") + columns.join(u',') + QStringLiteral(" From ") + source.table +
           QStringLiteral(" Where ") + source.condition + QStringLiteral(" Order By ") + source.order;
}

}  // namespace

QString LoadedMovements::text(const Movement& movement, const QString& column) const {
    const int index = rows.columnIndex(column);
    if (index < 0)
        throw sqlserver::Error(sqlserver::ErrorKind::Name, QStringLiteral("Invalid column name '%1'.").arg(column));
    return rows.text(movement.record, index);
}

Loaded loadMovements(const MovementSource& source) {
    const QString text = statement(source);
    const QString key = text + u'\n' + source.priceColumn + u'\n' + source.purchaseKind;
    if (const Loaded known = remembered().value(key)) return known;

    const auto loaded = std::make_shared<LoadedMovements>();
    const sqlserver::ResultSet& rows = loaded->rows = companyRecords(text).rows();

    const int row = rows.columnIndex(u"FacCode"), kind = rows.columnIndex(u"AType"),
              count = rows.columnIndex(u"FCount"), year = rows.columnIndex(u"SanadYear"),
              price = rows.columnIndex(source.priceColumn), purchase = rows.columnIndex(u"FiKharid"),
              total = rows.columnIndex(u"Price"), sign = rows.columnIndex(u"FCountSign");
    const KindList purchaseKinds(source.purchaseKind);
    loaded->movements.resize(size_t(rows.rowCount()));
    const auto amount = [&rows](int record, int column) { return amountOrZero(rows.text(record, column)); };
    for (int record = 0; record < rows.rowCount(); ++record) {
        Movement& movement = loaded->movements[size_t(record)];
        movement.record = record;
        movement.kind = int(rows.number(record, kind));
        movement.row = int(rows.number(record, row));
        movement.year = int(rows.number(record, year));
        movement.count = amount(record, count);
        movement.price = amount(record, price);
        if (purchaseKinds.contains(movement.kind))
            if (const Amount cost = amount(record, purchase); !cost.isZero()) movement.price = cost;
        if (source.lineTotals) movement.total = amount(record, total);
        if (source.signedCounts) movement.signedCount = amount(record, sign);
    }
    if (openScopes > 0) remembered().insert(key, loaded);
    return loaded;
}

CostingScope::CostingScope() {
    ++openScopes;
}

CostingScope::~CostingScope() {
    if (--openScopes == 0) remembered().clear();
}
