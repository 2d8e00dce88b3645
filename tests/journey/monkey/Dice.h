// Chance that repeats by its seed, with every standard library.
#pragma once

#include <QList>

#include <random>

class Dice {
public:
    explicit Dice(unsigned seed) : m_engine(seed) {}

    // `count` must be above 0. The standard fixes the numbers of the engine but not those of its
    // distributions, hence the plain remainder.
    int below(qsizetype count) { return int(m_engine() % quint64(count)); }
    int between(int least, int most) { return least + below(most - least + 1); }
    bool percent(int chance) { return below(100) < chance; }
    template <class Item>
    Item oneOf(const QList<Item>& items) {
        return items.isEmpty() ? Item() : items[below(items.size())];
    }
    template <class Item>
    QList<Item> shuffled(QList<Item> items) {
        // With three items, the third changes places with one of three, then the second with one
        // of two.
        for (qsizetype left = items.size(); left > 1; --left) items.swapItemsAt(left - 1, below(left));
        return items;
    }

private:
    std::mt19937 m_engine;
};
