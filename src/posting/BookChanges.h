// Grows whenever this program has changed documents, vouchers or codes. A list whose rows are older loads them again.
#pragma once

inline int bookChanges = 0;
