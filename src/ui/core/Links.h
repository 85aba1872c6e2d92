#pragma once

#include <type_traits>

// For `Describe`, where links and handlers are named like their members:
//
//     VELMOR_LINKS(d, textName, textLevel);
//     VELMOR_HANDLERS(d, OnBuyClick, OnCloseClick);
//
// Up to 80 names at once.
#define VELMOR_LINKS(d, ...) VELMOR_EACH(VELMOR_LINK_, d, __VA_ARGS__)
#define VELMOR_HANDLERS(d, ...) VELMOR_EACH(VELMOR_HANDLER_, d, __VA_ARGS__)

#define VELMOR_LINK_(d, name) d.Link(#name, name);
#define VELMOR_HANDLER_(d, name) d.Handler(#name, &std::remove_pointer_t<decltype(this)>::name);

// Each name calls for the next one, as often as EXPAND reads the line again.
#define VELMOR_EACH(does, d, ...) __VA_OPT__(VELMOR_EXPAND(VELMOR_EACH_(does, d, __VA_ARGS__)))
#define VELMOR_EACH_(does, d, name, ...) \
    does(d, name) __VA_OPT__(VELMOR_EACH_AGAIN VELMOR_PARENS(does, d, __VA_ARGS__))
#define VELMOR_EACH_AGAIN() VELMOR_EACH_
#define VELMOR_PARENS ()
#define VELMOR_EXPAND(...) VELMOR_EXPAND4(VELMOR_EXPAND4(VELMOR_EXPAND4(VELMOR_EXPAND4(__VA_ARGS__))))
#define VELMOR_EXPAND4(...) VELMOR_EXPAND3(VELMOR_EXPAND3(VELMOR_EXPAND3(VELMOR_EXPAND3(__VA_ARGS__))))
#define VELMOR_EXPAND3(...) VELMOR_EXPAND2(VELMOR_EXPAND2(VELMOR_EXPAND2(VELMOR_EXPAND2(__VA_ARGS__))))
#define VELMOR_EXPAND2(...) __VA_ARGS__
