import { join, resolve } from 'node:path';

/** What the surroundings decide about a server; everything has a default that suits a developer. */
export interface Settings {
  readonly host: string;
  /** 0 takes any free port. */
  readonly port: number;
  readonly folder: string;
  /** Where the built page lies; without it the sources are served. */
  readonly page: string | null;
  /** Reloads the page when a source changes. */
  readonly watch: boolean;
  /** Where pages may come from that use this server from elsewhere, such as the packaged app's. */
  readonly origins: readonly string[];
}

export const ROOT = resolve(import.meta.dirname, '..');

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  const port = Number(env.PORT || 5173);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Error(`PORT is not a port number: ${env.PORT}`);
  return {
    host: env.HOST || '127.0.0.1',
    port,
    folder: resolve(env.VANDRITH_DATA || join(ROOT, 'data')),
    page: env.NODE_ENV === 'production' ? resolve(env.VANDRITH_PAGE || join(ROOT, 'dist')) : null,
    watch: env.VANDRITH_WATCH !== 'off',
    origins: (env.VANDRITH_ORIGINS ?? '').split(/[\s,]+/).filter(Boolean),
  };
}
