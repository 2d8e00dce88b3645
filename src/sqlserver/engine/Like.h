// A LIKE pattern of T-SQL, read once and matched often. Characters are compared by their collation weight, so that LIKE
// without wildcards finds the same rows as "=".
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace sqlserver {

class LikePattern {
public:
    explicit LikePattern(std::string_view pattern, char32_t escape = 0);

    bool matches(std::string_view text) const;

    // The letters before the first wildcard: every text that matches sorts from here up to here + the last character.
    const std::string& prefix() const { return m_prefix; }

private:
    struct Range {
        char32_t from, to;
    };
    struct Step {
        enum Kind { One, Any, AnyText, Class } kind = One;
        char32_t weight = 0;
        bool negated = false;
        std::vector<Range> ranges{};

        bool accepts(char32_t weight) const;
    };

    void addCharacter(char32_t character);
    bool addClass(std::string_view& rest, char32_t escape);

    std::vector<Step> m_steps;
    std::string m_prefix;
};

}  // namespace sqlserver
