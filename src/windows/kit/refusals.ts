import { hasText, t } from '../../core/i18n';

/** What also says it where an area has no text for a missing sign-in, a hurried finger or a lost line. */
const INSTEAD: ReadonlyMap<string, readonly string[]> = new Map([
  ['auth', ['offline']],
  ['rate', ['wait']],
  ['net', ['offline']],
]);

const UNFILLED = /\{\w+\}/;

/**
 * Why the server has refused something: the text of its code in the first of these areas that has one, so that a new refusal
 * needs nothing but its text. A text that wants other values belongs to the rules and not to the server.
 */
export function refusalText(
  areas: readonly string[],
  code: string,
  otherwise: 'bad' | 'fail' | 'net' | 'other',
  params: Readonly<Record<string, unknown>> = {},
): string {
  const codes = [code, ...(INSTEAD.get(code) ?? []), otherwise];
  const keys = codes.flatMap((one) => areas.map((area) => `${area}.${one}`)).filter(hasText);
  return keys.map((key) => t(key, params)).find((text) => !UNFILLED.test(text)) ?? '';
}
