import type { RunSetup } from '../../game/vale/types';
import type { KeepVerdict } from '../../net/records/keep';
import type { UiWindow } from '../../windows/uitypes';
import type { Shell } from '../context';

/** The ways into the Vale of Titans, which loads when somebody first wants to go there. */

/** From the press on until the Vale is open or has failed to. */
let busy = false;
export const valeLoads = (): boolean => busy;

/** False when it couldn't be loaded or opened. */
async function load(shell: Shell, open: (vale: typeof import('../../modes/vale/open')) => boolean): Promise<boolean> {
  busy = true;
  try {
    return open(await import('../../modes/vale/open'));
  } catch (error) {
    console.error(error);
    shell.failView();
    return false;
  } finally {
    busy = false;
  }
}

export const valeDoor = (shell: Shell): UiWindow & { open(): void } => ({
  open() {
    const { host, view } = shell;
    if (!host || shell.heldFrame || busy || view.inputLocked) return;
    void load(shell, (vale) => {
      vale.openAx(host);
      return true;
    });
  },
});

/** An attempt on a Hidden Passage that the server has granted. */
interface Delve {
  readonly run: RunSetup;
  /** Name of the keep. */
  readonly keep: string;
  /** Hands the recording in; an empty one gives up. */
  end(recording: readonly number[]): Promise<{ readonly err?: string; readonly res?: KeepVerdict }>;
  /** Where the lord came from. */
  back(): void;
}

/** Plays an attempt. Whatever comes of it, the server hears of its end, and the lord returns to where he was once. */
export async function enterPassage(shell: Shell, { run, keep, end, back }: Delve): Promise<void> {
  const { host } = shell;
  const free = host && !shell.heldFrame && !busy;
  const attempt = {
    run,
    keep,
    async send(recording: readonly number[]): Promise<KeepVerdict | string> {
      const { err, res } = await end(recording);
      if (err === 'net') throw new Error('The server is out of reach.');
      return err ?? res ?? 'bad';
    },
    done: back,
  };
  if (free && (await load(shell, (vale) => vale.openAxKeep(host, attempt)))) return;
  await end([]);
  back();
}
