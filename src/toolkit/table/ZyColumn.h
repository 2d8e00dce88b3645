// The column model: everything the program knows of one field of a form or grid. Definitions store the names of
// the enumeration members as text, so their spelling is fixed.
#pragma once

#include "toolkit/query/DualList.h"

#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <vector>

// clang-format off
enum TVelmoraEditorType {
    EtText, EtNumber, EtBoolean, EtDecimal, EtCurency, EtDate, EtTime, EtImage, EtBotton, EtMultiMedia, EtVisible,
    EtTasvir, EtMasterDate
};
enum TVelmoraEditorModel {
    EmNone, EmButton, EmMemo, EmDateBox, EmCheckbox, EmComboBox, EmComboBoxList, EmComboBoxCheck, EmListbox, EmLink,
    EmPtogress, EmUpdown, EmTrackber, EmFont, EmAlignment, EmDatePic, EmPassPic, EmFace, EmGroupBox, EmTreeCheckBox,
    EmTreeRadioButton, EmComboBoxRadio, EmSelectLevel, EmSelectBasic, EmSelectCode
};
enum TMahiat {
    maNone, maSearch, maMax, maList, maDualList, maLookup, maCalculat, maMaster, maAutoNum, maVerify, maLastSearch,
    maSearchUD, maSearchTo, maTChap
};
// clang-format on
enum TSummaryKind { fkNone, fkResult, fkAverage, fkCount, fkMaximum, fkMinimum, fkSum, fkFirst, fkEnd, fkNotSum };
enum TFieldKind { fkData, fkCalculated, fkLookup, fkInternalCalc, fkAggregate };
enum TLanguage { LaParent, laEnglish, laFarsi };
enum TVAlignment { VtaNone, VtaTop, VtaCenter, VtaBottom };
enum TFormMode : int { FmViewMode, FmEditMode, FmNewMode, FmDeleteMode };
enum TAlignment { taLeftJustify, taRightJustify, taCenter };

using TColor = int;  // 0xBBGGRR as stored; the theme translates it while painting

struct FontSpec {  // stored data; the theme makes the real font
    QString name = QStringLiteral("Tahoma");
    int size = 8;
    bool bold = false, italic = false, underline = false, strikeOut = false;
    TColor color = 0;
    bool operator==(const FontSpec&) const = default;
};

struct TEvents {  // an action name or a function script with its parameters, as stored
    QString EventName, Param1, Param2, Param3;
    bool operator==(const TEvents&) const = default;
};

class GridTable;
class TZyColumn;

// Answers the text that goes into the cell. A handler that isn't attached changes nothing; one that answers ""
// empties the cell.
using TEventEdit = std::function<QString(TZyColumn& column, int col, int row)>;

class TZyColumn {
public:
    TZyColumn() = default;
    TZyColumn(const TZyColumn&) = delete;  // a column belongs to its table: use Assign
    TZyColumn& operator=(const TZyColumn&) = delete;
    void Assign(const TZyColumn& source);  // copies the listed properties only, not the layout and print ones

    // binding
    QString FieldName, DisplayName;  // in the table, and by which scripts find it
    TFieldKind FieldKind = fkData;
    int QryIndex = -1;  // of the field in the records that fill the grid
    TFieldType FieldType() const;
    void setFieldType(TFieldType type);

    // editing
    TVelmoraEditorType ColumnType = EtText;
    TVelmoraEditorModel ColumnModel = EmNone;
    TMahiat Mahiat = maNone;                          // the column's role: filter field, look-up, running number …
    bool ReadOnly = false, MoveOnly = false;          // neither is typed into; MoveOnly is the scripts' switch
    bool IsMove = true;                               // false: the cursor stays, since a script has refused the value
    bool IsNull = true;                               // may be empty
    bool Style = false, DefaultCombo = true;          // a list takes its choices only; an empty cell gets the first
    bool IsShakhes = false;                           // warns of a value that another row has
    bool IsSetFocus = false, IsSetFocusGrid = false;  // has the caret first, on a panel or in the grid
    QString Default, DefaultAllowed;  // of a new row; that of the definition as the company has changed it
    QString Editmask;                 // "-": an amount takes a minus; "?": a 0 is none; "%": it takes a percentage, too
    int MaxLength = 0, LengthA = 0;   // letters that can be typed; LengthA is only stored
    TLanguage Language = LaParent;    // of the keyboard

    // lists
    QStringList PickList, IndexList;  // what is shown, and the codes that are stored for it
    QList<TColor> ItemColors;         // of the texts, in the same order; empty: none has one

    // footer
    TSummaryKind FooterKind = fkNone;
    QString FooterResult;

    // titles
    QString Title = QStringLiteral("MaColumn");
    QString TitleFilter = QStringLiteral("MaColumn");  // in the filter; "NoClick": no click changes the tick
    QString TitleName;                                 // "[Option]": shown only while that is on
    QString HotKey, GroupName;                         // GroupName: the caption above neighbouring columns
    TVAlignment TitleVAlign = VtaNone;
    int TitleAngle = 0;

    // look
    TColor Color = 0xFFFFFF, TitleColor = 0;
    FontSpec Font, TitleFont;
    bool ParentFont = true;
    TAlignment Alignment = taLeftJustify;
    QString BiDiMode;
    int Width = 70;
    bool Hiden = false;  // stored, but never shown
    bool Visible() const { return m_visible; }
    void setVisible(bool visible);

    // sorting: 1 ascending, other positive values descending
    int SortIndex = 0, SortKind = 0;

    // layout and print; a non-zero RowTops places the field outside the grid's rows
    int RowTops() const { return m_rowTops; }
    void setRowTops(int rowTops);
    int ColumnCode = 0;
    TColor PrintColor = 0xFFFFFF, PrintTitleColor = 0;
    FontSpec PrintFont, PrintTitleFont, PelanTitleFont;
    int PrintWidth = 0, PrintLeft = 0, PrintTop = 0, PrintHeight = 0, PrintOrder = 0;
    bool PrintVisible = false, PelanVisible = false;
    int ViewLeft = 0, ViewTop = 0, FilterLeft = 0, FilterTop = 0, PelanLeft = 0, PelanTop = 0;
    int TabOrderF = 0, TabOrderT = 0, ImageIndex = 0;
    QString TabName;  // the page of a plan

    // look-ups and extras
    int LookupSource = 0;                  // database of LookupTable
    QString LookupTable, LookupFiledName;  // where the choices come from: "shown,code"
    int ExtentionType = 0;                 // what Extention is: 10 the condition of the choices, 6 a formula …
    QString Extention, Tag, ButtonHint, ClickHint;
    QString ActionName;  // the event being fired

    // scripts, run by the forms' handlers
    TEvents OnEnter, OnExit, OnDraw, OnButton, OnClick, OnCalculet, OnSave, OnShowImg;
    TEventEdit OnClickColumn, OnEnterColumn, OnExitColumn, OnDrawClick, OnButtonClick, OnSaveColumn, OnCalcluator,
        OnShowImage;

    // The value of the current row, of a given row, or the column's own text: the table's kind decides.
    QString Value() const;
    void setValue(const QString& value);
    std::function<void()> OnValueWritten;  // of its editor on a panel: Value() was written by somebody
    QString ValueRow(int row) const;
    void setValueRow(int row, const QString& value);
    int RealCol() const;  // the column's place on the screen; 0: it is hidden
    QString nameShown() const { return DisplayName.isEmpty() ? QStringLiteral("TZyColumn") : DisplayName; }

    // OnButtonClick; long texts, pictures and media without one open the grid's detail editor.
    const TEventEdit& buttonHandler() const;
    bool isDate() const { return ColumnType == EtDate || ColumnType == EtMasterDate; }
    bool isNumber() const { return ColumnType == EtNumber || ColumnType == EtDecimal || ColumnType == EtCurency; }
    bool isCombo() const { return ColumnModel == EmComboBox; }

    GridTable* Grid() const { return m_grid; }
    int index() const { return m_index; }

    void TextToEditorType(QStringView text);
    void TextToEditorModel(QStringView text);
    void TextToMahiat(QStringView text);
    void TextToFooterKind(QStringView text);
    void TextToFieldKind(QStringView text);

private:
    friend class GridTable;
    bool inRecordGrid() const;
    int valueColumn() const;
    void setOwnValue(const QString& value);

    GridTable* m_grid = nullptr;
    int m_index = -1;
    bool m_visible = true;
    int m_rowTops = 0;
    QString m_ownValue;
};

struct TGroupColumn {  // a caption above neighbouring columns
    QString Name, Title = QStringLiteral("MaColumn");
    TColor ToColor = 0xFFFFFF, FromColor = 0xFF0000;
    FontSpec Font;
    int Width = 70;
    TAlignment Alignment = taLeftJustify;
    QStringList Columns;
};
