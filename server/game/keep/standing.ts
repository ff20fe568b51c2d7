import { randomInt } from 'node:crypto';
import { KEEP_WOUND_MS, type KeepId } from '../../../src/core/tables/keep';
import type { KeepState } from '../../../src/net/records/keep';
import type { Database } from '../../database';
import type { Play } from '../play';
import { missed, TICK_MS } from './course';
import type { KeepNeeds } from './desk';
import { inSight, stateFor } from './live';
import { type KeepStore, openKeepStore } from './store';
import { openRecorder, waveRow } from './tape';
import { lordIn, type Siege, type War, type WaveKind } from './war';

/** The war as it stands. Every change of it is stored and told as one, or has never been. */

export interface Standing {
  readonly store: KeepStore;
  war(): War;
  /** One transaction of the store. What changes in the war is undone when the rest fails. */
  together<T>(work: () => T): T;
  change<T>(work: (siege: Siege) => T): T;
  /** Lives through every moment up to now. */
  live(now: number, step: (siege: Siege) => void): void;
  /** A keep as an alliance sees it; nothing when it has not changed since version `v`. */
  shown(keep: KeepId, ally: number, now: number, v: unknown): Omit<KeepState, 'my'> | null;
  /** The next row of the record begins a new one. */
  beginTape(): void;
}

interface Recorded {
  readonly play: Play;
  readonly needs: Pick<KeepNeeds, 'chat' | 'chest' | 'race' | 'push'>;
  readonly store: KeepStore;
  readonly recorder: ReturnType<typeof openRecorder>;
  /** What lords are to hear once it holds. */
  readonly toTell: (() => void)[];
}

/**
 * The sides whose lords are told how a battle has ended. Of those who only guard a place their alliance hears once it is lost,
 * and whoever has ordered a raid sees it.
 */
const HEARS: Readonly<Record<WaveKind, readonly number[]>> = { siege: [0], clash: [0, 1], raid: [1] };

/** A moment of the war, with all that can come of it. */
const siegeOf = (
  { play, needs: { chat, chest, race, push }, store, recorder, toTell }: Recorded,
  war: War,
  now: number,
): Siege => ({
  war,
  now,
  say: chat.say,
  event: recorder.event,
  seed: () => randomInt(2 ** 32),
  chest: (ally) => chest(ally, war.week),
  deed(account, kind) {
    if (play.accounts.byId(account)) race.score(account, kind);
  },
  hurt(account, keep, heroes) {
    if (!play.accounts.byId(account)) return;
    const { sore } = lordIn(war, account);
    for (const id of heroes) sore[id] = now + KEEP_WOUND_MS;
    play.order(account, 1, '_keepHurt', { keep, heroes: [...heroes], until: now + KEEP_WOUND_MS });
  },
  fought(wave, input) {
    store.fought(war, wave, input);
    recorder.add(wave.keep, waveRow(wave));
  },
  over({ id, keep, kind }, won) {
    store.over(id, won, now);
    if (won === null) return;
    for (const { id: lord, s } of store.fighters(id)) {
      if (HEARS[kind].includes(s)) toTell.push(() => push?.(lord, { k: 'keep', id, keep, won: won === (s === 0) }));
    }
  },
});

type Shown = Omit<KeepState, 'my'>;

/** The keeps as each alliance sees them, worked out anew only after a change. */
function openViews() {
  let version = Date.now();
  const views = new Map<string, Shown>();
  return {
    renew(): void {
      version = Math.max(version + 1, Date.now());
      views.clear();
    },
    of(war: War, keep: KeepId, ally: number, now: number, v: unknown): Shown | null {
      if (v === version) return null;
      const key = `${keep} ${ally}`;
      const state = views.get(key) ?? stateFor(war, keep, ally, now, version);
      views.set(key, state);
      return state;
    },
  };
}

export function openStanding(db: Database, play: Play, needs: Recorded['needs']): Standing {
  const store = openKeepStore(db);
  const recorder = openRecorder(store);
  const views = openViews();
  let { war, at } = store.load();
  const toTell: Recorded['toTell'] = [];
  const siegeAt = (now: number): Siege => siegeOf({ play, needs, store, recorder, toTell }, war, now);

  function together<T>(work: () => T): T {
    let result: T;
    try {
      result = play.together(work);
    } catch (error) {
      toTell.length = 0;
      war = store.load().war;
      recorder.forget();
      throw error;
    }
    // A part of something greater holds only with the whole.
    if (!db.inTransaction) for (const say of toTell.splice(0)) say();
    return result;
  }
  function keep(now: number): void {
    recorder.record(war, now);
    store.save(war);
    views.renew();
  }

  return {
    store,
    war: () => war,
    together,
    beginTape: recorder.forget,
    change: (work) =>
      together(() => {
        const now = Date.now();
        const result = work(siegeAt(now));
        keep(now);
        return result;
      }),
    live(now, step) {
      // Each step is a second of the war, however often the clock looks; a timer may be a little early.
      if (war.state !== 'idle' && now >= at && now - at < 0.9 * TICK_MS) return;
      const before = JSON.stringify(war);
      together(() => {
        for (const moment of missed(siegeAt(now), at || now)) {
          step(siegeAt(moment));
          if (war.state !== 'idle') recorder.record(war, moment);
          // A foe comes in sight.
          if (war.squads.some((one) => inSight(one, moment) !== inSight(one, moment - TICK_MS))) views.renew();
        }
        if (JSON.stringify(war) !== before) keep(now);
        if (war.state !== 'idle') store.clock(now);
      });
      at = now;
    },
    shown: (k, ally, now, v) => views.of(war, k, ally, now, v),
  };
}
