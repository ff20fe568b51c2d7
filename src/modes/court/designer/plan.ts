import { isRecord } from '../../../core/outside';
import { type CourtTowerKind, isTower, isTrap } from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import type { Court, CourtLayout } from '../../../core/types/court';
import { courtLayoutOf } from '../../../game/court/court';
import type { Cell } from '../../../game/court/courtgen';
import type { CourtKind } from '../../../game/court/siege/types';
import { courtLayoutArg } from '../../../game/orders/args';
import { basisOf, readDraft, writeDraft } from '../../../net/drafts';

/** A court on the drawing board: the layout that isn't saved yet, the tool in hand, and what can be undone. */

export const EDIT_TOOLS = [
  { id: 'move', icon: '✋' },
  { id: 'place', icon: '🏗️' },
  { id: 'wall', icon: '🧱' },
  { id: 'erase', icon: '🧹' },
  { id: 'guard', icon: '🛡️' },
] as const;
type EditTool = (typeof EDIT_TOOLS)[number]['id'];

export const WALL_KINDS = ['wall', 'gate', 'moat'] as const;
type WallKind = (typeof WALL_KINDS)[number];

const UNDO_STEPS = 40;
/** So many of them outlive the page. */
const KEPT_STEPS = 8;
const DRAFT = 'court';

/** A number that stands for the places of a layout; raising a tower doesn't change it. */
const placesOf = ({ items, posts }: CourtLayout): number =>
  basisOf([items.map(({ k, x, z, pri }) => [k, x, z, pri]), posts]);

export const layoutCopy = ({ lv, items, posts }: CourtLayout): CourtLayout => ({
  lv,
  items: items.map((item) => ({ ...item })),
  posts: posts.map((post) => ({ ...post })),
});

export interface LayoutCounts {
  tow: number;
  readonly per: Partial<Record<CourtTowerKind, number>>;
  trap: number;
  lurk: number;
  wall: number;
  store: number;
  barracks: number;
}

/** How much of what a level limits is used up. */
export function layoutCounts({ items }: Pick<CourtLayout, 'items'>): LayoutCounts {
  const counts: LayoutCounts = { tow: 0, per: {}, trap: 0, lurk: 0, wall: 0, store: 0, barracks: 0 };
  for (const { k } of items) {
    if (isTower(k)) {
      counts.tow++;
      counts.per[k] = (counts.per[k] ?? 0) + 1;
    } else if (isTrap(k)) {
      counts.trap++;
      if (k === 'lurk') counts.lurk++;
    } else if (k === 'wall' || k === 'gate' || k === 'moat') counts.wall++;
    else if (k === 'store' || k === 'barracks') counts[k]++;
  }
  return counts;
}

export class CourtPlan {
  draft: CourtLayout | null = null;
  undo: CourtLayout[] = [];
  /** Steps that are too old to be undone. */
  #forgotten = 0;
  /** The draft as the device has it. */
  #kept = '';
  /** A draft that was begun before another layout was saved; he is offered it. */
  older: CourtLayout | null = null;

  tool: EditTool = 'move';
  /** What the place tool builds, and what the wall tool draws. */
  pick: CourtKind = 'watch';
  wallK: WallKind = 'wall';
  /** Guards without a building lie in wait beside a wall. */
  amb = false;
  /** The chosen item, -1 for none, and the chosen guard. */
  sel = -1;
  gsel = 0;
  /** The last cell of the wall being drawn. */
  stroke: Cell | null = null;

  /** The city of the New Realm, which may not exist yet. */
  constructor(readonly city: () => City | null) {}

  get court(): Court | null {
    return this.city()?.kk ?? null;
  }

  /** The layout on the board: the draft, or else the saved one. */
  get layout(): CourtLayout | null {
    const { court } = this;
    return this.draft ?? (court && courtLayoutOf(court));
  }

  /** The draft, begun when there is none. */
  edit(court: Court): CourtLayout {
    this.draft ??= courtLayoutOf(court);
    return this.draft;
  }

  /** What follows can be undone in one step. */
  snap(court: Court): CourtLayout {
    const draft = this.edit(court);
    this.undo.push(layoutCopy(draft));
    if (this.undo.length > UNDO_STEPS) {
      this.undo.shift();
      this.#forgotten++;
    }
    return draft;
  }

  /** Steps taken since the draft was begun. */
  get steps(): number {
    return this.undo.length + this.#forgotten;
  }

  /** Before the first step nothing is left to save. */
  back(): void {
    const before = this.undo.pop();
    if (before) this.draft = this.steps > 0 ? before : null;
    this.sel = -1;
  }

  /** The saved layout is the one that counts again. */
  drop(): void {
    this.draft = null;
    this.undo = [];
    this.#forgotten = 0;
    this.sel = -1;
  }

  /** Writes the draft down as it is now. */
  keep(): void {
    const { court, draft, undo } = this;
    if (!court) return;
    // The older draft stays on the device until he begins a new one.
    if (!draft && this.older && !this.#kept) return;
    const was = placesOf(court.L);
    const now = JSON.stringify([draft, was]);
    if (now === this.#kept) return;
    this.#kept = now;
    const last = undo.slice(-KEPT_STEPS);
    writeDraft(DRAFT, draft && { land: court.terr, was, draft, undo: last, forgotten: this.steps - last.length });
  }

  /** Puts the older draft onto the board; undoing that brings back what lies there now. */
  takeOlder(): void {
    const { court, older } = this;
    if (!court || !older) return;
    this.snap(court);
    this.draft = older;
    this.older = null;
    this.sel = -1;
  }

  /** Goes on with what an earlier page has left unsaved. */
  takeUp(): void {
    const { court } = this;
    const left = readDraft(DRAFT);
    // A new age has another court.
    if (!court || !isRecord(left) || left['land'] !== court.terr) return;
    const layouts = [left['draft'], ...(Array.isArray(left['undo']) ? left['undo'] : [])].map(courtLayoutArg);
    const [draft, ...undo] = layouts.flatMap((layout) => (layout ? courtLayoutOf(court, layout) : []));
    if (!draft || undo.length + 1 < layouts.length) return;
    if (left['was'] !== placesOf(court.L)) {
      this.older = draft;
      return;
    }
    this.draft = draft;
    this.undo = undo;
    this.#forgotten = Number(left['forgotten']) || 0;
  }

  /** Levels of towers or of the stone have changed. */
  relevel(): void {
    const { court, draft } = this;
    if (court && draft) this.draft = courtLayoutOf(court, draft);
  }
}
