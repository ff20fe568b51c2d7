/*
 * Draws each wished battle ground into its own tile of a single canvas and labels it with its
 * cost. A wish is taken apart into tier, zone, tactics and look; these choose the theme, the
 * dressing and the camera. The renderer is shared, so viewport and scissor are set for each tile
 * before its render, and the counts are read right after it.
 */
import { PCFShadowMap, PerspectiveCamera, WebGLRenderer } from 'three';
import { lairDistance } from '../../src/city/battles/fights';
import { FIELD_TIER, FIELD_YAW, isSiegeTier, WAR_CENTER, WAR_PITCH, WAR_YAW } from '../../src/city/battles/warground';
import { mulberry32 } from '../../src/core/rand';
import type { SiegeLook } from '../../src/modes/battles/backdrop/kit';

/** Battle grounds as their fights are seen, side by side: `0`, `7:hall`, `9+storm/oil`. */

/** Turned, nearer than 1, and looked at from a height where `@` says so: `6@2,0.5,1`. */
interface Look {
  readonly turn: number;
  readonly near: number;
  readonly pitch: number | undefined;
}

/**
 * `2,0.5,1` gives turn 2, near 0.5 and pitch 1. Without text the split yields one empty string,
 * which is the number 0, so turn is 0, near 1 and pitch stays undefined for the caller to choose.
 */
const lookOf = (text = ''): Look => {
  const [turn = 0, near = 1, pitch] = text.split(',').map(Number);
  return { turn, near, pitch };
};

export async function showGrounds(names: string): Promise<void> {
  const [{ BattleGround }, { backdropOf }, { emptyParts }] = await Promise.all([
    import('../../src/modes/battles/battleground'),
    import('../../src/modes/battles/backdrop/table'),
    import('../../src/modes/battles/backdrop/kit'),
  ]);
  const wishes = names.split(';');
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  const { innerWidth: width, innerHeight: height } = window;
  renderer.setSize(width, height);
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFShadowMap;
  renderer.setScissorTest(true);
  document.body.style.margin = '0';
  document.body.append(renderer.domElement);
  // Five wishes give 3 columns, the root 2.24 rounded up, and 2 rows with one tile left free.
  const columns = Math.ceil(Math.sqrt(wishes.length));
  const rows = Math.ceil(wishes.length / columns);
  const [w, h] = [width / columns, height / rows];
  for (const [i, wish] of wishes.entries()) {
    // `9+storm/oil@2` parts into view `2`, place `9`, and the tactics `storm` and `oil`; `7:hall`
    // into tier 7 and zone `hall`.
    const [ground = '', view] = wish.split('@');
    const [place = '', tactics] = ground.split('+');
    const [number, zone = ''] = place.split(':');
    const tier = Number(number);
    const theme = backdropOf(tier, zone);
    // The seed hangs on the tier alone, so a ground draws the same random numbers each time: tier
    // 7 gives 97 + 91 = 188.
    const scene = new BattleGround(theme, mulberry32(97 + 13 * tier));
    const [tac = '', dtac = ''] = tactics?.split('/') ?? [];
    const look: SiegeLook = { tac, dtac };
    const dress = emptyParts();
    theme.dress?.(dress, mulberry32(31 + 7 * tac.length + dtac.length), look);
    if (dress.solid.length) scene.redress(dress);
    scene.step(7.3, 0);
    const { turn, near, pitch = isSiegeTier(tier) ? 0.45 : WAR_PITCH } = lookOf(view);
    // The field tier goes before any zone, then `hall`, then other zones; `turn` is added to
    // whichever was chosen.
    const yaw = (tier === FIELD_TIER ? FIELD_YAW : zone === 'hall' ? 1.5 : zone ? 1.12 : WAR_YAW) + turn;
    const dist = lairDistance(tier, 12, tier > 5) * near;
    // A siege is looked at from 6 units off the war centre, against the direction of `WAR_YAW`, so
    // the target moves away from a camera standing at that yaw.
    const at = isSiegeTier(tier) ? [-6 * Math.sin(WAR_YAW), -6 * Math.cos(WAR_YAW)] : [1, 0];
    const [x, z] = [WAR_CENTER.x + (at[0] ?? 0), WAR_CENTER.z + (at[1] ?? 0)];
    const camera = new PerspectiveCamera(40, w / h, 0.5, 1000);
    const flat = Math.cos(pitch) * dist;
    camera.position.set(x + Math.sin(yaw) * flat, Math.sin(pitch) * dist, z + Math.cos(yaw) * flat);
    camera.lookAt(x, 0, z);
    const [left, top] = [(i % columns) * w, Math.floor(i / columns) * h];
    // WebGL counts from the bottom and the page from the top: in a window 800 high with two rows,
    // the upper row has `top` 0 and starts at 400.
    renderer.setViewport(left, height - top - h, w, h);
    renderer.setScissor(left, height - top - h, w, h);
    renderer.render(scene.scene, camera);
    const label = document.createElement('b');
    const { calls, triangles } = renderer.info.render;
    label.textContent = `${wish} · ${calls} calls, ${triangles} △`;
    label.style.cssText = `position:fixed;left:${left + 8}px;top:${top + 6}px;color:#fff;font:12px sans-serif`;
    document.body.append(label);
  }
}
