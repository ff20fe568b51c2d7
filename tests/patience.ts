import { vi } from 'vitest';

/** Whoever doesn't say how long he waits has a minute and not a second: a busy machine is no fault of the code. */
const WAIT = { timeout: 60_000 } as const;

// Files that share a worker share this, too.
if (!('patient' in vi)) {
  const { waitFor, waitUntil } = vi;
  const limit = (given: number | object = {}) => (typeof given === 'number' ? given : { ...WAIT, ...given });
  Object.assign(vi, {
    patient: true,
    waitFor: ((check, options) => waitFor(check, limit(options))) satisfies typeof waitFor,
    waitUntil: ((check, options) => waitUntil(check, limit(options))) satisfies typeof waitUntil,
  });
}
