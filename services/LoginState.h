#pragma once

// What the frames show; the first three are the login service's, the others the quote service's.
enum LoginState : int {
    StateLoggedOut = 0,
    StateLoggingIn = 1,
    StateLoggedIn = 2,
    StateConnected = 3,
    StateConnecting = 4,
    StateLost = 5,
};

// How far the system files of this session are.
enum AppInitState : int {
    InitRefreshing = 1,
    InitRefreshed = 2,
    InitCancelled = 3,
};

// The quote service's own account of its connection.
enum ConnCode : int {
    ConnNone = 0,
    ConnPush = 100,
    ConnPushLost = 101,
    ConnNetworkDown = 102,
    ConnNetworkBroken = 103,
    ConnNetworkAbsent = 104,
    ConnServerCheck = 105,
    ConnPolling = 106,
    ConnPollingLost = 107,
    ConnHttp = 108,
    ConnHttpLost = 109,
};

constexpr bool IsConnectedCode(int code)
{
    return code == ConnPush || code == ConnPolling || code == ConnHttp;
}
constexpr bool IsLostCode(int code)
{
    return code == ConnPushLost || code == ConnPollingLost || code == ConnHttpLost;
}
constexpr bool IsNetworkDownCode(int code)
{
    return code == ConnNetworkDown || code == ConnNetworkAbsent;
}
// A server check, and what isn't known here, leaves them as they were.
constexpr bool AreQuotesLiveAfter(int code, bool wereLive)
{
    bool isCut = IsLostCode(code) || IsNetworkDownCode(code) || code == ConnNetworkBroken;
    return IsConnectedCode(code) || (wereLive && !isCut);
}
constexpr int ToLostCode(int code)
{
    return IsConnectedCode(code) ? code + 1 : ConnNetworkDown;
}
