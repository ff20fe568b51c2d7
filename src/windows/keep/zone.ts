/*
 * Renders the panel for one selected zone of a keep as an HTML string. zonePanel gathers panel,
 * overview, keep, zone and time into a Place, which the helpers pass along and only read. It joins
 * a heading, the state of the zone or passage, the lord's choices, which differ between his own
 * keep and a foreign one, and his squads there. Most helpers answer with an empty string when they
 * have nothing to show, so the parts can be joined without checks.
 */
import { esc } from '../../core/esc';
import { capital, inWords, t } from '../../core/i18n';
import {
  DELVE,
  KEEP_OIL,
  KEEP_PASS_ICON,
  KEEP_RAID_REST,
  KEEP_REPAIR,
  KEEP_ZONES,
  keepZoneCount,
} from '../../core/tables/keep';
import type { Health, KeepOverview, KeepRecord, KeepSquad, KeepZone } from '../../net/records/keep';
import { splitEmoji } from '../kit/kit';
import { innerGateLabel, keepZoneName, zoneIcon } from './keeplabels';
import type { KeepWarPanel } from './panel';
import {
  attackBlock,
  attackButton,
  bar,
  button,
  buttons,
  canRaid,
  gateOf,
  guardButton,
  guardsAt,
  healthText,
  heroIcons,
  isOurs,
  isStaff,
  isWarOn,
  left,
  passageOpen,
  squadState,
  stanceText,
} from './pieces';

/** One zone of a keep: who stands there, and what the lord can do about it. */

interface Place {
  readonly war: KeepWarPanel;
  readonly info: KeepOverview;
  readonly keep: KeepRecord;
  /**
   * Runs one past the last zone: the value keepZoneCount gives stands for the passage, which has
   * no entry in KEEP_ZONES to rely on.
   */
  readonly zone: number;
  readonly record: KeepZone | undefined;
  /**
   * Read once for the whole panel, so that countdowns and the conditions on buttons agree with
   * each other.
   */
  readonly now: number;
}

const line = (icon: string, text: string, more = ''): string =>
  `<div class="km-li"><i>${icon}</i><span>${text}</span>${more}</div>`;
const muted = (text: string): string => `<span class="muted">${text}</span>`;

// What stands there

function gateLine(name: string, gate: Health): string {
  const [hp, max] = gate;
  // A broken gate is named only if its name tells it from others: the plain gate label is dropped,
  // an inner gate's direction stays. At 0 health or below there is no bar either.
  const broken = name === t('keep.ui.gate') ? '' : `${name} · `;
  return hp > 0
    ? line('🚪', `${name} ${healthText(gate)}`, bar(hp, max, 'gate'))
    : line('🧱', `<span class="bad">${broken}${t('keep.map.gateDown')}</span>`);
}

const attackers = (n: number, tag = ''): string =>
  line('⚔️', `<span class="bad">${t('keep.ui.queue', { n, tag: tag && ` [${esc(tag)}]` })}</span>`);

function stoneLine({ keep: { stone }, now }: Place): string {
  const [hp, max, seal] = stone;
  // `seal` is a point in time, not a duration; once it is reached, the stone shows its health
  // alone.
  const sealed = seal > now ? ` · 🔒 ${t('keep.ui.sealed', { left: left(seal, now) })}` : '';
  return line('💠', `${t('keep.ui.stone')} ${healthText([hp, max])}${sealed}`, bar(hp, max, 'stone'));
}

function foughtOver(place: Place, record: KeepZone): string {
  const { war, keep, zone } = place;
  const { n, hp, max, gate, ig = [], iq = [], q, qa, w } = record;
  // `ig` and `iq` share their index, the direction, so each inner gate is followed by the number
  // waiting at that same gate; none or 0 adds no line.
  const inner = ig.map((one, dir) => {
    const waiting = iq[dir] ? line('⚔️', `<small>${iq[dir]}</small>`) : '';
    return gateLine(innerGateLabel(dir), one) + waiting;
  });
  // `w` is compared with undefined because 0 would be a valid value. While the live view is open,
  // both watch buttons are left out.
  const watch =
    w !== undefined && !war.live
      ? buttons(
          button(war, 'klive', `${keep.id}:${zone}`, t('klv.watch'), { cls: 'red', title: t('klv.watchTip') }),
          button(war, 'kwatch', w, `👁️ ${t('keep.ui.watch')}`),
        )
      : '';
  return [
    line('🛡️', t('keep.ui.defs', { n }), max ? bar(hp, max) : ''),
    gate ? gateLine(t('keep.ui.gate'), gate) : '',
    ...inner,
    KEEP_ZONES[keep.id]?.[zone]?.kind === 'hall' ? stoneLine(place) : '',
    q ? attackers(q, qa) : '',
    watch,
  ].join('');
}

function passageLines(place: Place): string {
  const { war, info, keep, now } = place;
  const { pass } = keep;
  // Without a passage record, or while passages are closed, only the general description appears,
  // and neither guards nor the delve button are worked out.
  if (!pass || !passageOpen()) return line(KEEP_PASS_ICON, muted(t('keep.map.about.pass', { n: inWords(DELVE.n) })));
  const guards = pass.n
    ? line('🛡️', t('keep.ui.passDefs', { n: pass.n, cap: DELVE.cap }), bar(pass.hp, pass.max))
    : line('🗿', t('keep.ui.passNpc'));
  const inside = pass.in ? line('⚔️', `<span class="bad">${t('keep.ui.passIn', { n: pass.in })}</span>`) : '';
  const { delve, delveAt = 0 } = info;
  // attackBlock gives the reason why an attack can't go ahead, so an empty answer is what lets the
  // button appear.
  const open = info.state === 'war' && !isOurs(info, keep) && war.realm && !attackBlock(info, keep);
  const label = `${KEEP_PASS_ICON} ${delveAt > now ? left(delveAt, now) : t('keep.ui.delve')}`;
  // While the rest lasts, the label is a countdown. `dis` takes the first reason that applies: a
  // delve already under way comes before the rest time.
  const go = open
    ? buttons(
        button(war, 'kdelve', keep.id, label, {
          cls: 'gold',
          title: capital(t('keep.ui.delveT', { n: inWords(DELVE.n) })),
          dis: (delve !== undefined && t('keep.err.delving')) || (delveAt > now && t('keep.err.cd')),
        }),
      )
    : '';
  // Milliseconds until the war window closes; DELVE.t is in seconds, hence the factor of 1000.
  // With a DELVE.t of 60, the warning would show below 60,000 ms, and only beside a delve button.
  const rest = info.win.to - now;
  const late =
    go && rest < 1000 * DELVE.t ? line('⌛', muted(t('keep.ui.delveLate', { left: left(info.win.to, now) }))) : '';
  return `<div class="kp-pass${pass.in ? ' fight' : ''}">${guards}${inside}${late}${go}</div>`;
}

// In the own keep

interface Upkeep {
  readonly code: number;
  readonly name: string;
  readonly gate: Health;
  readonly waiting: number;
}

/** Oil for those who wait at a gate, and its repair; officers pay with their own coins. */
function upkeepButtons({ war, info: { akce }, record, now }: Place, { code, name, gate, waiting }: Upkeep): string[] {
  const { oil = 0, fix = 0, w } = record ?? {};
  const [hp, max] = gate;
  const label = (text: string, ready: number): string => `${name}${text}${ready > now ? ` · ${left(ready, now)}` : ''}`;
  // Reasons are tried in order: nobody waiting, too few coins, then the rest time. The last gives
  // a bare true instead of a text, as the label already counts down.
  const pour = button(war, 'koil', code, label(t('keep.ui.oil', { n: KEEP_OIL.akce }), oil), {
    cls: 'red',
    dis: (!waiting && t('keep.err.empty')) || (akce < KEEP_OIL.akce && t('keep.err.akce')) || oil > now,
  });
  // Repair is also held back while `w` is set, even if its own rest time is over; the label then
  // shows no countdown, only the reason.
  const mend = button(war, 'kfix', code, label(t('keep.ui.repair', { n: KEEP_REPAIR.akce }), fix), {
    dis: (akce < KEEP_REPAIR.akce && t('keep.err.akce')) || ((fix > now || w !== undefined) && t('keep.err.cd')),
  });
  // An inner gate, which has a name, loses its oil button when nobody waits there, while the
  // nameless gate keeps a disabled one. Repair is offered only between the extremes: 400 of 1000
  // gets a button, 0 or 1000 doesn't.
  return [name && !waiting ? '' : pour, hp > 0 && hp < max ? mend : ''];
}

function upkeep(place: Place): string[] {
  const { info, keep, zone, record } = place;
  if (info.state !== 'war' || !isStaff(info) || !record) return [];
  const { gate, ig = [], iq = [], q } = record;
  // The code packs the place into decimal digits: keep 2, zone 3 gives 23. A zone with a gate of
  // its own never reaches the inner gates below.
  if (gate) return upkeepButtons(place, { code: 10 * keep.id + zone, name: '', gate, waiting: q });
  // Inner gates count from 1000 so as not to meet the codes above: keep 2, zone 3, direction 1
  // gives 1231. Zones and directions must stay below 10, or two places would share a code.
  return ig.flatMap((inner, dir) =>
    upkeepButtons(place, {
      code: 1000 + 100 * keep.id + 10 * zone + dir,
      name: `${t(`keep.dir.${dir}`)} · `,
      gate: inner,
      waiting: iq[dir] ?? 0,
    }),
  );
}

function ownZone(place: Place): string {
  const { war, info, keep, zone } = place;
  const mine = guardsAt(info, keep.id, zone);
  const passage = zone === keepZoneCount(keep.id);
  const yours = mine.length ? ` · ${t('keep.map.myGuards', { n: mine.length, who: heroIcons(war.realm, mine) })}` : '';
  const order = stanceText(info.def[keep.id]?.[zone]) || '—';
  const at = `${keep.id}:${zone}`;
  const guard = t(mine.length ? 'keep.map.guardEdit' : 'keep.map.guardHere');
  // The passage has no standing order, so both its line and the edit button are left out there.
  // Guards can be withdrawn only while the state is idle.
  return [
    line('🛡️', t('keep.map.ourGuards', { n: keep.our?.[zone] ?? 0 }) + yours),
    passage ? '' : line('📋', `${splitEmoji(t('keep.ui.def'))[1]}: ${order}`),
    buttons(
      war.realm ? guardButton(war, info, at, guard, 'gold') : '',
      mine.length && info.state === 'idle' ? button(war, 'kungd', at, t('keep.map.unguardZ')) : '',
      !passage && isStaff(info) ? button(war, 'kdef', 10 * keep.id + zone, `📋 ${t('keep.ui.sqEdit')}`) : '',
      ...upkeep(place),
    ),
  ].join('');
}

// In a keep of others

function planLine({ info, keep, zone }: Place): string {
  const plan = info.atk[keep.id];
  if (!plan) return '';
  // The plan is held per keep, not per zone, so at another gate the panel only points to the
  // chosen one.
  if (plan.gate !== gateOf(keep.id, zone)) {
    return line('📋', muted(t('keep.map.planElse', { gate: t(`keep.dir.${plan.gate}`) })));
  }
  const words = t('keep.map.planHere', { at: plan.at, n: info.joined[keep.id] ?? 0 });
  return line('📋', `${words} <small>${stanceText(plan)}</small>`);
}

function foreignZone(place: Place): string {
  const { war, info, keep, zone } = place;
  const { ally, atk, can, join } = info;
  if (!ally) return '';
  const gate = gateOf(keep.id, zone);
  const fighters = keep.our?.[zone];
  const here = fighters ? line('🎯', t('keep.map.ourAtk', { n: fighters, tag: esc(ally.tag) })) : '';
  if (gate === undefined) {
    // One fallen gate anywhere in the keep opens its inside, so the hint goes away as soon as any
    // gate is at 0 or below. With no zone records the keep counts as shut.
    const shut = !keep.zones?.some((one) => one.gate && one.gate[0] <= 0);
    return here + (shut && zone < keepZoneCount(keep.id) ? line('🚪', muted(t('keep.map.viaGate'))) : '');
  }
  const planned = atk[keep.id]?.gate === gate;
  const joined = join?.keep === keep.id;
  const at = `${keep.id}:${zone}`;
  const march = isWarOn(info) && war.realm && can;
  const few = attackBlock(info, keep);
  // `few` does three things: its text is shown, it disables joining and planning, and for a lord
  // who has joined it swaps the join button for the one to leave.
  return [
    here,
    planLine(place),
    isWarOn(info) ? '' : line('🗓️', muted(t('keep.map.atkIdle'))),
    few && line('🤝', `<span class="bad">${few}</span>`),
    buttons(
      march ? attackButton(war, info, at, t('keep.map.attackHere')) : '',
      // Whom his alliance has grown too small for can still go.
      planned && joined && few ? button(war, 'kunjoin', keep.id, t('keep.ui.unjoin')) : '',
      planned && war.realm && !(joined && few)
        ? button(war, 'kjoin', keep.id, joined ? t('keep.ui.joinEdit') : `✋ ${t('keep.ui.join')}`, {
            cls: joined || march ? '' : 'gold',
            dis: few,
          })
        : '',
      isStaff(info)
        ? button(war, 'kplan', at, `📋 ${t(planned ? 'keep.ui.planEdit' : 'keep.map.planSet')}`, { dis: few })
        : '',
    ),
  ].join('');
}

// His squads

export function squadButtons(war: KeepWarPanel, info: KeepOverview, squad: KeepSquad): string {
  // A squad in a fight can be neither changed nor called back; whether it may raid is left to
  // canRaid alone. The hint turns milliseconds into minutes: 300,000 would read as 5.
  const { id, st } = squad;
  const hint = t('keep.ui.raidHint', { m: KEEP_RAID_REST / 60_000 });
  return [
    st === 'fight' ? '' : button(war, 'ksq', id, t('keep.ui.sqEdit')),
    st === 'fight' ? '' : button(war, 'krecall', id, t('keep.ui.recall')),
    canRaid(info, squad) ? button(war, 'kraid', id, `🔥 ${t('keep.ui.raid')}`, { cls: 'red', title: hint }) : '',
  ].join('');
}

const squadLine = ({ war, info, now }: Place, squad: KeepSquad): string =>
  `<div class="km-sq"><div>${heroIcons(war.realm, squad.heroes)} ${squadState(squad, now)}</div>${bar(squad.hp, squad.max)}${buttons(squadButtons(war, info, squad))}</div>`;

/** Also beside the live view. */
export function zonePanel(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, zone: number): string {
  const record = keep.zones?.[zone];
  const place: Place = { war, info, keep, zone, record, now: war.now() };
  const passage = zone === keepZoneCount(keep.id);
  // A function, so that the text is looked up only when a zone has no record. A zone unknown to
  // the table falls back to the passage's text.
  const about = (): string => line('📖', muted(t(`keep.map.about.${KEEP_ZONES[keep.id]?.[zone]?.kind ?? 'pass'}`)));
  const squads = info.squads.filter((squad) => squad.keep === keep.id && squad.zone === zone);
  const close = `<button class="mclose" data-y="kmz" data-v="${zone}" data-back title="${esc(t('ui.common.close'))}">✕</button>`;
  const parts = [
    `<div class="km-ph"><b>${zoneIcon(keep.id, zone)} ${keepZoneName(keep.id, zone)}</b>${close}</div>`,
    passage ? passageLines(place) : record ? foughtOver(place, record) : about(),
    isOurs(info, keep) ? ownZone(place) : foreignZone(place),
    ...squads.map((squad) => squadLine(place, squad)),
  ];
  return `<div class="km-p">${parts.join('')}</div>`;
}
