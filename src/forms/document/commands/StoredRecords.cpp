// Commands that change stored records at once, without a save. They rename the document's customer, or delete records
// that the header or the rows name.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "catalog/SourceQueries.h"
#include "forms/document/commands/LookUps.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void tellDeleted(int records) {
    static constexpr Phrase deleted{u"%1 رکورد حذف شد", u"Records deleted: %1", u"السجلات المحذوفة: %1"};
    if (records > 0) ShowAlert(deleted.text().arg(records));
}

// With "0" as third parameter, asks for another customer's name and stores it in the document for a print. Otherwise
// puts the former name back, after the print.
void renameCustomer(DocumentCall& call) {
    static constexpr Phrase title{u"تغییر نام مشتری در فاکتور", u"Change the customer's name", u"تغيير اسم العميل"},
        label{u"نام را وارد نمائید", u"Name", u"أدخل الاسم"};
    if (!optionIs(u"ChangeName", u"yes") || !mayWrite(call)) return;
    std::optional<QString>& former = call.state.SubjectNameFactor;
    const bool asks = call.p3.trimmed() == u"0";
    if (asks) former = call.value(call.p1).trimmed();
    if (!former) return;
    const QString name = asks ? askValue(title, label, *former).trimmed() : *former;
    if (asks && name.isEmpty()) return;
    companyQuery().RunSQL(
        sql("Update %c Set %c=%u Where FactorId=%n", call.form.BaseTable, call.p2, name, call.header(u"FactorId")));
}

void deleteByCodes(DocumentCall& call) {
    if (!mayWrite(call)) return;
    const Column code = Column::byName(call.grid(), call.p1);
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    int deleted = 0;
    for (const int row : call.grid().dataRows())
        deleted += query.RunSQL(sql("Delete From %c Where %c=%s", call.p2, call.p1, code.text(row)));
    transaction.commit();
    tellDeleted(deleted);
}

void deleteRowsOfStore(DocumentCall& call) {
    if (!mayWrite(call)) return;
    const QString rows = sql("FactorNum=%n And AType=%n And AnbarColCode=%s", call.value(call.p1).trimmed(),
                             call.p2.trimmed(), call.p3.trimmed());
    tellDeleted(companyQuery().RunSQL(sql("Delete From FactorRow Where %c", inActiveYear(rows))));
}

}  // namespace

extern const Commands documentStoredRecordCommands = {
    {"ChangeName", In::Documents, "value of the name; column; 0 to ask",
     "With the option ChangeName, stores another customer's name in the document; without asking, the former one",
     renameCustomer},
    {"DelCode", In::FullDocuments, "column; table",
     "Deletes the table's records whose column holds the code of a row, all or none", deleteByCodes},
    {"DeletedRec", In::Document, "value of the number; AType; store",
     "Deletes the stored rows of this year's document in that store", deleteRowsOfStore},
};
