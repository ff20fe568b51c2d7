import { expect, test } from 'vitest';
import { calendarOrders } from './calendar';
import { cityOrders } from './city';
import { courtOrders } from './court';
import { leagueOrders } from './league';
import { lordOrders } from './lords';
import type { Order } from './order';
import { peopleOrders } from './people';
import { warOrders } from './war';

const tables = [cityOrders, peopleOrders, calendarOrders, courtOrders, leagueOrders, lordOrders, warOrders];

test('no order has the name of another one', () => {
  const names = tables.flatMap((table) => Object.keys(table));
  expect(names.filter((name, i) => names.indexOf(name) !== i)).toEqual([]);
});

/**
 * The arguments of every order, in the places in which they travel. Buttons (`data-v="3:smith"`) and orders that the server
 * has stored name none of them: whoever puts another one first lets both do something else. So a line only grows at its
 * end, and what is added there must be right for older orders that lack it.
 */
const PLACES = `
  found: place
  warpHold: hero
  warpSend: hero
  warpAll: heroes
  build: plot, kind
  upgrade: plot
  demolish: plot
  cancelBuild: plot
  finishNow: plot
  move: from, to
  focus: plot, focus
  unlock: zone
  bounty: zone, gold
  grandBounty: zone
  lairBounty:
  skyCap: cap, zone
  zRule: zone, mode, cap
  zPick: zone, heroes
  zMoon: on
  wallUp:
  wallFix:
  gates:
  secFix: section
  moatUp:
  spikeUp:
  oil:
  orbit:
  hireGuard:
  wonder: id
  mechSub: percent
  mechSale: on
  minePrim: percent
  casino: fee, pot
  casFund: gold
  tesis: hex, kind
  tesisYik: hex
  setActive: city
  _site: x, y
  _terr: land
  edict: id
  project: id, branch
  gift: hero
  gear: hero, read
  meet: hero
  retire: hero
  tax: rate
  price: factor
  offer: good, direction
  announce: good
  useGood: good, hero, n
  pick: hero
  arenaSeen:
  assault: lord
  misSend: mission, heroes
  misRush: mission
  misPrize: mission
  tzOpen: dungeon, prize
  evChoice: choice, event
  evPick: event, choice
  evWait: seconds
  taught: lessons
  ptMake: heroes
  ptUp: upgrade
  ptDrop: party
  ptLead: party, hero
  ptKick: party, hero
  innOk: guest, gift
  innNo: guest
  innBack: guest
  newAge: confirmed
  ageWait: on, confirmed
  ageBuy: node, confirmed
  title: id
  cosmSel: slot, id
  cosGold: id
  cosmSeen:
  dLogin:
  dPack:
  dPack2:
  dQuest: quest
  wQuest: quest
  dChest:
  wChest:
  dSpin:
  dSkip: kind, plot
  dDouble:
  dRedo:
  openChest: hero
  lich: day
  kupQuota: n
  kupFocus: n
  kupSchema: n
  kupGoal: n
  kupSmith:
  kupWard:
  kupBridge:
  kupBuy: item
  kupLook: look
  kup: phase
  _kup: phase
  evzone: period
  _evzone: period
  _day: day, bless
  _live: event
  _season: season, awards, gems
  _gift: id, reward, tr, en, from, why, place, coins
  _gem: id, kind, value, paid
  _xbEnd: time
  kkOpen:
  kkUp:
  kkWs:
  kkTUp: kind
  kkSet: layout
  kkGuards: guards
  kkPlan: slot, save
  kkDraw: half
  kkRate: percent
  kkLook: look
  kkTm: team
  _kkLock: seconds, foe
  _kkAn: seconds, foe
  _kkSg: battle, foe
  _kkBond: defender, foe
  _kkHit: foe, stars, share, loss, hurt, until, now, spare, battle
  _kkWin: win
  _kkPay: gold
  _kkPrize: period, league, rank, heroes
  pvpTeam: heroes
  pvpTac: tactic
  _pvpGo:
  _pvpRes: result
  _pvpPay: minutes, least, read
  _glad: hero
  _heal: until
  _hills: share
  _due: night, due
  _title: title, until
  _keep: great, sister, bonus
  _keepDue:
  _keepHurt: keep, heroes, until
  _keepStay: keep, why
  _keepSeal: hero
  _keepKadim: keep, boss, heroes
  digNotice: wage
  digCancel:
  _digCall: keep, count, time
  _digBack: heroes
  _allyPay: minutes, least, kind, read
  _allyMats: id, n
  _chestPay: minutes, kind, read
  _akce: kind
  _assistAsk: plot, request
  _assist: plot, request, helper
  _scoutPay: minutes, least, foe, read, road
  _foes: names
  _fsend: id, gold, goods, to, name, road
  _carHit: direction, name, foe, by, won, loot, report, escorts, fell, at
  _caravan: direction, name, fame, robbed, load
  _xfLock: hero, sale, buyer
  _xfFree: hero, sale
  _xfPay: sale, gold, kind, name
  _xfGo: hero, sale, buyer
  _xfIn: sale, hero, gold, seller
  _xfKeep: hero, sale, gold
  _xfGain: sale, gold, kind, name
  _xfClr: sale
  _tok: n, look
  _tokMk: n, look
  _tokOff: n, look
  _cosOwn: looks
  muster: seconds, hunters
  bell: on
  _march: trip, heroes, part, foe, car
  _raidRep: trip, fallen, lock, won, foe, bounced, sleep, report, gold, moves, car, turned, unplayed, rally, loot, mates, home, tac, mul, land, stood
  _helpRep: trip, fallen, foe, attacker, report, car, won
  _raidBack: trip, loot, fame, foe, boss, car, n, off
  _raidHit: foe, part, attackers, seed, kind, helpers, bonus, bossShare, capMinutes, tactic, route, hour, attMoves, defMoves, rally, engines, peace, land, stood, had
  _bell:
  _shield: kind, read
  _unlock: now
  _wbRep: trip, fallen, damage, outcome, boss, until, gold, report, left
  _wbPrize: boss, gold, mats, relic, hero, titan, fame, rank, fall, coins
  _abyss: trip, floor, end, party, need
  _abyssEnd: trip, until
  _nestRep: raid, heroes, hurt, damage, outcome, foe, split
  _nestPrize: foe, gold, mats, ley, titan, chests, hero, capped
  _rnight: wave, hp, atk, level, seed, helpers, bonus, hurt, week
  _rnHurt: raid, heroes, until, foe
  _rnAward:
`;

test('the arguments of an order keep their places, and new ones come last', () => {
  const places = new Map(Array.from(PLACES.matchAll(/(\w+):(.*)/g), ([, name, list = '']) => [name, list.trim()]));
  const wrong = tables
    .flatMap((table): [string, Order][] => Object.entries(table))
    .flatMap(([name, { fields }]) => {
      const [was, is] = [places.get(name), Object.keys(fields).join(', ')];
      if (was === is) return [];
      if (was === undefined) return [`${name} is new: add the line "${name}: ${is}" above`];
      if (is.startsWith(was)) return [`${name} has grown at its end: its line above is now "${name}: ${is}"`];
      return [`${name} takes (${is}), but buttons and stored orders bring (${was}): put them back, new ones last`];
    });
  expect(wrong).toEqual([]);
});
