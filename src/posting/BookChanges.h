// Counter of changes to what lists show, as far as this program has made or noticed them. If the counter has grown
// while a list had another window open, the list loads its rows again.
#pragma once

inline int bookChanges = 0;
