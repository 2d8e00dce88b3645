/*
 * Builds the table of bookkeeping tasks on trades, from purchases and counts to settling and
 * serial numbers, together with the SQL that prepares a book for them. Small functions drive a
 * Bookkeeper through windows and keys, and templates join them into the steps of a task. A row of
 * the table names the task, then gives the step that puts the needed documents in place, the
 * typing, and the keys that finish it; some rows add a savesAgain step. The account and material
 * codes typed here are those that switchesTradesOn inserts, so it has to run first.
 */
#include "Work.h"

namespace {

void saves(Bookkeeper& she) {
    she.presses("Ctrl+S");
}

void deletes(Bookkeeper& she) {
    she.presses("Shift+Del").reads("حذف شود").presses("Y");
}

// Stores one document and ends in the main window, where the next step can start. The function is
// a template argument and not a parameter, so that has<typesPurchase> is itself a plain function
// that fits the table.
template <void (*types)(Bookkeeper&)>
void has(Bookkeeper& she) {
    types(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// The first document is stored before the second is typed, so a production or sale goes after the
// purchase that supplies its boards.
template <void (*first)(Bookkeeper&), void (*second)(Bookkeeper&)>
void hasBoth(Bookkeeper& she) {
    has<first>(she);
    has<second>(she);
}

void typesPurchase(Bookkeeper& she) {
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "10", "700", ""});
}

// Together with typesPurchase this puts 15 boards in the book at two prices, 10 at 700 and 5 at
// 800.
void typesDearerPurchase(Bookkeeper& she) {
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "5", "800", ""});
}

// Counts 8 boards where typesPurchase brought in 10, so the count differs from the books by 2.
void typesCount(Bookkeeper& she) {
    she.opens("انبارگردانی").enters({"@MaterialCode", "100001", "8"});
}

// Makes 2 tables; at 2 boards for a table, as switchesTradesOn sets in Analyze, that calls for 4
// of the purchased boards.
void typesProduction(Bookkeeper& she) {
    she.opens("تولید کالا").enters({"100002", "2"}).presses("F3");
}

void typesSale(Bookkeeper& she) {
    she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "100001", "4", "", ""});
}

void typesCash(Bookkeeper& she) {
    she.opens("دریافت نقد").enters({"103002", "@Price", "300"});
}

void typesSettlingCash(Bookkeeper& she) {
    she.opens("دریافت نقد").enters({"103002", "@Price", "300", "@FC5", "1"});
}

void typesNote(Bookkeeper& she) {
    she.opens("حواله تحویل").enters({"103002", "@MaterialCode", "100001", "3"});
}

// Needs a delivery note of the same customer in the book, such as the 3 boards of typesNote. F3
// leads to the list of notes, and Enter returns from it to the invoice, which is left unsaved.
void typesBillOfNote(Bookkeeper& she) {
    she.opens("فاکتور از حواله‌ها")
        .enters({"103002"})
        .presses("F3")
        .isIn("انتخاب حواله‌ها")
        .presses("Ctrl+A Enter");
    she.isIn("فاکتور از حواله‌ها");
}

// The purchase has to be stored already: Ctrl+End goes to the last one, and the cursor is put on
// its material before Ctrl+U asks for serial numbers.
void opensPieces(Bookkeeper& she) {
    she.opens("فاکتور خرید").presses("Ctrl+End").enters({"@MaterialCode"}).presses("Ctrl+U").isIn("سریال");
}

// Two windows are closed in turn: the first Esc leads from the serial numbers to the invoice, the
// second to the main window.
void hasPieces(Bookkeeper& she) {
    has<typesPurchase>(she);
    opensPieces(she);
    she.enters({"SN-1", "SN-2"}).presses("Ctrl+S Esc").isIn("فاکتور خرید").presses("Esc").isInMainWindow();
}

// The serial number is typed where the material code goes, and names a piece that hasPieces has
// registered.
void typesSaleOfPiece(Bookkeeper& she) {
    she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "SN-1", "", "", ""});
}

void hasSoldPiece(Bookkeeper& she) {
    hasPieces(she);
    has<typesSaleOfPiece>(she);
}

// Takes the menu entry by reference to a named array, since a string literal can't be a template
// argument. The window is recognised by the first word of the entry.
template <const auto& entry>
void showsLast(Bookkeeper& she) {
    she.chooses(entry).isIn(QString(entry).section(' ', 0, 0)).presses("Ctrl+End");
}
constexpr char count[] = "انبارگردانی", production[] = "تولید کالا", sale[] = "فاکتور فروش", purchase[] = "فاکتور خرید",
               transfer[] = "انتقال بین انبارها", note[] = "حواله تحویل", cash[] = "دریافت نقد";

}  // namespace

void switchesTradesOn(Bookkeeper& she) {
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In "
        "('UseStockCount','UseProduction','UseDocumentLinks','UseSettling','SerialQue')");
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) "
        "Values ('100001','Board',0,900,'10'),('100002','Table',0,5000,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.books(
        "Insert Into Analyze (SanadYear,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) "
        "Values (1405,'100002','Table','100001','Board',2)");
}

const std::vector<Work>& worksOfTrades() {
    static const std::vector<Work> works = [] {
        std::vector<Work> all{
            {"Purchase", has<typesPurchase>, typesDearerPurchase, saves, savesAgain<purchase, true>},
            {"DeletedPurchase", hasPieces, showsLast<purchase>, deletes},
            {"Count", has<typesPurchase>, typesCount, saves},
            {"DeletedCount", hasBoth<typesPurchase, typesCount>, showsLast<count>, deletes},
            {"Production", hasBoth<typesPurchase, typesDearerPurchase>, typesProduction, saves, savesAgain<production>},
            {"CorrectedProduction", hasBoth<typesPurchase, typesProduction>,
             [](Bookkeeper& she) {
                 showsLast<production>(she);
                 she.clicks("Master.H0").enters({"50"});
             },
             saves, savesAgain<production>},
            {"DeletedProduction", hasBoth<typesPurchase, typesProduction>, showsLast<production>, deletes},
            {"LatePrice", hasBoth<typesPurchase, typesProduction>,
             [](Bookkeeper& she) {
                 // The price goes from 700 to 900 after the production has been stored on top of
                 // this purchase.
                 showsLast<purchase>(she);
                 she.enters({"@MaterialCode", "@Fi", "900"});
             },
             saves, savesAgain<purchase>},
            {"Pieces", has<typesPurchase>,
             [](Bookkeeper& she) {
                 opensPieces(she);
                 she.enters({"SN-1", "SN-2"});
             },
             saves},
            {"SoldPiece", hasPieces,
             [](Bookkeeper& she) { she.opens("فاکتور فروش").enters({"103002", "@MaterialCode"}); },
             [](Bookkeeper& she) { she.enters({"SN-1", "", "", ""}).presses("Ctrl+S"); }, savesAgain<sale, true>},
            {"CorrectedPiece", hasSoldPiece,
             [](Bookkeeper& she) { she.opens("فاکتور فروش").presses("Ctrl+End Down").enters({"@MaterialCode"}); },
             [](Bookkeeper& she) { she.enters({"SN-2", "", "", ""}).presses("Ctrl+S"); }, savesAgain<sale>},
            {"DeletedPiece", hasSoldPiece, showsLast<sale>, deletes},
            {"SettlingCash", hasBoth<typesPurchase, typesSale>, typesSettlingCash, saves, savesAgain<cash>},
            {"Settling",
             [](Bookkeeper& she) {
                 // Settling needs both sides in the book: the invoice for 4 boards and the 300 in
                 // cash.
                 hasBoth<typesPurchase, typesSale>(she);
                 has<typesCash>(she);
             },
             [](Bookkeeper& she) {
                 she.opens("تسویه فاکتورها").enters({"103002", "@Tick"}).presses("Down").enters({"1"});
             },
             saves},
            {"BilledNote", hasBoth<typesPurchase, typesNote>, typesBillOfNote, saves, savesAgain<sale, true>},
            {"PaidSale", has<typesPurchase>,
             [](Bookkeeper& she) {
                 typesSale(she);
                 she.presses("F4");
             },
             saves, savesAgain<sale, true>},
            {"StockTransfer",
             [](Bookkeeper& she) {
                 // The second store has to exist before the transfer names 102.
                 she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
                 has<typesPurchase>(she);
             },
             [](Bookkeeper& she) { she.opens(transfer).enters({"@Master.F3", "102", "@MaterialCode", "100001", "4"}); },
             saves},
            {"DeletedNote", hasBoth<typesPurchase, typesNote>, showsLast<note>, deletes},
        };
        for (Work& work : all) work.needsOptions = true;
        return all;
    }();
    return works;
}
