// The window in which vouchers are looked at and written by hand.
#pragma once

#include "forms/frame/FormFrame.h"
#include "forms/voucher/LineTyping.h"
#include "forms/voucher/VoucherCall.h"
#include "session/Windows.h"

class BalanceStrip;

class VoucherWindow : public FormFrame, public HasVoucher {
public:
    VoucherWindow();
    ~VoucherWindow() override;

    static VoucherWindow* onShow();  // the topmost one

    // From the menus: the voucher's number, none for a new one; "True" only looks.
    QString showForm(int objectId, const QString& number, const QString& onlyLooks) override;
    // `first` runs when the voucher is loaded; its false keeps the window from showing.
    void showVoucher(int objectId, const VoucherToShow& voucher, const std::function<bool(VoucherCall&)>& first = {});
    bool run(const std::function<bool(VoucherCall&)>& step);

    VoucherSheet& sheet() override { return m_sheet; }
    Typist& typist() override { return FormFrame::typist(); }
    void showDone(const QString& text) override { toolStrip().setNote(text, true); }
    void refreshEditors() override;
    PastedInto pastedInto() override;

protected:
    std::vector<ToolButton> toolButtons() const override;
    void adjustContext() override;
    void built() override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    void addRow() override;
    bool mayClose() override;
    void closed() override;

private:
    void voucherOpened();
    void showFigures();
    bool takeStandInKey(const QKeyEvent& event);

    VoucherSheet m_sheet{*this};
    LineTyping m_typing{m_sheet, grid()};
    BalanceStrip* m_balance;
};
