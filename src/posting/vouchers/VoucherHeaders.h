// Completes the header of a voucher after its lines were written: who made it, who changed it last, its running number.
// In network mode the saving user holds the voucher afterwards, until LockSanad releases it.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QString>

// The date: today for a new voucher, PendingVoucherDate (used once) for others.
bool SaveSanad(const QString& table, int number, TFormMode mode, const QString& time);
// From a list of header fields; the list is completed. False when no header had that number.
bool SaveSanad(const QString& table, TDualList& header, const QString& time);
bool SaveSanadMarkaz(const QString& table, const QString& store, TDualList& header, const QString& time);

QString voucherClass();  // of the user, as three digits
