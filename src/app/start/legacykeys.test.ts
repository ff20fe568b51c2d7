import { beforeEach, expect, test, vi } from 'vitest';
import { moveLegacyKeys } from './legacykeys';

beforeEach(() => localStorage.clear());

test('keys of earlier releases move to their present names, and present values win', () => {
  const before = {
    kelmorant_lang: 'tr',
    kq_fps: '24',
    kq_road: '',
    kq_gfxq: 'low',
    vd_gfxq: 'high',
    kelmorant_: 'bare',
    my_kq_thing: 'left alone',
  };
  for (const [key, value] of Object.entries(before)) localStorage.setItem(key, value);
  moveLegacyKeys();
  const after = Array.from({ length: localStorage.length }, (_, i) => localStorage.key(i) ?? '');
  expect(Object.fromEntries(after.map((key) => [key, localStorage.getItem(key)]))).toEqual({
    vandrith_lang: 'tr',
    vd_fps: '24',
    vd_road: '',
    vd_gfxq: 'high',
    vandrith_: 'bare',
    my_kq_thing: 'left alone',
  });
});

test('a storage that refuses ends the move silently', () => {
  localStorage.setItem('kq_fps', '24');
  const refusing = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(moveLegacyKeys).not.toThrow();
  refusing.mockRestore();
  expect(localStorage.getItem('kq_fps')).toBe('24');
});
