import { beforeEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '../settings/memorystorage';
import { credentials } from './credentials';
import { forgetDrafts, readDraft, writeDraft } from './drafts';

const device = new Map<string, string>();
beforeEach(() => {
  device.clear();
  vi.stubGlobal('localStorage', memoryStorage(device));
  credentials.name = 'Ada';
});

test('each lord of a device has his own drafts, and an account that is founded anew none of the one before', () => {
  writeDraft('about7', 'Come to us!');
  credentials.name = 'Ada_2';
  expect(readDraft('about7')).toBeNull();
  writeDraft('about7', 'No, to us!');
  credentials.name = 'Ada';
  expect(readDraft('about7')).toBe('Come to us!');
  forgetDrafts();
  expect(readDraft('about7')).toBeNull();
  credentials.name = 'Ada_2';
  expect(readDraft('about7')).toBe('No, to us!');
  writeDraft('about7', null);
  expect([...device.keys()].filter((key) => key.startsWith('vd_draft'))).toEqual([]);
});

test('the drafts left longest make room for a new one, however many there are', () => {
  const long = 'x'.repeat(150_000);
  for (let n = 0; n < 12; n++) {
    writeDraft(`text${n}`, long);
    writeDraft('text0', long);
  }
  const kept = Array.from({ length: 12 }, (_, n) => readDraft(`text${n}`) !== null);
  expect(kept.flatMap((there, n) => (there ? n : []))).toEqual([0, 8, 9, 10, 11]);
  expect([...device.values()].join('').length).toBeLessThan(810_000);
});

test('a damaged draft is none, and a device that keeps nothing is borne', () => {
  writeDraft('court', { a: 1 });
  for (const key of device.keys()) device.set(key, '{"a":');
  expect(readDraft('court')).toBeNull();
  writeDraft('court', { a: 2 });
  expect(readDraft('court')).toEqual({ a: 2 });
  vi.stubGlobal('localStorage', undefined);
  expect(() => writeDraft('court', { a: 3 })).not.toThrow();
  expect(readDraft('court')).toBeNull();
});
