// The starter company with paper in place of printer and preview, and things to print.
#pragma once

#include "reports/FrmReports.h"
#include "reports/PrintCapture.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

// A test fills grid or the company's tables and calls print. The OpenCompany base is constructed
// before the members and destroyed after them, so paper and grid live entirely within its
// lifetime.
class Paper : public testing::Test, public OpenCompany {
protected:
    PrintCapture paper;
    GridTable grid{TableKind::RecordGrid};

    void SetUp() override {
        // Guarantees a column 0, so that columns added by a test are numbered from 1.
        if (grid.columnCount() == 0) grid.addColumn();
        setOption("CorporationName", "شرکت بازرگانی نمونه");
        setOption("ShopAddress", "تهران، خیابان نمونه، پلاک 12");
        setOption("ShopTel", "021-55550100");
    }
    void setOption(const QString& name, const QString& value) { local.OptionList.SetByName(name, value); }
    static void speakEnglish() {
        session().CurrentLanguageId = 2;
        session().BiDiModeText = "LeftToRight";
    }

    TZyColumn& addColumn(const QString& field, const QString& title, TVelmoraEditorType type, int width) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = field;
        column.Title = title;
        column.ColumnType = type;
        column.PrintWidth = width;
        column.PrintVisible = true;
        // Currency columns are summed unless the caller changes the returned column; other types
        // need a FooterKind of their own to get a total.
        if (type == EtCurency) column.FooterKind = fkSum;
        grid.columnsChanged();
        return column;
    }

    // Row n is "line n" with a debit of n thousand.
    void fillLedger(int rows) {
        // Cells are written to columns 1 and 2 by number, so this has to run before a test adds
        // columns of its own.
        addColumn("Note", "Note", EtText, 300);
        addColumn("Debit", "Debit", EtCurency, 120);
        grid.setRowCount(rows + 1);
        for (int row = 1; row <= rows; ++row) {
            grid.setCell(1, row, QStringLiteral("line %1").arg(row));
            grid.setCell(2, row, QString::number(row * 1000));
        }
    }

    // Each row is 2 × 500,000; the discount is 100,000.
    void addInvoice(int id, int rows) {
        TZyQuery query = companyQuery();
        // Identity_Insert lets the caller choose FactorId, and the printed number is that id plus
        // 100. Two rows give SumFactor 2,000,000 and C1 1,900,000.
        query.RunSQL(
            sql("Set Identity_Insert Factor On Insert Into Factor (FactorId,FactorNum,FactorDate,SanadYear,SType,AType,"
                "SubjectCode,SubjectName,SumFactor,T0,C1,C2,C5,F36,FactorNote) Values "
                "(%n,%n,'1405/01/16',1405,1,9,'103001',"
                "N'رضا احمدی',%n,100000,%n,50000,-1250,N'نهصد هزار',N'تحویل در محل، تلفن 021-5555 و مانده -500') "
                "Set Identity_Insert Factor Off",
                id, id + 100, rows * 1000000, rows * 1000000 - 100000));
        const QStringList names{
            "نام (ABC 12)", "کاغذ تحریر A4 (80 گرمی)", "Toner TN-2600 (Black)",
            "دفتر صد برگ سیمی با جلد سخت و کاغذ خط‌دار که نامش در یک سطر جا نمی‌شود"};
        // Item codes count up from 110200 and the four names take turns, so the fourth row is the
        // first with the name too long for one line.
        for (int row = 0; row < rows; ++row)
            query.RunSQL(
                sql("Insert Into FactorRow (FactorId,FactorNum,SanadYear,MaterialCode,MaterialName,MaterialUnit,"
                    "FCount,Fi,Price) Values (%n,%n,1405,%s,%u,N'عدد',2,500000,1000000)",
                    id, id + 100, QString::number(110200 + row), names[row % 4]));
    }

    Printout print(const ReportRequest& request) {
        frmReports().ShowReport(request);
        return paper.last();
    }

    static void savePage(const Printout& printout, int page, const QString& name) {
        const QString folder = QStringLiteral(SUITE_SOURCE_DIR "/build/pictures");
        // QImage::save creates no folders, so this one has to exist first.
        QDir().mkpath(folder);
        printout.picture(page).save(folder + "/print-" + name + ".png");
    }
};

// On failure the text expression is evaluated a second time for the message, so a print call
// passed in here prints again.
#define EXPECT_SHOWS(text, part) EXPECT_TRUE((text).contains(QString(part))) << (text).toStdString()
#define EXPECT_LACKS(text, part) EXPECT_FALSE((text).contains(QString(part))) << (text).toStdString()
