// Before a paper is saved or deleted, others are looked at that took from it or from the same one: each time only
// those, however many the year has. The checks are found in the forms, so that a new one is measured by itself.
#include "Office.h"
#include "catalog/OwnQueries.h"
#include "support/Marks.h"

#include <QRegularExpression>
#include <QSet>

namespace {

QSet<QString> checksOfForms() {
    static const QRegularExpression named("(?:ControlContinued#|(?:Save|Control)Document#[^;#]*;)([\\w-]+);");
    QSet<QString> views;
    for (const QString& script : mainQuery().ExecSQL("Select MenuEventP1 From MenuDesign", "MenuEventP1"))
        for (auto found = named.globalMatch(script); found.hasNext();) {
            const QStringList parts = found.next().captured(1).split(u'-');  // view, its column, another view
            for (const QString& view : {parts[0], parts.value(2)})
                if (!view.isEmpty()) views << view;
        }
    return views;
}

double slowestCheck() {
    const int rounds = scaled(3);
    Office office(largeBook);
    const QStringList papers =
        companyQuery().ExecSQL("Select Max(FactorId) As Id From Factor Group By SType,AType", "Id");
    const QSet<QString> checks = checksOfForms();
    require(checks.size() > 10 && papers.size() > 5, "the forms or the book lack their papers");
    Stopwatch bare, slowest;
    for (int round = 0; round < rounds; ++round)
        bare.time([&] {
            office.value("Select Max(B) From (Select Sum(Bedehkar) As B From Documents Group By SubjectCode) d");
        });
    QString name;
    double longest = 0;
    for (const QString& check : checks)
        for (const QString& paper : papers) {
            Stopwatch watch;
            for (int round = 0; round < rounds; ++round)
                watch.time([&] { companyQuery().ExecSQL(sql("Select * From %i Where FactorId=%n", check, paper)); });
            if (watch.milliseconds() < longest) continue;
            longest = watch.milliseconds();
            slowest = watch;
            name = check;
        }
    return compared("the slowest check, " + name.toStdString(), slowest, bare);
}

const Mark marks[] = {
    {"what a save or deletion asks of other papers, the slowest check / one bare grouped sum", 1, slowestCheck},
};

}  // namespace
