// Counter that grows when this program saves or deletes a document, a voucher or an attendance sheet. If the counter
// has grown while a list had another window open, the list loads its rows again.
#pragma once

inline int bookChanges = 0;
