// The call of the voucher window's commands, and the steps that they share with the window.
#pragma once

#include "actions/Command.h"
#include "forms/voucher/VoucherSheet.h"

class Typist;

struct HasVoucher {
    virtual ~HasVoucher() = default;
    virtual VoucherSheet& sheet() = 0;
    virtual Typist& typist() = 0;
    virtual void showDone(const QString& text) = 0;  // in the tool strip, until the user goes on
};

struct VoucherCall : Call {
    explicit VoucherCall(Call& call) : VoucherCall(call, dynamic_cast<HasVoucher&>(call.window)) {}
    VoucherSheet& sheet;
    Typist& typist;
    HasVoucher& view;

private:
    VoucherCall(Call& call, HasVoucher& shown)
        : Call(call), sheet(shown.sheet()), typist(shown.typist()), view(shown) {}
};

// Where these answer false or 0, the user was told why or has cancelled.
bool mayEdit(VoucherCall& call);
bool saveVoucher(VoucherCall& call);
bool mayLeave(VoucherCall& call);                 // asks about what isn't saved
void forgetTakenLines(const VoucherSheet& left);  // off it by a cut that isn't saved
bool goToVoucher(VoucherCall& call, int number);
int recoverVoucher(VoucherCall& call, int number, const EarlierState& state);
