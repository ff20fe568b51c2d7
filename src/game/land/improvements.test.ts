/*
 * These tests drive building, raising, razing and leaving improvements through one city that
 * `landed` finds once at load. They share that city and run in order: each sets the hall level it
 * needs, and the third ends with an empty treasury and nothing standing, which the last one starts
 * from. A refused command must return the translated text and leave the city exactly as it was.
 */
import { expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { IMPROVEMENTS, improvementFit, siteTile } from '../../core/map/hexres';
import { pickSite } from '../../core/map/sites';
import { hexAt, SITE_HEXES } from '../../core/map/terrain';
import { mulberry32 } from '../../core/rand';
import { newCity } from '../../core/state/newcity';
import { buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { buildImprovement, goodHex, landFree, removeImprovement } from './improvements';
import { placeSite } from './land';

const [MARKET, TOWER] = ['market', 'tower'] as const;

/** A city whose land holds at least five hexes for a market, and those hexes. */
function landed(): { root: City; good: number[] } {
  // A fixed seed makes the search end at the same place in every run.
  const random = mulberry32(11);
  for (;;) {
    const place = pickSite([], random);
    if (!place) throw new Error('no site');
    const root = newCity(1);
    root.treasury = 1e9;
    // Owning every index includes 0, the city's own hex, which can never be built on and is left
    // out of `good` below.
    root.terr = { own: SITE_HEXES.map((_, i) => i), ...hexAt(place.x, place.y) };
    const market = IMPROVEMENTS.find(({ id }) => id === MARKET);
    const good = root.terr.own.filter((i) => {
      const tile = i > 0 && siteTile(root.terr, i);
      return tile && market && improvementFit(market, tile.cls, tile.coast) !== null;
    });
    // Six hexes are needed: four fill the slots at hall level 9, one is refused as the fifth, and
    // one is contested.
    if (good.length >= 6) return { root, good };
  }
}

const { root, good } = landed();
const [a = 0, b = 0, c = 0, d = 0, e = 0, disputed = 0] = good;

function refused(command: () => unknown, key: string, params = {}): void {
  // The whole city is compared as text, so gold taken or a log line written before a refusal would
  // show.
  const before = JSON.stringify(root);
  expect(command()).toBe(t(key, params));
  expect(JSON.stringify(root)).toBe(before);
}

function hall(level: number): void {
  root.plots[0] = { type: 'townhall', level, revenue: 0, builtAt: 0 };
}

it('offers its land only where something could stand', () => {
  hall(4);
  // Works on a shallow copy with its own `terr`, so the shared city keeps its land.
  const free = (own: number[], more: { con?: number[]; won?: number[] } = {}): boolean =>
    landFree({ ...root, terr: { ...root.terr, own, ...more } });
  const raided = free([0, a], { won: [a] });
  expect([free([0, a]), free([0]), free([0, a], { con: [a] }), raided]).toEqual([true, false, false, false]);
  // At this level nothing built already fills the slots, since there are none, so the same hex no
  // longer counts.
  hall(2);
  expect(free([0, a])).toBe(false);
});

it('leads to free land on which what is wanted yields all that it can', () => {
  hall(4);
  const yieldOf = (id: string, hex: number): number | null | undefined => {
    const [kind, tile] = [IMPROVEMENTS.find((one) => one.id === id), siteTile(root.terr, hex)];
    return kind && tile && improvementFit(kind, tile.cls, tile.coast);
  };
  for (const { id } of IMPROVEMENTS) {
    // `good` keeps the order of `own`, where `goodHex` takes the first match. It lists market land
    // only, so this also relies on no other hex yielding 1 earlier.
    const best = good.filter((hex) => yieldOf(id, hex) === 1);
    const [first, second] = best;
    expect([id, goodHex(root, id)]).toEqual([id, first]);
    if (first === undefined) continue;
    const built = { ...root, tes: [{ i: first, id, lv: 1, g: 0 }] };
    // Level 4 has a single slot, which the copy already uses; level 9 leaves room, so only the
    // taken hex is passed over.
    built.plots = [{ type: 'townhall', level: 9, revenue: 0, builtAt: 0 }];
    expect(goodHex(built, id)).toBe(second);
  }
});

it('builds, raises and razes on the land it owns', () => {
  const land = root.terr;
  delete root.terr;
  refused(() => buildImprovement(root, a, MARKET), 'world.tes.err.noTerr');
  // `b` is no longer owned, while `disputed` still is, so only the contested list can refuse it.
  root.terr = { ...land, own: land?.own.filter((i) => i !== b) ?? [], con: [disputed] };
  // Plain objects inherit a property of this name, so a bare lookup by id could find something;
  // the id check has to come first.
  refused(() => buildImprovement(root, a, 'constructor'), 'net.cmd.bad');
  refused(() => buildImprovement(root, Number.NaN, MARKET), 'net.cmd.bad');
  refused(() => buildImprovement(root, 0, MARKET), 'world.tes.err.center');
  refused(() => buildImprovement(root, disputed, MARKET), 'world.tes.err.con');
  refused(() => buildImprovement(root, b, MARKET), 'world.tes.err.own');
  root.terr = land;

  hall(4);
  expect(buildImprovement(root, a, MARKET)).toBeNull();
  // The land is checked before the slots, so this message also shows that a tower would fit on
  // `b`.
  refused(() => buildImprovement(root, b, TOWER), 'world.tes.err.slotsNext', { n: 1, h: 5 });
  refused(() => buildImprovement(root, a, TOWER), 'world.tes.err.taken');
  // Raising what stands needs no free slot, so both calls pass although the only one is taken.
  buildImprovement(root, a, MARKET);
  buildImprovement(root, a, MARKET);
  refused(() => buildImprovement(root, a, MARKET), 'world.tes.err.max');

  const castle = buildingCost('townhall', 4);
  // Each level is rounded by itself, as the price is: a castle of 1003 gives 201 + 502 + 1003 =
  // 1706, not the 1705 of one rounding.
  const spent = Math.round(0.2 * castle) + Math.round(0.5 * castle) + castle;
  expect(root.tes).toEqual([{ i: a, id: MARKET, lv: 3, g: spent }]);

  hall(9);
  for (const hex of [b, c, d]) expect(buildImprovement(root, hex, MARKET)).toBeNull();
  refused(() => buildImprovement(root, e, MARKET), 'world.tes.err.slots', { n: 4 });

  // Prices have risen with the castle, but no more comes back than half of what was paid.
  const { treasury } = root;
  removeImprovement(root, a);
  expect(root.treasury - treasury).toBe(Math.floor(spent / 2));
  refused(() => removeImprovement(root, a), 'world.tes.err.none');
  for (const hex of [b, c, d]) removeImprovement(root, hex);
  // Razing the last one removes the field instead of leaving an empty list.
  expect(root.tes).toBeUndefined();
  root.treasury = 0;
  refused(() => buildImprovement(root, a, MARKET), 'game.err.noGold');
});

it('pays back what it leaves behind when it has to move', () => {
  const place = { x: 600, y: 500 };
  Object.assign(root, { site: place, treasury: 1e9 });
  hall(4);
  expect(buildImprovement(root, a, MARKET)).toBeNull();
  // The same point lies in the same hex, so nothing is left behind and the gold stays spent.
  placeSite(root, place.x, place.y);
  expect([root.treasury < 1e9, root.tes?.length]).toEqual([true, 1]);
  placeSite(root, 700, 500);
  // Moving returns the full price, unlike razing, which gives back half at most.
  expect([root.treasury, root.tes]).toEqual([1e9, undefined]);
});
