import {
  COURT_TOWER_KINDS,
  COURT_TRAP_KINDS,
  ENGINE_KINDS,
  isTower,
  isTrap,
  trapOpen,
} from '../../src/core/tables/courtgrid';
import type { CourtPost } from '../../src/core/types/court';
import type { CourtSetup } from '../../src/core/types/siege';
import { workshopCap } from '../../src/game/court/court';
import { COURT_PRESETS } from '../../src/game/court/courtgen';
import { siegeOutcome } from '../../src/game/court/siege/outcome';
import { fighter } from '../../src/game/court/siege/testcourt';
import type { CourtState } from '../../src/game/court/siege/types';
import { ARMIES, type Army, setupOf } from './armies';
import { besiege } from './besieger';

/**
 * What each thing of a siege is worth by itself: `npm run play -- worth [sieges for each preset] [stone level]`. One kind
 * of tower doesn't shoot, all traps are of one kind, squads have a single engine or three heroes of one class.
 */

type Change = (su: CourtSetup) => CourtSetup;
type Watch = (state: CourtState) => void;

class Scales {
  constructor(
    private readonly sieges: number,
    private readonly lv: number,
  ) {}

  /** What is destroyed, how often the stone falls, and how many times their health the attackers lose. */
  weigh(army: Army, change: Change, watch?: Watch): string {
    const sum = { down: 0, hq: 0, lost: 0, n: 0 };
    for (const preset of COURT_PRESETS) {
      for (let seed = 1; seed <= this.sieges; seed++) {
        const su = change(setupOf(this.lv, preset, army, seed));
        const before: number[] = [];
        let lost = 0;
        const state = besiege(su, 'plain', 'flat', (now) => {
          watch?.(now);
          for (let i = 0; i < now.nHero; i++) {
            const { hp = 0, mx = 1 } = now.u[i] ?? {};
            lost += Math.max(0, (before[i] ?? mx) - Math.max(0, hp)) / mx;
            before[i] = hp;
          }
        });
        const { pct, hq } = siegeOutcome(state, su);
        sum.down += pct;
        sum.hq += hq ? 1 : 0;
        sum.lost += lost / state.nHero;
        sum.n++;
      }
    }
    const part = (value: number): string => `${Math.round((100 * value) / sum.n)}`.padStart(5);
    return `${part(sum.down)}${part(sum.hq)}${part(sum.lost)}`;
  }
}

const bare = (su: CourtSetup, fits: (kind: string) => boolean): CourtSetup => {
  const items = su.layout.items.filter(({ k }) => fits(k));
  return { ...su, eng: [], guards: [], layout: { ...su.layout, items, posts: [] } };
};

export function play([sieges = '4', level = '8']: readonly string[]): void {
  const lv = Number(level);
  const scales = new Scales(Number(sieges), lv);
  const row = (name: string, change: Change, armies: readonly Army[] = ARMIES, watch?: Watch): void =>
    console.log(name.padEnd(16), armies.map((army) => scales.weigh(army, change, watch)).join('  |'));
  const asItIs: Change = (su) => su;

  console.log(`stone level ${lv}: % destroyed, % stones fallen, % of their health that the attackers lose`);
  console.log(' '.repeat(16), ARMIES.map((army) => army.padStart(15)).join('  |'));

  row('as built', asItIs);
  for (const kind of COURT_TOWER_KINDS) {
    row(`mute ${kind}`, asItIs, ARMIES, ({ b }) => {
      for (const tower of b) if (tower.k === kind) tower.cd = Number.POSITIVE_INFINITY;
    });
  }
  console.log('traps of one kind');
  for (const kind of ['', ...COURT_TRAP_KINDS.filter((one) => trapOpen(one, lv))]) {
    row(kind || 'none', (su) => {
      const { layout, ...rest } = bare(su, (k) => kind !== '' || !isTrap(k));
      let left = kind === 'lurk' ? 2 : layout.items.length;
      const items = layout.items.flatMap((item) => {
        if (!isTrap(item.k)) return item;
        return left-- > 0 ? { ...item, k: kind } : [];
      });
      return { ...rest, layout: { ...layout, items } };
    });
  }
  console.log('guards');
  const posted = (hide: CourtPost['hide']): Change => {
    return (su) => {
      const hosts = su.layout.items.flatMap(({ k }, b) => ((hide === 1 ? isTower(k) : k === 'wall') ? b : []));
      const posts = su.layout.posts.map((post, n): CourtPost => {
        const b = hosts[Math.floor((n * hosts.length) / su.layout.posts.length)] ?? 0;
        const { x = 0, z = 0 } = su.layout.items[b] ?? {};
        // In the open, around the stone.
        const spot = { x: 24 + (n % 4) * 2, z: n < 4 ? 23 : 33 };
        return hide === 0 ? { u: post.u, hide, ...spot } : { u: post.u, hide, b, x, z };
      });
      return { ...su, eng: [], layout: { ...su.layout, posts } };
    };
  };
  row('none', (su) => ({ ...su, eng: [], guards: [] }));
  row('in the open', posted(0));
  row('in towers', posted(1));
  row('on walls', posted(3));
  row('no barracks', (su) => {
    const items = su.layout.items.map((item) => (item.k === 'barracks' ? { ...item, k: 'store' } : item));
    return { ...su, eng: [], layout: { ...su.layout, items } };
  });

  console.log('siege engines');
  row('none', (su) => ({ ...su, eng: [] }));
  for (const k of ENGINE_KINDS) row(k, (su) => ({ ...su, eng: [{ k, lv: workshopCap(lv) }] }));

  console.log('three of one class in a squad of all');
  for (const cls of ['tank', 'warrior', 'ranger', 'mage', 'priest', 'bard', 'shaman', 'rogue', 'engineer']) {
    const swap: Change = (su) => ({
      ...su,
      eng: [],
      att: su.att.map((hero, i) => (i % 3 === 0 && i < 9 ? fighter(cls, hero.id) : hero)),
    });
    row(cls, swap, ['foot']);
  }
}
