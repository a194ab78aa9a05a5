/*
 * Tries the containers at their edges: padding and refused positions in the array, positions that
 * outlive other nodes in the list, and removal during a walk over the map.
 */
#include "platform/coll/arrays.h"
#include "platform/coll/maps.h"

#include <gtest/gtest.h>

TEST(Array, GrowsInsertsAndRefusesWrongPlaces)
{
    CStringArray names;
    // Makes three items: two empty ones and "c" at 2.
    names.SetAtGrow(2, "c");
    // Moves "c" to 3, giving four items.
    names.InsertAt(1, "b");
    // Position 6 lies past the four items, so 4 and 5 are padded before "g" is added, seven in
    // all.
    names.InsertAt(6, "g");
    EXPECT_EQ(names.GetSize(), 7);
    EXPECT_EQ(names[3], "c");
    // Takes out the two padded items, which brings "g" from 6 to 4.
    names.RemoveAt(4, 2);
    EXPECT_EQ(names[4], "g");
    // Returns the old size, 5, where the copies begin.
    EXPECT_EQ(names.Append(names), 5);
    EXPECT_EQ(names.GetUpperBound(), 9);
    EXPECT_EQ(names.Add(names[0]), 10); // an item of its own

    EXPECT_THROW(names.GetAt(11), CInvalidArgException);
    EXPECT_THROW(names[-1], CInvalidArgException);
    EXPECT_THROW(names.SetAt(11, ""), CInvalidArgException);
    // Position 10 is the last of 11 items, so a count of 2 reaches too far.
    EXPECT_THROW(names.RemoveAt(10, 2), CInvalidArgException);
    EXPECT_THROW(names.SetAtGrow(-1, ""), CInvalidArgException);
}

TEST(List, KeepsPositionsWhileOthersGo)
{
    CList<int> numbers;
    auto two = numbers.AddTail(2);
    numbers.AddHead(1);
    auto four = numbers.AddTail(4);
    numbers.InsertBefore(four, 3);
    numbers.RemoveHead();
    numbers.RemoveAt(four);
    // Only 2 and 3 are left by now, so the second step makes the position null.
    EXPECT_EQ(numbers.GetNext(two), 2);
    EXPECT_EQ(numbers.GetNext(two), 3);
    EXPECT_EQ(two, nullptr);
    EXPECT_THROW(numbers.GetNext(two), CInvalidArgException);
    EXPECT_EQ(numbers.GetAt(numbers.FindIndex(1)), 3);
    EXPECT_EQ(numbers.Find(9), nullptr);
    numbers.RemoveAll();
    EXPECT_THROW(numbers.GetTail(), CInvalidArgException);
}

TEST(Map, KeepsTheOrderOfInsertionWhilePairsAreRemoved)
{
    CMapStringToString map;
    map["2330"] = "台甲電";
    map.SetAt("1101", "水泥");
    map.SetAt("2317", "代工");
    // Replaces the value only; the key keeps its first place.
    map.SetAt("2330", "甲電");
    CString seen, key, value;
    for (auto position = map.GetStartPosition(); position;) {
        map.GetNextAssoc(position, key, value);
        seen += key + value + " ";
        map.RemoveKey(key);
    }
    EXPECT_EQ(seen, "2330甲電 1101水泥 2317代工 ");
    EXPECT_TRUE(map.IsEmpty());
    EXPECT_FALSE(map.Lookup("2330", value));
    EXPECT_EQ(map.PLookup("2330"), nullptr);
}
