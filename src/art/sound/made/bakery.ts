import { ownThread, SideThread } from '../../../settings/sidethread';
import type { Samples } from './dsp';

/** Sounds made beside the page: a name and a seed in, samples out. */

interface BakeJob {
  readonly id: string;
  readonly seed: number;
}

export const openBakery = (start: () => Worker) => new SideThread<BakeJob, Samples>(start);

/** What the second thread does. */
export function serveBakes(render: (job: BakeJob) => Samples): void {
  const thread = ownThread<BakeJob, Samples>();
  thread.onmessage = ({ data }) => {
    const samples = render(data);
    thread.postMessage(samples, [samples.buffer]);
  };
}
