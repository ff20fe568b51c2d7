import { type Camera, Vector3, type Vector4 } from 'three';

/** Things between the camera and a hero are drawn with a gap, so that he can be seen. */

/** Height above the ground of the point that stays visible. */
const CHEST = 0.8;

/**
 * For fragment shaders. `who` is where somebody stands as the camera sees him (right, up, ahead), and how far around him is
 * open. `sightAside` answers how far beside him a pixel lies, `sightOpen` how open it is there, 0 to 1; `thinOut` leaves out
 * that share of the pixels.
 */
export const SIGHT_HEAD = /* glsl */ `
vec2 sightAside( vec4 who, vec3 eyeWay ) {
  return - eyeWay.xy * ( who.z / eyeWay.z ) - who.xy;
}
float sightOpen( vec4 who, vec2 aside ) {
  return 1.0 - smoothstep( 0.8, 1.0, length( aside ) / max( who.w, 0.01 ) );
}
void thinOut( float open ) {
  float grain = fract( 52.9829189 * fract( dot( gl_FragCoord.xy, vec2( 0.06711056, 0.00583715 ) ) ) );
  if ( open > grain ) discard;
}
`;

interface Point3 {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

const spot = new Vector3();

/** `wide`: metres to each side that stay in sight. */
export function lookThrough(sight: Vector4, camera: Camera, at: Point3, wide: number): void {
  camera.updateMatrixWorld();
  spot.set(at.x, at.y + CHEST, at.z).applyMatrix4(camera.matrixWorldInverse);
  sight.set(spot.x, spot.y, -spot.z, wide);
}
