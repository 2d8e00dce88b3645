// Counter that grows when this program saves or deletes a document or a voucher, or saves the rows of a data-entry
// window. When a window that a list opened is closed, the counter tells whether the list's rows are out of date.
#pragma once

inline int bookChanges = 0;
