// Tells once, before a window's next paper, that its form was changed. A window keeps the form that it opened with, and
// may stay open for days.
#pragma once

#include <memory>

struct Definition;
class TFormInfo;

class OutdatedForm {
public:
    // True: he was told just now. The key or click that began the paper is no part of it then: what he typed behind it,
    // before he saw the message, is gone, too.
    bool tell(const TFormInfo& form);

private:
    std::shared_ptr<const Definition> m_told;  // another tab has a form of its own
};
