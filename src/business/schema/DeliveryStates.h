#pragma once

#include <QLatin1String>

/// How much of an order has been delivered or received: the values of `veLivree` and `aeLivree`.
namespace DeliveryState {
inline constexpr QLatin1String Nothing{"N"};
inline constexpr QLatin1String Partly{"P"};
inline constexpr QLatin1String Totally{"T"};
inline constexpr QLatin1String Closed{"S"}; ///< by hand: no more is expected

/// In the order in which text 11596 names them. Other documents have none.
inline constexpr char All[] = ";N;P;T;S";

/// Nothing more is expected of the order.
inline bool isFinal(QStringView state)
{
    return state == Totally || state == Closed;
}
} // namespace DeliveryState
