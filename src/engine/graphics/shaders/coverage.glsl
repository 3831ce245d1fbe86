R"glsl(
/// The coverage of a fragment with that alpha. Opaque surfaces ignore their texture's alpha; cutouts discard
/// fragments below the cutoff. With alpha-to-coverage, an edge gets as many MSAA samples as it covers, which
/// keeps leaves and fences from shimmering.
float coverage(float alpha) {
#if defined(COVERAGE)
    float sharp = (alpha - _Cutoff) / max(fwidth(alpha), 1e-4) + 0.5;
    if (sharp <= 0.0) discard;
    return min(sharp, 1.0);
#elif defined(CUTOUT)
    if (alpha < _Cutoff) discard;
    return 1.0;
#else
    return _DstBlend > 0.5 ? alpha : 1.0;
#endif
}
)glsl"
