// The contents of the sample grids.
#include "toolkit/SampleGrids.h"

#include "toolkit/look/StoredColors.h"
#include "toolkit/values/Texts.h"

// Column 0 is added here for the row numbers, so the first of the given columns becomes column 1;
// fill() counts on that shift.
void addColumns(GridTable& table, const std::vector<SampleColumn>& columns) {
    TZyColumn& state = table.addColumn();
    state.Title = "ردیف";
    state.Width = 46;
    for (const SampleColumn& sample : columns) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = sample.field;
        column.Title = sample.title;
        column.Width = sample.width;
        column.ColumnType = sample.type;
        column.Alignment = sample.alignment;
        column.GroupName = sample.group;
        column.FooterKind = sample.footer;
        // An empty name means no group. The search by name keeps a group from being added twice:
        // the three columns of goods in the invoice share one, made at the first of them.
        if (*sample.group && !table.GroupByName(column.GroupName)) {
            TGroupColumn group;
            group.Name = group.Title = column.GroupName;
            table.Groups.push_back(group);
        }
    }
    // Comes once, after the last column, because the loop sets the fields directly and the table
    // has to take in the finished columns and groups together.
    table.columnsChanged();
}

// Row 0 and column 0 are left free: the first value of the first record goes to cell 1, 1, and 11
// records make 12 rows. The footer is worked out after the cells it adds up, and Modify is cleared
// last, so that a filled grid starts as unchanged.
static void fill(GridTable& table, const std::vector<QStringList>& rows) {
    table.setRowCount(int(rows.size()) + 1);
    for (int row = 0; row < int(rows.size()); ++row)
        for (int column = 0; column < rows[size_t(row)].size(); ++column)
            table.setCell(column + 1, row + 1, rows[size_t(row)][column]);
    table.CalCulateFooter();
    table.Modify = false;
}

// Takes entries 2 to 4 of the style's colours for the table; the first two aren't used here.
static void useStyle(GridTable& table, int style) {
    const FormStyleColors colours = GetFormStyleColors(style);
    table.AColor = colours[2];
    table.BColor = colours[3];
    table.HighColor = colours[4];
}

void fillInvoice(TZyStringGrid& grid) {
    GridTable& table = grid.table();
    const char *goods = "کالا", *price = "مقدار و بها", *extra = "کسور و اضافات";
    addColumns(table, {{"Code", "کد کالا", 96, EtText, taCenter, goods},
                       {"Name", "نام کالا", 448, EtText, taRightJustify, goods},
                       {"Unit", "واحد", 64, EtText, taCenter, goods},
                       {"Count", "تعداد", 84, EtDecimal, taRightJustify, price, fkSum},
                       {"Fee", "فی (ریال)", 104, EtCurency, taRightJustify, price},
                       {"Amount", "مبلغ", 122, EtCurency, taRightJustify, price, fkSum},
                       {"Discount", "تخفیف", 96, EtCurency, taRightJustify, extra, fkSum},
                       {"Tax", "مالیات", 100, EtCurency, taRightJustify, extra, fkSum},
                       {"Total", "جمع کل (ریال)", 128, EtCurency, taRightJustify, "", fkSum},
                       {"Store", "انبار", 78, EtText, taCenter}});
    // The result is used without a check, so these names must be among the fields above. IsNull =
    // false makes them required.
    for (const char* required : {"Code", "Count", "Fee"}) table.ColumnByField(QString(required))->IsNull = false;
    table.AdvOptions |= EnterNext | ShowImportant;
    useStyle(table, 2);
    // The lines differ on purpose in what is hard to draw: Latin letters within Persian names, a
    // name far too long for its column, a return with negative amounts, and a last line whose
    // amounts are still empty.
    fill(table, {{"A4-8010", "کاغذ تحریر آ4 (A4) 80 گرمی، بستهٔ 500 برگی", "بسته", "120", "1/250/000", "150/000/000",
                  "1/500/000", "14/850/000", "163/350/000", "مرکزی"},
                 {"110205", "خودکار آبی 0/7 میلی‌متری، بستهٔ 50 تایی", "بسته", "36",
                  "487/600", "17/553/600", "0", "1/755/360", "19/308/960", "مرکزی"},
                 {"110231", "ماژیک وایت‌برد مشکی", "عدد", "48", "93/400", "4/483/200", "0", "448/320",
                  "4/931/520", "مرکزی"},
                 {"120114", "پوشهٔ دکمه‌دار شفاف", "عدد", "200", "38/500", "7/700/000", "200/000",
                  "750/000", "8/250/000", "شعبه 2"},
                 {"120118", "زونکن عطف 8 سانتی‌متری", "عدد", "60", "215/000", "12/900/000", "0",
                  "1/290/000", "14/190/000", "شعبه 2"},
                 {"TN-2600", "تونر چاپگر لیزری (Black)", "عدد", "5", "8/940/000", "44/700/000", "700/000", "4/400/000",
                  "48/400/000", "مرکزی"},
                 {"130402", "چسب نواری پهن 5 سانتی‌متری", "حلقه", "72", "61/000", "4/392/000",
                  "0", "439/200", "4/831/200", "مرکزی"},
                 {"130407", "منگنهٔ رومیزی با سوزن، از هر رنگ که در انبار مرکزی یا انبار شعبه مانده باشد و مشتری بپسندد",
                  "عدد", "-12", "742/000", "-8/904/000", "0", "-890/400", "-9/794/400", "مرکزی"},
                 {"140033", "دفتر 100 برگ سیمی", "جلد", "150", "164/000", "24/600/000", "600/000", "2/400/000",
                  "26/400/000", "شعبه 2"},
                 {"150220", "ماشین حساب رومیزی 12 رقمی", "عدد", "8", "3/150/000", "25/200/000", "0", "2/520/000",
                  "27/720/000", "مرکزی"},
                 {"150226", "چراغ مطالعهٔ رومیزی LED", "عدد", "4", "5/480/000", "", "", "", "", "مرکزی"}});
    // Rows count from 1 here, so 4 is the line of 120114 and 9 that of 140033.
    table.setRowColor(4, 0x80ECFF);
    table.setRowColor(9, 0x80FF80);
}

void fillLedger(TZyStringGrid& grid) {
    GridTable& table = grid.table();
    const char *turnover = "گردش (ریال)", *balance = "مانده (ریال)";
    // The balance has fkEnd where the turnover has fkSum: a running balance mustn't be added up.
    addColumns(table, {{"Date", "تاریخ", 92, EtDate, taCenter},
                       {"Sanad", "سند", 64, EtNumber, taCenter},
                       {"Note", "شرح", 420, EtText, taRightJustify},
                       {"Debit", "بدهکار", 142, EtCurency, taRightJustify, turnover, fkSum},
                       {"Credit", "بستانکار", 142, EtCurency, taRightJustify, turnover, fkSum},
                       {"Balance", "مانده", 146, EtCurency, taRightJustify, balance, fkEnd},
                       {"Side", "نوع", 46, EtText, taCenter, balance}});
    table.Readonly = true;
    useStyle(table, 2);
    std::vector<QStringList> rows;
    // The balance before the first row. Row 1 adds 1,250,000 and shows 185,450,000. The sum stays
    // above zero through all 60 rows, with its lowest point of 180,150,000 at row 9, so the side
    // can be the same text in each of them.
    qint64 sum = 184200000;
    for (int row = 1; row <= 60; ++row) {
        // Each third row is a credit, the others are debits: row 2 owes 2,500,000 more, row 3 pays
        // 6,300,000.
        const qint64 debit = row % 3 ? row * 1250000 : 0, credit = row % 3 ? 0 : row * 2100000;
        sum += debit - credit;
        // The remainder keeps the day between 01 and 30: row 1 falls on the 2nd, row 29 on the
        // 30th, and row 30 is back on the 1st.
        rows.push_back({QString("1404/07/%1").arg(row % 30 + 1, 2, 10, QLatin1Char('0')), QString::number(400 + row),
                        row % 3
                            ? QString("فاکتور فروش %1 - فروشگاه سپهر").arg(1196 + row)
                            : QString("پیش‌دریافت سفارش PO-%1 از شرکت آوند").arg(7700 + row),
                        FormatThousands(QString::number(debit)), FormatThousands(QString::number(credit)),
                        FormatThousands(QString::number(sum)), "بد"});
    }
    fill(table, rows);
    table.setRowColor(5, 0x8080FF);
    // This changes the look alone: rows 7, 14 and so on to 56 look like subtotals, but hold
    // ordinary entries from the loop.
    grid.setRowLook([](int row) {
        return row == 1 ? RowLook::BroughtForward : row % 7 == 0 ? RowLook::Subtotal : RowLook::Data;
    });
}
