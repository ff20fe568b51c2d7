import { DAY_MS } from '../../../src/core/spans';
import { VAULT_ITEMS } from '../../../src/core/tables/tuning';
import { DONATION_MIN, type TokenFoundation } from '../../../src/net/records/token';
import type { DoneOr } from '../../../src/net/refusals';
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
const TOP = 10;

type Adornment = keyof typeof VAULT_ITEMS;
type VaultRow = { readonly n: number; readonly total: number } & Readonly<Record<Adornment, number>>;

export interface Vaults {
  state(account: number): TokenFoundation | undefined;
  donate(who: Account, n: number): DoneOr<'token'>;
  adorn(who: Account, item: string): DoneOr<'token'>;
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

interface VaultStore {
  row(ally: number): VaultRow;
  fill(ally: number, n: number): void;
  thank(ally: number, account: number, n: number): void;
  donors(ally: number): { readonly name: string; readonly k: number }[];
  /** Pays for an adornment that lasts until then. */
  readonly wear: Readonly<Record<Adornment, (price: number, until: number, ally: number) => void>>;
  /** Alliances whose cities glow. */
  glowing(now: number): number[];
}

function openStore(db: Database): VaultStore {
  db.exec(SCHEMA);
  const { change, one, all, numbers } = statements(db);
  const find = one<VaultRow>('SELECT n, total, aura, frame FROM ally_vaults WHERE ally = ?');
  return {
    row: (ally) => find(ally) ?? { n: 0, total: 0, aura: 0, frame: 0 },
    fill: change(
      `INSERT INTO ally_vaults (ally, n, total) VALUES (?1, ?2, ?2)
       ON CONFLICT DO UPDATE SET n = n + excluded.n, total = total + excluded.total`,
    ),
    thank: change(
      'INSERT INTO ally_donors (ally, account, k) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET k = k + excluded.k',
    ),
    donors: all(
      `SELECT name, k FROM ally_donors JOIN accounts ON id = account WHERE ally = ? ORDER BY k DESC LIMIT ${TOP}`,
    ),
    wear: {
      aura: change('UPDATE ally_vaults SET n = n - ?, aura = ? WHERE ally = ?'),
      frame: change('UPDATE ally_vaults SET n = n - ?, frame = ? WHERE ally = ?'),
    },
    glowing: numbers('SELECT ally FROM ally_vaults WHERE aura > ?'),
  };
}

interface VaultDesk extends VaultNeeds {
  readonly play: Play;
  readonly ledger: Ledger;
  readonly vaults: VaultStore;
}

const tellAll = ({ members, changed }: VaultDesk, ally: number): void =>
  changed(...members.list(ally).map(({ id }) => id));

function donate(desk: VaultDesk, who: Account, n: number): DoneOr<'token'> {
  const { play, ledger, members, say, vaults } = desk;
  const member = members.of(who.id);
  if (!member) return 'ally';
  if (!Number.isSafeInteger(n) || n < DONATION_MIN) return 'least';
  if (ledger.row(who.id).n < n * PVN) return 'tok';
  play.together(() => {
    ledger.book(who.id, -n * PVN, 'vakif', members.alliance(member.ally)?.tag ?? '');
    vaults.fill(member.ally, n * PVN);
    vaults.thank(member.ally, who.id, n * PVN);
    say(member.ally, 'av.sys.don', { name: who.name, n });
  });
  tellAll(desk, member.ally);
  return '';
}

function adorn(desk: VaultDesk, who: Account, item: string): DoneOr<'token'> {
  const { play, members, say, vaults } = desk;
  const member = members.of(who.id);
  if (!member) return 'ally';
  if (member.role === 'member') return 'role';
  if (!isAdornment(item)) return 'bad';
  const { pvn, days } = VAULT_ITEMS[item];
  const held = vaults.row(member.ally);
  if (held.n < pvn * PVN) return 'kasa';
  play.together(() => {
    vaults.wear[item](pvn * PVN, Math.max(Date.now(), held[item]) + days * DAY_MS, member.ally);
    say(member.ally, `av.sys.buy.${item}`, { name: who.name, n: pvn, d: days });
  });
  tellAll(desk, member.ally);
  return '';
}

export function openVaults(db: Database, play: Play, ledger: Ledger, needs: VaultNeeds): Vaults {
  const vaults = openStore(db);
  const desk: VaultDesk = { ...needs, play, ledger, vaults };
  const { members } = needs;
  return {
    state(account) {
      const member = members.of(account);
      const tag = member && members.alliance(member.ally)?.tag;
      if (!member || !tag) return undefined;
      return { tag, staff: member.role !== 'member', top: vaults.donors(member.ally), ...vaults.row(member.ally) };
    },
    donate: (who, n) => donate(desk, who, n),
    adorn: (who, item) => adorn(desk, who, item),
    framed: (account) => vaults.row(members.of(account)?.ally ?? 0).frame > Date.now(),
    aglow: () => new Set(vaults.glowing(Date.now()).flatMap((ally) => members.list(ally).map(({ id }) => id))),
  };
}
