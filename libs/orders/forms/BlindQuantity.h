#pragma once

#include <cstdint>
#include <optional>

// Whoever types without looking enters a price before the quantity, and shares where he has ordered shares. Where a
// form expects something else, its quantity counts only when it is entered twice, until he knows.
class BlindQuantity {
public:
    enum class Surprise { None, NoPriceField, Lots };

    void Show(Surprise surprise);
    void NoteChoice(bool isForNextCode); // of the price type or session, by the user: he knows it for that order
    void NoteLots() { m_isChosen |= m_surprise == Surprise::Lots; } // he expects them of that order
    void BeginOrder(); // another code, or another order in its place
    void BeginNumbers(); // of that order
    // After a Return; `isTyped` unless the quantity is as it was shown.
    bool AsksAgain(std::optional<double> units, bool isTyped, bool mayBePrice = true);

private:
    enum class Known { Nothing, Return, Number }; // that a Return ends the quantity, or that a number is one

    Surprise m_surprise = Surprise::None;
    Known m_known = Known::Nothing;
    bool m_isChosen = false, m_isForNextCode = false;
    std::optional<double> m_asked;
    std::int64_t m_askedAt = 0;
};
