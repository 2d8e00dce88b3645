// The voucher that a window has in its header fields and grid, without the widgets. A new one has no number of its own
// until it is saved. Documents go on posting into one that is on the sheet; only a save holds it.
#pragma once

#include "actions/CommandWindow.h"
#include "forms/voucher/StoredVouchers.h"
#include "toolkit/values/Amount.h"

class VoucherSheet {
public:
    explicit VoucherSheet(CommandWindow& window) : m_window(window) {}

    void addMissingColumns();  // hidden ones: a definition needn't name what the window needs for itself
    void startNew();
    bool open(int number);                   // false: there is none, and the sheet stays as it is
    int recover(const EarlierState& state);  // its lines take the place of those typed by hand; answers how many
    void readDocumentsAgain();               // their lines; what was typed by hand stays

    int number() const { return m_number; }  // 0: a new one
    const QByteArray& version() const { return m_version; }
    int storedState() const { return m_storedState; }
    const QString& storedDate() const { return m_storedDate; }    // "" of a new one
    const QString& whyReadOnly() const { return m_whyReadOnly; }  // "": it may be changed
    bool isChanged() const { return contents() != m_unchanged; }
    bool isOfEarlierDay() const;  // a new one that was begun then, and nobody has written in it
    VoucherDraft draft() const;

    TFormInfo& form() const { return m_window.FormInfo; }
    GridTable& lines() const { return *form().Grid; }
    TZyColumnList& header() const { return form().MasterColumn; }
    QString text(QStringView field, int row) const { return lines().GetByField(field, row).trimmed(); }
    Amount amount(QStringView field, int row) const;
    Amount difference() const;  // debits less credits
    bool isBlank(int row) const;
    bool isPosted(int row) const;  // by a document, where alone it can be changed
    bool closesYear() const;
    bool mayType(int row) const { return m_whyReadOnly.isEmpty() && !isPosted(row); }
    void insertLine(int row, const TDualList& values = {});  // as one typed by hand, wherever the values come from
    void selectLine(const QString& codeOrNote);

    std::function<void()> onOpened = [] {};

private:
    QStringList contents() const;
    QString reasonToOnlyLook();
    void dressLine(int row);
    void replaceLines(bool posted, TZyQuery stored);
    void finishOpening();

    CommandWindow& m_window;
    int m_number = 0, m_storedState = Temporary;
    QByteArray m_version, m_seen;
    QString m_whyReadOnly;
    QString m_begunOn, m_storedDate;
    QSet<int> m_storedLines;
    QStringList m_unchanged;
};
