#include "catalog/OwnKinds.h"

#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const QString ofDocuments = QStringLiteral("Model=1 And Type In (11,27) And AType<>0");

}  // namespace

int formOfOwnKind(int sType, int aType, int vType) {
    if (companyQuery().ExecSQL(sql("Select ObjectNum From KindForm Where SType=%n And AType=%n", sType, aType)) > 0)
        return 0;
    TZyQuery forms = mainQuery();
    forms.ExecSQL(
        sql("Select Top 1 ObjectID From Objects Where %c And SType=%n And AType=%n And IsNull(VType,0)=%n "
            "Order By ObjectID",
            ofDocuments, sType, aType, vType));
    return forms.integer(u"ObjectID");
}

void addNamesOfOwnKinds(QStringList& names, QStringList& codes) {
    const CaptionTable captions(u"Objects");
    TZyQuery forms = mainQuery();
    forms.ExecSQL(sql("Select ObjectID,AType,ATypeText,Caption From Objects Where %c Order By ObjectID", ofDocuments));
    for (; !forms.atEnd(); forms.next()) {
        const QString code = forms.text(u"AType").trimmed(), word = forms.text(u"ATypeText").trimmed();
        if (codes.contains(code)) continue;
        const bool isPersian = session().CurrentLanguageId <= 1;
        codes << code;
        names << (isPersian && !word.isEmpty() ? word
                                               : captions.shown(forms.integer(u"ObjectID"), forms.text(u"Caption")));
    }
}
