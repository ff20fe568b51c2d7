/*
 * Brings the keep's world and the HUD into line with the current scene, once for each call of
 * hudStep. The world comes first: owner, gates, crowds and stone are set from the scene and from
 * the battles still running. Only then are the strip and the texts written, since they read the
 * health of gates and stone back from the world. The fight on show is treated apart, and its gate
 * and stone are not overwritten here. Battles elsewhere are followed through cursors kept in
 * view.fight, with a budget that limits how many new ones are worked out.
 */
import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import { fmtPct, t } from '../../core/i18n';
import { type KeepZone, keepName } from '../../core/tables/keep';
import { durationText, fmtClock } from '../../core/timefmt';
import type { Health } from '../../net/records/keep';
import { innerGateLabel, keepZoneName } from '../../windows/keep/keeplabels';
import { writeHtml } from '../../windows/kit/morph';
import { tellAfter } from './after';
import { followFight } from './camera';
import { outOf, secondOf, sideLabel } from './fight';
import { INNER, pourOil, setGateShare } from './gates';
import { gateArrow } from './hudparts';
import { TOKEN_COLORS } from './looks';
import { announce } from './news';
import { type KeepScene, type KeepSceneZone, type ShownWave, tagColor } from './records';
import { friendsIn } from './sides';
import { writeSigns } from './signs';
import type { KeepGate } from './space';
import { paintSquad } from './squadcard';
import type { LiveFight } from './tokenplan';
import { watchCrown } from './triumph';
import { type KeepLiveView, sceneOf, sfx } from './view';
import { type WaveCount, waveAt } from './wavecursor';
import { innerGateOf } from './wavespot';
import { endText } from './words';

/** Four times a second: what the war has done to the keep while one zone was looked at, and what the HUD tells of it. */

const CURSORS = 12;
/** In the first seconds nothing moves that has been moving before. */
const ARRIVAL = 3;
/**
 * Below this share a standing gate gets the class for low health in the strip.
 */
const LOW = 0.34;

/**
 * A maximum of 0 counts as whole, which also avoids dividing by it, and health below 0 counts as
 * 0: [50, 200] gives 0.25.
 */
const shareOf = ([hp, max]: Health): number => (max > 0 ? Math.max(0, hp) / max : 1);

/**
 * Does nothing until there is a scene.
 */
export function hudStep(view: KeepLiveView): void {
  const scene = sceneOf(view);
  if (!scene) return;
  owner(view, scene);
  const stone = followZones(view, scene);
  // When the fight on show has reached the stone, its share is left alone here. Otherwise a
  // running battle's count goes before the scene's figure, which is used if no battle has come so
  // far.
  if (stone.shown === false) view.world.setStone(stone.share ?? shareOf(scene.stone));
  view.world.stone.strike(stone.share !== undefined, view.time < ARRIVAL);
  writeSigns(view, scene);
  view.hud.mine.hidden = !scene.mine.some(({ st }) => st !== 'home');
  tellWar(view, scene);
  strip(view, scene);
  writeHtml(view.hud.clock, clock(view, scene));
  tellTide(view);
  followFight(view);
  tellEnd(view);
  // Read before tellAfter, which may change it, so that watchCrown gets true only in the step in
  // which it turns.
  const { over } = view.after;
  tellAfter(view, scene);
  watchCrown(view, scene, view.after.over && !over);
  const quiet = !view.show.active;
  // The host is told only when the state changes, not in each step.
  if (quiet !== view.news.quiet) view.cfg.host.quiet(quiet);
  view.news.quiet = quiet;
}

function owner(view: KeepLiveView, { owner: lord }: KeepScene): void {
  view.world.setOwner(lord?.color ?? null);
  const label = lord ? sideLabel(lord) : t('klv.unowned');
  // Grey stands for a keep without an owner.
  const style = `style="--c:${lord ? cssColor(lord.color) : '#c8c8c8'}"`;
  writeHtml(view.hud.title, `🏰 ${esc(keepName(view.cfg.k))} <small ${style}>${esc(label)}</small>`);
}

// The keep

interface Elsewhere {
  /**
   * A battle and its standing at the present second. In spite of the name, tellTide uses it for
   * the fight on show as well.
   */
  readonly wave: ShownWave;
  readonly count: WaveCount;
}

/** How a running wave stands; one more battle at most is worked out in each step. */
function countOf(view: KeepLiveView, id: number | undefined, budget: { n: number }): Elsewhere | null {
  const wave = id ? view.cfg.src.wave(id) : null;
  // A known wave costs nothing. With a budget of 1 the first unknown wave passes and uses it up;
  // the next gets null and has to wait for a later step.
  if (!wave || (!view.fight.known.has(wave.id) && budget.n-- <= 0)) return null;
  const out = outOf(view, wave);
  // Held between 0 and the battle's end, so a wave that has not begun shows its start and a
  // finished one its last state.
  const second = Math.min(out.end, Math.max(0, secondOf(view, wave)));
  return { wave, count: waveAt(view.fight.cursors, wave, out, second) };
}

/**
 * Side b without a tag takes the owner's colour, or that of the guards if the keep has no owner.
 */
function liveFight(scene: KeepScene, { wave, count }: Elsewhere, inner: boolean): LiveFight {
  const { a, b } = wave.input;
  return {
    zone: wave.zone,
    entry: wave.entry,
    a: count.a,
    b: count.b,
    a0: a.f.length,
    ig: inner,
    ca: tagColor(a.tag || a.name || ''),
    cb: b.tag ? tagColor(b.tag) : (scene.owner?.color ?? TOKEN_COLORS.guards),
  };
}

function followZones(view: KeepLiveView, scene: KeepScene): { share: number | undefined; shown: boolean } {
  const { world, show } = view;
  // No zone has the id -1, so nothing counts as shown while the view is not active.
  const shown = show.active && view.fight.wave ? view.fight.wave.zone : -1;
  const live: LiveFight[] = [];
  // Shared by the whole loop: one new battle for all zones together, not one for each.
  const budget = { n: 1 };
  let share: number | undefined;
  let stoneShown = false;
  for (const zone of world.zones) {
    const at: KeepSceneZone = scene.zones[zone.id] ?? { id: zone.id };
    const running = countOf(view, at.wave, budget);
    const inner = running ? innerGateOf(view, running.wave) : undefined;
    if (running?.count.stone !== undefined) {
      // If several battles have reached the stone, the last one in zone order counts.
      share = running.count.stone;
      stoneShown ||= zone.id === shown;
    }
    // The shown zone is left out here, and its id goes to the token layout as the one to hide.
    if (running && zone.id !== shown) live.push(liveFight(scene, running, inner !== undefined));
    if (at.ig) followInner(view, at.ig, inner);
    // A zone's own outer gate goes first. Without one, the inner gate being fought over is
    // followed, but only if the scene reports inner gates.
    const gate = world.gates[zone.gate ?? -1] ?? (at.ig && inner);
    if (gate) followGate(view, gate, zone, at, running, zone.id === shown);
    oil(view, zone, at);
  }
  if (!scene.zones.some(({ ig }) => ig)) openInner(view, scene);
  layCrowds(view, scene, live, shown);
  trim(view, scene);
  return { share, shown: stoneShown };
}

function followGate(
  view: KeepLiveView,
  gate: KeepGate,
  zone: KeepZone,
  at: KeepSceneZone,
  running: Elsewhere | null,
  shown: boolean,
): void {
  // Inner gates are keyed from INNER upwards and outer ones by zone id, so both fit into the same
  // maps.
  const id = gate.inner ? INNER + gate.g : zone.id;
  if (shown) {
    // For the shown zone the world's present value is only noted, not changed.
    view.gates.was.set(id, view.world.gateHp(gate));
    return;
  }
  const pair = gate.inner ? at.ig?.[gate.g] : at.gate;
  // The running battle's count is preferred to the scene's figure; with neither, the gate stays as
  // it is.
  const share = running?.count.gate ?? (pair && shareOf(pair));
  if (share !== undefined) setGateShare(view, id, gate, share);
}

function followInner(view: KeepLiveView, pairs: readonly Health[], fought: KeepGate | undefined): void {
  for (const gate of view.world.inner) {
    const pair = pairs[gate.g];
    // The gate under attack is skipped because followGate sets it from the running battle.
    if (pair && gate !== fought) setGateShare(view, INNER + gate.g, gate, shareOf(pair));
  }
}

/** Nobody tells of the inner gates: they are whole, and open once somebody has come so far. */
function openInner(view: KeepLiveView, { inner }: KeepScene): void {
  const { world, fight } = view;
  const kind = world.zones[fight.zone]?.kind;
  // They stay shut only if the scene says false outright and the zone looked at is neither 'in'
  // nor 'hall'. An undefined value opens them.
  const want = inner !== false || kind === 'in' || kind === 'hall' ? 1 : 0;
  for (const gate of world.inner) world.setGate(gate, 1, want);
}

function oil(view: KeepLiveView, { id, gate }: KeepZone, { oil: until = 0 }: KeepSceneZone): void {
  const seen = view.gates.oil.get(id);
  view.gates.oil.set(id, until);
  const at = view.world.gates[gate ?? -1];
  // The first value seen is only stored, so arriving late pours nothing. Later, 500 turning into
  // 900 pours, while 900 turning into 0 does not.
  if (at && until && seen !== undefined && seen !== until) pourOil(view, at);
}

function layCrowds(view: KeepLiveView, scene: KeepScene, live: readonly LiveFight[], hide: number): void {
  const { world, tokens, vt } = view;
  const broken = world.gates.find((gate) => world.gateHp(gate) <= 0)?.g;
  const entry = (zone: number): number => {
    const id = scene.zones[zone]?.wave;
    // Tokens enter by the zone's own gate, else by the wave's entry, else by the first broken
    // outer gate, else by gate 0.
    return world.zones[zone]?.gate ?? (id ? view.cfg.src.wave(id)?.entry : undefined) ?? broken ?? 0;
  };
  tokens.layout(scene, { hide, live, entry, now: vt });
  paintSquad(view, scene);
}

function trim({ fight: { cursors } }: KeepLiveView, { zones }: KeepScene): void {
  if (cursors.size <= CURSORS) return;
  // Only cursors of waves that no zone names any more are dropped. A Map allows deleting while its
  // keys are walked.
  for (const id of cursors.keys()) if (!zones.some(({ wave }) => wave === id)) cursors.delete(id);
}

// What is told

function tellWar(view: KeepLiveView, { war }: KeepScene): void {
  // The first state seen is only stored, so whoever arrives during a war hears no horn.
  if (war.state === 'war' && view.news.state && view.news.state !== 'war') {
    announce(view, `war:${war.from}`, t('klv.warOn'), true);
    sfx(view, 'keepHorn');
  }
  view.news.state = war.state;
}

function tellEnd(view: KeepLiveView): void {
  const { wave, out } = view.fight;
  // Waits one second beyond the battle's end. The condition then holds in later steps too, so the
  // call repeats with the same key.
  if (!wave || !out || secondOf(view, wave) < out.end + 1) return;
  // On the spot a slip tells it; and greater news of the same moment keeps the cloth.
  announce(view, `wave:${wave.id}`, endText(wave, out), view.cfg.replay !== undefined && view.news.bannerFor <= 0);
}

function gateItem(view: KeepLiveView, gate: KeepGate, pair: Health | undefined): string {
  const { world, cfg } = view;
  const bar = (share: number, cls: string): string =>
    `<i class="${cls}"><b style="width:${Math.round(100 * share)}%"></b></i>`;
  // Rounded up so that a standing gate never reads 0%: a share of 0.004 shows as 1%.
  const state = (share: number): string => (share > 0 ? fmtPct(Math.ceil(100 * share)) : '🧱');
  const share = world.gateHp(gate);
  const zone = world.zones.find((one) => one.gate === gate.g)?.id ?? 0;
  const within = pair ? shareOf(pair) : null;
  const title = `${keepZoneName(cfg.k, zone)} ${state(share)}${within === null ? '' : ` · ${innerGateLabel(gate.g)} ${state(within)}`}`;
  const cls = share <= 0 ? 'down' : share < LOW ? 'low' : '';
  // A broken inner gate gets a full bar with the class x, since an empty bar would show nothing.
  const second = within === null ? '' : bar(within > 0 ? within : 1, within > 0 ? 'in' : 'in x');
  return `<span class="${cls}" title="${esc(title)}">${gateArrow(gate.g)}${share > 0 ? bar(share, '') : '🧱'}${second}</span>`;
}

function strip(view: KeepLiveView, { zones }: KeepScene): void {
  const { world, hud } = view;
  const { zone } = view.fight;
  const { picked } = view.beside;
  // The first zone that reports inner gates speaks for all of them.
  const inner = zones.find(({ ig }) => ig)?.ig;
  writeHtml(hud.gates, world.gates.map((gate) => gateItem(view, gate, inner?.[gate.g])).join(''));
  const left = Math.ceil(100 * world.stoneHp());
  hud.stone.style.width = `${left}%`;
  writeHtml(hud.left, fmtPct(left));
  for (const button of hud.zones) {
    const id = Number(button.dataset.z);
    button.classList.toggle('w', Boolean(zones[id]?.wave));
    button.classList.toggle('on', id === zone || id === picked);
  }
}

/** Who fights whom in the zone that is looked at, how many still stand, and which side is stronger. */
function tellTide(view: KeepLiveView): void {
  const { show, hud } = view;
  const { wave } = view.fight;
  // A budget of its own, so the shown fight can be worked out even if followZones has used up its
  // one.
  const at = show.active && wave ? countOf(view, wave.id, { n: 1 }) : null;
  hud.tide.hidden = !at;
  if (!at) return;
  const { a, b } = at.wave.input;
  const { count } = at;
  const sides = [
    { name: a.tag ? `[${a.tag}]` : sideLabel(a), n: count.a, force: count.force[0] },
    { name: b.tag ? `[${b.tag}]` : sideLabel(b), n: count.b, force: count.force[1] },
  ];
  // Turned round when friendsIn gives 1, so that side b stands on the left. This has to happen
  // before the share is taken, as the bar belongs to the left side.
  if (friendsIn(view, at.wave) === 1) sides.reverse();
  // Forces of 300 and 100 give 75, or 25 once turned round. The 1 avoids dividing by 0 when no
  // force is left.
  const share = Math.round((100 * (sides[0]?.force ?? 0)) / Math.max(1, count.force[0] + count.force[1]));
  const [left, right] = sides.map(({ name, n }) => `<span>${esc(name)} <b>${n}</b></span>`);
  writeHtml(hud.tide, `${left}<i><b style="width:${share}%"></b></i>${right}`);
}

/** Who marches on the keep and is there first; on the zone that is looked at before all others. */
function coming({ vt, cfg }: KeepLiveView, { ks }: KeepScene, zone: number): string {
  const foes = ks?.squads.filter(({ st, arr, al }) => st === 'march' && arr > vt && al !== ks.owner) ?? [];
  const here = foes.filter(({ gate }) => gate === zone);
  // Sorting in place is harmless to the scene, because filter has made new arrays.
  const [first] = (here.length ? here : foes).sort((a, b) => a.arr - b.arr);
  if (!first) return '';
  // Adds up all squads of the same alliance bound for the same gate, not just the first: 20 and 30
  // show as 50, with the earlier arrival's time.
  const n = foes.reduce((sum, { al, gate, n }) => sum + (al === first.al && gate === first.gate ? n : 0), 0);
  const tag = ks?.als[first.al]?.tag ?? '?';
  return `⚔️ [${tag}] ${n} → ${keepZoneName(cfg.k, first.gate)} ${fmtClock((first.arr - vt) / 1000)}`;
}

function clock(view: KeepLiveView, scene: KeepScene): string {
  const { vt, cfg } = view;
  const { war } = scene;
  const { wave, out, zone } = view.fight;
  // A fight that is looked at takes the clock over; the state of the war is told only without one.
  if (wave && out) {
    const second = Math.min(out.end, Math.max(0, secondOf(view, wave)));
    const times = `${fmtClock(second)} / ${fmtClock(out.end)}`;
    const live = cfg.demo || cfg.replay ? '' : ` <em class="klv-live">${esc(t('klv.live'))}</em>`;
    return `${esc(keepZoneName(cfg.k, wave.zone))} · ${times}${live}`;
  }
  const left = (until: number): string => fmtClock(Math.max(0, until - vt) / 1000);
  const fought = war.state === 'war' || war.state === 'muster';
  let text = t('klv.peace');
  if (war.state === 'war') text = `🔴 ${t('klv.warLeft', { left: left(war.to) })}`;
  else if (war.state === 'muster') text = `📯 ${t('klv.musterLeft', { left: left(war.from) })}`;
  else if (war.state === 'settle') text = t('keep.ev.end');
  else if (war.from > vt) text = `🗓️ ${t('klv.nextWar', { left: durationText(war.from - vt) })}`;
  // Marches are named only in war or muster. The note that no wave runs needs a zone to be looked
  // at, which a negative number rules out.
  const here = fought ? coming(view, scene, zone) || (zone >= 0 ? t('klv.noWave') : '') : '';
  // The text is still plain here, alliance tags included, so it is escaped as a whole.
  return esc(here ? `${here} · ${text}` : text);
}
