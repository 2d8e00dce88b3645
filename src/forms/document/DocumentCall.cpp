#include "forms/document/DocumentCall.h"

#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noMoreRows{u"کاربر محترم تعداد اقلام برگه تکمیل می باشد",
                            u"The document is full. Put further rows into another one",
                            u"اكتمل عدد بنود المستند. سجل الباقي في مستند آخر"};

}  // namespace

DocumentCall::DocumentCall(Call& call)
    : Call(call), view(dynamic_cast<DocumentView&>(call.window)), state(view.state()), profile(view.traits()) {}

TZyColumn* DocumentCall::headerField(QStringView name) const {
    for (const auto key : {&TZyColumn::FieldName, &TZyColumn::DisplayName})
        for (int index = 0; index < form.MasterColumn.columnCount() && !name.isEmpty(); ++index)
            if (sameName(form.MasterColumn.column(index).*key, name)) return &form.MasterColumn.column(index);
    return nullptr;
}

bool DocumentCall::hasHeader(QStringView field) const {
    return headerField(field) != nullptr;
}

QString DocumentCall::header(QStringView field) const {
    const TZyColumn* found = headerField(field);
    return found ? found->Value().trimmed() : QString();
}

QString DocumentCall::savedHeader(QStringView field) const {
    const TZyColumn* found = headerField(field);
    return found ? view.savedHeader(*found).trimmed() : QString();
}

void DocumentCall::setHeader(QStringView field, const QString& text) const {
    if (TZyColumn* found = headerField(field)) found->setValue(text);
}

QString DocumentCall::titleOf(const QString& field) const {
    const TZyColumn* column = headerField(field);
    return column ? column->Title.trimmed() : field;
}

TZyQuery DocumentCall::query() const {
    return sourceQuery(form);
}

void DocumentCall::abandon() const {
    documentFlags().ScriptAlive = false;
}

QString kindCondition(int sType, int aType, int vType) {
    return sql("(SType=%n) And (AType=%n) And (VType=%n)", sType, aType, vType);
}

const TZyColumn* missingColumn(const GridTable& grid, int row, const DocumentProfile& profile) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (!mustBeFilled(column)) continue;
        const QString value = column.ValueRow(row).trimmed();
        if (value.isEmpty()) return &column;
        if (profile.zeroIsMissing && column.isNumber() && column.RowTops() == 0 && value == u"0") return &column;
    }
    return nullptr;
}

bool reachedRowLimit(const GridTable& grid) {
    const int limit = optionNumber(u"FactorCount");  // the limit counts the row of titles, too
    if (limit <= 0 || grid.rowCount() < limit) return false;
    ShowInfoBox(noMoreRows);
    return true;
}
