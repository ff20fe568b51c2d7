/** The land and its creatures, which load when somebody first looks into a dungeon. */

async function load() {
  const [scene, atlas, registry, creature, mesh] = await Promise.all([
    import('./world/scene'),
    import('./world/atlas'),
    import('./world/registry'),
    import('../dungeon/creatures/creature'),
    import('../dungeon/creatures/mesh'),
  ]);
  return {
    createWorld: scene.createWorld,
    maps: atlas.DUNGEON_MAPS,
    createCreature: creature.createCreature,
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
