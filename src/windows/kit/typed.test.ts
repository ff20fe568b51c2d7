import { expect, test, vi } from 'vitest';
import { memoryStorage } from '../../settings/memorystorage';
import { keepTyped, takeOlder, typedOver } from './typed';

class Field {
  constructor(
    readonly value: string,
    readonly dataset: object,
  ) {}
}
vi.stubGlobal('localStorage', memoryStorage(new Map()));
vi.stubGlobal('HTMLTextAreaElement', Field);
vi.stubGlobal('HTMLInputElement', Field);

test('what was begun goes on over the same text, and is offered over another', () => {
  const type = (value: string, saved: string): void => {
    const dataset = { draft: 'rules7', was: String(typedOver('rules7', saved).was) };
    keepTyped({ target: new Field(value, dataset) } as unknown as Event);
  };
  type('Be kind, and', 'Be kind');
  expect(typedOver('rules7', 'Be kind')).toMatchObject({ text: 'Be kind, and', older: null });
  expect(typedOver('rules7', 'Be brave')).toMatchObject({ text: 'Be brave', older: 'Be kind, and' });
  type('Be brave!', 'Be brave');
  expect(typedOver('rules7', 'Be brave')).toMatchObject({ text: 'Be brave!', older: 'Be kind, and' });
  takeOlder('rules7', 'Be brave');
  expect(typedOver('rules7', 'Be brave')).toMatchObject({ text: 'Be kind, and', older: 'Be brave!' });
  // It was saved after all.
  expect(typedOver('rules7', 'Be kind, and')).toMatchObject({ text: 'Be kind, and', older: null });
});
