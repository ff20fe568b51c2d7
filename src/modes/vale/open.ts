import { VALE_PARTY } from '../../game/vale/lineup';
import './vale.css';
import type { GameHost, Room, RoomHost } from '../../art/drawing/room';
import { t } from '../../core/i18n';
import { TITAN_MAPS } from '../../game/vale/maps';
import { heroSpec } from '../../game/vale/spec';
import { type KeptRun, keptRun, type ValePick } from './records';
import { type KeepAttempt, TitanRun } from './run';
import { isOfLord, openKept } from './ui/kept';
import { openHeroPick, pickCandidates } from './ui/pick';

/** The two ways into the Vale: with four heroes of one's own choice, and below a Sky Keep. */

/** Puts a run on the stage. */
type Show = (make: (host: RoomHost) => Room) => void;

/** A run by the lord's own choice. The dialog stays open when one of the four has left meanwhile. */
function startRun(game: GameHost, show: Show, picks: readonly ValePick[], diff: number): void {
  const root = game.root();
  const specs = picks.flatMap(({ city, id }) => heroSpec(root, city, id) ?? []);
  if (specs.length === VALE_PARTY && picks.length === VALE_PARTY)
    show((host) => new TitanRun(host, { specs, picks, diff, anew: () => openAx(game, show) }));
  else {
    game.toast(t('ax.gone'));
    game.sfx('error');
  }
}

function goOn(game: GameHost, show: Show, { run: from, picks }: KeptRun): void {
  const specs = from.units.flatMap(({ hero }) => hero?.spec ?? []);
  show((host) => new TitanRun(host, { specs, picks, diff: from.diff, from, anew: () => openAx(game, show) }));
}

export function openAx(game: GameHost, show: Show): void {
  game.track('ax_open', { n: pickCandidates(game.root()).length, mp: game.mp });
  const kept = keptRun();
  const waits = kept !== null && isOfLord(kept.run, game.root());
  const pick = (): void => openHeroPick(game, waits, (picks, diff) => startRun(game, show, picks, diff));
  if (waits) openKept(game, kept.run, { on: () => goOn(game, show, kept), anew: pick });
  else pick();
}

/** An attempt on a Hidden Passage; nothing when it can't be played here. It tells the server itself how it ended. */
export function openAxKeep(host: RoomHost, keep: KeepAttempt): Room | null {
  const { party, map = '', diff } = keep.run;
  return party.length === VALE_PARTY && TITAN_MAPS.has(map)
    ? new TitanRun(host, { specs: party, picks: [], diff }, keep)
    : null;
}
