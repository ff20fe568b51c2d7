import { fmtNum, t } from '../core/i18n';
import { isRealm } from '../core/state/city';
import { lineText } from '../core/state/log';
import { buildingName } from '../core/tables/buildings';
import { GOOD_BY_ID } from '../core/tables/goods';
import { cityZones } from '../core/tables/zones';
import type { City } from '../core/types/city';
import { moonKeepsOut } from '../game/heroes/zonerules';
import { skyFrontZone, tensionKind } from '../game/hunt/tension';
import type { OrderArgs, PlayerOrderName } from '../game/orders/commands';
import { EDICTS } from '../game/town/lord';

/** What the lord reads once the city has done as he said; orders whose work can be seen at once need no words. */

interface Done<N extends PlayerOrderName> {
  /** The city that it was said to, as it is now. */
  readonly city: City;
  readonly args: Partial<OrderArgs<N>>;
  /** Gold that came into the treasury with it. */
  readonly gold: number;
}

type Tellers = { readonly [N in PlayerOrderName]?: (done: Done<N>) => string };

const goodOf = (id: unknown): { icon: string; good: string } => {
  const { icon = '', name = '' } = GOOD_BY_ID[String(id)] ?? {};
  return { icon, good: name };
};

function workName(city: City, plot: number | undefined): { name: string; lvl: number } {
  const { type, build, level } = city.plots[Number(plot)] ?? {};
  return { name: type ? buildingName(type, isRealm(city)) : '', lvl: build?.to ?? level ?? 1 };
}

const TELLERS: Tellers = {
  ageWait: () => t('age.toast.off'),
  build: ({ city, args }) => t('ui.toast.buildStarted', workName(city, args.plot)),
  upgrade: ({ city, args }) => t('ui.toast.upgradeStarted', workName(city, args.plot)),
  cancelBuild: ({ gold }) => t('ui.toast.buildCancelled', { gold: fmtNum(gold) }),
  unlock({ city, args }) {
    const { name = '' } = cityZones(city)[Number(args.zone)] ?? {};
    if (moonKeepsOut(city, Number(args.zone))) return t('game.actions.zoneUnlockedMoon', { name });
    return t('ui.toast.zoneUnlocked', { zone: name });
  },
  bounty: ({ gold }) => t('ui.toast.bountyAdded', { n: fmtNum(-gold) }),
  lairBounty: () => t('ui.toast.lairBounty'),
  edict({ args }) {
    const { icon = '', name = '' } = EDICTS.find(({ id }) => id === args.id) ?? {};
    return t('ui.toast.edictIssued', { icon, name });
  },
  // The stage that it has reached, as the city has just written it down.
  project: ({ city }) => lineText(city.log.at(-1) ?? {}),
  gift: () => t('ui.toast.gift'),
  retire: () => t('ui.toast.retired'),
  pick: ({ city, args }) => t(city.arena.picks.includes(Number(args.hero)) ? 'ui.toast.picked' : 'ui.toast.unpicked'),
  focus: () => t('ui.toast.guildFocus'),
  assault: () => t('ui.toast.assault'),
  hireGuard: () => t('ui.toast.guardHired'),
  // What has come of the answer is the last thing that the city wrote down.
  evChoice: ({ city }) => lineText(city.log.at(-1) ?? {}),
  announce: ({ args }) => t('ui.toast.announced', { good: goodOf(args.good).good }),
  mechSub: ({ args }) => (args.percent ? t('mech.toast.sub', { n: args.percent }) : t('mech.toast.subOff')),
  mechSale: ({ args }) => t(args.on ? 'mech.toast.saleOn' : 'mech.toast.saleOff'),
  openChest: () => t('daily.ui.chestOpened'),
  useGood({ args: { good: id, n } }) {
    const { icon, good } = goodOf(id);
    return t('ui.toast.goodUsed', { icon, good: Number(n) > 1 ? `${n}× ${good}` : good });
  },
  warpSend: () => t('ui.toast.warpSent'),
  // Who couldn't go any more has stayed.
  warpAll: ({ city, args }) =>
    t('ui.toast.warpAll', { n: city.heroes.filter(({ id, warpNow }) => warpNow && args.heroes?.includes(id)).length }),

  wallUp: () => t('wall.toast.up'),
  wallFix: () => t('wall.toast.fixed'),
  gates: ({ city }) =>
    city.wall?.shut ? `${t('wall.toast.shut')} ${t(`wall.shut.${isRealm(city) ? 1 : 0}`)}` : t('wall.toast.auto'),
  oil: () => t('wall.toast.oil'),
  secFix: () => t('def.toast.secFixed'),
  moatUp: () => t('def.toast.moat'),
  spikeUp: () => t('def.toast.spike'),
  orbit: () => t('uzay.orbit.toast'),
  bell: ({ args }) => t(args.on ? 'war.bell.toastOn' : 'war.bell.toastOff'),
  muster: ({ args }) => (Number(args.seconds) > 0 ? t('war.muster.done') : ''),

  casFund: ({ gold }) => t('kumar.toast.fund', { gold: fmtNum(-gold) }),
  minePrim: ({ city: { minePrim: share = 0 } }) =>
    share > 0 ? t('maden.toast.prim', { pct: Math.round(100 * share) }) : t('maden.toast.primOff'),
  ptDrop: () => t('party.ui.dropped'),
  skyCap({ city, args }) {
    const zone = cityZones(city)[args.zone ?? skyFrontZone(city)];
    const name = t(`ui.zp.ten.${(zone && tensionKind(zone)) ?? 'sky'}`);
    return args.cap ? t('ui.zp.skyCapSet', { name, n: args.cap }) : t('ui.zp.skyCapNone', { name });
  },
};

export function outcomeText<N extends PlayerOrderName>(name: N, done: Done<N>): string {
  const teller: ((done: Done<N>) => string) | undefined = TELLERS[name];
  return teller?.(done) ?? '';
}
