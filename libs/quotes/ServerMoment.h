#pragma once

// The service's clock as of one reading. Asked for one after the other, date and time may lie on two sides of midnight.
struct ServerMoment {
    int date = 0; // yyyymmdd; 0 without a connection
    int time = -1; // hhmmss; -1 then

    bool operator==(const ServerMoment&) const = default;
};

ServerMoment GetServerMoment();
