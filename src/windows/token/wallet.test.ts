import { describe, expect, it } from 'vitest';
import type { TokenState } from '../../net/records/token';
import { tokenWalletHtml } from './wallet';

const NOW = 1_700_000_000_000;
const state: TokenState = {
  n: 399_999,
  earned: 0,
  spent: 0,
  ore: 0,
  test: true,
  on: true,
  terms: 1,
  gate: { ok: true },
  st: 0,
  log: [],
  week: { emit: 1000, got: 0, cap: 500_000 },
  w: { pass: true },
};
const wallet = (k: Partial<TokenState>, more: object = {}): string =>
  tokenWalletHtml({ k: { ...state, ...k }, own: [], web: true, armed: '', site: 'x/', mail: false, now: NOW, ...more });
const button = (html: string, value: string): string =>
  new RegExp(`<button[^>]*data-v="${value}"[^>]*>`).exec(html)?.[0] ?? 'none';

describe('the wallet', () => {
  it('shows little but the terms to those who have yet to accept them', () => {
    const html = wallet({ terms: 0.5 });
    expect(html).toContain('tkterms');
    expect(html).toContain('have changed since');
    expect(html).not.toContain('tokBuy');
    expect(wallet({ terms: 0, on: false })).toContain('tokBuy');
  });

  it.each([
    ['too little', { n: 399_999 }, true],
    ['enough', { n: 400_000 }, false],
    ['a token that is off', { n: 400_000, on: false }, true],
  ])('sells a look with %s: disabled %s', (_, k, disabled) => {
    expect(button(wallet(k), 'keep.starfall').includes('disabled')).toBe(disabled);
  });

  it('offers nothing for sale inside the phone app, and closes what is sold out', () => {
    expect(wallet({ n: 9e6 }, { web: false })).not.toMatch(/data-act="tok(Buy|Donate|Portal|Vote|List)"/);
    const vit = { set: 'comet', month: '2026-03', items: [{ id: 'keep.cometfire', pvn: 400, cap: 100, sold: 100 }] };
    expect(button(wallet({ n: 9e6, vit }), 'keep.cometfire')).toContain('disabled');
  });

  it('shows what others wrote as text', () => {
    const log = [
      { t: NOW, d: -5, k: 'vote', info: '<img src=x>' },
      { t: NOW, d: 5, k: 'shop', info: '<i>x №<b>' },
    ];
    expect(wallet({ log })).not.toMatch(/<img|<i>x|№<b>/);
  });
});
