// Work by chance that repeats by its seed. What was done is told as soon as a window or the books aren't as expected.
#pragma once

#include "Bookkeeper.h"
#include "journey/monkey/Dice.h"

int wanted(const char* variable, int least);  // how long it goes on, or its seed

// On the second day of books that `opening` has prepared, once the rates of currencies are confirmed.
void worksInShop(const std::function<void(Bookkeeper&)>& opening, const std::function<void(Bookkeeper&)>& journey);

class WorkByChance {
public:
    WorkByChance(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), dice(seed) {}

protected:
    virtual ~WorkByChance() = default;

    virtual void compares() = 0;
    void doesAndCompares(int times, const std::function<void()>& something);
    void endsIfTheBooksDiffer() const;
    void says(const QString& what) { m_done += what + '\n'; }

    void leaves() { she.presses("Ctrl+S Esc").isInMainWindow(); }
    int lastNumber(int kind);
    void opens(const QString& entry, int kind, int number);  // opens the document of the kind with this number
    void opensLine(const QString& entry, int kind, int number, qsizetype index);

    Bookkeeper& she;
    Dice dice;

private:
    QString m_done;
};
