// Counter of changes that this program has made to documents, vouchers and codes. If the counter has grown while a list
// had another window open, the list loads its rows again.
#pragma once

inline int bookChanges = 0;
