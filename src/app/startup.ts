import { t } from '../core/i18n';
import { credentials } from '../net/credentials';
import { fetchFlags } from '../net/flags';
import { contain, installErrorHooks } from './errors';
import { watchForUpdates } from './hud/updatebar';
import { installTelemetryHooks } from './news/telemetry';
import { comesThroughPortal, watchTarget } from './restart';
import { loadAhead, loadInterface, loadPicture } from './start/loading';
import { preparePage } from './start/page';
import { openStart, tellBlind } from './start/start';

/** From the first sight of the page to the city: the start screen is light, and the city loads behind it. */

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
  const crossing = comesThroughPortal();
  const stranger = !credentials.name;
  let greeted = (): void => {};
  const asked = new Promise<void>((done) => {
    greeted = done;
  });
  const start = openStart(watch, crossing !== null, greeted);
  void loadAhead(stranger, crossing, asked).then((blind) => blind && tellBlind());
  const result = await start;
  try {
    // What a crossing needs is on the device: nothing should have to be fetched once the long work has begun.
    const [{ openPicture }] = await Promise.all([loadPicture(), painted(), crossing && loadInterface()]);
    const view = await openPicture(result.net, watch);
    const { enterCity } = await loadInterface();
    enterCity(result, view, crossing, () => result.gate.open());
  } catch (error) {
    const blind = (error as Error).name === 'NoGraphics';
    if (!blind) contain(error);
    result.gate.fail(t(blind ? 'shell.noGraphics' : 'shell.noCity'));
  }
}
