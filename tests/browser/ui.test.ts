/*
 * Drives the interface in a real browser and checks what a player can see, press and lose. One
 * browser serves the whole run, while each test gets a page of its own. Most of the work happens
 * inside page.evaluate, where window.ui is the running interface and window.parts holds its
 * building blocks, and plain values come back to be compared. Time is largely moved by hand,
 * through ui.update for frames, placeSpeakers for slips and lookAtButtons for what has been seen.
 * Whether something is visible is judged by elementFromPoint, which also notices what lies on top.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser } from './page';
import { openStage } from './stage';
import type {} from './uistage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
});
// The browser is still undefined when its launch has failed, and then there is nothing to close.
afterAll(() => browser?.close());

beforeEach(async () => {
  // The parentheses are needed, since a statement that begins with a brace would be read as a
  // block. The size is that of a phone held sideways, and tests that need another one set it
  // themselves.
  ({ page } = await openStage(browser, 'uistage', { width: 844, height: 390, dark: true }));
});
// Closing the context takes the page with it, so nothing that a test has changed on window or in
// the city reaches the next one.
afterEach(() => page.context().close());

test('a rebuilt panel keeps what the player typed until the markup itself changes the field', async () => {
  const values = await page.evaluate(() => {
    const box = document.querySelector('#box') as Element;
    // Looked up anew each time, because a rebuild is free to put another element in the place of
    // the old one.
    const field = (): HTMLInputElement => box.querySelector('input') as HTMLInputElement;
    const seen: string[] = [];
    window.parts.morphHtml(box, '<p>a</p><input value="one">');
    field().value = 'typed';
    // The field moves from second to third place, but its markup still says "one". What counts is
    // that the value in the markup is the same as before, so the typed text has to survive the
    // shift.
    window.parts.morphHtml(box, '<p>b</p><p>new</p><input value="one">');
    seen.push(field().value);
    field().focus();
    // Here the markup does change the value, from "one" to "two", but the player is in the field.
    // Both his text and his focus have to outlast that.
    window.parts.morphHtml(box, '<input value="two">');
    seen.push(field().value, String(document.activeElement === field()));
    field().blur();
    // Without the focus a new value in the markup wins, and "three" replaces what was typed.
    window.parts.morphHtml(box, '<input value="three">');
    seen.push(field().value);
    return seen;
  });
  expect(values).toEqual(['typed', 'typed', 'true', 'three']);
});

test('a choice and a typed price stay with what they were made for, whoever comes and goes above it', async () => {
  const kept = await page.evaluate(() => {
    const box = document.querySelector('#box') as Element;
    // Draws the panel for the given alliances: one option each in the list, followed by the looks
    // for sale with one price field each. Calling it again with other ids rebuilds the same box.
    const draw = (...ids: number[]): void => {
      const options = ids.map((id) => `<option value="${id}">Alliance ${id}</option>`).join('');
      window.parts.morphHtml(box, `<select>${options}</select>${window.parts.looksForSale(...ids)}`);
    };
    const chosen = (): string[] =>
      [...box.querySelectorAll('select, input')].map((field) => (field as HTMLInputElement).value);
    draw(5, 8, 9);
    (box.querySelector('select') as HTMLSelectElement).value = '8';
    // The fields of 5, 8 and 9 get 700, 800 and 900, so each price tells to which offer it
    // belongs.
    for (const [i, field] of box.querySelectorAll('input').entries()) field.value = String(700 + 100 * i);
    // Alliance 5 leaves from the top. If fields were matched by position, the two that remain
    // would show 700 and 800 instead of 800 and 900.
    draw(8, 9);
    const gone = chosen();
    // A newcomer above the others starts with an empty price and must not inherit one from the row
    // that stood there before. The choice in the list stays 8 through both changes.
    draw(4, 8, 9);
    return [gone, chosen()];
  });
  expect(kept).toEqual([
    ['8', '800', '900'],
    ['8', '', '800', '900'],
  ]);
});

test('nothing moves under the finger of a lord who still chooses heroes when sign-ups close, and the battle begins', async () => {
  const seen = await page.evaluate(() => {
    const { ui, parts } = window;
    const realm = structuredClone(ui.home);
    // Two dozen heroes make the list long enough to have a card well inside it, with rows above
    // that could push it away.
    realm.heroes = Array.from({ length: 24 }, () => parts.newHero(realm, 5, 'warrior', 'loyal'));
    ui.home.realm = realm;
    const [minute, tag] = [60_000, 'ELM'];
    const war = {
      kind: 'war',
      hill: -1,
      b: { id: 1, tag: 'OAK', name: 'Oak' },
      mine: 'b',
      tac: 'wall',
      signed: 3,
      my: [],
    };
    // Two battles stand open at once, this one at minute 300 and the other at minute 60. The panel
    // is told below which of them the lord is looking at.
    const later = { ...war, id: 5, a: { id: 3, tag: 'ASH', name: 'Ash' }, at: 300 * minute, state: 'open' };
    const battle = { ...war, id: 4, a: { id: 2, tag, name: 'Elm' }, at: 60 * minute, state: 'open' };
    const state = { role: 'leader', fields: [battle, later], fights: [], weekly: 1e9, declareAt: 0, allies: [] };
    // The host hands out this variable as its clock, so assigning it moves the time for the panel.
    // At 49.5 minutes there are 10.5 left until the battle and sign-ups are still open. At 51
    // minutes 9 are left and they are closed.
    let now = 49.5 * minute;
    const host = {
      root: ui.home,
      me: () => 1,
      ally: () => 1,
      realms: () => 9,
      now: () => now,
      info: () => state,
      toast() {},
      war: () => null,
      marches: () => [],
    };
    // The host has just the members that the panel needs on this path, hence the cast.
    const panel = new parts.PvpPanel(host as never);
    panel.open('field');
    panel.choose(4);
    const { box } = panel.win;
    const card = box.querySelectorAll<HTMLElement>('[data-y=signPick]')[13] as HTMLElement;
    card.scrollIntoView({ block: 'center' });
    // Measured once, before anything changes. The later looks probe this same point, so a card
    // that has moved by its own height would show up as another button or as none.
    const { left, top, width, height } = card.getBoundingClientRect();
    // Draws the panel anew and tells which hero's button lies under the finger, and whether it can
    // still be pressed.
    const under = (): (string | undefined)[] => {
      panel.render();
      const button = document.elementFromPoint(left + width / 2, top + height / 2)?.closest('button');
      return [button?.dataset['v'], button?.disabled ? 'grey' : 'free'];
    };
    const first = under();
    now = 51 * minute;
    const shut = under();
    // Finds the heading by its neighbours: a muted line comes right after it, and then the rows of
    // heroes.
    const says = box.querySelector('.cxh:has(+ .muted + .cxpick) > b')?.textContent;
    now = 61 * minute;
    battle.state = 'live';
    const live = under();
    // The battle ends while its page is open. The list stays where it was even then, and goes only
    // with the press on the button below.
    battle.state = 'done';
    const done = under();
    box.querySelector<HTMLElement>('[data-y=signOff]')?.click();
    return { first, after: [shut, live, done], says, left: box.querySelectorAll('.cxpick').length };
  });
  // The hero under the finger has to be the one of the first look, whoever that was. Taking his
  // value from the result keeps the test free of a fixed id.
  const grey = [seen.first[0], 'grey'];
  expect(seen).toEqual({
    first: [expect.stringMatching(/\d/), 'free'],
    after: [grey, grey, grey],
    says: 'Sign-ups are closed. Your best ones are called up.',
    left: 0,
  });
});

test('war is declared only on the alliance that the pressed button has named', async () => {
  const seen = await page.evaluate(() => {
    const { ui, parts } = window;
    ui.home.treasury = 1e12;
    const ally = (id: number) => ({ id, tag: `T${id}`, name: `Alliance ${id}`, n: 9 });
    const state = { role: 'leader', fields: [], fights: [], weekly: 0, declareAt: 0, allies: [5, 8, 9].map(ally) };
    const declared: unknown[] = [];
    const host = {
      root: ui.home,
      me: () => 1,
      ally: () => 1,
      realms: () => 9,
      now: () => 0,
      info: () => state,
      toast() {},
      war: () => null,
      // Stands in for the server and notes the target of each order, which is the one thing that
      // this test asks about.
      async ask(_: string, { to }: { to: number }) {
        declared.push(to);
        return {};
      },
    };
    const panel = new parts.PvpPanel(host as never);
    panel.open('field');
    const { box } = panel.win;
    // Presses the button and returns what it says afterwards. The first press turns it into a
    // question that names the target, and only a second one declares the war.
    const press = (): string => {
      box.querySelector<HTMLElement>('[data-y=declare]')?.click();
      return box.querySelector('[data-y=declare]')?.textContent ?? '';
    };
    const list = box.querySelector('[name=dto]') as HTMLSelectElement;
    list.value = '8';
    // Setting the value from a script fires no event, so the panel has to be told of the choice as
    // a browser would tell it.
    list.dispatchEvent(new Event('change', { bubbles: true }));
    const asked = press();
    // It breaks up while he thinks.
    state.allies = [5, 9].map(ally);
    // The host returns the same state object, so the new list of alliances reaches the panel with
    // this drawing. Number 8, to which the question referred, is no longer in it.
    panel.render();
    // This would have been the second press for alliance 8. It has to ask again, now naming
    // alliance 5, and the count taken after it shows that nothing has been declared so far.
    const again = press();
    const early = declared.length;
    // The button has now named alliance 5 and is pressed once more, so exactly one war is
    // declared, and on 5.
    press();
    return [asked, again, early, declared];
  });
  expect(seen).toEqual([
    expect.stringMatching(/\[T8\]battle in 4/),
    expect.stringMatching(/\[T5\]battle in 4/),
    0,
    [5],
  ]);
});

test('a dialog begins at its top, however far down the one before it was read', async () => {
  const places = await page.evaluate(async () => {
    const { ui, parts } = window;
    // Thirty lines of 60 pixels make 1800, far more than the 390 of the screen, so the dialog can
    // really be scrolled to 500.
    const lines = '<p style="height:60px">Line</p>'.repeat(30);
    const frame = () => new Promise(requestAnimationFrame);
    parts.openModal(ui, lines);
    ui.modalBox.scrollTop = 500;
    await frame();
    // Read back from the page rather than assumed. Without this the final 0 would prove nothing,
    // as a dialog that cannot scroll stands at 0 as well.
    const read = ui.modalBox.scrollTop;
    ui.act('closeModal');
    await frame();
    parts.openModal(ui, lines);
    await frame();
    return [read, ui.modalBox.scrollTop];
  });
  expect(places).toEqual([500, 0]);
});

test('a turn of the wheel that he has paid for turns before his eyes, once nothing lies over the city', async () => {
  const seen = await page.evaluate(async () => {
    const { ui, parts } = window;
    ui.home.daily = { day: '2026-03-07' } as never;
    // Lets one frame pass and tells which tab is open and whether the wheel turns. The first value
    // is false without a dialog, the name of the tab in the daily window, and "other" for a dialog
    // that has no such tab.
    const shown = async (): Promise<(string | boolean | undefined)[]> => {
      ui.update(0.05);
      await new Promise(requestAnimationFrame);
      const tab = ui.modalBox.querySelector<HTMLElement>('.dmain')?.dataset['tab'];
      return [ui.modalOpen && (tab ?? 'other'), ui.windows.daily.spinning];
    };
    // Plays back the answer to a paid turn, with the prize at index 0, as though the server had
    // just sent it.
    const pay = (): void => parts.gemResult(ui, 'spin', 0, { spin: { idx: 0, got: { h1: 1 } } });
    parts.openModal(ui, 'A letter');
    // Paid while a letter lies open. The letter stays and the wheel must not turn yet, since he
    // would miss it.
    pay();
    const under = await shown();
    // With the letter gone the city is uncovered, and the next update opens the wheel and sets it
    // turning.
    ui.act('closeModal');
    const after = await shown();
    ui.act('closeModal');
    // The daily window itself is no obstacle. Open on its quests, it changes to the wheel at once,
    // without having to be closed first.
    ui.windows.daily.open('quests');
    pay();
    return [under, after, await shown()];
  });
  expect(seen).toEqual([
    ['other', false],
    ['wheel', true],
    ['wheel', true],
  ]);
});

test('far down on a long page he sees the explanations that he unfolds', async () => {
  const seen = await page.evaluate(() => {
    const { ui, parts } = window;
    const title = { id: 'builder', user: 0, name: '', until: 0, next: 0 };
    const info = { role: 'member', fields: [], fights: [], weekly: 0, declareAt: 0, allies: [], hills: [] };
    // Twelve titles make the page longer than the screen, so that its end and its beginning are
    // not visible together.
    const state = { ...info, throne: { titles: Array(12).fill(title), reqs: [] } };
    const host = {
      root: ui.home,
      me: () => 1,
      ally: () => 1,
      realms: () => 9,
      now: () => 0,
      info: () => state,
      toast() {},
      war: () => null,
      marches: () => [],
    };
    const panel = new parts.PvpPanel(host as never);
    panel.open('hills');
    const { box } = panel.win;
    // At the very end, explanations that unfolded only near the top would be out of sight.
    box.scrollTop = box.scrollHeight;
    // True as soon as one explanation can be seen in part. Each is probed at a tenth, the middle
    // and nine tenths of its height, as a long one may stick out of the screen at either end. A
    // folded one has no height and does not count.
    const shown = (): boolean =>
      [...box.querySelectorAll('.cxd')].some((text) => {
        const { x, y, width, height } = text.getBoundingClientRect();
        const spots = [0.1, 0.5, 0.9].map((part) => document.elementFromPoint(x + width / 2, y + part * height));
        return height > 0 && spots.some((spot) => spot !== null && text.contains(spot));
      });
    const before = shown();
    box.querySelector<HTMLElement>('[data-y=cxDesc]')?.click();
    return [before, shown()];
  });
  expect(seen).toEqual([false, true]);
});

test('why his password has not been changed is seen on a low phone, too', async () => {
  const seen = await page.evaluate(() => {
    const { modalBox } = window.ui;
    window.ui.act('passAsk');
    (modalBox.querySelector('[name=fresh]') as HTMLInputElement).value = 'stronghold';
    // Only the new password has been filled in, and the order is refused with a message inside the
    // dialog.
    window.ui.act('passGo');
    const why = modalBox.querySelector('.err') as Element;
    const { left, top, bottom } = why.getBoundingClientRect();
    // The second value asks for the message itself at its left edge, halfway down. Below the
    // visible part of the screen elementFromPoint returns null, so a message that one would have
    // to scroll to fails here.
    return [why.textContent !== '', document.elementFromPoint(left + 1, (top + bottom) / 2) === why];
  });
  expect(seen).toEqual([true, true]);
});

test('a refusal that names a zone leads there, and only four toasts stay', async () => {
  const zone = await page.evaluate(() => {
    // The name is read from the game instead of being written out, so the test does not depend on
    // how the third zone is called.
    const name = window.parts.cityZones(window.ui.s)[2]?.name;
    // Five pieces of news and one refusal make six slips. The two oldest, 0 and 1, have to go for
    // four to remain.
    for (let i = 0; i < 5; i++) window.ui.toast(`news ${i}`);
    window.ui.toast(`<b>${name}</b> is closed`, 'err');
    return name;
  });
  // These are the texts of the slips, not their markup. The tags of the refusal appear in them as
  // plain characters, which shows that a message is not taken for HTML.
  expect(await page.locator('.toast').allTextContents()).toEqual([
    'news 2',
    'news 3',
    'news 4',
    expect.stringContaining(`<b>${zone}</b>`),
  ]);
  await page.locator('.toast.act').click();
  // Index 2 in the list of zones is the id that gets selected, so the press has found the zone by
  // its name in the message.
  expect(await page.evaluate(() => window.ui.view.selected)).toMatchObject({ kind: 'zone', id: 2 });
});

test.each([
  ['the city', false],
  ['a window', true],
])('over %s a slip with a link leaves free what the advisor rings', async (_where, covered) => {
  const lies = await page.evaluate(async (over) => {
    const { ui, parts } = window;
    // Places the slips at once and returns where the first of them lies, or undefined when there
    // is none.
    const place = (): DOMRect | undefined => {
      ui.onScreen.fresh = true;
      parts.placeSpeakers(ui, performance.now());
      return document.querySelector('.toast')?.getBoundingClientRect();
    };
    ui.onScreen.cover(over);
    ui.toast('Your heroes are home', 'ok', { label: 'Go', run() {} });
    const { x = 0, y = 0 } = place() ?? {};
    // The ring is put right where the slip lies now, 20 pixels in from its left edge, so leaving
    // it free forces the slip to move.
    const at = `width:80px;height:40px;transform:translate(${x + 20}px,${y}px)`;
    document.body.insertAdjacentHTML('beforeend', `<div id="tutor"><i class="tut-ring" style="${at}"></i></div>`);
    place();
    // The middle of the ring: 20 pixels of offset and half of its 80 give x + 60, and half of its
    // height of 40 gives y + 20. The first position of the slip is used on purpose, since that is
    // where the ring is.
    return document.elementFromPoint(x + 60, y + 20)?.closest('.toast') ? 'over it' : 'beside it';
  }, covered);
  expect(lies).toBe('beside it');
});

test('below a window that leaves room for it a slip covers nothing that he reads there', async () => {
  await page.setViewportSize({ width: 390, height: 844 });
  const top = await page.evaluate(() => {
    const { ui, parts } = window;
    const cards = '<button style="display:block;width:100%;height:100px">Card</button>'.repeat(5);
    // On a screen 844 high the insets of 102 leave a box of 640. The words and five cards fill at
    // least 590 of it, so there is hardly any empty room inside for a slip.
    const box = `<div class="box" style="position:absolute;inset:102px 6px"><p style="height:90px">Words</p>${cards}</div>`;
    const shop = `<div class="show" style="position:fixed;inset:0;z-index:50">${box}</div>`;
    document.body.insertAdjacentHTML('beforeend', shop);
    ui.onScreen.cover(true);
    ui.toast('Your heroes are home');
    parts.placeSpeakers(ui, performance.now());
    return document.querySelector('.toast')?.getBoundingClientRect().top;
  });
  // The box ends at 844 - 102 = 742. A slip that begins below that line lies in the free strip
  // under the window.
  expect(top).toBeGreaterThan(742);
});

test.each([
  ['a word', 1],
  ['a long sentence', 25],
  ['a long list', 60],
])(
  'over a window that leaves it a narrow strip, %s neither leaves the screen nor covers the way out',
  async (_name, words) => {
    const seen = await page.evaluate((n) => {
      const { ui, parts } = window;
      const ways = '<button style="width:100%;height:60px">Report</button>'.repeat(5);
      const close = '<button class="wx" style="position:absolute;top:8px;right:0">✕</button>';
      // On the screen of 844 by 390 the insets leave strips of 162 pixels on the left and 196 on
      // the right, with just 6 above and below. A slip that keeps off the window has to fit into
      // one of these narrow strips.
      const box = `<div class="box" style="position:absolute;inset:6px 196px 6px 162px">${close}<p style="height:60px">Reports</p>${ways}</div>`;
      const reports = `<div class="show" style="position:fixed;inset:0;z-index:50">${box}</div>`;
      document.body.insertAdjacentHTML('beforeend', reports);
      ui.onScreen.cover(true);
      ui.toast('Championship '.repeat(n), 'ok', { label: 'show', run() {} });
      parts.placeSpeakers(ui, performance.now());
      const toast = document.querySelector('.toast') as HTMLElement;
      // A slip that is still sliding in would be measured somewhere on its way. Without the
      // animation the rectangle is the final one.
      toast.style.animation = 'none';
      const { left, top, right, bottom } = toast.getBoundingClientRect();
      // Without the close button the empty rectangle leads the probe to the corner of the screen,
      // where nothing matches, and the test fails instead of throwing.
      const { x, y, width, height } = document.querySelector('.box .wx')?.getBoundingClientRect() ?? new DOMRect();
      const free = document.elementFromPoint(x + width / 2, y + height / 2)?.matches('.wx');
      return { inside: left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight, free };
    }, words);
    expect(seen).toEqual({ inside: true, free: true });
  },
);

test('on a small phone a long slip over a dialog leaves free its answers and the way out', async () => {
  await page.setViewportSize({ width: 667, height: 331 });
  const free = await page.evaluate(async () => {
    const { ui, parts } = window;
    const report = '<button class="btn" style="display:block;width:100%;height:52px">Report</button>';
    const answers =
      '<div class="acts"><button class="btn">Stay</button><button class="btn gold">Send them</button></div>';
    parts.openModal(ui, `<h3>Reports</h3>${report}${report}${answers}`);
    // The dialog moves while it opens. Its buttons are placed and probed only once those
    // animations have ended, or the slip would be laid out around positions that no longer hold.
    await Promise.all(ui.modalBox.getAnimations().map(({ finished }) => finished));
    ui.onScreen.cover(true);
    ui.toast('Championship '.repeat(30), 'ok', { label: 'show', run() {} });
    parts.placeSpeakers(ui, performance.now());
    // Three buttons have to stay free: the close button and the two answers. The reports in
    // between may be covered, since on a screen this low a slip of thirty words has to lie
    // somewhere.
    return [...ui.modalBox.querySelectorAll('.mclose, .acts button')].map((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      return document.elementFromPoint(x + width / 2, y + height / 2) === button;
    });
  });
  expect(free).toEqual([true, true, true]);
});

test.each([
  ['a phone held sideways', 844, 390],
  ['a small one', 667, 331],
  ['one held upright', 390, 844],
  ['a desk', 1440, 900],
])('whoever speaks, the golden button of the goal stays free and in its place: %s', async (_name, width, height) => {
  await page.setViewportSize({ width, height });
  const seen = await page.evaluate(async () => {
    const { ui, parts } = window;
    const nothing = (): void => {};
    // The overlay is built by hand with callbacks that do nothing, so the test decides when the
    // advisor speaks and nothing he offers can change the city.
    const advisor = new parts.TutorialOverlay({ ok: nothing, skip: nothing, focus: nothing, quit: nothing });
    const words = { phase: '', text: 'tut.s.zoom.touch', anchor: { k: 'none' }, ok: true } as const;
    const step = { id: 'zoom', kind: 'core', when: () => true, done: () => false, view: () => words } as const;
    let speaks = false;
    const places = new Set<string>();
    // Runs four rounds of drawing and placing, as one speaker's new place can change that of
    // another. Then it notes where the golden button lies and whether it is free at three points
    // across its width.
    const look = async (): Promise<string> => {
      for (let n = 0; n < 4; n++) {
        // With null the advisor falls silent and takes his bubble away.
        advisor.render(speaks ? { step, view: words, n: 1, of: 10 } : null, () => null);
        // The advisor's place is handed over before the slips are placed, so that they can make
        // way for him in the same round.
        ui.onScreen.advise(advisor.place, advisor.dims);
        ui.dirty = ui.onScreen.fresh = true;
        ui.update(0.6);
        parts.placeSpeakers(ui, performance.now());
        await new Promise((later) => setTimeout(later, 50));
      }
      const button = ui.quest.querySelector('.gold');
      const { x = 0, y = 0, width: w = 0, height: h = 0 } = button?.getBoundingClientRect() ?? {};
      // Position and size are joined into one string. A single entry at the end therefore means
      // that the button has neither moved nor changed its size in any of the looks.
      places.add([x, y, w, h].join());
      const free = [0.1, 0.5, 0.9].every((part) =>
        button?.contains(document.elementFromPoint(x + part * w, y + h / 2)),
      );
      return free ? 'free' : 'covered';
    };
    const quiet = await look();
    const text = 'The thieves are at the gate, and they have brought a ladder!';
    ui.tell({ k: 'thieves', rank: 'alarm', text, go: { label: 'Watch', act: 'wall' } });
    const alarm = await look();
    // The alarm is withdrawn before the advisor begins, so each look has one speaker at a time.
    ui.heard('thieves');
    speaks = true;
    const advised = await look();
    const bubble = advisor.place;
    await new Promise((later) => setTimeout(later, 600));
    await look();
    // The bubble has been given time to wander. It must still have the place that it took when it
    // appeared, because one that jumps about cannot be read or pressed.
    const stays = advisor.place === bubble;
    speaks = false;
    // The last guest is the card of the castle, made 200 pixels high here, after the advisor has
    // gone silent.
    ui.hallCard.innerHTML = '<div style="height:200px"></div>';
    ui.hallCard.classList.add('show');
    return { all: [quiet, alarm, advised, await look()], places: places.size, stays };
  });
  expect(seen).toEqual({ all: ['free', 'free', 'free', 'free'], places: 1, stays: true });
});

test('the treasury and the raid clock stay whole in the top row of every small phone', async () => {
  await page.evaluate(() => {
    const { ui } = window;
    // A long name, six-digit gems, a treasury of seven digits, a realm and forty heroes together
    // fill the top row as far as this test wants it.
    Object.assign(ui, { account: 'Maximiliana' });
    Object.assign(ui.windows, { gems: { n: () => 123_456 } });
    ui.s.treasury = 1_234_567;
    ui.home.realm = ui.s;
    for (const part of ['adv', 'ntf', 'raid'] as const) ui.revealedKeys.add(part);
    // One hero is entered forty times, since it is their number that takes up room in the row.
    // Nothing here may change one of them on its own.
    ui.s.heroes = Array.from({ length: 40 }, () => ui.s.heroes[0] as never);
  });
  // Phones held flat and upright, with the interface at 80 to 110%.
  for (const [width, height] of [
    [834, 414],
    [741, 368],
    [667, 331],
    [606, 301],
    [390, 844],
    [355, 767],
  ] as const) {
    await page.setViewportSize({ width, height });
    const out = await page.evaluate(() => {
      window.ui.dirty = true;
      window.ui.update(0.05);
      // A part is whole when it has a width and both its ends, probed 2 pixels inside, belong to
      // it. That catches a part cut off by the edge of the screen as well as one that a neighbour
      // overlaps.
      const whole = (part: string): boolean => {
        const { left, right, top, bottom } = document.querySelector(part)?.getBoundingClientRect() ?? new DOMRect();
        const y = (top + bottom) / 2;
        const seen = (x: number): boolean => !!document.elementFromPoint(x, y)?.closest(part);
        return right > left && seen(left + 2) && seen(right - 2);
      };
      // Returns the parts that fail rather than a yes or no, so that a failure names them,
      // together with the size of the screen.
      return ['.hgold', '#hudtl [data-act="wall"]', '.lord'].filter((part) => !whole(part));
    });
    expect(out, `${width}x${height}`).toEqual([]);
  }
});

test.each([
  [938, 433],
  [390, 844],
])(
  'at %dx%d nothing in the top row moves with the gold, and between the buttons the city takes the press',
  async (width, height) => {
    await page.setViewportSize({ width, height });
    const seen = await page.evaluate(() => {
      const { ui } = window;
      Object.assign(ui.windows, { gems: { n: () => 350 } });
      for (const part of ['adv', 'ntf', 'pvp', 'ev'] as const) ui.revealedKeys.add(part);
      // The numbers beside their signs are counted once a second.
      ui.update(2);
      // From one digit to nine, the amounts change the width of the number a good deal. The left
      // edges of four parts are joined per amount, and the four strings have to be the same one.
      const places = [7, 2854, 99_900, 999_600_000].map((gold) => {
        ui.s.treasury = gold;
        ui.dirty = true;
        ui.update(0.05);
        const leftOf = (part: string): number => document.querySelector(part)?.getBoundingClientRect().left ?? 0;
        return ['.adv', '.ntf', '[data-act="gemShop"]', '.hgold'].map(leftOf).join();
      });
      const taken = new Set<string>();
      for (const row of document.querySelectorAll('#hudbl, #hudbr')) {
        const { left, right, top, bottom } = row.getBoundingClientRect();
        // Feels its way over both bars in steps of 4 pixels, from just inside their edges. Each
        // point counts as a button or by the id of what lies there. The gaps must give "game", the
        // canvas, and not the bar itself, which would swallow the press.
        for (let x = left + 1; x < right; x += 4) {
          for (let y = top + 1; y < bottom; y += 4) {
            const hit = document.elementFromPoint(x, y);
            taken.add(hit?.closest('button') ? 'a button' : (hit?.id ?? ''));
          }
        }
      }
      // Sorted, because the order in which the two kinds are met depends on the layout.
      return { places: [...new Set(places)], taken: [...taken].sort() };
    });
    expect(seen).toEqual({ places: [expect.any(String)], taken: ['a button', 'game'] });
  },
);

test('the list of places goes by a press elsewhere, by its own button and with the chosen place', async () => {
  // Opens the list through its action and draws it at once, then waits until it is really visible,
  // so that the press that follows has something to close.
  const open = async (): Promise<void> => {
    await page.evaluate(() => {
      window.ui.act('navMenu');
      window.ui.update(0.05);
    });
    await page.waitForSelector('#nav.show');
  };
  // Three ways out, each tried on a list opened anew: a press on the city, the list's own button
  // and a place chosen from it.
  for (const press of [
    () => page.mouse.click(420, 200),
    () => page.click('#nav .wx'),
    () => page.click('#nav [data-act="focusCity"]'),
  ]) {
    await open();
    await press();
    // Counted without waiting, so the list has to be gone by the time that the press has been
    // handled.
    expect(await page.locator('#nav.show').count()).toBe(0);
  }
});

test('a tap on the city does not press what opens under the finger', async () => {
  const pressed = await page.evaluate(() => {
    const { ui } = window;
    // Covers the whole screen and lies above everything else, like a window that opens between
    // touching and letting go.
    ui.root.insertAdjacentHTML(
      'beforeend',
      '<button id="trap" data-act="tab" data-v="heroes" style="position:fixed;inset:0;z-index:999"></button>',
    );
    // A touch: pressed on the canvas, clicked on what lies there when the finger leaves.
    document.querySelector('#game')?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    // The press began on the canvas but the click arrives at the button. That pair must not open
    // the window of the heroes.
    const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 });
    document.querySelector('#trap')?.dispatchEvent(click);
    return ui.leftOpen;
  });
  expect(pressed).toBe(false);
  // The same button pressed from start to finish does open it. This proves that the first result
  // came from the guard and not from a button that does nothing.
  await page.mouse.click(420, 200);
  expect(await page.evaluate(() => window.ui.leftOpen)).toBe(true);
});

test('a button stays what it was while the finger is on it', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    // The event goes to whatever stands first in the banners at that moment and bubbles up, as a
    // real touch would.
    const touch = (kind: string) =>
      ui.banners.firstElementChild?.dispatchEvent(new PointerEvent(kind, { bubbles: true }));
    // Asks for new markup and returns what is really shown, which is the old text as long as the
    // change is held back.
    const refresh = (): string | null => {
      ui.set(ui.banners, '<button>Tear down</button>');
      return ui.banners.textContent;
    };
    ui.set(ui.banners, '<button>Upgrade</button>');
    touch('pointerdown');
    // The finger is down, so the button still says "Upgrade". Otherwise he would tear down what he
    // meant to improve.
    const during = refresh();
    // What began as a press may turn out to be a scroll.
    touch('pointercancel');
    return [during, refresh()];
  });
  expect(seen).toEqual(['Upgrade', 'Tear down']);
});

test('Escape closes one thing after the other, and neither it nor Home the end of a session', async () => {
  const steps = await page.evaluate(() => {
    const { ui } = window;
    // Names what is open in a fixed order, whatever the order in which it was opened. Parts that
    // are closed give false and are filtered out.
    const state = (): string =>
      [ui.modalOpen && 'dialog', ui.leftOpen && 'window', ui.moveFrom >= 0 && 'move'].filter(Boolean).join(' ');
    const [hero] = ui.s.heroes;
    // Old enough to be asked.
    if (hero) hero.level = 99;
    // A window, a move that has begun at plot 3 and a question are now open together, three layers
    // for Escape to take away.
    ui.act('tab', 'manage');
    ui.moveFrom = 3;
    ui.act('retireAsk', String(hero?.id));
    const seen = [state()];
    // escape returns true as long as it found something to close, which ends the loop. Each turn
    // has to remove exactly one layer: first the dialog, then the move, then the window.
    while (ui.escape()) seen.push(state());
    ui.act('retireAsk', String(hero?.id));
    // Once the session has been halted the dialog is its last word. Escape still reports the key
    // as used, but neither it nor the way back to the city takes the dialog away.
    ui.halted = true;
    const stays = ui.escape();
    ui.act('focusCity');
    return [...seen, stays, state()];
  });
  expect(steps).toEqual(['dialog window move', 'window move', 'window', '', true, 'dialog']);
});

test('by keys alone: Tab stays in the settings, a changed row keeps the focus, and Enter answers or opens the chat', async () => {
  await page.evaluate(() => {
    // The real chat is replaced by a text in the page, which later shows whether Enter has opened
    // it.
    window.ui.actions.set('chat', { run: () => document.body.append('The chat') });
    window.ui.act('menu');
  });
  // Gives the markup of the focused element, or null when the focus has left the settings. The
  // markup also tells one stop from another.
  const focus = () =>
    page.evaluate(() => document.activeElement?.closest('#menu') && document.activeElement?.outerHTML);
  const stops = new Set<unknown>();
  // Sixty steps go round the settings more than once if Tab stays inside. A single null among the
  // stops would mean that it got out, and more than eight different ones mean that it does not
  // hang on one button.
  for (let n = 0; n < 60; n++) {
    await page.keyboard.press('Tab');
    stops.add(await focus());
  }
  expect([stops.has(null), stops.size > 8]).toEqual([false, true]);
  await page.focus('#menu [data-act=sTab][data-v=ctrl]');
  await page.keyboard.press('Enter');
  await page.focus('#menu [data-act=labels][data-v=off]');
  await page.keyboard.press('Enter');
  // The press has redrawn the row, and the button now offers the opposite value. The focus has to
  // be on it, or a player without a mouse would be thrown back to the beginning.
  expect(await focus()).toMatch(/data-act="labels" data-v="on"/);
  // Held down, the key presses once.
  await page.keyboard.down('Enter');
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  expect(await focus()).toMatch(/data-act="labels" data-v="off"/);

  await page.evaluate(() => window.ui.act('menu'));
  await page.mouse.click(420, 200);
  await page.evaluate(() => {
    const answers = '<button class="btn">No</button><button class="btn gold" data-act="closeModal">Yes</button>';
    window.parts.openModal(window.ui, answers);
  });
  const chats = () => page.evaluate(() => [window.ui.modalOpen, document.body.textContent?.includes('The chat')]);
  // With a question open, Enter presses its golden button, which closes it. The same key must not
  // open the chat as well.
  await page.keyboard.press('Enter');
  expect(await chats()).toEqual([false, false]);
  // Now nothing is open that could be answered, so Enter reaches the chat.
  await page.keyboard.press('Enter');
  expect(await chats()).toEqual([false, true]);
});

test('Enter answers a question that costs only once that could be read', async () => {
  /** As if the page had looked so many milliseconds ago. */
  const look = (ago = 0) =>
    page.evaluate((ms) => {
      // Shifting the time of the look stands in for waiting. A button that was seen a second ago
      // counts as read without the test losing that second.
      const then = performance.now() - ms;
      window.parts.lookAtButtons(then, then);
    }, ago);
  const paid = () => page.evaluate(() => window.ui.s.treasury);
  await look(1000);
  await page.evaluate(() => {
    const { ui, parts } = window;
    ui.s.treasury = 0;
    // Replaces the actions by a counter that asks mayPay first, as a deed that costs something
    // does. The treasury here is merely where the count is kept.
    ui.act = () => void (parts.mayPay() && ui.s.treasury++);
    parts.openModal(ui, '<button class="btn gold" data-act="pay" data-sure>Pay 50</button>');
  });
  // The question is seen for the first time at this moment, so the Enter right after it comes too
  // early and pays nothing.
  await look();
  await page.keyboard.press('Enter');
  const early = await paid();
  // Now the look is dated a second back, and the same key is accepted. Just one payment results
  // from the two presses.
  await look(1000);
  await page.keyboard.press('Enter');
  expect([early, await paid()]).toEqual([0, 1]);
});

test('no key presses again what the mouse has pressed last, nor moves a slider that it has let go', async () => {
  await page.evaluate(() => {
    const { ui } = window;
    ui.actions.set('chat', { run() {} });
    // Counts presses in the treasury, which is set to 0 below, after the update, so that the count
    // starts clean.
    ui.actions.set('raise', { run: () => void ui.s.treasury++ });
    ui.act('tab', 'manage');
    ui.update(0.3);
    ui.s.treasury = 0;
    ui.leftBody.insertAdjacentHTML('afterbegin', '<button class="btn" data-act="raise">Raise</button>');
  });
  const state = () => page.evaluate(() => [window.ui.s.treasury, window.ui.s.taxRate]);
  await page.click('[data-act=raise]');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Space');
  // The mouse has pressed once and left the focus on the button. Enter and Space would normally
  // press a focused button again, so a value of 1 shows that both were kept from it.
  const [raised] = await state();
  await page.click('#tax');
  const [, rate] = await state();
  // A slider that still has the focus would move with these keys, Home even to its lowest value.
  // The rate has to stay where the mouse left it.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Home');
  expect([raised, rate === (await state())[1]]).toEqual([1, true]);
  // A press in the same moment would belong to the first one.
  await page.waitForTimeout(700);
  // What Tab has chosen is pressed.
  await page.keyboard.press('Tab');
  await page.focus('[data-act=raise]');
  await page.keyboard.press('Space');
  // One press by mouse and one by Space make 2, and the rate is still the one from the click.
  expect(await state()).toEqual([2, rate]);
});

test('a card waits while its lord writes in the chat, also on a desk', async () => {
  await page.setViewportSize({ width: 1440, height: 900 });
  const opened = await page.evaluate(() => {
    const { ui } = window;
    document.body.insertAdjacentHTML('beforeend', '<div id="chat" class="show"><input></div>');
    document.querySelector<HTMLElement>('#chat input')?.focus();
    ui.tell({ k: 'home', rank: 'end', title: 'Home again', text: 'All four live.' });
    const look = (): boolean => {
      // Says that he has not played for an endless while. What holds the card back in the first
      // look is therefore the writing alone, and not other work.
      ui.calm.playedAt = Number.NEGATIVE_INFINITY;
      ui.update(0.5);
      return ui.modalOpen;
    };
    const writes = look();
    document.querySelector<HTMLElement>('#chat input')?.blur();
    return [writes, look()];
  });
  expect(opened).toEqual([false, true]);
});

test('a grey button says why, and one whose reason has just gone acts once', async () => {
  await page.evaluate(() => {
    const { ui } = window;
    if (ui.home.plots[0]) ui.home.plots[0].level = 8;
    ui.act('bag');
  });
  const press = async () => {
    // Playwright waits for a disabled button to become usable before it clicks. With force it
    // presses right away, as a player would who does not care that the button is grey.
    await page.locator('[data-act=useGood][data-v=drum]').click({ force: true });
    return page.evaluate(() => [window.ui.home.goods['drum'] ?? 0, document.querySelector('.toast.err')?.textContent]);
  };
  // Without a drum the count stays at 0 and a slip with some text gives the reason.
  const none = await press();
  // The drums are given behind the back of the interface, so the button may still be grey from the
  // last drawing when it is pressed.
  await page.evaluate(() => Object.assign(window.ui.home.goods, { drum: 3 }));
  await page.waitForTimeout(1500);
  // Three drums minus one makes 2. The press was neither lost on a button that had looked grey nor
  // counted twice.
  expect([none, (await press())[0]]).toEqual([[0, expect.stringMatching(/\w/)], 2]);
});

test('a refused move keeps the building selected, a granted one takes it along', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    ui.s.treasury = 1e6;
    ui.cmd('build', { plot: 1, kind: 'inn' });
    // Starts a move, chooses the target as a press on the map would, and returns which plot is
    // selected then. That number tells how the move ended: the old plot after a refusal, the new
    // one after success.
    const move = (from: number, to: number) => {
      ui.act('moveStart', String(from));
      ui.select({ kind: 'plot', id: to });
      return ui.view.selected?.id;
    };
    // The inn is still being built and cannot be moved, so the selection stays on plot 1.
    const busy = move(1, 2);
    const plot = ui.s.plots[1];
    if (plot) {
      // Finishes the building by hand, so that the same move is allowed the second time.
      delete plot.build;
      plot.level = 1;
    }
    // Now the move goes through: plot 2 is selected and holds the inn. Moving it from 2 onto 2
    // changes nothing and leaves it selected.
    const moved = [busy, move(1, 2), ui.s.plots[2]?.type, move(2, 2)];
    // A plot to which a button leads is not the new site.
    ui.act('moveStart', '2');
    ui.act('focusPlot', '3');
    // The way to plot 3 came from a button and not from the map, so the inn stays on 2 and the
    // move is given up, which -1 stands for.
    return [...moved, ui.s.plots[2]?.type, ui.moveFrom];
  });
  expect(seen).toEqual([1, 2, 'inn', 2, 'inn', -1]);
});

test('two buildings swap places only once the lord has heard what both cost', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    ui.s.treasury = 1e6;
    for (const [plot, type] of [
      [1, 'inn'],
      [2, 'market'],
    ] as const)
      Object.assign(ui.s.plots[plot] ?? {}, { type, level: 3 });
    // What stands on plot 1, whether anything has been paid and whether a question is open. Any
    // amount below the million counts as paid, so the price itself is not fixed here.
    const state = () => [ui.s.plots[1]?.type, ui.s.treasury < 1e6, ui.modalOpen];
    ui.act('moveStart', '1');
    ui.select({ kind: 'plot', id: 2 });
    // Choosing an occupied target moves and costs nothing yet, but opens the question.
    const asked = state();
    document.querySelector<HTMLElement>('[data-act=swap]')?.click();
    return [asked, state()];
  });
  expect(seen).toEqual([
    ['inn', false, true],
    ['market', true, false],
  ]);
});

test('what waits opens one thing a frame, makes room for a siege, and survives one that fails', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const log: string[] = [];
    // One frame, then a note of whether a dialog is open.
    const look = (): void => {
      ui.update(0.05);
      log.push(ui.modalOpen ? 'shown' : 'hidden');
    };
    // The first thing in line breaks. Its error comes out of update, which the catch below turns
    // into an entry in the log.
    ui.later(() => {
      throw new Error('broken');
    });
    ui.tell({ k: 'race 1', rank: 'end', title: 'Realm Race', text: 'The third place' });
    try {
      ui.update(0.05);
    } catch {
      log.push('failed');
    }
    // The report behind the broken entry opens with the very next frame. So the failed entry has
    // been removed from the line, or it would fail again and again.
    look();
    // A siege with 9 seconds left. The report has to clear the view, although nobody has closed
    // it.
    ui.siege = { id: 'm1', key: 'm1', march: 1, foe: 'x', part: '', n: 1, arrive: 0, left: 9000, p: 0 };
    look();
    ui.siege = null;
    // The siege is over, but the report does not jump up at once. It returns after the calm has
    // been set below, so it was put aside and not lost.
    look();
    ui.calm.playedAt = Number.NEGATIVE_INFINITY;
    look();
    return log;
  });
  expect(seen).toEqual(['failed', 'shown', 'hidden', 'hidden', 'shown']);
});

test('the card of a greater castle comes before another one, once its place is free, and neither blocks the other', async () => {
  await page.setViewportSize({ width: 1440, height: 900 });
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const castle = ui.s.plots[0];
    if (castle) castle.level = 2;
    ui.tell({ k: 'castle 2', rank: 'moment', window: 'castle', w: 0, text: 'Castle 2' });
    ui.tell({ k: 'race 1', rank: 'end', title: 'Realm Race', text: 'The third place' });
    // With a zone selected the place of the castle's card is taken, so that card has to wait while
    // the dialog can go ahead.
    ui.select({ kind: 'zone', id: 0 });
    const log: string[] = [];
    const began = performance.now();
    for (let second = 0; second < 50; second++) {
      // The page's clock is replaced by one that runs a second per round, in step with update.
      // Fifty seconds of waiting pass in a moment and do not depend on the speed of the machine.
      performance.now = () => began + 1000 * second;
      if (second === 5) ui.tell({ k: 'boss 1', rank: 'moment', title: 'Your first boss', text: 'He fell' });
      if (second === 10) ui.act('closeModal');
      // Lifting the selection frees the place, and the castle's card comes. It leaves again
      // without a press before the fifty seconds are over, which is the last "city" in the log.
      if (second === 15) ui.select(null);
      ui.update(1);
      // False without a dialog, and then the card or the bare city is noted instead.
      const title = ui.modalOpen && ui.modalBox.querySelector('.ephd b')?.textContent;
      const now = title || (ui.hallCard.classList.contains('show') ? 'castle' : 'city');
      // Only changes are logged. Neither "Realm Race" nor "Your first boss" appears as a title of
      // its own, as what had gathered is told under the one heading "Meanwhile".
      if (now !== log.at(-1)) log.push(now);
    }
    return log;
  });
  expect(seen).toEqual(['city', 'Meanwhile', 'city', 'castle', 'city']);
});

test('how a raid has ended is read before the card of a greater castle comes', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const { plots, raid } = ui.s;
    const look = (): string => {
      // Five seconds in steps of one, enough for a waiting card to take its turn if nothing holds
      // it back.
      for (let second = 0; second < 5; second++) ui.update(1);
      const card = ui.hallCard.classList.contains('show') ? 'card' : 'city';
      return `${document.querySelector('#bnr .banner')?.className ?? 'no flag'} ${card}`;
    };
    if (plots[0]) plots[0].level = 2;
    ui.tell({ k: 'castle 2', rank: 'moment', window: 'castle', w: 0, text: 'Castle 2' });
    raid.active = true;
    const log = [look()];
    raid.active = false;
    // The result carries the current time of the city, so it counts as fresh, and its flag takes
    // the place of the alarm.
    raid.last = { t: ui.s.time, won: true, g: 5 };
    log.push(look());
    // Puts the last alarm endlessly far back instead of waiting for the flag's time to run out.
    // The flag goes, and the card that has waited since the beginning appears.
    ui.turns.alarmAt = Number.NEGATIVE_INFINITY;
    return [...log, look()];
  });
  expect(seen).toEqual(['banner raid city', 'banner raid won city', 'no flag card']);
});

test('an event that waits for its lord keeps its card open', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const event = { id: 'thieves', until: ui.s.time + 90 };
    ui.s.cityEvent = event;
    // Draws the event and counts its choices. They are in the page only while the card is
    // unfolded, so 0 would mean that it has closed.
    const open = (): number => {
      ui.dirty = true;
      ui.update(0.05);
      return ui.evSlot.querySelectorAll('[data-act=evChoice]').length;
    };
    ui.act('evOpen');
    const before = open();
    // An event that waits has its end pushed back. The interface must not take the changed time
    // for a new event, whose card would begin folded.
    event.until += 5;
    return [before > 0, open() === before];
  });
  expect(seen).toEqual([true, true]);
});

test('on a phone a raid and an event leave each other room, and neither covers a button nor lies under one', async () => {
  const covered = await page.evaluate(async () => {
    const { ui, parts } = window;
    const now = Date.now();
    // The clock is frozen, so the raid, which left a minute ago and arrives in seven, stays as far
    // away during the seconds that the test takes.
    ui.serverNow = () => now;
    // Where no goal takes it, flags hang in the corner.
    ui.quest.remove();
    const [depart, arrive] = [now - 60_000, now + 420_000];
    const raid = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Rosa', to: 1, toName: 'Home' } as const;
    ui.war = { me: 1, now, marches: [{ ...raid, part: 'treasury', n: 10, pw: 9000, depart, arrive }] };
    ui.s.cityEvent = { id: 'quarrel', until: ui.s.time + 240 };
    // Lets the flags settle over five rounds, with a pause of 210 ms after each, and then returns
    // the texts of the buttons whose middle cannot be pressed. An empty list is what the test
    // wants.
    const hidden = async (): Promise<(string | null)[]> => {
      for (let i = 0; i < 5; i++) {
        ui.dirty = true;
        ui.update(0.05);
        parts.placeSpeakers(ui, performance.now());
        await new Promise((done) => setTimeout(done, 210));
      }
      return [...document.querySelectorAll('#banners button, .hud .hb')].flatMap((one) => {
        const { left, top, width, height } = one.getBoundingClientRect();
        const seen = document.elementFromPoint(left + width / 2, top + height / 2);
        // Flags may scroll in their own slot, so a button there can lie under another part of the
        // same slot. It is also excused when what covers it is not part of the bars. For the
        // buttons of the bars themselves neither excuse counts.
        const scrolls = one.closest('#evslot, #bnr')?.contains(seen) || seen?.closest('.hud') === null;
        // A button without width is not shown and cannot be covered.
        return width === 0 || one.contains(seen) || (one.closest('#banners') && scrolls) ? [] : one.textContent;
      });
    };
    ui.act('evOpen');
    // The added value shows that the event's card is really unfolded. Otherwise an empty list
    // would say little.
    const choosing = [...(await hidden()), ui.evSlot.offsetHeight > 0];
    ui.act('danger', 'inm1:1');
    const one = await hidden();
    // The next raid has its card above the one that he has unfolded.
    const next = { ...raid, id: 2, part: 'treasury', n: 10, pw: 9000, depart, arrive: now + 120_000 } as const;
    ui.war = { ...ui.war, marches: [...ui.war.marches, next] };
    // The second raid, two minutes away, becomes the siege that the interface shows, matching the
    // march with id 2.
    ui.siege = {
      id: 'm2',
      key: 'm2',
      march: 2,
      foe: 'Rosa',
      part: '',
      n: 10,
      arrive: next.arrive,
      left: 120_000,
      p: 0,
    };
    ui.s.cityEvent = null;
    return [choosing, one, await hidden()];
  });
  expect(covered).toEqual([[true], [], []]);
});

test('on a small phone the orders for the defence end above the buttons at the foot, and scroll', async () => {
  await page.setViewportSize({ width: 740, height: 360 });
  const [card = 0, foot = 0] = await page.evaluate(async () => {
    const { ui, parts } = window;
    const now = Date.now();
    ui.serverNow = () => now;
    const arrive = now + 120_000;
    const raid = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Rosa', to: 1, toName: 'Home' } as const;
    const march = { ...raid, part: 'treasury', n: 10, pw: 9000, depart: now - 60_000, arrive } as const;
    ui.war = { me: 1, now, marches: [march], mv: { slots: 2, att: [], def: null } };
    const sight = { id: 'm1', key: 'm1', march: 1, foe: 'Rosa', part: 'treasury', n: 10 };
    ui.siege = { ...sight, arrive, left: 120_000, p: 0 };
    // Four rounds of drawing and placing. The orders are unfolded in the first one, after its
    // update, so three more follow in which the card can find its size.
    for (let i = 0; i < 4; i++) {
      ui.dirty = ui.onScreen.fresh = true;
      ui.update(0.6);
      if (i === 0) ui.act('sgOpen');
      parts.placeSpeakers(ui, performance.now());
    }
    const buttons = [...document.querySelectorAll('.hud .hb')].map((one) => one.getBoundingClientRect());
    // On a screen 360 high, a top edge below 260 picks out the buttons at the foot. Those with no
    // width are not shown and would give wrong edges.
    const low = buttons.filter(({ width, top }) => width > 0 && top > 260).map(({ top }) => top);
    return [ui.sgSlot.getBoundingClientRect().bottom, Math.min(...low)];
  });
  // A slot that is not shown measures 0, which would pass the comparison below without any card
  // being there.
  expect(card).toBeGreaterThan(0);
  expect(card).toBeLessThanOrEqual(foot);
});

test('after a raid its outcome is told before a waiting dialog opens, and a patient one lets the advisor finish', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const { raid } = ui.s;
    const log: string[] = [];
    const look = (): void => {
      ui.dirty = true;
      ui.update(0.05);
      // Each entry holds both facts, the flag and whether a dialog is open, so that their order
      // can be read from the log.
      log.push(`${document.querySelector('#bnr .banner')?.className ?? 'no flag'} ${ui.modalOpen ? 'dialog' : 'city'}`);
    };
    // The note has waited since before the raid, so it could open the moment that the raid ends.
    // The flag with the outcome has to get its time first.
    ui.tell({ k: 'promise', rank: 'note', window: 'promise', text: '' });
    raid.active = true;
    look();
    raid.active = false;
    raid.last = { t: ui.s.time, won: true, g: 5 };
    look();
    ui.turns.alarmAt = Number.NEGATIVE_INFINITY;
    // The flag's time has run out, but now the advisor is talking, and a mere note is patient
    // enough to wait for him as well.
    ui.tutorTalk = true;
    look();
    ui.tutorTalk = false;
    // He has looked on for a while.
    ui.calm.nudgeCalm = 60;
    // With the advisor silent and a minute of calm behind the lord, nothing is left that the note
    // would have to wait for.
    look();
    return log;
  });
  expect(seen).toEqual(['banner raid city', 'banner raid won city', 'banner raid won city', 'banner raid won dialog']);
});

/** `upgrade` costs something and `tab` only shows something; `before` lay there until the button came, and `!` was pressed. */
test.each([
  ['what only shows something, over another button', 'finishNow', '<button data-act="tab">', [1, 1, 1, 1, 1]],
  ['what costs something, over bare ground', '', '<button data-act="upgrade">', [0, 0, 0, 1, 1]],
  ['what costs something, over another button', 'close', '<button data-act="upgrade">', [0, 0, 0, 1, 1]],
  ['what has the next press pay, over another button', 'finishNow', '<button data-act="moveStart">', [0, 0, 0, 1, 1]],
  ['the same button with a higher price', 'upgrade', '<button data-act="upgrade">', [0, 0, 0, 0, 1]],
  ['the same button with a lower price', 'upgrade', '<button data-act="upgrade">', [1, 1, 1, 1, 1], 'Price 9K'],
  ['the same button a trifle dearer', 'upgrade', '<button data-act="upgrade">', [1, 1, 1, 1, 1], 'Price 55.4K'],
  ['the answer to a question', 'demolish', '<button data-act="demolish" data-sure>', [0, 0, 0, 0, 1]],
  ['what costs something where he tapped the ground', '!', '<button data-act="upgrade">', [0, 0, 0, 1, 1]],
])(
  'presses 50, 150, 300, 500 and 700 ms after it is seen, at 60 and at 5 pictures a second: %s',
  async (_, before, button, counted, words = 'Price 60K') => {
    const presses = await page.evaluate(
      ([first, second, price]) => {
        const { ui, parts } = window;
        let deeds = 0;
        // Counts what gets through. "tab" counts whenever it arrives, while other deeds also need
        // mayPay, just as they would before spending something.
        ui.act = (name) => void ((name === 'tab' || parts.mayPay()) && deeds++);
        const panel = ui.side;
        const place = 'display:block;position:fixed;left:400px;top:220px;width:120px;height:60px;z-index:99';
        // The test keeps its own clock and hands it to the looks and the events alike, so that an
        // age of 50 ms is exactly that.
        let now = performance.now();
        // The panel reaches from 400 to 520 and from 220 to 280, so this point lies well inside
        // it.
        const point = { bubbles: true, cancelable: true, clientX: 430, clientY: 250, detail: 1 };
        const send = (event: MouseEvent): void => {
          // The time of an event is read-only and set by the browser. A property of its own on the
          // event hides that value.
          Object.defineProperty(event, 'timeStamp', { value: now });
          document.elementFromPoint(430, 250)?.dispatchEvent(event);
        };
        const press = (): void => {
          send(new PointerEvent('pointerdown', point));
          send(new PointerEvent('pointerup', point));
          send(new MouseEvent('click', point));
        };
        const live = (ms: number, frame: number): void => {
          for (const end = now + ms; now < end; now += frame) parts.lookAtButtons(now, now);
        };
        const one = (age: number, frame: number): number => {
          // Ten seconds lie between two trials, so that no press or button of the last one plays a
          // part in this one.
          now += 10_000;
          // Both an empty name and "!" alone leave nothing here, and the panel stays hidden. They
          // differ below, where "!" has the bare ground pressed.
          const act = first?.replace('!', '');
          panel.style.cssText = act ? place : 'display:none';
          // The old price is 54.9K. Against it 60K is 9 percent more and has to be read anew,
          // 55.4K is less than 1 percent more and passes as the same, and 9K is cheaper and needs
          // no wait.
          panel.innerHTML = act ? `<button data-act="${act}" style="width:100%;height:100%">Price 54.9K</button>` : '';
          live(1000, frame);
          if (first?.startsWith('!')) press();
          // The exchange happens between two pictures: the old button was in the last one, the new
          // one will be in the next.
          now += frame;
          panel.style.cssText = place;
          panel.innerHTML = `${second?.replace('>', ' style="width:100%;height:100%">')}${price}</button>`;
          // What a frame has laid out is seen as the next one begins.
          parts.lookAtButtons(now, now);
          now += frame;
          // The age of a button is counted from the first look that can have noticed it, not from
          // the moment when its markup was set.
          const seen = now;
          // Looks only on whole frames. For an age of 300 at 200 ms a frame, 300 - 100 = 200
          // leaves one look, and the clock is then set to 300 for the press.
          live(age - (age % frame), frame);
          now = seen + age;
          deeds = 0;
          press();
          return deeds;
        };
        // Frames of 16 and 200 ms are about 60 and exactly 5 pictures a second.
        return [16, 200].map((frame) => [50, 150, 300, 500, 700].map((age) => one(age, frame)));
      },
      [before, button, words],
    );
    // Both speeds have to give the same row. In [0, 0, 0, 1, 1] the wait ends between 300 and 500
    // ms, in [0, 0, 0, 0, 1] between 500 and 700.
    expect(presses).toEqual([counted, counted]);
  },
);

test('what a bubble has half hidden is bought 350 ms after that has gone at the earliest, and at once beside it', async () => {
  const bought = await page.evaluate(() => {
    const { ui, parts } = window;
    let deeds = 0;
    ui.act = () => void (parts.mayPay() && deeds++);
    // The button for sale reaches from 400 to 700 across and from 100 to 200 down. The bubble
    // begins at 600 and ends at 140, so at a height of 125 the point 650 lies under it and 450
    // beside it.
    ui.side.style.cssText = 'display:block;position:fixed;left:400px;top:100px;width:300px;height:100px;z-index:99';
    ui.side.innerHTML = '<button data-act="build" style="width:100%;height:100%">Blacksmith</button>';
    const bubble = document.createElement('div');
    bubble.style.cssText = 'position:fixed;left:600px;top:60px;width:200px;height:80px;z-index:999';
    bubble.innerHTML = '<button data-tut="ok" style="width:100%;height:100%">Got it</button>';
    document.body.append(bubble);
    let now = performance.now();
    // Presses whatever lies at this point of the line and returns how many deeds came of it.
    const press = (x: number): number => {
      deeds = 0;
      const at = { bubbles: true, cancelable: true, clientX: x, clientY: 125, detail: 1 };
      for (const event of [new PointerEvent('pointerdown', at), new MouseEvent('click', at)]) {
        Object.defineProperty(event, 'timeStamp', { value: now });
        document.elementFromPoint(x, 125)?.dispatchEvent(event);
      }
      return deeds;
    };
    /** Presses so long after the bubble has gone; `hides` leaves it in the page, out of sight. */
    const after = (ms: number, x: number, hides = false): number => {
      now += 10_000;
      bubble.style.visibility = 'visible';
      bubble.style.display = 'block';
      // For a second both lie there together, so the button as such is long known and only its
      // hidden part is new.
      for (const end = now + 1000; now < end; now += 100) parts.lookAtButtons(now, now);
      if (hides) bubble.style.visibility = 'hidden';
      else bubble.style.display = 'none';
      const gone = now;
      // Looks every 50 ms until the press. With 0 there is none, and the press comes before the
      // page could notice that the bubble has gone.
      for (; now < gone + ms; now += 50) parts.lookAtButtons(now, now);
      return press(x);
    };
    // Under the bubble a press fails at once, whichever way the bubble was hidden, and after 200
    // ms too. It counts after 600. Beside the bubble it counts at once, since that part could be
    // read all along.
    const waits = [after(0, 650), after(0, 650, true), after(200, 650), after(600, 650), after(0, 450)];
    // Of a list that ends beside this part the last row goes on below its edge, and the press itself closes it.
    bubble.style.display = 'block';
    bubble.style.visibility = 'visible';
    // Cuts off the left 150 pixels, so the bubble shows from 750 on. Its rectangle still covers
    // 650, but the button has been visible there, and the press must count.
    bubble.style.clipPath = 'inset(0 0 0 150px)';
    for (const end = now + 1000; now < end; now += 100) parts.lookAtButtons(now, now);
    // Caught on its way down, before the button hears of the press, so the bubble has already gone
    // when the press is judged.
    addEventListener('pointerdown', () => bubble.remove(), { capture: true, once: true });
    return [...waits, press(650)];
  });
  expect(bought).toEqual([0, 0, 0, 1, 1, 1]);
});

test('a second tap within the same picture does not answer the question that the first one has called up', async () => {
  const stands = await page.evaluate(() => {
    const { ui, parts } = window;
    const id = 4;
    ui.s.plots[id] = { type: 'blacksmith', level: 1, revenue: 0, builtAt: 0 };
    ui.select({ kind: 'plot', id });
    ui.update(0.05);
    // Ten seconds ahead of the real clock, so that nothing that the page has looked at by itself
    // interferes with the times below.
    const start = performance.now() + 10_000;
    const tap = (ms: number): void => {
      // Looked up at each tap, since the question replaces the button, and the second finger lands
      // on whatever stands there now.
      const button = ui.selbar.querySelector('[data-act=demolish]');
      const { left = 0, top = 0 } = button?.getBoundingClientRect() ?? {};
      const at = { bubbles: true, cancelable: true, clientX: left + 9, clientY: top + 9, detail: 1 };
      for (const event of [new PointerEvent('pointerdown', at), new MouseEvent('click', at)]) {
        Object.defineProperty(event, 'timeStamp', { value: start + ms });
        button?.dispatchEvent(event);
      }
    };
    const look = (ms: number): void => parts.lookAtButtons(start + ms, start + ms);
    // These two looks make the first button a second old, so that the tap at 0 is accepted.
    look(-1200);
    look(-1000);
    tap(0);
    // No look lies between the two taps. The question has not been in any picture yet, so this tap
    // cannot be an answer, and the blacksmith still stands.
    tap(150);
    const before = ui.s.plots[id]?.type;
    // Now the question is seen, from 200 on. The tap at 1200 comes a full second later and is a
    // real answer, which tears the building down.
    look(200);
    look(400);
    tap(1200);
    return [before, ui.s.plots[id]?.type];
  });
  expect(stands).toEqual(['blacksmith', null]);
});

test('a refused press is seen, and the next one counts', async () => {
  const seen = await page.evaluate(async () => {
    const { ui, parts } = window;
    const deeds: string[] = [];
    ui.act = (deed) => void (parts.mayPay() && deeds.push(deed));
    ui.side.style.cssText = 'display:block;position:fixed;left:60px;top:60px;z-index:99';
    const at = { bubbles: true, cancelable: true, clientX: 70, clientY: 70, detail: 1 };
    const start = performance.now() + 10_000;
    const press = async (ms: number): Promise<boolean> => {
      const button = ui.side.querySelector('button');
      for (const event of [new PointerEvent('pointerdown', at), new MouseEvent('click', at)]) {
        Object.defineProperty(event, 'timeStamp', { value: start + ms });
        button?.dispatchEvent(event);
      }
      // Lets what was put off until after the event run, so that the mark of a refusal can be
      // found on the button.
      await new Promise((later) => setTimeout(later));
      return button?.classList.contains('refused') === true;
    };
    ui.side.innerHTML = '<button data-act="close" style="width:99px;height:99px">Close</button>';
    parts.lookAtButtons(start - 200, start - 200);
    ui.side.innerHTML = '<button data-act="upgrade" style="width:99px;height:99px">Pay</button>';
    parts.lookAtButtons(start, start);
    // Both presses come too soon after "Close" has turned into "Pay". Each has to be shown as
    // refused, and no deed may have come of them.
    const shaken = [await press(10), await press(100)];
    const early = deeds.length;
    parts.lookAtButtons(start + 20, start + 20);
    // 450 ms after the button was first seen the press is accepted. The refused ones have not
    // started the wait over again.
    await press(450);
    ui.side.style.left = '400px';
    ui.side.innerHTML = '<button data-act="upgrade" data-v="3">By keyboard</button>';
    // No finger came before this click, as with a key, and no look has seen the button yet. It
    // counts all the same and makes the second deed.
    ui.side.querySelector('button')?.click();
    return [...shaken, early, deeds.length];
  });
  expect(seen).toEqual([true, true, 0, 2]);
});

test('a slip that has ordered something of the server holds up no other slip', async () => {
  const pressed = await page.evaluate(() => {
    const { ui, parts } = window;
    // The server never answers, so the order of the first slip is still open when the second one
    // is pressed.
    window.fetch = () => new Promise(() => {});
    const ran: string[] = [];
    for (const news of ['one', 'two']) {
      const run = (): void => {
        ran.push(news);
        void parts.call('gemSpend', { item: 'm50', w: 0 });
      };
      ui.toast(news, 'ok', { label: 'Go', run });
    }
    // Both are pressed in one go. If open orders were kept for all slips together, "two" would be
    // missing.
    for (const slip of document.querySelectorAll<HTMLElement>('.toast.act')) slip.click();
    return ran;
  });
  expect(pressed).toEqual(['one', 'two']);
});

test('a button that has ordered something of the server waits for the answer, and then it is free again', async () => {
  const seen = await page.evaluate(async () => {
    const { ui, parts } = window;
    let answer = (): void => {};
    // The function given to a Promise runs at once, so answer is the real one before anything can
    // call it.
    const answered = new Promise<void>((told) => (answer = told));
    window.fetch = () => answered.then(() => new Response('{}'));
    const orders: Promise<unknown>[] = [];
    // Each order is kept as a promise. Their number shows how many presses got through, and
    // waiting for them shows when the answer has been dealt with.
    ui.act = () => void orders.push(parts.call('gemSpend', { item: 'm50', w: 0 }));
    ui.side.style.cssText = 'display:block;position:fixed;left:60px;top:60px;z-index:99';
    ui.side.innerHTML = '<button class="btn" data-act="buy">Buy</button>';
    const button = ui.side.querySelector('button');
    // Looks at the page as of a later moment and tells whether the button is marked as busy. The
    // moments given below rise, so time does not run backwards for it.
    const waits = (later: number): boolean => {
      const now = performance.now() + later;
      parts.lookAtButtons(now, now);
      return button?.getAttribute('aria-busy') === 'true';
    };
    button?.click();
    // The second press falls while the first order is open, and must not send another one.
    button?.click();
    const before = [orders.length, waits(1000)];
    answer();
    await Promise.all(orders);
    const after = waits(2000);
    // With the answer in, the mark has gone, and the same button orders once more, the second time
    // in all.
    button?.click();
    return [...before, after, orders.length];
  });
  expect(seen).toEqual([1, true, false, 2]);
});

test.each([
  ['the ground', '#game'],
  ['a window', '#box'],
])('a press for the button of a flag that has just gone does not fall through to %s', async (_name, below) => {
  const reached = await page.evaluate(async (selector) => {
    const { ui } = window;
    const ground = document.querySelector(selector) as HTMLElement;
    let presses = 0;
    // Counts what reaches the ground or the window itself. A press that is stopped on its way down
    // to it is not heard here.
    ground.addEventListener('pointerdown', () => presses++);
    ui.tell({ k: 'thieves', rank: 'alarm', text: 'Thieves!', go: { label: 'Look', act: 'wall' } });
    ui.dirty = true;
    ui.update(0.5);
    // The place of the button is taken while the flag still hangs, because afterwards there is
    // nothing left to measure.
    const { x = 0, y = 0 } = ui.banners.querySelector('.btn')?.getBoundingClientRect() ?? {};
    // The second frame begins when the first one is seen.
    const see = (): void => {
      for (const now of [performance.now(), performance.now()]) window.parts.lookAtButtons(now, now);
    };
    see();
    const press = (): void => {
      // Sent straight to what lies below, at the point where the button was, as happens to a
      // finger that comes a moment too late.
      ground.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: x + 9, clientY: y + 9 }));
    };
    ui.heard('thieves');
    ui.dirty = true;
    ui.update(0.5);
    press();
    const early = presses;
    // Real time has to pass here, as these looks use the real clock. After about 550 ms in all,
    // the same press belongs to the ground again.
    await new Promise((later) => setTimeout(later, 150));
    see();
    await new Promise((later) => setTimeout(later, 400));
    press();
    return [early, presses];
  }, below);
  expect(reached).toEqual([0, 1]);
});

test('a button that covers half of one on a flag takes its presses', async () => {
  const place = await page.evaluate(async () => {
    const { ui, parts } = window;
    ui.tell({ k: 'thieves', rank: 'alarm', text: 'Thieves!', go: { label: 'Look', act: 'wall' } });
    ui.actions.set('chat', { run: () => document.body.append('The chat') });
    ui.dirty = true;
    ui.update(0.05);
    const { left, top, width, height } =
      document.querySelector('.banner .btn')?.getBoundingClientRect() ?? new DOMRect();
    // The new button takes the left half of the one on the flag and lies above it.
    const box = `position:fixed;z-index:999;left:${left}px;top:${top}px;width:${width / 2}px;height:${height}px`;
    ui.root.insertAdjacentHTML('beforeend', `<button data-act="chat" style="${box}"></button>`);
    // Three looks 250 ms apart, so that both buttons have been there for long enough and the press
    // is not refused as too early.
    for (let i = 0; i < 3; i++) {
      await new Promise((later) => setTimeout(later, 250));
      parts.lookAtButtons(performance.now(), performance.now());
    }
    // A quarter of the width is the middle of the covered half.
    return [left + width / 4, top + height / 2] as const;
  });
  await page.mouse.click(...place);
  expect(await page.evaluate(() => document.body.textContent)).toContain('The chat');
});

test.each([
  ['a press', false],
  ['Escape', true],
])('%s just as a card opens by itself is not for it, and the card comes back whole', async (_name, byKey) => {
  const seen = await page.evaluate((key) => {
    const { ui } = window;
    ui.tell({ k: 'home', rank: 'end', title: 'Home again', text: 'All four live.' });
    ui.update(0.5);
    const opened = ui.modalOpen;
    // What a finger meets there just after the card has opened. It is still the canvas, so the
    // press was meant for the city.
    const below = document.elementFromPoint(420, 200);
    if (key) ui.escape();
    else below?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 420, clientY: 200 }));
    // The next page would tell of it, should this one end first.
    const pressed = [below?.id, ui.modalOpen, ui.desk.list.length];
    // The press counts as work, so the card does not push in again half a second later. It returns
    // once the calm is set below, with its title and its text.
    ui.update(0.5);
    const atWork = ui.modalOpen;
    ui.calm.playedAt = Number.NEGATIVE_INFINITY;
    ui.update(0.5);
    return [opened, ...pressed, atWork, ui.modalOpen, ui.modalBox.querySelector('.ephd')?.textContent];
  }, byKey);
  expect(seen).toEqual([true, 'game', false, 1, false, true, 'Home againAll four live.']);
});

test('an early press neither closes the question that greets a new lord nor answers it', async () => {
  const seen = await page.evaluate(() => {
    const { ui, parts } = window;
    const ends: boolean[] = [];
    ui.later(() => parts.openModal(ui, '<button data-act="closeModal">Alone</button>'));
    ui.update(0.5);
    // A listener for the end of the welcome makes this dialog the one that greets a new lord.
    // Unlike a card, it must not give way to an early press.
    ui.onWelcomeEnd = (replaced) => void ends.push(replaced);
    // The place of the answer itself, where a hasty finger could do the most.
    const { x = 0, y = 0 } = ui.modalBox.lastElementChild?.getBoundingClientRect() ?? {};
    const at = { bubbles: true, clientX: x + 5, clientY: y + 5 };
    const below = document.elementFromPoint(at.clientX, at.clientY);
    const acts: string[] = [];
    ui.act = (name) => void acts.push(name);
    // Tried on what lies at that place and on a button of the bars. Neither may act, and the
    // question stays open without being ended.
    for (const lies of [below, document.querySelector('#ui .hb[data-act]')]) {
      lies?.dispatchEvent(new PointerEvent('pointerdown', at));
      lies?.dispatchEvent(new MouseEvent('click', { ...at, detail: 1 }));
    }
    return [ui.modalOpen, ends, acts];
  });
  expect(seen).toEqual([true, [], []]);
});

test('a window that nobody has asked for waits for a lord at work, and the bell leads to it', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    ui.tell({ k: 'raid 1', rank: 'end', title: 'Raid', text: 'Won' });
    // He has played just now, so a report that he did not ask for has to wait.
    ui.calm.playedAt = performance.now();
    ui.update(0.5);
    const early = ui.modalOpen;
    ui.act('alerts');
    // The list behind the bell has an entry for what waits. Opening it from there is his own wish,
    // and so it happens although he is at work.
    document.querySelector<HTMLElement>('#alerts [data-act=waiting]')?.click();
    const asked = ui.modalOpen;
    ui.act('closeModal');
    for (let look = 0; look < 2; look++) ui.update(0.5);
    // Once read, the report leaves no reminder behind.
    return [early, asked, ui.notes.some(({ k }) => k === 'waits')];
  });
  expect(seen).toEqual([false, true, false]);
});

test('more than a fifth of the treasury is given away only when its lord says so twice', async () => {
  const held = await page.evaluate(() => {
    const { ui } = window;
    const treasury: number[] = [];
    // Presses the button and notes the treasury after it, so the three numbers show which press
    // has paid.
    const press = (selector: string): void => {
      document.querySelector<HTMLElement>(selector)?.click();
      treasury.push(Math.round(ui.s.treasury));
    };
    ui.s.treasury = 1000;
    ui.side.innerHTML =
      '<button data-act="bounty" data-v="0:200"></button><button data-act="bounty" data-v="0:600"></button>';
    // 200 of 1000 is exactly a fifth and not more, so it is paid at once and 800 are left.
    press('#side [data-v="0:200"]');
    // Now 600 of 800 is far above a fifth, which would be 160. Nothing is paid yet, and a question
    // opens instead.
    press('#side [data-v="0:600"]');
    // The same deed, pressed inside the question, is the second word. It pays the 600, leaves 200
    // and closes the dialog.
    press('#modal [data-act=bounty]');
    return [...treasury, ui.modalOpen];
  });
  expect(held).toEqual([800, 800, 200, false]);
});

test('without gold the goal’s button leads to whoever waits for an answer, and to the look that the city has earned', async () => {
  const [story, look] = await page.evaluate(() => {
    const { ui } = window;
    // The button of the goal that acts, as opposed to the one that shows more.
    const gold = (): HTMLElement => ui.quest.querySelector('.qn button:not(.qmore)') as HTMLElement;
    // Does what the button would do, with the name and the value that it carries at that moment.
    // Two updates in a row may give it another errand.
    const press = (): void => {
      ui.act(gold().dataset.act ?? '', gold().dataset.v);
      ui.dirty = true;
      ui.update(1);
    };
    // The feast costs 100 and the treasury is empty, so the goal cannot offer anything to buy and
    // points to the event instead.
    Object.assign(ui.home, { treasury: 0, cityEvent: { id: 'feast', until: ui.home.time + 60, cost: 100 } });
    ui.dirty = true;
    ui.update(1);
    const said = gold().textContent;
    press();
    // A second press doesn't fold it again.
    press();
    // Both choices are still there after the second press, so that press has left the card open.
    const card = ui.evSlot.querySelectorAll('[data-act=evChoice]').length;
    // The event is over, and the city owns a banner that is marked as new and has not been put on.
    // That becomes the next errand of the button, which opens the looks on their tab for banners.
    Object.assign(ui.home, { cityEvent: null, cosm: { own: ['banner.azure'], new: ['banner.azure'], sel: {} } });
    ui.dirty = true;
    ui.update(1);
    press();
    return [[said, card], ui.modalBox.querySelector('.cxtabs .on')?.textContent];
  });
  expect(story).toEqual([expect.stringContaining('The Heroes Want a Feast'), 2]);
  expect(look).toContain('Banner');
});
