#pragma once

#if __has_feature(address_sanitizer)
#define LUMIVEX_ADDRESS_SANITIZER
#endif
