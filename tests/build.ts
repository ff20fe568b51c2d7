import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build as viteBuild } from 'vite';

/** Vitest fails to read the trace of a preparation that ends in an error, and would hide what is wrong. */
export const plainErrors = (): boolean => Reflect.deleteProperty(Error, 'prepareStackTrace');

export const build: typeof viteBuild = (config) => {
  plainErrors();
  return viteBuild(config);
};

/** The server as lords have it, in a folder of its own: from its sources each start and each thread takes seconds. */
export async function buildServer(): Promise<{ readonly folder: string; remove(): void }> {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-server-'));
  await build({ configFile: 'vite.server.config.ts', logLevel: 'warn', build: { outDir: folder } });
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'), 'junction');
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true }) };
}
