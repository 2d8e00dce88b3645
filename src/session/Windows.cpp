/*
 * Answers for windows that aren't installed: questions about what is on show get false or null,
 * while requests to open, number or save throw a logic_error, since they pass through ShowForm()
 * or SaveToMaster(). Both objects are static, so the references stay valid.
 */
#include "session/Windows.h"

#include <stdexcept>

Vouchers& noVouchers() {
    static struct : Vouchers {
        void ShowForm(const VoucherToShow&) override { throw std::logic_error("no voucher window is installed"); }
        void DocumentDetail(const VoucherLine&) override { ShowForm({}); }
        bool Visible() const override { return false; }
        int NewSanad(int) override { return ShowForm({}), 0; }
        int RecoverSanad(int, const QString&, const QString&) override { return NewSanad(0); }
    } none;
    return none;
}

Documents& noDocuments() {
    static struct : Documents {
        void ShowFromSanad(const DocumentToShow&) override { SaveToMaster(); }
        GridTable* onShow() const override { return nullptr; }
        QString SaveToMaster() override { throw std::logic_error("no document window is installed"); }
        void RefreshTop() override {}
    } none;
    return none;
}
