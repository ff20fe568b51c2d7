/*
 * Computes a display map from a table of type ids. `layOut` goes through the rows from low z to
 * high, looks up each type's variants and name in `OBJECTS`, and sets one copy of each variant
 * side by side with a label per type. The result is spread into `vitrin` when the module loads, so
 * a type registered later would be laid out with the default values. Pond, plaza and path have
 * fixed places and do not follow the rows.
 */
import { OBJECTS } from '../../../../art/models/objects/registry';
import type { MapDefinition, MapPoint, ObjectPlacement } from '../def';

/** The forest's nature, camps, ruins and hunting grounds in rows, to look at them all in one scene. */

interface Row {
  readonly depth: number;
  readonly types: readonly string[];
}

/** From the far end toward the viewer. */
const ROWS: readonly Row[] = [
  { depth: 13, types: ['uluAgac', 'kurtIni', 'kokKemer', 'avKulesi', 'heykelBasi', 'devMantar'] },
  { depth: 6, types: ['runTasi', 'sunak', 'dikenCali', 'kemikler', 'kupaDirek', 'postSergi', 'hedef'] },
  { depth: 7, types: ['mese', 'sonbahar', 'kiraz'] },
  { depth: 7, types: ['cam', 'camKoyu', 'hus', 'kuru'] },
  { depth: 5, types: ['kaya', 'kayaYosunlu', 'dikilitas', 'kutuk', 'tomruk', 'cakil'] },
  {
    depth: 4,
    types: ['cali', 'caliMeyveli', 'egrelti', 'cimenUzun', 'cimen', 'cicek', 'mantar', 'mantarIsik'],
  },
  { depth: 6.5, types: ['sutun', 'kirikSutun', 'kemer', 'duvar', 'kuyu'] },
  {
    depth: 6,
    types: ['cadir', 'kampAtesi', 'sandik', 'fici', 'tabela', 'fener', 'sancak', 'cit', 'tasPlaka'],
  },
];

/**
 * The depths add up to 54.5, so the rows end at z 16.75, short of the path near z 20. The seventh
 * row is centred on z 7.5, where the plaza lies; changing a depth before it shifts it off.
 */
const FAR_EDGE = -37.75;

const GROUP_WIDTH: Readonly<Record<string, number>> = { agac: 5.4, kaya: 3.2, bitki: 2, yapi: 3.4, av: 3.2 };

/**
 * Goes before the group's width. It is the room for one variant, so a type with three variants
 * takes three times as much.
 */
const OWN_WIDTH: Readonly<Record<string, number>> = {
  uluAgac: 14,
  kurtIni: 8,
  kokKemer: 8,
  avKulesi: 5.5,
  heykelBasi: 6.5,
  devMantar: 5.5,
  sunak: 4.6,
  kupaDirek: 2.4,
  kemer: 5,
  duvar: 4.2,
  cadir: 5.2,
  kirikSutun: 3.8,
  kuyu: 3.6,
  tomruk: 3.4,
  cit: 2,
  tasPlaka: 2,
  sandik: 2,
  fici: 2,
  tabela: 2.4,
  fener: 2.6,
  sancak: 2.6,
  kampAtesi: 3,
};

function layOut(): Pick<MapDefinition, 'objects' | 'labels'> {
  const objects: ObjectPlacement[] = [];
  const labels: { text: string; at: MapPoint }[] = [];
  let edge = FAR_EDGE;
  for (const { depth, types } of ROWS) {
    const z = edge + depth / 2;
    const cells = types.map((id) => {
      // An id that `OBJECTS` lacks counts as one variant, captioned with the id itself and 3.2 m
      // wide.
      const { variants = 1, name = id, group = '' } = OBJECTS.get(id) ?? {};
      return { id, variants, name, width: OWN_WIDTH[id] ?? GROUP_WIDTH[group] ?? 3.2 };
    });
    // Centres the row on x 0. Two variants of 5 m and one of 2 m add up to 12, so the row starts
    // at -6 and its copies stand at -3.5, 1.5 and 5.
    let x = -cells.reduce((sum, { variants, width }) => sum + variants * width, 0) / 2;
    for (const { id, variants, name, width } of cells) {
      labels.push({ text: name, at: [x + 0.3, z + depth / 2 - 0.4] });
      for (let variant = 0; variant < variants; variant++) {
        // Turn, size and variant are all given, so none is left to chance and the widths hold.
        objects.push({
          type: id,
          at: [x + width / 2, z],
          variant,
          rot: id === 'cadir' ? -Math.PI / 2 : 0,
          scale: 1,
        });
        x += width;
      }
    }
    edge += depth;
  }
  // Stands over the pond, which has the same centre; the quarter turn lays its own x axis across
  // the pond's shorter side.
  objects.push({ type: 'kopru', at: [29, -16], rot: Math.PI / 2, scale: 1 });
  return { objects, labels };
}

export const vitrin: MapDefinition = {
  name: 'Vitrin',
  size: [72, 88],
  seed: 3,
  ground: {
    paths: [
      {
        points: [
          [-36, 20.5],
          [-12, 19.8],
          [12, 20.8],
          [36, 20],
        ],
        width: 2.6,
      },
    ],
    plazas: [{ at: [0, 7.5], size: [43, 6], round: 1.6 }],
  },
  water: [{ type: 'golet', at: [29, -16], r: 4, stretch: [1.4, 0.75] }],
  scatter: [
    { types: ['kamis'], count: 16, area: { circle: [29, -16, 8] } },
    { types: ['nilufer'], count: 6, area: { circle: [29, -16, 6] }, minDist: 1.6 },
  ],
  spawns: [
    [-4, 20.2],
    [-2.4, 20.1],
    [-0.8, 20.1],
    [0.8, 20.2],
    [2.4, 20.3],
    [4, 20.4],
  ],
  ...layOut(),
};
