import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { listed, spoken } from '../../core/said';
import { fmtLeft, strikeText } from '../../core/timefmt';
import { oddsOf } from '../../game/online/odds';
import { shieldPrice } from '../../game/online/war';
import { goodBasePrice } from '../../game/town/goods';
import { CARAVAN_ROB_SHARE, type SentItems, sentItems } from '../../game/town/newage';
import type { WarState } from '../../net/records/war';
import { changeNote } from '../../windows/kit/kit';
import { incomingMarches, partyName } from '../../windows/selection/siegecard';
import { caravanWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';
import { button, type Danger } from './dangerline';
import { plunders } from './raidodds';
import { SHIELD, shieldButton } from './shield';

/** Whoever is after a caravan of his: how that will probably end, and until when an escort helps. */

/** Nobody chooses an escort in less. */
const CHOOSES_MS = 10_000;

/** What robbers would take, in gold. */
const worthOf = ({ home }: GameUi, { gold, goods }: SentItems): number =>
  CARAVAN_ROB_SHARE * Object.entries(goods).reduce((sum, [id, n]) => sum + n * goodBasePrice(home, id), gold);

/** From whom a caravan of his comes, or to whom it goes. */
function wayOf({ caravans }: WarState, car: number): string {
  const { direction, name = '' } = caravans?.find(({ id }) => id === car) ?? {};
  const you = t('world.card.you');
  return direction ? (direction === 'to' ? `${name} → ${you}` : `${you} → ${name}`) : '';
}

/**
 * Whose heroes are after a caravan that he has sent, or that comes to him. A shield saves it, too: he reads of one that costs less
 * than they would take.
 */
export function robbers(ui: GameUi, war: WarState, now: number): Danger[] {
  const { robbers: all = [], marches } = war;
  const plunderer = incomingMarches(war).find(({ id }) => plunders(ui.dangers.odds.get(id)));
  return all.flatMap(({ id, car, byName: who, arrive: at, escort = 0, mates = [], load, of, ...sides }): Danger[] => {
    if (of) return [];
    const { n, pw, guards = 0 } = sides;
    const odds = pw ? oddsOf(pw, [guards, guards]) : undefined;
    const held = odds === 0;
    // The shield after a plundering keeps his caravans, too.
    const first = !held && plunderer && plunderer.march.arrive < at ? plunderer : undefined;
    const spared = first ? ` ${t('car.note.spared', { foe: partyName(first.foe, first.lords) })}` : '';
    const rides = escort > now + CHOOSES_MS;
    const guarded = marches.some((march) => march.kind === 'esc' && march.car === car);
    const late = rides || guarded ? '' : ` ${t('car.note.late')}`;
    // Nobody misses an escort that isn't needed.
    const help = held || first ? '' : mates.length ? ` ${t('car.note.mates', { names: mates.join(', ') })}` : late;
    const list = load && spoken(listed(sentItems(load)));
    // Of gold he reads how much is at stake.
    const carries = !held && list && Object.keys(load.goods).length ? ` ${t('car.note.load', { list })}` : '';
    const end = odds !== undefined && t(`war.danger.odds.${odds}`);
    const met = pw && end ? ` ${t('car.note.guards', { n: percent(guards / pw), end })}` : '';
    const caravan = spoken(caravanWords(war, car));
    // Beside it the caravan's card says to the second when it is there.
    const text = t('car.toast.robber', { foe: who, caravan, time: fmtLeft(at - now) }) + carries + met + spared + help;
    const stake = held ? 0 : Math.floor(CARAVAN_ROB_SHARE * (load?.gold ?? 0));
    const time = strikeText(escort - now);
    const until = changeNote(t('car.note.leave', { time }));
    const needed = !held && !first;
    const closes = rides && needed ? { at: escort, text: t('car.note.within', { time }) } : undefined;
    const ride = rides ? button('caravan', t('car.card.escort') + until, String(car), needed) : '';
    const worth = load && !held ? worthOf(ui, load) : 0;
    const deeds = ride + (worth >= shieldPrice(ui.home, SHIELD) ? shieldButton(ui, now, worth, `rob${id}`) : '');
    const sight = { k: `rob${id}`, icon: '🐫', who, way: wayOf(war, car), ...(n && { n }) };
    const robber = { ...sight, at, closes, odds, stake, text, deeds };
    return [{ ...robber, as: 'war.danger.robber', ...(list && !stake && !held && { load: list }) }];
  });
}
