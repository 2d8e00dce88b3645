// A long ledger from the command to its painted rows, against reading the same columns.
#include "catalog/Definition.h"
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "support/WorkTime.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

namespace {

// Builds a long ledger in a fresh company, loads and paints it in a list window, and divides that
// time by the time of a bare select. The constructor of LongLedger prepares rows and window, then
// bareReading and loading measure on that one object. The two marks differ only in the parameter
// that names the way of filling.
constexpr int ledger = 5203;
const int lines = scaled(150'000);

struct LongLedger {
    LongLedger() {
        installLook();
        TZyQuery query = companyQuery();
        query.RunSQL("Select Top 0 SanadNum As N Into Numbers From Documents\nInsert Into Numbers Values (1)");
        // Each pass copies the numbers shifted by count, which doubles the table. For 150,000
        // lines that takes 18 passes: the last starts from 131,072 numbers and the Where lets only
        // 18,928 more in.
        for (int count = 1; count < lines; count *= 2)
            query.RunSQL(sql("Insert Into Numbers Select N+%n From Numbers Where N+%n<=%n", count, count, lines));
        // N up to 150,000 gives days 10 to 28, so the dates stay within the month and sort as
        // text.
        query.RunSQL(sql(
            "Insert Into Documents (SanadYear,SanadNum,SanadOrder,SanadDate,SubjectCode,DocNote,Bedehkar,Bestankar) "
            "Select 1405,N/4+1,N,'1405/01/'+Cast(10+N/8000 As nvarchar(2)),'10101',%u+Cast(N As nvarchar(9)),N*70,0 "
            "From Numbers",
            "فاکتور فروش شماره "));
        window.prepare(ledger, {}, {});
        window.resize(1366, 700);
    }

    double bareReading() {
        QStringList names;
        // Only fkData columns go into the select, and each name once, since two grid columns may
        // show the same field.
        for (int index = 1; index < rows().columnCount(); ++index)
            if (rows().column(index).FieldKind == fkData) names << rows().column(index).FieldName;
        names.removeDuplicates();
        return workSeconds(
            [&] {
                TZyQuery query(&company.books.connection());
                query.ExecSQL(sql("Select %c From AccLine Order By SanadDate,SanadNum,SanadOrder", names.join(u',')));
            },
            3);
    }

    double loading(const QString& command) {
        const double seconds = workSeconds(
            [&] {
                QString result;
                window.ActionForm(
                    "Execute",
                    "ShowFilter=,0,None\rOrderBy=SanadDate,SanadNum,SanadOrder\r" + command + "=\rShowModal=none", {},
                    {}, result);
                // Painting belongs to the measured time, so the window is drawn within the timed
                // work.
                window.grab();
            },
            3);
        if (dataRowCount(rows()) != lines) throw std::runtime_error("the ledger wasn't loaded");
        return seconds;
    }

    GridTable& rows() { return window.grid().table(); }

    // Declared before the window, so the company is opened first and closed last.
    OpenCompany company;
    ListWindow window{listProfile};
};

double loadingAgainstReading(const QString& command) {
    LongLedger list;
    const double bare = list.bareReading(), whole = list.loading(command);
    std::printf("%s: %.0f ms, bare %.0f ms\n", qPrintable(command), whole * 1000, bare * 1000);
    return whole / bare;
}

const Mark intoGrid("ledger of 150,000 lines / reading them", 2, [] { return loadingAgainstReading("FillSGrid"); });
const Mark byMemory("the same through the memory table", 2, [] { return loadingAgainstReading("FillGrid"); });

}  // namespace
