import { UI_LANG } from '../../core/i18n';

/** What a build of the game is told about the places it belongs to. */

const setting = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
const env = import.meta.env;

/** Web client id of the sign-in with Google; without one it isn't offered. */
export const GOOGLE_CLIENT_ID = setting(env?.VITE_GOOGLE_CLIENT_ID);
/** Without pages of its own a build links to the plain ones that come with the game, which hold both languages. */
export const TERMS_URL = setting(env?.VITE_TERMS_URL) || `/terms.html#${UI_LANG}`;
export const PRIVACY_URL = setting(env?.VITE_PRIVACY_URL) || `/privacy.html#${UI_LANG}`;
/** Where a build that is installed from a package finds the next one. */
export const DOWNLOAD_URL = setting(env?.VITE_DOWNLOAD_URL);
