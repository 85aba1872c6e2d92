/*
 * Makes the GLSL text that turns packed records into boxes, shadows, pictures and triangles. The
 * vertex shader unpacks a record, places its corners in pixels and hands the rest on under names
 * that the fragment shaders declare again, so a name or type must change in both. A fragment
 * shader is a shared head, which measures the distance to a rounded box, followed by the few lines
 * of its kind. Colours have their alpha multiplied in from `unpack` on, so fading a pixel means
 * multiplying all four values.
 */
#pragma once

#include <string>

#include "platform/render/UiRecord.h"

// Draws UiRecords. Every record is two triangles; the vertex shader fetches it by the vertex's number. Each
// kind has a fragment shader of its own: a processor without a graphics card works out every branch for every
// pixel.
namespace platform {

// A record is six texels, and the vertex number alone tells record and corner: vertex 13 is corner
// 1 of record 3, which begins at texel 18. A triangle's fourth corner falls on its third. When an
// upright shape shrinks to its clip area, `local` and `t` are worked out again, or its picture and
// gradient would be squeezed instead of cut. Only then is the clip area mirrored for `upwards` -1,
// its ends swapped to stay in order: 10 to 30 of 100 rows becomes 70 to 90.
inline constexpr const char* UI_VERTEX_SHADER = R"(
uniform usamplerBuffer records;
uniform vec2 screen;
uniform float upwards;  // -1 where the first row of pixels is the uppermost
noperspective out vec2 local, uv;
noperspective out vec4 colour;
noperspective out vec3 away;  // pixels from each outline of a triangle
// The same at all corners, and yet not `flat`: a processor draws upright shapes much faster without.
noperspective out vec4 border, edge, shape, measures, clip;
noperspective out vec2 fillLayer;

vec4 unpack(uint c) {
    vec4 v = vec4(c & 255u, (c >> 8) & 255u, (c >> 16) & 255u, c >> 24) / 255.0;
    return vec4(v.rgb * v.a, v.a);
}
vec2 pair(uint v) { return vec2(v & 65535u, v >> 16); }

void main() {
    int at = (gl_VertexID >> 2) * 6, corner = gl_VertexID & 3;
    vec4 a = uintBitsToFloat(texelFetch(records, at)), b = uintBitsToFloat(texelFetch(records, at + 1));
    vec4 c = uintBitsToFloat(texelFetch(records, at + 2));
    uvec4 colours = texelFetch(records, at + 3), places = texelFetch(records, at + 4);
    uvec4 last = texelFetch(records, at + 5);
    uint flags = last.z;
    uvec2 kind = uvec2(flags & 15u, (flags >> 4) & 15u);
    fillLayer = vec2(kind.y, (flags >> 8) & 255u);
    clip = vec4(pair(last.x), pair(last.y));
    measures = vec4(pair(places.w) / 16.0, uintBitsToFloat(last.w), float((flags >> 16) & 255u) / 255.0);
    border = unpack(colours.z);
    edge = unpack(colours.w);
    shape = vec4(c.zw, pair(places.z) / 16.0);
    vec2 point;
    if (kind.x == 3u || kind.x == 4u) {
        int i = min(corner, 2);
        point = i == 0 ? a.xy : i == 1 ? a.zw : b.xy;
        uv = i == 0 ? b.zw : i == 1 ? c.xy : c.zw;
        colour = unpack(i == 0 ? colours.x : i == 1 ? colours.y : colours.z);
        shape.z = 0.0;
        local = vec2(0);
        // How far the corner is from the opposite edge; edges between triangles are far from all.
        vec2 along = i == 0 ? b.xy - a.zw : i == 1 ? a.xy - b.xy : a.zw - a.xy;
        vec2 across = point - (i == 0 ? a.zw : i == 1 ? b.xy : a.xy);
        away = mix(vec3(99.0), vec3(0.0), notEqual(uvec3(kind.y) & uvec3(1u, 2u, 4u), uvec3(0u)));
        if ((kind.y >> i & 1u) != 0u)
            away[i] = abs(along.x * across.y - along.y * across.x) / max(length(along), 1e-4);
    } else {
        away = vec3(99.0);
        vec2 t = vec2(corner & 1, corner >> 1);
        local = mix(b.zw, c.xy, t);
        point = a.xy + a.zw * local.x + b.xy * local.y;
        // Upright ones are no larger than what shows of them.
        if (a.w == 0.0 && b.x == 0.0 && a.z > 0.0 && b.y > 0.0) {
            point = clamp(point, clip.xy, clip.zw);
            local = (point - a.xy) / vec2(a.z, b.y);
            t = (local - b.zw) / max(c.xy - b.zw, 1e-6);
        }
        uv = mix(pair(places.x), pair(places.y), t) / (kind.x == 1u ? 2048.0 : 65535.0);
        float along = kind.x == 1u ? t.y
                    : kind.y == 0u ? local.y / max(c.w, 1e-4) * 0.5 + 0.5 : 0.5 - local.x / max(c.z, 1e-4) * 0.5;
        colour = mix(unpack(colours.y), unpack(colours.x), along);
    }
    if (upwards < 0.0) clip.yw = screen.y - clip.wy;
    gl_Position = vec4((point / screen * 2.0 - 1.0) * vec2(1.0, upwards), 0.0, 1.0);
}
)";

// The fragment shader of each kind: what they share, and the colour of a pixel.
inline std::string UiFragmentShader(UiKind kind) {
    // These kinds skip the test against the clip area and rely on the vertex shader's clamping.
    // That works only for upright records with positive axes, so a turned shape must not get one
    // of these kinds.
    const bool isCut = kind == UiKind::Inside || kind == UiKind::Even || kind == UiKind::Plain;
    // The kind goes in as constants, so the shader's compiler can drop branches on it. The line
    // break after the last #define is the one that begins the raw string. `main` stays open for
    // the lines of the kind.
    const std::string shared =
        "#define IS_RAINBOW " + std::string(kind == UiKind::Rainbow ? "true" : "false") +
        "\n#define IS_TRIANGLE " + (kind == UiKind::PictureTriangle ? "true" : "false") +
        "\n#define IS_CUT " + (isCut ? "true" : "false") + R"(
uniform sampler2DArray covers;
uniform sampler2D picture;
noperspective in vec2 local, uv;
noperspective in vec4 colour;
noperspective in vec3 away;
noperspective in vec4 border, edge, shape, measures, clip;
noperspective in vec2 fillLayer;
out vec4 pixel;

float box(vec2 p, vec2 size, float radius) {
    vec2 q = abs(p) - size + radius;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - radius;
}
// A trace of noise, too faint for even colours, breaks up the steps of long gradients.
vec4 noise(float alpha) {
    float n = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))) - 0.5;
    return vec4(vec3(n * 0.98 / 255.0 * alpha), 0.0);
}
vec3 rainbow(float t) {
    vec3 c = mix(vec3(1.0, 0.498, 0.714), vec3(1.0, 0.765, 0.420), clamp(t * 4.0, 0.0, 1.0));
    c = mix(c, vec3(0.561, 0.878, 0.541), clamp(t * 4.0 - 1.0, 0.0, 1.0));
    c = mix(c, vec3(0.361, 0.784, 0.941), clamp(t * 4.0 - 2.0, 0.0, 1.0));
    return mix(c, vec3(0.710, 0.545, 1.0), clamp(t * 4.0 - 3.0, 0.0, 1.0));
}
void main() {
    vec2 at = gl_FragCoord.xy;
    // Upright ones were cut before.
    if (!IS_CUT) if (at.x < clip.x || at.y < clip.y || at.x >= clip.z || at.y >= clip.w) discard;
    vec4 c = colour;
    float d = box(local, shape.xy, shape.z), fine = measures.z;
)";
    const char* own = "";
    switch (kind) {
        // The noise stays within 0.49 of an 8-bit step, so a colour that sits exactly on a step
        // still rounds to itself.
        case UiKind::Inside:
            own = "pixel = c + noise(c.a);";
            break;
        case UiKind::Even:
            own = "pixel = c;";
            break;
        case UiKind::Plain:
            own = R"(
    vec4 t = textureLod(picture, uv, 0.0);
    pixel = c * (fillLayer.y > 0.5 ? t : vec4(t.rgb * t.a, t.a));
)";
            break;
        case UiKind::Rainbow:
        case UiKind::Box:
            // The border goes over fill and edge, and the outline fades the result last. With
            // `fine` 1 and a border 2 wide, a pixel 3 inside the outline keeps the fill, one 2
            // inside is half border, and one 1 inside is all border.
            own = R"(
    if (IS_RAINBOW) c = vec4(rainbow(local.x / shape.x * 0.5 + 0.5), 1.0) * c.a;
    if (measures.x > 0.0 && local.y > 0.0) {
        float lower = box(local + vec2(0.0, measures.x), shape.xy, shape.z) + shape.w;
        c = mix(c, edge, clamp(0.5 + lower / fine, 0.0, 1.0) * edge.a);
    }
    if (shape.w > 0.0) c = mix(c, border, clamp(0.5 + (d + shape.w) / fine, 0.0, 1.0));
    pixel = c * clamp(0.5 - d / fine, 0.0, 1.0) + noise(c.a);
)";
            break;
        case UiKind::Shadow:
            // Fades from full at `measures.y` inside the outline to nothing as far outside. With 8
            // there, a pixel on the outline gets 0.5 and one 4 outside about 0.16.
            own = R"(
    float t = clamp(0.5 - d / (2.0 * measures.y), 0.0, 1.0);
    pixel = c * (t * t * (3.0 - 2.0 * t));
)";
            break;
        case UiKind::Cover:
            own = "pixel = c * texture(covers, vec3(uv, fillLayer.y)).r;";
            break;
        case UiKind::Triangle:
            // A marked side's distance is 0 along it and grows evenly towards the opposite corner.
            // Unmarked sides hold 99 and never fade, which keeps seams out of adjoining triangles.
            own = "pixel = c * clamp(min(away.x, min(away.y, away.z)), 0.0, 1.0);";
            break;
        // What was drawn into a target holds its alpha in the colours already.
        case UiKind::PictureTriangle:
        case UiKind::Picture:
            // `fillLayer.x` holds the marked sides of a triangle, but makes other pictures fade
            // inside their box; hence the test for IS_TRIANGLE.
            own = R"(
    if (IS_TRIANGLE) c *= clamp(min(away.x, min(away.y, away.z)), 0.0, 1.0);
    vec4 t = texture(picture, uv);
    t.rgb = mix(t.rgb, vec3(dot(t.rgb, vec3(0.3, 0.59, 0.11)) * 0.8), measures.w);
    c *= fillLayer.y > 0.5 ? t : vec4(t.rgb * t.a, t.a);
    // Upright ones end between pixels, and may adjoin others there; turned ones fade within themselves.
    if (shape.z > 0.0) c *= clamp(0.5 - d / fine, 0.0, 1.0);
    else if (fillLayer.x > 0.5 && !IS_TRIANGLE) c *= clamp(-d / fine, 0.0, 1.0);
    pixel = c;
)";
            break;
    }
    return shared + own + "}";
}

}  // namespace platform
