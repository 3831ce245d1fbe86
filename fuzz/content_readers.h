#pragma once

/// The first byte of an input of `content_fuzz` chooses the reader.
enum class ContentReader { Mesh, Dds, Tga, MapScript, MapVisuals, Skeleton, Clip, Bundle, Json, Count };
