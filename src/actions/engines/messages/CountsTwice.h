// One question before a save names the goods and the money that the party has in another paper already. Enter answers
// "No". Of a stored paper only what is new in it counts. The walk-in customer is many people, and nobody is asked about
// him.
//
//   On show                    In another paper                 The same                           Since
//   several goods              one of this kind                 goods and sum; notes don't differ  this day
//   goods of an order, notes   one of this kind, typed by       goods and sum, also without what   that was
//     or an invoice              hand or fetched from the         was typed below them; of several   entered
//                                other: notes, or their order     goods also without services
//   a supplier's bill          his bill                         number and sum                     ever
//   goods                      a storekeeper's paper (in        one row; or all by a tenth, also   this kind's last
//                                his: an invoice)                 of several papers                  paper with them
//   goods                      what somebody has on             one row, or all                    the same
//                                consignment
//   more than five of an item  a stock receipt, if one of       one row, or all                    ten days
//                                both has no party
//   money                      an invoice that has it as paid   sum, unless he owes as much        ten days
//   money                      one of this kind                 sum, unless he owes as much        this day
//   people in the rows         one with the same account above  sum, unless he owes as much        this day
//   an expense                 the bill or payroll that has it  what is still owed of that         ever
//
// Everyday cases aren't asked about: who got several goods twice on some day, or paid a sum twice, may do so again.
#pragma once

#include "actions/Call.h"

// Asks whether the goods or money in `lines` may count twice. "No" stops the script. "Yes" is kept in `accepted`, so
// that the next attempt to save asks again only if `lines` have changed.
void askAboutTwice(const Call& call, const QStringList& lines, QStringList& accepted);
