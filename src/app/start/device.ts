import { readSetting, writeSetting } from '../../settings/store';

/** What tells one device from another without saying whose it is, and what it has reported of its city so far. */

const ID = 'vd_tid';
const INSTALL = 'vd_inst';
const VALID_ID = /^[0-9a-f-]{16,40}$/i;
/** Whoever has one of these has played here before. */
const OLDER_KEYS = ['vandrith_save_v1', 'vd_intro', 'vandrith_user', 'vandrith_token'];

interface InstallRecord {
  at: number;
  old: boolean;
  /** Milestones that have been reported. */
  m: Record<string, 1>;
  /** What stood when each list of milestones was first looked at counts as reported. */
  base: boolean;
  yb: boolean;
  qb: boolean;
}

export const device = {
  id: '',
  /** Its id was made by this visit. */
  fresh: false,
  install: emptyInstall(true),
};

function emptyInstall(old: boolean): InstallRecord {
  return { at: Date.now(), old, m: {}, base: false, yb: false, qb: false };
}

export const storeInstall = (): void => writeSetting(INSTALL, JSON.stringify(device.install));

/** Empty when the platform can't make one. */
export function newDeviceId(): string {
  try {
    // Only pages that came by a safe way may ask for one.
    if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
    const bytes = crypto.getRandomValues(new Uint8Array(16));
    bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40;
    bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
    const digits = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
    return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
  } catch {
    return '';
  }
}

function readInstall(): InstallRecord | null {
  try {
    const stored = JSON.parse(readSetting(INSTALL) ?? '') as Partial<Record<keyof InstallRecord, unknown>>;
    return {
      at: typeof stored.at === 'number' ? stored.at : Date.now(),
      old: stored.old === true,
      m: stored.m && typeof stored.m === 'object' ? (stored.m as Record<string, 1>) : {},
      base: stored.base === true,
      yb: stored.yb === true,
      qb: stored.qb === true,
    };
  } catch {
    return null;
  }
}

/** False on a device that keeps nothing: it can't be told from the next one. */
export function loadInstall(): boolean {
  device.fresh = false;
  const stored = readSetting(ID) ?? '';
  if (VALID_ID.test(stored)) {
    device.id = stored;
    const record = readInstall();
    device.install = record ?? emptyInstall(true);
    if (!record) storeInstall();
    return true;
  }
  const id = newDeviceId();
  writeSetting(ID, id);
  if (!id || readSetting(ID) !== id) return false;
  device.id = id;
  device.fresh = true;
  device.install = emptyInstall(OLDER_KEYS.some((key) => readSetting(key)));
  storeInstall();
  return true;
}

export function forgetDevice(): void {
  for (const key of [ID, INSTALL]) writeSetting(key, '');
  device.id = '';
}
