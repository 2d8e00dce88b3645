/*
 * Gives a column one way to its value, wherever that is kept. In a record grid it is the cell of
 * the current row, or Default if RowTops isn't zero or no row is current; in other tables it is
 * the column's own text. Writing takes the same paths as reading. Changes of layout are passed on
 * to the grid, and stored names are turned into members of the enumerations.
 */
#include "toolkit/table/ZyColumn.h"

#include "toolkit/table/ColumnProperties.h"
#include "toolkit/table/GridTable.h"

namespace {

// Finds a member by name. A few names are aliases; an unknown name gives the first member.
template <class Member>
Member memberOf(QStringView text, const QStringList& names,
                std::initializer_list<std::pair<QStringView, Member>> exceptions = {}) {
    for (const auto& [name, member] : exceptions)
        if (text == name) return member;
    // The place in the list becomes the member's number, so the names must stand in the order of
    // the enumeration.
    const qsizetype index = names.indexOf(text);
    return index < 0 ? Member(0) : Member(index);
}

}  // namespace

void TZyColumn::Assign(const TZyColumn& source) {
    for (const ColumnProperty& property : columnProperties())
        if (property.assigned) property.copy(*this, source);
    ParentFont = false;
    OnEnterColumn = source.OnEnterColumn;
    OnClickColumn = source.OnClickColumn;
    OnExitColumn = source.OnExitColumn;
    OnDrawClick = source.OnDrawClick;
    OnButtonClick = source.OnButtonClick;
    OnSaveColumn = source.OnSaveColumn;
    // Goes through setValue, so in a record grid the text lands in this column's current row, or
    // replaces Default if there is none.
    setValue(source.Value());
}

// No exact inverse of setFieldType: EtDecimal reads as ftInteger, and setting that gives EtNumber.
TFieldType TZyColumn::FieldType() const {
    switch (ColumnType) {
        case EtNumber:
        case EtDecimal:
        case EtCurency:
            return ftInteger;
        case EtBoolean:
            return ftBoolean;
        case EtDate:
        case EtMasterDate:
            return ftDate;
        case EtTime:
            return ftTime;
        case EtVisible:
            return ftUnknown;
        default:
            return ftString;
    }
}

void TZyColumn::setFieldType(TFieldType type) {
    switch (type) {
        case ftInteger:
        case ftFloat:
        case ftCurrency:
        case ftAutoInc:
            ColumnType = EtNumber;
            break;
        case ftBoolean:
            ColumnType = EtBoolean;
            break;
        case ftDate:
        case ftTime:
            ColumnType = EtDate;
            break;
        default:
            ColumnType = EtText;
    }
}

void TZyColumn::setVisible(bool visible) {
    // Without this return, setting the same value again would make the grid deal with changed
    // columns for nothing.
    if (m_visible == visible) return;
    m_visible = visible;
    if (m_grid) m_grid->columnsChanged();
}

void TZyColumn::setRowTops(int rowTops) {
    if (m_rowTops == rowTops) return;
    m_rowTops = rowTops;
    if (m_grid) m_grid->columnsChanged();
}

const TEventEdit& TZyColumn::buttonHandler() const {
    const bool hasDetail = ColumnModel == EmMemo || ColumnType == EtImage || ColumnType == EtMultiMedia;
    // The result can be empty, so a caller has to test it before the call. It refers to a member
    // of the column or grid and lives no longer than that.
    return !OnButtonClick && hasDetail && m_grid ? m_grid->OnShowDetail : OnButtonClick;
}

QString TZyColumn::Value() const {
    if (!inRecordGrid()) return m_ownValue;
    return m_rowTops != 0 || m_grid->currentRow() <= 0 ? Default : m_grid->cell(valueColumn(), m_grid->currentRow());
}

void TZyColumn::setValue(const QString& value) {
    if (!inRecordGrid()) return setOwnValue(value);
    if (m_rowTops == 0 && m_grid->currentRow() > 0) return m_grid->setCell(valueColumn(), m_grid->currentRow(), value);
    Default = value;
    // Told here because Default has no cell; a value that goes into a row leaves by setCell above.
    if (OnValueWritten) OnValueWritten();
}

QString TZyColumn::ValueRow(int row) const {
    if (!inRecordGrid()) return m_ownValue;
    return m_rowTops != 0 ? Default : m_grid->cell(valueColumn(), row);
}

void TZyColumn::setValueRow(int row, const QString& value) {
    // The row plays no part here: such a column has one value for all rows.
    if (!inRecordGrid() || m_rowTops != 0)
        setValue(value);
    else
        m_grid->setCell(valueColumn(), row, value);
}

int TZyColumn::RealCol() const {
    return m_grid ? m_grid->realCol(m_index) : 0;
}

bool TZyColumn::inRecordGrid() const {
    return m_grid && m_grid->kind() == TableKind::RecordGrid;
}

// Two columns of one field share the value of the first.
int TZyColumn::valueColumn() const {
    // Uses m_grid untested, so callers ask inRecordGrid() first. A column without a field name, or
    // with one the grid doesn't find, keeps its own place.
    const int index = FieldName.isEmpty() ? -1 : m_grid->fieldIndex(FieldName);
    return index < 0 ? m_index : index;
}

void TZyColumn::setOwnValue(const QString& value) {
    // Stored before the face and the handler are told, so that both can read the new text from
    // Value().
    m_ownValue = value;
    if (m_grid && m_grid->face()) m_grid->face()->cellChanged(m_index, 0);
    if (OnValueWritten) OnValueWritten();
}

void TZyColumn::TextToEditorType(QStringView text) {
    ColumnType = memberOf<TVelmoraEditorType>(text, editorTypeNames());
}

void TZyColumn::TextToEditorModel(QStringView text) {
    // These four are members too, but exceptions are looked up before the list: "EmUpdown" gives
    // EmPtogress, not its own member.
    ColumnModel = memberOf<TVelmoraEditorModel>(
        text, editorModelNames(),
        {{u"EmUpdown", EmPtogress}, {u"EmTrackber", EmPtogress}, {u"EmDatePic", EmNone}, {u"EmPassPic", EmNone}});
}

void TZyColumn::TextToMahiat(QStringView text) {
    Mahiat = memberOf<TMahiat>(text, mahiatNames(), {{u"maDualList", maNone}});
}

void TZyColumn::TextToFooterKind(QStringView text) {
    FooterKind = memberOf<TSummaryKind>(text, summaryKindNames());
}

void TZyColumn::TextToFieldKind(QStringView text) {
    // "fkAutoNumber" is no member of TFieldKind, so it needs the alias to become fkInternalCalc.
    FieldKind = memberOf<TFieldKind>(text, fieldKindNames(), {{u"fkAutoNumber", fkInternalCalc}});
}
