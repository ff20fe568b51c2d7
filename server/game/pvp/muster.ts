import { randomInt } from 'node:crypto';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { DRUM_BONUS } from '../../../src/core/tables/goods';
import type { FieldBattleInput, FieldSide, Fighter } from '../../../src/core/types/battle';
import { fieldPower, resolveField } from '../../../src/game/battles/resolve';
import { signUpOpen } from '../../../src/game/online/entry';
import {
  FIELD_LEAST,
  FIELD_OWN,
  FIELD_SIDE,
  FIELD_WOUND_MS,
  guardShare,
  HILLS,
  hillGuard,
  homeLate,
  PVP_TACTICS,
  type PvpTactic,
  roadHome,
} from '../../../src/game/online/pvp';
import { answerOrNull } from '../faults';
import { type Fallen, fallenIn } from './aftermath';
import { type Levy, storyOf, type Troop, troopOf } from './army';
import type { Battle } from './battles';
import { REST_MS, refund } from './declarations';
import { inRealm, RULES } from './desk';
import { allyBanner, calledOf, type FieldDesk, PACE_MS, signedFor, tellAllies } from './fielddesk';
import { holderAt } from './hills';
import { shadowsOf } from './shadows';

/** The hour of a battle between alliances: whoever has come is led into it. */

/** Of the power that it meets. */
const ARMY_SHARE = 0.95;

// Troops

/** Heroes who can come; a drum makes those of its owner strike harder, and is worn out. */
async function levyOf(
  { play, lords, marches }: FieldDesk,
  account: number,
  ids: readonly number[] | 'best',
  at: number,
  most: number,
): Promise<Levy> {
  // Before its hour those count, too, who will be home by then. That the server's own marches tell: the stored city may have stood still
  // since its lord left.
  const now = Date.now();
  const early = at > now;
  const late = early ? marches(account).filter((march) => homeLate(roadHome(march), at, now)) : [];
  const question = { about: 'fighters', ids, at, most, early, marched: late.map(({ id }) => id) } as const;
  const sent = await answerOrNull(`The levy of ${account}`, play.look(account, question));
  const drum = lords.get(account).drum ? 1 + DRUM_BONUS : 1;
  return { account, name: play.accounts.byId(account)?.name ?? '?', f: sent?.f ?? [], out: sent?.out ?? [], drum };
}

/** A city that is played is stored so soon after it has heard of wounds. */
const STORED_MS = MINUTE_MS;

/**
 * Who has fallen in a battle that is still being fought, or has just ended: the stored cities don't know of the wounds yet. Battles
 * that begin at the same time count only for the side that is attacked, where others come in place of the fallen. Whoever has
 * declared war has paid for it, and it must not fail because his heroes were called to another battle first.
 */
function fallenBefore({ battles }: FieldDesk, { a, at }: Battle, ally: number): Fallen[] {
  const now = Date.now();
  if (at > now) return [];
  return battles
    .ofAlly(ally, now - HOUR_MS)
    .filter((one) => one.at < at || ally !== a)
    .filter(({ state, end }) => state === 'live' || (state === 'done' && end > now - STORED_MS))
    .flatMap(fallenIn);
}

/** Whom the lords of an alliance have named for a battle. */
function namedFor(desk: FieldDesk, { id, at }: Battle, ally: number, fallen: readonly Fallen[]): Promise<Levy[]> {
  // At once: on Saturdays hundreds of alliances wait for their turn.
  const levies = signedFor(desk, id, ally).map(async ({ account, heroes }) => {
    const hurt = fallen.flatMap((lord) => (lord.account === account ? lord.heroes : []));
    const up = heroes.filter((hero) => !hurt.includes(hero));
    const levy = await levyOf(desk, account, up, at, FIELD_OWN);
    return { ...levy, out: [...levy.out, ...heroes.slice(up.length).map(() => 'hurt' as const)] };
  });
  return Promise.all(levies);
}

const gather = async (desk: FieldDesk, battle: Battle, ally: number): Promise<Troop> =>
  troopOf(await namedFor(desk, battle, ally, fallenBefore(desk, battle, ally)));

/** Troops led by the server. */
const ledHere = (f: Fighter[]): Troop => ({ f, absent: [], bare: f, own: new Map() });

/** Guards are as strong as the best of those who have come: of each lord as many as he has sent, whoever those are. */
async function guardsOf(desk: FieldDesk, battle: Battle, { own }: Troop): Promise<Troop> {
  const lords = [...own].map(([account, { i }]) => levyOf(desk, account, 'best', battle.at, i.length));
  const best = await Promise.all(lords);
  const pattern = best.flatMap(({ f }) => f);
  const tier = HILLS.find(({ id }) => id === battle.hill)?.tier ?? 1;
  return ledHere(shadowsOf(pattern, hillGuard(tier).n, fieldPower(pattern) * guardShare(battle.hill, battle.at)));
}

/** With so many more of a lord's best; whom he has named for a battle of the same hour isn't to be wounded in this one. */
async function withBest(
  desk: FieldDesk,
  { at }: Battle,
  levy: Levy,
  n: number,
  promised: readonly Fallen[],
): Promise<Levy> {
  const elsewhere = promised.flatMap(({ account, heroes }) => (account === levy.account ? heroes : []));
  const taken = [...elsewhere, ...levy.f.flatMap(({ heroId = 0 }) => heroId)];
  const best = await levyOf(desk, levy.account, 'best', at, n + taken.length);
  const others = best.f.filter(({ heroId = 0 }) => !taken.includes(heroId));
  return { ...best, f: [...levy.f, ...others.slice(0, n)], out: levy.out };
}

const heroesOf = (levies: readonly Levy[]): number => levies.reduce((sum, { f }) => sum + f.length, 0);

/** So many places go to the best of those who have named too few, in turn: who has nobody at hand leaves his to the next. */
async function fillUp(
  levies: readonly Levy[],
  room: number,
  each: number,
  more: (levy: Levy, n: number) => Promise<Levy>,
): Promise<Levy[]> {
  const asked: (Levy | Promise<Levy>)[] = [];
  let open = room;
  for (const levy of levies) {
    if (open <= 0) break;
    const n = Math.min(open, Math.max(0, each - levy.f.length));
    asked.push(n ? more(levy, n) : levy);
    open -= n;
  }
  const full = await Promise.all(asked);
  const rest = levies.slice(full.length);
  const left = room - heroesOf(full) + heroesOf(levies.slice(0, full.length));
  return [...full, ...(left > 0 && rest.length ? await fillUp(rest, left, each, more) : rest)];
}

/**
 * Whom the lords of an alliance have named, and the best of each who has named fewer than `each`: nobody keeps a hill, or his peace, by
 * silence.
 */
async function withCalled(
  desk: FieldDesk,
  battle: Battle,
  ally: number,
  each = FIELD_LEAST,
  lords: readonly { readonly id: number }[] = desk.members.list(ally),
): Promise<Troop> {
  const { id, at } = battle;
  const fallen = fallenBefore(desk, battle, ally);
  const sent = await namedFor(desk, battle, ally, fallen);
  const silent = lords
    .filter((lord) => inRealm(desk, lord.id) && !sent.some(({ account }) => account === lord.id))
    .map((lord): Levy => ({ account: lord.id, name: '', f: [], out: [], drum: 1 }));
  const near = desk.battles.inState('open').filter((one) => one.id !== id && Math.abs(one.at - at) < FIELD_WOUND_MS);
  const promised = [...fallen, ...near.flatMap((one) => signedFor(desk, one.id, ally))];
  const came = heroesOf(sent);
  const best = (levy: Levy, n: number): Promise<Levy> => withBest(desk, battle, levy, n, promised);
  const troop = troopOf(await fillUp([...sent, ...silent], FIELD_SIDE - came, each, best));
  return { ...troop, ...(troop.f.length > came && { called: true }) };
}

const lordsArmy = ({ bare }: Troop): Troop => ledHere(shadowsOf(bare, bare.length, fieldPower(bare) * ARMY_SHARE));

const anyTactic = (): PvpTactic => PVP_TACTICS[randomInt(PVP_TACTICS.length)] ?? 'charge';

// The beginning

/** Works the battle out; nobody is told of its end before it has been fought. */
function join(desk: FieldDesk, battle: Battle, a: Troop, b: Troop, foe: number, tacB: PvpTactic): void {
  const { play, members, lords, battles, push } = desk;
  const sideFor = (ally: number, troop: Troop, tac: PvpTactic): FieldSide => ({
    f: troop.f,
    tac,
    ...(ally
      ? { ...calledOf(desk, ally), banner: allyBanner(desk, ally) }
      : { name: battle.kind === 'hill' ? '#g' : '#ai' }),
  });
  const input: FieldBattleInput = {
    ...RULES,
    seed: randomInt(2 ** 32),
    a: sideFor(battle.a, a, battle.tacA),
    b: sideFor(foe, b, tacB),
  };
  const result = resolveField(input);
  const own = Object.fromEntries(
    [a, b].flatMap((troop, s) => [...troop.own].map(([account, share]) => [account, { s, ...share }])),
  );
  const story = storyOf(input, result, [a, b], battle);
  play.together(() => {
    battles.begin(battle.id, {
      b: foe,
      input: JSON.stringify(input),
      own: JSON.stringify(own),
      story: JSON.stringify(story),
      won: result.won ? 1 : 2,
      end: battle.at + Math.ceil(result.end * PACE_MS),
    });
    for (const [ally, { f, own: lot }] of [
      [battle.a, a],
      [foe, b],
    ] as const) {
      for (const [account, { i }] of lot) {
        lords.change(account, { drum: 0 });
        const heroes = i.flatMap((at) => f[at]?.heroId ?? []);
        battles.sign(battle.id, account, ally, heroes);
      }
    }
  });
  for (const { id } of [...members.list(battle.a), ...members.list(foe)]) push(id, { k: 'field', id: battle.id });
  // That reaches nobody who visits another city.
  tellAllies(desk, battle.a, foe);
}

function callOff(
  desk: FieldDesk,
  { id, a, b }: Battle,
  why: 'void' | `${'void' | 'gone'}${'Own' | 'Foe'}` = 'void',
): void {
  desk.play.together(() => {
    desk.battles.setState(id, 'void');
    desk.say(a, `pvp.sys.${why}`, { n: FIELD_LEAST });
  });
  tellAllies(desk, a, b);
}

/** Who had declared it didn't come himself: what he has paid is gone, and he rests. */
function shun(desk: FieldDesk, { id, kind, hill, a, b }: Battle, { f, absent }: Troop): void {
  const came = f.length;
  const hurt = absent.flatMap(({ out }) => out.filter((why) => why === 'hurt')).length;
  const [own, foe] = [calledOf(desk, a), calledOf(desk, b)];
  const facts = { came, n: FIELD_LEAST, h: REST_MS / HOUR_MS };
  desk.play.together(() => {
    desk.battles.setState(id, 'shun');
    if (kind === 'hill') desk.say(a, 'pvp.sys.hillShun', { ...facts, hl: hill });
    else desk.say(a, 'pvp.sys.warShun', { ...facts, tag: foe.tag, foe: foe.name });
    // That wounds kept them away is told only where they would have been enough without these.
    if (b)
      desk.say(b, came + hurt < FIELD_LEAST ? 'pvp.sys.stayed' : 'pvp.sys.stayedHurt', { tag: own.tag, foe: own.name });
  });
  tellAllies(desk, a, b);
}

/**
 * There is nobody left to fight, or to fight for: whoever has paid for it has his gold back, unless his city is no more. `spared`: those
 * who would have been attacked hear that nobody comes.
 */
async function payBack(desk: FieldDesk, battle: Battle, why: 'Own' | 'Foe', spared = 0): Promise<void> {
  const { play } = desk;
  const paid = await play.sureOf(battle.payer, '_pvpPay', battle.n);
  play.together(() => {
    const known = typeof paid === 'number';
    if (known) refund(desk, battle, paid);
    callOff(desk, battle, `${known ? 'void' : 'gone'}${why}`);
    if (spared) desk.say(spared, 'pvp.sys.brokenUp');
  });
}

/** Whom a battle is against by now: a hill may have changed hands since it was declared. 0 for guards. */
const foeOf = ({ hills }: FieldDesk, { kind, hill, b, at }: Battle): number =>
  kind === 'hill' ? holderAt(hills, hill, at) : b;

/** Those who have come to a battle that their alliance has declared; null when there is none. */
async function comers(desk: FieldDesk, battle: Battle): Promise<Troop | null> {
  const troop = await gather(desk, battle, battle.a);
  const foe = foeOf(desk, battle);
  if (!desk.members.alliance(battle.a)) await payBack(desk, battle, 'Own', foe);
  else if (foe === battle.a) await payBack(desk, battle, 'Own');
  else if (battle.kind === 'war' && !desk.members.alliance(foe)) await payBack(desk, battle, 'Foe');
  else if (troop.f.length < FIELD_LEAST) shun(desk, battle, troop);
  else return troop;
  return null;
}

/**
 * Who would meet in a declared battle if it began as things stand; `could`: whom the lords who have declared it can still bring, if that
 * is more. Three names in the first hour would hide the fifty of the last minute.
 */
export async function foresee(desk: FieldDesk, battle: Battle): Promise<readonly [Troop, Troop, could?: Troop]> {
  const a = await gather(desk, battle, battle.a);
  const foe = foeOf(desk, battle);
  if (!foe) return [a, a.f.length ? await guardsOf(desk, battle, a) : ledHere([])];
  const b = await withCalled(desk, battle, foe);
  if (a.f.length >= FIELD_SIDE || !signUpOpen(battle.at, Date.now())) return [a, b];
  // There are more lords than places.
  const powerOf = ({ id }: { readonly id: number }): number => desk.play.towns.card(id)?.field ?? 0;
  const strongest = [...desk.members.list(battle.a)].sort((one, other) => powerOf(other) - powerOf(one));
  const could = await withCalled(desk, battle, battle.a, FIELD_OWN, strongest);
  return could.called ? [a, b, could] : [a, b];
}

export async function startWar(desk: FieldDesk, battle: Battle): Promise<void> {
  const a = await comers(desk, battle);
  if (!a) return;
  const foe = foeOf(desk, battle);
  if (!foe) return join(desk, battle, a, await guardsOf(desk, battle, a), 0, anyTactic());
  return join(desk, battle, a, await withCalled(desk, battle, foe), foe, battle.tacB);
}

interface Host {
  readonly battle: Battle;
  readonly troop: Troop;
  readonly power: number;
}

/** What fails between two alliances keeps no others from their battle. */
function meetApart(desk: FieldDesk, host: Host, other: Host | undefined): void {
  desk.play.apart(`The battle ${host.battle.id}`, () => meet(desk, host, other));
}

function meet(desk: FieldDesk, { battle, troop }: Host, other: Host | undefined): void {
  const { battles, say } = desk;
  if (other) {
    const [own, foe] = [calledOf(desk, battle.a), calledOf(desk, other.battle.a)];
    say(battle.a, 'pvp.sys.paired', { tag: foe.tag, foe: foe.name });
    say(other.battle.a, 'pvp.sys.paired', { tag: own.tag, foe: own.name });
    join(desk, battle, troop, other.troop, other.battle.a, other.battle.tacA);
    battles.drop(other.battle.id);
  } else {
    say(battle.a, 'pvp.sys.pairedAi');
    join(desk, battle, troop, lordsArmy(troop), 0, anyTactic());
  }
}

/** Two alliances want the same hill, and only one of them goes on to it. What they have declared waits for that. */
function meetRival(desk: FieldDesk, { battle, troop }: Host, other: Host): void {
  const { battles, say } = desk;
  const { a, hill, tacA } = battle;
  const b = other.battle.a;
  const at = Math.max(battle.at, other.battle.at);
  const way = battles.open({ kind: 'war', hill, a, b, at, state: 'open', by: null, payer: 0 });
  for (const [ally, rival] of [
    [a, b],
    [b, a],
  ] as const) {
    const { tag, name: foe } = calledOf(desk, rival);
    say(ally, 'pvp.sys.hillRival', { tag, foe, hl: hill });
  }
  join(desk, { ...way, tacA }, troop, other.troop, b, other.battle.tacA);
}

/** Several want the same hill at the same hour: lots pair them, until one is left who meets its guards or its holder. */
export async function startRivals(desk: FieldDesk, claims: readonly Battle[]): Promise<void> {
  const hosts: Host[] = [];
  for (const battle of claims) {
    const troop = await comers(desk, battle);
    if (troop) hosts.push({ battle, troop, power: fieldPower(troop.f) });
  }
  const draw = (): Host => hosts.splice(randomInt(hosts.length), 1)[0] as Host;
  while (hosts.length > 1) {
    const [one, other] = [draw(), draw()];
    desk.play.apart(`The way to the hill ${one.battle.hill}`, () => meetRival(desk, one, other));
  }
}

/** Pairs the alliances that are there: who has a feud first, then neighbours in power. */
export async function startWeek(desk: FieldDesk, battles: readonly Battle[]): Promise<void> {
  const gathered: Host[] = [];
  for (const battle of battles) {
    const troop = await gather(desk, battle, battle.a);
    if (troop.f.length < FIELD_LEAST) callOff(desk, battle);
    else gathered.push({ battle, troop, power: fieldPower(troop.f) });
  }
  // One whose alliance has broken up meanwhile is called off the next time.
  const hosts = gathered.filter(({ battle }) => desk.members.alliance(battle.a));
  hosts.sort((one, other) => other.power - one.power);
  const rest: Host[] = [];
  while (hosts.length) {
    const host = hosts.shift() as Host;
    const foe = desk.feuds.rival(host.battle.a);
    const at = hosts.findIndex(({ battle }) => battle.a === foe);
    if (at < 0) rest.push(host);
    else meetApart(desk, host, hosts.splice(at, 1)[0]);
  }
  for (let i = 0; i < rest.length; i += 2) meetApart(desk, rest[i] as Host, rest[i + 1]);
}
