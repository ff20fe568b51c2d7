import { t } from '../core/i18n';
import { fetchFlags } from '../net/flags';
import { contain, installErrorHooks } from './errors';
import { preparePage } from './page';
import { setStartMode, watchTarget } from './restart';
import { openStart, type StartResult } from './start';
import { failBox, waitBox } from './startforms';
import { installTelemetryHooks } from './telemetry';
import { watchForUpdates } from './updatebar';

/** From the first sight of the page to the city: the start screen is light, and the city loads behind it. */

const loadCity = () => import('./enter');

/** Stands before the city while it is being built, and speaks up when it can't be. */
class Gate {
  readonly root = document.createElement('div');

  constructor() {
    this.root.id = 'gate';
    this.root.innerHTML = waitBox(t('net.connecting'));
    document.body.append(this.root);
  }

  open(): void {
    this.root.addEventListener('transitionend', () => this.root.remove());
    this.root.className = 'out';
    // Without transitions nothing ends.
    setTimeout(() => this.root.remove(), 1000);
  }

  /** The player may try again or leave his account. */
  fail(text: string, { net }: StartResult): void {
    net.close();
    this.root.innerHTML = failBox(text);
    this.root.querySelector('[data-a=reload]')?.addEventListener('click', () => location.reload());
    this.root.querySelector('[data-a=logout]')?.addEventListener('click', async () => {
      const { signOut } = await import('../net/signout');
      await signOut(net);
      setStartMode('menu');
      location.reload();
    });
  }
}

/** Lets the browser show what was written to the page before the long work begins. */
const painted = (): Promise<void> =>
  new Promise((done) => {
    requestAnimationFrame(() => setTimeout(done));
    // A hidden page paints nothing.
    setTimeout(done, 200);
  });

export async function startUp(): Promise<void> {
  preparePage();
  installTelemetryHooks();
  installErrorHooks();
  fetchFlags();
  watchForUpdates();
  const watch = watchTarget();
  const start = openStart(watch);
  // A failure counts only once the city is needed: then it is tried again.
  loadCity().catch(() => {});
  const result = await start;
  const gate = new Gate();
  try {
    const [{ enterCity }] = await Promise.all([loadCity(), painted()]);
    enterCity(result, watch, () => gate.open());
  } catch (error) {
    contain(error);
    const blind = (error as Error).name === 'NoGraphics';
    gate.fail(t(blind ? 'shell.noGraphics' : 'shell.noCity'), result);
  }
}
