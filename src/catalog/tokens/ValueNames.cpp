// Values by name, as stored scripts, formulas and statements ask for them. One row a place; reading and writing differ
// in places ("Top." reads by display name and writes by field name), because definitions rely on both.
#include "catalog/tokens/ValueNames.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/tokens/DateParts.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// A null read gives empty text and a null write does nothing, so a place can serve one direction
// only.
struct Place {
    QStringView prefix;
    QString (*read)(TFormInfo&, QStringView field);
    void (*write)(TFormInfo&, QStringView field, const QString& value);
    TDualList& (*items)() = nullptr;  // where its values lie, if they may be SQL
};

// Each row sets exactly one of number and text. readInfo() takes text when number is null, so a
// row with neither would fail there.
struct InfoField {
    QStringView name;
    int TFormInfo::* number;
    QString TFormInfo::* text;
    bool writable;
};

constexpr InfoField infoFields[] = {
    {u"Caption", nullptr, &TFormInfo::Caption, false},  // written to the window's title instead
    {u"AType", &TFormInfo::AType, nullptr, true},          {u"SType", &TFormInfo::SType, nullptr, true},
    {u"VType", &TFormInfo::VType, nullptr, true},          {u"ASType", &TFormInfo::ASType, nullptr, true},
    {u"VSType", &TFormInfo::VSType, nullptr, true},        {u"VVType", &TFormInfo::VVType, nullptr, true},
    {u"ATypeText", nullptr, &TFormInfo::ATypeText, false}, {u"STypeText", nullptr, &TFormInfo::STypeText, false},
    {u"VTypeText", nullptr, &TFormInfo::VTypeText, true},  {u"ObjectId", &TFormInfo::ObjectId, nullptr, false},
};

QString cellOfRow(GridTable& grid, int column) {
    // A cell is read only from a record grid whose current row is 1 or later; otherwise the
    // column's own value stands.
    if (grid.kind() != TableKind::RecordGrid || grid.currentRow() < 1) return grid.column(column).Value();
    return grid.cell(column, grid.currentRow());
}

TZyColumn* gridColumn(TFormInfo& form, QStringView displayName) {
    // Null without a grid or without such a column; readers then give empty text and writers do
    // nothing.
    return form.Grid ? form.Grid->ColumnByName(displayName) : nullptr;
}

QString readColumn(TFormInfo& form, QStringView displayName) {
    const TZyColumn* column = gridColumn(form, displayName);
    return column ? column->Value() : QString();
}
void writeColumn(TFormInfo& form, QStringView displayName, const QString& value) {
    if (TZyColumn* column = gridColumn(form, displayName)) column->setValue(value);
}
void writeField(TFormInfo& form, QStringView field, const QString& value) {
    if (!form.Grid) return;
    // The cell is written first, since showCellOnPanel() reads it back from the grid.
    form.Grid->SetByField(field, form.Grid->currentRow(), value);
    showCellOnPanel(*form.Grid, field);
}

QString readMaster(TFormInfo& form, QStringView displayName) {
    const TZyColumn* column = form.MasterColumn.ColumnByName(displayName);
    return column ? column->Value() : QString();
}
void writeMaster(TFormInfo& form, QStringView displayName, const QString& value) {
    if (TZyColumn* column = form.MasterColumn.ColumnByName(displayName)) column->setValue(value);
}

TZyColumn* summedColumn(TFormInfo& form, QStringView displayName) {
    TZyColumn* column = gridColumn(form, displayName);
    // Calculated at each access, so a read doesn't depend on an earlier calculation, and
    // writeFooter() puts its value in afterwards.
    if (column) form.Grid->CalculateFooter(*column);
    return column;
}
QString readFooter(TFormInfo& form, QStringView displayName) {
    const TZyColumn* column = summedColumn(form, displayName);
    return column ? column->FooterResult : QString();
}
void writeFooter(TFormInfo& form, QStringView displayName, const QString& value) {
    if (TZyColumn* column = summedColumn(form, displayName)) column->FooterResult = value;
}

QString readVariable(TFormInfo&, QStringView name) {
    return GlobalVariables().ByName(name);
}
void writeVariable(TFormInfo&, QStringView name, const QString& value) {
    if (TDualItem* item = GlobalVariables().ItemByName(name)) {
        item->Value = value;
    } else {
        GlobalVariables().AddItem(name.toString(), value);
    }
}

QString readKindText(TFormInfo& form, QStringView field) {
    if (field != u"SType" && field != u"VType" && field != u"AType") return {};
    // The code comes from the column whose display name is the kind's name; without a code there
    // is no caption to look up.
    const QString code = readColumn(form, field);
    return code.isEmpty() ? QString() : DmHesab().kindCaption(field.toString(), code, 1);
}

QString readInfo(TFormInfo& form, QStringView name) {
    // The year isn't in infoFields, so it has to be answered before the loop.
    if (name == u"ActiveYear") return placeholderNamed(name, form.filter, form.ActiveYear);
    for (const InfoField& field : infoFields) {
        if (field.name != name) continue;
        return field.number ? QString::number(form.*field.number) : form.*field.text;
    }
    return {};
}
void writeInfo(TFormInfo& form, QStringView name, const QString& value) {
    // Goes to the window through a callback, if one is set; the row in infoFields isn't writable,
    // so the loop below skips it.
    if (name == u"Caption" && form.setWindowCaption) form.setWindowCaption(value);
    for (const InfoField& field : infoFields) {
        if (!field.writable || field.name != name) continue;
        if (field.number) form.*field.number = int(CleanTextToInt64(value));
        if (field.text) form.*field.text = value;
    }
}

TDualList& options() {
    return DmLocal().OptionList;
}
QString readOption(TFormInfo&, QStringView name) {
    // These names are answered before the list is asked, and win over entries of the same name.
    // isOption() repeats them and has to change with them.
    if (name == u"Time") return timeText();
    if (name == u"Date" || name == u"FarsiDate") return session().WorkingDate;
    return options().ByName(name);
}
void writeOption(TFormInfo&, QStringView name, const QString& value) {
    DmLocal().SetOption(name.toString(), value);
}

void writeDefault(TFormInfo& form, QStringView field, const QString& value) {
    TZyColumn* column = form.Grid ? form.Grid->ColumnByField(field) : nullptr;
    if (!column) return;
    // The default alone would leave the current row as it is, so its field is written, too.
    column->Default = value;
    writeField(form, field, value);
}

// A prefix has to match whole and in the same case. "Variable" and "Mem" are two names for one
// list; "Text" can only be read and "Default" only written.
constexpr Place places[] = {
    {u"Master", readMaster, writeMaster},
    {u"Main", readColumn, writeColumn},
    {u"Top", readColumn, writeField},
    {u"Bottom", readFooter, writeFooter},
    {u"Variable", readVariable, writeVariable, GlobalVariables},
    {u"Mem", readVariable, writeVariable, GlobalVariables},
    {u"Text", readKindText, nullptr},
    {u"Info", readInfo, writeInfo},
    {u"Option", readOption, writeOption, options},
    {u"Default", nullptr, writeDefault},
};

// "Master.Price": a place and the field there. A place that nobody knows is null.
struct PlacedName {
    const Place* place;
    QStringView field;

    QString read(TFormInfo& form) const { return place && place->read ? place->read(form, field) : QString(); }
    // Null also for places without a list and for names that the list lacks, so callers have to
    // test it.
    TDualItem* item() const { return place && place->items ? place->items().ItemByName(field) : nullptr; }
};

std::optional<PlacedName> placedName(QStringView name) {
    const auto point = std::ranges::find(name, u'.');
    if (point == name.end()) return {};
    const auto place = std::ranges::find(places, QStringView(name.begin(), point), &Place::prefix);
    // Split at the first point: "Master.Unit.Price" is the place "Master" with the field
    // "Unit.Price". An unknown prefix still gives a result, so such a name isn't taken for a
    // column.
    return PlacedName{place == std::end(places) ? nullptr : place, QStringView(point + 1, name.end())};
}

}  // namespace

bool isOption(QStringView name) {
    return name == u"Time" || name == u"Date" || name == u"FarsiDate" || options().ItemByName(name);
}

QString TFormInfo::GetValue(QStringView name) {
    if (const auto placed = placedName(name)) return placed->read(*this);
    if (name.contains(u'[')) return ResolvePlaceholder(name.toString(), filter, ActiveYear);
    if (!Grid) return name.trimmed().toString();
    int column = Grid->fieldIndex(name);
    // The field name wins over the display name. A name that is neither is its own value, which
    // isConstant() in TokenTexts.cpp relies on.
    if (column < 0) column = Grid->nameIndex(name);
    return column < 0 ? name.trimmed().toString() : cellOfRow(*Grid, column);
}

TokenValue namedValue(TFormInfo& form, QStringView name) {
    const auto placed = placedName(name);
    if (!placed) return {form.GetValue(name).trimmed()};
    const TDualItem* item = placed->item();
    // Only places with a list can hold SQL; a missing item or one without the mark makes the value
    // data.
    return {placed->read(form).trimmed(), item && item->isSql() ? TokenValue::Sql : TokenValue::Data};
}

void TFormInfo::SetValue(const QString& name, const QString& value) {
    const auto placed = placedName(name);
    if (!placed) return writeField(*this, name, value);
    if (placed->place && placed->place->write) placed->place->write(*this, placed->field, value);
}

void TFormInfo::SetSqlValue(const QString& name, const QString& sqlText) {
    SetValue(name, sqlText);
    // Looked up after SetValue(), which may have added the variable just now.
    const auto placed = placedName(name);
    TDualItem* item = placed ? placed->item() : nullptr;
    // Marks only an item that holds exactly this text, so a value that ended up different isn't
    // taken for SQL.
    if (item && item->Value == sqlText) item->markAsSql();
}

void showCellOnPanel(GridTable& grid, QStringView field) {
    TZyColumn* column = grid.ColumnByField(field);
    // Row 0 doesn't count as a row here, and the last valid one is rowCount() - 1.
    const bool hasRow = grid.currentRow() > 0 && grid.currentRow() < grid.rowCount();
    if (column && column->RowTops() != 0 && column->OnValueWritten && hasRow)
        column->setValue(grid.GetByField(field, grid.currentRow()));
}
