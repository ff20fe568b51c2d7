/*
 * Paints the world map on its canvas, layer by layer, so that whatever is drawn later covers what
 * came before. If the base land isn't ready the frame ends there; otherwise rivers, territory,
 * region names, parties, cities and nests follow, and the collected labels are written last.
 * Positions go from map to screen through map.toScreen, and the size of a hex decides how much
 * detail appears. The rivers are grown once and kept for the whole module. Work that finishes
 * between frames sets map.dirty to have the map painted again.
 */
import { fmtPct, NUM_LOCALE } from '../../core/i18n';
import { regionList } from '../../core/map/regions';
import { growRivers, type River } from '../../core/map/rivers';
import { occupiedHexes, siteCheck } from '../../core/map/sites';
import { hexAt, hexCenter, hexKey, hexRing, surveyHome } from '../../core/map/terrain';
import { clamp } from '../../core/math';
import { BANNER_COLORS, HILLS } from '../../game/online/pvp';
import type { WarMarch } from '../../net/records/war';
import type { WorldCity } from '../../net/records/world';
import { inSlices } from '../../settings/slices';
import { leagueOf } from '../../windows/kit/labels';
import { disc, drawClaimFlags, drawImprovements, drawResources, glyph, type Project } from '../mapkit/symbols';
import { drawMapBase } from './base';
import { hexPath, hexPx } from './hexes';
import { colourOf, improvementMarks, OWN_COLOUR, powerBeside, territory } from './land';
import { dashed, drawBosses, drawCaravans, drawHills, drawLabels, drawScouts, type MapLabel } from './markers';
import { drawNests } from './nests';
import { cityRadius } from './places';
import { CITY_ICON_SCALE, citySizeTier, cityTileIcon, SPILL_COUNT } from './townicon';
import type { WorldMapWindow } from './window';

/** One frame of the map, from the sea up. */

type Point = readonly [x: number, y: number];
const RIM = 'rgba(30, 20, 10, 0.9)';

export function drawMap(map: WorldMapWindow): void {
  const { ctx, lens, opts, view, selHex, scale } = map;
  const now = map.now();
  const hex = hexPx(scale);
  const project: Project = (x, y) => map.toScreen(x, y);
  // Replaces the former transform instead of adding to it, so the pixel ratio doesn't pile up from
  // frame to frame. Sizes below are in CSS pixels.
  ctx.setTransform(map.dpr, 0, 0, map.dpr, 0, 0);
  // Names, rivers and cities wait for the land that they lie on.
  if (!drawMapBase(ctx, view)) return;
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  drawRivers(map);
  // Needed under the plain lens too: drawTerritory is skipped there, but drawSuburbs still reads
  // map.terr.
  territory(map);
  if (lens !== 'plain') drawTerritory(map);
  if (lens === 'res' && hex >= 10) drawResources(ctx, view, 0.55);
  else if (lens !== 'plain' && lens !== 'res' && hex >= 44) drawResources(ctx, view, 0.34, 0.85);
  if (selHex) outlineHex(map, selHex, 'rgba(255, 255, 255, 0.95)', 3);
  // Region names count on this: they are placed by their middle, with half a width to either side.
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  drawRegionNames(map);
  if (opts.place && map.cand) drawCandidate(map, map.cand);
  drawMarches(map, now);
  drawScouts(map, now);
  drawHills(map, now);
  const caravans = drawCaravans(map, now);
  const marks = hex >= 22 ? improvementMarks(map) : [];
  // Hexes with an improvement are passed as taken when the suburbs ask for room. Marks start at a
  // hex of 22, so they are already there at 30.
  if (hex >= 30) drawSuburbs(map, new Set(marks.map(({ q, r }) => hexKey(q, r))));
  if (hex >= 12 && lens !== 'plain') drawClaimFlags(ctx, map.terr.claimed, view, project);
  drawImprovements(ctx, marks, scale, project);
  const cities = drawCities(map, now);
  const names = scale > map.fit * 1.6;
  drawNests(ctx, map.data?.nests ?? [], project, { w: map.w, h: map.h, scale, sel: map.selNest, names });
  // The list is built before drawLabels runs, so bosses are painted over cities and nests, but
  // under the names.
  drawLabels(map, [...cities, ...drawBosses(map, now), ...caravans]);
}

// The land

interface RiverLine extends River {
  readonly x0: number;
  readonly x1: number;
  readonly y0: number;
  readonly y1: number;
}
/**
 * Null until somebody needs rivers. An empty list means that they are still growing.
 */
let rivers: readonly RiverLine[] | null = null;

/** With the box that each lies in. */
function riverLine(river: River): RiverLine {
  // Points lie flat as x, y, x, y: 3, 8, 5, 2 gives a box from 3 to 5 across and from 2 to 8 down.
  const xs = river.pts.filter((_, i) => i % 2 === 0);
  const ys = river.pts.filter((_, i) => i % 2 === 1);
  return { ...river, x0: Math.min(...xs), x1: Math.max(...xs), y0: Math.min(...ys), y1: Math.max(...ys) };
}

let growing: Promise<void> | null = null;

/** What the first map takes a moment for, step by step: its land is measured, regions get their places, rivers run. */
function* shapeWorld(): Generator<void, readonly River[]> {
  yield* surveyHome();
  regionList();
  yield;
  // What growRivers returns becomes the result of the whole generator, which riversRun receives
  // once the slices are done.
  return yield* growRivers();
}

/** The rivers take a moment, once. Whoever asks about a place before they have run holds up the page. */
export function riversRun(): Promise<void> {
  // Later callers get the same promise, whether the rivers are still growing or done, so the work
  // isn't started twice.
  growing ??= inSlices(shapeWorld()).then((grown) => {
    rivers = grown.map(riverLine);
  });
  return growing;
}

/** All rivers; on the first map they come a moment after the land. */
function riverLines(map: WorldMapWindow): readonly RiverLine[] {
  if (!rivers) {
    // Set before the wait begins: frames drawn meanwhile find a list, show no rivers and don't
    // queue up another callback.
    rivers = [];
    // This runs after the callback within riversRun has filled the list, so the new frame finds
    // the rivers in it.
    void riversRun().then(() => {
      map.dirty = true;
    });
  }
  return rivers;
}

function drawRivers(map: WorldMapWindow): void {
  const { ctx, scale, w, h } = map;
  const [left, top] = map.toMap(0, 0);
  const [right, bottom] = map.toMap(w, h);
  // A river stays if its box touches the visible part of the map, even when none of its points
  // lies inside.
  const shown = riverLines(map).filter(({ x0, x1, y0, y1 }) => x1 >= left && x0 <= right && y1 >= top && y0 <= bottom);
  const pass = (colour: string, wider: number): void => {
    ctx.strokeStyle = colour;
    for (const river of shown) drawRiver(map, river, wider);
  };
  // The dark, wider pass goes over the shown rivers before the blue one starts. Drawn river by
  // river, the edge of one would cut across the water of another where they meet.
  if (scale > 1.1) pass('rgba(30, 58, 90, 0.4)', 1.6);
  pass('rgba(76, 138, 196, 0.95)', 0);
}

/** Rivers widen toward the sea. */
function drawRiver(map: WorldMapWindow, { pts, w }: RiverLine, wider: number): void {
  const { ctx, scale } = map;
  const points = pts.length / 2;
  // A canvas stroke has one width, so the river is cut into one to six pieces. With 33 points
  // there are 4, the first from point 0 to 8, the next from 8 to 16; the shared point keeps the
  // line unbroken.
  const pieces = clamp(Math.floor(points / 8), 1, 6);
  for (let k = 0; k < pieces; k++) {
    const first = Math.floor(((points - 1) * k) / pieces);
    const last = Math.floor(((points - 1) * (k + 1)) / pieces);
    // With w 4, scale 2 and 4 pieces, the first is 4 * 0.55 * 2 * 0.75 = 3.3 wide and the last 6,
    // which is also the limit. The edge is added after the limit, so it shows on the widest rivers
    // too.
    ctx.lineWidth = clamp(w * (0.4 + (0.6 * (k + 1)) / pieces) * scale * 0.75, 0.6, 6) + wider;
    ctx.beginPath();
    for (let i = first; i <= last; i++) {
      const [x, y] = map.toScreen(pts[2 * i] as number, pts[2 * i + 1] as number);
      if (i === first) ctx.moveTo(x, y);
      else ctx.lineTo(x, y);
    }
    ctx.stroke();
  }
}

function drawTerritory(map: WorldMapWindow): void {
  const highlight = map.data?.me ? OWN_COLOUR : '';
  if (!map.terr.draw(map.ctx, map.view, map.lens === 'res', highlight)) return;
  // As long as draw answers true, another frame is asked for. Dropping the former timer leaves one
  // waiting, however many frames come within 170 ms.
  clearTimeout(map.terrT);
  map.terrT = window.setTimeout(() => {
    map.dirty = true;
  }, 170);
}

function outlineHex(map: WorldMapWindow, [q, r]: Point, colour: string, width: number, factor = 0.96): void {
  const { ctx, scale } = map;
  const { x, y } = hexCenter(q, r);
  ctx.beginPath();
  hexPath(ctx, ...map.toScreen(x, y), scale, factor);
  ctx.lineWidth = width;
  ctx.strokeStyle = colour;
  ctx.stroke();
}

/** Names of lands; one that finds no room is left out of the frame. */
function drawRegionNames(map: WorldMapWindow): void {
  const { ctx, w, h, scale, fit } = map;
  const size = clamp(9 + 10 * scale, 11, 22);
  const spacing = Math.round(0.25 * size);
  // Far zoomed out, names keep a wider distance from each other, both sideways and up and down.
  const apart = scale < fit * 0.75 ? 16 : 0;
  ctx.font = `700 ${size}px Georgia, serif`;
  ctx.letterSpacing = `${spacing}px`;
  ctx.lineWidth = 3;
  ctx.strokeStyle = 'rgba(250, 240, 215, 0.45)';
  ctx.fillStyle = 'rgba(52, 38, 22, 0.78)';
  const placed: [x: number, y: number, halfW: number][] = [];
  const halfH = 0.6 * size + 0.6 * apart;
  for (const region of regionList()) {
    const [x, y] = map.toScreen(region.x, region.y);
    // The middle of a name may lie off the screen while its letters still reach in, hence the
    // margin.
    if (x < -200 || x > w + 200 || y < -50 || y > h + 50) continue;
    const text = region.name.toLocaleUpperCase(NUM_LOCALE);
    const halfW = (ctx.measureText(text).width + text.length * spacing) / 2 + 4 + apart;
    // Its own height is tried first, then lower, then higher. At size 20 without the extra
    // distance, names that overlap sideways need 24 px between their middles: one that lies 5 px
    // below another moves down by 22 and fits at 27. Regions earlier in the list take their room
    // first.
    const free = [y, y + 1.1 * size, y - 1.1 * size].find((at) =>
      placed.every(([px, py, half]) => Math.abs(x - px) >= halfW + half || Math.abs(at - py) >= 2 * halfH),
    );
    if (free === undefined) continue;
    placed.push([x, free, halfW]);
    ctx.strokeText(text, x, free);
    ctx.fillText(text, x, free);
  }
  // The context keeps its letter spacing, and later texts would be stretched by it.
  ctx.letterSpacing = '0px';
}

/** Where a new city could stand around the chosen place. */
function drawCandidate(map: WorldMapWindow, cand: { readonly x: number; readonly y: number }): void {
  const { ctx, scale } = map;
  const { q, r } = hexAt(cand.x, cand.y);
  const taken = occupiedHexes([...(map.data?.cities ?? []), ...HILLS]);
  // Hexes are gathered in two paths, so each colour needs one fill and one stroke.
  const paths = { free: new Path2D(), blocked: new Path2D() };
  for (let ring = 0; ring <= 3; ring++) {
    for (const [hq, hr] of hexRing(q, r, ring)) {
      const { x, y } = hexCenter(hq, hr);
      hexPath(siteCheck(hq, hr, taken) ? paths.blocked : paths.free, ...map.toScreen(x, y), scale, 0.94);
    }
  }
  ctx.lineWidth = 1;
  for (const [path, colour, fill, line] of [
    [paths.free, '126, 224, 129', 0.16, 0.5],
    [paths.blocked, '255, 107, 107', 0.14, 0.45],
  ] as const) {
    ctx.fillStyle = `rgba(${colour}, ${fill})`;
    ctx.fill(path);
    ctx.strokeStyle = `rgba(${colour}, ${line})`;
    ctx.stroke(path);
  }
  const fine = !siteCheck(q, r, taken);
  ctx.setLineDash([5, 4]);
  outlineHex(map, [q, r], fine ? 'rgba(126, 224, 129, 0.95)' : 'rgba(255, 107, 107, 0.95)', 2, 1);
  // Without this the rim of the plate, and lines of later layers, would be dashed as well.
  ctx.setLineDash([]);
  ctx.globalAlpha = fine ? 1 : 0.55;
  const { x, y } = hexCenter(q, r);
  const at = map.toScreen(x, y);
  const size = clamp(14 + 6 * scale, 20, 30);
  // On a plate, as large as a boss: the eye finds it first.
  disc(ctx, ...at, 0.85 * size);
  ctx.fillStyle = 'rgba(250, 240, 215, 0.95)';
  ctx.fill();
  ctx.lineWidth = 3;
  ctx.strokeStyle = '#e0ab58';
  ctx.stroke();
  glyph(ctx, '🏰', ...at, size);
  // The plate and its castle fade where no city may stand; what is drawn after them must not.
  ctx.globalAlpha = 1;
}

// Parties on the road

function marchEnds(map: WorldMapWindow, march: WarMarch): [Point, Point] | null {
  const { kind, state, from, to, via, rally, bx, by, boss, nest } = march;
  const at = (id: number): Point | null => {
    const city = map.cityOf(id);
    return city ? [city.x, city.y] : null;
  };
  const spot: Point | null = bx !== undefined && by !== undefined ? [bx, by] : null;
  // Whoever has no city comes from the place that is told.
  const start = from < 0 ? spot : at(rally && state === 'out' && via ? via : from);
  const away = boss !== undefined || nest !== undefined || kind === 'car' || kind === 'esc';
  let end = away ? spot : at(to);
  // Whoever returns does so from the place that is told, if there is one, even when the goal was a
  // city.
  if (state === 'back' && spot) end = spot;
  else if (state === 'gather' && via) end = at(via);
  return start && end ? [start, end] : null;
}

function progress({ state, n, depart, arrive, back, ret }: WarMarch, now: number): number | null {
  // At least 1, since it is divided by below.
  const road = Math.max(1, arrive - depart);
  if (state !== 'back' || !back) return clamp((now - depart) / road, 0, 1);
  // Nobody is left to walk home, and null keeps the party off the map.
  if (n <= 0) return null;
  // With depart 100, arrive 160 and back 400, the way home takes 60 and starts at 340, so at 370
  // half is done. If ret says 300, the way takes 100 and the share is 0.7.
  const share = ret ? (now - ret) / Math.max(1, back - ret) : (now - (back - road)) / road;
  return clamp(share, 0, 1);
}

function marchGlyph({ kind, state, won, boss }: WarMarch): string {
  const back = state === 'back';
  if (kind === 'esc' && !back) return '🛡️';
  if (kind === 'car' && !back) return '🐫';
  // A returning 'esc' gets the handshake here, while a returning 'car' goes on to the signs for
  // won or lost.
  if (kind === 'help' || kind === 'esc') return '🤝';
  if (back) {
    if (boss !== undefined) return won ? '🏆' : '💰';
    return won ? '💰' : '🏳️';
  }
  return state === 'gather' ? '📯' : '⚔️';
}

function drawMarches(map: WorldMapWindow, now: number): void {
  const { ctx, data } = map;
  const rallies = new Set<number>();
  for (const march of map.marches()) {
    const { kind, state, from, to, rally } = march;
    if (state === 'station') {
      // A stationed party has no road: it is a small sign at the upper left of its host city, and
      // an 'esc' gets none.
      const city = kind === 'esc' ? null : map.cityOf(to);
      if (!city) continue;
      const [x, y] = map.toScreen(city.x, city.y);
      const r = cityRadius(map.scale, city.hall);
      glyph(ctx, '🤝', x - r - 6, y - r + 2, 12);
      continue;
    }
    if (rally && state === 'out') {
      // Parties of one rally share the road once it is out, so the first stands for them all.
      if (rallies.has(rally)) continue;
      rallies.add(rally);
    }
    const ends = marchEnds(map, march);
    const share = progress(march, now);
    if (!ends || share === null) continue;
    const helps = kind === 'help' || kind === 'esc';
    // The player's own party comes before one that is headed for him, and the colour of helpers
    // overrides both.
    const own = from === data?.me ? '255, 209, 102' : to === data?.me ? '255, 107, 90' : '240, 230, 210';
    const colour = helps ? '126, 214, 196' : own;
    const [start, end] = ends.map(([x, y]) => map.toScreen(x, y)) as [[number, number], [number, number]];
    // The ends are given as home and goal. They are swapped for the way back, so that a share of 0
    // lies at the goal and 1 at home.
    const [a, b] = state === 'back' ? [end, start] : [start, end];
    dashed(ctx, a, b, [6, 5], 2, `rgba(${colour}, 0.75)`);
    const [x, y] = [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share];
    disc(ctx, x, y, 9);
    ctx.fillStyle = `rgba(${colour}, 0.95)`;
    ctx.fill();
    ctx.lineWidth = 1.5;
    ctx.strokeStyle = RIM;
    ctx.stroke();
    glyph(ctx, marchGlyph(march), x, y, 11);
  }
}

// Cities

function drawSuburbs(map: WorldMapWindow, taken: ReadonlySet<number>): void {
  const { ctx, w, h, scale } = map;
  const hex = hexPx(scale);
  const size = hex * CITY_ICON_SCALE;
  for (const city of map.data?.cities ?? []) {
    const tier = citySizeTier(city.hall);
    const [x, y] = map.toScreen(city.x, city.y);
    // Suburbs lie around the city and can still be in sight when its own hex has just left the
    // screen.
    const off = x < -2 * hex || y < -2 * hex || x > w + 2 * hex || y > h + 2 * hex;
    if (!SPILL_COUNT[tier] || off) continue;
    const icon = cityTileIcon(tier, colourOf(map, city), 'suburb');
    const { q, r } = hexAt(city.x, city.y);
    for (const [hq, hr] of map.terr.spill(city.id, q, r, SPILL_COUNT[tier], taken)) {
      const centre = hexCenter(hq, hr);
      const [sx, sy] = map.toScreen(centre.x, centre.y);
      ctx.drawImage(icon, sx - size / 2, sy - size / 2, size, size);
    }
  }
}

function drawAura(ctx: CanvasRenderingContext2D, x: number, y: number, o: number, beat: number): void {
  // Swings between 2.05 and 2.55 times the city's radius: 20.5 to 25.5 px for a radius of 10.
  const radius = o * (2.3 + 0.25 * Math.sin(beat));
  const glow = ctx.createRadialGradient(x, y, 0.6 * o, x, y, radius);
  glow.addColorStop(0, 'rgba(190, 160, 255, 0.55)');
  glow.addColorStop(1, 'rgba(120, 150, 255, 0)');
  disc(ctx, x, y, radius);
  ctx.fillStyle = glow;
  ctx.fill();
}

function drawBanner(ctx: CanvasRenderingContext2D, x: number, y: number, o: number, colour: string): void {
  // For a radius of 10 the pole stands 8.5 px left of the middle and ends 18 px above it; the
  // pennant is 5 px high and points 7 px to the left. The minimums keep it readable on tiny
  // cities.
  const pole = x - 0.85 * o;
  const top = y - o - Math.max(7, 0.8 * o);
  const height = Math.max(5, 0.5 * o);
  ctx.lineWidth = 1.5;
  ctx.strokeStyle = RIM;
  ctx.beginPath();
  ctx.moveTo(pole, y - 0.3 * o);
  ctx.lineTo(pole, top);
  ctx.stroke();
  ctx.beginPath();
  ctx.moveTo(pole, top);
  ctx.lineTo(pole - Math.max(6, 0.7 * o), top + 0.5 * height);
  ctx.lineTo(pole, top + height);
  ctx.closePath();
  ctx.fillStyle = colour;
  ctx.fill();
  ctx.lineWidth = 1;
  ctx.stroke();
}

function drawTown(map: WorldMapWindow, city: WorldCity, x: number, y: number, o: number): void {
  const { ctx, scale } = map;
  const hex = hexPx(scale);
  const own = city.id === map.data?.me;
  const selected = city.id === map.sel?.id;
  const colour = colourOf(map, city);
  if (hex >= 12) {
    const size = hex * CITY_ICON_SCALE;
    // The full picture starts at 30, the same size from which drawMap adds suburbs.
    const icon = cityTileIcon(citySizeTier(city.hall), colour, hex < 30 ? 'simple' : 'town');
    ctx.drawImage(icon, x - size / 2, y - size / 2, size, size);
    if (!selected && !own) return;
    ctx.beginPath();
    hexPath(ctx, x, y, scale, 0.96);
    ctx.lineWidth = selected ? 3 : 2;
    ctx.strokeStyle = selected ? '#fff' : `rgba(${OWN_COLOUR}, 0.95)`;
    ctx.stroke();
    return;
  }
  // Below a hex of 12 the city is a plain disc, and the castle is added only where it has a radius
  // of 8 or more.
  disc(ctx, x, y, o);
  ctx.fillStyle = `rgba(${colour}, 0.95)`;
  ctx.fill();
  ctx.lineWidth = selected ? 3 : own ? 2 : 1.2;
  ctx.strokeStyle = selected ? '#fff' : RIM;
  ctx.stroke();
  if (o >= 8) glyph(ctx, '🏰', x, y, 1.25 * o);
}

function drawShield(map: WorldMapWindow, x: number, y: number, o: number): void {
  const { ctx, scale } = map;
  // Follows the shape that drawTown picks at the same limit: a hex around the picture, a ring
  // around the disc.
  if (hexPx(scale) >= 12) {
    ctx.beginPath();
    hexPath(ctx, x, y, scale, 1.04);
  } else disc(ctx, x, y, o + 4);
  ctx.lineWidth = 2.5;
  ctx.strokeStyle = 'rgba(124, 196, 255, 0.85)';
  ctx.stroke();
}

function labelOf(map: WorldMapWindow, city: WorldCity, x: number, y: number): MapLabel {
  const { id, name, tag, hall, online } = city;
  const own = id === map.data?.me;
  const selected = id === map.sel?.id;
  const mate = map.mate(city);
  // An online stranger with hall 12 gets 125, a mate with hall 3 gets 1030. The fixed values below
  // put the player's own city first, then the selected one, then the watched one.
  const rank = (mate ? 1000 : 0) + 10 * hall + (online ? 5 : 0);
  const pri = own ? 1_000_000 : selected ? 900_000 : id === map.opts.watching ? 800_000 : rank;
  const col = own ? '#ffd166' : mate ? '#9ff0dc' : '#f4ead8';
  // Colours alone don't tell everybody who is weak and who is strong.
  const power = map.lens === 'pow' && !own ? powerBeside(map, city) : undefined;
  const strength = power === undefined ? '' : ` · ${fmtPct(Math.round(100 * power))}`;
  return { x, y, text: (tag ? `[${tag}] ${name}` : name) + strength, big: own || selected, color: col, rank: pri };
}

/** Draws all cities and answers the names to write below them. */
function drawCities(map: WorldMapWindow, now: number): MapLabel[] {
  const { ctx, data, w, h, scale, fit, opts } = map;
  const labels: MapLabel[] = [];
  const hex = hexPx(scale);
  // Pictures reach about a hex beyond their middle. Discs are smaller, but banners and icons stick
  // out from them.
  const margin = hex >= 12 ? hex : 40;
  for (const city of data?.cities ?? []) {
    const [x, y] = map.toScreen(city.x, city.y);
    if (x < -margin || y < -margin || x > w + margin || y > h + margin) continue;
    const o = cityRadius(scale, city.hall);
    const marked = city.id === data?.me || city.id === map.sel?.id;
    // Aura and shield come before the town so that they lie beneath it. The id shifts the beat,
    // which keeps neighbours from pulsing in step.
    if (city.aa) drawAura(ctx, x, y, o, now / 700 + city.id);
    if (map.shieldOf(city, now)) drawShield(map, x, y, o);
    drawTown(map, city, x, y, o);
    // A city without bn takes the first entry, and an entry without a colour means no banner.
    const banner = BANNER_COLORS[city.bn ?? 0];
    if (banner) drawBanner(ctx, x, y, o, banner);
    // Compared with undefined, so that a league numbered 0 gets its icon too.
    if (city.lg !== undefined && (o >= 7 || marked)) {
      glyph(ctx, leagueOf(city.lg).icon, x + 0.85 * o, y + 0.7 * o, clamp(0.9 * o, 8, 12));
    }
    if (city.online) {
      disc(ctx, x + 0.75 * o, y - 0.75 * o, Math.max(2.5, 0.28 * o));
      ctx.fillStyle = '#7ee081';
      ctx.fill();
      ctx.lineWidth = 1;
      ctx.strokeStyle = '#1c3a1c';
      ctx.stroke();
    }
    // Further out, only the player's own, the selected and the watched city keep their names, or
    // the map would be full of them.
    if (scale > fit * 2.2 || marked || city.id === opts.watching) labels.push(labelOf(map, city, x, y + o + 9));
  }
  return labels;
}
