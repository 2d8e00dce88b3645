// The cheque registers in the next year's books, which began as a copy of the open ones: a cheque has the same number
// in both. What the open year has entered, posted, corrected or deleted since comes over, so that the next year doesn't
// book it again. A cheque that the new year has worked on stays as it is there. If the open year has changed the
// cheque, too, the user is told.
#pragma once

struct NextYear;

void carryRegisters(const NextYear& next);
