import './oldnode';
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { networkInterfaces } from 'node:os';
import { version } from '../package.json';
import { closeDatabase, openDatabase } from './database';
import { complain } from './game/faults';
import { startGame } from './game/start';
import { addressOf, answerGame, doors, greetOrigin } from './http';
import { openOwnerDoor } from './ownerdoor';
import { type PageServer, servePageFiles } from './pagefiles';
import { contentPolicy } from './policy';
import { ROOT, readSettings, type Settings } from './settings';
import { statements } from './statements';

/** Where the page listens for changed sources; the game's own socket is `/ws`. */
const RELOAD_PATH = '/reload';

async function servePage(http: Server, settings: Settings): Promise<{ serve: PageServer; close(): Promise<void> }> {
  if (settings.page) return { serve: servePageFiles(settings.page), close: async () => {} };
  const { createServer: createPage } = await import('vite');
  const vite = await createPage({
    root: ROOT,
    appType: 'mpa',
    server: {
      middlewareMode: true,
      host: settings.host,
      ws: { server: http, path: RELOAD_PATH },
      hmr: settings.watch,
      watch: settings.watch ? {} : null,
    },
  });
  const policy = contentPolicy(vite.config.env);
  const serve: PageServer = (req, res) => {
    // Any page of any site could open files with it on this machine.
    if (/^\/__open-in-editor/i.test(addressOf(req)?.pathname ?? '')) {
      res.writeHead(404).end();
      return;
    }
    res.setHeader('content-security-policy', policy);
    vite.middlewares(req, res);
  };
  return { serve, close: () => vite.close() };
}

function plainReason(error: unknown, settings: Settings): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'EADDRINUSE') return `Port ${settings.port} is taken. Choose another one by PORT (docs/hosting.md).`;
  if (code === 'EACCES' && message.includes('listen')) return `Port ${settings.port} may not be opened by this user.`;
  if (code === 'EADDRNOTAVAIL' || code === 'ENOTFOUND') return `This machine has no address ${settings.host} (HOST).`;
  return message;
}

function listen(http: Server, settings: Settings): Promise<AddressInfo> {
  return new Promise((resolve, reject) => {
    http.once('error', reject);
    http.listen(settings.port, settings.host, () => {
      http.off('error', reject);
      resolve(http.address() as AddressInfo);
    });
  });
}

/** Where a browser finds it, here and in the network. A card that nobody has given an address leads nowhere. */
function placesOf({ address, family, port }: AddressInfo): string {
  const all = address === '0.0.0.0' || address === '::';
  const others = Object.values(networkInterfaces()).flatMap((places = []) =>
    places
      .filter((place) => all && !place.internal && place.family === 'IPv4' && !place.address.startsWith('169.254.'))
      .map((place) => place.address),
  );
  const own = family === 'IPv6' ? `[${address}]` : address;
  return [all ? '127.0.0.1' : own, ...others].map((host) => `http://${host}:${port}/`).join(' and ');
}

async function run(settings: Settings): Promise<void> {
  let answer: RequestListener = (_req, res) => {
    res.writeHead(503, { 'retry-after': '1' });
    res.end('The server is starting.');
  };
  const http = createServer((req, res) => answer(req, res));
  // The port comes first: a second start must not touch anything before it knows that it is one.
  const address = await listen(http, settings);
  const db = openDatabase(settings.folder);
  const page = await servePage(http, settings);
  const game = await startGame(db);
  const door = openOwnerDoor(settings.folder, game.obey);

  answer = async (req, res) => {
    try {
      if (greetOrigin(req, res, settings.origins)) return;
      if (!(await answerGame(req, res, settings.proxies))) page.serve(req, res);
    } catch (error) {
      complain('A request failed', error);
      res.destroy();
    }
  };
  http.on('upgrade', (req, socket, head) => {
    const path = (req.url ?? '').split('?')[0];
    if (path === '/ws') doors.onSocket(req, socket, head);
    else if (path !== RELOAD_PATH || settings.page) socket.destroy();
  });

  let closing = false;
  async function close(): Promise<void> {
    if (closing) return;
    closing = true;
    http.close();
    door.close();
    try {
      await game.close();
      http.closeAllConnections();
      await page.close();
      closeDatabase(db);
      process.exit(0);
    } catch (error) {
      complain('It stopped, but the last saves are still in vandrith.db-wal, which belongs to vandrith.db', error);
      process.exit(1);
    }
  }
  // The last one comes when its terminal is closed.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, close);

  const lords = statements(db).number('SELECT count(*) FROM accounts')();
  console.log(lords ? `Lords in ${settings.folder}: ${lords}` : `A new, empty world in ${settings.folder}`);
  // Of the release that was built: newer sources may lie beside it.
  console.log(`Vandrith ${version} runs at ${placesOf(address)}`);
}

let settings: Settings | undefined;
try {
  settings = readSettings(process.env);
  await run(settings);
} catch (error) {
  console.error(settings ? plainReason(error, settings) : (error as Error).message);
  process.exit(1);
}
