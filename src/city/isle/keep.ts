/*
 * Hangs one rock castle far out in the direction the map gives, lets it bob slowly, and makes its
 * lights pulse and grow brighter at night.
 */
import { Group, Mesh, MeshBasicMaterial, MeshLambertMaterial } from 'three';
import { withFarFog } from '../../art/drawing/paint';
import { floatingRockBase } from '../../art/models/bosses/floatingkeep';
import type { SkySite } from '../../core/map/skysites';
import type { IslePiece, IsleStage } from './stage';

const HEIGHT = 62;

/** The nearest Sky Keep hangs in the distance, where the map has it. */
export function buildCastle(stage: IsleStage, { k, a, d }: SkySite['keep']): IslePiece {
  const { solid, glow } = floatingRockBase(k);
  const light = new MeshBasicMaterial({ vertexColors: true, transparent: true, opacity: 0.95, fog: false });
  const castle = stage.add(new Group());
  castle.add(
    new Mesh(solid, withFarFog(new MeshLambertMaterial({ vertexColors: true }), 320, 950)),
    new Mesh(glow, light),
  );
  // Distance on the map counts only a little: 500 gives 660 m, and from 1250 on it stays at 750.
  const away = 600 + Math.min(150, 0.12 * d);
  castle.position.set(Math.cos(a) * away, HEIGHT, Math.sin(a) * away);
  // Turns the model's +z axis straight away from the city, whatever the angle.
  castle.rotation.y = -a + Math.PI / 2;
  castle.scale.setScalar(k === 0 ? 1.9 : 1.6);
  return {
    update({ t, night }) {
      castle.position.y = HEIGHT + 3 * Math.sin(0.18 * t);
      light.opacity = 0.6 + 0.3 * night + 0.1 * Math.sin(1.6 * t);
    },
  };
}
