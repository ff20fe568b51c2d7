import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from './build';

/** The server's threads, built once: the tests start it a hundred times, and from sources each thread takes seconds. */
export async function setup(): Promise<() => void> {
  const outDir = mkdtempSync(join(tmpdir(), 'vandrith-threads-'));
  const sources = readdirSync('server', { recursive: true, encoding: 'utf8' }).filter((file) =>
    /thread\.ts$/.test(file),
  );
  await build({
    ...{ configFile: false, logLevel: 'warn', ssr: { noExternal: true } },
    build: {
      ...{ ssr: true, outDir, emptyOutDir: true, copyPublicDir: false, target: 'node20' },
      rolldownOptions: {
        input: Object.fromEntries(sources.map((file) => [join('server', file.slice(0, -3)), join('server', file)])),
        output: { entryFileNames: '[name].mjs', chunkFileNames: '[name]-[hash].mjs' },
      },
    },
  });
  process.env.VANDRITH_THREADS = outDir;
  return () => rmSync(outDir, { recursive: true, force: true });
}
