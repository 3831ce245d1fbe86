R"glsl(
/// What of a surface with that alpha is there. Opaque surfaces cover everything whatever their texture holds;
/// cut-out ones end the pixel below the cut-off. Where samples can be switched off one by one, the edge gets as
/// many as it covers, which keeps leaves and fences from shimmering.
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
