import { hasText, t } from '../../core/i18n';
import { REFUSAL_TEXTS, REFUSAL_VALUES, REFUSALS_ANYWHERE, type RefusalArea } from '../../net/refusals';

/** What also says it where an area has no text for a missing sign-in, a hurried finger or a lost line. */
const INSTEAD: ReadonlyMap<string, string> = new Map([
  ['auth', 'offline'],
  ['rate', 'wait'],
  ['net', 'offline'],
]);
const ANYWHERE: ReadonlyMap<string, string> = new Map(Object.entries(REFUSALS_ANYWHERE));
/** How an area says no to what this page has no text for, since the server is newer. */
const ANY_CODE = ['bad', 'fail', 'other'] as const;

type Values = Readonly<Record<string, string | number>>;
const VALUES: ReadonlyMap<string, Values | (() => Values)> = new Map(Object.entries(REFUSAL_VALUES));
/** How an order has fared on its way is no refusal. */
const FATES: readonly string[] = ['silent', 'begun', 'back'];
const UNFILLED = /\{\w+\}/;

/** What it costs by now, if that is why it was refused; 0 for any other code. */
export const dearerPrice = (code: string): number => Number(/^dearer (\d+)$/.exec(code)?.[1] ?? 0);

/** Why the server has refused something, in the words of an area. Only `net` says that it couldn't be reached. */
export function refusalText(area: RefusalArea, code: string) {
  if (code === 'told') return '';
  const price = dearerPrice(code);
  if (price) return t('net.err.dearer', { n: price });
  const keysOf = (one: string): string[] => REFUSAL_TEXTS[area].map((texts) => `${texts}.${one}`);
  const own = [code, INSTEAD.get(code) ?? code].flatMap(keysOf);
  const keys = [...own, ANYWHERE.get(code) ?? '', ...ANY_CODE.flatMap(keysOf), 'net.err.server'].filter(hasText);
  const texts = keys.map((key) => {
    const values = VALUES.get(key);
    return t(key, typeof values === 'function' ? values() : values);
  });
  // A text that wants other values belongs to the rules and not to the server.
  return texts.find((text) => !UNFILLED.test(text)) ?? '';
}

/** The same where only one text says no, whatever the code. */
export const refusalOr = (code: string, text: string) =>
  code === 'told' ? '' : t(FATES.includes(code) ? `net.err.${code}` : text);
