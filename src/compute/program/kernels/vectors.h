#pragma once

#include <cstdint>
#include <cstring>
#ifdef __AVX512F__
#include <immintrin.h>
#endif

// As many floats as the processor computes at once. Everything here is compiled anew for each kind of
// processor, so it must not be shared between files: that is what the unnamed namespace is for.

namespace
{

#if defined(__AVX512F__)
constexpr int lanes = 16;
#elif defined(__AVX2__)
constexpr int lanes = 8;
#else
constexpr int lanes = 4;
#endif

using Vector = float __attribute__((ext_vector_type(lanes)));
using IntegerVector = int32_t __attribute__((ext_vector_type(lanes)));
using Short = uint16_t; // the upper half of a float

inline Vector all(float x)
{
    return Vector(x);
}

inline Vector load(const float *from)
{
    Vector result;
    std::memcpy(&result, from, sizeof(result));
    return result;
}

inline void store(float *to, Vector x)
{
    std::memcpy(to, &x, sizeof(x));
}

inline void store(Short *to, Vector x)
{
#ifdef __AVX512BF16__
    _mm256_storeu_si256(reinterpret_cast<__m256i *>(to), (__m256i)_mm512_cvtneps_pbh(x));
#else
    for (int i = 0; i < lanes; i++) {
        uint32_t bits;
        const float value = x[i];
        std::memcpy(&bits, &value, sizeof(bits));
        to[i] = Short((bits + 0x7fff + ((bits >> 16) & 1)) >> 16); // to the nearest, ties to even
    }
#endif
}

template <class T>
inline void storePair(T *to, Vector a, Vector b)
{
#ifdef __AVX512BF16__
    if constexpr (sizeof(T) == sizeof(Short)) {
        _mm512_storeu_si512(to, (__m512i)_mm512_cvtne2ps_pbh(b, a));
        return;
    }
#endif
    store(to, a);
    store(to + lanes, b);
}

template <class T>
inline void storePart(T *to, Vector x, int64_t count)
{
    T values[lanes];
    store(values, x);
    std::memcpy(to, values, size_t(count) * sizeof(T));
}

inline Vector loadPart(const float *from, int64_t count)
{
    float values[lanes] = {};
    std::memcpy(values, from, size_t(count) * sizeof(float));
    return load(values);
}

inline Vector larger(Vector a, Vector b)
{
    return a > b ? a : b; // one instruction, unlike the built-in function, which cares for what is no number
}

inline float sum(Vector x)
{
#ifdef __AVX512F__
    return _mm512_reduce_add_ps(x);
#else
    float result = 0;
    for (int i = 0; i < lanes; i++)
        result += x[i];
    return result;
#endif
}

inline float largest(Vector x)
{
#ifdef __AVX512F__
    return _mm512_reduce_max_ps(x);
#else
    float result = x[0];
    for (int i = 1; i < lanes; i++)
        result = x[i] > result ? x[i] : result;
    return result;
#endif
}

// 2^x for x up to 127, with a relative error of 3e-7; `isRough` 1e-4, enough for a result that is made short.
template <bool isRough = false>
inline Vector exp2(Vector x)
{
#ifdef __AVX512F__
    const Vector whole = _mm512_roundscale_ps(x, _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC);
#else
    x = larger(x, all(-126));
    const Vector shift = all(12582912); // adding 1.5 × 2^23 leaves no room for a fraction
    const Vector whole = (x + shift) - shift;
#endif
    const Vector part = x - whole;
    Vector result;
    if constexpr (isRough) {
        result = part * 5.5504109e-2F + 2.4022651e-1F;
    } else {
        result = part * 1.5403530e-4F + 1.3333558e-3F;
        result = result * part + 9.6181291e-3F;
        result = result * part + 5.5504109e-2F;
        result = result * part + 2.4022651e-1F;
    }
    result = result * part + 6.9314718e-1F;
    result = result * part + 1.0F;
#ifdef __AVX512F__
    return _mm512_scalef_ps(result, whole);
#else
    const IntegerVector exponent = (__builtin_convertvector(whole, IntegerVector) + 127) << 23;
    Vector power;
    std::memcpy(&power, &exponent, sizeof(power));
    return result * power;
#endif
}

constexpr float log2e = 1.44269504F;

inline Vector silu(Vector x)
{
    return x / (1.0F + exp2(larger(x, all(-87)) * -log2e));
}

} // namespace
