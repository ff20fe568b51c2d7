import { hasText, t } from '../../core/i18n';

/** Why the server has refused something in an alliance. */

const textOf =
  (...areas: readonly string[]) =>
  (code: string): string => {
    const key = areas.map((area) => `${area}.${code}`).find(hasText);
    return t(key ?? 'ally.err.bad');
  };

/** What a code means that also stands for a missing sign-in or a hurried finger. */
const plain = (code: string): string => (code === 'auth' ? 'offline' : code === 'rate' ? 'wait' : code);

const known =
  (text: (code: string) => string) =>
  (code: string): string =>
    text(plain(code));

export const allyErrText = known(textOf('ally.err'));
export const huntErrText = known(textOf('hunt.err', 'ally.err'));
export const abyssErrText = known((code) =>
  code === 'crew' ? t('aby.err.crew', { n: 3 }) : textOf('aby.err', 'ally.err')(code),
);
