import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  buffActive,
  GOOD_BY_ID,
  GOODS,
  SAND_TIME,
  TOME_SOFTCAP,
  tomePct,
  WORTH_SKIPPING,
} from '../../core/tables/goods';
import { MATERIALS } from '../../core/tables/materials';
import { TIER_NAMES } from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { chestMaxTier, freezeCount } from '../../game/goals/daily';
import { FREEZE_MAX, SHARDS_PER_RELIC } from '../../game/goals/rewards';
import { isSold } from '../../game/heroes/roster';
import { GEM_PRICES, RELAY_CUT_MS } from '../../game/online/gems';
import { goodCount, stewardOpen } from '../../game/town/goods';
import { SKIP_SECS } from '../../game/town/storage';
import { cxChip, cxDesc, cxDescState, cxHead, cxInfoButton, iconImg, splitEmoji } from '../kit/kit';
import { button } from '../selection/parts';

/** What the lord can use at once, and below it what he only keeps. */

/** A march that can still be hurried. */
export interface BagMarch {
  readonly key: string;
  readonly name: string;
  /** Seconds to its arrival. */
  readonly left: number;
  readonly back: boolean;
}

export interface BagView {
  readonly s: City;
  /** Nothing while another lord's city is watched. */
  readonly home?: City | undefined;
  /** Writs that hurry a march, once the gem shop has told. */
  readonly writs?: Readonly<Record<string, number>> | undefined;
  readonly marches?: readonly BagMarch[] | undefined;
  /** Thing whose list of takers is open. */
  readonly pick: '' | 'tome' | 'chest' | 'march';
}

// Tiles

interface Item {
  readonly icon: string;
  readonly count: number;
  readonly name: string;
  readonly about: string;
  /** Buttons, or a note in their place. */
  readonly use: string;
  readonly on?: boolean;
}

const tile = ({ icon, count, name, about, use, on }: Item): string =>
  `<div class="bagitem${on ? ' on' : ''}${count > 0 ? '' : ' none'}"><i>${icon}</i><div><b>${name} <u>×${fmtNum(count)}</u></b><small>${about}</small></div><span>${use}</span></div>`;

const note = (text: string): string => `<small>${text}</small>`;

const useButton = (act: string, value: string, held: boolean, title = '', label = t('bag.use')): string =>
  button(act, value, label, { cls: 'sm', dis: !held, title });

function noneText(id: 'tome' | 'chest' | 'march') {
  if (id !== 'tome') return t(id === 'chest' ? 'daily.err.noChest' : 'gem.err.bag');
  const { icon = '', name = '' } = GOOD_BY_ID[id] ?? {};
  return t('game.actions.noStock', { icon, name });
}

/** Opens the list of those who could get the thing, and closes it again. */
function pickButton(pick: BagView['pick'], id: 'tome' | 'chest' | 'march', held: boolean): string {
  const open = pick === id;
  const label = t(open ? 'bag.hide' : id === 'march' ? 'bag.pickMarch' : 'bag.pickHero');
  return button('bagPick', open ? '' : id, label, { cls: open ? 'sm on' : 'sm', dis: !held && noneText(id) });
}

/** Something is being built that takes longer than that; heroes build their homes themselves. */
const building = (city: City | undefined, longer: number): boolean =>
  city?.plots.some(({ type, build }) => build && type && type !== 'home' && build.end - city.time > longer) ?? false;

/** Why sand is of no use now; and hours to skip, which serve both cities. The last minute of a work is free to finish. */
export const noSand = (city: City) => (building(city, WORTH_SKIPPING) ? '' : t('bag.noBuild'));
export const noSkip = (home: City) =>
  building(home, WORTH_SKIPPING) || building(home.realm, WORTH_SKIPPING) ? '' : t('bag.noBuild');

function goodItems({ s, pick }: BagView): Item[] {
  const steward = stewardOpen(s);
  const items: Item[] = [];
  const add = (id: string, use: (count: number) => string, on = false): void => {
    const good = GOOD_BY_ID[id];
    const count = goodCount(s, id);
    if (good && (steward || count > 0)) {
      items.push({ icon: good.icon, count, name: good.name, about: good.desc, use: use(count), on });
    }
  };
  add('sand', (count) =>
    count > 0 && noSand(s)
      ? note(noSand(s))
      : useButton('useGood', 'sand', count > 0, t('bag.sandHint', { n: SAND_TIME / 60 })),
  );
  add('tome', (count) => pickButton(pick, 'tome', count > 0), pick === 'tome');
  for (const id of ['drum', 'charm'] as const) {
    const runs = buffActive(s, id);
    const left = runs ? note(`✨ ${fmtClock((s.buffs?.[id] ?? 0) - s.time)}`) : '';
    add(id, (count) => left + useButton('useGood', id, count > 0, '', t(runs ? 'bag.extend' : 'bag.use')), runs);
  }
  return items;
}

function storeItems({ s, home, pick }: BagView): Item[] {
  if (!home) return [];
  const inv = home.daily?.inv ?? {};
  const idle = noSkip(home);
  const skips = (['h1', 'h6'] as const).map((id): Item => {
    const h = SKIP_SECS[id] / 3600;
    const count = Math.floor(inv[id] ?? 0);
    const use = useButton('dSkip', id, count > 0, t('daily.ui.skipHint'));
    return {
      icon: iconImg(id === 'h1' ? 'skip1' : 'skip6'),
      count,
      name: t('daily.ui.invSkip', { h }),
      about: t('daily.ui.invSkipDesc', { h }),
      use: count > 0 && idle ? note(idle) : use,
    };
  });
  const chests = Math.floor(inv.chest ?? 0);
  const chest: Item = {
    icon: iconImg('wchest'),
    count: chests,
    name: t('daily.ui.invChest'),
    about: t('bag.chestDesc', { tier: TIER_NAMES[chestMaxTier(s)] ?? '' }),
    use: pickButton(pick, 'chest', chests > 0),
    on: pick === 'chest',
  };
  return [...skips, chest];
}

function writItems({ writs, pick }: BagView): Item[] {
  if (!writs) return [];
  return (['m50', 'm30'] as const).map((id) => {
    const count = writs[id] ?? 0;
    return {
      icon: GEM_PRICES[id].icon,
      count,
      name: t(`gem.item.${id}`),
      about: t(`bag.${id}`, { m: RELAY_CUT_MS / MINUTE_MS }),
      use: pickButton(pick, 'march', count > 0),
      on: pick === 'march' && count > 0,
    };
  });
}

// Who gets it

const choice = (act: string, value: string | number, icon: string, name: string, about: string): string =>
  `<button class="bgxh" data-act="${act}" data-v="${esc(value)}">${icon} <b>${esc(name)}</b><small>${about}</small></button>`;

const choices = (title: string, buttons: readonly string[]): string =>
  `${cxHead(title)}<div class="bagpick">${buttons.join('')}</div>`;

function tomeNote({ level }: Hero): string {
  const lv = `${t('ui.common.lvShort')} ${level}`;
  return level > TOME_SOFTCAP ? `${lv} · 📘 ${fmtPct(tomePct(level))}` : lv;
}

const chestNote = ({ weapon }: Hero): string =>
  `⚔ ${TIER_NAMES[weapon] ?? ''} → <b>${TIER_NAMES[weapon + 1] ?? ''}</b>`;

function bagHeroPick(city: City, kind: 'tome' | 'chest'): string {
  const tome = kind === 'tome';
  const top = chestMaxTier(city);
  const heroes = city.heroes
    .filter((hero) => hero.state !== 'gone' && !isSold(hero) && (tome ? hero.state !== 'dead' : hero.weapon < top))
    .sort((a, b) => b.level - a.level);
  if (heroes.length === 0) return `<p class="muted">${t(tome ? 'bag.pick.noHero' : 'bag.pick.noChestHero')}</p>`;
  const buttons = heroes.map((hero) => {
    const icon = CLASS_BY_ID[hero.cls]?.icon ?? '🧙';
    return tome
      ? choice('useGood', `tome:${hero.id}`, icon, hero.name, tomeNote(hero))
      : choice('openChest', hero.id, icon, hero.name, chestNote(hero));
  });
  return choices(t(`bag.pick.${kind}`), buttons);
}

function bagMarchPick(marches: readonly BagMarch[]): string {
  if (marches.length === 0) return `<p class="muted">${t('bag.pick.noMarch')}</p>`;
  const buttons = marches.map(({ key, name, left, back }) =>
    choice(
      'hurry',
      key,
      back ? '🏠' : '🚩',
      name,
      `${t(back ? 'bag.pick.back' : 'bag.pick.out')} · ⏱\u00a0${fmtClock(left)}`,
    ),
  );
  return choices(t('bag.pick.march'), buttons);
}

function pickList({ s, home, writs, marches = [], pick }: BagView): string {
  if (pick === 'tome' && goodCount(s, 'tome') > 0) return bagHeroPick(s, pick);
  if (pick === 'chest' && (home?.daily?.inv?.chest ?? 0) >= 1) return bagHeroPick(s, pick);
  return pick === 'march' && writs ? bagMarchPick(marches) : '';
}

// What is only kept

function storehouse({ s, home }: BagView): string {
  const chips = GOODS.filter(({ id, raw }) => raw && goodCount(s, id) > 0).map(({ id, icon, name, desc }) =>
    cxChip(`${icon} ${name}`, fmtNum(goodCount(s, id)), desc),
  );
  const { mats = {} } = (isRealm(s) ? s : home?.realm) ?? s;
  for (const { id, icon, name } of MATERIALS) {
    const n = mats[id] ?? 0;
    if (n > 0) chips.push(cxChip(`${icon} ${name}`, fmtNum(n), t('ui.mats.title')));
  }
  if (home) {
    const freezes = `${freezeCount(home)}/${FREEZE_MAX}`;
    chips.push(cxChip(`❄️ ${t('daily.ui.freezeCap')}`, freezes, t('bag.freezeTip')));
    const shards = home.daily?.sh ?? 0;
    const shardTip = t('bag.shardTip', { n: SHARDS_PER_RELIC });
    if (shards > 0) chips.push(cxChip(`🧩 ${t('bag.shard')}`, `${shards}/${SHARDS_PER_RELIC}`, shardTip));
    const medals = s.ocak?.n ?? 0;
    if (medals > 0) chips.push(cxChip(`🎖 ${t('party.ui.nisan')}`, fmtNum(medals)));
  }
  return chips.length > 0 ? `${cxHead(t('daily.ui.inv'))}<div class="cxdcs">${chips.join('')}</div>` : '';
}

export function bagHtml(view: BagView): string {
  const items = [...goodItems(view), ...storeItems(view), ...writItems(view)];
  const head = `<div class="cxmh"><b>${splitEmoji(t('bag.title'))[1]}</b><span class="cxdcs"></span>${cxInfoButton(cxDescState.on)}</div>`;
  const about = cxDesc(t(isRealm(view.s) ? 'bag.descNew' : 'bag.descOld'));
  const grid =
    items.length > 0
      ? `<div class="baggrid">${items.map(tile).join('')}</div>${pickList(view)}`
      : `<p class="muted">${t('bag.empty')}</p>`;
  return `${head}${about}${grid}${storehouse(view)}<div class="acts">${button('closeModal', '', t('ui.common.close'))}</div>`;
}
