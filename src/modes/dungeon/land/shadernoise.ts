/** Noise that ground, water and cascades paint with; all of it on points in the plane. */
export const SHADER_NOISE = `
float gHash(vec2 p) {
  vec3 q = fract(p.xyx * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
vec2 gHash2(vec2 p) {
  vec3 q = fract(p.xyx * vec3(0.1031, 0.1030, 0.0973));
  q += dot(q, q.yzx + 33.33);
  return fract((q.xx + q.yz) * q.zy);
}
float gNoise(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  vec2 u = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(gHash(i), gHash(i + vec2(1.0, 0.0)), u.x),
    mix(gHash(i + vec2(0.0, 1.0)), gHash(i + vec2(1.0, 1.0)), u.x),
    u.y);
}
float gFbm(vec2 p) {
  float sum = 0.0;
  float amplitude = 0.5;
  for (int i = 0; i < 3; i++) {
    sum += amplitude * gNoise(p);
    p = p * 2.03 + vec2(11.7, -5.3);
    amplitude *= 0.5;
  }
  return sum / 0.875;
}

// Cells around scattered points: how far the nearest one is, how far the border to the next cell,
// a random number of the cell, and where its point lies.
struct Cell {
  float near;
  float edge;
  float rnd;
  vec2 at;
};
Cell gVoro(vec2 p) {
  vec2 home = floor(p);
  float first = 9.0;
  float second = 9.0;
  vec2 owner = home;
  vec2 at = p;
  for (int j = -1; j <= 1; j++) {
    for (int i = -1; i <= 1; i++) {
      vec2 cell = home + vec2(float(i), float(j));
      vec2 point = cell + 0.15 + 0.7 * gHash2(cell);
      float d = distance(point, p);
      if (d < first) {
        second = first;
        first = d;
        owner = cell;
        at = point;
      } else if (d < second) second = d;
    }
  }
  return Cell(first, second - first, gHash(owner + 7.7), at);
}

// Short brush strokes, one in each cell that has one.
float gDash(vec2 p, vec2 cells, vec2 size, float amount) {
  vec2 q = p * cells;
  vec2 cell = floor(q);
  if (gHash(cell + 3.1) < 1.0 - amount) return 0.0;
  vec2 r = gHash2(cell);
  vec2 o = (q - cell - 0.5 - (r - 0.5) * 0.6) / size;
  o.x += o.y * (r.x - 0.5) * 0.8;
  return 1.0 - smoothstep(0.55, 1.0, length(o));
}
`;
