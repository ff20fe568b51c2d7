import { BOND_CUT_WAIT, BONDS } from '../../../src/game/court/court';
import type { CourtBond } from '../../../src/net/records/court';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Ties } from '../social/ties';

/** Lords who stand by the City Stones of their allies. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_bonds (
    lord INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    since INTEGER NOT NULL,
    PRIMARY KEY (lord, owner)
  ) WITHOUT ROWID;
`;

export interface Bonds {
  /** Those who are bound to a stone, the first ones first. */
  on(owner: number): number[];
  of(account: number): CourtBond;
  /** Why he can't, or nothing once it is done. */
  bind(account: number, to: number): DoneOr<'court'>;
  cut(account: number, to: number): DoneOr<'court'>;
}

/** The other of the two. */
interface Bond {
  readonly id: number;
  readonly since: number;
}

interface Neighbours {
  readonly ties: Ties;
  readonly nameOf: (account: number) => string;
  readonly hasCourt: (account: number) => boolean;
}

export function openBonds(db: Database, { ties, nameOf, hasCourt }: Neighbours): Bonds {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  const on = all<Bond>('SELECT lord AS id, since FROM court_bonds WHERE owner = ? ORDER BY since, lord');
  const mine = all<Bond>('SELECT owner AS id, since FROM court_bonds WHERE lord = ? ORDER BY since, owner');
  const add = change('INSERT INTO court_bonds (lord, owner, since) VALUES (?, ?, ?)');
  const drop = change('DELETE FROM court_bonds WHERE lord = ? AND owner = ?');

  /** A bond ends when one of the two leaves their alliance, or his court with its age. */
  function kept(bonds: readonly Bond[], account: number): Bond[] {
    const ally = ties.ally(account);
    return bonds.filter(({ id }) => {
      if (ally && ties.ally(id) === ally && hasCourt(id) && hasCourt(account)) return true;
      drop(id, account);
      drop(account, id);
      return false;
    });
  }
  const onStone = (owner: number): number[] => kept(on(owner), owner).map(({ id }) => id);
  const ofLord = (account: number): Bond[] => kept(mine(account), account);

  return {
    on: onStone,
    of(account) {
      const ally = ties.ally(account);
      const bound = ofLord(account);
      const others = ally ? ties.members(ally).map(({ id }) => id) : [];
      return {
        ally: ally !== 0,
        on: onStone(account).map((id) => ({ name: nameOf(id) })),
        mine: bound.map(({ id, since }) => ({ u: id, name: nameOf(id), free: since + BOND_CUT_WAIT })),
        cand: others
          .filter((id) => id !== account && hasCourt(id) && !bound.some((bond) => bond.id === id))
          .map((id) => ({ u: id, name: nameOf(id), n: onStone(id).length }))
          // Pages show the first ones: in a large alliance nobody stays without.
          .sort((a, b) => a.n - b.n),
      };
    },
    bind(account, to) {
      if (!hasCourt(account)) return 'none';
      if (to === account) return 'self';
      const ally = ties.ally(account);
      if (!ally || ties.ally(to) !== ally) return 'ally';
      if (!hasCourt(to)) return 'nokk';
      const bound = ofLord(account);
      if (bound.some(({ id }) => id === to)) return '';
      if (bound.length >= BONDS.own) return 'max';
      add(account, to, Date.now());
      return '';
    },
    cut(account, to) {
      const bond = ofLord(account).find(({ id }) => id === to);
      if (!bond) return 'bad';
      if (Date.now() - bond.since < BOND_CUT_WAIT) return 'hold';
      drop(account, to);
      return '';
    },
  };
}
