/*
 * Groups the creature definitions by habitat and answers lookups by creature id or by habitat.
 * `HABITATS` is the one table kept by hand; `CREATURES` is flattened from it once, when the module
 * loads. `creatureDef` reads the flat map, while `creatureList` walks `HABITATS` itself because
 * each summary also carries its habitat's key.
 */
import { karAdami } from './buzul/kardevi';
import { kartopak } from './buzul/kartopak';
import { buzulMamutu } from './buzul/mamut';
import { buzdisiMors } from './buzul/mors';
import { buzTilkisi } from './buzul/tilki';
import type { CreatureAttack, CreatureDef, CreatureTier } from './def';
import { isikYem } from './magara/fener';
import { kayaYutan } from './magara/kayayutan';
import { kristalOrumcek } from './magara/orumcek';
import { sarkitGolemi } from './magara/sarkit';
import { magaraYarasasi } from './magara/yarasa';
import { yosunGolemi } from './orman/golem';
import { mantarbas } from './orman/mushroom';
import { uluGeyik } from './orman/stag';
import { golKurbagasi } from './orman/toad';
import { caliKurdu } from './orman/wolf';
import { kayaYengeci } from './selale/crab';
import { damlacik } from './selale/droplet';
import { sazBalikcili } from './selale/heron';
import { selaleDevi } from './selale/mother';
import { caglayanYilani } from './selale/serpent';
import { korBocegi } from './volkan/beetle';
import { volkanKaplumbagasi } from './volkan/fireback';
import { magmaDevi } from './volkan/magma';
import { lavSemenderi } from './volkan/newt';
import { obsidyenAkrep } from './volkan/scorpion';
import { ayazDevi } from './zirve/ayazdevi';
import { satoBekcisi } from './zirve/bekci';
import { kiragiEjderi } from './zirve/ejder';
import { kiragiGargoyli } from './zirve/gargoyl';
import { ayazMuhafizi } from './zirve/muhafiz';

/** The creatures of the dungeons, habitat by habitat. */

export interface Habitat {
  readonly name: string;
  readonly creatures: Readonly<Record<string, CreatureDef>>;
}

/**
 * The shorthand properties make each imported variable's name the creature's id, so renaming an
 * import here also changes the id that `creatureDef` accepts. The order of entries is the order in
 * which `creatureList` returns them.
 */
export const HABITATS: Readonly<Record<string, Habitat>> = {
  orman: { name: 'Av Ormanı', creatures: { mantarbas, caliKurdu, golKurbagasi, yosunGolemi, uluGeyik } },
  volkan: {
    name: 'Volkan Etekleri',
    creatures: { korBocegi, lavSemenderi, obsidyenAkrep, magmaDevi, volkanKaplumbagasi },
  },
  selale: { name: 'Büyük Şelale', creatures: { damlacik, kayaYengeci, sazBalikcili, caglayanYilani, selaleDevi } },
  buzul: { name: 'Buzul Vadisi', creatures: { kartopak, buzTilkisi, buzdisiMors, karAdami, buzulMamutu } },
  magara: { name: 'Derin Mağara', creatures: { magaraYarasasi, isikYem, kristalOrumcek, sarkitGolemi, kayaYutan } },
  zirve: { name: 'Ayaz Zirvesi', creatures: { ayazMuhafizi, kiragiGargoyli, ayazDevi, kiragiEjderi, satoBekcisi } },
};

/**
 * Ids share one namespace across habitats: were two habitats to use the same id, the later one
 * would replace the earlier in this map.
 */
export const CREATURES: ReadonlyMap<string, CreatureDef> = new Map(
  Object.values(HABITATS).flatMap(({ creatures }) => Object.entries(creatures)),
);

/**
 * Throws instead of returning nothing, so a caller can use the result without a check of its own.
 */
export function creatureDef(id: string): CreatureDef {
  const def = CREATURES.get(id);
  if (!def) throw new Error(`Bilinmeyen yaratık: ${id}`);
  return def;
}

export interface CreatureSummary {
  readonly id: string;
  readonly habitat: string;
  readonly name: string;
  readonly tier: CreatureTier;
  readonly radius: number;
  readonly height: number;
  readonly hp: number;
  readonly speed: number;
  readonly color: number;
  readonly desc: string;
  readonly attacks: readonly CreatureAttack[];
}

/** Of one habitat, or of all; an unknown habitat has none. */
export function creatureList(only?: string | null): CreatureSummary[] {
  // Null, undefined and an empty string all count as no filter; with 'volkan' just that habitat's
  // five entries pass.
  return Object.entries(HABITATS)
    .filter(([habitat]) => !only || habitat === only)
    .flatMap(([habitat, { creatures }]) =>
      Object.entries(creatures).map(([id, def]) => {
        // Copies the named fields alone, so a field added to the definition stays out of the
        // summary until it is listed here. `attacks` is the definition's own array, not a copy.
        const { name, tier, radius, height, hp, speed, color, desc, attacks } = def;
        return { id, habitat, name, tier, radius, height, hp, speed, color, desc, attacks };
      }),
    );
}
