// A list that is pasted into a voucher. Each line moves the cursor, and the difference stands below the lines all the
// while: ten times the lines must not take a hundred times as long.
#include "forms/voucher/VoucherWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "support/WorkTime.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

namespace {

constexpr int voucher = 5120;

double secondsOfList(int count) {
    QString list = "Account\tDescription\tDebit\tCredit";
    for (int line = 0; line < count; line += 2) list += "\n110001\tin\t700\t\n110001\tout\t\t500";
    OpenCompany company;
    installLook();
    VoucherWindow window;
    double seconds = 0;
    window.showVoucher(voucher, {}, [&](VoucherCall&) {
        PastedInto place = window.pastedInto();
        place.show = [](ListProposal&) { return true; };
        window.grid().setPastedInto([place] { return place; });
        seconds = workSeconds([&] { window.grid().enterList({list}); });
        if (window.sheet().difference() != Amount(list.count(u'\n') * 100.0))
            throw std::runtime_error("not all lines came in");
        return false;
    });
    std::printf("%d lines: %.2f s\n", count, seconds);
    return seconds;
}

const Mark pasted("list pasted into a voucher: 5,000 lines / 500", 15,
                  [] { return secondsOfList(scaled(5'000)) / secondsOfList(scaled(500)); });

}  // namespace
