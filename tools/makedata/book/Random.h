// Repeatable chance: the same on every machine, which the distributions of the standard library don't promise.
#pragma once

#include <QtGlobal>

#include <random>

class Random {
public:
    int below(int limit) { return int(m_engine() % unsigned(limit)); }
    int between(int from, int to) { return from + below(to - from + 1); }
    bool percent(int chance) { return below(100) < chance; }

    template <class List>
    const auto& pick(const List& list) {
        return list[size_t(below(int(std::size(list))))];
    }

private:
    std::mt19937 m_engine{1405};
};
