/*
 * Fills what the browser shows around its rows: the details and picture of a code, and the voucher
 * lines of an account with a running balance. Grids with fixed columns take them from the constant
 * tables through addColumns(), while the detail grid gets its columns anew for each code. The
 * panes don't follow the cursor by themselves: showCode() and showLinesOf() must be called again
 * for another row, and the latter reads the current row of the grid it is given.
 */
#include "forms/accounts/browser/BrowserPanes.h"

#include "actions/engines/codes/CodedTable.h"
#include "actions/engines/rows/Column.h"
#include "dialogs/DialogLook.h"
#include "dialogs/pictures/PictureView.h"
#include "dialogs/pictures/PictureWindows.h"
#include "formbuilder/lookup/AccountDetail.h"
#include "forms/frame/FrameBars.h"
#include "session/Direction.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QEvent>
#include <QGuiApplication>
#include <QLabel>
#include <QLineEdit>

#include <span>

namespace {

constexpr int detailWidth = 320, pictureHeight = 200, historyRows = 6;

constexpr Phrase debitMark{u"بد", u"Dr", u"مدين"}, creditMark{u"بس", u"Cr", u"دائن"};

// One line of a table of columns. Field, title and width are given each time; the defaults make a
// plain text column without a footer.
struct FixedColumn {
    const char* field;
    Phrase title;
    int width;  // 0: not shown
    TVelmoraEditorType type = EtText;
    TSummaryKind footer = fkNone;
    TFieldKind kind = fkData;
};

// Tash and Mondeh aren't in the query of showLinesOf(), which works them out row by row. The year
// and line number have width 0, so they are in the grid but not on screen.
constexpr FixedColumn historyColumns[] = {
    {"SanadNum", {u"سند", u"Voucher", u"القيد"}, 70, EtNumber},
    {"SanadDate", {u"تاريخ", u"Date", u"التاريخ"}, 90},
    {"DocNote", {u"شرح", u"Description", u"البيان"}, 440},
    {"Bedehkar", {u"بدهکار", u"Debit", u"مدين"}, 110, EtCurency},
    {"Bestankar", {u"بستانکار", u"Credit", u"دائن"}, 110, EtCurency},
    {"Tash", {u"تش", u"Side", u"الجهة"}, 45, EtText, fkNone, fkCalculated},
    {"Mondeh", {u"مانده", u"Balance", u"الرصيد"}, 110, EtCurency, fkNone, fkCalculated},
    {"SanadYear", {u"سال", u"Year", u"السنة"}, 0},
    {"DocCode", {u"شماره خط", u"Line", u"السطر"}, 0},
};

// Until a title is clicked, the browser groups rows by ParentName, so that field must keep its
// name.
constexpr FixedColumn stockColumns[] = {
    {"MaterialMojodiCode", {u"کد کالا", u"Item code", u"رمز الصنف"}, 85},
    {"ParentName", {u"گروه", u"Group", u"المجموعة"}, 150},
    {"MaterialMojodiName", {u"نام کالا", u"Item", u"اسم الصنف"}, 302},
    {"Mojodi", {u"موجودي", u"In stock", u"الرصيد"}, 90, EtDecimal, fkSum},
    {"MojodiK", {u"موجودی (واحد دوم)", u"In second unit", u"بالوحدة الثانية"}, 120, EtDecimal, fkSum},
};

// Replaces all columns. The first is for row numbers and has no field name, so in the browser a
// click on its title sorts nothing. The others are read-only, which lets letters typed in the
// browser's rows start a search.
void addColumns(GridTable& grid, std::span<const FixedColumn> columns) {
    grid.clearColumns();
    TZyColumn& number = grid.addColumn();
    number.Title = Phrase{u"رديف", u"No.", u"السطر"};
    number.Width = 44;
    for (const FixedColumn& fixed : columns) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = QLatin1String(fixed.field);
        column.Title = fixed.title;
        column.Width = fixed.width;
        column.ColumnType = fixed.type;
        column.FooterKind = fixed.footer;
        column.FieldKind = fixed.kind;
        column.ReadOnly = true;
        column.Alignment = column.isNumber() || QGuiApplication::isRightToLeft() ? taRightJustify : taLeftJustify;
        column.setVisible(fixed.width > 0);
    }
    grid.columnsChanged();
}

}  // namespace

void addStockColumns(GridTable& grid) {
    addColumns(grid, stockColumns);
}

CodeDetailPane::CodeDetailPane(QWidget* parent)
    : QWidget(parent), m_fields(new TZyRStringGrid(this)), m_picture(new PictureView(this)) {
    setFixedWidth(detailWidth);
    m_fields->table().Readonly = true;
    // Neither the fields nor the picture takes the focus, so the keys stay with the rows.
    m_fields->setFocusPolicy(Qt::NoFocus);
    colourRows(m_fields->table(), chosenStyleColors());
    m_picture->setFixedHeight(pictureHeight);
    m_picture->setFocusPolicy(Qt::NoFocus);
    m_picture->installEventFilter(this);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(4, 0, 4, 0);
    column->addWidget(m_fields, 1);
    column->addWidget(m_picture);
}

void CodeDetailPane::showCode(const TFormInfo& form, const QString& code) {
    GridTable& fields = m_fields->table();
    fields.clearColumns();
    // Supplies the columns as well as their contents, and returns the file name of the picture; an
    // empty one hides the view.
    const QString picture = FillDetailGrid(form, code, fields);
    for (int index = 0; index < fields.columnCount();
         ++index) {  // as in the grid beside them, and next to their titles
        TZyColumn& line = fields.column(index);
        line.Font = line.TitleFont = {};
        line.Alignment = isRightToLeft() ? taRightJustify : taLeftJustify;
    }
    fields.columnsChanged();
    m_picture->setPicture(picture.isEmpty() ? QImage() : QImage(picture));
    m_picture->setVisible(!picture.isEmpty());
}

// The constructor installs this on the picture alone. A double click opens the picture in a modal
// window, and any other event passes on.
bool CodeDetailPane::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::MouseButtonDblClick) return false;
    TFrmPreview preview(this);
    preview.setPicture(m_picture->picture(), {});
    preview.exec();
    return true;
}

HistoryPane::HistoryPane(QWidget* parent) : TZyStringGrid(parent) {
    addColumns(table(), historyColumns);
    colourRows(table(), chosenStyleColors());
    setFixedHeight(Measure::columnTitles + historyRows * Measure::row + 4);
}

void HistoryPane::showLinesOf(const GridTable& accounts) {
    const auto cell = [&](QStringView field) { return accounts.GetByField(field, accounts.currentRow()).trimmed(); };
    const QString detail = cell(u"SubjectFreeCode");
    // A row with a free code is looked up by that code together with its SubjectRelation; one
    // without, by its own SubjectCode.
    const QString where = detail.isEmpty()
                              ? sql("SubjectCode=%s", cell(u"SubjectCode"))
                              : sql("SubjectFreeCode=%s And SubjectCode=%s", detail, cell(u"SubjectRelation"));
    // The order carries meaning: the balance is added up from row to row, so the lines must come
    // oldest first.
    TZyQuery lines =
        companyRecords(sql("Select SanadNum,SanadDate,DocNote,Bedehkar,Bestankar,SanadYear,DocCode From DocumentsInfo "
                           "Where %c Order By SanadYear,SanadDate,SanadNum,DocCode",
                           where));
    GridTable& grid = table();
    grid.FillGrid(lines, true);
    const Column debit = Column::byField(grid, u"Bedehkar"), credit = Column::byField(grid, u"Bestankar");
    const Column side = Column::byField(grid, u"Tash"), rest = Column::byField(grid, u"Mondeh");
    Amount balance;
    for (int row = 1; row <= lines.recordCount(); ++row) {
        // After a debit of 100 and a credit of 130 the rows read 100 Dr and 30 Cr; a further debit
        // of 30 gives 0 and the mark --. The side shows the sign, so the balance itself is printed
        // without one.
        balance += debit.amount(row) - credit.amount(row);
        rest.set(row, FormatRoundNumber(WithDecimals, std::abs(balance.toDouble())));
        side.set(row, balance.isZero()     ? QStringLiteral("--")
                      : balance > Amount() ? debitMark.text()
                                           : creditMark.text());
    }
    // The last row is the latest line, and its balance covers all the lines above.
    grid.placeCursor(1, grid.rowCount() - 1);
}
