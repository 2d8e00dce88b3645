// Carries the cheque registers into the next year's books. These began as a copy of the open ones, so a cheque has the
// same id in both. Late changes of the open year are copied. A cheque that the next year has worked on stays as it
// is there; if the old year has changed it, too, the user is told.
#pragma once

struct NextYear;

void carryRegisters(const NextYear& next);
