// Vouchers, cheques, codes, settings: whatever else is stored, by windows that aren't documents of goods.
#include "Work.h"

#include "session/Services.h"
#include "session/Session.h"

#include <QTimer>

namespace {

// The last step of most works here. It stands apart so that all typing is over before the watched
// part begins.
void saves(Bookkeeper& she) {
    she.presses("Ctrl+S");
}

// For works that need only the fresh data, and for Renumbering, which has nothing to prepare.
void hasNothing(Bookkeeper&) {}

// Stops before saving, because Voucher needs the save as its watched step while hasVoucher() does
// it at once. The 700 is typed in the first row only; the second ends with an empty text.
void typesVoucher(Bookkeeper& she) {
    she.opens("سند حسابداری")
        .enters({"@SubjectCode", "110001", "in", "700", "@SubjectCode", "803", "out", "@Bestankar", ""});
}

// Closes the window again, so that the next step can start from the main window.
void hasVoucher(Bookkeeper& she) {
    typesVoucher(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// Later works look this cheque up by its number 5501, so a change here has to be made there too.
void hasCheque(Bookkeeper& she) {
    she.opens("دریافت چک").enters({"103002", "@FC16", "5501", "14060210", "", "", "500"}).presses("Ctrl+S Esc");
}

// Named arrays rather than literals, because savesAgain takes the entry as a template argument by
// reference, and a string literal can't be one.
constexpr char collected[] = "وصول چک", spent[] = "خرج چک", bounced[] = "برگشت خوردن چک",
               openingStock[] = "موجودی اول دوره";

// Without the menu entry, which only some kinds of business have.
void shows(Bookkeeper& she, const char* form, const QString& title) {
    // An action taken in the program's thread must not open a window, or the turn would not end
    // while that window is open. The timer lets the turn finish first and opens the window from
    // the event loop. The pointer is copied, as the inner function runs later.
    she.looks([&] { QTimer::singleShot(0, [form] { ShowObject(form); }); });
    she.isIn(title);
}

void opensAttendance(Bookkeeper& she) {
    // The month has to be set before the window opens.
    she.looks([] { session().ActiveMonth = "1"; });
    shows(she, "AttendanceSheet", "ورود و خروج");
}

void hasStaffByHour(Bookkeeper& she) {
    // Goes straight into the table, without a window. The row must be there before the attendance
    // window opens for the first time.
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode,S7,S8) Values ('108001','Sara','108','100000','8')");
    opensAttendance(she);  // which begins their month
    she.presses("Esc").isInMainWindow();
}

}  // namespace

// The list is built on the first call and lives until the program ends, so the reference stays
// valid. In each entry the third step leads up to the point just before the data change and the
// fourth makes the change; what is done in the third is not cut off. A fifth step stands only
// where a reminder may have to be followed.
const std::vector<Work>& worksOfOffice() {
    static const std::vector<Work> works = [] {
        std::vector<Work> all{
            {"Voucher", hasNothing, typesVoucher, saves},
            {"DeletedVoucher", hasVoucher, [](Bookkeeper& she) { she.opens("سند حسابداری").presses("Ctrl+End"); },
             [](Bookkeeper& she) { she.presses("Shift+Del").reads("حذف").presses("Y"); }},
            {"CollectedCheque", hasCheque, [](Bookkeeper& she) { she.opens(collected).enters({"5501"}); }, saves,
             savesAgain<collected>},
            {"SpentCheque", hasCheque,
             [](Bookkeeper& she) { she.opens(spent).enters({"301001", "@Master.ChequeNo", "5501"}); }, saves,
             savesAgain<spent>},
            {"BouncedCheque",
             [](Bookkeeper& she) {
                 // A chain of two documents: the cheque 5501 is received, then collected and
                 // saved, and only then can the watched work let it bounce.
                 hasCheque(she);
                 she.opens(collected).enters({"5501"}).presses("Ctrl+S Esc").isInMainWindow();
             },
             [](Bookkeeper& she) { she.opens(bounced).enters({"5501"}); }, saves, savesAgain<bounced>},
            {"InstalmentPlan", hasNothing,
             [](Bookkeeper& she) {
                 // F5 still belongs to the preparation, so only the save is watched.
                 she.opens("دفترچه اقساط").enters({"103002", "@Master.C1", "9000", "@Master.F1", "3"}).presses("F5");
             },
             saves},
            {"GroupReceipt", hasNothing,
             [](Bookkeeper& she) {
                 // Two rows for two accounts, 500 and 300, so that one save has more than one
                 // receipt to store.
                 she.opens("دریافت گروهی")
                     .enters({"@SubjectCode", "103001", "@Price", "500", "@SubjectCode", "103002", "@Price", "300"});
             },
             saves},
            {"OpeningBalances", hasNothing,
             [](Bookkeeper& she) {
                 // The same 250 stands on both accounts, in the second row under Bestankar.
                 she.opens("مانده‌های اول دوره")
                     .enters({"110001", "250", "@SubjectCode", "503", "@Bestankar", "250"});
             },
             saves},
            {"OpeningStock", hasNothing,
             [](Bookkeeper& she) { she.opens(openingStock).enters({"@MaterialCode", "100001", "7", "20"}); }, saves,
             savesAgain<openingStock>},
            {"NewAccount", hasNothing,
             [](Bookkeeper& she) {
                 she.chooses("مشتریان").isIn("حساب‌ها").presses("Ins").isIn("مشخصات حساب").enters({"Ahmadi"});
             },
             saves},
            {"DeletedAccount", hasNothing,
             [](Bookkeeper& she) {
                 // Ctrl+Del only brings up the question. Reading it here makes sure that it is
                 // open, and the watched step is the answer alone.
                 she.chooses("مشتریان")
                     .isIn("حساب‌ها")
                     .goesTo("SubjectCode", "103002")
                     .presses("Ctrl+Del")
                     .reads("حذف");
             },
             [](Bookkeeper& she) { she.presses("Y"); }},
            {"MovedAccount", hasVoucher,
             [](Bookkeeper& she) {
                 // The voucher made before has a row on 803, so the account that moves is one in
                 // use. Its parent 8 is opened first to reach it.
                 she.opens("حساب‌ها").goesTo("SubjectCode", "8").presses("Enter").goesTo("SubjectCode", "803");
                 // The new code 850 is typed but not confirmed; Enter is the watched step.
                 she.presses("F9 Up Up Enter").isIn("انتقال").types("850");
             },
             [](Bookkeeper& she) { she.presses("Enter"); }},
            {"NewItem", hasNothing,
             [](Bookkeeper& she) {
                 she.opens("تعریف کالا").presses("Enter Ins").isIn("مشخصات کالا").enters({"Paper", "", "1900"});
             },
             saves},
            {"Options", hasNothing,
             [](Bookkeeper& she) {
                 // Saving asks first, so Ctrl+S is still preparation and the Y is what stores.
                 she.opens("تنظیمات برنامه").enters({"Shop", "Street", "66401234"}).presses("Ctrl+S");
                 she.reads("ذخیره تغییرات");
             },
             [](Bookkeeper& she) { she.presses("Y"); }},
            {"NewUser", hasNothing,
             [](Bookkeeper& she) {
                 she.opens("کاربران").presses("Ctrl+N").enters({"sara", "Sara", "s3cret99", "s3cret99"});
             },
             saves},
            {"Renumbering", hasVoucher, hasNothing,
             [](Bookkeeper& she) {
                 // The menu entry leads straight to a question, so choosing, reading and answering
                 // all lie in the watched step. Being back in the main window shows that the work
                 // is over.
                 she.chooses("شماره‌گذاری اسناد به ترتیب تاریخ")
                     .reads("مطمئنید")
                     .presses("Y")
                     .isInMainWindow();
             }},
            {"CurrencyRates",
             [](Bookkeeper& she) {
                 shows(she, "CurrencyRates", "نرخ ارزها");
                 she.presses("Ctrl+S Ctrl+S Esc").isInMainWindow();  // the second save notes the names
                 // Copies one row for each row of ExchangeBasic, with its ExchangeID as the
                 // FactorNum. From an empty table it would insert nothing, so it comes after the
                 // saves.
                 she.books(
                     "Insert Into Factor (SanadYear,SType,AType,FactorNum,ExchangeName) "
                     "Select 1405,1,39,ExchangeID,ExchangeName From ExchangeBasic");
             },
             [](Bookkeeper& she) {
                 // Opened anew, since the step before ended in the main window.
                 shows(she, "CurrencyRates", "نرخ ارزها");
                 she.enters({"Dollar", "", "", "75000"});
             },
             saves},
            {"Attendance", hasStaffByHour,
             [](Bookkeeper& she) {
                 opensAttendance(she);
                 // 108001 is the person whom hasStaffByHour() put into the table; the two codes
                 // must stay the same.
                 she.enters({"108001", "14050102", "08:00", "16:00"});
             },
             saves},
            {"ChequeRegister", hasNothing,
             [](Bookkeeper& she) {
                 shows(she, "ChequeRegisterEntry", "چک‌های جدید");
                 // Empty texts fill the places of fields that get no value, so the order of the
                 // nine must be kept.
                 she.enters({"5502", "14060210", "700", "103002", "", "", "14050110", "", ""});
             },
             saves},
        };
        // Set for the whole list in one place, so a work added above gets it as well.
        for (Work& work : all) work.needsOptions = true;
        return all;
    }();
    return works;
}
