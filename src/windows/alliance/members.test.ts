import { expect, test } from 'vitest';
import type { AllianceRecord } from '../../net/records/alliance';
import { membersHtml } from './members';
import type { AllianceView } from './view';

test.each([
  ['leader', 'member', true],
  ['leader', 'officer', false],
  ['member', 'leader', false],
])('only a %s beside a %s reads that nobody lets friends in without him', (role, other, told) => {
  const member = { name: 'Ada', online: true, seen: 0, hall: 3, top: 5, fame: 0, donated: 0 };
  const members = [
    { ...member, id: 1, role },
    { ...member, id: 2, role: other },
  ];
  const view = { me: 1, now: 0, cards: true, open: 0, armed: '', places: new Map() };
  const html = membersHtml(view as unknown as AllianceView, { role, members } as unknown as AllianceRecord);
  expect(html.includes('nobody can let friends in')).toBe(told);
});
