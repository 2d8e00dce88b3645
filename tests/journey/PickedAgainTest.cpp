// Behind a save the cursor waits for the next document's party or store. In each form that begins there, found in the
// definitions, one that is picked from the list begins it, also the same one once more.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/NextParty.h"

#include <gtest/gtest.h>

namespace {

struct Waiting {
    QString field, code, name;  // empty: the cursor waits elsewhere, or the document wasn't saved
};

Waiting whereItWaits() {
    DocumentWindow* window = documentOnTop();
    const TZyColumn* field = window ? columnWithCursor(window->FormInfo) : nullptr;
    const bool waits = field && field->Grid() != window->FormInfo.Grid && field->OnButtonClick &&
                       window->FormInfo.GetValue(u"Master.FactorId").toInt() > 0;
    if (!waits) return {};
    return {field->FieldName, field->Value(), nameOfCode(*field, field->Value())};
}

void picks(Bookkeeper& she, const QString& name) {
    she.presses("F2").isIn({}).types(name);
    bool isBack = false;
    for (int presses = 0; !isBack && presses < 5; ++presses) {  // a list may ask for the group first
        she.isIn({}).presses("Enter");
        she.looks([&] { isBack = documentOnTop(); });
    }
}

}  // namespace

TEST(PickedAgain, TheSamePartyBeginsTheNextDocumentInEachForm) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        hasAllKindsOfBusiness(she);
        QStringList tried;
        for (const QString& form : documentForms(she)) {
            opensForm(she, form);
            writesPaper(she);
            she.presses("Ctrl+S");
            answers(she);
            Waiting last;
            she.looks([&] { last = whereItWaits(); });
            if (!last.code.isEmpty()) {
                tried << form;
                picks(she, last.name);
                she.presses("Enter");
                answers(she);
                she.looks([&] {
                    TFormInfo& shown = documentOnTop()->FormInfo;
                    EXPECT_EQ(shown.GetValue(u"Master.FactorId").toInt(), 0) << form.toStdString();
                    EXPECT_EQ(shown.GetValue("Master." + last.field).toStdString(), last.code.toStdString())
                        << form.toStdString() << ' ' << last.name.toStdString();
                });
            }
            leavesAll(she);
        }
        EXPECT_GT(tried.size(), 20) << tried.join(u' ').toStdString();
    });
}
