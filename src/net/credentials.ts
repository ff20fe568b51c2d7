import { readStored, type StorageArea, writeStored } from '../settings/store';

/** Who plays on this device, and why he may not: kept across visits for the start screen and the session. */

const TOKEN = 'vandrith_token';
const USER = 'vandrith_user';
const FORGETFUL = 'vd_forget';

const lasting = 'localStorage';
const passing = 'sessionStorage';

const read = (area: StorageArea, key: string): string => readStored(area, key) ?? '';
/** A device without storage keeps its player for this visit only. */
const write = (area: StorageArea, key: string, value: string): void => writeStored(area, key, value || null);

class CredentialStore {
  #token = read(passing, TOKEN) || read(lasting, TOKEN);
  #name = read(lasting, USER);
  #remember = read(lasting, FORGETFUL) !== '1';

  get token(): string {
    return this.#token;
  }
  set token(token: string) {
    this.#token = token;
    write(lasting, TOKEN, this.#remember ? token : '');
    write(passing, TOKEN, this.#remember ? '' : token);
  }

  get name(): string {
    return this.#name;
  }
  set name(name: string) {
    this.#name = name;
    write(lasting, USER, name);
  }

  get remember(): boolean {
    return this.#remember;
  }
  set remember(on: boolean) {
    this.#remember = on;
    write(lasting, FORGETFUL, on ? '' : '1');
    this.token = this.#token;
  }

  /** Forgets the sign-in; the name stays for the next one. */
  clear(): void {
    this.token = '';
  }
}

export const credentials = new CredentialStore();

/** The last ban that the server spoke of: `until` in server ms, 0 without an end, and its reason as the server wrote it. */
export const banRecord = { until: 0, why: '' };
