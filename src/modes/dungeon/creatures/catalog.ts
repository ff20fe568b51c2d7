/*
 * Gathers the creature definitions into one table by habitat and derives from it a flat map by id
 * and a list of summaries. The shorthand keys turn each import's name into the creature's id, so
 * renaming an export also changes the id that lookups need. The map is built once, when the module
 * loads, while the list is built anew on each call.
 */
import { isikYem } from './cave/fener';
import { kayaYutan } from './cave/kayayutan';
import { kristalOrumcek } from './cave/orumcek';
import { sarkitGolemi } from './cave/sarkit';
import { magaraYarasasi } from './cave/yarasa';
import type { CreatureAttack, CreatureDef, CreatureTier } from './def';
import { kayaYengeci } from './falls/crab';
import { damlacik } from './falls/droplet';
import { sazBalikcili } from './falls/heron';
import { selaleDevi } from './falls/mother';
import { caglayanYilani } from './falls/serpent';
import { yosunGolemi } from './forest/golem';
import { mantarbas } from './forest/mushroom';
import { uluGeyik } from './forest/stag';
import { golKurbagasi } from './forest/toad';
import { caliKurdu } from './forest/wolf';
import { karAdami } from './glacier/kardevi';
import { kartopak } from './glacier/kartopak';
import { buzulMamutu } from './glacier/mamut';
import { buzdisiMors } from './glacier/mors';
import { buzTilkisi } from './glacier/tilki';
import { ayazDevi } from './summit/ayazdevi';
import { satoBekcisi } from './summit/bekci';
import { kiragiEjderi } from './summit/ejder';
import { kiragiGargoyli } from './summit/gargoyl';
import { ayazMuhafizi } from './summit/muhafiz';
import { korBocegi } from './volcano/beetle';
import { volkanKaplumbagasi } from './volcano/fireback';
import { magmaDevi } from './volcano/magma';
import { lavSemenderi } from './volcano/newt';
import { obsidyenAkrep } from './volcano/scorpion';

/** The creatures of the dungeons, habitat by habitat. */

interface Habitat {
  readonly name: string;
  readonly creatures: Readonly<Record<string, CreatureDef>>;
}

/**
 * The order here is the order of both the map and the list. An id must be unique across habitats:
 * of two equal ones the map would keep the last, while the list would show both.
 */
const HABITATS: Readonly<Record<string, Habitat>> = {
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
 * In a Map an id such as "constructor" finds no entry, where a plain object would hand back an
 * inherited member.
 */
export const CREATURES: ReadonlyMap<string, CreatureDef> = new Map(
  Object.values(HABITATS).flatMap(({ creatures }) => Object.entries(creatures)),
);

/**
 * Throws on an unknown id, so callers need no check for undefined.
 */
export function creatureDef(id: string): CreatureDef {
  const def = CREATURES.get(id);
  if (!def) throw new Error(`Bilinmeyen yaratık: ${id}`);
  return def;
}

interface CreatureSummary {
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
  return Object.entries(HABITATS)
    .filter(([habitat]) => !only || habitat === only)
    .flatMap(([habitat, { creatures }]) =>
      Object.entries(creatures).map(([id, def]) => {
        // Fields are picked by name, so the rest of a definition, such as its bones and its pose
        // function, stays out of the summary. The attacks are the definition's own array, not a
        // copy.
        const { name, tier, radius, height, hp, speed, color, desc, attacks } = def;
        return { id, habitat, name, tier, radius, height, hp, speed, color, desc, attacks };
      }),
    );
}
