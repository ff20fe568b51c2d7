/*
 * Gives the creature its numbers, its bone tree and a pose function that sets the bones from the
 * current state. The curve tables run over a whole attack or death, from 0 to 1, and pose samples
 * them with atk or dead. Pose works in layers: breathing and walking first, then the attack, the
 * flinch and the collapse, where a later layer adds to or replaces what an earlier one set. The
 * geometry comes from golemParts, whose groups carry the same bone names.
 */
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake } from '../track';
import { CRYSTAL, golemParts, STONE } from './golembody';

/** A hulk of mossy boulders that smashes with both fists or sweeps with its log arm. */

const SMASH = {
  arms: curve([0, 0], [0.4, -2.75, 'yavas'], [0.5, -2.8], [0.6, -0.95, 'hizli'], [0.8, -0.9], [1, 0]),
  forearms: curve([0, 0], [0.4, -0.55], [0.6, -0.05], [1, 0]),
  pitch: curve([0, 0], [0.4, -0.32], [0.5, -0.34], [0.6, 0.58, 'hizli'], [0.8, 0.52], [1, 0]),
  height: curve([0, 0], [0.4, 0.06], [0.6, 0], [0.64, -0.2], [0.8, -0.14], [1, 0]),
  head: curve([0, 0], [0.4, -0.3], [0.6, 0.2], [1, 0]),
};

/**
 * The blow is timed to the second attack: hitAt 0.896 of duration 1.6 is 0.56, where turn reaches
 * 1.05. Change one and the other must follow. SMASH fits the first attack the same way, since 1.14
 * / 1.9 = 0.6.
 */
const SWEEP = {
  turn: curve([0, 0], [0.36, -0.95], [0.56, 1.05, 'hizli'], [0.76, 0.85], [1, 0]),
  lift: curve([0, 0], [0.36, 1.25], [0.76, 1.15], [1, 0]),
  reach: curve([0, 0], [0.36, 0.3], [0.56, -0.7], [0.76, -0.5], [1, 0]),
  forearm: curve([0, 0], [0.36, -0.5], [0.56, 0], [1, 0]),
  pitch: curve([0, 0], [0.36, -0.1], [0.56, 0.25], [1, 0]),
  hips: curve([0, 0], [0.36, -0.25], [0.56, 0.3], [1, 0]),
};

/**
 * Both curves end at 1, so the body stays down. Slump holds 0 until 0.2, which lets the hips drop
 * before the chest follows.
 */
const FALL = {
  sit: curve([0, 0], [0.55, 1, 'hizli'], [0.68, 0.94], [0.8, 1], [1, 1]),
  slump: curve([0, 0], [0.2, 0], [0.7, 1, 'hizli'], [0.82, 0.95], [1, 1]),
};

export const yosunGolemi = defineCreature({
  name: 'Yosun Golemi',
  tier: 'seçkin',
  desc: 'Bir omzunda huş fidanı, ötekinde kuş yuvası taşıyan yosunlu taş yığını. Yumrukları toprağı sarsar.',
  color: STONE,
  edge: CRYSTAL,
  radius: 1.35,
  height: 3.2,
  hp: 900,
  speed: 1.7,
  stride: 3.9,
  dissolveScale: 1.8,
  attacks: [
    { name: 'Çifte Yumruk', duration: 1.9, hitAt: 1.14, range: 2.9, damage: 44, area: 3.4 },
    { name: 'Kütük Savurma', duration: 1.6, hitAt: 0.896, range: 2.9, damage: 32, area: 2.2 },
  ],
  death: 2,
  // Swings between 0.80 and 1.04 at rest; full alert lifts that to 1.00 to 1.24.
  glowPulse: ({ t, alert }) => 0.92 + 0.12 * Math.sin(1.9 * t) + 0.2 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    // Legs, hips and body stand on the root: feet stay planted when the hips sink or turn.
    ['kalca', 'kok', [0, 1.08, 0]],
    ['govde', 'kok', [0, 1.44, 0.02]],
    ['kafa', 'govde', [0, 2.64, 0.36]],
    ['kolSol', 'govde', [1.16, 2.38, 0]],
    ['onKolSol', 'kolSol', [1.38, 1.5, 0.06]],
    ['kolSag', 'govde', [-1.16, 2.38, 0]],
    ['onKolSag', 'kolSag', [-1.38, 1.5, 0.06]],
    ['bacakSol', 'kok', [0.46, 0.84, 0]],
    ['bacakSolAlt', 'bacakSol', [0.48, 0.6, 0.04]],
    ['bacakSag', 'kok', [-0.46, 0.84, 0]],
    ['bacakSagAlt', 'bacakSag', [-0.48, 0.6, 0.04]],
  ],
  build: golemParts,
  // Positions change by += and -=, so the bones must be back at rest before each call, or the
  // offsets would pile up.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, kolSol, onKolSol, kolSag, onKolSag } = bones;
    const { bacakSol, bacakSolAlt, bacakSag, bacakSagAlt } = bones;
    const breath = Math.sin(0.95 * t);
    const [sin, cos] = [Math.sin(phase), Math.cos(phase)];
    govde.position.y += 0.025 * breath;
    govde.rotation.x = 0.02 * breath + 0.07 * walk;
    // The idle look from side to side fades out as either alert or walk nears 1.
    kafa.rotation.set(0.12 * alert, 0.35 * Math.sin(0.45 * t) * (1 - alert) * (1 - walk), 0);
    kolSol.rotation.set(-0.34 * sin * walk, 0, 0.03 + 0.03 * breath);
    kolSag.rotation.set(0.34 * sin * walk, 0, -0.03 - 0.03 * breath);
    // Each elbow bends only while its own arm swings forward; the sign of sin picks the side.
    onKolSol.rotation.x = -0.06 - 0.25 * Math.max(0, sin) * walk;
    onKolSag.rotation.x = -0.06 - 0.25 * Math.max(0, -sin) * walk;
    bacakSol.rotation.x = 0.5 * sin * walk;
    bacakSag.rotation.x = -0.5 * sin * walk;
    // The knee folds while -cos is positive, which is when the thigh swings forward, so the foot
    // clears the ground.
    bacakSolAlt.rotation.x = 0.6 * Math.max(0, -cos) * walk;
    bacakSagAlt.rotation.x = 0.6 * Math.max(0, cos) * walk;
    kalca.rotation.set(0, 0.1 * sin * walk, 0.05 * sin * walk);
    kok.position.y += 0.07 * Math.abs(sin) * walk;
    if (atk > 0 && atkKind === 1) {
      govde.rotation.y = SWEEP.turn(atk);
      // Adds to the breathing lean, while the smash below replaces it.
      govde.rotation.x += SWEEP.pitch(atk);
      kolSol.rotation.z = SWEEP.lift(atk);
      kolSol.rotation.x = SWEEP.reach(atk);
      onKolSol.rotation.x = SWEEP.forearm(atk);
      kalca.rotation.y = SWEEP.hips(atk);
    } else if (atk > 0) {
      kolSol.rotation.x = kolSag.rotation.x = SMASH.arms(atk);
      onKolSol.rotation.x = onKolSag.rotation.x = SMASH.forearms(atk);
      govde.rotation.x = SMASH.pitch(atk);
      kafa.rotation.x = SMASH.head(atk);
      const height = SMASH.height(atk);
      // Moves hips and chest but not the root, so the legs keep their height while the body dips
      // by up to 0.2.
      kalca.position.y += height;
      govde.position.y += height;
    }
    if (hit > 0) {
      govde.rotation.x -= 0.12 * hit;
      kafa.rotation.z += 0.25 * hitShake(hit, 14);
      kolSol.rotation.z += 0.1 * hit;
      kolSag.rotation.z -= 0.1 * hit;
    }
    // Comes last because its rotation.set calls must override the arm, leg and chest angles left
    // by the layers above.
    if (dead > 0) {
      const sit = FALL.sit(dead);
      const slump = FALL.slump(dead);
      kalca.position.y -= 0.72 * sit;
      bacakSol.rotation.set(-0.9 * sit, 0, 0.7 * sit);
      bacakSag.rotation.set(-0.7 * sit, 0, -0.8 * sit);
      // As far as the legs go down before they lie on the ground.
      bacakSol.position.y -= 0.22 * sit;
      bacakSag.position.y -= 0.22 * sit;
      // At the end the chest pivot rests at 1.44 - 0.58 = 0.86, above the hips at 1.08 - 0.72 =
      // 0.36.
      govde.position.y -= 0.58 * slump;
      govde.rotation.set(0.42 * slump, 0.15 * slump, 0.1 * slump);
      kolSol.position.x += 0.35 * slump;
      kolSol.position.y -= 0.55 * slump;
      kolSol.rotation.set(-0.4 * slump, 0, 0.9 * slump);
      kolSag.position.x -= 0.35 * slump;
      kolSag.position.y -= 0.5 * slump;
      kolSag.rotation.set(-0.3 * slump, 0, -0.95 * slump);
      onKolSol.rotation.x = -0.6 * slump;
      onKolSag.rotation.x = -0.5 * slump;
      kafa.position.y -= 0.25 * slump;
      kafa.position.z += 0.45 * slump;
      kafa.rotation.x = 1.1 * slump;
    }
  },
});
