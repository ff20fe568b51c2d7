import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { outsideHtml } from './outside';
import type { AllianceView } from './view';

test.each([false, true])(
  'the price of an alliance follows his income, and both layouts say so in words (cards: %s)',
  (cards) => {
    const home = newCity(1);
    home.treasury = 1e9;
    home.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    const state = { invites: [], applied: [], cd: 0, blocked: [], ally: null };
    const html = outsideHtml({ cards, home, state, offered: true, list: [], armed: '' } as unknown as AllianceView);
    expect(html).toMatch(cards ? /120 min × 1,000, your usual income/ : /2 h/);
    expect(html).not.toContain('false');
  },
);
