// Changes to many vouchers at once stop at one that is final or held by another user.
#pragma once

#include "actions/Call.h"

// `lines` is a condition on Documents. Answers a voucher that may not lose them, and then none went.
QString deleteOpenLines(const QString& lines);
void refuseForVoucher(const Call& call, const QString& voucher);
