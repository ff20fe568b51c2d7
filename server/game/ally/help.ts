import { dayKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { HELPS_A_DAY } from '../../../src/game/online/alliance';
import { ASSIST_MAX, assistCut } from '../../../src/game/online/assist';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import { complain } from '../faults';
import { type AllyActs, type AllyDesk, forMember } from './desk';
import { type Help, type HelpStore, openHelpStore } from './helpstore';
import type { Member } from './members';
import type { Points } from './points';

/** Builds that members help each other with. */

const OPEN_MAX = 5;
const KEPT_DAYS_MS = 2 * DAY_MS;

export interface BuildHelp {
  readonly ops: Pick<AllyActs, 'assist' | 'assistHelp' | 'assistAll'>;
  record(member: Member): AllianceRecord['assist'];
  /** Whoever leaves takes his requests with him. */
  left(account: number): void;
  tick(now: number): void;
}

interface HelpDesk extends AllyDesk {
  readonly points: Points;
  readonly helps: HelpStore;
}

const refusal = (answer: unknown) => (answer === 'short' || answer === 'dup' ? answer : 'nobuild');

/** Nobody is asked to help with what was given up before any save of the city told of the request. */
async function makeSure({ play, members, changed, helps }: HelpDesk, account: number, id: number, n: number) {
  await play.sureOf(account, '_assistAsk', n);
  if (play.towns.card(account)?.helps?.includes(id) || !helps.drop(id, account)) return;
  changed(members.of(account)?.ally ?? 0);
}

const assist = (desk: HelpDesk): AllyActs['assist'] =>
  forMember(desk, async (me, { w, plot }) => {
    const { play, changed, helps } = desk;
    if (!play.present(me.id)) return 'offline';
    const build = await play.look(me.id, { about: 'build', w, plot });
    if (!Array.isArray(build)) return refusal(build);
    const [bld, lv, left] = build as [string, number, number];
    if (helps.isAsking(me.id, w, plot)) return 'dup';
    if (helps.elsewhere(me.id, w, plot) >= OPEN_MAX) return 'many';
    const { id, n } = play.together(() => {
      const request = helps.add({ account: me.id, w, plot, bld, lv, end: Date.now() + left * 1000 }, me.ally);
      return { id: request, n: play.order(me.id, w, '_assistAsk', { plot, request }) };
    });
    const answer = await play.answerTo(me.id, '_assistAsk', n);
    // As long as it is neither open nor gone he can't ask again.
    return play.insist(`A request of ${me.id}`, async () => {
      if (!Array.isArray(answer)) {
        helps.drop(id, me.id);
        return refusal(answer);
      }
      // The stored city knew how long it takes at most.
      play.together(() => {
        helps.dropOlder(id, me.id, w, plot);
        helps.open(id, Date.now() + Math.min(left, answer[2]) * 1000);
      });
      void makeSure(desk, me.id, id, n).catch((error) => complain(`A request of ${me.id}`, error));
      changed(me.ally);
      return undefined;
    });
  });

/** Counts at once; a build that is over by then gives the help back. */
async function lendHand(desk: HelpDesk, me: Member, help: Help, n: number): Promise<void> {
  const { play, race, changed, points, helps } = desk;
  const { id, account } = help;
  // Whoever may be playing on without a line has it when he is back.
  const answer = play.isAlone(account) ? undefined : await play.answerTo(account, '_assist', n);
  if (answer === 'gone') helps.drop(id, account);
  if (answer !== undefined && !Array.isArray(answer)) {
    helps.takeBack(id, me.id);
    return changed(me.ally);
  }
  play.together(() => {
    if (answer) helps.move(id, Math.min(help.end, Date.now() + answer[1] * 1000));
    points.earn(me.id, 1);
    race.score(me.id, 'assist');
  });
  changed(me.ally);
}

function start(desk: HelpDesk, me: Member, help: Help): void {
  const { play, helps } = desk;
  const { id, account, w, plot, end } = help;
  const n = play.together(() => {
    helps.lend(id, me.id);
    helps.move(id, end - assistCut((end - Date.now()) / 1000) * 1000);
    return play.order(account, w, '_assist', { plot, request: id, helper: me.name });
  });
  void lendHand(desk, me, help, n).catch((error) => complain(`Help for ${account}`, error));
}

/** A city goes on more slowly without its lord: nobody stops helping as long as it builds. */
async function review(desk: HelpDesk, { id, account, ally, w, plot }: ReturnType<HelpStore['due']>[number]) {
  const { play, changed, helps } = desk;
  const { at } = play.towns.get(account);
  const left = (await play.look(account, { about: 'help', w, plot, request: id })) ?? 0;
  const end = at + Math.min(left * 1000, KEPT_DAYS_MS);
  if (end > Date.now()) helps.move(id, end);
  else helps.drop(id, account);
  changed(ally);
}

/** What he can still help with. */
function openTo({ helps }: HelpDesk, me: Member): Help[] {
  const done = helps.helpedBy(me.id);
  return helps.of(me.ally).filter((one) => one.account !== me.id && !done.has(one.id) && one.n < ASSIST_MAX);
}

const assistHelp = (desk: HelpDesk): AllyActs['assistHelp'] =>
  forMember(desk, (me, { id }) => {
    const { changed, helps } = desk;
    const help = helps.of(me.ally).find((one) => one.id === id);
    if (!help || help.end <= Date.now()) return 'gone';
    if (help.account === me.id) return 'self';
    if (helps.helpedBy(me.id).has(help.id)) return 'done';
    if (help.n >= ASSIST_MAX) return 'hfull';
    if (helps.givenBy(me.id) >= HELPS_A_DAY) return 'limit';
    start(desk, me, help);
    changed(me.ally);
    return undefined;
  });

const assistAll = (desk: HelpDesk): AllyActs['assistAll'] =>
  forMember(desk, (me) => {
    const { changed, helps } = desk;
    const left = HELPS_A_DAY - helps.givenBy(me.id);
    if (left <= 0) return 'limit';
    const all = openTo(desk, me).slice(0, left);
    if (!all.length) return 'gone';
    for (const help of all) start(desk, me, help);
    changed(me.ally);
    return undefined;
  });

export function openHelp(room: AllyDesk, points: Points): BuildHelp {
  const helps = openHelpStore(room.db);
  const desk: HelpDesk = { ...room, points, helps };
  const { play, members, changed } = desk;
  /** Requests about which their cities are being asked. */
  const asking = new Set<number>();
  // Nobody is asked to help with what his friend has given up, or has hurried to its end.
  play.towns.onKept.push(({ before, now }) => {
    const over = before.helps?.filter((id) => now.helps && !now.helps.includes(id)) ?? [];
    if (over.filter((id) => helps.drop(id, now.id)).length) changed(members.of(now.id)?.ally ?? 0);
  });
  return {
    ops: { assist: assist(desk), assistHelp: assistHelp(desk), assistAll: assistAll(desk) },
    record(me) {
      const done = helps.helpedBy(me.id);
      return {
        given: helps.givenBy(me.id),
        list: helps.of(me.ally).map(({ account, ...help }) => ({
          ...help,
          mine: account === me.id,
          helped: done.has(help.id),
        })),
      };
    },
    left: (account) => helps.dropOf(account),
    tick(now) {
      for (const help of helps.due(now).filter(({ id }) => !asking.has(id))) {
        asking.add(help.id);
        review(desk, help)
          .catch((error) => complain(`Help for ${help.account}`, error))
          .finally(() => asking.delete(help.id));
      }
      helps.forget(dayKey(now - KEPT_DAYS_MS));
    },
  };
}
