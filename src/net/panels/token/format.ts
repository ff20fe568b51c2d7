import { NUM_LOCALE } from '../../../core/i18n';

const pvn = new Intl.NumberFormat(NUM_LOCALE, { maximumFractionDigits: 3 });

/** Thousandths of a PVN as an amount of PVN. */
export const fmtToken = (thousandths: number): string => pvn.format(Math.floor(thousandths) / 1000);
