/*
 * Settles what a hero does once his walk is over. The kind of his goal picks a handler from a
 * table, and the handler reads the details it needs from the same goal, such as the plot, the item
 * or the partner. Simple errands do their business first and then keep him busy for some seconds;
 * others mark him as away, hunting or gone, send him back to town, or hand him over to the module
 * in charge. Weddings and rallies also depend on who else has arrived.
 */
import { effLevel } from '../../core/formulas/formulas';
import { rand, randRange } from '../../core/rand';
import { backToTown } from '../../core/state/hero';
import type { Errand } from '../../core/tables/errands';
import { funFee, lootSaleRate } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroStoneGift } from '../court/court';
import { enterDepths } from '../hunt/depths';
import { facePoint } from '../step/facing';
import { sellAtStall } from '../town/bazaar';
import { gambleAtCasino } from '../town/casino';
import { sellLoot } from '../town/economy';
import { stewardBuys } from '../town/goods';
import { homeArrive, leaveHome, porchArrive } from '../town/homes';
import { heroPays } from '../town/purse';
import { heroBuy } from '../town/shopping';
import { dropMarriage, wedCouple } from '../town/weddings';
import { visitMechworks } from './mech';
import { partyRallyWait } from './partyinfo';
import { NO_END, payForBed, startSleep } from './sleep';
import { warpOut } from './warp';

/** What a hero does where his errand took him. */

const FUN_TIME = 240;
const STALL_TIME = [4, 9] as const;
const WEDDING_WAIT = 240;

function stay(hero: Hero, seconds: number): void {
  hero.state = 'busy';
  hero.timer = seconds;
}

function sell(city: City, hero: Hero): void {
  sellLoot(city, hero);
  if (city.kk) heroStoneGift(city, hero, lootSaleRate(effLevel(city, 'market')));
  stay(hero, 1.2);
}

function keepStall(city: City, hero: Hero): void {
  const { i = -1 } = hero.goal;
  sellAtStall(city, hero, i);
  // He stands before his wares and looks out for customers.
  facePoint(hero, 0, 0);
  stay(hero, randRange(city, ...STALL_TIME));
}

function haveFun(city: City, hero: Hero): void {
  heroPays(city, hero, funFee(hero.level) * city.priceMul, hero.goal.plot ?? -1, 'service');
  hero.funTime = FUN_TIME;
  stay(hero, 4);
}

function buy(city: City, hero: Hero): void {
  const { item = '', plot = -1 } = hero.goal;
  // Both calls give the seconds he spends there; where that is 0 or nothing, he stays for 1.5.
  const seconds = item === 'mech' ? visitMechworks(city, hero, plot) : heroBuy(city, hero, item, plot, city.priceMul);
  stay(hero, seconds || 1.5);
}

function hunt(hero: Hero): void {
  hero.state = 'hunting';
  hero.zone = hero.goal.zone ?? 0;
  // No foe is chosen yet, and a target left from an earlier hunt must not carry over.
  hero.target = -1;
}

function leave(city: City, hero: Hero): void {
  dropMarriage(city, hero);
  leaveHome(city, hero);
  // He isn't taken out of the city's list here. This state marks him, and code that looks for an
  // heir or for a user of a chest passes him over by it.
  hero.state = 'gone';
  city.totals.left++;
}

function dig(hero: Hero): void {
  if (hero.dig) hero.state = 'away';
  else backToTown(hero);
}

/** Missions and dungeon runs: he waits for the others, or the team is off. */
function joinTeam(hero: Hero): void {
  // With `go` set the team is off and he leaves at once; without it he is kept busy with no end of
  // his own until something else moves him on.
  if (hero.goal.go) hero.state = 'away';
  else stay(hero, NO_END);
}

function enterCubeGate(city: City, hero: Hero): void {
  // Only a hero the current run waits for goes in. His goal is replaced, so that it now says he is
  // under way; whoever comes without being expected returns to town.
  if (city.kup?.run?.wait.includes(hero.id)) {
    hero.state = 'away';
    hero.goal = { k: 'kup', go: true };
    return;
  }
  if (hero.mis === -2) hero.mis = undefined;
  backToTown(hero);
}

function rally(city: City, hero: Hero): void {
  const party = city.parties?.find(({ id }) => id === hero.party);
  // The party may have broken up or already been given somewhere to go while he walked; then there
  // is nothing left to wait for.
  if (!party || party.z !== undefined || party.dg !== undefined || party.ab !== undefined) {
    backToTown(hero);
    return;
  }
  stay(hero, NO_END);
  // The first to arrive sets the time, and later ones leave it alone. With a wait of 30, arrivals
  // at 1000 and 1010 both leave it at 1030.
  party.ready ??= city.time + partyRallyWait(city);
}

function meetAtChapel(city: City, hero: Hero): void {
  const { id, plot = -1 } = hero.goal;
  const partner = city.heroes.find((other) => other.id === id);
  // Torn down while they were on their way: both are called again once there is another one.
  if (city.plots[plot]?.type !== 'chapel') {
    backToTown(hero);
    // The partner may already be standing there and would otherwise wait out his time for a
    // wedding that can't take place.
    if (partner?.goal.k === 'wed' && partner.state === 'busy') backToTown(partner);
    return;
  }
  // The goals must point at each other. So the first of the two finds nobody waiting and stays,
  // and the second one's arrival starts the wedding.
  const waits = partner?.state === 'busy' && partner.goal.k === 'wed' && partner.goal.id === hero.id;
  if (partner && waits && city.wed && hero.sp === undefined && partner.sp === undefined) {
    wedCouple(city, city.wed, hero, partner, plot);
  } else stay(hero, WEDDING_WAIT);
}

const ARRIVALS: Readonly<Record<Errand, (city: City, hero: Hero) => void>> = {
  // Between half a second and two and a half: a draw of 0.5 gives 1.5.
  idle: (city, hero) => stay(hero, 0.5 + 2 * rand(city)),
  sell,
  trade: (city, hero) => {
    stewardBuys(city, hero);
    stay(hero, 1.5);
  },
  stall: keepStall,
  rest: (city, hero) => {
    payForBed(city, hero);
    stay(hero, 999);
  },
  sleep: startSleep,
  home: homeArrive,
  porch: porchArrive,
  fun: haveFun,
  gamble: gambleAtCasino,
  buy,
  zone: (_city, hero) => hunt(hero),
  mine: enterDepths,
  defend: (_city, hero) => backToTown(hero),
  leave,
  warp: warpOut,
  raid: (_city, hero) => {
    hero.state = 'away';
  },
  dig: (_city, hero) => dig(hero),
  tz: (_city, hero) => joinTeam(hero),
  mission: (_city, hero) => joinTeam(hero),
  kup: enterCubeGate,
  rally,
  wed: meetAtChapel,
};

/** A walking hero has reached the end of his path. */
export function arriveAtGoal(city: City, hero: Hero): void {
  ARRIVALS[hero.goal.k](city, hero);
}
