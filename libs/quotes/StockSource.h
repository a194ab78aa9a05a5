#pragma once

#include "libs/market/Feed.h"

#include <memory>

// Where the symbol objects get their data, and the moment that they show. UI thread.
namespace stock_source {

// `queue` takes the notices of everything that symbol objects subscribe.
void Open(std::shared_ptr<market::Feed> feed, market::NoticeQueue& queue);
void Close();
market::Feed* GetFeed(); // null before Open

// The quote service took this notice and is about to tell the windows: from now on the symbol shows its moment.
void Apply(const market::Notice& notice);
// After a time without notices: all that is subscribed is told anew.
void Renew();

const market::SymbolTable* GetSymbols();
std::shared_ptr<const market::SymbolTable> ShareSymbols(); // the same on any thread: they may be replaced meanwhile
market::SymbolNo Find(std::string_view id);
bool HasMoved(market::SymbolNo symbol); // to another board, where its stock has another number

}
