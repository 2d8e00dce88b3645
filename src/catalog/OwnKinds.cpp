/*
 * Finds forms in the table Objects of the main catalog: the one that opens a given document, or a
 * name for each kind that the caller's lists lack. The first search also asks KindForm in the
 * company's books, since a line typed by hand has no form.
 */
#include "catalog/OwnKinds.h"

#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const QString ofDocuments = QStringLiteral("Model=1 And Type In (11,25,27) And AType<>0");

}  // namespace

int formOfDocument(int posted, int sType, int aType, int vType) {
    TZyQuery forms = mainQuery();
    const auto find = [&](const QString& condition) {
        // Type 25 is tested first, so such a form comes last even if it posted the document. With
        // posted 40 and the fitting forms 7 (Type 25), 12 and 40, the order is 40, 12, 7.
        forms.ExecSQL(sql(
            "Select Top 1 ObjectID From Objects Where Model=1 And Type In (%c) And %c Order By Case When Type=25 Then 2 "
            "When ObjectID=%n Then 0 Else 1 End,ObjectID",
            posted == 0 ? "11,25,27" : "0,11,19,25,27", condition, posted));
        return forms.integer(u"ObjectID");
    };
    const QString kind = sql("SType=%n And AType=%n", sType, aType);
    const bool isTyped =
        posted == 0 && companyQuery().ExecSQL(sql("Select ObjectNum From KindForm Where %c", kind)) > 0;
    const int form = aType == 0 || isTyped ? 0 : find(sql("%c And IsNull(VType,0)=%n", kind, vType));
    return form != 0 || posted == 0 ? form : find(sql("ObjectID=%n", posted));
}

void addNamesOfOwnKinds(QStringList& names, QStringList& codes) {
    const CaptionTable captions(u"Objects");
    TZyQuery forms = mainQuery();
    forms.ExecSQL(sql("Select ObjectID,AType,ATypeText,Caption From Objects Where %c Order By ObjectID", ofDocuments));
    for (; !forms.atEnd(); forms.next()) {
        const QString code = forms.text(u"AType").trimmed(), word = forms.text(u"ATypeText").trimmed();
        // Codes that the caller brought count too; of several forms with one AType, the lowest
        // ObjectID gives the name.
        if (codes.contains(code)) continue;
        const bool isPersian = session().CurrentLanguageId <= 1;
        codes << code;
        names << (isPersian && !word.isEmpty() ? word
                                               : captions.shown(forms.integer(u"ObjectID"), forms.text(u"Caption")));
    }
}
