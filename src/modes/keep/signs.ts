import { ConeGeometry, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { writeHtml } from '../../windows/kit/morph';

import { TOKEN_COLORS } from './looks';
import type { KeepScene, ShownWave } from './records';
import { ownIn } from './sides';
import { spot } from './spots';
import { type KeepLiveView, sceneOf } from './view';
import { fightSpot } from './wavespot';

/** What floats over the keep: the player's own squads by name, and how much is left of the stone that is struck. */

export const OVER_STONE = 6;
const OVER_SQUAD = 3.5;
/** From here on the stone's sign is a short one. */
const FAR = 150;
/** How far down from its middle the stone reaches. */
const UNDER_STONE = 4.5;
/** Pixels that a shout needs to both sides of where it begins, and above it while it rises. */
const WORDS = { aside: 140, above: 60 } as const;
/** Above a hero's health. */
const OVER_HERO = 0.75;

const at = new Vector3();
const one = new Vector3();

interface Sign {
  readonly el: HTMLElement;
  /** Of the squads that it names. */
  readonly id: number;
}

export interface KeepSigns {
  readonly root: HTMLElement;
  readonly stone: HTMLElement;
  readonly squads: Map<string, Sign>;
  /** The stone's sign stays below the board. */
  board: number;
  /** Points down at each of the player's heroes in the fight that is shown. */
  readonly pin: Mesh;
  pins: { readonly mesh: Mesh; readonly fighter: { readonly share: number } }[];
}

export function makeSigns(root: HTMLElement): KeepSigns {
  const stone = document.createElement('div');
  stone.className = 'klv-struck';
  stone.hidden = true;
  root.append(stone);
  const pin = new Mesh(
    new ConeGeometry(0.3, 0.55, 4).rotateX(Math.PI),
    new MeshBasicMaterial({ color: TOKEN_COLORS.mine }),
  );
  return { root, stone, squads: new Map(), board: 0, pin, pins: [] };
}

// The player's own

/** A fight has begun: his heroes are marked in it. */
export function pinOwn(view: KeepLiveView, wave: ShownWave): void {
  const { signs, show } = view;
  const { s = 0, i = [] } = ownIn(view, wave) ?? {};
  signs.pins = i.flatMap((n) => {
    const fighter = show.sides[s][n];
    if (!fighter) return [];
    const mesh = signs.pin.clone();
    mesh.position.y = fighter.barY + OVER_HERO;
    fighter.root.add(mesh);
    return [{ mesh, fighter }];
  });
}

/** Where his heroes fight in the battle that is shown. */
function amongPins({ signs: { pins } }: KeepLiveView): boolean {
  const standing = pins.filter(({ fighter }) => fighter.share > 0);
  if (!standing.length) return false;
  at.setScalar(0);
  for (const { mesh } of standing) at.add(mesh.getWorldPosition(one));
  at.divideScalar(standing.length);
  return true;
}

/** Puts the place above a squad of his into `at`. */
function findSquad(view: KeepLiveView, { id: squad, zone, st }: KeepScene['mine'][number]): void {
  const { tokens, world, show, cfg } = view;
  if (tokens.squadPlace(squad, at)) return;
  if (st === 'fight' && zone === view.fight.zone && show.active && amongPins(view)) return;
  const id = sceneOf(view)?.zones[zone]?.wave;
  const wave = id ? cfg.src.wave(id) : null;
  const { x, y, z } = wave ? fightSpot(view, wave) : spot(world, zone, 0);
  at.set(x, y + OVER_SQUAD, z);
}

// Signs

/** Words that begin there would hide the stone that is fought for, or its sign. */
export function hidesStone({ world, camera, width, height }: KeepLiveView, x: number, y: number, z: number): boolean {
  const { stone } = world;
  if (!stone.struck) return false;
  at.copy(stone.at)
    .setY(stone.at.y - UNDER_STONE)
    .project(camera);
  one.set(x, y, z).project(camera);
  const [aside, below] = [((one.x - at.x) / 2) * width, ((at.y - one.y) / 2) * height];
  return Math.abs(aside) < WORDS.aside && below < WORDS.above;
}

/** Puts a sign where `at` is in the picture, but not higher than `least` pixels. */
function put({ camera, width, height }: KeepLiveView, el: HTMLElement, least = 0): void {
  at.project(camera);
  el.hidden = at.z > 1 || Math.abs(at.x) > 1 || Math.abs(at.y) > 1;
  if (el.hidden) return;
  const [x, y] = [((at.x + 1) / 2) * width, ((1 - at.y) / 2) * height];
  el.style.translate = `${Math.round(x)}px ${Math.round(Math.max(least, y))}px`;
}

/** Each frame. */
export function moveSigns(view: KeepLiveView): void {
  const { signs, world } = view;
  for (const { mesh, fighter } of signs.pins) mesh.visible = fighter.share > 0;
  const mine = sceneOf(view)?.mine ?? [];
  for (const { el, id } of signs.squads.values()) {
    const squad = mine.find((one) => one.id === id);
    if (!squad) continue;
    findSquad(view, squad);
    put(view, el);
  }
  if (world.stone.struck) {
    at.copy(world.stone.at).setY(world.stone.at.y + OVER_STONE);
    put(view, signs.stone, signs.board);
    signs.stone.classList.toggle('far', view.dist > FAR);
  } else signs.stone.hidden = true;
}

/** Squads of his that stand together have one sign. */
export function writeSigns(view: KeepLiveView, { mine, stone }: KeepScene): void {
  const { signs, world } = view;
  const groups = new Map<string, { id: number; n: number }>();
  for (const { id, zone, st, n } of mine) {
    if (st === 'home') continue;
    const key = st === 'march' ? `march ${id}` : `${st} ${zone}`;
    const group = groups.get(key);
    if (group) group.n += n;
    else groups.set(key, { id, n });
  }
  for (const [key, { el }] of signs.squads) {
    if (groups.has(key)) continue;
    el.remove();
    signs.squads.delete(key);
  }
  for (const [key, { id, n }] of groups) {
    const el = signs.squads.get(key)?.el ?? document.createElement('div');
    el.className = 'klv-flag';
    signs.squads.set(key, { el, id });
    writeHtml(el, `${esc(t('klv.mine'))} <b>${n}</b>`);
    if (!el.parentElement) signs.root.append(el);
  }
  if (!world.stone.struck) return;
  const share = world.stoneHp();
  const left = Math.ceil(100 * share);
  const health = `${fmtNum(share * stone[1])} / ${fmtNum(stone[1])}`;
  writeHtml(
    signs.stone,
    `<span>💠 <b>${fmtPct(left)}</b></span><small>${health}</small><i><b style="width:${left}%"></b></i>`,
  );
  signs.board =
    (view.hud.title.parentElement?.offsetHeight ?? 0) + view.hud.tide.offsetHeight + signs.stone.offsetHeight + 6;
}
