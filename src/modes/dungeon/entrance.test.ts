/*
 * For each dungeon in the table, the test builds its land, sets the power stone there and measures
 * where it ended up.
 */
import { Scene } from 'three';
import { expect, test } from 'vitest';
import { DUNGEONS } from '../../core/tables/dungeons';
import { buildPowerStone } from './entrance';
import { DUNGEON_MAPS } from './land/atlas';
import { createWorld } from './land/scene';
import type { DungeonView } from './types';

test.each(DUNGEONS.map((dungeon) => ({ name: dungeon.name, dungeon })))(
  '$name: nothing hides the stone that tells its power',
  async ({ dungeon }) => {
    const land = await createWorld(DUNGEON_MAPS[dungeon.map] ?? {}, { step: 2 });
    const scene = new Scene();
    // The view holds only the fields that buildPowerStone reads; without a tour, the power comes
    // from `set.lv`.
    buildPowerStone({ scene, dungeon, land, cfg: { set: { lv: 3 } }, cast: false } as unknown as DungeonView);
    const { x = 0, z = 0 } = scene.children[0]?.position ?? {};
    expect(land.blocked(x, z, 1)).toBe(false);
    expect(Math.hypot(x - dungeon.start[0], z - dungeon.start[1])).toBeLessThan(6);
  },
);
