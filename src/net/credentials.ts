import { readStored, type StorageArea, writeStored } from '../settings/store';

/** Who plays in this tab, and why he may not: kept across visits for the start screen and the session. */

const TOKEN = 'vandrith_token';
const USER = 'vandrith_user';
const FORGETFUL = 'vd_forget';

/** The tab keeps its own lord; the device keeps the last one who wanted to stay signed in, for new tabs. */
const device = 'localStorage';
const tab = 'sessionStorage';

const read = (area: StorageArea, key: string): string => readStored(area, key) ?? '';
const write = (area: StorageArea, key: string, value: string): void => writeStored(area, key, value || null);

class CredentialStore {
  #name = read(tab, USER) || read(device, USER);
  /** The device may have a newer sign-in of the same lord, but never lends him another's. */
  #token = (read(device, USER) === this.#name && read(device, TOKEN)) || read(tab, TOKEN);
  #remember = read(device, FORGETFUL) !== '1';

  get token(): string {
    return this.#token;
  }
  /** The sign-in of the lord in `name`, which is set first. */
  set token(token: string) {
    this.#token = token;
    write(tab, TOKEN, token);
    // Another lord stays signed in on this device.
    if (!this.#remember && read(device, TOKEN) && read(device, USER) !== this.#name) return;
    write(device, USER, this.#name);
    write(device, TOKEN, this.#remember ? token : '');
  }

  get name(): string {
    return this.#name;
  }
  set name(name: string) {
    this.#name = name;
    write(tab, USER, name);
  }

  get remember(): boolean {
    return this.#remember;
  }
  /** Holds from the next sign-in on. */
  set remember(on: boolean) {
    this.#remember = on;
    write(device, FORGETFUL, on ? '' : '1');
  }

  /** Forgets this sign-in and no other; the name stays for the next one. */
  clear(): void {
    if (read(device, TOKEN) === this.#token) write(device, TOKEN, '');
    this.#token = '';
    write(tab, TOKEN, '');
  }
}

export const credentials = new CredentialStore();

/** Where the device keeps a lord's orders that no stored save contains yet. */
export const ordersPlace = (name: string): string => `vd_orders_${name}`;

/** Where the device keeps a lord's place in his alliance, by his number: in a new world that is somebody else's. */
export const ALLY_PLACE = 'vd_allyplace';

/** The last ban that the server spoke of: `until` in server ms, 0 without an end, and its reason as the server wrote it. */
export const banRecord = { until: 0, why: '' };
