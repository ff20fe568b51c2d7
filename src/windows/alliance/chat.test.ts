import { afterEach, expect, test, vi } from 'vitest';
import type { ChatHistory, ChatMessage } from '../../net/records/chat';
import { ChatPanel } from './chat';

afterEach(() => vi.unstubAllGlobals());

const ME = 1;
const line = (id: number, from = 2): ChatMessage => ({ id, ch: 'a', from, name: 'Bo', time: id, text: `${id}` });

test('what came while the line was lost is unread, also when his own words are back before it', async () => {
  const el = { addEventListener() {}, classList: { contains: () => false } };
  vi.stubGlobal('document', { createElement: () => el, body: { append() {} } });
  vi.stubGlobal('addEventListener', () => {});
  let a = [line(1)];
  const host = {
    ...{ me: () => ME, ally: () => ({ ally: { id: 3 } }), changed() {} },
    history: async (): Promise<ChatHistory> => ({ w: [], a, p: [] }),
  };
  const chat = new ChatPanel(host as unknown as ChatPanel['host']);
  await chat.load();
  a = [line(1), line(2), line(3), line(4, ME)];
  chat.onLine(line(4, ME));
  await chat.load(true);
  expect(chat.dot()).toBe(2);
});
