/*
 * Builds the columns of the grids that show the history and the parts of cheques and cash records.
 * Both public functions begin with start, which empties the grid, then append groups of columns
 * through add, and call columnsChanged last, once the set is complete. The order of the calls is
 * the order of the columns.
 */
#include "forms/list/tabbed/ChequeColumns.h"

#include "session/Direction.h"
#include "session/Texts.h"
#include "toolkit/table/GridTable.h"

namespace {

// A column as the tables below list it; width and type may be left out and are then 80 and plain
// text.
struct Shown {
    const char* field;
    Phrase title;
    int width = 80;
    TVelmoraEditorType type = EtText;
};

void add(GridTable& grid, std::initializer_list<Shown> columns) {
    for (const Shown& shown : columns) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = QString::fromLatin1(shown.field);
        column.Title = shown.title.text();
        column.Width = shown.width;
        column.ColumnType = shown.type;
        // Text starts at the left in a language read from the left. Other types, such as amounts,
        // stand at the right in any language.
        column.Alignment = shown.type == EtText && readsFromLeft() ? taLeftJustify : taRightJustify;
        column.ReadOnly = true;
    }
}

void start(GridTable& grid) {
    grid.clearColumns();
    // The titled columns must begin at index 1, so column 0 has to exist before the first of them
    // is added.
    if (grid.columnCount() == 0) grid.addColumn();
    grid.column(0).Width = 35;
    grid.AdvOptions = DualColor | Highlight;
}

using PartyTitles = std::array<Phrase, 4>;
// Each set follows the order of Party: code and name of the detail account, then code and name of
// the account. Changing one order means changing the other.
constexpr PartyTitles anyParty{{{u"کد تفصيل", u"Detail code", u"رمز التفصيل"},
                                {u"نام تفصيل", u"Detail", u"اسم التفصيل"},
                                {u"کد حساب", u"Code", u"الرمز"},
                                {u"نام حساب", u"Account", u"اسم الحساب"}}},
    giver{{{u"کد تفصيل", u"From detail", u"من تفصيل"},
           {u"نام تفصيل", u"Its name", u"اسمه"},
           {u"کد حساب", u"From", u"من حساب"},
           {u"نام حساب", u"Giver", u"اسم الدافع"}}},
    taker{{{u"کد تفصيل", u"To detail", u"إلى تفصيل"},
           {u"نام تفصيل", u"Its name", u"اسمه"},
           {u"کد حساب", u"To", u"إلى حساب"},
           {u"نام حساب", u"Taker", u"اسم المستلم"}}};

void addParty(GridTable& grid, const Party& party, const PartyTitles& titles) {
    constexpr std::array widths{90, 75, 75, 185};
    // Field, title and width are matched by place: firstParty with the giver's titles gives F2
    // "From detail" at 90, F3 at 75, F4 "From" at 75 and F5 "Giver" at 185.
    for (size_t i = 0; i < party.size(); ++i) add(grid, {{party[i], titles[i], widths[i]}});
}

void addPart(GridTable& grid, const Party& party) {
    addParty(grid, party, anyParty);
    add(grid, {{"F31", {u"مبلغ", u"Amount", u"المبلغ"}, 120, EtCurency}, {"F13", {u"شرح", u"Note", u"البيان"}, 180}});
}

void addStamps(GridTable& grid) {
    add(grid, {{"DateSave", {u"تاريخ ثبت", u"Saved on", u"تاريخ التسجيل"}, 95},
               {"TimeSave", {u"زمان ثبت", u"Saved at", u"الوقت"}, 75},
               {"OptSave", {u"نام اپراتور", u"User", u"المستخدم"}, 85}});
}

// The taker is read from secondParty and comes first; the giver, from firstParty, follows the
// state. Swapping the parties without their titles would turn the direction of the payment round.
void addOperation(GridTable& grid, bool withDrawersBank) {
    add(grid, {{"VazFlag", {u"حالت چک", u"Mark", u"العلامة"}, 66},
               {"F30", {u"سند", u"Vch.", u"القيد"}, 50},
               {"F1", {u"ش رسيد", u"Receipt", u"الإيصال"}, 65},
               {"F14", {u"تاريخ عمليات", u"Date", u"تاريخ العملية"}, 90}});
    addParty(grid, secondParty, taker);
    add(grid, {{"StateWord", {u"وضعيت", u"State", u"الحالة"}, 90}});
    addParty(grid, firstParty, giver);
    add(grid,
        {{"F28", {u"شماره چک", u"Cheque no.", u"رقم الشيك"}, 90}, {"F6", {u"سررسيد چک", u"Due", u"الاستحقاق"}, 95}});
    // setHistoryColumns asks for these two for received cheques and leaves them out for issued
    // ones.
    if (withDrawersBank)
        add(grid, {{"F8", {u"شماره حساب", u"Account no.", u"رقم الحساب"}, 100},
                   {"F7", {u"بانک چک", u"Bank", u"البنك"}, 100}});
    add(grid, {{"F10", {u"مبلغ چک", u"Amount", u"مبلغ الشيك"}, 120, EtCurency},
               {"F13", {u"شرح چک", u"Note", u"بيان الشيك"}, 91}});
}

}  // namespace

// None leaves column 0 alone. Petty cash gets one party with amount and note, the two cheque
// layouts get the full operation, and these three end with the stamps.
void setHistoryColumns(GridTable& grid, HistoryLayout layout) {
    start(grid);
    if (layout == HistoryLayout::PettyCash)
        addPart(grid, firstParty);
    else if (layout != HistoryLayout::None)
        addOperation(grid, layout == HistoryLayout::Received);
    if (layout != HistoryLayout::None) addStamps(grid);
    grid.columnsChanged();
}

void setPartColumns(GridTable& grid, const Party& party) {
    start(grid);
    addPart(grid, party);
    // addPart has just added F31, so the column is there to be found. The petty cash history uses
    // the same columns but sets no sum.
    grid.ColumnByField(u"F31")->FooterKind = fkSum;
    grid.columnsChanged();
}
