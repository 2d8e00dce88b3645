/*
 * Compiles a LIKE pattern into a list of steps over collation weights and runs texts against that
 * list. The constructor reads the pattern once, from left to right, and hands letters to
 * addCharacter and brackets to addClass. Both append to m_steps, while m_prefix collects the plain
 * text before the first wildcard. matches then walks the steps and the weights of the text side by
 * side and goes back no further than the last "%". A step other than "%" takes exactly one weight,
 * which keeps that walk simple.
 */
#include "sqlserver/engine/Like.h"

#include "sqlserver/Collation.h"

namespace sqlserver {

bool LikePattern::Step::accepts(char32_t other) const {
    if (kind == One) return other == weight;
    // "_" takes whatever character stands there. matches deals with "%" before it asks here.
    if (kind != Class) return true;
    // A range whose ends are reversed holds no weight, so [z-a] accepts nothing and [^z-a]
    // everything.
    for (const Range& range : ranges)
        if (other >= range.from && other <= range.to) return !negated;
    return negated;
}

LikePattern::LikePattern(std::string_view pattern, char32_t escape) {
    bool literal = true;
    while (!pattern.empty()) {
        const std::string_view before = pattern;
        const char32_t character = takeCharacter(pattern);
        // An escape character at the very end has nothing to protect and is read like any other.
        if (escape != 0 && character == escape && !pattern.empty()) {
            const std::string_view escaped = pattern;
            addCharacter(takeCharacter(pattern));
            // The prefix gets the bytes without the escape: '50!%x%' with '!' gives the prefix
            // "50%x".
            if (literal) m_prefix += escaped.substr(0, escaped.size() - pattern.size());
            continue;
        }
        if (character == '%') {
            // A run of "%" becomes one step. matches relies on it: the step after "%" has to be
            // one that takes a character.
            if (m_steps.empty() || m_steps.back().kind != Step::AnyText) m_steps.push_back({.kind = Step::AnyText});
        } else if (character == '_') {
            m_steps.push_back({.kind = Step::Any});
        } else if (character != '[' || !addClass(pattern, escape)) {
            addCharacter(character);
            if (literal) m_prefix += before.substr(0, before.size() - pattern.size());
            continue;
        }
        literal = false;
    }
    // Trailing blanks count for nothing, as in a comparison.
    while (!m_steps.empty() && m_steps.back().kind == Step::One && m_steps.back().weight == blankWeight) {
        m_steps.pop_back();
    }
}

void LikePattern::addCharacter(char32_t character) {
    // A character of weight 0 leaves no step, so it demands nothing of the text.
    if (const char32_t weight = collationWeight(character)) m_steps.push_back({.kind = Step::One, .weight = weight});
}

// After the opening bracket. Without a closing one the bracket is a letter like others.
bool LikePattern::addClass(std::string_view& rest, char32_t escape) {
    // Works on a copy. On failure `rest` is untouched, and the constructor goes on right after the
    // bracket.
    std::string_view text = rest;
    Step step{.kind = Step::Class};
    if (text.starts_with('^')) {
        step.negated = true;
        text.remove_prefix(1);
    }
    const auto take = [&] {
        char32_t character = takeCharacter(text);
        if (escape != 0 && character == escape && !text.empty()) character = takeCharacter(text);
        return collationWeight(character);
    };
    for (bool first = true;; first = false) {
        if (text.empty()) return false;
        // A "]" in first place is a member: []a] accepts "]" and "a".
        if (text.front() == ']' && !first) break;
        const char32_t from = take();
        char32_t to = from;
        // A hyphen just before the closing bracket stands for itself: [a-] accepts "a" and "-".
        if (text.size() > 1 && text[0] == '-' && text[1] != ']') {
            text.remove_prefix(1);
            to = take();
        }
        step.ranges.push_back({from, to});
    }
    text.remove_prefix(1);
    rest = text;
    m_steps.push_back(std::move(step));
    return true;
}

bool LikePattern::matches(std::string_view text) const {
    // Kept between calls, so that not every row allocates a buffer.
    thread_local std::u32string weights;
    readWeights(text, weights);
    const size_t end = weights.size();
    size_t step = 0, at = 0;
    size_t retryStep = 0, retryAt = 0;  // after the last "%": where to go on when a later step fails
    const auto start = [&](size_t from) {
        const Step& first = m_steps[retryStep];
        // Jumps straight to the next place where a letter can match. If there is none, npos is
        // beyond `end` and the search is over.
        return first.kind == Step::One ? weights.find(first.weight, from) : from;
    };
    for (;;) {
        if (step == m_steps.size()) {
            if (at == end) return true;
        } else if (m_steps[step].kind == Step::AnyText) {
            // A "%" at the end takes all that is left. Past this line retryStep is a valid index
            // and at least 1, so 0 can mean that no "%" has come yet.
            if (++step == m_steps.size()) return true;
            retryStep = step;
            at = retryAt = start(at);
            if (at >= end) return false;
            continue;
        } else if (at < end && m_steps[step].accepts(weights[at])) {
            ++step;
            ++at;
            continue;
        }
        if (retryStep == 0) return false;
        // The last "%" takes one character more. '%ab' on 'aab' fails at the second letter, starts
        // again at index 1 and reaches the end. Earlier "%" needn't be tried again, since a longer
        // share for them would leave less text for the rest.
        at = retryAt = start(retryAt + 1);
        if (at >= end) return false;
        step = retryStep;
    }
}

}  // namespace sqlserver
