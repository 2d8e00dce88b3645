// Counter of this program's changes to documents, vouchers and codes. A list that was loaded at a lower count loads its
// rows again.
#pragma once

inline int bookChanges = 0;
