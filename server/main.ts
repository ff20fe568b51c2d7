import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Database, openDatabase } from './database';
import { startGame } from './game/start';
import { answerGame, doors, greetOrigin } from './http';
import { type PageServer, servePageFiles } from './pagefiles';
import { contentPolicy } from './policy';
import { ROOT, readSettings, type Settings } from './settings';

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
    res.setHeader('content-security-policy', policy);
    vite.middlewares(req, res);
  };
  return { serve, close: () => vite.close() };
}

function plainReason(error: unknown, settings: Settings): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'EADDRINUSE')
    return `Port ${settings.port} is taken. Choose another: PORT=${settings.port + 1} npm start`;
  if (code === 'EACCES' && message.includes('listen')) return `Port ${settings.port} may not be opened by this user.`;
  if (code === 'EADDRNOTAVAIL' || code === 'ENOTFOUND') return `This machine has no address ${settings.host} (HOST).`;
  return message;
}

function openStore(settings: Settings): Database {
  try {
    return openDatabase(settings.folder);
  } catch (error) {
    const reason = (error as Error).message;
    const why = /locked|busy/i.test(reason) ? 'another server is using it' : reason;
    throw new Error(`Can't write the database in ${settings.folder} (VANDRITH_DATA): ${why}.`);
  }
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

async function run(settings: Settings): Promise<void> {
  let answer: RequestListener = (_req, res) => {
    res.writeHead(503, { 'retry-after': '1' });
    res.end('The server is starting.');
  };
  const http = createServer((req, res) => answer(req, res));
  // The port comes first: a second start must not touch anything before it knows that it is one.
  const address = await listen(http, settings);
  const db = openStore(settings);
  const page = await servePage(http, settings);
  const game = await startGame(db);

  answer = async (req, res) => {
    try {
      if (greetOrigin(req, res, settings.origins)) return;
      if (!(await answerGame(req, res))) page.serve(req, res);
    } catch (error) {
      console.error('A request failed:', error);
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
    await game.close();
    http.closeAllConnections();
    await page.close();
    db.close();
    process.exit(0);
  }
  process.on('SIGINT', close);
  process.on('SIGTERM', close);

  const host = address.family === 'IPv6' ? `[${address.address}]` : address.address;
  console.log(`Vandrith runs at http://${host}:${address.port}/`);
}

let settings: Settings | undefined;
try {
  settings = readSettings(process.env);
  await run(settings);
} catch (error) {
  console.error(settings ? plainReason(error, settings) : (error as Error).message);
  process.exit(1);
}
