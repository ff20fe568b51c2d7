import './vale.css';
import { t } from '../../core/i18n';
import { TITAN_MAPS } from '../../game/vale/maps';
import { heroSpec } from '../../game/vale/spec';
import type { ValePick } from './records';
import { isRunOpen, type KeepAttempt, TitanRun, type ValeHost } from './run';
import { openHeroPick, pickCandidates } from './ui/pick';

/** The two ways into the Vale: with four heroes of one's own choice, and below a Sky Keep. */

const PARTY = 4;

/** A run by the lord's own choice. The dialog stays open when one of the four has left meanwhile. */
function startRun(host: ValeHost, picks: readonly ValePick[], diff: number): boolean {
  if (isRunOpen()) return false;
  const root = host.root();
  const specs = picks.flatMap(({ city, id }) => heroSpec(root, city, id) ?? []);
  if (specs.length !== PARTY || picks.length !== PARTY) {
    host.toast(t('ax.gone'));
    host.sfx('error');
    return false;
  }
  host.closeModal();
  return new TitanRun(host, specs, picks, diff).start();
}

export function openAx(host: ValeHost): void {
  if (isRunOpen()) return;
  try {
    host.track('ax_open', { n: pickCandidates(host.root()).length, mp: host.mp });
    openHeroPick(host, (picks, diff) => startRun(host, picks, diff));
  } catch (error) {
    console.error('[ax]', error);
    host.toast(t('ax.err'));
  }
}

/**
 * An attempt on a Hidden Passage; false when it can't be played here. From a start on the attempt itself tells the server
 * and the shell how it ended, also when it breaks off.
 */
export function openAxKeep(host: ValeHost, keep: KeepAttempt): boolean {
  const { party, map = '' } = keep.run;
  if (isRunOpen() || party.length !== PARTY || !TITAN_MAPS.has(map)) return false;
  host.closeModal();
  new TitanRun(host, party, [], keep.run.diff, keep).start();
  return true;
}
