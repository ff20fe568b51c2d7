import { DUNGEON_MOBS } from '../../core/tables/dungeons';
import type { DungeonRunUnit } from '../../game/dungeon/dungeonsim';
import { inSlices } from '../../settings/slices';

/** The land and its creatures, which load when somebody first looks into a dungeon. */

async function load() {
  const [scene, atlas, registry, creature, mesh] = await Promise.all([
    import('./land/scene'),
    import('./land/atlas'),
    import('../../art/models/objects/registry'),
    import('./creatures/creature'),
    import('./creatures/mesh'),
  ]);
  return {
    createWorld: scene.createWorld,
    maps: atlas.DUNGEON_MAPS,
    createCreature: creature.createCreature,
    /** Gives shapes to these creatures and to those whom they may call, so that each can join within a frame. */
    growCreatures(units: readonly DungeonRunUnit[], signal: AbortSignal): Promise<void> {
      const kinds = new Set(units.flatMap(({ type }) => [type, DUNGEON_MOBS[type]?.call?.mob ?? type]));
      return inSlices(
        (function* () {
          for (const kind of kinds) yield* mesh.growCreature(kind);
        })(),
        signal,
      );
    },
    /** Gives back the shapes that all worlds share. */
    release(): void {
      registry.disposeWorldAssets();
      mesh.disposeCreatures();
    },
  };
}

export type DungeonAssets = Awaited<ReturnType<typeof load>>;

let pending: Promise<DungeonAssets> | null = null;

/** After a failure the next one who asks tries again. */
export function loadDungeonAssets(): Promise<DungeonAssets> {
  pending ??= load().catch((error: unknown) => {
    pending = null;
    throw error;
  });
  return pending;
}
