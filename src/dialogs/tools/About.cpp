/*
 * Builds a window with the product name, its purpose and a two-column table of facts about the
 * running session. The facts are gathered once, in the constructor, from the session, the
 * application and the libraries. A window that is kept open or shown again therefore doesn't
 * follow a later change of company or year.
 */
#include "dialogs/tools/About.h"

#include "dialogs/DialogLook.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"

#include <QCoreApplication>
#include <QFormLayout>
#include <QLabel>

#include <sqlite3.h>

namespace {

constexpr Phrase product{u"نرم افزارهای مالی ولمورا", u"Corvanta Accounting Software", u"كورفانتا برامج المحاسبة"},
    purpose{u"حسابداری، خرید و فروش، انبار، صندوق و چک", u"Ledger, invoices, stock, cash and cheques",
            u"الحسابات والفواتير والمخزون والصندوق والشيكات"};

struct Fact {
    Phrase name;
    QString value;
    // Picks the Latin font for the value; the name beside it keeps the normal text font.
    bool latin = false;
};

QList<Fact> facts() {
    const Session& now = session();
    // Both calls report the library that is loaded at run time, which can differ from the headers
    // the program was compiled with.
    const QString libraries =
        QStringLiteral("Qt %1, SQLite %2").arg(QLatin1String(qVersion()), QLatin1String(sqlite3_libversion()));
    return {{{u"نسخه", u"Version", u"الإصدار"}, QCoreApplication::applicationVersion(), true},
            {{u"شرکت", u"Company", u"الشركة"}, now.ActiveCompanyTitle},
            {{u"سال مالی", u"Fiscal year", u"السنة المالية"}, now.ActiveYear},
            {{u"کاربر", u"User", u"المستخدم"}, now.CurrentUserFullName},
            {{u"بانک اطلاعاتی", u"Database", u"قاعدة البيانات"}, now.CurrentDatabaseName, true},
            {{u"پوشه اطلاعات", u"Data folder", u"مجلد البيانات"}, dataRoot(), true},
            {{u"ساخته شده با", u"Built with", u"مبني على"}, libraries, true}};
}

}  // namespace

TFrmAbout::TFrmAbout(QWidget* parent) : DialogFrame(QStringLiteral("info-circle"), parent) {
    setHeading(Phrase{u"درباره برنامه", u"About", u"حول البرنامج"});
    const auto label = [this](const QString& text, const QFont& face) {
        auto* made = new QLabel(text, this);
        // Titles and names come from data; as plain text, a "<" in them is shown and not taken for
        // markup.
        made->setTextFormat(Qt::PlainText);
        made->setFont(face);
        made->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())));
        made->setTextInteractionFlags(Qt::TextSelectableByMouse);
        return made;
    };
    body().addWidget(label(product, textFont(14, true)));
    body().addWidget(label(purpose, font()));
    body().addSpacing(8);
    auto* table = new QFormLayout;
    table->setHorizontalSpacing(24);
    // A fact without a value gets no row at all, so no name stands beside a blank.
    for (const Fact& fact : facts())
        if (!fact.value.isEmpty())
            table->addRow(label(fact.name, textFont(9)), label(fact.value, fact.latin ? latinFont() : font()));
    body().addLayout(table);
    addClose();
    setMinimumWidth(440);
}
