import { NUM_LOCALE, t } from '../../core/i18n';
import { spoken, type Words, words } from '../../core/said';
import { cosmeticCalled } from '../../core/tables/cosmetics';

const pvn = new Intl.NumberFormat(NUM_LOCALE, { maximumFractionDigits: 3 });

/** Thousandths of a PVN as an amount of PVN. */
export const fmtToken = (thousandths: number): string => pvn.format(Math.floor(thousandths) / 1000);
export const fmtWeight = (weight: number): string => pvn.format(weight);

/** A day without its clock. */
export const fmtTokDay = (ms: number): string =>
  new Date(ms).toLocaleDateString(NUM_LOCALE, { day: 'numeric', month: 'short', year: 'numeric' });

/** The month of a key such as 2026-03. */
export const monthName = (month: string): string =>
  new Date(`${month}-15T12:00:00Z`).toLocaleDateString(NUM_LOCALE, { month: 'long' });

export const showcaseSetName = (set: string) => t(`tok.vit.set.${set}`);

/** A long address by its two ends. */
export const shortAddr = (address: string): string =>
  address.length <= 12 ? address : `${address.slice(0, 6)}…${address.slice(-4)}`;

/** The name and the number of a look, as the log keeps them. */
export function lookWords(info: string): Words {
  const [id = '', serial] = info.split(' №');
  return serial === undefined ? cosmeticCalled(id) : words`${cosmeticCalled(id)} №${serial}`;
}
export const lookInfo = (info: string) => spoken(lookWords(info));
