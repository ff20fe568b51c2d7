/*
 * Decides which slip lies over the keep's view once something has ended, and writes its text and
 * buttons. `tellAfter` is meant to be called again and again: it notes the battle in the zone
 * looked at, waits for its end, and picks one slip, with the war before a change of crown and that
 * before a battle. What was watched, closed or won is kept in `view.after` between calls.
 * `shutAfter` closes the slip on top by changing that same state, so the next call does not bring
 * it back.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { KEEP_OWN_BONUS, KEEP_TAX, keepName, keepWarWindow } from '../../core/tables/keep';
import { durationText, keepDateText } from '../../core/timefmt';
import { keepZoneName } from '../../windows/keep/keeplabels';
import { percentOf } from '../../windows/keep/pieces';
import { writeHtml } from '../../windows/kit/morph';
import { secondOf } from './fight';
import { hideNews } from './news';
import { GATE, type KeepScene } from './records';
import { isOurs, type KeepLiveView } from './view';
import { endText } from './words';

/** What a battle's end means, and where to go from there; the same when the whole war has ended. */

/** Before its last seconds the server forgets no battle that is fought to its end. */
const SETTLED = 2;

type Watched = NonNullable<KeepLiveView['after']['watched']>;

/**
 * Title and lines are escaped here and empty lines left out. The buttons go in as they are, so
 * whoever builds them has to escape their text.
 */
function slip(title: string, about: readonly string[], buttons: readonly string[]): string {
  const text = about.filter(Boolean).map((line) => `<p>${esc(line)}</p>`);
  return `<header><b>${esc(title)}</b><button data-shut title="${esc(t('ui.common.close'))}">✕</button></header>${text.join('')}<div class="acts">${buttons.join('')}</div>`;
}

const guardButton = (): string => `<button class="btn gold" data-order="kgd">🛡️ ${esc(t('keep.ui.guard'))}</button>`;
const attackButton = (): string => `<button class="btn gold" data-order="kgo">⚔️ ${esc(t('keep.ui.attack'))}</button>`;

// A battle

/** What the new lord of the keep has to know. */
function takenText({ panel, k }: KeepLiveView['cfg']): string {
  // The hint about guards appears just when the panel refuses them; without a panel there is none,
  // and `trim` takes away the leading blank.
  const guarded = panel?.mayGuard(k) === false ? t('klv.after.guards') : '';
  return `${guarded} ${t('klv.after.sealed')}`.trim();
}

function meaning({ world, cfg }: KeepLiveView, { wave, out }: Watched, taken: boolean): string {
  const { f } = wave.input.b;
  if (wave.clash) return t('klv.after.clash');
  // The entries of `f` and of `hp[1]` share their order. A gate without a number counts as fallen.
  const broken = f.some(({ st }, i) => st === GATE && (out.hp[1][i] ?? 0) <= 0);
  const routed = out.hp[0].every((left) => left <= 0);
  // A fallen gate is told before a routed attack when both are true: with `hp` at `[[0], [1, 0]]`
  // and the gate second, the text is the breach.
  if (!out.won) return t(broken ? 'klv.after.breach' : routed ? 'klv.after.routed' : 'klv.after.held');
  // Below 0 means that no zone lies behind this one, as with the hall. A zone missing from the
  // table is treated the same here.
  const next = world.zones[wave.zone]?.next ?? -1;
  if (next >= 0) return t('klv.after.open', { zone: keepZoneName(cfg.k, next) });
  return taken ? takenText(cfg) : `${t('klv.after.stone', { keep: keepName(cfg.k) })} ${t('klv.after.sealed')}`;
}

/** The keep was the player's own until this battle. */
function fallenSlip({ cfg: { k, panel } }: KeepLiveView, tag: string): string {
  const again = panel?.mayAttack(k) ? attackButton() : '';
  return slip(`💔 ${t('klv.fallen', { keep: keepName(k) })}`, [t('klv.after.fallen', { tag })], [again]);
}

/** The keep was won or lost while the player looked elsewhere than into its hall. */
function crownSlip(view: KeepLiveView, tag: string): string {
  const { cfg } = view;
  if (view.after.crown === 'lost') return fallenSlip(view, tag);
  const guard = cfg.panel?.mayGuard(cfg.k) ? guardButton() : '';
  return slip(`👑 ${t('klv.ours', { keep: keepName(cfg.k) })}`, [takenText(cfg)], [guard]);
}

function battleSlip(view: KeepLiveView, scene: KeepScene, watched: Watched): string {
  const { world, cfg } = view;
  const { wave, out, owner } = watched;
  const next = world.zones[wave.zone]?.next;
  // Only a battle in the last zone can pass on the keep. The owner noted during the battle is
  // compared with the present one, since the scene alone no longer knows who held it before.
  const changed = next !== undefined && next < 0 && owner !== scene.owner?.tag;
  if (changed && cfg.ally && owner === cfg.ally && scene.owner) return fallenSlip(view, scene.owner.tag);
  const taken = changed && isOurs(view, scene);
  const title = taken ? `👑 ${t('klv.ours', { keep: keepName(cfg.k) })}` : endText(wave, out);
  const fought = scene.zones.filter((zone) => zone.wave && zone.id !== wave.zone);
  // The zone that this one opens is preferred; failing that, the first other zone with a battle.
  // If there is none, the button leads home.
  const other = fought.find(({ id }) => id === next) ?? fought[0];
  const again = `<button class="btn gold" data-re>${esc(t('klv.replay'))}</button>`;
  const follow = other
    ? `<button class="btn gold" data-z="${other.id}">⚔️ ${esc(keepZoneName(cfg.k, other.id))}</button>`
    : `<button class="btn gold" data-home>🏝️ ${esc(t('klv.home'))}</button>`;
  // A demo can just be played again. A new lord who may still send guards is asked for them before
  // being led on.
  const go = cfg.demo ? again : taken && cfg.panel?.mayGuard(cfg.k) ? guardButton() : follow;
  return slip(title, [meaning(view, watched, taken)], [go]);
}

// The war

function warSlip(view: KeepLiveView, scene: KeepScene): string {
  const { cfg, vt } = view;
  const { k } = cfg;
  const { owner } = scene;
  const ours = isOurs(view, scene) && !cfg.replay;
  const keep = keepName(k);
  const others = owner ? t('keep.sys.world.end', { keep, tag: owner.tag, ally: owner.name }) : '';
  const title = ours ? t('keep.sys.won', { keep }) : others || t('keep.sys.world.endNpc', { keep });
  const gain = owner ? (ours ? 'ours' : 'theirs') : 'free';
  const { from } = keepWarWindow(vt);
  const about = cfg.replay
    ? []
    : [
        t(`klv.over.${gain}`, { own: percentOf(KEEP_OWN_BONUS[k]), tax: percentOf(KEEP_TAX[k]) }),
        t('keep.ui.next', { when: keepDateText(from), left: durationText(from - vt) }),
      ];
  const guard = ours && cfg.panel?.mayGuard(k) ? guardButton() : '';
  // Leaving is the golden button unless guards can be sent, so that one button stands out.
  const leave = `<button class="btn${guard ? '' : ' gold'}" data-leave>${esc(t('klv.over.leave'))}</button>`;
  return slip(title, about, [guard, leave]);
}

/** The last bell has rung, and every battle is over. */
function isOver({ cfg: { demo, replay }, after: { over }, vt }: KeepLiveView, { war, ks }: KeepScene): boolean {
  // A replay has no bell to wait for and ends by its clock alone.
  if (replay) return vt >= replay.info.end;
  // Once true it stays true through `over`, even when the state moves on from `settle` and the log
  // is gone. A demo is never over in this sense.
  return !demo && (over || (war.state === 'settle' && ks?.log.some(({ k }) => k === 'end') === true));
}

/** The battle that has just ended in the zone that is looked at. */
function lastBattle(view: KeepLiveView, { zones, owner }: KeepScene): Watched | null {
  const { show, cfg } = view;
  const { wave, out, zone } = view.fight;
  // Who held the keep then: it may fall to others a moment later.
  if (wave && out && view.after.watched?.wave !== wave) view.after.watched = { wave, out, owner: owner?.tag };
  const { watched } = view.after;
  const running = zones[zone]?.wave;
  // Another battle has begun in this zone, which makes the old result stale. The same wave still
  // listed as running does not count.
  const next = running !== undefined && running !== watched?.wave.id;
  // The keep has fallen meanwhile, which breaks off all its other battles.
  const off = watched && !running && !wave && secondOf(view, watched.wave) < watched.out.end - SETTLED;
  // Forgotten for good, not just hidden: a new battle, a broken one or a look at another zone each
  // end the watch. With an end at 10, a wave that vanishes at second 5 was broken off, while one
  // that vanishes at 9 still gets its slip.
  if (watched && (next || off || watched.wave.zone !== zone)) view.after.watched = null;
  // During a show the battle stays noted and is just not told yet, so its slip can follow
  // afterwards.
  if (!view.after.watched || cfg.replay || show.active) return null;
  return secondOf(view, view.after.watched.wave) > view.after.watched.out.end ? view.after.watched : null;
}

/**
 * A zone missing from the table does not count as the hall here.
 */
const seesHall = ({ fight, world }: KeepLiveView): boolean => (world.zones[fight.zone]?.next ?? 0) < 0;
const tellsCrown = (view: KeepLiveView): boolean => view.after.crown !== null && !view.after.over && !seesHall(view);

export function tellAfter(view: KeepLiveView, scene: KeepScene): void {
  const { after } = view.hud;
  const last = lastBattle(view, scene);
  const over = isOver(view, scene);
  // Just as the war ends, an earlier closing is forgotten, or the war's slip could start out
  // closed. This has to compare with the old `over` before the next line replaces it.
  if (over && !view.after.over) view.after.shut = null;
  // Stored before `tellsCrown` is asked, because that reads it.
  view.after.over = over;
  // The slip of the battle in the hall says it, too, unless he has closed it before.
  if (last && seesHall(view) && view.after.shut !== last.wave.id) view.after.crown = null;
  const crown = tellsCrown(view) && scene.owner;
  const battle = crown ? null : last;
  // Rockets hide every slip. The war's slip is closed by the word `war`, a battle's by its wave
  // id, so closing one battle does not silence the next. A crown slip has no such mark: closing it
  // clears `crown` itself.
  after.hidden =
    view.triumph.rockets > 0 ||
    (over ? view.after.shut === 'war' : !crown && (!battle || view.after.shut === battle.wave.id));
  // Just a battle slip that can be seen takes the place of its line in the news; a hidden one
  // leaves the line alone.
  hideNews(view, battle && !over && !after.hidden ? `wave:${battle.wave.id}` : '');
  if (over) writeHtml(after, warSlip(view, scene));
  else if (crown) writeHtml(after, crownSlip(view, crown.tag));
  else if (battle) writeHtml(after, battleSlip(view, scene, battle));
}

export function shutAfter(view: KeepLiveView): void {
  // Checks in the same order as `tellAfter`, so that what is closed is the slip on top. A battle
  // that waited behind the crown keeps its own turn, since `shut` is left as it was.
  if (tellsCrown(view)) view.after.crown = null;
  else view.after.shut = view.after.over ? 'war' : (view.after.watched?.wave.id ?? null);
  view.hud.after.hidden = true;
  hideNews(view, '');
}
