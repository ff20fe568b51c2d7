/** What a page may load and whom it may talk to: a stranger's markup on it finds nothing that runs it. */

/** Addresses that were set when the page was built. */
interface PageAddresses {
  /** The server that a packaged app uses. */
  readonly VITE_SERVER_URL?: string;
  readonly VITE_GOOGLE_CLIENT_ID?: string;
}

const GOOGLE = 'https://accounts.google.com/gsi/';

function originsOf(address = ''): string[] {
  if (!URL.canParse(address)) return [];
  const { origin } = new URL(address);
  return [origin, origin.replace(/^http/, 'ws')];
}

/** `scripts`: what stands in the page itself, as its hashes. */
export function contentPolicy(
  { VITE_SERVER_URL, VITE_GOOGLE_CLIENT_ID }: PageAddresses,
  scripts: readonly string[] = [],
): string {
  const google = VITE_GOOGLE_CLIENT_ID ? [GOOGLE] : [];
  const rules: Readonly<Record<string, readonly string[]>> = {
    'default-src': ["'self'"],
    // Packed model files are unpacked by a WebAssembly module that is part of the page.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...scripts, ...google],
    // Bars, places on the map and the like are styled where they stand.
    'style-src': ["'self'", "'unsafe-inline'", ...google],
    'img-src': ["'self'", 'data:', 'blob:'],
    'media-src': ["'self'", 'data:', 'blob:'],
    'font-src': ["'self'", 'data:'],
    'worker-src': ["'self'", 'blob:'],
    'connect-src': ["'self'", 'data:', 'blob:', ...originsOf(VITE_SERVER_URL), ...google],
    'frame-src': google.length ? google : ["'none'"],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'form-action': ["'self'"],
    'frame-ancestors': ["'self'"],
  };
  return Object.entries(rules)
    .map(([rule, sources]) => [rule, ...sources].join(' '))
    .join('; ');
}

/** Where a built page keeps its policy: only the build knows the addresses in it. */
export const POLICY_FILE = 'policy.txt';
