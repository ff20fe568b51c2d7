import type { RunSetup } from '../../game/vale/types';
import type { KeepVerdict } from '../../net/records/keep';
import type { UiWindow } from '../../windows/uitypes';
import type { Shell } from '../context';
import { isUnheard } from './untold';

/** The ways into the Vale of Titans, which loads when somebody first wants to go there. */

const load = () => import('../../modes/vale/open');
/** Tell that it can't be loaded, and that a run has broken off. */
const UNLOADED = 'axc.fail';
const BROKEN = 'ax.err';
/** Whoever gives up within 20 s has never been in a passage, and his heroes come home unhurt. */
const UNOPENED_MS = 15_000;

export const valeDoor = ({ stage }: Shell): UiWindow & { open(): void } => ({
  async open() {
    const vale = await stage.load(load, { trouble: UNLOADED });
    vale?.openAx(stage.game, (run) => stage.show(run, BROKEN));
  },
});

/** An attempt on a Hidden Passage that the server has granted. */
interface Delve {
  readonly run: RunSetup;
  /** Name of the keep. */
  readonly keep: string;
  /** Ms until its end has to be told. */
  left(): number;
  /** What was played so far, before the page may go. */
  played(recording: readonly number[]): void;
  /** Hands the recording in; an empty one gives up. */
  end(recording: readonly number[]): Promise<{ readonly err?: string; readonly res?: KeepVerdict }>;
  /** Where the lord came from. */
  back(): void;
}

/** Plays an attempt. Whatever comes of it, the server hears of its end, and the lord returns to where he was once. */
export function enterPassage({ stage }: Shell, { run, keep, left, played, end, back }: Delve): void {
  const attempt = {
    run,
    keep,
    left,
    played,
    async send(recording: readonly number[]): Promise<KeepVerdict | string> {
      const answer = await end(recording);
      if (isUnheard(answer)) throw new Error('The server is out of reach.');
      return answer.err ?? answer.res ?? 'bad';
    },
    done: back,
  };
  void stage.open(load, (vale, host) => vale.openAxKeep(host, attempt), {
    begun: true,
    patience: UNOPENED_MS,
    trouble: BROKEN,
    otherwise: () => void end([]).then(back),
  });
}
