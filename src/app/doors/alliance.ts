import { dayKey } from '../../core/calendar';
import { t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { citiesOf, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { AUTO_HELP_MINUTES } from '../../game/online/alliance';
import { call, callOp } from '../../net/api';
import type { AllianceState } from '../../net/records/alliance';
import { isOn } from '../../settings/switches';
import { noteAbyss } from '../../windows/advice/abyss';
import { noteHelp } from '../../windows/advice/pastimes';
import { ChatPanel } from '../../windows/alliance/chat';
import { AllianceWindow, NOBODY } from '../../windows/alliance/window';
import { type Behind, enter } from '../../windows/doors';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { allyLinesMissed, allyLinesRead } from '../news/allylines';
import { keepLinesMissed } from '../news/keepnews';
import { addFriend } from './kindness';

/** The alliance and the chat: one window and one panel behind three doors. */

interface AllianceDoors {
  readonly social: Behind<'social'>;
  readonly chat: Behind<'chat'>;
  readonly assist: Behind<'assist'>;
}

/** How often the builds are looked through that may want help, and how soon again when the server has refused one. */
const HELP_EVERY_S = 3;
const HELP_AGAIN_S = 60;

function makeWindow(shell: Shell): AllianceWindow {
  const { session, ui, root } = shell;
  const caravan = (id: number, name: string): void => ui.windows.friends?.caravan(id, name);
  return new AllianceWindow({
    home: root,
    now: () => session.serverNow(),
    war: () => session.news.last.war ?? null,
    ally: () => session.news.last.ally ?? null,
    me: () => session.news.last.war?.me ?? 0,
    toast: (text, kind) => ui.toast(text, kind),
    // Each of his devices sees it, and one of them tells him. Where he stands now is all that counts.
    news: (news, at = session.serverNow()) =>
      ui.tell({ ...news, k: `place ${dayKey(at)} ${spoken(news.text)}`, of: 'place' }),
    op: (op, args) => callOp('allyOp', op, args),
    coins: (op, args) => callOp('akceOp', op, args),
    abyss: (args) => callOp('abyssOp', 'go', args),
    huntTimes: (times) => call('huntTimesSave', { times }),
    unblock: (user) => call('blockUser', { user, on: false }),
    recall: (march) => call('recallMarch', { march }),
    async list() {
      const answer = await call('allyList');
      return answer.err === undefined ? answer.list : null;
    },
    async profile(id) {
      const answer = await call('allyProfile', { id });
      return answer.err === undefined ? answer : null;
    },
    map: (city, mode) => ui.windows.world.open({ city, ...(mode && { mode }) }),
    boss: (boss) => ui.windows.world.open({ boss }),
    joinRally: (id) => ui.windows.world.join(id),
    pvp: () => enter(ui, 'pvp', (pvp) => pvp.open('field')),
    // Only parties of the old city go down into the Abyss.
    party: () => ui.act('evGo', 'party'),
    dm: (id, name) => ui.windows.chat?.openDm(id, name),
    ...(ui.windows.friends && { caravan }),
    changed: () => {
      ui.dirty = true;
    },
  });
}

function makeChat(shell: Shell, ally: AllianceWindow): ChatPanel {
  const { session, ui, root } = shell;
  const leave = (go: () => void): void => {
    closeWindows();
    go();
  };
  return new ChatPanel({
    me: ally.host.me,
    now: ally.host.now,
    war: ally.host.war,
    toast: ally.host.toast,
    ally: () => session.news.last.ally ?? NOBODY,
    grown: () => root.realm !== undefined,
    busy: () => ui.modalOpen || shell.stage.room !== null,
    heard: (ch) => ui.desk.chat?.[ch],
    read(ch, until) {
      // To whoever comes for the first time it has only been counted as read.
      if (ch === 'a' && ui.desk.chat?.[ch] !== undefined) allyLinesRead(ui, until);
      if (until > (ui.desk.chat?.[ch] ?? 0)) ui.desk.chat = { ...ui.desk.chat, [ch]: until };
    },
    async history() {
      const answer = await call('chatHistory');
      if (answer.err !== undefined) return null;
      keepLinesMissed(shell, answer.a);
      allyLinesMissed(shell, answer.a);
      return answer;
    },
    send: (...line) => session.chat(...line),
    block: (user, on) => call('blockUser', { user, on }),
    report: (user, reason, msg) => call('reportUser', { user, reason, ...(msg && { msg }) }),
    befriend: (id, name) => void addFriend(shell, id, name),
    decide(what, id, done) {
      const { op } = ally.host;
      const requests = {
        pin: () => op('pin', { msg: id }),
        unpin: () => op('unpin', {}),
        invite: () => op('invite', { user: id }),
      };
      void ally.run(requests[what], done);
    },
    joinRally: (id) => leave(() => ui.windows.world.join(id)),
    target: ({ city, boss, nest }) =>
      leave(() =>
        ui.windows.world.open({
          ...(city && { city }),
          ...(boss !== undefined && { boss }),
          ...(nest !== undefined && { nest }),
        }),
      ),
    reinforce: (city) => leave(() => ui.windows.world.open({ city, mode: 'help' })),
    openKeeps: () => ui.onKeepTab?.(),
    fields: () => session.news.last.pvp?.state?.fields ?? [],
    openFields: (battle) => enter(ui, 'pvp', (pvp) => pvp.open(battle ? `field:${battle}` : 'field')),
    watchField: (id) => enter(ui, 'pvp', (pvp) => pvp.watch(id)),
    changed: () => {
      ui.dirty = true;
    },
  });
}

/** Long builds that nobody has been asked to help with yet: the city notes it when the alliance has agreed. */
function unaided(root: City): (readonly [w: 0 | 1, plot: number])[] {
  const least = AUTO_HELP_MINUTES * 60;
  return citiesOf(root).flatMap((city) =>
    city.plots.flatMap(({ build }, plot) =>
      build && !build.a && build.end - city.time >= least ? [[isRealm(city) ? 1 : 0, plot] as const] : [],
    ),
  );
}

export function helpDoor({ session, root }: Pick<Shell, 'session' | 'root'>, ally: AllianceWindow): Behind<'assist'> {
  let helpIn = HELP_EVERY_S;
  const can = (): boolean => Boolean(ally.state.ally);
  async function askForAll(): Promise<void> {
    helpIn = HELP_AGAIN_S;
    await session.flush();
    for (const [w, plot] of unaided(root)) await ally.ask(w, plot, true);
    if (!unaided(root).length) helpIn = HELP_EVERY_S;
  }
  const asked = new Set<string>();
  async function askOnce(w: 0 | 1, plot: number): Promise<void> {
    const key = `${w}:${plot}`;
    if (asked.has(key)) return;
    asked.add(key);
    try {
      // The server believes the stored city, which may not know of the build yet.
      await session.flush();
      await ally.ask(w, plot);
    } finally {
      asked.delete(key);
    }
  }
  return {
    can,
    ask: (w, plot) => void askOnce(w, plot),
    asking: (w, plot) => asked.has(`${w}:${plot}`),
    of: (w, plot) => {
      const build = (w === 1 ? root.realm : root)?.plots[plot]?.build;
      return build && ally.requestOf(build);
    },
    update(dt) {
      helpIn -= dt;
      if (helpIn > 0) return;
      helpIn = HELP_EVERY_S;
      if (isOn('assist') && can() && unaided(root).length) void askForAll();
    },
  };
}

/** Members are led into the Abyss, and to whoever asks for help. As they come the server has told of it before anybody listens. */
export function adviseOfAlliance(session: Pick<Shell['session'], 'news' | 'listen'>): void {
  const hear = (state?: AllianceState): void => {
    noteAbyss(state?.ally?.abyss);
    noteHelp(state?.ally);
  };
  hear(session.news.last.ally);
  session.listen('ally', hear);
}

function makeDoors(shell: Shell): AllianceDoors {
  const { session, ui } = shell;
  const ally = makeWindow(shell);
  const chat = makeChat(shell, ally);
  // Whoever speaks over the city keeps clear of it.
  ui.onScreen.watch(chat.el);
  const inAlly = (): boolean => Boolean(ally.state.ally);

  adviseOfAlliance(session);
  session.listen('ally', (state) => {
    ally.onAlly(state);
    chat.onAlly(state);
    ui.dirty = true;
  });
  session.listen('war', () => ally.onWar());
  // Lines that call him to a battle say how many heroes he has given.
  session.listen('pvp', () => chat.render());
  session.listen('chat', (line) => chat.onLine(line));
  session.listen('chatErr', ({ err, until, ref }) => chat.onError(err, until, ref));
  session.onReconnect = () => chat.onReconnect();

  return {
    social: {
      allyDot: () => ally.dot(),
      allyTag: () => ally.state.ally?.tag ?? '',
      hasAllies: () => (ally.state.ally?.members.length ?? 0) > 1,
      openAlly(tab) {
        closeWindows();
        ally.open(tab);
      },
      openProfile: (id) => ally.openProfile(id),
      help: (city) => ui.windows.world.open({ city: Number(city), mode: 'help' }),
      join: (rally) => ui.windows.world.join(Number(rally)),
      inAlly,
      realms: () => ally.state.ally?.members.filter(({ realm }) => realm).length ?? 0,
      hunt: () => ally.state.ally?.hunt,
      rnight: () => ally.state.ally?.rnight,
      callNow() {
        const [call] = ally.state.invites;
        const wait = Math.max(0, ally.state.cd - session.serverNow());
        return call && !inAlly() ? { id: String(call.id), tag: call.tag, name: call.name, wait } : null;
      },
      joinCall(id) {
        const name = ally.state.invites.find((one) => String(one.id) === id)?.name ?? '';
        void ally.run(() => ally.host.op('join', { ally: Number(id) }), t('news.call.joined', { name }));
      },
      noCall: (id) => void ally.run(() => ally.host.op('decline', { ally: Number(id) })),
    },
    chat: {
      chatDot: () => chat.dot(),
      toggleChat: (on) => chat.toggle(on),
      openDm: (id, name) => chat.openDm(id, name),
      openAllies: (line) => chat.openAllies(line),
    },
    assist: helpDoor(shell, ally),
  };
}

const made = new WeakMap<Shell, AllianceDoors>();

/** Whoever watches another city has no alliance there. */
const door =
  <K extends keyof AllianceDoors>(name: K) =>
  (shell: Shell): AllianceDoors[K] | undefined => {
    if (shell.watchId !== null) return undefined;
    const doors = made.get(shell) ?? makeDoors(shell);
    made.set(shell, doors);
    return doors[name];
  };

export const allianceWindow = door('social');
export const chatPanel = door('chat');
export const buildHelp = door('assist');
