// Prints through Qt into a printer that tests/libraries/Printers.cpp plays; what it got is looked at as a picture.
#include "Paper.h"
#include "reports/Printing.h"
#include "support/ModalAnswers.h"

#include <QComboBox>
#include <QPageSize>
#include <QPrintDialog>
#include <QPrinter>
#include <QProcess>
#include <QTemporaryDir>

#include <dlfcn.h>

namespace {

// Before Qt loads the real one.
void* const standIn = dlopen(SUITE_BUILD_DIR "/test-libraries/Printers.so", RTLD_NOW | RTLD_GLOBAL);

// PPD files measure in points, 72 to the inch, so a millimetre is about 2.83 of them.
constexpr double pointsPerMillimetre = 72 / 25.4;

// Describes the printer that a test wants; ppdOf turns it into the text of a PPD. Leaving longest
// out makes it an empty size, which means a printer that takes nothing but the listed papers.
struct Model {
    QList<QSizeF> papers;  // in millimetres; the first is the usual one
    double edge = 1;       // stays white
    QSizeF longest = {};   // of a roll that is cut
};

QByteArray ppdOf(const Model& printer) {
    QString text =
        "*PPD-Adobe: \"4.3\"\n*FormatVersion: \"4.3\"\n*FileVersion: \"1\"\n*LanguageVersion: English\n"
        "*LanguageEncoding: ISOLatin1\n*PCFileName: \"TILL.PPD\"\n*Product: \"(Till)\"\n*Manufacturer: \"T\"\n"
        "*ModelName: \"Till\"\n*ShortNickName: \"Till\"\n*NickName: \"Till\"\n*PSVersion: \"(3010.0) 0\"\n";
    const auto numbers = [](std::initializer_list<double> all) {
        QStringList texts;
        for (const double number : all) texts << QString::number(number);
        return texts.join(' ');
    };
    // Sizes that Qt knows get its key, such as A4 for 210 × 297; others become Roll and their
    // index, which keeps the names distinct within one printer.
    const auto nameOf = [&](int paper) {  // Qt takes sheets only by their usual names
        const QPageSize size(printer.papers[paper], QPageSize::Millimeter);
        return size.id() == QPageSize::Custom ? QStringLiteral("Roll%1").arg(paper) : size.key();
    };
    const double edge = printer.edge * pointsPerMillimetre;
    // All four keywords list the same papers, but just the two beginning with Page are choices and
    // need the OpenUI and CloseUI lines around them.
    for (const QString name : {"PageSize", "PageRegion", "ImageableArea", "PaperDimension"}) {
        const bool isChoice = name.startsWith("Page");
        if (isChoice) text += "*OpenUI *" + name + ": PickOne\n";
        text += "*Default" + name + ": " + nameOf(0) + "\n";
        for (int index = 0; index < printer.papers.size(); ++index) {
            const QSizeF size = printer.papers[index] * pointsPerMillimetre;
            // ImageableArea gives two corners instead of a size. A 72 × 200 paper with an edge of
            // 1 becomes "2.83465 2.83465 201.26 564.094", while the other keywords get its full
            // width and height.
            const QString value = name == "ImageableArea"
                                      ? numbers({edge, edge, size.width() - edge, size.height() - edge})
                                      : numbers({size.width(), size.height()});
            text += QStringLiteral("*%1 %2: \"%3\"\n").arg(name, nameOf(index), value);
        }
        if (isChoice) text += "*CloseUI: *" + name + "\n";
    }
    // The maximum width and height are written only for a roll that is cut. A default QSizeF is
    // negative and stays empty after scaling.
    if (const QSizeF longest = printer.longest * pointsPerMillimetre; !longest.isEmpty())
        text += QStringLiteral(
                    "*VariablePaperSize: True\n*CustomPageSize True: \"\"\n*HWMargins: %1\n"
                    "*ParamCustomPageSize Width: 1 points 72 %2\n*ParamCustomPageSize Height: 2 points 72 %3\n")
                    .arg(numbers({edge, edge, edge, edge}))
                    .arg(longest.width())
                    .arg(longest.height());
    return text.toLatin1();
}

}  // namespace

// Adds a printer to the Paper fixture. install describes it through environment variables, a print
// leaves PDF files in jobs, and sheets() turns these into pictures and clears them away, so each
// call returns what came since the last one.
class Printer : public Paper {
protected:
    QTemporaryDir jobs;

    void install(const Model& model) {
        ASSERT_TRUE(standIn);
        QFile ppd(jobs.filePath("till.ppd"));
        // The file is closed, and so completely written, when install returns; print after that.
        ASSERT_TRUE(ppd.open(QIODevice::WriteOnly) && ppd.write(ppdOf(model)) > 0);
        qputenv("PRINTER_PPD", ppd.fileName().toUtf8());
        qputenv("PRINTER_JOBS", jobs.path().toUtf8());
        // Set on each install, so that a model without a roll does not inherit the answer of the
        // one before it.
        qputenv("PRINTER_CUTS", model.longest.isEmpty() ? "" : "yes");
    }
    void TearDown() override {
        // The environment belongs to the whole process, so a refusal left behind would reach later
        // tests.
        for (const char* name : {"PRINTER_PPD", "PRINTER_REFUSES"}) qunsetenv(name);
    }
    static void printReceipts(const QString& condition) {
        const PrintJob job = printJobFor({.BaseReportName = "FormChap2", .SqlCommand = condition});
        printAtOnce(job, *job.layOut(job.page));
    }
    // What came out of the printer, as it sees its dots.
    QList<QImage> sheets() {
        QList<QImage> found;
        // Jobs are taken in order of name, and pdftoppm numbers its pages, so the list follows the
        // printing order. Each job's pictures are removed before the next is converted, or they
        // would be collected twice.
        for (const QFileInfo& job : QDir(jobs.path()).entryInfoList({"*.pdf"}, QDir::Files, QDir::Name)) {
            QProcess::execute("pdftoppm", {"-r", "203", "-gray", "-png", job.filePath(), jobs.filePath("sheet")});
            for (const QFileInfo& sheet : QDir(jobs.path()).entryInfoList({"sheet*.png"})) {
                found << QImage(sheet.filePath());
                QFile::remove(sheet.filePath());
            }
            QFile::remove(job.filePath());
        }
        return found;
    }
    QString barcodeOn(const QImage& sheet) {
        // This name does not match the sheet*.png that sheets() collects.
        const QString file = jobs.filePath("barcode.png");
        sheet.save(file);
        QProcess reader;
        reader.start("zbarimg", {"--quiet", "--raw", file});
        reader.waitForFinished(-1);
        return reader.readAllStandardOutput().trimmed();
    }
};

TEST_F(Printer, GetsAReceiptWholeOnAPaperThatItHas) {
    // Each case gives the papers, the edge, the longest cut and the size expected. Where a receipt
    // of two rows has several lengths to choose from, the shortest that holds it is taken: 120 out
    // of 200, 120 and 297.
    const struct {
        const char* name;
        Model model;
        QSizeF paper;
    } cases[] = {
        {"80 mm, cut", {{{72, 200}}, 1, {80, 3000}}, {76, 90}},
        {"80 mm, cut, 72 of them printed", {{{72, 200}}, 1, {72, 3000}}, {72, 90}},
        {"80 mm in three lengths", {{{72, 200}, {72, 120}, {72, 297}}, 3}, {72, 120}},
        {"58 mm in two lengths", {{{48, 200}, {48, 100}}, 1}, {48, 100}},
        {"an office's, which takes strips by hand", {{{210, 297}, {148, 210}}, 4, {216, 356}}, {210, 297}},
    };
    addInvoice(1, 2);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        install(each.model);
        printReceipts("FactorId=1");
        const QList<QImage> printed = sheets();
        ASSERT_EQ(printed.size(), 1);
        const QImage& sheet = printed.first();
        constexpr double dots = 203 / 25.4;
        EXPECT_NEAR(sheet.width() / dots, each.paper.width(), 1);
        EXPECT_NEAR(sheet.height() / dots, each.paper.height(), 1);
        // The last dot column but one inside the white edge: at 203 dots an inch, 1 mm is 7.99
        // dots, cut to 7, less 1 is 6. Ink there, on either side, would mean that the receipt runs
        // into the part that can't be printed.
        const int edge = int(each.model.edge * dots) - 1;
        for (int y = 0; y < sheet.height(); ++y) {
            ASSERT_GT(qGray(sheet.pixel(edge, y)), 250) << y;
            ASSERT_GT(qGray(sheet.pixel(sheet.width() - 1 - edge, y)), 250) << y;
        }
        // Invoice 1 has number 101, so a readable code shows that the bars survived the fit to the
        // paper.
        EXPECT_EQ(barcodeOn(sheet), "101");
    }
}

TEST_F(Printer, TakesTheChosenPagesAndIsNoFile) {
    install({{{210, 297}}, 4});
    addInvoice(1, 100);
    const PrintJob job = printJobFor({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"});
    ModalAnswers answers;
    answers.then("printer", [](QWidget& window) {
        auto& dialog = dynamic_cast<QPrintDialog&>(window);
        // One entry means the printer alone, with no choice of printing to a file.
        EXPECT_EQ(dialog.findChild<QComboBox*>("printers")->count(), 1);
        dialog.printer()->setFromTo(2, 3);
        // The qualified call goes past QPrintDialog's own done and just ends the dialog as
        // accepted, with the range set above.
        dialog.QDialog::done(QDialog::Accepted);
    });
    EXPECT_TRUE(printAfterAsking(job, *job.layOut(job.page), nullptr));
    // Two sheets leave the printer, but the invoice counts as one print.
    EXPECT_EQ(printState().PrintCounter, 1);
    EXPECT_EQ(sheets().size(), 2);
}

TEST_F(Printer, PagesKeepTheirPaperAndDirection) {
    install({{{210, 297}, {148, 210}, {215.9, 279.4}}, 4});  // it can't print up to the edge
    addInvoice(1, 2);
    PrintJob job = printJobFor({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"});
    for (const char* name : {"A4", "A5", "Letter"}) {
        for (const bool landscape : {false, true}) {
            // The job is reused, and layOut is called again after each change because the pages
            // depend on paper and direction.
            job.page.landscape = landscape;
            job.page.setPaper(name);
            printAtOnce(job, *job.layOut(job.page));
            const QList<QImage> printed = sheets();
            ASSERT_EQ(printed.size(), 1);
            // Turns dots back into millimetres: an A4 sheet about 1678 dots wide gives 1678 × 25.4
            // / 203 = 210.
            const QSizeF size = QSizeF(printed.first().size()) * 25.4 / 203,
                         wanted = job.page.size() / dotsPerMillimetre;
            EXPECT_NEAR(size.width(), wanted.width(), 1) << name << landscape;
            EXPECT_NEAR(size.height(), wanted.height(), 1) << name << landscape;
        }
    }
}

TEST_F(Printer, ALongReceiptGoesOnSeveralSheetsInsteadOfShrinking) {
    install({{{210, 297}}, 4});
    addInvoice(1, 50);
    printReceipts("FactorId=1");
    const QList<QImage> printed = sheets();
    // No roll can be cut here, so 50 rows run over three A4 sheets, with the barcode at the very
    // end.
    ASSERT_EQ(printed.size(), 3);
    EXPECT_EQ(barcodeOn(printed.last()), "101");
}

TEST_F(Printer, WhatItRefusesDoesNotCount) {
    install({{{72, 200}}, 1, {80, 3000}});
    addInvoice(1, 1);
    addInvoice(2, 9);
    printReceipts("FactorId In (1,2)");
    // Two documents in one go raise the counter by 1.
    EXPECT_EQ(printState().PrintCounter, 1);
    const QList<QImage> printed = sheets();
    ASSERT_EQ(printed.size(), 2);
    // Each receipt is cut to its own length, so one row gives a shorter sheet than nine.
    EXPECT_LT(printed[0].height(), printed[1].height());
    qputenv("PRINTER_REFUSES", "yes");  // the first; the second would be taken
    EXPECT_THROW(printReceipts("FactorId In (1,2)"), std::runtime_error);
    // The refused print adds nothing to the 1 from before.
    EXPECT_EQ(printState().PrintCounter, 1);
}

TEST_F(Printer, GetsNoEmptyPaperFromAFullDisk) {
    install({{{210, 297}}, 4});
    addInvoice(1, 1);
    // A null value means that the variable was not set, which is kept apart from an empty one when
    // it is restored.
    const QByteArray before = qgetenv("TMPDIR");
    qputenv("TMPDIR", "/proc");  // has no room at all
    std::string reason;
    try {
        printReceipts("FactorId=1");
    } catch (const std::exception& error) {
        reason = error.what();
    }
    before.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", before);
    // The message has to name the folder. If nothing is thrown, reason stays empty and this fails
    // too.
    EXPECT_NE(reason.find("/proc"), std::string::npos) << reason;
    EXPECT_TRUE(sheets().isEmpty());
}
