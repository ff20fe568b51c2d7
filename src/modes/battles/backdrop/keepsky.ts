import { type KeepBuild, skyThings } from './keepkit';
import { between } from './kit';

/** Isles and clouds on the side of a keep that the camera looks toward. */
export function skyDressing(keep: KeepBuild, isles = 9): void {
  const { random } = keep;
  const spot = (near: number, far: number) => (): [number, number] => {
    const angle = between(random, 0.35, 1.65) * Math.PI;
    const out = between(random, near, far);
    return [out * Math.cos(angle), out * Math.sin(angle)];
  };
  skyThings(keep, [isles, spot(56, 76), [8, 24]], [isles + 3, spot(48, 78)]);
}
