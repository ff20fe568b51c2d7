/*
 * Plays whole events for several city sizes, quotas and spending habits and prints the outcome for
 * tuning by eye. It asserts nothing, so it fails only when something throws.
 */
import { it } from 'vitest';
import { newCity } from '../../core/city';
import { newHero } from '../../core/hero';
import { advanceCube } from './phases';
import * as lord from './lord';

it('balance', () => {
  for (const [n, q, spend] of [[12, -1, 0],[12, -1, 1],[12, 6, 1], [30, -1, 1], [30, 15, 1], [30,15,0], [100, -1, 1], [100, 50, 1]] as const) {
    for (const seed of [1, 2]) {
    const city = newCity(seed);
    city.heroes = [];
    city.plots[0]!.level = 8;
    // Spreads the levels evenly from 5 upwards: 12 heroes get 5, 10 and so on up to 60.
    for (let i = 0; i < n; i++) city.heroes.push(newHero(city, 5 + Math.floor((i * 60) / n)));
    city.treasury = 1e6;
    lord.setCubeQuota(city, q);
    const lv0 = city.heroes.reduce((s, h) => s + h.level, 0);
    const tr: string[] = [];
    // The steps must run past the event's end, since last[0] is read afterwards and exists only
    // once a run has closed.
    for (let i = 0; i < 73; i++) {
      advanceCube(city, 5040 + i);
      // No walking is simulated here, so heroes on their way are put at their goal by hand.
      for (const h of city.heroes) if (h.state === 'moving') { h.state = 'away'; h.goal.go = true; }
      const kup = city.kup!;
      if (spend && kup.run) {
        lord.setCubeFocus(city, i % 2 ? 2 : 3);
        for (let k = 0; k < 3; k++) { lord.raiseCubeSmith(city); lord.raiseCubeSchema(city, k); lord.raiseCubeWard(city); lord.openCubeBridge(city); }
        // The search already picks the first goal accepted; the outer call repeats it, or passes
        // -1 if none was.
        lord.pickCubeGoal(city, [0,1,2,3,4].find((g) => lord.pickCubeGoal(city, g) === undefined) ?? -1);
      }
      if (kup.run && i % 12 === 11) tr.push(kup.run.t.map((t) => t.fl + '/' + t.base.toFixed(1)).slice(0, 4).join(' ') + ` kills${kup.run.cur?.t[0]?.kills} pool${kup.pool | 0}`);
    }
    const last = city.kup!.last[0]!;
    const lv1 = city.heroes.reduce((s, h) => s + h.level, 0);
    console.log(n, q, spend, seed, 'best', last.best, 'fl', last.teams.map((t) => t.fl + '>' + t.f + '.' + t.sh).join(' '), 'pts', last.pts, 'boss', last.boss, last.bp, 'nis', last.nis, 'gold', last.gold / last.heroes | 0, 'heroes', last.heroes, 'levels/hero', ((lv1 - lv0) / last.heroes).toFixed(1));
    if (seed === 1) console.log('   ', tr.join('\n    '));
    }
  }
});
