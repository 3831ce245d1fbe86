R"glsl(
/// Ends the pixel below the cut-off. Where samples can be switched off one by one, the edge gets as many as it
/// covers, which keeps leaves and fences from shimmering.
float cutAway(float alpha) {
#ifdef COVERAGE
    float sharp = (alpha - _Cutoff) / max(fwidth(alpha), 1e-4) + 0.5;
    if (sharp <= 0.0) discard;
    return min(sharp, 1.0);
#else
    if (alpha < _Cutoff) discard;
    return 1.0;
#endif
}
)glsl"
