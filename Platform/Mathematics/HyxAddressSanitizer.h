#pragma once

// Defines HYX_ADDRESS_SANITIZER in a build with the address sanitizer. g++ tells it by a macro, Clang by a feature.
#ifdef __SANITIZE_ADDRESS__
#define HYX_ADDRESS_SANITIZER
#elif defined(__has_feature)
#if __has_feature(address_sanitizer)
#define HYX_ADDRESS_SANITIZER
#endif
#endif
