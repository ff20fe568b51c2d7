import { COSMETIC_BY_ID } from '../../src/core/tables/cosmetics';
import { PROJECTS, projectCost, WONDERS, wonderCost } from '../../src/core/tables/wonders';
import type { City } from '../../src/core/types/city';
import { arenaChampions } from '../../src/game/battles/arena';
import { dailyNext } from '../../src/game/goals/claims';
import { missionMaxTeam } from '../../src/game/missions/missions';
import { redoWaits } from '../../src/game/step/awaygold';
import { noteHad } from '../../src/settings/pastimes';
import { type Agenda, agendaOf } from '../../src/windows/advice/agenda';
import { bestMission, freeCrew, hearthOffers, MISSIONS } from '../../src/windows/advice/chores';
import { DEAR_PRICES } from '../../src/windows/advice/look';
import { enterRoom, today } from '../../src/windows/advice/rooms';
import type { Step } from '../../src/windows/advice/steps';
import { answers, give, type Listener, order } from './lord';
import type { Order } from './wishes';

/** A lord who does what the golden button says, and nothing else: he presses the button that is ringed at the end of its way. */

const cheapest = <T extends { readonly id: string }>(rows: readonly T[], cost: (row: T) => number): string =>
  rows.reduce((best, row) => (cost(row) < cost(best) ? row : best)).id;

function sendBest(root: City, city: City): Order | null {
  const { until = Number.POSITIVE_INFINITY } = redoWaits(root) ?? {};
  const mission = bestMission(city, until - root.time);
  if (!mission) return null;
  const team = freeCrew(city, mission).sort((a, b) => b.level - a.level);
  const ids = team.slice(0, missionMaxTeam(city, mission)).map(({ id }) => id);
  return order('misSend', mission.id, ids);
}

/** What the last button of a step orders; null where there is only something to see. */
function orderOf(root: City, city: City, { key, way, cost }: Step): Order | null {
  if (key === MISSIONS) return sendBest(root, city);
  const [what = '', id = ''] = key.split(':');
  const [v = '', ...more] = way.v.split(':');
  switch (what) {
    case 'build':
      return order('build', Number(v), id);
    case 'raise':
      return order('upgrade', Number(id));
    case 'finish':
      return order('finishNow', Number(id));
    case 'zone':
      return order('unlock', Number(id));
    case 'boss':
      return order('bounty', Number(id), cost);
    case 'lair':
      return order('lairBounty');
    case 'gate':
      return order('tzOpen', Number(v), 0);
    case 'gates':
      return order('gates');
    case 'rule':
    case 'left':
      return order('zRule', Number(id), 0, 0);
    case 'wall':
      return order('wallFix');
    case 'wallUp':
      return order('wallUp');
    case 'room':
      return order('demolish', Number(id));
    case 'warp':
      return order('warpAll', id.split(',').map(Number));
    case 'found':
      return order('found', 'coast');
    case 'inn':
      return order('innOk', city.innQ?.[0]?.id);
    case 'crier':
      return order('edict', 'recruit');
    case 'festival':
      return order('edict', 'festival');
    case 'war':
    case 'long':
    case 'grand':
      return order('edict', what);
    case 'price':
      return order('price', Number(v));
    case 'gear':
      return order('gear', ...(id ? [Number(id)] : []));
    case 'merchant':
      return order('evChoice', 0);
    case 'drill':
    case 'library':
      return order('project', v, ...more);
    case 'mood':
      return city.priceMul > DEAR_PRICES ? order('price', 1) : order('tax', 0.1);
    case 'ad':
      return order('announce', id);
    case 'offer':
      return order('offer', v, ...more.map(Number));
    case 'chest':
      return order('openChest', Number(v));
    case 'speed':
      return order('dSkip', (root.daily?.inv?.h1 ?? 0) >= 1 ? 'h1' : 'h6', Number(v));
    case 'medals':
      return order('ptUp', hearthOffers(city)[0]);
    case 'see':
      enterRoom(city, v);
      return null;
    case 'pastime':
      noteHad(key, today(city));
      return null;
    case 'champions':
      return order('pick', arenaChampions(city)[0]?.id);
    case 'match':
      return order('arenaSeen');
    case 'focus':
      return order('focus', Number(v), ...more);
    case 'use':
      return order('useGood', v, ...more.map(Number));
    case 'projects':
      return order(
        'project',
        cheapest(PROJECTS, (one) => projectCost(one, city.projects[one.id] ?? 0)),
        'a',
      );
    case 'wonder':
      return order(
        'wonder',
        // A finished one costs nothing more, and is refused.
        cheapest(WONDERS, ({ id: one }) => wonderCost(root, one) || Number.POSITIVE_INFINITY),
      );
    case 'ore':
      return order('minePrim', Number(v));
    // There is only something to see, or it takes a server with other lords.
    case 'look':
    case 'watch':
    case 'fight':
    case 'giant':
    case 'city':
    case 'story':
    case 'land':
    case 'prey':
    case 'abyss':
      return null;
    default:
      throw new Error(`Nobody has told this lord what to press for "${key}".`);
  }
}

/** Takes all that lies ready; the wheel is there, too. */
function takeGifts(root: City, listen: Listener): boolean {
  let taken = give(root, root, order('dSpin'), listen);
  for (let claim = dailyNext(root); claim; claim = dailyNext(root)) {
    const { k, i } = claim;
    if (!give(root, root, i === undefined ? order(k) : order(k, i), listen)) break;
    taken = true;
  }
  return taken;
}

/** Puts on all that is new; closing that window he has seen it. */
function tryOn(root: City, listen: Listener): boolean {
  for (const id of root.cosm.new ?? []) give(root, root, order('cosmSel', COSMETIC_BY_ID[id]?.slot, id), listen);
  return give(root, root, order('cosmSeen'), listen);
}

/** What a step's last button does. False when there was nothing to press. */
function press(root: City, city: City, step: Step, listen: Listener): boolean {
  if (step.key === 'daily') return takeGifts(root, listen);
  if (step.key === 'wear') return tryOn(root, listen);
  const pressed = orderOf(root, city, step);
  // Only the old city sends somebody over.
  const asked = step.key.startsWith('warp:') ? root : city;
  return pressed !== null && give(root, asked, pressed, listen);
}

/** What he has before his eyes in each of his cities. */
const shown = new WeakMap<City, Agenda>();

/** What his golden button says in this city by now, and what comes after it. */
export function agendaNow(city: City): Agenda {
  const agenda = agendaOf(city, shown.get(city), false);
  shown.set(city, agenda);
  return agenda;
}

/** One look at a city: answers its story and presses once; `hear` is told what. False when there was nothing to press. */
export function follow(root: City, city: City, listen: Listener, hear?: (step: Step) => void): boolean {
  answers(root, city, listen);
  const [step] = agendaNow(city).steps;
  if (!step || !press(root, city, step, listen)) return false;
  hear?.(step);
  return true;
}
