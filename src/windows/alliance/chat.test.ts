/*
 * Drives the chat panel with hand-made hosts, so that neither a server nor a real page is needed.
 * Three of the tests build a ChatPanel on a stubbed document, feed it a history and single lines,
 * and look at its unread count, its lines, its partner or its text field. The last one hands a
 * plain object to chatHtml and looks at the markup of the list. The document has to be stubbed
 * before a panel is built, as that creates its element and starts loading at once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ChatHistory, ChatMessage } from '../../net/records/chat';
import { ChatPanel } from './chat';
import { chatHtml } from './chathtml';
import { NOBODY } from './window';

// An open panel draws itself, and the elements here are bare objects that can't take markup.
vi.mock('../kit/morph', () => ({ morphHtml() {} }));
afterEach(() => vi.unstubAllGlobals());

const ME = 1;
const line = (id: number, ch: ChatMessage['ch'] = 'a', from = 2): ChatMessage => ({
  id,
  ch,
  from,
  name: 'Bo',
  time: id,
  text: `${id}`,
});

test('a letter stays unread until he has read it, also on his next page and after a lost line; old talk isn’t for a newcomer', async () => {
  // Without the class 'show' the panel counts as closed: it draws nothing, and loading doesn't
  // mark letters as read.
  const el = { addEventListener() {}, classList: { contains: () => false } };
  vi.stubGlobal('document', { createElement: () => el, body: { append() {} } });
  vi.stubGlobal('addEventListener', () => {});
  const said = { w: [], a: [line(1)], p: [line(2, 'p')] };
  // Lives outside the panel, so each new page finds the marks that the one before has left.
  const read: Partial<Record<string, number>> = {};
  const host = {
    me: () => ME,
    ally: () => ({ ally: { id: 3 }, blocked: [] }),
    changed() {},
    heard: (ch: string) => read[ch],
    read(ch: string, until: number) {
      read[ch] = until;
    },
    history: async (): Promise<ChatHistory> => said,
  };
  const page = async (): Promise<ChatPanel> => {
    const chat = new ChatPanel(host as unknown as ChatPanel['host']);
    await chat.load();
    return chat;
  };
  const chat = await page();
  const seen = [chat.dot()];
  // His own words are back before what came meanwhile.
  said.a = [line(1), line(3), line(4), line(5, 'a', ME)];
  chat.onLine(line(5, 'a', ME));
  await chat.load();
  seen.push(chat.dot(), (await page()).dot());
  read['p'] = 2;
  seen.push((await page()).dot());
  expect(seen).toEqual([1, 3, 3, 2]);
  // How a battle has ended comes before the last lines of a talkative alliance.
  said.a = Array.from({ length: 152 }, (_, i) => line(i + 1));
  expect((await page()).lines.a[0]?.id).toBe(1);
});

test('what a lord has written who was blocked is there as soon as he is heard again', async () => {
  const el = { addEventListener() {}, classList: { contains: () => false } };
  vi.stubGlobal('document', { createElement: () => el, body: { append() {} } });
  vi.stubGlobal('addEventListener', () => {});
  let ally = { ...NOBODY, ally: null, blocked: [{ id: 2, name: 'Bo' }] };
  const host = {
    me: () => ME,
    ally: () => ally,
    changed() {},
    heard: () => 9,
    read() {},
    history: async () => ({ w: [], a: [], p: ally.blocked.length ? [] : [line(1, 'p')] }),
  };
  const chat = new ChatPanel(host as unknown as ChatPanel['host']);
  await chat.load();
  expect(chat.lines.p).toEqual([]);
  // The host reads this variable, so from here on the history contains the letter. One blocked
  // lord fewer, in the same alliance, is what makes onAlly load again.
  ally = { ...ally, blocked: [] };
  chat.onAlly(ally);
  // onAlly doesn't wait for the load that it starts.
  await vi.waitFor(() => expect(chat.lines.p).toHaveLength(1));
});

test('a private answer goes to whoever has written last, unless he has chosen somebody or is writing already', async () => {
  const field = { value: '', focus() {}, getBoundingClientRect: () => ({ top: 0 }) };
  // The panel counts as open throughout, even after toggle(false), which here just lets go of the
  // chosen partner.
  const classList = { contains: (name: string) => name === 'show', add() {}, remove() {} };
  const heard: Record<string, (event: object) => void> = {};
  const addEventListener = (kind: string, hear: (event: object) => void): void => {
    heard[kind] = hear;
  };
  const write = (text: string): void => {
    field.value = text;
    heard['input']?.({});
  };
  const el = { addEventListener, classList, style: {}, querySelector: () => field };
  vi.stubGlobal('document', { createElement: () => el, body: { append() {} } });
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  const said = { w: [], a: [], p: [line(1, 'p'), { ...line(2, 'p', ME), to: 7, toName: 'Ada' }] };
  const host = {
    me: () => ME,
    ally: () => ({ ally: null, blocked: [] }),
    changed() {},
    heard: () => 9,
    read() {},
    now: () => 9,
    send: () => true,
    history: async (): Promise<ChatHistory> => said,
  };
  const chat = new ChatPanel(host as unknown as ChatPanel['host']);
  await chat.load();
  chat.ch = 'p';
  chat.toggle(true);
  const to = [chat.dm?.id];
  const hear = (from: number): void => {
    // The id must be a new one, for a line whose id is known already is not added.
    chat.onLine(line(chat.lines.p.length + 1, 'p', from));
    to.push(chat.dm?.id);
  };
  hear(3);
  write('Hello');
  hear(4);
  // What he has begun to write to the world answers the last letter when he turns to that.
  chat.ch = 'w';
  write('Hello all');
  hear(2);
  chat.ch = 'p';
  chat.render();
  to.push(chat.dm?.id);
  hear(4);
  write('');
  chat.openDm(8, 'Eve');
  hear(5);
  chat.toggle(false);
  chat.openAllies();
  chat.ch = 'p';
  hear(6);
  write('Well');
  heard['submit']?.({ preventDefault() {} });
  hear(9);
  // He answers Ada (7), to whom he wrote last, then 3, who stays while 'Hello' is being written.
  // 'Hello all' goes over to 2, and 8 is chosen by hand. Closing frees the choice for 6, and
  // sending to 6 fixes it again.
  expect(to).toEqual([7, 3, 3, 3, 2, 2, 8, 6, 6]);
  // The second offer replaces the first, since that still stands in the field unchanged.
  for (const hill of ['Eagle Hill', 'Red Ridge']) chat.openAllies(hill);
  const ready = field.value;
  write('Mine');
  chat.openAllies('Eagle Hill');
  expect([ready, field.value]).toEqual(['Red Ridge', 'Mine']);
  write('');
  chat.openDm(8, 'Eve', 'Send others');
  const asked = field.value;
  chat.openDm(7, 'Ada');
  expect([asked, field.value]).toEqual(['Send others', '']);
});

test.each([
  [[], /data-v="7"[^>]*>Give heroes/],
  [[1, 2], /data-v="7"[^>]*>✏️ Change \(2\)/],
])('a call to a battle leads there, and says how many heroes he has given: %j', (my, says) => {
  const [a, at] = [{ id: 1, name: 'Fox', tag: 'FOX' }, 3_600_000];
  // Battle 6 is at the same hour, but for hill 2. The call names no hill, which counts as -1, so
  // just battle 7 fits.
  const fields = [
    { id: 6, kind: 'hill', hill: 2, a, at, state: 'open', my: [9] },
    { id: 7, kind: 'war', hill: -1, a, at, state: 'open', my },
  ];
  const host = {
    ally: () => ({}),
    war: () => null,
    me: () => ME,
    now: () => 0,
    grown: () => true,
    fields: () => fields,
  };
  const call = { id: 1, ch: 'a', time: 0, sys: 'pvp.sys.declaredOn', args: { tag: 'FOX', foe: 'Fox', at } };
  const chat = {
    ch: 'a',
    lines: { a: [call] },
    hide: new Set(),
    unsaid: { lines: [] },
    shows: () => true,
    unread: () => 0,
    host,
  };
  expect(chatHtml(chat as unknown as ChatPanel)['clist']).toMatch(says);
});
