#include "Office.h"

#include "admin/years/CarriedStock.h"
#include "admin/years/CarryOver.h"
#include "admin/years/ClosingVouchers.h"
#include "admin/years/NewYear.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Scripts.h"
#include "support/Marks.h"
#include "sqlserver/BatchWatcher.h"
#include <QRegularExpression>
#include <map>

namespace {
double scratch() {
    Office office(300000);
    const QString script = mainQuery().ExecSQLScaler("Select MenuEventP1 From MenuDesign Where MenuEvent='NewSal'", "MenuEventP1");
    const auto timed = [](const QString& what, const std::function<void()>& work) {
        QElapsedTimer t; t.start(); work(); std::printf("%s %lld\n", qUtf8Printable(what), t.elapsed()); std::fflush(stdout);
    };
    const auto open = [&](const QString& s) { openYear({{"VOKSimple1406", "Shop", "1406"}, "1406/01/01", s}); };
    timed("make", [&] { open(script); });
    timed("again", [&] { open(script); });
    {
        static std::map<QString, std::pair<qint64, int>> spent; static QString last; static QElapsedTimer t; t.start();
        sqlserver::batchWatcher = [](const QString& b) { auto& e = spent[last]; e.first += t.nsecsElapsed() / 1000; ++e.second; last = b.left(100).replace('\n', ' ');
            static const QRegularExpression num("[0-9]+|'[^']*'"); last.replace(num, "#"); last = last.left(60); t.start(); };
        timed("profiled", [&] { open(script); });
        sqlserver::batchWatcher = {};
        std::vector<std::pair<qint64, QString>> all; for (auto& [k, v] : spent) all.push_back({v.first, k + " x" + QString::number(v.second)});
        std::ranges::sort(all, std::greater<>()); for (size_t i = 0; i < 30 && i < all.size(); ++i) std::printf("%lld %s\n", all[i].first / 1000, qUtf8Printable(all[i].second));
        return 1;
    }
    for (const ScriptStep& line : SplitAssignments(script))
        if (!line.name.contains("Empty")) timed(line.name + line.params, [&] { open(line.name + '=' + line.params); });
    timed("closingStock", [] { closingStock(); });
    const CarryRules rules{"114", "503", {"6", "7", "8", "115", "952"}, "951"};
    timed("closingVouchers", [&] { askForClosingVouchers(rules); });
    timed("finished", [] { areBooksFinished(); });
    for (const char* q : {"Select SubjectCode,Count(*),Max(DocCode),Sum(Bedehkar),Sum(Bestankar) From Documents Group By SubjectCode",
        "Select SubjectCode,Count(*),Max(DocCode),Sum(Bedehkar),Sum(Bestankar) From Documents Where IsNull(NotUse,'')<>'1' Group By SubjectCode",
        "Select MaterialCode,Count(*),Max(FacCode),Sum(FCountSign) From FactorRow Group By MaterialCode",
        "Select MaterialCode,Count(*),Max(FacCode),Sum(FCountSign),Sum(Price) From FactorRow Group By MaterialCode",
        "Select Max(RasIdNum) From RasIdNum", "Select Max(DocCode) From Documents"})
        timed(q, [&] { companyQuery().ExecSQL(q); });
    return 1;
}
const Mark mark("scratch year", 5, scratch);
}  // namespace
