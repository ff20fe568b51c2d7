import { housingCap } from '../../core/formulas/cityrules';
import { effLevel, rootOf, xpToNext } from '../../core/formulas/formulas';
import { heroScore } from '../../core/formulas/heropower';
import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { rand, randPick } from '../../core/rand';
import { called, said, type Words, words } from '../../core/said';
import { buildingLevel, isRealm, livingHeroes } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID, CLASSES } from '../../core/tables/classes';
import { xpLevel } from '../../core/tables/goods';
import { firstName } from '../../core/tables/names';
import { shopTierCap, WEAPON_TIER_PRICE } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City, CityEvent } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { countGear, gainXp } from '../heroes/gain';
import { visitorArrives } from '../hunt/visitor';
import { withCity } from '../step/withcity';
import { addNewHero } from '../town/economy';
import { bookIncome } from '../town/purse';
import {
  type ChoiceRow,
  type CityEventKind,
  cheer,
  cheerAll,
  costs,
  drawTwo,
  eventCost,
  eventPrice,
  fullNameAt,
  GEAR_MAX,
  heroAt,
  nameAt,
  presentHeroes,
  settled,
  storedCost,
  story,
  tens,
  topLevel,
} from './eventkit';
import { grantRelic } from './rewards';

/** Small stories that come to the city and ask the lord for an answer. */

// The stories

/** Fame for how the lord has dealt with it, as the text tells it. */
function renown(city: City, fame: number): { fame: number } {
  city.fameBonus += fame;
  return { fame };
}
/** What a plague that nobody cures takes of health and mood. */
const PLAGUE = { hp: 0.4, mood: 10 } as const;

/** How an answer turns out is settled when the event comes: told once, it stays so, should the answer be given again. */
const luckIn = (city: City, { rng }: CityEvent): Pick<City, 'rng'> => (rng === undefined ? city : { rng });

/** What the city's own smith takes for the same weapons; 0 when he doesn't sell all of them. */
function smithPrice(city: City, event: CityEvent): number {
  const best = shopTierCap(effLevel(city, 'blacksmith'));
  let sum = 0;
  for (let i = 0; i < (event.heroes?.length ?? 0); i++) {
    const { weapon = 0 } = heroAt(city, event, i) ?? {};
    if (weapon >= best) return 0;
    sum += (WEAPON_TIER_PRICE[weapon + 1] ?? 0) * city.priceMul;
  }
  return Math.round(sum);
}

const CARAVAN_FOUND = 0.7;
const caravanPrize = (city: City): number => 3 * eventPrice(city, 1.5, 150);

/**
 * The travelling merchant asks more than the city's own smith takes; a search costs more than it brings on average, or a gang more than
 * it would get.
 */
export function isOverpriced(city: City, event: CityEvent, cost: number): boolean {
  if (event.id === 'thieves') return cost > (1 - catchChance(city)) * PLUNDER * city.treasury;
  if (event.id === 'caravan') return cost > CARAVAN_FOUND * caravanPrize(city);
  const own = event.id === 'merchant' ? smithPrice(city, event) : 0;
  return own > 0 && cost > own;
}

const merchant = story('merchant', '🐪', (say) => ({
  weight: (city) => (buildingLevel(city, 'blacksmith') > 0 ? 1 : 0),
  setup: (city, event) => {
    const heroes = presentHeroes(city).filter(({ weapon }) => weapon < GEAR_MAX);
    heroes.sort((a, b) => b.level - a.level || a.id - b.id);
    event.heroes = heroes.slice(0, 3).map(({ id }) => id);
    return costs(2.5, 200)(city, event) && heroes.length > 0;
  },
  text: (city, event) => {
    const smith = smithPrice(city, event);
    const text = say('text', { n: event.heroes?.length ?? 0 });
    return smith > 0 ? words`${text} ${say('smith', { gold: smith })}` : text;
  },
  choices: [
    {
      label: () => say('buy'),
      cost: storedCost,
      apply: (city, event) => {
        for (let i = 0; i < (event.heroes?.length ?? 0); i++) {
          const hero = heroAt(city, event, i);
          if (!hero || hero.weapon >= GEAR_MAX) continue;
          hero.weapon++;
          countGear(city);
          cheer(hero, 10);
        }
        return say('buyRes');
      },
    },
    { label: () => say('decline'), apply: () => say('declineRes') },
  ],
}));

const famous = story('famous', '🌟', (say) => ({
  weight: (city) => (!isRealm(city) && livingHeroes(city) >= 4 ? 1 : 0),
  setup: (city, event) => {
    const level = Math.max(3, Math.round(topLevel(city) * (0.85 + rand(city) * 0.2)));
    event.level = level;
    event.cls = randPick(city, CLASSES).id;
    event.cost = tens(150 + level * level * 6);
    return true;
  },
  text: (city, { cls = '', level }) => {
    const row = CLASS_BY_ID[cls];
    const text = say('text', { icon: row?.icon ?? '', cls: called(row), level: level ?? 1 });
    return livingHeroes(city) < housingCap(city) ? text : words`${text} ${say('full')}`;
  },
  choices: [
    {
      label: () => say('invite'),
      cost: storedCost,
      apply: (city, { level = 3, cls }) => {
        const hero = withCity(city, () => addNewHero(city, level, cls));
        hero.happiness = 80;
        heroNote(city, hero, say('note'));
        city.totals.arrived++;
        return say('inviteRes', { name: hero.name, level });
      },
    },
    { label: () => say('refuse'), apply: () => say('refuseRes') },
  ],
}));

/** The part of the treasury that a gang takes when the heroes don't catch it. */
const PLUNDER = 0.12;

/** How likely they catch it: by how many strong ones are there. */
function catchChance(city: City): number {
  const least = 0.7 * topLevel(city);
  const hunters = presentHeroes(city).filter(({ level }) => level >= least).length;
  return Math.min(0.85, 0.35 + 0.08 * hunters);
}

const thieves = story('thieves', '🦹', (say) => ({
  weight: ({ treasury }) => (treasury > 300 ? 1 : 0),
  setup: (city, event) => {
    event.cost = tens(city.treasury * 0.06) + 50;
    return true;
  },
  text: (_city, { cost = 0 }) => say('text', { cost, pct: percent(PLUNDER) }),
  choices: [
    { label: () => say('pay'), cost: storedCost, apply: () => say('payRes') },
    {
      label: (city) => say('chase', { n: percent(catchChance(city)) }),
      pick: () => say('chasePick'),
      apply: (city, event) => {
        if (rand(luckIn(city, event)) < catchChance(city)) {
          cheerAll(presentHeroes(city), 4);
          return say('chaseWin', renown(city, 6));
        }
        const lost = Math.round(Math.max(0, city.treasury) * PLUNDER);
        city.treasury -= lost;
        // A raid that is on counts only what its own raiders take.
        if (!city.raid.active) city.raid.stolen += lost;
        return { bad: say('chaseLose', { lost }) };
      },
    },
  ],
}));

/** What a feast adds to each hero's mood, and to the city's fame. */
const FEAST = { n: 15, fame: 5 } as const;

const feast = story('feast', '🍖', (say) => ({
  weight: () => 1,
  setup: costs(1.5, 120),
  text: () => say('text', FEAST),
  choices: [
    {
      label: () => say('hold'),
      cost: storedCost,
      apply: (city) => {
        cheerAll(settled(city), FEAST.n);
        return say('holdRes', renown(city, FEAST.fame));
      },
    },
    {
      label: () => say('skip'),
      apply: (city) => {
        cheerAll(settled(city), -6);
        return { bad: say('skipRes') };
      },
    },
  ],
}));

const hasHealers = (city: City): boolean => buildingLevel(city, 'temple') >= 3;

const plague = story('plague', '🤒', (say) => ({
  weight: (city) => (livingHeroes(city) >= 6 ? 0.7 : 0),
  setup: (city, event) => {
    event.cost = tens(eventCost(city, 2, 150) / (hasHealers(city) ? 2 : 1));
    return true;
  },
  text: (city) => say(hasHealers(city) ? 'textTemple' : 'text'),
  choices: [
    {
      label: () => say('cure'),
      cost: storedCost,
      apply: (city) => {
        for (const hero of presentHeroes(city)) hero.hp = heroMaxHp(city, hero);
        return say('cureRes');
      },
    },
    {
      label: () => say('wait'),
      apply: (city) => {
        const heroes = presentHeroes(city);
        for (const hero of heroes) hero.hp = Math.max(1, hero.hp - PLAGUE.hp * heroMaxHp(city, hero));
        cheerAll(heroes, -PLAGUE.mood);
        return { bad: say('waitRes', { hp: percent(PLAGUE.hp), mood: PLAGUE.mood }) };
      },
    },
  ],
}));

const openZones = (city: City): number[] => city.zones.flatMap(({ unlocked }, zone) => (unlocked ? [zone] : []));
const zoneCalled = (city: City, zone = 0): Words => called(cityZones(city)[zone]);

const caravan = story('caravan', '🧭', (say) => ({
  weight: (city) => (openZones(city).length >= 2 ? 1 : 0),
  setup: (city, event) => {
    event.zone = randPick(city, openZones(city));
    return costs(1.5, 150)(city, event);
  },
  text: (city, { zone }) => say('text', { zone: zoneCalled(city, zone), prize: caravanPrize(city) }),
  choices: [
    {
      label: () => say('search'),
      cost: storedCost,
      apply: (city, event) => {
        if (rand(luckIn(city, event)) >= CARAVAN_FOUND) return { bad: say('notFound') };
        const prize = caravanPrize(city);
        city.treasury += prize;
        return say('found', { prize, ...renown(city, 4) });
      },
    },
    { label: () => say('ignore'), apply: () => say('ignoreRes') },
  ],
}));

const quarrel = story('quarrel', '😤', (say) => {
  const sideWith = (place: 0 | 1): ChoiceRow => ({
    label: (city, event) => say('right', { name: nameAt(city, event, place) }),
    apply: (city, event) => {
      cheer(heroAt(city, event, place), 20);
      cheer(heroAt(city, event, 1 - place), -15);
      return say('rightRes', { winner: fullNameAt(city, event, place), loser: fullNameAt(city, event, 1 - place) });
    },
  });
  return {
    hide: true,
    weight: (city) => (presentHeroes(city).length >= 4 ? 1 : 0),
    setup: (city, event) => {
      if (!drawTwo(city, event, presentHeroes(city))) return false;
      const levels = (heroAt(city, event, 0)?.level ?? 0) + (heroAt(city, event, 1)?.level ?? 0);
      event.cost = tens(30 + levels * 8);
      return true;
    },
    text: (city, event) =>
      say(city.totals.bosses > 0 ? 'textBoss' : 'textHunt', {
        a: fullNameAt(city, event, 0),
        b: fullNameAt(city, event, 1),
      }),
    choices: [
      sideWith(0),
      sideWith(1),
      {
        label: (_city, { cost = 0 }) => say('fine', { cost }),
        apply: (city, event) => {
          cheer(heroAt(city, event, 0), -6);
          cheer(heroAt(city, event, 1), -6);
          city.treasury += event.cost ?? 0;
          return say('fineRes', { cost: event.cost ?? 0 });
        },
      },
    ],
  };
});

const learn = (city: City, hero: Hero, share: number): void =>
  gainXp(city, hero, share * xpToNext(xpLevel(hero.level), isRealm(city)));

const scholar = story('scholar', '📜', (say) => ({
  weight: (city) => (livingHeroes(city) >= 5 ? 0.8 : 0),
  setup: costs(2, 180),
  choices: [
    {
      label: () => say('teach'),
      cost: storedCost,
      apply: (city) => {
        const heroes = settled(city);
        const mean = heroes.reduce((sum, { level }) => sum + level, 0) / Math.max(1, heroes.length);
        const pupils = heroes.filter(({ level }) => level <= mean);
        for (const hero of pupils) learn(city, hero, 0.6);
        return say('teachRes', { n: pupils.length });
      },
    },
    { label: () => say('decline'), apply: () => say('declineRes') },
  ],
}));

const duel = story('duel', '🤺', (say) => ({
  weight: (city) => (buildingLevel(city, 'arena') > 0 && presentHeroes(city).length >= 4 ? 0.9 : 0),
  setup: (city, event) => {
    const best = presentHeroes(city)
      .map((hero) => ({ hero, score: heroScore(city, hero) }))
      .sort((a, b) => b.score - a.score || a.hero.id - b.hero.id)
      .slice(0, 4)
      .map(({ hero }) => hero);
    event.cost = eventPrice(city, 1, 100);
    return drawTwo(city, event, best);
  },
  text: (city, event) => say('text', { a: nameAt(city, event, 0), b: nameAt(city, event, 1) }),
  choices: [
    {
      label: (_city, { cost = 0 }) => say('allow', { cost }),
      pick: () => say('allowPick'),
      apply: (city, event) => {
        const [a, b] = [heroAt(city, event, 0), heroAt(city, event, 1)];
        if (!a || !b) return say('gone');
        const [powerA, powerB] = [Math.sqrt(heroScore(city, a)), Math.sqrt(heroScore(city, b))];
        const [winner, loser] = rand(luckIn(city, event)) < powerA / (powerA + powerB) ? [a, b] : [b, a];
        learn(city, winner, 0.3);
        cheer(winner, 15);
        winner.arenaWins++;
        heroNote(city, winner, say('note', { loser: firstName(loser.name) }));
        loser.hp = Math.max(1, 0.15 * loser.hp);
        cheer(loser, -5);
        const cost = event.cost ?? 0;
        city.treasury += cost;
        bookIncome(city, cost);
        return say('win', { winner: firstName(winner.name), cost, ...renown(city, 3) });
      },
    },
    {
      label: () => say('ban'),
      apply: (city, event) => {
        cheer(heroAt(city, event, 0), -8);
        cheer(heroAt(city, event, 1), -8);
        return { bad: say('banRes') };
      },
    },
  ],
}));

const orphans = story('orphans', '🧒', (say) => ({
  weight: ({ time }) => (time > 900 ? 0.8 : 0),
  setup: costs(1, 100),
  choices: [
    {
      label: () => say('donate'),
      cost: storedCost,
      apply: (city) => {
        cheerAll(settled(city), 6);
        return say('donateRes', renown(city, 4));
      },
    },
    {
      label: () => say('refuse'),
      apply: (city) => {
        const touched = settled(city).filter(({ trait }) => trait === 'brave' || trait === 'cautious');
        cheerAll(touched, -4);
        return { bad: say('refuseRes') };
      },
    },
  ],
}));

const stranger = story('stranger', '🧙', (say) => ({
  weight: ({ time, treasury }) => (time > 1500 && treasury > 500 ? 0.6 : 0),
  setup: costs(3, 300),
  text: (_city, { cost = 0 }) => say('text', { cost }),
  choices: [
    {
      label: () => say('buy'),
      cost: storedCost,
      apply: (city, event) => {
        const luck = luckIn(city, event);
        const x = rand(luck);
        if (x < 0.35 && grantRelic(city, say('relicWhy'), luck)) return say('relic');
        if (x >= 0.75) return { bad: say('stone') };
        const prize = 2 * eventPrice(city, 3, 300);
        city.treasury += prize;
        return say('gold', { prize });
      },
    },
    { label: () => say('distrust'), apply: () => say('distrustRes') },
  ],
}));

const killPace = (city: City, { kills, joined }: Hero): number => kills / Math.max(1, city.time - joined);

const sponsor = story('sponsor', '🎗️', (say) => ({
  weight: (city) => (buildingLevel(city, 'armorer') > 0 && presentHeroes(city).length >= 5 ? 0.8 : 0),
  setup: (city, event) => {
    const cap = Math.min(GEAR_MAX, buildingLevel(city, 'armorer') + 1);
    const heroes = presentHeroes(city).filter(({ armor }) => armor < cap);
    heroes.sort((a, b) => killPace(city, b) - killPace(city, a) || a.id - b.id);
    if (!heroes[0]) return false;
    event.heroes = [heroes[0].id];
    return costs(1.2, 120)(city, event);
  },
  text: (city, event) => {
    const hero = heroAt(city, event);
    if (!hero) return say('textAnon');
    const { cls, name, level } = hero;
    return say('text', { icon: CLASS_BY_ID[cls]?.icon ?? '', name: firstName(name), level });
  },
  choices: [
    {
      label: () => say('back'),
      cost: storedCost,
      apply: (city, event) => {
        const hero = heroAt(city, event);
        if (!hero) return { bad: say('left') };
        const health = hero.hp / heroMaxHp(city, hero);
        if (hero.armor < GEAR_MAX) {
          hero.armor++;
          countGear(city);
        }
        hero.hp = health * heroMaxHp(city, hero);
        hero.happiness = 100;
        heroNote(city, hero, say('note'));
        return say('backRes', { name: firstName(hero.name) });
      },
    },
    {
      label: () => say('decline'),
      apply: (city, event) => {
        cheer(heroAt(city, event), -10);
        return { bad: say('declineRes') };
      },
    },
  ],
}));

const VISITS = 3;

const mechguest = story('mechguest', '🤖', (say) => ({
  weight: (city) => {
    const { realm, visitor, visits, time } = city;
    if (isRealm(city) || realm || visitor || (visits ?? 0) >= VISITS || time <= 900 || livingHeroes(city) < 4) return 0;
    return visits === undefined ? 6 : 1;
  },
  choices: [
    {
      label: () => say('refuse'),
      apply: (city) => {
        // Whoever has said no isn't pressed any more.
        city.visits ??= 0;
        return say('refuseRes');
      },
    },
    {
      label: () => say('welcome'),
      apply: (city) => say('welcomeRes', { zone: zoneCalled(city, visitorArrives(city)) }),
    },
  ],
}));

export const CITY_EVENTS: readonly CityEventKind[] = [
  merchant,
  famous,
  thieves,
  feast,
  plague,
  caravan,
  quarrel,
  scholar,
  duel,
  orphans,
  stranger,
  sponsor,
  mechguest,
];
const titleWords = ({ id }: CityEventKind): Words => said(`game.events.${id}.title`);
const kindOf = (id: string): CityEventKind | undefined => CITY_EVENTS.find((kind) => kind.id === id);

// Answers

/** Who gave the answer when it wasn't the lord himself: time, his standing answer, or an empty treasury. */
type Mark = 'auto' | 'pick' | 'poor';
const MARK_TEXTS = {
  auto: 'game.events.resultAuto',
  pick: 'game.events.resultPick',
  poor: 'game.events.resultPoor',
} as const satisfies Readonly<Record<Mark, string>>;
const HIDDEN = -1;

export const eventChoiceCost = (city: City, event: CityEvent, choice: number): number =>
  kindOf(event.id)?.choices[choice]?.cost?.(city, event) ?? 0;

export function chooseEventAnswer(city: City, choice: number, mark?: Mark): string | undefined {
  const event = city.cityEvent;
  const kind = event ? kindOf(event.id) : undefined;
  if (!event || !kind) return t('game.events.none');
  const answer = kind.choices[choice];
  if (!answer) return t('game.events.badChoice');
  const cost = eventChoiceCost(city, event, choice);
  if (cost > city.treasury) return noGold(cost);
  payGold(city, cost);
  const outcome = answer.apply(city, event);
  const harm = typeof outcome === 'object' && 'bad' in outcome;
  const told = harm ? outcome.bad : outcome;
  // The price has grown since he has settled on this answer.
  const msg = mark && cost > 0 ? said('game.events.paid', { msg: told, cost }) : told;
  const news = { icon: kind.icon, title: titleWords(kind), msg };
  pushLog(city, line(mark ? MARK_TEXTS[mark] : 'game.events.result', news), harm ? 'bad' : mark ? 'info' : 'good');
  city.cityEvent = null;
}

/** The last answer of every event is free. */
const lastChoice = ({ choices }: CityEventKind): number => choices.length - 1;

/** Keeps an answer for good, -1 to hide the event, nothing to be asked again; `*` clears them all. */
export function setEventPick(root: City, city: City, id: string, choice: number | null): string | undefined {
  const picks = root.evPick ?? {};
  if (choice === null) {
    for (const known of id === '*' ? Object.keys(picks) : [id]) delete picks[known];
    return;
  }
  const kind = kindOf(id);
  if (!kind || !(choice === HIDDEN ? kind.hide : kind.choices[choice])) return t('game.events.badChoice');
  if (city.cityEvent?.id === id) {
    if (choice === HIDDEN) {
      city.cityEvent = null;
      pushLog(city, line('game.events.hidden', { icon: kind.icon, title: titleWords(kind) }), 'info');
    } else {
      const refusal = chooseEventAnswer(city, choice);
      if (refusal) return refusal;
    }
  }
  picks[id] = choice;
  root.evPick = picks;
  if (root.realm) root.realm.evPick = picks;
}

// How they come

function drawEvent(city: City): CityEventKind | undefined {
  const open: { kind: CityEventKind; weight: number }[] = [];
  let total = 0;
  for (const kind of CITY_EVENTS) {
    const barred = kind.id === city.lastEvent || city.evPick?.[kind.id] === HIDDEN;
    const weight = barred ? 0 : kind.weight(city);
    if (weight <= 0) continue;
    open.push({ kind, weight });
    total += weight;
  }
  if (open.length === 0) return undefined;
  let x = rand(city) * total;
  for (const { kind, weight } of open) {
    x -= weight;
    if (x <= 0) return kind;
  }
  return open.at(-1)?.kind;
}

/** Starts an event; gives it when the lord has to be asked. */
export function startCityEvent(city: City, seconds: number): CityEvent | undefined {
  const kind = drawEvent(city);
  if (!kind) return undefined;
  const event: CityEvent = { id: kind.id, until: city.time + seconds };
  if (kind.setup && !kind.setup(city, event)) return undefined;
  event.rng = city.rng;
  city.cityEvent = event;
  city.lastEvent = kind.id;
  const pick = city.evPick?.[kind.id] ?? HIDDEN;
  if (!kind.choices[pick]) return event;
  if (chooseEventAnswer(city, pick, 'pick') !== undefined) chooseEventAnswer(city, lastChoice(kind), 'poor');
  return undefined;
}

const CARD_TIME = 90;
const EVENT_GAP = [240, 420] as const;

/** The lord looks at this city, and not at his other one. */
const isOnScreen = (city: City): boolean => isRealm(city) === (rootOf(city).active === 1);

/** Monsters are at the city: nobody has eyes for anything else. */
const isAttacked = ({ raid, siege }: City): boolean => raid.active || siege?.active === true;

/** Somebody else has spoken in the card's place: that time doesn't count. */
export function lengthenCityEvent({ cityEvent }: City, seconds: number): void {
  if (cityEvent) cityEvent.until += Math.min(seconds, CARD_TIME);
}

/**
 * Answers what ran out and starts what is due. A card is there to be seen: it waits while nobody watches the city and while the
 * city is attacked, and while nobody plays none comes.
 */
export function cityEventTick(city: City, dt: number, effectsOn: boolean, quiet: boolean): CityEvent | undefined {
  const event = city.cityEvent;
  const played = effectsOn && !quiet && !isAttacked(city);
  if (event && !(played && isOnScreen(city))) {
    event.until += dt;
    return undefined;
  }
  if (!played) return undefined;
  if (event) {
    if (city.time < event.until) return undefined;
    const kind = kindOf(event.id);
    if (kind) chooseEventAnswer(city, lastChoice(kind), 'auto');
    city.cityEvent = null;
    return undefined;
  }
  city.eventTimer -= dt;
  if (city.eventTimer > 0) return undefined;
  city.eventTimer = EVENT_GAP[0] + rand(city) * (EVENT_GAP[1] - EVENT_GAP[0]);
  return startCityEvent(city, CARD_TIME);
}
