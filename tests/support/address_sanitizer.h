#pragma once

// GCC has a macro for the address sanitizer, older versions of Clang only the feature test.
#ifdef __SANITIZE_ADDRESS__
#define LUMIVEX_ADDRESS_SANITIZER
#elif defined(__has_feature)
#if __has_feature(address_sanitizer)
#define LUMIVEX_ADDRESS_SANITIZER
#endif
#endif
