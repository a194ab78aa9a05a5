#pragma once

#include "platform/afx.h"

#include <typeinfo>
#include <unordered_map>

// Something that a main frame or the frame manager has without knowing it: see FrameFeature.h and FrameMgrFeature.h.
//
// Its message map stands beside that of its owner's window. A command, its update and a notification go to the first
// feature that has a handler, before the owner's own map. A window message goes to the owner and then to every feature
// that lists it; the sender gets the first answer that isn't 0. Those below WM_USER are only overheard.
class CFeature : public CCmdTarget {
public:
    static UINT_PTR MakeTimerId(); // for a timer on the owner's window; ON_WM_TIMER hears all of them
};

// The features of one owner.
class CFeatureList {
public:
    // By its class, or by an interface that it has; null: the program has none.
    template <class T> T* Find() const
    {
        for (auto& feature : m_features) {
            if (auto* found = dynamic_cast<T*>(feature.get()))
                return found;
        }
        return nullptr;
    }
    std::vector<CObject*> List() const;

    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* handlerInfo) const;
    bool RouteMessage(const MessageCall& call, LRESULT& result) const; // true: it needs no default handling

private:
    // Of one message. Both only grow, also while handlers run.
    struct Listeners {
        std::size_t askedFeatures = 0;
        std::vector<std::pair<CFeature*, const MessageEntry*>> entries;
    };
    Listeners& FindListeners(UINT message) const;

    mutable std::unordered_map<UINT, Listeners> m_listeners;

protected:
    std::vector<std::unique_ptr<CFeature>> m_features; // its end may still bring messages
};

// Makes one of each class that was registered for this kind of feature, and calls their hooks.
template <class Feature> class CFeatures : public CFeatureList {
public:
    using Owner = typename Feature::Owner;

    template <class Class> static bool Register(int order = 0)
    {
        Maker maker { order, typeid(Class).name(),
            [](Owner& owner) -> std::unique_ptr<CFeature> { return std::make_unique<Class>(owner); } };
        auto rank = [](const Maker& one) { return std::pair(one.order, one.name); };
        GetMakers().insert(std::ranges::upper_bound(GetMakers(), rank(maker), {}, rank), maker);
        return true;
    }

    void Create(Owner& owner)
    {
        for (auto& maker : GetMakers())
            m_features.push_back(maker.make(owner));
    }

    template <class Hook, class... Arguments> void Tell(Hook hook, Arguments&&... arguments) const
    {
        for (std::size_t i = 0; i < m_features.size(); ++i)
            (At(i).*hook)(arguments...);
    }
    template <class Hook> void TellInReverse(Hook hook) const
    {
        for (auto i = m_features.size(); i-- > 0;)
            (At(i).*hook)();
    }
    // The first that answers true; those behind it aren't asked.
    template <class Hook, class... Arguments> Feature* Ask(Hook hook, Arguments&&... arguments) const
    {
        for (std::size_t i = 0; i < m_features.size(); ++i) {
            if ((At(i).*hook)(arguments...))
                return &At(i);
        }
        return nullptr;
    }
    // False at the first that fails.
    template <class Hook> bool RunStep(Hook hook) const
    {
        for (std::size_t i = 0; i < m_features.size(); ++i) {
            if (!(At(i).*hook)())
                return false;
        }
        return true;
    }

private:
    struct Maker {
        int order;
        std::string_view name; // so that the order doesn't depend on the linker
        std::unique_ptr<CFeature> (*make)(Owner&);
    };

    static std::vector<Maker>& GetMakers()
    {
        static std::vector<Maker> makers;
        return makers;
    }
    Feature& At(std::size_t index) const { return static_cast<Feature&>(*m_features[index]); }
};

// Once, in the source file of the class. A second argument orders it among the others: lower is earlier, 0 without.
#define REGISTER_FEATURE(Class, ...)                                                                                   \
    [[maybe_unused]] static const bool isRegistered##Class = Class::Features::Register<Class>(__VA_ARGS__);
