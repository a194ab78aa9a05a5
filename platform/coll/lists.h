/*
 * Stores each value in a node of its own and hands out the node's address as an opaque POSITION.
 * Insertions go through Link and removals through Unlink, which keep the chain, both ends and the
 * count in step. Nodes never move, so a position stays good until its own node is removed,
 * whatever happens to the others.
 */
#pragma once

#include "platform/base/exception.h"
#include "platform/text/string.h"

// A place in a list or map; null is none.
using POSITION = struct PositionData*;

// A doubly linked list with the names that our callers use.
template <class Type, class Argument = const Type&> class CList {
    struct Node {
        Type value;
        Node* previous = nullptr;
        Node* next = nullptr;
    };

public:
    CList() = default;
    // Begins as an empty list through the member defaults, then lets the assignment append the
    // values.
    CList(const CList& other) { *this = other; }
    CList& operator=(const CList& other)
    {
        // Without this test a list assigned to itself would delete its nodes before copying them.
        if (this != &other) {
            RemoveAll();
            for (auto* node = other.m_head; node; node = node->next)
                AddTail(node->value);
        }
        return *this;
    }
    ~CList() { RemoveAll(); }

    int GetCount() const { return m_count; }
    int GetSize() const { return m_count; }
    bool IsEmpty() const { return m_count == 0; }
    // On an empty list m_head is null and At throws.
    Type& GetHead() { return At(m_head)->value; }
    const Type& GetHead() const { return At(m_head)->value; }
    Type& GetTail() { return At(m_tail)->value; }
    const Type& GetTail() const { return At(m_tail)->value; }
    POSITION GetHeadPosition() const { return ToPosition(m_head); }

    // Both return the value at the position and move it on; null behind the last.
    Type& GetNext(POSITION& position) const
    {
        // The position has moved on before the caller gets the value, so the node just visited may
        // be removed without disturbing the walk.
        auto* node = At(position);
        position = ToPosition(node->next);
        return node->value;
    }
    Type& GetAt(POSITION position) const { return At(position)->value; }
    void SetAt(POSITION position, Argument value) { At(position)->value = value; }

    POSITION AddHead(Argument value) { return Link(value, nullptr, m_head); }
    POSITION AddTail(Argument value) { return Link(value, m_tail, nullptr); }
    POSITION InsertBefore(POSITION position, Argument value)
    {
        auto* node = At(position);
        return Link(value, node->previous, node);
    }
    POSITION InsertAfter(POSITION position, Argument value)
    {
        auto* node = At(position);
        return Link(value, node, node->next);
    }
    // At refuses an empty list here, since Unlink itself needs a real node.
    Type RemoveHead() { return Unlink(At(m_head)); }
    void RemoveAt(POSITION position) { Unlink(At(position)); }
    void RemoveAll()
    {
        while (m_head)
            Unlink(m_head);
    }
    POSITION Find(Argument value, POSITION after = nullptr) const
    {
        // The search starts behind `after`, so passing the last hit finds the next equal value;
        // null starts at the head.
        for (auto* node = after ? At(after)->next : m_head; node; node = node->next) {
            if (node->value == value)
                return ToPosition(node);
        }
        return nullptr;
    }
    POSITION FindIndex(int index) const
    {
        // A negative index or one past the end gives null, not an exception. The walk starts at
        // the head, so its cost grows with the index.
        auto* node = index < 0 ? nullptr : m_head;
        while (node && index-- > 0)
            node = node->next;
        return ToPosition(node);
    }

private:
    static POSITION ToPosition(Node* node) { return reinterpret_cast<POSITION>(node); }
    static Node* At(POSITION position) { return At(reinterpret_cast<Node*>(position)); }
    // Only null is detected. The node must still belong to this list.
    static Node* At(Node* node)
    {
        if (!node)
            throw CInvalidArgException();
        return node;
    }
    POSITION Link(Argument value, Node* previous, Node* next)
    {
        // previous and next must be neighbours, or null at an end, where m_head or m_tail is set
        // instead. In an empty list both are null, and the new node becomes head and tail.
        auto* node = new Node { value, previous, next };
        (previous ? previous->next : m_head) = node;
        (next ? next->previous : m_tail) = node;
        ++m_count;
        return ToPosition(node);
    }
    // Joins the neighbours first, then moves the value out before the node is deleted, so that
    // RemoveHead can still return it.
    Type Unlink(Node* node)
    {
        (node->previous ? node->previous->next : m_head) = node->next;
        (node->next ? node->next->previous : m_tail) = node->previous;
        --m_count;
        Type value = std::move(node->value);
        delete node;
        return value;
    }

    Node* m_head = nullptr;
    Node* m_tail = nullptr;
    int m_count = 0;
};

using CStringList = CList<CString>;
using CPtrList = CList<void*, void*>;
template <class Base, class Type> using CTypedPtrList = CList<Type, Type>;
