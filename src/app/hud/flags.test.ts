import '../news/testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import { HUNT_SLOT_MS } from '../../core/calendar';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import type { News } from '../../core/types/news';
import { isOutcome } from '../../game/news/situations';
import { flagPressed, standing } from '../../game/news/turns';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import { buttonOf } from '../../windows/action';
import { flagHtml } from '../../windows/kit/flag';
import { putOnTop } from '../../windows/window';
import { frameActions } from '../actions/frame';
import { begin, game, pass, realm, root, shell, stage, ui } from '../news/testpage';
import { ALL, isListed, stayOpen } from './dangerline';
import { sceneOf } from './scene';

/** What he reads of each situation, wherever he is, and after how many seconds. */

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

const PLACES: Readonly<Record<string, () => void>> = {
  city() {},
  window() {
    game.covered = true;
  },
  map() {
    game.covered = true;
    Object.assign(document, { getElementById: (id: string) => (id === 'world' ? {} : null) });
  },
  room() {
    game.covered = true;
    stage.room = { el: { id: 'axw' } };
  },
  visit() {
    ui.watching = 'Finn';
  },
};

const raid = (id: number, minutes: number): WarMarch => ({
  id,
  kind: 'raid',
  state: 'out',
  from: 2,
  fromName: 'Kara',
  to: 1,
  toName: 'Home',
  part: 'treasury',
  n: 3,
  depart: Date.now(),
  arrive: Date.now() + minutes * MINUTE_MS,
});
const comes = (more: Partial<WarState>): void => {
  ui.war = { me: 1, now: Date.now(), marches: [], ...more };
};
const raiders = (): void => {
  Object.assign(realm.raid, { active: true, count: 4, stolen: 0, sk: 0 });
};
const ENDED: News = { k: 'rally', rank: 'moment', title: 'Rally', text: 'won' };
const GATE: News = { k: 'gate', rank: 'alarm', w: 1, text: 'Gate' };

const robbed = (minutes = 5, gold = 0, id = 3): NonNullable<WarState['robbers']> => [
  { id, car: 1, byName: 'Ivo', arrive: Date.now() + minutes * MINUTE_MS, load: { gold, goods: {} } },
];
function raidAndAlly(): void {
  const marches = [raid(1, 10)];
  comes({ marches });
  const allyIn = [{ id: 9, to: 3, toName: 'Lena', fromName: 'Ivo', arrive: Date.now() + 11 * MINUTE_MS }];
  game.next = { at: realm.time + 12, run: () => comes({ marches, allyIn }) };
}
function battleAndSmallNews(): void {
  const field: Partial<FieldEntry> = { id: 5, hill: -1, state: 'open', at: Date.now() + 30_000, my: [1] };
  Object.assign(ui.windows, { pvp: { fields: () => [field] } });
  comes({ hour: { on: true, to: Date.now() + 60 * MINUTE_MS } as WarState['hour'] });
  ui.tell({ k: 'title', rank: 'joy', w: 1, text: 'Title' });
  ui.tell({ k: 'built', rank: 'word', w: 1, text: 'Built' });
}
function battleAndRaid(): void {
  battleAndSmallNews();
  comes({ marches: [raid(1, 10)] });
}
function joyAndRaid(): void {
  ui.tell({ k: 'title', rank: 'joy', w: 1, text: 'Title' });
  game.next = { at: realm.time + 2, run: () => comes({ marches: [raid(1, 10)] }) };
}
/** Allies gather for a while only. */
function allyGathers(marches: WarMarch[] = [], minutes = 10): void {
  const rally = {
    id: 7,
    state: 'gather',
    by: 2,
    byName: 'Ivo',
    toName: 'Mert',
    players: 1,
    end: Date.now() + minutes * MINUTE_MS,
  };
  comes({ marches, rallies: [rally as WarRally] });
}
/** To join would cost him his first shield. */
function raidersAndRaidCalled(): void {
  raidersAndRally();
  const { war } = ui;
  Object.assign(war ?? {}, { newbie: true, rallies: war?.rallies?.map((rally) => ({ ...rally, part: 'treasury' })) });
}
function battleAndRally(): void {
  battleAndSmallNews();
  allyGathers();
}
function raidersAndRally(): void {
  raiders();
  allyGathers();
}
function raidAndRobber(): void {
  comes({ marches: [raid(1, 4)] });
  game.next = { at: realm.time + 12, run: () => comes({ marches: [raid(1, 4)], robbers: robbed() }) };
}
/** In its last minute nothing takes the place of the next blow, however much more another may take. */
function strikeAndRobber(): void {
  comes({ marches: [raid(1, 1)] });
  game.next = { at: realm.time + 12, run: () => comes({ marches: [raid(1, 48 / 60)], robbers: robbed(5, 1e9) }) };
}
function raidAndGate(): void {
  comes({ marches: [raid(1, 10)] });
  game.next = { at: realm.time + 3, run: () => void ui.tell(GATE) };
}
function huntAndRaid(): void {
  const end = Date.now() + HUNT_SLOT_MS - 1000;
  Object.assign(ui.windows, { social: { hunt: () => ({ open: { end } }), allyTag: () => '', hasAllies: () => false } });
  comes({ marches: [raid(1, 4)] });
}
function raidersAndRaid(): void {
  raiders();
  game.next = { at: realm.time + 5, run: () => comes({ marches: [raid(1, 10)] }) };
}
/** A fight at the walls has several stages, and the gates may fall in it. */
function raidAndRaiders(): void {
  comes({ marches: [raid(1, 10)] });
  game.next = {
    at: realm.time + 10,
    run() {
      raiders();
      Object.assign(realm, { wall: { ...realm.wall, hp: 0, broke: 1 } });
    },
  };
}
function wonAndRaid(): void {
  comes({ marches: [raid(1, 10)] });
  ui.tell(ENDED);
}

test('all dangers stay unfolded over the city until he folds them', () => {
  begin();
  let shown = '';
  ui.set = (_, html) => void (shown = html);
  comes({ marches: [raid(1, 10), raid(2, 12)], robbers: robbed() });
  pass(1000);
  const many = (): number => shown.split('class="banner').length - 1;
  expect(many()).toBe(1);
  const press = (line: string): void => buttonOf(frameActions['danger'] ?? (() => {})).run(ui, line, {} as Element);
  // Whoever unfolds one line has asked for no list, whichever comes first later.
  press('rob3:1');
  pass(1000);
  expect(many()).toBe(1);
  press(`${ALL}:1`);
  pass(3000);
  expect(many()).toBe(3);
  press('rob3:1');
  pass(1000);
  expect(many()).toBe(3);
  // As soon as one is left there is no list, and no button that would fold it.
  comes({ marches: [raid(1, 10)] });
  pass(1000);
  comes({ marches: [raid(1, 10), raid(4, 12)] });
  pass(1000);
  expect(many()).toBe(1);
});

test('a press on the name beside a danger unfolds that one, and all others stay in view as one line each', () => {
  begin();
  let shown = '';
  ui.set = (_, html) => void (shown = html);
  const press = (line = ''): void => buttonOf(frameActions['danger'] ?? (() => {})).run(ui, line, {} as Element);
  const more = (): RegExpExecArray | null => /class="more".*?data-v="(.*?)".*?>(.*?)<\/button>/.exec(shown);
  const lines = (): boolean[] => [...shown.matchAll(/class="banner[^"]*"/g)].map(([one]) => one.includes('open'));
  comes({ marches: [raid(1, 14)] });
  pass(10_000);
  press('inm1:1');
  comes({ marches: [raid(1, 14), raid(2, 14.5)] });
  pass(1000);
  press(more()?.[1]);
  pass(1000);
  expect([lines(), more()?.[2]]).toEqual([[false, true], 'Less']);
  press(more()?.[1]);
  pass(1000);
  expect(lines()).toHaveLength(1);
  // The number leads to all of them, also while they are new.
  press(`${ALL}:1`);
  pass(1000);
  expect(lines()).toEqual([false, false]);
});

test('whoever is named beside the first danger isn’t counted once more', () => {
  begin();
  PLACES['window']?.();
  let shown = '';
  ui.set = (_, html) => void (shown = html || shown);
  const reads = (): string | undefined =>
    /class="more".*?>(.*?)<\/button>/.exec(shown)?.[1]?.replace(/<.*?>/g, '').trim();
  comes({ marches: [raid(1, 14)] });
  pass(10_000);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, 'inm1:1', {} as Element);
  comes({ marches: [raid(1, 14), raid(2, 14)] });
  pass(1000);
  const named = reads();
  pass(20_000);
  expect([named, reads()]).toEqual(['⚔️ Kara', '⚔️+1']);
});

test('a danger that has unfolded by itself stays a while for what comes of a press on it, and then folds', () => {
  begin();
  let shown = '';
  ui.set = (_, html) => void (shown = html);
  comes({ marches: [raid(1, 10)] });
  const isOpenAfter = (seconds: number): boolean => {
    pass(1000 * seconds);
    return shown.includes('danger open');
  };
  expect(isOpenAfter(10)).toBe(true);
  stayOpen(ui.dangers);
  expect([isOpenAfter(6), isOpenAfter(10)]).toEqual([true, false]);
});

test('a danger that he has folded doesn’t unfold by itself when he goes elsewhere', () => {
  begin();
  let shown = '';
  ui.set = (_, html) => void (shown = html);
  comes({ marches: [raid(1, 10)] });
  pass(10_000);
  stayOpen(ui.dangers);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, 'inm1:0', {} as Element);
  pass(1000);
  const folded = !shown.includes('danger open');
  // Whatever leads on folds what else he has unfolded.
  ui.dangers.picked = { k: '', open: false };
  pass(4000);
  expect([folded, shown.includes('danger open')]).toEqual([true, false]);
});

test.each(['city', 'window', 'map', 'room'])(
  'what he has unfolded keeps its place, and all that is new is a name beside it, until he folds it: %s',
  (place) => {
    begin();
    PLACES[place]?.();
    const press = (line: string): void => buttonOf(frameActions['danger'] ?? (() => {})).run(ui, line, {} as Element);
    comes({ marches: [raid(1, 14)] });
    pass(10_000);
    press('inm1:1');
    comes({ marches: [raid(1, 14), raid(2, 4)] });
    const reads = (seconds: number): string => {
      pass(1000 * seconds);
      const { flag, beside, keeps } = ui.turns;
      const [first] = place !== 'city' && flag && !keeps ? [flag] : standing(ui.notes, sceneOf(ui));
      return [first?.k, beside?.k].join(' ');
    };
    expect([reads(2), reads(10)]).toEqual(['inm1 inm2', 'inm1 ']);
    raiders();
    ui.tell(GATE);
    const alone = place !== 'city';
    expect([reads(2), reads(10), reads(10)]).toEqual(
      alone ? ['inm1 raid', 'inm1 gate', 'inm1 '] : Array(3).fill('inm1 '),
    );
    // In its last minute the other one is named anew; over the city it has a card by then.
    expect(reads(160)).toBe(alone ? 'inm1 inm2' : 'inm1 ');
    press('inm1:0');
    expect(reads(1)).toBe(alone ? 'inm2 ' : 'inm1 ');
  },
);

test.each(['window', 'map', 'room'])('a lord’s raid in four minutes keeps its place before monsters: %s', (place) => {
  begin();
  comes({ marches: [raid(1, 4)] });
  pass(1000);
  PLACES[place]?.();
  pass(10_000);
  const hangs = new Set<string | undefined>();
  const reads = (seconds: number): void => {
    for (let s = 0; s < seconds; s++) {
      pass(1000);
      hangs.add(ui.turns.flag?.k ?? standing(ui.notes, sceneOf(ui))[0]?.k);
    }
  };
  raiders();
  ui.tell(GATE);
  reads(10);
  expect(ui.notes).toContainEqual(expect.objectContaining({ k: 'gate', spot: 'bell' }));
  Object.assign(realm.raid, { active: false, last: { t: realm.time, won: false, g: 115 } });
  reads(10);
  expect([...hangs]).toEqual(['inm1']);
  // The list behind the bell says what they have taken.
  expect(ui.notes.some((note) => isOutcome(note) && note.spot === 'bell')).toBe(true);
  // Once it is over they have their flags again.
  comes({});
  pass(1000);
  expect(ui.turns.flag?.k).toBe('gate');
  pass(8000);
  expect(ui.turns.flag).toMatchObject({ kind: 'lost' });
});

test('whoever comes back, or goes to his other city, reads first of the raid that strikes first', () => {
  begin();
  const away = (id: number, minutes: number): WarMarch => ({
    ...raid(id, minutes),
    depart: Date.now() - 2 * MINUTE_MS,
  });
  const reads = (seconds: number): string[] => {
    const hangs = new Set<string>();
    for (let s = 0; s < seconds; s++) {
      pass(1000);
      hangs.add(standing(ui.notes, sceneOf(ui))[0]?.k ?? '');
    }
    return [...hangs];
  };
  comes({ marches: [away(1, 12), away(2, 6)] });
  const back = reads(20);
  // One that sets out now is named beside it, until he goes: his orders are for the first.
  comes({ marches: [...(ui.war?.marches ?? []), raid(3, 11)] });
  const fresh = [...reads(4), ui.turns.beside?.k];
  Object.assign(ui, { s: root });
  expect([back, fresh, reads(20)]).toEqual([['inm2'], ['inm2', 'inm3'], ['inm2']]);
});

test.each(['city', 'window', 'map', 'room', 'visit'])(
  'a raid that follows another is named beside it for as long as it takes to read, and then holds up nothing: %s',
  (place) => {
    begin();
    PLACES[place]?.();
    comes({ marches: [raid(1, 20)] });
    pass(10_000);
    comes({ marches: [...(ui.war?.marches ?? []), raid(2, 20)] });
    const reads = (seconds: number): unknown[] => {
      pass(1000 * seconds);
      const [first] = standing(ui.notes, sceneOf(ui));
      return [first?.k, ui.turns.beside?.k, ui.notes.find(({ k }) => k === 'inm2')?.when];
    };
    expect([reads(4), reads(6)]).toEqual([
      ['inm1', 'inm2', undefined],
      ['inm1', undefined, 'far'],
    ]);
  },
);

test('whoever will plunder him has a turn of his own, though one comes sooner against whom he holds', () => {
  begin();
  Object.assign(root, { treasury: 1e7, incomeHist: [{ ...root.income, tax: 500 }] });
  const robbers = robbed(9, 1e9);
  const marches = [{ ...raid(1, 12), pw: 1 }];
  comes({ marches, robbers });
  pass(20_000);
  comes({ marches: [...marches, { ...raid(2, 14), pw: 1e9 }], robbers });
  pass(1000);
  expect(standing(ui.notes, sceneOf(ui))[0]?.k).toBe('inm2');
});

test.each([
  ['city', ['raid', 'raid']],
  ['window', [undefined, 'raid']],
])('monsters don’t lie on the slip that says how a raid has ended: %s', (place, hangs) => {
  begin();
  PLACES[place]?.();
  ui.turns.lying.add('hit 1');
  raiders();
  pass(1000);
  const during = ui.turns.flag?.k;
  ui.turns.lying.clear();
  pass(1000);
  expect([during, ui.turns.flag?.k]).toEqual(hangs);
});

test('what he has unfolded folds when he goes elsewhere', () => {
  begin();
  comes({ marches: [raid(1, 14)] });
  pass(20_000);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, 'inm1:1', {} as Element);
  const isOpen = (): boolean | undefined => {
    pass(60_000);
    return ui.notes[0]?.open;
  };
  const before = isOpen();
  PLACES['window']?.();
  expect([before, isOpen()]).toEqual([true, false]);
});

test('the list of all dangers folds over a window when he chooses one of them or opens another window', () => {
  begin();
  PLACES['window']?.();
  comes({ marches: [raid(1, 4), raid(2, 5)] });
  const listed = (): boolean => {
    pass(1000);
    return isListed(ui.dangers);
  };
  const press = (line: string): boolean => {
    buttonOf(frameActions['danger'] ?? (() => {})).run(ui, line, {} as Element);
    return listed();
  };
  listed();
  expect([press(`${ALL}:1`), press('inm2:1'), press(`${ALL}:1`)]).toEqual([true, false, true]);
  const other = { name: 'other', isOpen: true, close() {} };
  putOnTop(other);
  expect(listed()).toBe(false);
  other.isOpen = false;
});

test('the list of all dangers stays over the city when the chat opens beside it', () => {
  begin();
  comes({ marches: [raid(1, 4), raid(2, 5)] });
  pass(1000);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, `${ALL}:1`, {} as Element);
  const chat = { name: 'chat', isOpen: true, close() {} };
  putOnTop(chat);
  pass(1000);
  expect(isListed(ui.dangers)).toBe(true);
  chat.isOpen = false;
});

test.each([true, false])(
  'an ally’s call for help waits beside his own danger until he has read it: in the list %s',
  (listed) => {
    begin();
    PLACES['window']?.();
    raidAndAlly();
    const reads = (seconds: number): (string | undefined)[] => {
      pass(1000 * seconds);
      return [standing(ui.notes, sceneOf(ui))[0]?.k, ui.turns.beside?.k, ui.turns.flag?.k];
    };
    const [before, long] = [reads(15), reads(60)];
    if (listed) buttonOf(frameActions['danger'] ?? (() => {})).run(ui, `${ALL}:1`, {} as Element);
    reads(10);
    const after = reads(1);
    // His own is over.
    comes({ allyIn: ui.war?.allyIn ?? [] });
    expect([before, long, after, reads(1)]).toEqual([
      ['inm1', 'aim9', undefined],
      ['inm1', 'aim9', undefined],
      ['inm1', listed ? undefined : 'aim9', undefined],
      [undefined, undefined, listed ? undefined : 'aim9'],
    ]);
  },
);

test('over the map a far danger stays while he has it unfolded', () => {
  begin();
  PLACES['map']?.();
  comes({ marches: [raid(1, 60)] });
  pass(1000);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, 'inm1:1', {} as Element);
  const stands = (): number => standing(ui.notes, sceneOf(ui)).length;
  pass(20_000);
  // What else has to be said doesn't take it out of his hand.
  allyGathers([raid(1, 60)]);
  pass(1000);
  expect([stands(), ui.turns.beside?.k]).toEqual([1, 'r7']);
  buttonOf(frameActions['danger'] ?? (() => {})).run(ui, 'inm1:0', {} as Element);
  pass(1000);
  expect([stands(), ui.turns.flag?.k]).toEqual([0, 'r7']);
});

test.each([
  ['lost', { shield: Date.now() + 9 * HOUR_MS }, [0, 0, 0]],
  ['held', {}, [0, 2, 2]],
])(
  'until he has seen how the battle at his gate ends, nothing hangs before him but for what strikes within a minute: %s',
  (_, after, hang) => {
    begin();
    const marches = [raid(1, 4), raid(2, 11)];
    comes({ marches });
    pass(140_000);
    ui.tell({ k: 'hit 1', rank: 'moment', text: 'End' });
    ui.turns.lying.add('hit 1');
    ui.dangers.film = 'hit 1';
    shell.view.wall.gateShow = true;
    comes({ marches, ...after });
    const hanging = (ms: number): number => {
      pass(ms);
      return standing(ui.notes, sceneOf(ui)).length;
    };
    const [far, near] = [hanging(1000), hanging(45_000)];
    ui.heard('hit 1');
    expect([far, near, hanging(1000)]).toEqual(hang);
  },
);

const own = (seconds: number, more: Partial<WarMarch> = {}): WarMarch => ({
  ...raid(5, seconds / 60),
  from: 1,
  fromName: 'Home',
  to: 2,
  toName: 'Kara',
  ...more,
});
function fieldIn(seconds: number, more: object = {}): void {
  const at = Date.now() + 1000 * seconds;
  const field = {
    id: 5,
    kind: 'war',
    hill: -1,
    state: 'open',
    mine: 'a',
    my: [1],
    signed: 9,
    a: {},
    b: { tag: 'ELM' },
  };
  Object.assign(ui.windows, { pvp: { fields: () => [{ ...field, at, ...more }] } });
}

test.each<[string, begins: () => void, flag: string, before: string[]]>([
  ['his raid', () => comes({ marches: [own(150)] }), 'o5S', ['129 joy', '121 worldboss', '119 o5S']],
  [
    'a rally of others in which he is',
    () => comes({ marches: [own(150, { kind: 'rally', rally: 9, via: 3 })] }),
    'o5S',
    ['141 –', '140 joy', '132 worldboss', '124 –', '120 joy', '117 o5S'],
  ],
  [
    'a battle to which he has given heroes',
    () => fieldIn(150),
    'field',
    ['140 joy', '132 worldboss', '124 field', '120 joy', '117 field'],
  ],
])(
  'in the last two minutes before a battle of his own only what means him harm takes the place of its flag: %s',
  (_, begins, flag, before) => {
    begin();
    begins();
    const seen: string[] = [];
    let last = '';
    for (let left = 149; left > 0; left--) {
      if (left % 20 === 0) ui.tell({ k: `joy ${left}`, rank: 'joy', w: 1, text: 'Joy' });
      Object.assign(ui.home.worldBoss, { active: left < 140 });
      if (left === 90) raiders();
      if (left === 80) Object.assign(realm.raid, { active: false });
      pass(1000);
      const all = [...standing(ui.notes, sceneOf(ui)), ui.turns.flag].map((one) => one?.k.split(' ')[0]);
      const hangs = all.filter(Boolean).join(' & ') || '–';
      if (hangs !== last) seen.push(`${left} ${hangs}`);
      last = hangs;
    }
    expect(seen).toEqual([`149 ${flag}`, ...before, '90 raid', `80 ${flag}`]);
  },
);

test.each([
  ['far', 27, ['field 5', 'inm1']],
  ['near', 5, ['inm1']],
])('over a window a battle of his in three minutes stands before a raid that is %s', (_, minutes, stands) => {
  begin();
  PLACES['window']?.();
  fieldIn(220);
  comes({ marches: [raid(1, minutes)] });
  pass(40_000);
  expect(standing(ui.notes, sceneOf(ui)).map(({ k }) => k.replace(/\.\d+ ahead$/, ''))).toEqual(stands);
});

test.each([
  ['while he can give heroes', 'open', 11, [], /you have given none.*data-act="pvp" data-v="field:5">🏰 Give heroes/],
  // The way home hangs above it.
  ['before it begins', 'open', 1, [77], /\[ELM\] in 0:59(?!.*<button)/],
  ['while it is fought', 'live', 1, [77], /data-act="fieldFight" data-v="5">Watch/],
])(
  'on a visit the flag of a battle leads to it, and takes no heroes of that city for his: %s',
  (_, state, minutes, my, said) => {
    begin();
    PLACES['visit']?.();
    const field = {
      id: 5,
      kind: 'war',
      hill: -1,
      state,
      at: Date.now() + minutes * MINUTE_MS,
      my,
      signed: 9,
      mine: 'a',
    };
    Object.assign(ui.windows, { pvp: { fields: () => [{ ...field, b: { tag: 'ELM' } }] } });
    pass(1000);
    const [html] = standing(ui.notes, sceneOf(ui)).map((note) => flagHtml(note));
    expect(html).toMatch(said);
    expect(html).not.toContain('can’t fight');
  },
);

test('the flag of a rally doesn’t come back once he is too late for it', () => {
  begin();
  allyGathers([], 9);
  const { war } = ui;
  const rallies = war?.rallies?.map((rally): WarRally => ({ ...rally, ways: [8 * MINUTE_MS, 0, 0] }));
  comes({ rallies });
  const hangs = new Set<string | undefined>();
  for (let s = 0; s < 120; s++) {
    pass(1000);
    if (s > 60) hangs.add(ui.turns.flag?.k);
  }
  expect([...hangs]).toEqual([undefined]);
  expect(ui.notes).toContainEqual(expect.objectContaining({ k: 'r7', spot: 'bell' }));
});

test('right after a danger comes the flag in which he can choose something, then good news', () => {
  begin();
  raiders();
  pass(5000);
  comes({ marches: [own(2400)] });
  ui.tell({ k: 'joy', rank: 'joy', w: 1, text: 'Joy' });
  Object.assign(realm.raid, { active: false });
  const hangs = (seconds: number): string | undefined => {
    pass(1000 * seconds);
    return ui.turns.flag?.k;
  };
  expect([hangs(2), hangs(16), hangs(4)]).toEqual(['o5', 'o5', 'joy']);
});

test('a battle that no server begins is waited for no longer than one lasts', () => {
  begin();
  fieldIn(60);
  const hangs = (seconds: number): boolean => {
    pass(1000 * seconds);
    return standing(ui.notes, sceneOf(ui)).length > 0 || ui.turns.flag !== null;
  };
  expect([hangs(70), hangs(180)]).toEqual([true, false]);
});

test('a flag in which he chooses something has its time anew with each press, whatever else there is to tell', () => {
  begin();
  comes({ marches: [own(840)] });
  const hangs = (seconds: number): boolean => {
    pass(1000 * seconds);
    return ui.turns.flag?.k === 'o5';
  };
  const first = hangs(7);
  ui.tell({ k: 'joy', rank: 'joy', w: 1, text: 'Joy' });
  flagPressed(ui.turns);
  expect([first, hangs(7), hangs(2)]).toEqual([true, true, false]);
});

/** In the city, elsewhere and on a visit. */
const same = (read: string) => [read, read, read] as const;

/**
 * What hangs from which second on, and whether a slip or a card has told him. Where several stand the first is read, with how
 * many more there are.
 */
test.each<[string, begins: () => void, city: string, elsewhere: string, visit: string]>([
  ['a raid in ten minutes', () => comes({ marches: [raid(1, 10)] }), '0 inm1', '0 inm1', '0 inm1'],
  ['two in more than a quarter of an hour', () => comes({ marches: [raid(1, 18), raid(2, 25)] }), ...same('0 inm1 +1')],
  [
    'one in ten minutes, and a robber of much gold in twenty',
    () => comes({ marches: [raid(1, 10)], robbers: robbed(20, 1e9) }),
    '0 rob3 +1, 8 inm1 +1, 16 rob3 +1',
    '0 rob3 +1, 8 inm1 +1, 16 rob3 +1',
    '0 inm1 +1, 8 rob3 +1, 16 inm1 +1',
  ],
  ['one in an hour', () => comes({ marches: [raid(1, 60)] }), '0 inm1, 8 –', '0 inm1, 8 –', '0 inm1, 8 –'],
  [
    'two raids and a robber',
    () => comes({ marches: [raid(1, 10), raid(2, 12)], robbers: robbed() }),
    ...same('0 rob3 +2, 8 inm1 +2, 16 rob3 +2'),
  ],
  [
    'a raid in four minutes, and after twelve seconds a robber',
    raidAndRobber,
    ...same('0 inm1, 11 rob3 +1, 20 inm1 +1'),
  ],
  [
    'a raid in ten minutes, and after twelve seconds one on an ally',
    raidAndAlly,
    ...(['0 inm1, 11 inm1 & aim9, 19 inm1', '0 inm1, 11 inm1 +1', '0 inm1'] as const),
  ],
  [
    'a raid in a minute, and after twelve seconds a robber of much gold',
    strikeAndRobber,
    '0 –, 11 rob3',
    '0 inm1, 11 inm1 rob3 +1, 19 inm1 +1',
    '0 inm1, 11 inm1 rob3 +1, 19 inm1 +1',
  ],
  [
    'the Boar Hunt, and a raid in four minutes',
    huntAndRaid,
    '0 inm1 +1, 8 hunt +1, 16 inm1',
    '0 inm1 +1, 8 hunt +1, 16 inm1',
    '0 inm1',
  ],
  ['monsters at the walls', raiders, '0 raid', '0 raid, 8 –', '0 –'],
  [
    'monsters at the walls, and a rally that he can join',
    raidersAndRally,
    '0 raid, 8 r7, 16 raid',
    '0 raid, 8 r7, 16 –',
    '0 –',
  ],
  [
    'a rally that he can join for five minutes more before long',
    () => allyGathers([], 5.2),
    '0 r7, 8 –, 12 r7!',
    '0 r7, 8 –, 12 r7!, 20 –',
    '0 –',
  ],
  [
    'monsters at the walls, and a raid that allies gather for, of a newcomer',
    raidersAndRaidCalled,
    '0 raid',
    '0 raid, 8 –',
    '0 –',
  ],
  [
    'monsters at the walls, and after five seconds a raid on its way',
    raidersAndRaid,
    ...(['0 raid, 5 inm1 & raid', '0 raid, 5 inm1 +1, 13 raid +1, 16 inm1 +1', '0 –, 5 inm1'] as const),
  ],
  [
    'a raid, and after ten seconds monsters who break the gates',
    raidAndRaiders,
    ...(['0 inm1, 9 inm1 & raid', '0 inm1, 9 raid +1, 18 inm1 +1', '0 inm1'] as const),
  ],
  [
    'three at once, the next one of half the gold of the last',
    () => comes({ marches: [raid(1, 12)], robbers: [...robbed(4, 5e8), ...robbed(14, 1e9, 5)] }),
    ...(['0 rob3 +2, 8 rob5 +2, 16 inm1 +2, 24 rob3 +2', '0 rob3 +2, 8 rob5 +2, 16 inm1 +2, 24 rob3 +2'] as const),
    '0 rob3 +2, 8 inm1 +2, 16 rob5 +2, 24 rob3 +2',
  ],
  ['a battle of a minute, Raid Hour and small news', battleAndSmallNews, ...same('0 field')],
  ['a battle of a minute, and a raid in ten', battleAndRaid, ...same('0 inm1 +1, 8 field +1')],
  [
    'good news, and after two seconds a raid',
    joyAndRaid,
    ...(['0 title & told, 2 inm1 & title & told, 3 inm1 & told', '0 –, 2 inm1'] as const),
    '0 title & told, 2 inm1 & title & told, 3 inm1 & told',
  ],
  [
    'a battle of a minute, small news and a rally that he can join',
    battleAndRally,
    '0 field & r7, 8 field',
    '0 field, 8 r7, 16 field',
    '0 field',
  ],
  [
    'a gate that falls',
    () => void ui.tell(GATE),
    '0 gate & told, 8 told',
    '0 gate & told, 8 told',
    '0 gate & told, 8 told',
  ],
  [
    'a gate that falls just after a raid was announced',
    raidAndGate,
    '0 inm1, 3 inm1 & gate & told, 11 inm1 & told',
    '0 inm1, 8 gate & told, 16 inm1 & told',
    '0 inm1, 3 inm1 & gate & told, 11 inm1 & told',
  ],
  ['his rally has won', () => void ui.tell(ENDED), '0 told', '0 told', '0 told'],
  ['his rally has won, and a raid is near', wonAndRaid, '0 inm1, 10 inm1 & told', '0 inm1 & told', '0 inm1 & told'],
])('%s', (_, begins, city, elsewhere, visit) => {
  const read = Object.entries(PLACES).map(([name, go]) => {
    begin();
    go();
    pass(1000);
    begins();
    const seen: string[] = [];
    let last = '';
    for (let s = 0; s < 30; s++) {
      pass(1000);
      const { flag, beside, keeps } = ui.turns;
      const stand = game.covered && flag && !keeps ? [] : standing(ui.notes, sceneOf(ui));
      const name = keeps && beside ? `${beside.k} ` : '';
      const first = stand[0] && stand[0].k + (stand.length > 1 ? ` ${name}+${stand.length - 1}` : '');
      const hangs = [first, flag?.k, game.told.length === 1 && 'told'].filter(Boolean).join(' & ') || '–';
      if (hangs !== last) seen.push(`${s} ${hangs.replace(/(field|hunt) [\d.]+ (soon|on)/, '$1')}`);
      last = hangs;
    }
    return [name, seen.join(', ')];
  });
  expect(Object.fromEntries(read)).toEqual({ city, window: elsewhere, map: elsewhere, room: elsewhere, visit });
});

test('while he can still choose who fights for him he sees until when, also after he has read it', () => {
  begin();
  fieldIn(14 * 60, { my: [], mine: 'b' });
  pass(60_000);
  const flag = ui.notes.find(({ k }) => k === ui.turns.flag?.k);
  expect(flag?.text).toMatch(/sign-ups close in 3:\d\d$/i);
});

test('of a rally and a battle that both call for heroes he sees the one on for which it is too late first', () => {
  begin();
  allyGathers([], 2);
  fieldIn(14 * 60, { my: [], mine: 'b' });
  const hangs = [60, 90].map((seconds) => {
    pass(1000 * seconds);
    return ui.turns.flag?.k.split(' ')[0];
  });
  expect(hangs).toEqual(['r7!', 'field']);
});

test('on a low screen his own party’s flag waits while he has a danger unfolded, but not right before its battle', () => {
  const own = (minutes: number): WarMarch => ({ ...raid(5, minutes), from: 1, to: 2, toName: 'Bo' });
  const hangs = (minutes: number): boolean[] => {
    begin();
    vi.stubGlobal('innerHeight', 390);
    comes({ marches: [raid(1, 40), own(minutes)] });
    pass(20_000);
    return ['1', '0'].map((open) => {
      buttonOf(frameActions['danger'] ?? (() => {})).run(ui, `inm1:${open}`, {} as Element);
      pass(2000);
      return ui.turns.flag?.k.startsWith('o5') === true;
    });
  };
  expect([hangs(30), hangs(1.5)]).toEqual([
    [false, true],
    [true, true],
  ]);
});

test.each([
  ['city', 390, false],
  ['map', 390, false],
  ['window', 390, true],
  ['room', 390, true],
  ['window', 1440, false],
])('whoever speaks has no room beside a %s on a screen of %i: %s', (place, width, full) => {
  begin();
  vi.stubGlobal('innerWidth', width);
  PLACES[place]?.();
  expect(sceneOf(ui).full).toBe(full);
});
