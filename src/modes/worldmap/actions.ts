import { playCue } from '../../art/sound/mixer';
import { fmtNum, t } from '../../core/i18n';
import { regionAt, regionList } from '../../core/map/regions';
import { pickSite, siteTraitText } from '../../core/map/sites';
import { hexCenter, MAP_H, MAP_W } from '../../core/map/terrain';
import { HOUR_MS } from '../../core/spans';
import { durationText } from '../../core/timefmt';
import { HILLS } from '../../game/online/pvp';
import { isLordMove, SHIELD_KINDS, SHIELD_PAUSE_MS, type ShieldKind, shieldPrice } from '../../game/online/war';
import { call, callOp } from '../../net/api';
import { warErrText } from '../../windows/kit/labels';
import { refusalText } from '../../windows/kit/refusals';
import { askMarch, bestTeam, type MarchMode, squadOf, startCompose } from './compose';
import { armyGo, focusCity, showBoss, showCaravan, showFallen, showGoal, showHill, showNest } from './focus';
import { firstLand, openTile, siteSum, toughSite } from './land';
import { LENSES, storeLens } from './lens';
import type { WorldMapWindow } from './window';

/** What the buttons of the map do. Their values come as text. */

type Action = (map: WorldMapWindow, value: string) => void;
type ActionTable = Readonly<Record<string, Action>>;

/** So many places are looked at; where none is good enough, the best of them is suggested. */
const SUGGEST_TRIES = 150;
/** A hard one counts as if it lay beyond the map. */
const HARD_KM = 10_000;
/** Units of the map from a boss's lair to a city that doesn't live in its shadow. */
const BOSS_ROOM = 150;
/** While fewer lords live there, friends are led near each other: so far in km they can still come to each other's rallies. */
const SMALL_WORLD = 50;
const FRIEND_KM = 110;

function showOwnCity(map: WorldMapWindow): void {
  map.selHex = null;
  const { mine } = map;
  if (!mine) {
    map.cx = MAP_W / 2;
    map.cy = MAP_H / 2;
    map.scale = map.home;
    map.dirty = true;
    return;
  }
  map.clearSelection();
  map.sel = mine;
  map.lookAt(mine);
}

function overview(map: WorldMapWindow): void {
  map.clearSelection();
  map.compose = null;
  map.redraw();
  map.card.scrollTop = 0;
}

export function showOpenTile(map: WorldMapWindow, wanted?: string): void {
  const tile = openTile(map, wanted);
  if (!tile) return;
  map.clearSelection();
  map.ledFor = wanted ?? '';
  map.selHex = tile;
  map.lookAt(hexCenter(...tile));
  map.card.scrollTop = 0;
}

async function befriend(map: WorldMapWindow, id: number): Promise<void> {
  const city = map.cityOf(id);
  if (!city || !(await map.opts.friends?.add(id, city.name))) return;
  map.befriended.add(id);
  map.render();
}

function recompose(map: WorldMapWindow, change: (draft: NonNullable<WorldMapWindow['compose']>) => void): void {
  if (!map.compose) return;
  // What was refused was another plan.
  map.compose.err = '';
  change(map.compose);
  map.render();
}

// Orders for the server

/** One at a time; the buttons that give orders rest meanwhile. */
async function order(
  map: WorldMapWindow,
  ask: () => Promise<{ readonly err?: string | undefined }>,
  done: () => void,
  errText = warErrText,
): Promise<void> {
  const { war } = map.opts;
  if (map.busy || !war) return;
  map.busy = true;
  map.render();
  const { err } = await ask();
  map.busy = false;
  if (err) war.toast(errText(err), 'err');
  else done();
  map.render();
}

function recall(map: WorldMapWindow, march: number, done = 'ally.toast.recalled'): void {
  order(
    map,
    () => call('recallMarch', { march }),
    () => {
      map.opts.war?.toast(t(done), 'ok');
      map.cardHtml = '';
      map.refresh();
    },
  );
}

/** All who have joined his rally go home with him. */
function askCallOff(map: WorldMapWindow, march: number): void {
  const { marches = [], rallies = [] } = map.info() ?? {};
  const { rally } = marches.find(({ id }) => id === march) ?? {};
  const { moves } = rallies.find(({ id }) => id === rally) ?? {};
  map.ask({
    act: 'callOff',
    colour: 'red',
    text: t(moves ? 'ally.rally.offAskMoves' : 'ally.rally.offAsk'),
    yes: `↩️ ${t('ally.rally.off')}`,
    run: () => recall(map, march, 'ally.toast.off'),
  });
}

function invite(map: WorldMapWindow, user: number): void {
  const name = map.cityOf(user)?.name ?? '?';
  const done = (): void => map.opts.war?.toast(t('ally.toast.invited', { name }), 'ok');
  order(
    map,
    () => callOp('allyOp', 'invite', { user }),
    done,
    (code) => refusalText('ally', code),
  );
}

/** Protection costs gold, and a city that is safe anyway may not need it yet. */
function askShield(map: WorldMapWindow, kind: string): void {
  const home = map.opts.war?.home;
  if (!home || !Object.hasOwn(SHIELD_KINDS, kind)) return;
  const known = kind as ShieldKind;
  const left = (map.info()?.shield ?? 0) - map.now();
  const cost = shieldPrice(home, known);
  const { ms } = SHIELD_KINDS[known];
  const terms = { h: ms / HOUR_MS, n: fmtNum(cost) };
  // He may want one for the night, too.
  const next = ` (${t('war.shield.next', { h: (ms + SHIELD_PAUSE_MS) / HOUR_MS })})`;
  map.ask({
    act: 'shield',
    cost,
    text:
      (left > 0
        ? t('war.map.buyOnAsk', { ...terms, time: `<b>${durationText(left)}</b>` })
        : t('war.map.buyAsk', terms)) + next,
    yes: t('war.map.buy', terms),
    run: () =>
      order(
        map,
        () => call('requestShield', { kind }),
        () => map.opts.track('shield_buy', { k: kind }),
      ),
  });
}

function improve(map: WorldMapWindow, value: string): void {
  const at = value.indexOf(':');
  const tile = Number(value.slice(0, at));
  const id = value.slice(at + 1) || null;
  const { war } = map.opts;
  if (!war || at < 1 || !Number.isInteger(tile)) return;
  const refusal = war.tes(tile, id);
  map.tesAsk = -1;
  if (typeof refusal === 'string') war.toast(refusal, 'err');
  else playCue(id ? 'build' : 'click');
  map.redraw();
}

function suggestSite(map: WorldMapWindow): void {
  if (map.busy || !map.data) return;
  const { cities, bosses = [] } = map.data;
  const taken = [...cities, ...HILLS];
  // Nobody is sent to live beside a boss.
  const hard = ({ x, y }: { x: number; y: number }): boolean =>
    toughSite(x, y) || bosses.some((boss) => Math.hypot(boss.x - x, boss.y - y) < BOSS_ROOM);
  // Those who begin at the same time don't see each other yet: the first ones of a world all settle around one hill.
  const friends = cities.length === 0 ? HILLS.slice(0, 1) : cities.length < SMALL_WORLD ? cities : [];
  const toFriends = ({ x, y }: { x: number; y: number }): number =>
    friends.length ? Math.min(...friends.map((city) => Math.hypot(city.x - x, city.y - y))) : 0;
  let site: ReturnType<typeof pickSite> = null;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < SUGGEST_TRIES && least > FRIEND_KM; i++) {
    const place = pickSite(taken, Math.random);
    if (!place) break;
    const km = hard(place) ? HARD_KM : toFriends(place);
    if (km < least) [site, least] = [place, km];
  }
  map.errMsg = site ? '' : t('world.place.err.full');
  if (site) {
    map.cand = site;
    map.suggested = true;
    map.sel = null;
    map.lookAt(site);
  } else map.render();
}

function askFounding(map: WorldMapWindow): void {
  const { cand } = map;
  if (!cand || map.busy) return;
  const { x, y } = cand;
  const region = regionList()[regionAt(x, y)]?.name ?? '';
  const question = t('world.place.ask', { region: `<b>${region}</b>` });
  map.ask({
    act: 'here',
    // What he settles for stands over the question.
    text: `<div class="wsite">${siteSum(x, y)}</div>${firstLand(map, x, y)}<p>${question}</p>`,
    yes: t('world.place.yes'),
    firm: true,
    run: () => void found(map, cand),
  });
}

async function found(map: WorldMapWindow, { x, y }: NonNullable<WorldMapWindow['cand']>): Promise<void> {
  map.errMsg = '';
  map.busy = true;
  map.render();
  const answer = await call('foundCity', { x, y });
  map.busy = false;
  if (answer.err !== undefined) {
    map.errMsg = refusalText('site', answer.err);
    map.render();
    // Somebody else may have settled there meanwhile.
    map.load();
    return;
  }
  settled(map, { x: answer.x, y: answer.y });
}

export function settled(map: WorldMapWindow, { x, y }: { readonly x: number; readonly y: number }): void {
  // On a bad line the map knows of his city before the answer comes: he is told once.
  if (map.closed) return;
  map.opts.onPlaced?.(regionList()[regionAt(x, y)]?.name ?? '', siteTraitText(x, y));
  map.close();
}

// The buttons

const compose =
  (mode: MarchMode, target: 'to' | 'boss' | 'nest'): Action =>
  (map, value) =>
    startCompose(map, target === 'to' ? { to: Number(value), mode } : { to: 0, mode, [target]: Number(value) });

const caravan =
  (mode: 'carAtk' | 'carEsc'): Action =>
  (map, value) =>
    startCompose(map, { to: 0, mode, car: Number(value) });

export const NEEDS_VALUE: ActionTable = {
  fight: (map, battle) => map.opts.pvp?.watch(Number(battle)),
  hurry: (map, key) => map.opts.war?.onHurry(key),
  tactic: (map, choice) => map.opts.war?.onTactic(choice),
  recall: (map, id) => recall(map, Number(id)),
  callOff: (map, id) => askCallOff(map, Number(id)),
  armyGo: (map, id) => armyGo(map, Number(id)),
  caravanGo: (map, id) => showCaravan(map, Number(id)),
  scoutGo: (map, id) => focusCity(map, Number(id)),
  realm: (map, value) => {
    const w = Number(value) === 1 ? 1 : 0;
    map.close();
    if (w !== map.opts.realm?.cur) map.opts.realm?.go(w);
  },
  watch: (map, id) => map.opts.onWatch(Number(id)),
  rival: (map, id) => {
    const rival = map.rivalOf(Number(id));
    if (rival) map.opts.track('rival_go', { win: rival.win, d: rival.d });
    focusCity(map, Number(id));
  },
  tesBuild: improve,
  tesRazeOk: (map, tile) => improve(map, `${tile}:`),
  tesRaze: (map, tile) => {
    map.tesAsk = Number(tile);
    map.render();
  },
  compose: compose('raid', 'to'),
  helpTo: compose('help', 'to'),
  bossAtk: compose('raid', 'boss'),
  bossWatch: (map, tier) => map.opts.war?.onBossFight(Number(tier)),
  nestRally: compose('rally', 'nest'),
  join: (map, id) => {
    const rally = map.info()?.rallies?.find((one) => one.id === Number(id));
    if (!rally) return;
    const { to, boss, nest } = rally;
    showGoal(map, rally);
    startCompose(map, {
      to,
      mode: 'join',
      rally: rally.id,
      ...(boss !== undefined && { boss }),
      ...(nest !== undefined && { nest }),
    });
  },
  carAtk: caravan('carAtk'),
  carEsc: caravan('carEsc'),
  nest: (map, id) => showNest(map, Number(id)),
  boss: (map, tier) => showBoss(map, Number(tier)),
  hillGo: (map, id) => showHill(map, Number(id)),
  fin: (map, tier) => showFallen(map, Number(tier)),
  scout: (map, id) => {
    order(
      map,
      () => call('sendScout', { to: Number(id) }),
      () => map.opts.track('scout'),
    );
  },
  shield: askShield,
  dm: (map, id) => {
    const city = map.cityOf(Number(id));
    if (city) map.opts.ally?.onDm(city.id, city.name);
  },
  invite: (map, id) => invite(map, Number(id)),
  allyProf: (map, id) => map.opts.ally?.onProfile(Number(id)),
  // Who has asked can take it back.
  friend: (map, id) => void befriend(map, Number(id)),
  like: (map, id) => map.opts.friends?.like(Number(id)),

  mode: (map, mode) =>
    recompose(map, (draft) => {
      draft.mode = mode === 'rally' ? 'rally' : 'raid';
    }),
  wait: (map, minutes) =>
    recompose(map, (draft) => {
      draft.wait = Number(minutes);
    }),
  part: (map, part) =>
    recompose(map, (draft) => {
      draft.part = part;
    }),
  from: (map, w) =>
    recompose(map, (draft) => {
      draft.w = Number(w) === 1 ? 1 : 0;
      draft.ids = new Set(bestTeam(map, draft.w));
      draft.picked = false;
    }),
  hero: (map, id) =>
    recompose(map, (draft) => {
      const { ids } = draft;
      const hero = Number(id);
      if (!ids.delete(hero) && ids.size < squadOf(map)) ids.add(hero);
      draft.picked = true;
    }),
  take: (map, ids) =>
    recompose(map, (draft) => {
      draft.ids = new Set(ids.split(',').map(Number));
      draft.picked = true;
    }),
  mv: (map, move) => {
    const slots = map.info()?.mv?.slots ?? 0;
    if (!isLordMove(move) || slots <= 0) return;
    recompose(map, (draft) => {
      const chosen = draft.mv ?? [];
      draft.mv = chosen.includes(move) ? chosen.filter((id) => id !== move) : [...chosen, move].slice(-slots);
    });
  },
};

export const PLAIN: ActionTable = {
  sky: (map) => {
    map.close();
    map.opts.onSky?.();
  },
  friends: (map) => map.opts.friends?.open?.(),
  army: overview,
  rivals: overview,
  mine: showOwnCity,
  home: (map) => map.opts.onHome(),
  back: (map) => map.opts.onHome(),
  neigh: (map) => map.opts.neigh?.open(),
  site: (map) => {
    map.siteOpen = !map.siteOpen;
    map.render();
  },
  lens: (map) => {
    map.lens = LENSES[(LENSES.indexOf(map.lens) + 1) % LENSES.length] ?? 'pol';
    storeLens(map.lens);
    map.showLens();
    map.terrDirty = true;
    map.dirty = true;
  },
  tesFree: showOpenTile,
  hexClose: (map) => {
    map.selHex = null;
    map.tesAsk = -1;
    map.render();
    map.dirty = true;
  },
  tesRazeNo: (map) => {
    map.tesAsk = -1;
    map.render();
  },
  retry: (map) => {
    map.failed = false;
    map.render();
    map.load();
  },
  here: askFounding,
  random: suggestSite,
  hills: (map) => map.opts.pvp?.onTab(`hills:${map.selHill ?? ''}`),
  wars: (map) => map.opts.pvp?.onTab('field'),
  unselect: (map) => {
    map.clearSelection();
    map.render();
    map.dirty = true;
  },
  finClose: (map) => {
    map.selFin = null;
    map.render();
  },
  cancel: (map) => {
    map.compose?.takeBack?.();
    map.compose = null;
    map.render();
  },
  send: askMarch,
  reports: (map) => map.opts.war?.onReports(),
};

export function act(map: WorldMapWindow, name: string, value: string): void {
  if (!value && !Object.hasOwn(PLAIN, name)) return;
  [PLAIN, NEEDS_VALUE].find((table) => Object.hasOwn(table, name))?.[name]?.(map, value);
}
