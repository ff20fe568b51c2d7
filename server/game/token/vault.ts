import { DAY_MS } from '../../../src/core/spans';
import { VAULT_ITEMS } from '../../../src/core/tables/tuning';
import type { TokenFoundation } from '../../../src/net/records/token';
import type { Database } from '../../database';
import type { Account } from '../../http';
import { statements } from '../../statements';
import type { Members } from '../ally/members';
import type { Play } from '../play';
import { type Ledger, PVN } from './ledger';

/** What the members of an alliance have put together, and how it adorns all of them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS ally_vaults (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    n INTEGER NOT NULL DEFAULT 0,
    total INTEGER NOT NULL DEFAULT 0,
    aura INTEGER NOT NULL DEFAULT 0,
    frame INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS ally_donors (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    k INTEGER NOT NULL,
    PRIMARY KEY (ally, account)
  ) WITHOUT ROWID;
`;
const DONATION_MIN = 10;
const TOP = 10;

type Adornment = keyof typeof VAULT_ITEMS;
type VaultRow = { readonly n: number; readonly total: number } & Readonly<Record<Adornment, number>>;

export interface Vaults {
  state(account: number): TokenFoundation | undefined;
  donate(who: Account, n: number): string;
  adorn(who: Account, item: string): string;
  /** The alliance of a lord has the frame for its names. */
  framed(account: number): boolean;
  /** Lords whose cities glow on the map. */
  aglow(): ReadonlySet<number>;
}

interface VaultNeeds {
  readonly members: Members;
  say(ally: number, key: string, args?: Readonly<Record<string, string | number>>): void;
  changed(...accounts: number[]): void;
}

const isAdornment = (item: string): item is Adornment => Object.hasOwn(VAULT_ITEMS, item);

export function openVaults(db: Database, play: Play, ledger: Ledger, { members, say, changed }: VaultNeeds): Vaults {
  db.exec(SCHEMA);
  const { change, one, all, numbers } = statements(db);
  const vault = one<VaultRow>('SELECT n, total, aura, frame FROM ally_vaults WHERE ally = ?');
  const fill = change(
    'INSERT INTO ally_vaults (ally, n, total) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n, total = total + excluded.total',
  );
  const thank = change(
    'INSERT INTO ally_donors (ally, account, k) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET k = k + excluded.k',
  );
  const glowing = numbers('SELECT ally FROM ally_vaults WHERE aura > ?');
  const donors = all<{ name: string; k: number }>(
    `SELECT name, k FROM ally_donors JOIN accounts ON id = account WHERE ally = ? ORDER BY k DESC LIMIT ${TOP}`,
  );
  const wear = {
    aura: change('UPDATE ally_vaults SET n = n - ?, aura = ? WHERE ally = ?'),
    frame: change('UPDATE ally_vaults SET n = n - ?, frame = ? WHERE ally = ?'),
  };
  const rowOf = (ally: number): VaultRow => vault(ally) ?? { n: 0, total: 0, aura: 0, frame: 0 };
  const tellAll = (ally: number): void => changed(...members.list(ally).map(({ id }) => id));

  return {
    state(account) {
      const member = members.of(account);
      const tag = member && members.alliance(member.ally)?.tag;
      if (!member || !tag) return undefined;
      return { tag, staff: member.role !== 'member', top: donors(member.ally), ...rowOf(member.ally) };
    },
    donate(who, n) {
      const member = members.of(who.id);
      if (!member) return 'ally';
      if (!Number.isSafeInteger(n) || n < DONATION_MIN) return 'bad';
      if (ledger.row(who.id).n < n * PVN) return 'tok';
      play.together(() => {
        ledger.book(who.id, -n * PVN, 'vakif', members.alliance(member.ally)?.tag ?? '');
        fill(member.ally, n * PVN, n * PVN);
        thank(member.ally, who.id, n * PVN);
        say(member.ally, 'av.sys.don', { name: who.name, n });
      });
      tellAll(member.ally);
      return '';
    },
    adorn(who, item) {
      const member = members.of(who.id);
      if (!member) return 'ally';
      if (member.role === 'member') return 'role';
      if (!isAdornment(item)) return 'bad';
      const { pvn, days } = VAULT_ITEMS[item];
      const held = rowOf(member.ally);
      if (held.n < pvn * PVN) return 'kasa';
      play.together(() => {
        wear[item](pvn * PVN, Math.max(Date.now(), held[item]) + days * DAY_MS, member.ally);
        say(member.ally, `av.sys.buy.${item}`, { name: who.name, n: pvn, d: days });
      });
      tellAll(member.ally);
      return '';
    },
    framed: (account) => rowOf(members.of(account)?.ally ?? 0).frame > Date.now(),
    aglow: () => new Set(glowing(Date.now()).flatMap((ally) => members.list(ally).map(({ id }) => id))),
  };
}
