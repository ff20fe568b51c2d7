/*
 * Sets up the ice fox's rig, stats and movement and passes them to defineCreature, with the mesh
 * supplied by foxParts. The pose first writes idle motion for body, head, ears and tail, then the
 * trot for the legs. The spin mostly replaces those angles while the pounce mostly adds to them; a
 * flinch is added after either, and death comes last and overrides. The frost arc is a bone of its
 * own that is shrunk out of sight at the start and grows during the spin alone.
 */
import { type BoneMap, defineCreature } from '../def';
import { curve, type FourLegBone, SIDES } from '../motion';
import { hitShake, rampBetween } from '../track';
import { ear, elbow, FUR, foxParts, hock, JAW, NECK_BASE, NECK_TOP, TAIL, WAIST } from './tilkibody';

/** The ice fox pounces and shakes its prey, or spins and draws an arc of frost with its tail. */

const SPIN = {
  turn: curve([0, 0], [0.28, -0.55], [0.5, Math.PI, 'hizli'], [0.74, Math.PI * 2 + 0.25, 'yavas'], [1, Math.PI * 2]),
  duck: curve([0, 0], [0.28, 0.1], [0.5, 0.06], [0.8, 0.02], [1, 0]),
  reach: curve([0, 0], [0.26, 0.4], [0.42, 1], [0.6, 1], [0.82, 0.2], [1, 0]),
  tail: curve([0, 0], [0.28, 0.5], [0.5, -0.1], [1, 0]),
};

/**
 * Built round the hit at 0.45 / 0.9 = 0.5: there the leap is furthest ahead at 0.78 with the legs
 * stretched out, and the jaw goes from 0.8 at 0.46 to shut at 0.52.
 */
const POUNCE = {
  ahead: curve([0, 0], [0.28, -0.24], [0.5, 0.78, 'hizli'], [0.68, 0.6], [1, 0]),
  height: curve([0, 0], [0.28, -0.1], [0.44, 0.14], [0.56, 0], [1, 0]),
  pitch: curve([0, 0], [0.28, 0.16], [0.46, -0.16], [0.62, 0.05], [1, 0]),
  neck: curve([0, 0], [0.28, -0.3], [0.5, 0.34], [0.72, 0.1], [1, 0]),
  jaw: curve([0, 0.05], [0.26, 0.75], [0.46, 0.8], [0.52, 0, 'hizli'], [0.76, 0.03], [1, 0.05]),
  fore: curve([0, 0], [0.28, 0.25], [0.5, -0.8], [0.72, -0.25], [1, 0]),
  hind: curve([0, 0], [0.28, -0.3], [0.5, 0.75], [0.72, 0.2], [1, 0]),
  tail: curve([0, 0], [0.28, 0.5], [0.6, 0.15], [1, 0]),
};

/**
 * Down at half time, then a small rebound: at 0.66 the roll eases back from 1.47 to about 1.37 rad
 * before settling.
 */
const fall = curve([0, 0], [0.5, 1, 'hizli'], [0.66, 0.93], [0.82, 1], [1, 1]);

/** The frost arc can't be scaled to nothing: its normals would go with it. */
const HIDDEN = 1e-4;

type LegBones = BoneMap<FourLegBone>;

/** A trot: legs across from each other go together. */
function trot(bones: LegBones, walk: number, phase: number): void {
  for (const [side, s] of SIDES) {
    // The hind leg across from each foreleg runs 0.25 rad ahead of it, so the pair doesn't move in
    // perfect lockstep.
    const fore = s === 1 ? phase : phase + Math.PI;
    const hind = s === 1 ? phase + Math.PI + 0.25 : phase + 0.25;
    bones[`on${side}Ust`].rotation.x = 0.68 * walk * Math.sin(fore);
    // The upper leg swings forward while the cosine is negative, and the lower leg folds just then
    // to lift the paw; during the backward push it stays straight.
    bones[`on${side}Alt`].rotation.x = 1.05 * walk * Math.max(0, -Math.cos(fore));
    bones[`arka${side}Ust`].rotation.x = 0.6 * walk * Math.sin(hind);
    bones[`arka${side}Alt`].rotation.x = 0.85 * walk * Math.max(0, -Math.cos(hind));
  }
}

/**
 * The position in attacks is the atkKind the pose tests, so swapping the two entries would swap
 * their animations. Both hits fall at half of the duration, 0.45 / 0.9 and 0.6 / 1.2, which the
 * curves are keyed to.
 */
export const buzTilkisi = defineCreature({
  name: 'Buz Tilkisi',
  tier: 'normal',
  desc: 'Kürkü buz kılıçlarından örülü, sessiz bir avcı. Kuyruğunu savurduğunda havada ayazdan bir yay kalır.',
  color: FUR,
  edge: 0x9fe8ff,
  radius: 0.7,
  height: 1.5,
  hp: 240,
  speed: 4.8,
  stride: 3.6,
  dissolveScale: 3.4,
  attacks: [
    { name: 'Pusu Isırığı', duration: 0.9, hitAt: 0.45, range: 1.9, damage: 12, area: 0.7 },
    { name: 'Ayaz Yayı', duration: 1.2, hitAt: 0.6, range: 2.2, damage: 16, area: 2.2 },
  ],
  death: 1.4,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', WAIST],
    ['boyun', 'govde', NECK_BASE],
    ['kafa', 'boyun', NECK_TOP],
    ['cene', 'kafa', JAW],
    ['kulakSol', 'kafa', ear(1)],
    ['kulakSag', 'kafa', ear(-1)],
    ['onSolUst', 'govde', [0.2, 0.66, 0.32]],
    ['onSolAlt', 'onSolUst', elbow(1)],
    ['onSagUst', 'govde', [-0.2, 0.66, 0.32]],
    ['onSagAlt', 'onSagUst', elbow(-1)],
    ['arkaSolUst', 'govde', [0.185, 0.63, -0.38]],
    ['arkaSolAlt', 'arkaSolUst', hock(1)],
    ['arkaSagUst', 'govde', [-0.185, 0.63, -0.38]],
    ['arkaSagAlt', 'arkaSagUst', hock(-1)],
    ['kuyruk1', 'govde', TAIL[0]],
    ['kuyruk2', 'kuyruk1', TAIL[1]],
    ['kuyruk3', 'kuyruk2', TAIL[2]],
    ['ayaz', 'kok', [0, 0.84, 0]],
  ],
  build: foxParts,
  // Expects the bones at rest on entry. Root and body offsets are added, and the root's turn is
  // written in the spin alone, so neither is cleared here.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, boyun, kafa, cene, kulakSol, kulakSag, kuyruk1, kuyruk2, kuyruk3, ayaz } = bones;
    const { onSolUst, onSagUst, arkaSolUst, arkaSagUst } = bones;
    const idle = (1 - walk) * (1 - alert);
    // Hidden first on each call, so a spin that is cut short leaves no frost behind.
    ayaz.scale.setScalar(HIDDEN);
    // Twice the phase gives two bobs per cycle, one for each diagonal pair of legs.
    govde.position.y += 0.01 * Math.sin(2.5 * t) + 0.028 * walk * Math.cos(2 * phase) - 0.05 * alert;
    govde.rotation.x = 0.035 * walk * Math.sin(2 * phase + 0.6) + 0.07 * alert;
    boyun.rotation.set(
      0.04 * Math.sin(1.2 * t) + 0.2 * alert - 0.05 * walk * Math.cos(2 * phase),
      0.3 * Math.sin(0.55 * t) * idle,
      0,
    );
    kafa.rotation.set(
      0.04 * Math.sin(1.9 * t + 1) - 0.14 * alert,
      0.2 * Math.sin(0.55 * t + 0.7) * idle,
      0.06 * Math.sin(0.8 * t) * (1 - walk),
    );
    cene.rotation.x = 0.03 + 0.05 * Math.max(0, Math.sin(4.6 * t)) * (1 - alert) + 0.2 * alert;
    // Zero until the sine passes 0.9, with a peak of 8 * 0.1 = 0.8. The two ears use different
    // offsets and so don't twitch together.
    const twitch = (k: number): number => 8 * Math.max(0, Math.sin(1.9 * t + k) - 0.9);
    kulakSol.rotation.set(-0.15 * alert, -0.5 * twitch(0), 0.04 + 0.12 * alert);
    kulakSag.rotation.set(-0.15 * alert, 0.5 * twitch(2.6), -0.04 - 0.12 * alert);
    // The three tail bones share one sway, each 0.8 rad later and a bit wider than the one before,
    // so a wave travels to the tip. The walking sway does the same in steps of 0.7.
    kuyruk1.rotation.set(
      -0.1 + 0.06 * Math.sin(1.4 * t) + 0.4 * alert + 0.1 * walk,
      0.22 * Math.sin(1.8 * t) + 0.2 * walk * Math.sin(phase),
      0,
    );
    kuyruk2.rotation.set(
      -0.05 + 0.2 * alert + 0.06 * Math.sin(1.4 * t - 0.8),
      0.3 * Math.sin(1.8 * t - 0.8) + 0.2 * walk * Math.sin(phase - 0.7),
      0,
    );
    kuyruk3.rotation.set(
      0.1 + 0.08 * Math.sin(1.4 * t - 1.6),
      0.34 * Math.sin(1.8 * t - 1.6) + 0.2 * walk * Math.sin(phase - 1.4),
      0,
    );
    // Assigns the leg angles, so it has to come before the pounce adds to them.
    trot(bones, walk, phase);
    if (atk > 0 && atkKind === 1) {
      // Winds back to -0.55, passes pi at the hit, overshoots and ends on a full turn. That is the
      // same facing as 0, so nothing jumps when the attack ends.
      kok.rotation.y = SPIN.turn(atk);
      kok.position.y -= SPIN.duck(atk);
      const reach = SPIN.reach(atk);
      kuyruk1.rotation.set(-0.22 * reach, -0.22 * reach + SPIN.tail(atk), 0);
      kuyruk2.rotation.set(0.1 * reach, -0.16 * reach, 0);
      kuyruk3.rotation.set(0.12 * reach, -0.12 * reach, 0);
      boyun.rotation.set(0.25 * reach, 0.5 * reach, 0);
      govde.rotation.z = -0.12 * reach;
      // Forelegs reach forward and hind legs back for a wide stance: at full reach -0.35 and 0.28
      // rad.
      const brace = 0.35 * reach;
      for (const [side, s] of SIDES) {
        bones[`on${side}Ust`].rotation.set(-brace, 0, 0.5 * s * brace);
        bones[`arka${side}Ust`].rotation.x = 0.8 * brace;
        bones[`arka${side}Alt`].rotation.x = 0.6 * brace;
      }
      // Grows from 0.36 to 0.48 and fades from 0.6 to 0.76, so the arc is at full size at the hit.
      // As a child of the root it also turns with the spin.
      const frost = rampBetween(atk, 0.36, 0.48) * (1 - rampBetween(atk, 0.6, 0.76));
      ayaz.scale.setScalar(Math.max(HIDDEN, frost));
      ayaz.rotation.y = -0.5 * (1 - frost);
    } else if (atk > 0) {
      kok.position.z += POUNCE.ahead(atk);
      kok.position.y += POUNCE.height(atk);
      govde.rotation.x += POUNCE.pitch(atk);
      boyun.rotation.x += POUNCE.neck(atk);
      // Assigned rather than added, so the alert gape can't hold the jaw open when the bite
      // closes.
      cene.rotation.x = POUNCE.jaw(atk);
      // It shakes its prey.
      const grip = rampBetween(atk, 0.52, 0.58) * (1 - rampBetween(atk, 0.74, 0.9));
      // The grip opens at 0.52, just as the jaw shuts, and is gone by 0.9, so the head neither
      // starts nor stops with a jerk.
      kafa.rotation.z += 0.22 * Math.sin(46 * atk) * grip;
      const fore = POUNCE.fore(atk);
      const hind = POUNCE.hind(atk);
      onSolUst.rotation.x += fore;
      onSagUst.rotation.x += 0.85 * fore;
      arkaSolUst.rotation.x += hind;
      arkaSagUst.rotation.x += hind;
      kuyruk1.rotation.x += POUNCE.tail(atk);
      // Folds the ears back during the leap, fully from 0.4 to 0.7, and lets them up again by the
      // end.
      const ears = 0.5 * rampBetween(atk, 0.1, 0.4) * (1 - rampBetween(atk, 0.7, 1));
      kulakSol.rotation.x -= ears;
      kulakSag.rotation.x -= ears;
    }
    // Added to whatever pose is there, so a hit shows during an attack too.
    if (hit > 0) {
      kok.position.z -= 0.14 * hit;
      boyun.rotation.y += 0.5 * hit;
      govde.rotation.z += 0.2 * hitShake(hit, 15);
      cene.rotation.x += 0.4 * hit;
      kulakSol.rotation.x -= 0.6 * hit;
      kulakSag.rotation.x -= 0.6 * hit;
    }
    // Comes last so that its assignments win over an attack or flinch still running. The body
    // rolls 1.47 rad, about 84 degrees, onto its negative x side, and is raised and shifted as it
    // goes.
    if (dead > 0) {
      const fallen = fall(dead);
      kok.rotation.z = 1.47 * fallen;
      kok.position.y += 0.23 * fallen;
      kok.position.x += 0.5 * fallen;
      boyun.rotation.set(0.4 * fallen, 0, -0.2 * fallen);
      kafa.rotation.set(0.2 * fallen, 0, 0);
      cene.rotation.x = 0.05 + 0.4 * fallen;
      for (const [side] of SIDES) {
        bones[`on${side}Ust`].rotation.x = -0.5 * fallen;
        bones[`on${side}Alt`].rotation.x = 0.7 * fallen;
        bones[`arka${side}Ust`].rotation.x = 0.45 * fallen;
        bones[`kulak${side}`].rotation.x = -0.5 * fallen;
      }
      kuyruk1.rotation.set(0.5 * fallen, 0, 0);
      kuyruk2.rotation.set(0.5 * fallen, 0, 0);
      kuyruk3.rotation.set(0.4 * fallen, 0, 0);
    }
  },
});
